/*
 * Finds out whether a member's rights suffice for the pages that their functions open. An
 * administrator opens a page in the app, and the requests recorded there are repeated directly at
 * the service with the token of a member. Refusals, and numbers that the administrator saw but the
 * member is not told, are returned as a list of texts, which has to be empty. The role and the
 * processes are changed between the two passes, so one app and one set of records serve all the
 * pages.
 */
import { expect, test } from 'vitest'
import type { Answer } from '@/api/endpoints'
import { loginApi } from '@/api/loginApi'
import { readLink } from '@/shell/links'
import { sampleLogins, samplePassword } from '../../../service/kernel/sample'
import type { Doc } from '../../../service/kernel/store'
import { documentLink } from '../../../service/model/documents'
import { allFunctions, adminFunctions } from '../../../service/model/people'
import { openApp, type Sent } from '../../../tests/app'

const workbench = 'pages/workbench/workbench'

/** Opens pages as an administrator, then repeats their requests as a member with a role of their own. */
async function openFor() {
  const app = await openApp(workbench)
  const { service, sent } = app
  // Asks the service without the app, so the session of the administrator stays as it is. Only the
  // login goes without a token.
  const ask = ({ method, path, body }: Omit<Sent, 'name'>, token?: string) =>
    service.answer(`${method} ${path}`, body, token) as Required<Answer>

  const login = { phone: sampleLogins.member.phone, passWord: samplePassword }
  const { token } = ask({ ...loginApi.appLogin, body: login }).data
  const world = service.world(token)!
  const { team, member } = world
  const records = service.root.of(team)
  const role = records.add('Role', { name: '一项功能', status: 1, functionIds: [] })
  // Replaces the roles the member had, so that from here on this one alone decides, and it starts
  // with no function.
  records.put('EnterpriseEmp', member!.id, { roleIds: [role.id] })

  /** returns what the administrator can read there, but the member is refused or not shown */
  async function compare(link: string, prepare: () => void, look = async () => {}) {
    const before = sent.length
    const { path, query } = readLink(link.slice(1))
    await app.open(`/${path}`, query)
    await look()
    const shown = app.screen()
    // Has to come after the administrator's visit and before the repeated requests, which must
    // meet the changed rights.
    prepare()
    const answers = sent.slice(before).map((request) => ({ ...request, ...ask(request, token) }))
    // A refusal is recognised by its message; other errors are not reported here.
    const refused = answers.flatMap(({ name, msg }) => (/权限|只有/.test(msg) ? `${app.path}: ${name} ${msg}` : []))
    const told = JSON.stringify(answers.map(({ data }) => data))
    // Only numbers that were on the administrator's screen count, so data the page does not show
    // is no finding.
    const hidden = papers.filter((number) => shown.includes(number) && !told.includes(number))
    // `look` may have opened a further page, so one step back is not always enough.
    while (app.path !== workbench) await app.back()
    return [...refused, ...hidden.map((number) => `${path}: ${number}`)]
  }
  const numbers = ['RentOwner', 'RentTenant', 'RentAgreementBill', 'RentContractBill'].flatMap((kind) =>
    records.all(kind).flatMap(({ idno, bankNo, objPersonAccountNo }: Doc) => [idno, bankNo, objPersonAccountNo]),
  )
  // Empty values must go, because every text includes the empty string.
  const papers = [...new Set<string>(numbers)].filter(Boolean)
  return { app, world, records, role, member: member!, compare }
}

test('each function and its first row can be used by a member who has that function alone', async () => {
  const { app, records, role, member, compare } = await openFor()
  const processes = records.all('RentProcess')

  const missing: string[] = []
  for (const { id, typeName, name, wxUrl } of allFunctions().filter((one) => !adminFunctions.includes(one.id))) {
    function prepare() {
      records.put('Role', role.id, { functionIds: [id] })
      // the inbox lists only work for which a process names the member
      const levels = typeName === '待办' ? [{ empIds: [member.id] }] : []
      for (const process of processes) records.put('RentProcess', process.id, { levels })
    }
    async function openRow() {
      const { path } = app
      // Pages below stay in the document, so the last body is the one on top.
      const page = [...document.querySelectorAll('.body')].at(-1)!
      const rows = page.querySelectorAll<HTMLElement>('.card, .card button, .van-cell--clickable')
      // Not each card leads somewhere: up to four are tried, and the first that changes the path
      // ends the search.
      for (const row of [...rows].slice(0, 4)) {
        row.click()
        await app.wait(0)
        if (app.path !== path) break
      }
    }
    missing.push(...(await compare(wxUrl, prepare, openRow)).map((what) => `${name} › ${what}`))
  }
  expect(app.sent.map(({ name }) => name)).toContain('detailRentAgreement') // rows do open
  expect(missing).toEqual([])
})

test('a member who gets copies of decisions can read the documents', async () => {
  const { world, records, member, compare } = await openFor()
  const links = new Map<string, string>()
  // Keeps one link for each kind of document; a later decision on the same kind replaces the
  // earlier.
  for (const { docId } of records.all('Decision')) {
    const link = documentLink(world, docId)
    if (link) links.set(world.find(docId)!.kind, link)
  }
  // Another employee decides and the member only gets copies. As their role has no function,
  // nothing but the copy can open the document to them.
  const levels = [{ empIds: [records.all('EnterpriseEmp')[0]!.id], ccIds: [member.id] }]
  for (const { id } of records.all('RentProcess')) records.put('RentProcess', id, { levels })
  // Without enough links the loop below would pass with little or nothing checked.
  expect(links.size).toBeGreaterThan(8)
  for (const link of links.values()) expect(await compare(link, () => {})).toEqual([])
})
