import type { TestService } from './service'

/** Spreads the rooms of each contract over several buildings, each of which then gets its own part of the money. */
export function acrossBuildings({ w, does }: TestService) {
  const buildings = w.all('RentBuilding')
  does(() => {
    for (const { housingFormList } of [...w.all('RentAgreement'), ...w.all('RentContract')])
      for (const [at, { fkHousingId }] of housingFormList.entries())
        w.put('RentHousing', fkHousingId, { fkBuildingId: buildings[at % buildings.length]!.id })
  })
}
