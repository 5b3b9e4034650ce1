import type { Answer } from '@/api/endpoints'
import type { Load } from '@/blocks/usePagedList'
import type { Decision, Payment } from '@/records/decision'

/** A list in which many rows are decided at once: what is particular to it. */
export interface QueueKind<Row extends { id: string } = any> {
  load: Load<Row>
  /** what is asked for at first */
  query: Record<string, unknown>
  /** what else of a link narrows it, beside what the hubs write into theirs */
  keys?: readonly string[]
  /**
   * Under which name the search text is sent. It is asked for in a `box` that sends an empty text once it is cleared, or
   * holds already while it is being `typed`.
   */
  search?: { key?: string; box?: true; typed?: true }
  /** what the company filter says at first, and once it was cleared */
  company?: readonly [first: string, cleared: string]
  /** pulled down, the list is that of all companies again */
  forgetsCompany?: boolean
  /** the first one is chosen, unless `query` names another */
  tabs?: readonly { text: string; query: Record<string, unknown> }[]
  /** the field that is summed up, where money is decided on */
  amount?: keyof Row & string
  /** the amount that is decided on now: typed in the row, and at first all that is open */
  typed?: { title: string; open: keyof Row & string; shown?: (row: Row) => boolean }
  title(row: Row): string
  tag?: string
  lines(row: Row, query: Record<string, any>): (readonly [name: string, text: unknown] | false)[]
  /** who made it, when, for which company */
  info?(row: Row): (string | undefined)[]
  detail?(row: Row, query: Record<string, any>): readonly [path: string, query: object]
  /** what is done with the ticked rows; a queue that leads through several steps is told which by its question */
  step(query: Record<string, any>): Step<Row> | undefined
}

export interface Step<Row = any> {
  button: string
  /** what its rows wait for, where that differs from step to step */
  tag?: string
  /** said when nothing is ticked */
  nothing: string
  /** Money moves, through an account of one company: the one that the list is narrowed to, or that all ticked rows share. */
  pays?: 'chosen' | 'shared'
  /** what else is wrong with the ticked rows */
  fault?(rows: readonly Row[]): string | false | undefined
  dialog?: { title?: string; question?: string; memoPlaceholder?: string; keeps?: true }
  /** No dialog, but a sheet of two answers. What was chosen is asked for once more, as this says it. */
  question?(answer: string): string
  /** the button stands there even when nothing waits */
  stays?: boolean
  send(decision: Decision | Payment, rows: readonly Row[], query: Record<string, any>): Promise<Answer>
  done: string
}

/** Lets the compiler know the rows of a kind. */
export const queueKind = <Row extends { id: string }>(kind: QueueKind<Row>) => kind

export const idsOf = (rows: readonly { id: string }[]) => rows.map(({ id }) => id)

/** What a hub has counted in a row: one company's money in or out, of one subject, counterpart or day, as searched for. */
const hubKeys = [
  ...['fkCompanyId', 'fkCompanyName', 'fkFeeItemId', 'objPersonId', 'groupType', 'groupObjId'],
  ...['inOutType', 'groupText'],
]

const numbers = new Set(['fkFeeItemId', 'queryType', 'submitFlag', 'type', 'groupType', 'inOutType'])

/**
 * What of a link narrows the list behind it, so that it shows just what the row has counted that was tapped. Hubs write
 * "undefined" for a company that nobody has chosen.
 */
export const takeKeys = (link: Record<string, string>, keys: readonly string[] = []) =>
  Object.fromEntries(
    [...hubKeys, ...keys]
      .map((key) => [key, link[key]] as const)
      .filter(([key, value]) => value && value !== 'undefined' && !(numbers.has(key) && Number.isNaN(Number(value)))),
  )
