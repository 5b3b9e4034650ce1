import { expect, it } from 'vitest'
import type { Endpoint } from '@/api/endpoints'
import { openService } from '../../tests/service'
import { answers } from '../kernel/serve'

const modules = import.meta.glob<Record<string, Record<string, Endpoint>>>('../../src/api/*Api.ts', { eager: true })
const endpoints = Object.values(modules).flatMap((module) => Object.values(module).flatMap(Object.entries<Endpoint>))

const words = (text: string) => text.trim().split(/\s+/)

const reads = /^(get|list|detail|static|query|find|down)|(Detail|Details|List|ListFor|ListAll|Log|House)$/
const readsToo = words(`
  createNote createQrimg deviceQueryNoBind infoPerson isApplyRight lcdopenpre myWage perWage rightOpt userBaseInfo videoHelp
`)

/** What everybody in a team may change. A new endpoint that turns up here belongs into `serveTo`, or into this list. */
const everybodys = {
  'their own account, and the teams that they found, join or leave': `
    addUsuallyFunction modifyPersonInfo editPwd changeEnterprise enterpriseAdd enterpriseDetailupdate deleteEnterprise
    companyContact alreadyContact qrImgExT addRelationByQr contactCancel
  `,
  'their own work': `
    addAttend addExpense addFeedback addRepair addVisit setVisitStatus deleteVisit uploadPicByBase perSureWage
  `,
  'their own messages': 'updateMessageIsRead updateMessageIsReadByID updateMessageIsReadAll delMessageAll',
  'doors for which they have a key': 'applyAdd lcdopen',
  'what forms add on the way': 'addBuild addCompanyer addFiliale addOwner addProject addRenter',
}

it('lets members without functions change only what is theirs', async () => {
  const { w, does, answer } = await openService('member')
  does(() => {
    w.put('EnterpriseEmp', w.member!.id, { roleIds: [] })
    for (const { id } of w.all('RentProcess')) w.put('RentProcess', id, { levels: [] })
  })
  /** Whether it is the role that the service refuses. Nothing that it does is kept. */
  function refused(endpoint: Endpoint, codes: Record<string, unknown> = {}) {
    const body = Object.fromEntries(Object.entries(codes).map(([key, code]) => [key, [code].flat()[0]]))
    let said = ''
    expect(() =>
      does(() => {
        said = answer(endpoint, body).msg
        throw new Error('undone')
      }),
    ).toThrow('undone')
    return /权限|只有/.test(said)
  }
  const open = endpoints
    .filter(([name]) => !reads.test(name) && !readsToo.includes(name))
    .filter(([, endpoint]) => {
      const { open = true, parts = [] } = answers.get(`${endpoint.method} ${endpoint.path}`) ?? {}
      return !open && parts.some(({ handler }) => !refused(endpoint, handler.codes))
    })
    .map(([name]) => name)
  expect([...new Set(open)].sort()).toEqual(Object.values(everybodys).flatMap(words).sort())
})
