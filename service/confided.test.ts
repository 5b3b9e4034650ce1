// @vitest-environment node
import { expect, test } from 'vitest'
import type { Endpoint } from '../src/api/endpoints'
import { billTypes } from '../src/records/billPlan'
import { openService, type TestService } from '../tests/service'
import { endpointAddress, servedEndpoints } from './kernel/serve'
import type { Doc, RecordChange } from './kernel/store'
import type { World } from './kernel/world'
import { writeLog } from './model/log'
import type { FunctionId } from './model/menu'

const modules = import.meta.glob<Record<string, Record<string, Endpoint>>>('../src/api/*Api.ts', { eager: true })
const all = Object.values(modules).flatMap((module) => Object.values(module).flatMap(Object.values<Endpoint>))
const endpoints = [...new Map(all.map((endpoint) => [endpointAddress(endpoint), endpoint])).values()]

const sources = import.meta.glob<string>('./areas/**/*.ts', { query: '?raw', import: 'default', eager: true })
const idKey = /\b(reqId|retId|ids|\w*(bill|contract|agreement|emp|person|people|flow)\w*Id(s|source|Traget)?)\b/gi
/** The names by which handlers ask for bills, contracts and people. */
const idKeys = new Set(Object.values(sources).flatMap((text) => text.match(idKey) ?? []))
/** An id under all these names. */
const named = (id: string) => ({
  ...Object.fromEntries([...idKeys].map((key) => [key, /ids$/i.test(key) ? [id] : id])),
  id,
})

/** Sends forms to an endpoint, passes each answer to `hear`, undoes all changes and returns them. */
function send(endpoint: Endpoint, forms: object[], { answer, w }: Asking, hear: (said: string) => void) {
  const { open = true, parts = [] } = servedEndpoints.get(endpointAddress(endpoint)) ?? {}
  let changes: RecordChange[] = []
  const askAll = () => {
    for (const { handler } of open ? [] : parts) {
      const codes = Object.entries(handler.codes ?? {}).map(([key, code]) => [key, [code].flat()[0]])
      let last = ''
      for (const form of [{}, ...forms]) {
        const said = JSON.stringify(answer(endpoint, { ...form, ...Object.fromEntries(codes) }))
        hear(said)
        // refused, or a report that doesn't depend on the record
        if (said.includes('您没有操作权限') || (said === last && said.length > 2000)) break
        last = said
      }
    }
    changes = [...w.store.changes]
    throw new Error('only asked')
  }
  expect(() => w.store.transaction(askAll)).toThrow('only asked')
  return changes
}
type Asking = Pick<TestService, 'answer' | 'w'>

/** An amount for wages that no other record has. */
const wage = 98765.43

const isSettlement = ({ type }: Doc) => type === billTypes.settlement
const settlement = (name: string, bill: Doc) => (isSettlement(bill) ? { objPersonAccountNo: name } : {})

/** The confidential fields of each kind. They hold the `name` of the kind, by which they are found in answers. */
const confided: Record<string, (name: string, doc: any, w: World) => object> = {
  RentOwner: (name) => ({ idno: name, address: name, accountName: name, bankName: name, bankNo: name }),
  RentTenant: (name) => ({ idno: name, address: name }),
  PredetermineHome: (name) => ({ ccCode: name }),
  RentAccount: () => ({ carried: 1 }),
  RentContract: (name) => ({
    fkOwnerIdno: name,
    fkOwnerAddress: name,
    fkOwnerBankNo: name,
    attachFormList: [{ attachImg: name }],
  }),
  RentAgreement: (name) => ({ fkTenantIdno: name, fkTenantAddress: name, attachFormList: [{ attachImg: name }] }),
  RentContractBill: settlement,
  RentAgreementBill: settlement,
  RentOtherBill: (name, { dividendId }) => (dividendId ? { objPersonName: name, objPersonAccountNo: name } : {}),
  RentPeople: (name) => ({ accountName: name, accountMemo: name, account: name }),
  Shareholding: (name, { rows }) => ({ rows: rows.map((row: Doc) => ({ ...row, account: row.account && name })) }),
  EnterpriseEmp: (name) => ({ homeAddress: name, accountNo: name, idnoPic: name }),
  RentWageBillEmp: (_, { empFeeList }) => ({
    empFeeList: empFeeList.map((item: object, at: number) => ({ ...item, amount: at ? 0 : wage })),
  }),
  Payment(_, { billId }, w) {
    const { kind, doc } = w.find(billId)!
    const isWage = kind === 'RentWageBillEmp' && doc.objPersonId !== w.member!.id
    const payee = { RentContractBill: 'RentOwner', RentWageBillEmp: 'EnterpriseEmp' }[kind] ?? kind
    return { payeeAccount: { bankNo: `<${payee}>` }, ...(isWage && { planAmount: wage, payAmount: wage }) }
  },
}

