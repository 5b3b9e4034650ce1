import type { Answer } from '@/api/endpoints'
import type { Load } from '@/blocks/usePagedList'
import type { Decision, BookingDecision } from '@/records/decision'

/** The settings of a queue, a list in which the user decides on many rows at once. */
export interface QueueKind<Row extends { id: string } = any> {
  load: Load<Row>
  /** the initial query */
  query: Record<string, unknown>
  /** further keys of a link that filter it, besides those of the hubs */
  keys?: readonly string[]
  /**
   * The query key of the search text. With `box`, clearing the field searches without a text. With `typed`, the text in
   * the field is also sent when another filter changes, before the user has searched for it.
   */
  search?: { key?: string; box?: true; typed?: true }
  /** the texts of the company filter: at first, and after clearing it */
  company?: readonly [first: string, cleared: string]
  /** pulling the page down clears the company filter */
  forgetsCompany?: boolean
  /** tabs; the first one is chosen, unless `query` matches another */
  tabs?: readonly { text: string; query: Record<string, unknown> }[]
  /** the field for totals, in queues about money */
  amount?: keyof Row & string
  /** an editable amount in each row, preset with the open one */
  typed?: { title: string; open: keyof Row & string; shown?: (row: Row) => boolean }
  title(row: Row): string
  tag?: string
  lines(row: Row, query: Record<string, any>): (readonly [name: string, text: unknown] | false)[]
  /** creator, time and company */
  info?(row: Row): (string | undefined)[]
  detail?(row: Row, query: Record<string, any>): readonly [path: string, query: object]
  /** the action for ticked rows, which may depend on the query if the queue serves several steps */
  step(query: Record<string, any>): Step<Row> | undefined
}

export interface Step<Row = any> {
  button: string
  /** the tag of its rows, if that differs between steps */
  tag?: string
  /** message if nothing is ticked */
  nothing: string
  /**
   * Opens the payment dialog, for accounts of one company: the `chosen` one of the filter, or the one that all ticked
   * rows have `shared`.
   */
  pays?: 'chosen' | 'shared'
  /** returns a message if the ticked rows can't be decided */
  fault?(rows: readonly Row[]): string | false | undefined
  dialog?: { title?: string; question?: string; memoPlaceholder?: string; keeps?: true }
  /** The confirming question, for queues with a sheet of two answers in place of a dialog. */
  question?(answer: string): string
  /** shows the button even if the queue is empty */
  stays?: boolean
  send(decision: Decision | BookingDecision, rows: readonly Row[], query: Record<string, any>): Promise<Answer>
  done: string
}

/** Declares a queue with typed rows. */
export const queueKind = <Row extends { id: string }>(kind: QueueKind<Row>) => kind

export const idsOf = (rows: readonly { id: string }[]) => rows.map(({ id }) => id)

/** Query keys of links from hubs, which select just the work that a row has counted. */
const hubKeys = [
  ...['fkCompanyId', 'fkCompanyName', 'fkFeeItemId', 'objPersonId', 'groupType', 'groupObjId'],
  ...['inOutType', 'groupText'],
]

const numericKeys = new Set(['fkFeeItemId', 'queryType', 'submitFlag', 'type', 'groupType', 'inOutType'])

/** The keys of a link that filter the list behind it. Hubs write "undefined" if no company is chosen. */
export const linkFilter = (link: Record<string, string>, keys: readonly string[] = []) =>
  Object.fromEntries(
    [...hubKeys, ...keys]
      .map((key) => [key, link[key]] as const)
      .filter(
        ([key, value]) => value && value !== 'undefined' && !(numericKeys.has(key) && Number.isNaN(Number(value))),
      ),
  )
