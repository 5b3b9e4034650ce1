import type { Doc } from '../kernel/store'
import type { World } from '../kernel/world'

type Topic = 'subject' | 'room' | 'flow' | 'payee'

/** Adds an entry to a log. `homeId` is the changed record, for logs of a single record. */
export const writeLog = (w: World, topic: Topic, notes: string, homeId = '', more: object = {}) =>
  w.add('Log', { ...more, topic, notes, homeId, createName: w.member?.name, createPhone: w.user.phone })

/** the newest first */
export const logOf = (w: World, topic: Topic, homeId?: unknown): Doc[] =>
  (homeId
    ? w.by('Log', 'homeId', homeId).filter((entry) => entry.topic === topic)
    : w.by('Log', 'topic', topic)
  ).reverse()
