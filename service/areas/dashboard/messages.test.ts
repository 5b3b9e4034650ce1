/*
 * Checks messages through the API as different people see them: counting, reading and deleting by
 * source, notices that vanish when the work is done, and feedback to the operator. Tests compare
 * counts or texts from before and after an action, because the sample already holds messages. Each
 * test opens its own service, so the changes of one don't reach the next. Signing in again matters
 * where a membership has changed.
 */
import { expect, test } from 'vitest'
import { appApi } from '@/api/appApi'
import { leaseApi } from '@/api/leaseApi'
import { leaseBaseApi } from '@/api/leaseBaseApi'
import { mobileApi } from '@/api/mobileApi'
import type { MessageDay } from '@/records/work'
import { openService } from '../../../tests/service'
import { endMembership, joinTeam } from '../../model/membership'

test('messages are counted, read and deleted by source, and only by their recipient', async () => {
  const { ask, answer, signIn } = await openService()
  const colleague = signIn('member')
  // Takes the total from the reply, not the length of a page.
  const unread = (source: string) => answer(appApi.getMessage, { source, isRead: 0 }).recordCount
  const days: MessageDay[] = ask(appApi.getMessage, { source: '2', isRead: null, keyWord: '驳回' })
  const rejected = days[0]!.messagesList[0]!
  expect(rejected).toMatchObject({
    isRead: 0,
    message: expect.stringContaining('驳回'),
    sourceUrl: expect.stringContaining('?id='),
  })
  // Taken before anything is read, as the base for the later counts.
  const [before, others] = [unread('2'), unread('1')]

  // Tried by the colleague first, while the message is still unread. The count after the next line
  // would drop by two if this had worked on another message as well.
  expect(colleague.answer(appApi.updateMessageIsReadByID, { id: rejected.id }).code).not.toBe(200)
  ask(appApi.updateMessageIsReadByID, { id: rejected.id })
  expect([unread('2'), unread('1')]).toEqual([before - 1, others])
  ask(appApi.updateMessageIsReadAll, { source: '2' })
  expect([unread('2'), unread('1')]).toEqual([0, others])

  // the code of a source in place of a text
  expect(answer(appApi.getMessage, { keyWord: '2' }).recordCount).toBe(before)
  // The search above found `before` messages although all of them had been read by then, so it
  // counts read ones too. After deleting, the same search finds none.
  ask(appApi.delMessageAll, { source: '2' })
  expect(answer(appApi.getMessage, { keyWord: '2' }).recordCount).toBe(0)
  expect(unread('')).toBe(others)
})

test('everybody who can do new work is told of it, and the message goes once it is done', async () => {
  const agent = await openService('member')
  const admin = agent.signIn('admin')
  // Only unread messages, each as header and text in one string, so that they can be compared with
  // the earlier ones.
  const news = () => {
    const days: MessageDay[] = admin.ask(appApi.getMessage, { isRead: 0 })
    return days.flatMap(({ messagesList }) => messagesList).map(({ header, message }) => `${header} ${message}`)
  }
  const before = news()
  // Compares texts: a new message worded exactly like an old one would not show up here.
  const fresh = () => news().filter((one) => !before.includes(one))

  const fkHousingId = agent.id('room.let')
  const { id: reqId } = agent.ask(appApi.addRepair, { fkHousingId, faultDescription: '门锁没电' })
  expect(fresh()).toEqual([expect.stringMatching(/^新的报修 .+：门锁没电$/)])
  // Handing the repair to somebody is what completes the work, and the notice leaves the unread
  // list.
  admin.ask(appApi.updateRentRepairReportToMai, { reqId, miName: '葛师傅' })
  expect(fresh()).toEqual([])

  const draft = agent.w.get('RentAgreement', agent.id('lease.draft'))!
  // The draft's own rooms are replaced by a vacant one, and the company has to be that of the new
  // room.
  const room = agent.w.all('RentHousing').find(({ type, agreementStatus }) => type === 2 && !agreementStatus)!
  const lease = { ...draft, fkCompanyId: room.fkCompanyId, housingFormList: [{ fkHousingId: room.id }] }
  const billFormList = [{ type: 2, billDate: draft.begDate, totalAmountAble: 100 }]
  const { id } = agent.ask(leaseApi.addRentAgreement, { ...lease, billFormList })
  expect(fresh()).toEqual([expect.stringContaining('合约待锁定')])
  // Locking the lease is the work that the notice asked for.
  admin.ask(leaseApi.saveBatchSubmit, { operaType: 1, dataType: 101, ids: [id] })
  expect(fresh()).toEqual([])
})

