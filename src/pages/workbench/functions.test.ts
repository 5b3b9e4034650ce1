import { expect, test } from 'vitest'
import type { Answer } from '@/api/endpoints'
import { loginApi } from '@/api/loginApi'
import { readLink } from '@/shell/links'
import { sampleLogins, samplePassword } from '../../../service/kernel/sample'
import { allFunctions } from '../../../service/model/people'
import { openApp, type Sent } from '../../../tests/app'

const workbench = 'pages/workbench/workbench'

test('each function, and the first row behind it, is open to whoever has that function alone', async () => {
  const app = await openApp(workbench)
  const { service, sent } = app
  const ask = ({ method, path, body }: Omit<Sent, 'name'>, token?: string) =>
    service.answer(`${method} ${path}`, body, token) as Required<Answer>

  const login = { phone: sampleLogins.member.phone, passWord: samplePassword }
  const { token } = ask({ ...loginApi.appLogin, body: login }).data
  const { team, member } = service.world(token)!
  const records = service.root.of(team)
  const role = records.add('Role', { name: '一项功能', status: 1 })
  records.put('EnterpriseEmp', member!.id, { roleIds: [role.id] })
  const processes = records.all('RentProcess')

  const refused: string[] = []
  for (const { id, typeName, name, wxUrl } of allFunctions()) {
    const before = sent.length
    const { path, query } = readLink(wxUrl.slice(1))
    await app.open(`/${path}`, query)
    const page = [...document.querySelectorAll('.body')].at(-1)!
    for (const row of [...page.querySelectorAll<HTMLElement>('.card, .card button, .van-cell--clickable')].slice(
      0,
      4,
    )) {
      row.click()
      await app.wait(0)
      if (app.path !== path) break
    }

    records.put('Role', role.id, { functionIds: [id] })
    // the inbox holds nothing but what somebody is named to decide
    const levels = typeName === '待办' ? [{ empIds: [member!.id] }] : []
    for (const process of processes) records.put('RentProcess', process.id, { levels })
    for (const request of sent.slice(before)) {
      const { msg } = ask(request, token)
      if (/权限|只有/.test(msg)) refused.push(`${name} › ${app.path}: ${request.name} ${msg}`)
    }
    while (app.path !== workbench) await app.back()
  }
  expect(sent.map(({ name }) => name)).toContain('detailRentAgreement') // rows do open
  expect(refused).toEqual([])
}, 180_000) // some 160 pages, which are slow where others work too
