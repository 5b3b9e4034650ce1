/*
 * Creates tenants who are behind with their rent, and offers the group payment that other sample
 * steps use as well. Each lease starts in the past and is taken through bills, signing, submission
 * and a booked deposit, with the clock moved to match. `collectBills` pays on the day the clock
 * shows, so callers set it first.
 */
import dayjs from 'dayjs'
import { leaseApi } from '../../../src/api/leaseApi'
import { leaseBaseApi } from '../../../src/api/leaseBaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import { companyFields } from '../../../src/records/contract'
import { addDays, termEnd } from '../../../src/records/term'
import type { Sample } from '../../kernel/sample'
import { voucher } from './sampleSheets'

const lateTenants = [
  ['贺知远', '13917220461'],
  ['裴小满', '13917220462'],
  ['上海一间工坊家具设计有限公司', '13917220463'],
]

export const lateTenantNames = lateTenants.map(([name]) => name)

/** Three tenants who pay by the month have paid nothing but their deposits. */
export function fillBehind(sample: Sample) {
  const { today, world } = sample
  // With today at 2026-12-22 this gives 2026-08-12, so several monthly rents are overdue.
  const begDate = dayjs(today).subtract(4, 'month').subtract(10, 'day').format('YYYY-MM-DD')
  const rooms = world
    .by('RentHousing', 'type', 2)
    .filter((room) => !room.agreementStatus && room.fkCompanyId === sample.id('company.main'))
    .filter(({ id }) => id !== sample.id('room.vacant'))
  // The free rooms are read once, before any lease is signed, and `room.vacant` is left out so
  // that it stays free.
  const accounts = {
    cashDate: begDate,
    fkAccountId: sample.id('account.main'),
    picPaths: voucher,
    fkProjectId: sample.id('project.main'),
  }
  for (const [index, [name, tel]] of lateTenants.entries()) {
    // Rooms are taken from the end of the list, so at least three must be free.
    const room = rooms.at(-1 - index)!
    sample.at(addDays(begDate, -3))
    const properties = index < 2 ? 1 : 2
    const tenant = sample.call(leaseApi.addRenter, { name, tel, properties, status: 1 })
    // Rounds to full hundreds: 4350 becomes 4400, and 3249 becomes 3200.
    const rent = Math.round(Number(room.refPrice) / 100) * 100
    const terms = {
      ...companyFields(world.need('RentCompany', room.fkCompanyId)),
      fkTenantId: tenant.id,
      fkTenantName: name,
      fkTenantTel: tel,
      housingFormList: [
        { id: room.id, fkHousingId: room.id, fkHousingName: room.houseNo, fkHousingSize: room.houseSize },
      ],
      begDate,
      endDate: termEnd(begDate, 1),
      signDate: addDays(begDate, -3),
      periodVal: 1,
      periodUnit: '1',
      unitName: '月',
      priceIssue: String(rent),
      deposit: String(rent),
      freeMonthNum: '0',
      configDelayDay: '7',
      delayAmount: '0',
      payConfigType: '1',
      payConfigValDayType: '1',
      payConfigValDay: '5',
      propertyPrice: '0',
      garbagePrice: '0',
    }
    // The bills are worked out from the terms first, then sent along with the same terms to create
    // the lease.
    const billFormList = sample.call(leaseApi.createAgreenPrevBill, terms)
    const lease = sample.call(leaseApi.addRentAgreement, { ...terms, billFormList })
    sample.call(leaseApi.saveBatchSubmit, { operaType: 1, dataType: 101, ids: [lease.id] })
    sample.mark(`lease.behind${index + 1}`, lease.id)

    // the deposit came with the signature
    const board = { timeFlag: 1, billType: 1, name }
    sample.at(begDate)
    const [period] = sample.call(newfunctionApi.getShowPannelStaticAgreementBillNew, board).dataList
    const [bill] = period.itemList
    collectBills(sample, [bill], `${name}押金`)
    const [{ id }] = sample.call(leaseBaseApi.getPageList, { status: 0, name })
    // Booking names the account and the date. The second call is taken as the review because it
    // has no `cashDate`.
    sample.call(leaseBaseApi.receiveRentFlow, { ids: [id], status: '3', ...accounts })
    sample.call(leaseBaseApi.receiveRentFlowNew, { ids: [id], status: '3' })
  }
  sample.at(today)
}

/** One payment for several bills, all of what is open on them. */
export function collectBills(sample: Sample, bills: Record<string, any>[], name: string) {
  const amountPlan = bills.reduce((total, bill) => total + bill.totalAmountSurplus, 0)
  // The copied rows keep `totalAmountSurplus`, which registration checks against the amount that
  // is open.
  const formList = bills.map((bill) => ({ ...bill, fkAgreementBillId: bill.id }))
  const payDate = sample.world.today
  const rest = { amountPlan, commission: 0, payStatus: '2', payMethod: '1', memo: '' }
  sample.call(newfunctionApi.saveRentAgreementBillPayNew, { payDate, name, formList, ...rest })
}
