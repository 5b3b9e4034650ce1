// @vitest-environment node
import { expect, test } from 'vitest'
import { accessApplyApi } from '../../../src/api/accessApplyApi'
import { deviceApi } from '../../../src/api/deviceApi'
import { mobileApi } from '../../../src/api/mobileApi'
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { openService } from '../../../tests/service'
import { dismiss, join } from '../../model/membership'

/**
 * The serial number of the door that each attempt in the test tries to open.
 */
const door = 'MJ20260301'

/** Two teams, between which an operator moves companies. */
async function open() {
  const service = await openService('operator')
  const { w, id, ask, answer, does } = service
  const second = w.root.of(id('team.second'))
  does(() => join(w.root, w.user, second.team))
  return {
    ...service,
    second,
    // Runs as the operator, who has to be a member of the team the company leaves, since
    // changeEnterprise refuses others. Returns the message, so a test can check a refusal as well
    // as a success.
    move(company: string, from: string, to: string) {
      ask(mobileApi.changeEnterprise, { id: from })
      const { fullName: ddEnterpriseName } = ask(mobileApi.enterpriseDetail, { id: to })
      const { code } = w.root.all('Code').at(-1)!
      const form = { fkCompanyId: company, ddEnterpriseId: to, ddEnterpriseName, code }
      return answer(workOvertimeApi.dataToEnt, form).msg
    },
  }
}

test('a colleague’s keys and links open the doors of a moved company only while they are in its team', async () => {
  const { w, id, does, signIn, second, move } = await open()
  const [admin, member] = [signIn('admin'), signIn('member')]
  const { name, phone } = member.w.user
  const link = () => admin.ask(deviceApi.keycreate, { sn: door, isAudit: true, endtime: '2027-12-22 08:00:00' })
  // Gives 1 or 0 for the door, or undefined if the answer has no data.
  const opens = (key?: string) => member.answer(accessApplyApi.lcdopenpre, { sn: door, key }).data?.isOpen
  expect(opens(link())).toBe(1)
  const unused = link()
  // The admin made this link, so the sender is changed to the member to test a colleague's link.
  does(() => w.put('SharedKey', w.all('SharedKey').at(-1)!.id, { sentBy: member.w.member!.id }))
  expect(move(id('company.main'), w.team, second.team)).toBe('操作成功')
  // After the move, neither the member's own access nor the link opens the door.
  expect([opens(), opens(unused)]).toEqual([0, undefined])
  does(() => dismiss(w.root, w.team, w.need('EnterpriseEmp', member.w.member!.id)))
  expect(opens()).toBe(0)
  // Leaving the former team changed nothing; joining the new one under the same name brings access
  // back.
  does(() => join(w.root, w.root.by('User', 'phone', phone)[0]!, second.team, { name }))
  expect(opens()).toBe(1)
})
