/*
 * Builds the owners' contracts in a fixed order: sign them, end those whose term is over, add the
 * flats, pay what is due, and only then add the draft, the sale and the papers. Later steps find
 * contracts by the marks of earlier ones. Steps that play in the past move the sample's date, and
 * it is set back to today before the next part starts.
 */
import { leaseApi } from '../../../src/api/leaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { addDays, termEnd } from '../../../src/records/term'
import { getDiffDays } from '../../../src/utils/common'
import { sum } from '../../../src/utils/money'
import type { Sample } from '../../kernel/sample'
import { partiesAndRooms, signContract } from './sampleContract'
import { fillFlats } from './sampleFlats'
import { payDue } from './sampleMoney'

/** Contracts with the owners whose rooms the team lets, in every state. */
export function fillOwnerContracts(sample: Sample) {
  const { today, world } = sample

  /** The owner's rooms from `first` to before `next`, rented `ago` days ago. */
  function terms(owner: string, [first, next]: [number, number], ago: number, years: number) {
    // The slice counts within the owner's rooms of type 1, in stored order. This way the third
    // owner's first room and the next two go into separate contracts.
    const rooms = world
      .by('RentHousing', 'tenantOwnerId', sample.id(owner))
      .filter(({ type }) => type === 1)
      .slice(first, next)
    const person = world.need('RentOwner', sample.id(owner))
    // A negative `ago` lies in the future: -10 for the draft means that it begins in ten days.
    const begDate = addDays(today, -ago)
    // Sizes 100 and 80 give a rent of 7560.
    const rent = Math.round(sum(rooms.map((room) => room.houseSize)) * 42)
    return {
      ...partiesAndRooms(sample, 'owner', person, rooms),
      begDate,
      endDate: termEnd(begDate, years),
      signDate: addDays(begDate, -3),
      name: `${person.name}的合约`,
      periodVal: 6,
      periodUnit: '1',
      unitName: '月',
      priceIssue: String(rent),
      deposit: String(2 * rent),
      freeMonthNum: years > 1 ? '2' : '0',
      preYearMonthNum: '0',
      begDateAfterDayNum: '0',
      increaseStartYearNum: '3',
      increaseIntervalYearNum: '2',
      increaseConfigType: '1',
      increaseConfigPercentage: '4',
      payConfigType: '1',
      payConfigValDayType: '1',
      payConfigValDay: '30',
      propertyPrice: '1.2',
      garbagePrice: '20',
      memo: '',
    }
  }
  const mark = (name: string, id: string) => sample.mark(`contract.${name}`, id)

  mark('main', signContract(sample, 'owner', terms('owner.main', [0, 2], 600, 5)))
  const first = signContract(sample, 'owner', terms('owner.second', [0, 2], 590, 1))
  mark('ended', signContract(sample, 'owner', terms('owner.third', [0, 1], 580, 1)))
  // One day less than the time since the first contract ended, so the renewal begins on the
  // following day: if it ended 226 days ago, the new one began 225 days ago. The rooms must be the
  // same as in the first contract.
  const renewedAgo = getDiffDays(world.need('RentContract', first).endDate, today)! - 1
  mark(
    'renewed',
    signContract(sample, 'owner', { ...terms('owner.second', [0, 2], renewedAgo, 5), reletContractId: first }),
  )
  // One year, begun 350 days ago, so about two weeks are left.
  mark('ending', signContract(sample, 'owner', terms('owner.third', [1, 3], 350, 1)))
  mark('sold', signContract(sample, 'owner', { ...terms('owner.fourth', [0, 4], 300, 10), periodVal: 3 }))
  // Both one-year contracts are closed on their own last day, with the same date for the contract,
  // its rent and its property fee.
  for (const reqId of [first, sample.id('contract.ended')]) {
    const { endDate } = world.need('RentContract', reqId)
    sample.at(endDate)
    const dates = { abortDate: endDate, abortDateRent: endDate, abortDateProperty: endDate }
    sample.call(leaseApi.updateRentContractStatus, { reqId, ...dates, memo: '' })
  }
  sample.at(today)
  // The flats have to be there before `payDue`, which goes through all owner bills in one run.
  fillFlats(sample)
  payDue(sample, 'owner')
  mark('draft', signContract(sample, 'owner', { ...terms('owner.fifth', [0, 1], -10, 5), signDate: today }, false))
  sellRooms(sample)
  keepPapers(sample)
}

/** An owner has sold their rooms, and the contract goes on. */
function sellRooms(sample: Sample) {
  // The transfer happens twelve days ago, after the payments were replayed, so those were made
  // while the first owner still held the contract.
  sample.at(addDays(sample.today, -12))
  const sold = { contractId: sample.id('contract.sold'), ownerId: sample.id('owner.fifth') }
  sample.call(newfunctionApi.transferOwner, sold)
  sample.at(sample.today)
}

function keepPapers(sample: Sample) {
  const folder = 'upload/contract'
  // Several images go into one field, separated by commas. The PDF has a field of its own for the
  // name shown.
  sample.call(leaseApi.saveRentContractAttach, {
    fkContractId: sample.id('contract.main'),
    attachImg: `${folder}/idFront.svg,${folder}/idBack.svg`,
    propertyImg: `${folder}/deed.svg`,
    attachPdf: `${folder}/lease.pdf`,
    attachPdfName: '云栖101、102 委托租赁合同.pdf',
  })
  const template = { source: 1, fkCompanyId: sample.id('company.main'), path: `${folder}/lease.docx` }
  sample.call(workOvertimeApi.uploadTemplate, template)
}
