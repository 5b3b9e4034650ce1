/*
 * Adds forty flats of one lane to the sample, shared out among the last eight owners, and signs an
 * owner contract for each. Every round goes back to ten days before the contract begins, adds the
 * room, and only then builds the terms, since they need the stored room. Afterwards the sample is
 * set to today again, so the caller can go on from there.
 */
import dayjs from 'dayjs'
import { leaseApi } from '../../../src/api/leaseApi'
import { addDays, termEnd } from '../../../src/records/term'
import type { Sample } from '../../kernel/sample'
import { partiesAndRooms, signContract } from './sampleContract'

/** A lane of flats, each rented from its owner. Their rents fall due within the same weeks, and are paid together. */
export function fillFlats(sample: Sample) {
  const { today, world } = sample
  const owners = world.all('RentOwner').slice(-8)
  const lane = world.all('RentBuilding').find(({ name }) => name === '梧桐里')!
  const dictId = world.all('RentHousing').find(({ fkBuildingId }) => fkBuildingId === lane.id)!.fkDictId

  for (let index = 0; index < 40; index++) {
    const owner = owners[index % owners.length]!
    // some contracts begin in these days, so their deposits are open, too
    const quarters = index % 4
    // Going back whole quarters puts the next quarterly rent 2 to 31 days after today. Index 0
    // begins in 2 days, index 1 began three months before the day that is 9 days ahead.
    const begDate = dayjs(today)
      .add(2 + ((index * 7) % (quarters ? 30 : 5)), 'day')
      .subtract(3 * quarters, 'month')
      .format('YYYY-MM-DD')
    sample.at(addDays(begDate, -10))
    // Eight floors of five flats: index 0 gives 101, index 9 gives 202. Numbers don't repeat below
    // 40, and floors keep to one digit, which `houseNo[0]` relies on.
    const houseNo = `${1 + (index % 8)}0${1 + Math.floor(index / 8)}`
    const [room] = sample.call(leaseApi.addHouse, {
      source: '2',
      fkBuildingId: lane.id,
      address: lane.address,
      areaName: lane.areaName,
      noPrefix: lane.simpleName,
      buildingNo: '12号',
      buildUnitName: '12号',
      fkCompanyId: sample.id('company.second'),
      fkDictId: dictId,
      tenantOwnerId: owner.id,
      layerNo: `${houseNo[0]}楼`,
      houseNo,
      houseSize: String(48 + 3 * (index % 9)),
      decoration: '2',
    })
    const rent = 3200 + 150 * (index % 9)
    const terms = {
      ...partiesAndRooms(sample, 'owner', owner, [world.need('RentHousing', room.id)]),
      begDate,
      endDate: termEnd(begDate, 3),
      signDate: addDays(begDate, -7),
      name: `${owner.name}的合约`,
      periodVal: 3,
      periodUnit: '1',
      unitName: '月',
      priceIssue: String(rent),
      deposit: String(index % 5 ? rent : 2 * rent),
      freeMonthNum: '0',
      preYearMonthNum: '0',
      begDateAfterDayNum: '0',
      payConfigType: '1',
      payConfigValDayType: '1',
      payConfigValDay: '1',
      propertyPrice: index % 2 ? '1.8' : '0',
      garbagePrice: index % 2 ? '10' : '0',
      memo: '',
    }
    signContract(sample, 'owner', terms)
  }
  sample.at(today)
}
