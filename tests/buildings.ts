import type { TestService } from './service'

/** Moves rooms, so that whoever has let several has them in several buildings: each gets its own part of their money. */
export function acrossBuildings({ w, does }: TestService) {
  const buildings = w.all('RentBuilding')
  does(() => {
    for (const { housingFormList } of [...w.all('RentAgreement'), ...w.all('RentContract')])
      for (const [at, { fkHousingId }] of housingFormList.entries())
        w.put('RentHousing', fkHousingId, { fkBuildingId: buildings[at % buildings.length]!.id })
  })
}
