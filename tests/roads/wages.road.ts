/*
 * Takes a month's wages through entry, signing, approval and payment, with each role on a phone of
 * its own and all on the same records. One person's payment is refused, so that line goes through
 * correction, signature, approval and payment a second time. The clerk's phone stays open
 * throughout and also serves to read the sheet from the service, which gives the ids for the
 * signing pages. The small functions inside the test cover the steps that happen twice.
 */
import { expect, test } from 'vitest'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import type { RentWageBillEmp } from '@/records/wage'
import type { BrowserApp } from '../browser'
import type { Login } from '../signIn'
import { openRoad } from './road'

const month = '2026-11'
const company = '恒居商务空间运营（上海）有限公司'
/**
 * The keys are the names tapped on the screen, and the values are the logins with which these
 * people sign.
 */
const people = { 林晓: 'admin', 周敏: 'member', 欧阳若兰: 'operator' } as const
const picture = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

/** The lines of the sheet on the screen. Messages would link to them. */
const lines = ({ page }: BrowserApp, companyName: string): Promise<RentWageBillEmp[]> =>
  page.evaluate(
    async ([list, read, yearMonthVal, name]) => {
      // Uses the session that the app has stored, so the requests run as the user of this phone.
      // The function runs in the page and can't see the test's variables, which is why they are
      // passed in as an array.
      const { token } = JSON.parse(localStorage.mobileInfo)
      const ask = async (path: string, body: object) => {
        const answer = await fetch(`/testapi${path}`, {
          method: 'POST',
          headers: { token },
          body: JSON.stringify(body),
        })
        return ((await answer.json()) as { data: any }).data
      }
      const sheets: any[] = await ask(list!, { queryType: 10 })
      // The sheet must exist already, or reading its id below fails.
      const sheet = sheets.find((one) => one.yearMonthVal === yearMonthVal && one.fkCompanyName === name)
      return (await ask(read!, { reqId: sheet.id })).empList
    },
    [leaseBaseApi.getPageListRentWageBill.path, leaseBaseApi.getDetailRentWageBill.path, month, companyName],
  )

async function sign({ page, tap, at, screen }: BrowserApp) {
  await tap('去签名')
  const pad = (await page.getByLabel('签名', { exact: true }).boundingBox())!
  await page.mouse.move(pad.x + 60, pad.y + 80)
  await page.mouse.down()
  // Draws a zigzag: x goes from 110 to 260 in steps of 50 from the pad's edge, while y alternates
  // between 140 and 80.
  for (const step of [1, 2, 3, 4]) await page.mouse.move(pad.x + 60 + 50 * step, pad.y + 80 + 60 * (step % 2))
  await page.mouse.up()
  await tap('完 成')
  await at('pagesD/salary/salaryConfirm')
  await tap('提 交')
  await tap('确定')
  await page.getByText('已确认').waitFor()
  // The text is returned so that the caller can check the amount that was signed.
  return screen()
}

test('wages are signed, approved and paid, and a refused one is corrected, signed and paid again', async () => {
  const clerk = await openRoad('pagesC/paySalary/paySalary', 'admin')
  const phones = [clerk]
  const phone = async (path: string, as: Login) => {
    const opened = await clerk.openPhone(path, as)
    // Every phone opened here is kept, so that the last check covers the faults of all of them.
    phones.push(opened as typeof clerk)
    return opened
  }
  async function confirm(name: keyof typeof people) {
    // The lines are read anew for each signature, so the id is the one that the service has at
    // that moment.
    const line = (await lines(clerk, company)).find(({ objPersonName }) => objPersonName === name)!
    return sign(await phone(`pagesD/salary/salaryConfirm?retId=${line.id}`, people[name]))
  }
  async function handInAndAgree() {
    // The signatures were given on other phones, so the clerk's page has to load them before
    // handing in.
    await clerk.page.reload()
    await clerk.tap('保存提交')
    await clerk.tap('确定')
    const manager = await phone('pagesC/batch/salary/batchAudit', 'admin')
    for (const text of [`所属公司：${company}`, '审 核', '确认审核', '确定']) await manager.tap(text)
  }
  async function pay(cashier: BrowserApp) {
    await cashier.tap('审 核')
    await cashier.tap('资金账户')
    await cashier.tap('恒居商务一般户')
    // The wait for the chooser has to begin before the tap that opens it.
    const chooser = cashier.page.waitForEvent('filechooser')
    await cashier.tap('添加图片')
    await (await chooser).setFiles({ name: 'voucher.png', mimeType: 'image/png', buffer: picture })
    await cashier.settle()
    await cashier.tap('确认提交')
    await cashier.tap('确定')
  }

  await clerk.tap('记一笔')
  await clerk.tap('所属公司')
  await clerk.tap(company)
  await clerk.tap('管理类人员')
  for (const name of Object.keys(people)) await clerk.tap(name)
  await clerk.tap('确认选择')
  // Runs once per person. Checking for the sheet at the end makes sure that the next entry starts
  // from there.
  for (const _ of Object.keys(people)) {
    for (const text of ['录入工资', '完成录入', '确定']) await clerk.tap(text)
    await clerk.at('pagesC/salary/index')
  }
  await clerk.tap('一键发送')
  await clerk.tap('确定')
  expect(await confirm('周敏')).toMatch(/本次实得\s+6,867.70/)
  await confirm('林晓')
  await confirm('欧阳若兰')
  await handInAndAgree()

  const cashier = await phone('pagesC/batch/salary/batchPay', 'admin')
  await cashier.tap(month)
  const left = cashier.page.getByRole('checkbox', { name: /周敏/ })
  // This line is left out of the first payment, then ticked again to be refused on its own.
  await left.tap()
  await pay(cashier)
  await left.tap()
  for (const text of ['审 核', '驳回', '确认提交', '确定']) await cashier.tap(text)
  expect(await cashier.screen()).toMatch(/周敏（管理类）[^]*未付款/)

  await clerk.at('pagesC/paySalary/paySalary')
  await clerk.tap('驳回')
  await clerk.tap(`工资年月：${month}`)
  await clerk.tap('修 改')
  await clerk.tap('修改工资')
  await clerk.type('基本工资', '7000')
  for (const text of ['完成录入', '确定']) await clerk.tap(text)
  await clerk.at('pagesC/salary/index')
  // A corrected wage needs a new signature, so the old confirmation no longer counts.
  expect(await clerk.screen()).toContain('待确认')
  // This is 200.00 more than the 6,867.70 signed the first time.
  expect(await confirm('周敏')).toMatch(/本次实得\s+7,067.70/)
  await handInAndAgree()
  // The cashier's page was loaded before the correction, so it has to fetch the sheet that was
  // handed in again.
  await cashier.page.reload()
  await pay(cashier)
  expect(await cashier.screen()).not.toMatch(/未付款|待付款/)
  // Reads the result from the service as well, where all three lines must have the same state.
  expect((await lines(clerk, company)).map(({ payTag }) => payTag)).toEqual([2, 2, 2])
  expect(phones.flatMap(({ faults }) => faults)).toEqual([])
})
