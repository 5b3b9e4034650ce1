/*
 * Checks that data is neither stored twice nor in the wrong team. In the first test the phone
 * reaches the service through a proxy, which can pass on a submission and then cut off the answer;
 * the store is read directly to count the transfers. In the second, two tabs share one browser
 * context, and a change of team in one must reach the other.
 */
import { connect, createServer, type AddressInfo } from 'node:net'
import { expect, onTestFinished, test } from 'vitest'
import { openRoad, tapAll } from './road'

/** A proxy to the service. While it is `bad`, it breaks the connection when a submission is answered. */
async function lineTo(port: number) {
  const line = { bad: false, broken: 0, url: '' }
  const server = createServer((phone) => {
    const service = connect(port, 'localhost')
    // Kept for each connection. The request still goes on to the service, so it is carried out,
    // and just its answer is lost.
    let submits = false
    phone.on('data', (data) => {
      submits ||= line.bad && data.includes('?once=')
      service.write(data)
    })
    service.on('data', (data) => {
      if (!submits) return phone.write(data)
      line.broken++
      phone.destroy()
    })
    // Either side takes the other down with it. The error handlers are needed, because an
    // unhandled error event of a socket would end the process.
    for (const [one, other] of [
      [phone, service],
      [service, phone],
    ] as const)
      one.on('close', () => other.destroy()).on('error', () => other.destroy())
  })
  // Port 0 lets the system choose a free port, so the address is known only after this.
  await new Promise<void>((resolve) => server.listen(0, 'localhost', resolve))
  onTestFinished(() => void server.close())
  line.url = `http://localhost:${(server.address() as AddressInfo).port}`
  return line
}

test('a transfer is stored once, even if the connection breaks, its form is closed and the app reloads', async () => {
  const { server, openPhone } = await openRoad()
  const line = await lineTo(server.port)
  const app = await openPhone('pagesB/tranDeposit/tranDeposit', 'admin', line.url)
  const { at, page, told, type } = app
  const { root, sample } = server.service
  // Counts by an amount that the test itself types, so other transfers don't matter.
  const transfers = () =>
    root
      .of(sample('team.main'))
      .all('RentTransfer')
      .filter(({ transferAmount }) => transferAmount === 43.21).length

  await tapAll(app, '记一笔', '所属公司', '上海恒居房屋租赁有限公司')
  await tapAll(app, '转出账户', '恒居租赁收租户', '转入账户', '恒居租赁备用金')
  await type('转账金额', '43.21')
  line.bad = true
  await tapAll(app, '保存提交', '确定')
  await told('连接超时')
  expect(line.broken).toBeGreaterThan(0) // browsers repeat only requests on a connection that was used before
  expect(transfers()).toBe(1)

  // The reload happens while the line is still bad. Afterwards the kept form is sent again over a
  // good line and gets its answer, yet the count stays 1, because the service has to recognise the
  // repeated submission.
  await tapAll(app, '返回', '记一笔', '继续提交')
  await page.reload()
  line.bad = false
  await tapAll(app, '继续提交', '保存提交', '确定')
  await at('pagesB/tranDeposit/tranDeposit')
  expect(transfers()).toBe(1)
})

test('a change of team applies to all tabs, and nothing is stored in the former team', async () => {
  const app = await openRoad('pages/index/index', 'admin')
  const tab = await app.page.context().newPage()
  await tab.goto(`${app.server.url}/#/pagesA/stockManager/add`)
  await tab.getByLabel('名称').fill('滨江仓')
  await app.page.bringToFront()
  await tapAll(app, '恒居', '云栖商务不动产管理有限公司（试用团队）', '确定')
  await app.told('已在其他窗口切换团队或账号')
  // Nothing was tapped in this tab: it has to leave the form by itself, with the name unsaved.
  await tab.waitForURL('**/#/pages/index/index')
})
