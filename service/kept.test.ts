// @vitest-environment node
import { expect, test } from 'vitest'
import type { Endpoint } from '../src/api/endpoints'
import { leaseApi } from '../src/api/leaseApi'
import { leaseBaseApi } from '../src/api/leaseBaseApi'
import { mobileApi } from '../src/api/mobileApi'
import { openService } from '../tests/service'

/**
 * Tries to delete the sample records whose status forbids it, and expects every attempt to be
 * refused. The table pairs a deleting endpoint with a kind of record and the states in which
 * deletion is allowed; the test takes the records in other states and collects those whose
 * deletion succeeded.
 */
const [invalid, draft, rejected] = [0, 1, 4]
/** Records that can be deleted only in some states. */
const deleted: [endpoint: Endpoint<any>, kind: string, ...states: number[]][] = [
  [leaseApi.deleteRentAgreement, 'RentAgreement', draft],
  [leaseApi.deleteRentContarct, 'RentContract', draft],
  [leaseApi.deleteTransfer, 'RentTransfer', draft],
  [leaseBaseApi.deleteRentLend, 'RentLend', draft],
  [leaseBaseApi.deleteRentNovationBill, 'RentNovationBill', draft, rejected],
  [leaseBaseApi.deleteRentOtherBill, 'RentOtherBill', draft, rejected],
  [mobileApi.deleteFinance, 'Finance', invalid],
  [mobileApi.deleteVisit, 'Visit', invalid],
]

test('only drafts, rejected and invalid records can be deleted', async () => {
  const { answer, w } = await openService()
  for (const [endpoint, kind, ...states] of deleted) {
    const counting = w.all(kind).filter(({ status }) => !states.includes(status))
    // A refusal comes back as an answer with another code instead of an exception, so the loop
    // goes on to the next record.
    const gone = counting.filter(({ id }) => answer(endpoint, { reqId: id }).code === 200)
    // Without the first value, a kind with no such records would pass untested.
    expect([counting.length > 0, gone], kind).toEqual([true, []])
  }
})