test('feedback reaches the operator, and a note on a hand-over the new keeper', async () => {
  const { ask, w, signIn } = await openService()
  // The newest message: the first one of the first day.
  const last = (who: 'operator' | 'member') => signIn(who).ask(appApi.getMessage)[0].messagesList[0]
  ask(mobileApi.addFeedback, { feedbackContent: '希望能导出账单', feedbackImg: 'upload/a.png' })
  expect(last('operator')).toMatchObject({
    header: '意见反馈',
    message: expect.stringContaining(`希望能导出账单（${w.member!.name}，${w.user.phone}`),
    sourceUrl: expect.stringContaining('a.png'),
  })

  const heir = signIn('member').w.member!
  const [giver] = w.by('EnterpriseEmp', 'name', '林晓')
  // Counted before the hand-over, since afterwards these tenants belong to the new keeper.
  const count = w.by('RentTenant', 'fkEnterpriseEmpId', giver!.id).length
  const people = { objPersonId: giver!.id, objPersonId1: heir.id }
  ask(leaseBaseApi.adjustEmper, { objectType: 4, ...people, content: '请先联系三楼的' })
  expect(last('member').message).toBe(`林晓的${count}位租客由您维护：请先联系三楼的`)
})

test('feedback for an operator without a team can be read and deleted, also after she has joined one', async () => {
  const { ask, does, signIn, w } = await openService()
  // User and member are kept from this first sign-in: one is needed to end the membership, the
  // other to join the team again.
  const { user, member } = signIn('operator').w
  does(() => endMembership(w.root, w.team, member!))
  // A fresh sign-in, as its world must no longer have a member.
  const operator = signIn('operator')
  expect(operator.w.member).toBeUndefined()
  const contents = ['希望能导出账单', '账目有误']
  for (const feedbackContent of contents) ask(mobileApi.addFeedback, { feedbackContent })
  // Flattens the days into one list. Without arguments it asks as the operator who has no team.
  const listed = ({ ask } = operator, query = {}) =>
    (ask(appApi.getMessage, query) as MessageDay[]).flatMap(({ messagesList }) => messagesList)
  const [newest] = listed()
  expect([newest!.message, listed().length]).toEqual([expect.stringContaining('账目有误'), 2])
  expect(operator.ask(appApi.getMessageNewGroup).find(({ source }: any) => source === '1').count).toBe(2)
  operator.ask(appApi.updateMessageIsReadByID, { id: newest!.id })
  // Reading the newest leaves the older one, so the messages are marked one by one.
  expect(listed(operator, { isRead: 0 }).map(({ message }) => message)).toEqual([expect.stringContaining(contents[0]!)])

  does(() => joinTeam(w.root, user, w.team))
  const again = signIn('operator')
  // Filtered by header, because in a team she may also get messages that aren't feedback.
  const ofOperator = () => listed(again).filter(({ header }) => header === '意见反馈').length
  expect(ofOperator()).toBe(2)
  // Reading and deleting must reach messages that were sent while she had no team.
  again.ask(appApi.updateMessageIsReadAll, { source: '1' })
  expect(listed(again, { isRead: 0, source: '1' })).toEqual([])
  again.ask(appApi.delMessageAll, { source: '1' })
  expect(ofOperator()).toBe(0)
})