/** Other confidential data, with a pattern that finds it in answers. */
const signs = {
  wages: new RegExp(String(wage)),
  'rents and balances': /"(opening|carried|dosAmount|priceIssue)":[^n]/,
  'written contracts': /upload[^"]*\.pdf/,
}

const papers = ['PredetermineHome', 'RentAgreement', 'RentContract', 'RentTenant', 'written contracts']
const owners = ['RentContractBill', 'RentOwner']
const money = 'rents and balances'
/** the kinds with accounts that are on bills waiting for approval */
const payees = ['EnterpriseEmp', 'RentAgreementBill', 'RentContractBill', 'RentOtherBill']
/** The kinds of confidential data that members with these functions can read. */
const readers: [functions: FunctionId[], kinds: string[]][] = [
  [[], []],
  [['带看记录', '流水明细', '发票申请', '收款修改', '付款申请', '借还款', '楼盘管理', '数据配置', '账号管理'], [money]],
  [['出租合约'], [...papers, ...owners, 'RentAgreementBill', money]],
  [['租客结算审核'], [...payees, money]],
  [['业主结算付款'], [...owners, 'RentAgreementBill', money]],
  [['结算单记账'], [...owners, 'RentAgreementBill', money]],
  [['付款申请审核'], [...payees, money]],
  [['工资审核'], [...payees, 'wages', money]],
  [['人员管理'], ['EnterpriseEmp']],
  [['投资分红'], ['RentPeople', 'Shareholding']],
]

/** The oldest record of each kind in each state, as a form sends it back that began before its last change. */
function oldForms(w: World) {
  const state = (doc: Doc) => [doc.status, doc.stage, isSettlement(doc)].join()
  const docs = [...Object.keys(confided), 'RentCollect', 'RentCollectGroup', 'RentWageBill'].flatMap((kind) => {
    const others = w.all(kind).filter(({ id }) => id !== w.member!.id)
    return [...new Map(others.toReversed().map((doc) => [state(doc), doc])).values()]
  })
  // some endpoints answer what they were sent
  const blank = (key: string, value: unknown) =>
    /^<|^98765.43$/.test(String(value)) || signs[money].test(`"${key}":0`) ? undefined : value
  return docs.map(({ id, ...doc }) => ({
    ...JSON.parse(JSON.stringify(doc, blank)),
    ...named(id),
    fkEmpIdsource: w.member!.id,
    revision: `${id}.0`,
  }))
}

test('members can read only the confidential data that their functions need', async () => {
  const { w, does, signIn } = await openService('member')
  const role = does(() => {
    for (const [kind, fields] of Object.entries(confided))
      for (const doc of w.all(kind))
        if (![doc.id, doc.objPersonId].includes(w.member!.id)) w.put(kind, doc.id, fields(`<${kind}>`, doc, w))
    for (const { id } of w.all('RentProcess')) w.put('RentProcess', id, { levels: [] })
    const { id } = w.add('Role', { name: '助理', status: 1 })
    w.put('EnterpriseEmp', w.member!.id, { roleIds: [id] })
    return id
  })
  const forms = oldForms(w)

  /** Returns the kinds of confidential data in an endpoint's answers. */
  function toldBy(endpoint: Endpoint, member: Asking) {
    const told = new Set<string>()
    send(endpoint, forms, member, (said) => {
      for (const [, kind] of said.matchAll(/<(\w+)>/g)) told.add(kind!)
      for (const [what, sign] of Object.entries(signs)) if (sign.test(said)) told.add(what)
    })
    return [...told]
  }

  const admin = signIn('admin')
  // nobody is told what administrators aren't
  const telling = endpoints
    .map((endpoint) => [endpoint, toldBy(endpoint, admin)] as const)
    .filter(([, told]) => told.length)
  const read = readers.map(([functions]) => {
    does(() => w.put('Role', role, { functionIds: functions }))
    const member = signIn('member')
    const known = new Set<string>()
    for (const [endpoint, told] of telling)
      if (told.some((kind) => !known.has(kind))) for (const kind of toldBy(endpoint, member)) known.add(kind)
    return [functions, [...known].sort()]
  })
  expect(read).toEqual(readers.map(([functions, kinds]) => [functions, kinds.toSorted()]))
})

/** The kinds of records whose texts every member may read, logs by topic. */
const everybodys = `
  Device EnterpriseCulture EnterpriseEmp EnterprisePics EnterpriseProduct ExpenseItem Log.room Log.subject Order Product
  RentAccount RentBuilding RentCompany RentDepartment RentDict RentFeeItem RentHousing RentHousingRenovation RentNotice
  RentOwner RentPeople RentProject RentRepairReport RentTenant RentWarrantyCategory Role Shift Stock
`

/** Replaces all texts of a record, which are in Chinese, by the name of its kind. */
const marked = (doc: Doc, kind: string) =>
  JSON.parse(
    JSON.stringify(doc, (_, value) =>
      typeof value === 'string' && /\p{Script=Han}/u.test(value) ? `<${kind}>` : value,
    ),
  )

test('members without functions read and change only what everybody may', async () => {
  const { w, does, signIn } = await openService('member')
  does(() => {
    writeLog(w, 'flow', '重复发放')
    for (const { id } of w.all('RentProcess')) w.put('RentProcess', id, { levels: [] })
    w.put('EnterpriseEmp', w.member!.id, { roleIds: [] })
  })
  const others = w.store.kinds(w.team).map((kind) => {
    const docs = w.all(kind).filter((doc) => !JSON.stringify(doc).includes(w.member!.id)) as Doc[]
    return { kind, docs }
  })
  // drafts and invalid records come first, since only these can be deleted
  const first = others.flatMap(({ docs }) => docs.toSorted((a, b) => (a.status ?? 0) - (b.status ?? 0)).slice(0, 1))
  // made before the texts are marked, since some endpoints answer what they were sent
  const forms = first.map(({ revision: _, ...doc }) => ({ ...doc, ...named(doc.id) }))
  does(() => {
    for (const { kind, docs } of others)
      for (const doc of docs) w.store.write(w.team, kind, marked(doc, kind === 'Log' ? `Log.${doc.topic}` : kind))
  })
  const ids = new Set(others.flatMap(({ docs }) => docs.map(({ id }) => id)))

  const member = signIn('member')
  const told = new Map<string, string>()
  const changed = endpoints.flatMap((endpoint) => {
    const changes = send(endpoint, forms, member, (said) => {
      for (const [, kind] of said.matchAll(/<([\w.]+)>/g)) told.set(kind!, told.get(kind!) ?? endpoint.path)
    })
    return changes.filter(({ id }) => ids.has(id)).map(({ kind }) => `${endpoint.path} changes ${kind}`)
  })
  const known = everybodys.trim().split(/\s+/)
  const news = [...told].flatMap(([kind, path]) => (known.includes(kind) ? [] : `${path} tells ${kind}`))
  const advice = 'Restrict the endpoint with `serveTo`. If everybody may read the kind, add it to `everybodys`.'
  expect([...news, ...new Set(changed)], advice).toEqual([])
  expect([...told.keys()].sort(), 'Remove kinds that nobody is told any more.').toEqual(known)
})
