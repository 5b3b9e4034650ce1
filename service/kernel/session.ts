import { createHash, randomBytes } from 'node:crypto'
import dayjs from 'dayjs'
import { inUse } from './kind'
import type { Doc } from './store'
import { World, type Records } from './world'

const digest = (token: string) => createHash('sha256').update(token).digest('hex')

/** Creates a token, of which only the digest is stored. The user starts in the team that they chose last. */
export function signIn(root: Records, { id: userId, fkEnterpriseId }: Doc): string {
  const token = randomBytes(24).toString('hex')
  root.add('Session', { digest: digest(token), userId, fkEnterpriseId })
  return token
}

/** Switches the user to another team, on this login and new ones. Their other phones stay in their team. */
export function enterTeam({ root, user, session }: World, fkEnterpriseId: string) {
  root.put('User', user.id, { fkEnterpriseId })
  root.put('Session', session, { fkEnterpriseId })
}

/**
 * The key under which a request's time and space are counted: the user, or the IP address without a login and in the
 * shared trial login.
 */
export const askerOf = (w: World | undefined, from = ''): string => (w && !w.user.trial ? w.user.id : from)

/** Ends all sessions of a user. */
export function signOut(root: Records, userId: string) {
  for (const { id } of root.by('Session', 'userId', userId)) root.remove('Session', id)
}

export const expiredAnswer = { code: 555, msg: '登录已失效，请重新登录' }

const sessionOf = (root: Records, token = ''): Doc | undefined => {
  const session = token && root.by('Session', 'digest', digest(token))[0]
  return session && !isForgotten(root, session) ? session : undefined
}

/** A session ends if it wasn't used for this many days. */
const sessionDays = 90
const lastUse = ({ usedOn, createTime }: Doc): string => usedOn ?? createTime.slice(0, 10)
const isForgotten = (root: Records, session: Doc) => dayjs(root.today).diff(lastUse(session), 'day') > sessionDays

/** Notes that a session was used today; written once a day. */
export function useSession(root: Records, id: string) {
  if (lastUse(root.need('Session', id)) < root.today) root.put('Session', id, { usedOn: root.today })
}
export function endForgottenSessions(root: Records) {
  for (const session of root.all('Session')) if (isForgotten(root, session)) root.remove('Session', session.id)
}

/** Finds the team that was chosen with this session, or another one if the user has left it. */
function currentTeam(root: Records, { userId, fkEnterpriseId }: Doc) {
  for (const team of [fkEnterpriseId, ...root.by('Membership', 'fkUserId', userId).map((entry) => entry.team)]) {
    const member = team && root.of(team).by('EnterpriseEmp', 'fkUserId', userId)[0]
    if (member && inUse(member)) return { team, member }
  }
}

export function worldOf(root: Records, token: string | undefined): World | undefined {
  const session = sessionOf(root, token)
  const user = session && root.get('User', session.userId)
  if (!user) return
  const { member, team } = currentTeam(root, session) ?? {}
  return new World(root, user, member, team, session.id)
}

export const sessionsIn = (root: Records, userId: string, team: string) =>
  root.by('Session', 'userId', userId).filter((session) => currentTeam(root, session)?.team === team)
