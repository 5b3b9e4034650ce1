/*
 * Checks what members may do through the endpoints, depending on the functions of their role.
 * `openWith` starts a service, gives the member one new role and takes them out of the processes,
 * so that only the listed functions can open anything. The broad test then calls the closed
 * endpoints that aren't taken for reading, and compares those that don't refuse with `everybodys`.
 * The other tests open single functions and check what these allow, refuse or hide.
 */
import { expect, it } from 'vitest'
import type { Endpoint } from '@/api/endpoints'
import { leaseApi } from '@/api/leaseApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { mobileApi } from '@/api/mobileApi'
import { openService } from '../../tests/service'
import type { MenuRow } from '../kernel/areas'
import { servedEndpoints } from '../kernel/serve'
import type { FunctionId } from './menu'
import { allFunctions } from './people'

const modules = import.meta.glob<Record<string, Record<string, Endpoint>>>('../../src/api/*Api.ts', { eager: true })
const endpoints = Object.values(modules).flatMap((module) => Object.values(module).flatMap(Object.entries<Endpoint>))

const words = (text: string) => text.trim().split(/\s+/)

/**
 * Reading is told by name alone: a prefix from the first group or a suffix from the second.
 * `enterpriseDetailupdate` has "Detail" only in the middle, so it counts as changing something and
 * has to be listed in `everybodys`.
 */
const reads = /^(get|list|detail|stati[cs]|query|find|down|finance|tax)|(Detail|Details|List|ListFor|ListAll|Log)$/
/**
 * Names that the pattern misses. Whatever stands here is not called by the test below, so a name
 * that changes something would go unnoticed.
 */
const readsToo = words(`
  createNote createQrimg deviceQueryByHouse deviceQueryNoBind infoPerson isApplyRight lcdopenpre myWage perWage rightOpt typeListHouse userBaseInfo videoHelp
  accumulate cartogram costAnalysis costStatistics deductionBill defaultItem depositReport depositReportGroupByBuilding
  depositReportGroupByYear fanChart flowDetailGroupByObj flowOwnerGroutByObj notPayFanChart novationByObjRanking operateGraph
  operateGraphTwo WxPay
`)

/**
 * The endpoints by which every member may change something. A new one that turns up here belongs into `serveTo`, or
 * into this list.
 */
const everybodys = {
  'their own account, and the teams that they found, join or leave': `
    addUsuallyFunction modifyPersonInfo editPwd signOut changeEnterprise enterpriseAdd enterpriseDetailupdate deleteEnterprise
    companyContact alreadyContact qrImgExT addRelationByQr contactCancel
  `,
  'their own work': `
    addAttend addExpense addFeedback addRepair uploadPicByBase perSureWage
    addIncome setIncomeStatus deleteFinance
  `,
  'repairs that they were sent to': 'updateRentRepairReportTozero',
  'their own messages': 'updateMessageIsRead updateMessageIsReadByID updateMessageIsReadAll delMessageAll',
  'doors for which they have a key': 'applyAdd lcdopen',
  'what forms add on the way': 'addBuild addCompanyer addFiliale addOwner addProject addRenter',
}

/** Signs in a member with these functions of the menu, who isn't named in any process. */
async function openWith(...functionIds: FunctionId[]) {
  const service = await openService('member')
  const { w, does } = service
  does(() => {
    // The new role replaces the member's former ones, so `roleIds[0]` is this one wherever a test
    // changes it later.
    w.put('EnterpriseEmp', w.member!.id, { roleIds: [w.add('Role', { name: '助理', status: 1, functionIds }).id] })
    // Being named in a process gives rights without any function, through `isApprover` and
    // `isNotified`. These read former versions too, so all of them are emptied, not just the
    // newest.
    for (const { id } of w.all('RentProcess')) w.put('RentProcess', id, { levels: [] })
  })
  return { ...service, ...service.signIn('member') }
}

/** Functions that only show something: registers and reports. */
const onlyShown = ({ typeName, id }: MenuRow) =>
  ['流水', '财务报表', '经营统计'].includes(typeName) && id !== '统计面板'

