import { createHash, randomBytes } from 'node:crypto'
import dayjs from 'dayjs'
import { inUse } from './kind'
import type { Doc } from './store'
import { World, type Records } from './world'

const digest = (token: string) => createHash('sha256').update(token).digest('hex')

/** A new token; only its digest is kept. The user goes on in the team that they have chosen last. */
export function signIn(root: Records, { id: userId, fkEnterpriseId }: Doc): string {
  const token = randomBytes(24).toString('hex')
  root.add('Session', { digest: digest(token), userId, fkEnterpriseId })
  return token
}

/** The user works in another team from here on. On their other phones they go on where they are. */
export function enterTeam({ root, user, session }: World, fkEnterpriseId: string) {
  root.put('User', user.id, { fkEnterpriseId })
  root.put('Session', session, { fkEnterpriseId })
}

/** Whose time and space a request takes. All who try the app share one login, so they are told apart by their line. */
export const askerOf = (w: World | undefined, from = ''): string => (w && !w.user.trial ? w.user.id : from)

/** Ends all logins of a user. */
export function signOut(root: Records, userId: string) {
  for (const { id } of root.by('Session', 'userId', userId)) root.remove('Session', id)
}

/** the answer to a token that nobody has any more */
export const expired = { code: 555, msg: '登录已失效，请重新登录' }

const sessionOf = (root: Records, token = ''): Doc | undefined => {
  const session = token && root.by('Session', 'digest', digest(token))[0]
  return session && !forgotten(root, session) ? session : undefined
}

/** A login that nobody has used for this many days ends by itself. */
const lasting = 90
const lastUse = ({ usedOn, createTime }: Doc): string => usedOn ?? createTime.slice(0, 10)
const forgotten = (root: Records, session: Doc) => dayjs(root.today).diff(lastUse(session), 'day') > lasting

/** To be told once a day is enough. */
export function useSession(root: Records, id: string) {
  if (lastUse(root.need('Session', id)) < root.today) root.put('Session', id, { usedOn: root.today })
}
export function endForgotten(root: Records) {
  for (const session of root.all('Session')) if (forgotten(root, session)) root.remove('Session', session.id)
}

/** In the team chosen with this login, or in another one when the user is no longer in it. */
function workIn(root: Records, { userId, fkEnterpriseId }: Doc) {
  for (const team of [fkEnterpriseId, ...root.by('Membership', 'fkUserId', userId).map((entry) => entry.team)]) {
    const member = team && root.of(team).by('EnterpriseEmp', 'fkUserId', userId)[0]
    if (member && inUse(member)) return { team, member }
  }
}

export function worldOf(root: Records, token: string | undefined): World | undefined {
  const session = sessionOf(root, token)
  const user = session && root.get('User', session.userId)
  if (!user) return
  const { member, team } = workIn(root, session) ?? {}
  return new World(root, user, member, team, session.id)
}

/** The logins with which a user works in this team. */
export const sessionsIn = (root: Records, userId: string, team: string) =>
  root.by('Session', 'userId', userId).filter((session) => workIn(root, session)?.team === team)
