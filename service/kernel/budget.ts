import { refuse } from './world'

const kB = 1000
/**
 * Reading and writing share one time limit. A lower one for writing refuses honest submissions, and stops nobody who
 * means harm: a request that reads first can write for the whole time. With 3 s for both, 账户余额表 is refused at
 * 100,000 payments.
 */
const budgetLimits = { time: 10_000, record: 100 * kB, request: 20_000 * kB, day: 50_000 * kB }

/**
 * The CPU time of this process in milliseconds. Unlike elapsed time, it doesn't grow while the machine is busy with
 * other programs.
 */
export function cpuTime() {
  const { user, system } = process.cpuUsage()
  return (user + system) / 1000
}

let unchargedTime = 0
/** The CPU time in milliseconds, without that of `runUncharged`. */
export const chargedTime = () => cpuTime() - unchargedTime
/** Runs work that isn't charged to the current request, since it had to be done for whoever came first. */
export function runUncharged(work: () => void) {
  const before = chargedTime()
  try {
    work()
  } finally {
    unchargedTime += chargedTime() - before
  }
}

/**
 * The limits of one request: its CPU time, since all others wait meanwhile, and the size of what it writes, since
 * others have to read that.
 */
export class Budget {
  /** characters written so far */
  written = 0
  private begun = chargedTime()
  private nextCheck = performance.now() + budgetLimits.time

  /** `left`: how many characters the user may still write today */
  constructor(private left = Infinity) {}

  /** Refuses the request once its time is up. Called whenever it reads or writes records. */
  checkTime() {
    if (performance.now() < this.nextCheck) return
    const left = budgetLimits.time - (chargedTime() - this.begun)
    if (left <= 0) refuse('处理时间过长，请减少内容后重试')
    this.nextCheck = performance.now() + left
  }
  countWritten(size: number) {
    this.written += size
    if (size > budgetLimits.record || this.written > budgetLimits.request) refuse('内容过多，请分批提交')
    if (this.written > this.left) refuse('今日提交的内容已达上限，请明天再试')
  }
}

/** Counts the characters that each user has written today. Refused requests don't count. */
export class Allowances {
  private day = ''
  private written = new Map<string, number>()

  /** Runs a request within its user's remaining allowance. */
  spend<T>(who: string, day: string, run: (budget: Budget) => T): T {
    if (day !== this.day) this.written.clear()
    this.day = day
    const before = this.written.get(who) ?? 0
    const budget = new Budget(budgetLimits.day - before)
    const result = run(budget)
    this.written.set(who, before + budget.written)
    return result
  }
}