it.each(['without functions', 'who see all reports and are told of all decisions'])(
  'members %s can change only their own records',
  async (who) => {
    const { w, does, answer } = await openWith()
    if (who !== 'without functions')
      does(() => {
        w.put('Role', w.member!.roleIds[0], {
          functionIds: allFunctions()
            .filter(onlyShown)
            .map(({ id }) => id),
        })
        // As `ccIds` the member is only notified, which opens reading through `seesDeals` and
        // `seesPayees`. In `empIds` they would be an approver, and `decides` would let them handle
        // bills.
        const levels = [{ empIds: [w.all('EnterpriseEmp')[0]!.id], ccIds: [w.member!.id] }]
        for (const { id } of w.all('RentProcess')) w.put('RentProcess', id, { levels })
      })
    /** Whether the service refuses a request because of the role. All effects are undone. */
    function refused(endpoint: Endpoint, codes: Record<string, unknown> = {}) {
      // Sends one valid code per key, the first if there are several: `{ a: [3, 4], b: 5 }`
      // becomes `{ a: 3, b: 5 }`.
      const body = Object.fromEntries(Object.entries(codes).map(([key, code]) => [key, [code].flat()[0]]))
      let said = ''
      // The error thrown on purpose undoes the request, so that endpoints can't influence each
      // other; `said` lies outside and survives. Expecting "undone" also makes the test fail if
      // `answer` itself throws something else.
      expect(() =>
        does(() => {
          said = answer(endpoint, body).msg
          throw new Error('undone')
        }),
      ).toThrow('undone')
      // Matches the messages of `asEntitled`, `asOperator` and `asAdmin`. Any other answer, even a
      // complaint about missing input, counts as not refused, so a new refusal needs one of these
      // words.
      return /权限|只有/.test(said)
    }
    const open = endpoints
      .filter(([name]) => !reads.test(name) && !readsToo.includes(name))
      .filter(([, endpoint]) => {
        // Endpoints that aren't served, or whose entry doesn't say `open: false`, are left out by
        // these defaults.
        const { open = true, parts = [] } = servedEndpoints.get(`${endpoint.method} ${endpoint.path}`) ?? {}
        // One part that doesn't refuse is enough, since each is tried with its own codes.
        return !open && parts.some(({ handler }) => !refused(endpoint, handler.codes))
      })
      .map(([name]) => name)
    // Equality works both ways: an endpoint that gets closed must also leave `everybodys`. The set
    // drops names that several modules share.
    expect([...new Set(open)].sort()).toEqual(Object.values(everybodys).flatMap(words).sort())
  },
)

it.each([
  ['RentOwner', leaseApi.updateOwner, ['idno', 'address', 'bankNo']],
  ['RentTenant', leaseApi.updateRenter, ['idno', 'address']],
] as const)(
  'a %s keeps the fields that a member may not read when the member edits it',
  async (kind, endpoint, closed) => {
    const { ask, w } = await openWith('带看记录')
    // Needs a record in which all closed fields are filled, as empty ones couldn't show that they
    // are kept.
    const before = w.all(kind).find((one) => closed.every((field) => one[field]))!
    const typed = Object.fromEntries(closed.map((field) => [field, '1']))
    const answered = ask(endpoint, { ...before, ...typed, tel: '13912345678' })
    expect([answered.tel, ...closed.map((field) => answered[field])]).toEqual([
      '13912345678',
      ...closed.map(() => null),
    ])
    // The typed "1" must not reach the store, although the answer shows these fields as null.
    expect(w.get(kind, before.id)).toEqual({ ...before, tel: '13912345678', revision: answered.revision })
  },
)

it('members with functions for repairs and areas alone have no access to contracts or money', async () => {
  // All six are in `standaloneFunctions`, so `worksIn` doesn't count their menu groups.
  const { answer, ask, w } = await openWith('报事报修', '我的报修', '报修登记', '维修管理', '装修管理', '房源面积')
  const [lease] = w.all('RentAgreement')
  const all = [
    answer(leaseApi.addRentAgreement, lease),
    answer(leaseApi.updateRentAgreementStatus, { reqId: lease!.id }),
    answer(leaseApi.detailRentAgreement, { reqId: lease!.id }),
    answer(leaseApi.addFollow, { objPersonId: lease!.fkTenantId, followTime: w.now }),
    answer(leaseBaseApi.getPageStaticFlowByCompany),
  ]
  expect(all.map(({ msg }) => msg)).toEqual(all.map(() => '您没有操作权限'))
  expect(ask(leaseApi.listShowUnit, { objPersonType: 6, key: '东城305' })).toEqual([])
  const tenants = ask(leaseApi.listShowUnit, { objPersonType: 6 })
  expect(tenants.filter(({ fkDictName }: { fkDictName: string }) => fkDictName)).toEqual([])
  // `addFollow` was refused above for a tenant, but works for a room with a repair.
  expect(answer(leaseApi.addFollow, { houseNames: '1201', content: '漏水', followStyle: 1 }).code).toBe(200)
})

it('members with the function for projects can change and delete them', async () => {
  const { answer, ask, w } = await openWith('项目管理')
  const project = { fkCompanyId: w.all('RentCompany')[0]!.id, name: '东区改造' }
  const { id } = ask(leaseApi.addProject, project)
  const codes = [answer(leaseApi.updateProject, { ...project, id }), answer(leaseApi.deleteProject, { reqId: id })]
  expect(codes.map(({ code }) => code)).toEqual([200, 200])
})

it('members who register income and expenses can see contacts', async () => {
  const { ask } = await openWith('收支登记')
  expect(ask(mobileApi.listContact)).not.toEqual([])
})

it('members who pay wages see the wages that were paid', async () => {
  const { ask } = await openWith('发工资')
  expect(ask(leaseBaseApi.getPageListRentWageFlow, { queryType: 43 })).not.toEqual([])
})
