import { refuse } from './world'

const kB = 1000
const limits = { time: 3000, record: 100 * kB, request: 20_000 * kB, day: 50_000 * kB }

/** The milliseconds that this process has worked. On a busy machine more time goes by, which is nobody's fault. */
export function worked() {
  const { user, system } = process.cpuUsage()
  return (user + system) / 1000
}

let forgiven = 0
/** The same without what was forgiven. */
export const spent = () => worked() - forgiven
/** Work that had to be done for somebody, whoever came first. */
export function forgive(work: () => void) {
  const before = spent()
  try {
    work()
  } finally {
    forgiven += spent() - before
  }
}

/** What one request may take: while it is answered, everybody else waits, and what it leaves is read by others. */
export class Budget {
  /** how many characters it has written */
  written = 0
  private begun = spent()
  private next = performance.now() + limits.time

  /** `left`: how many characters may still be written */
  constructor(private left = Infinity) {}

  /** Whoever reads and writes looks at it, often. */
  look() {
    if (performance.now() < this.next) return
    const left = limits.time - (spent() - this.begun)
    if (left <= 0) refuse('处理时间过长，请减少内容后重试')
    this.next = performance.now() + left
  }
  write(size: number) {
    this.written += size
    if (size > limits.record || this.written > limits.request) refuse('内容过多，请分批提交')
    if (this.written > this.left) refuse('今日提交的内容已达上限，请明天再试')
  }
}

/** What each person has written today. Only what was kept counts. */
export class Allowances {
  private day = ''
  private written = new Map<string, number>()

  /** Does what somebody asks for, within what is left for them. */
  spend<T>(who: string, day: string, run: (budget: Budget) => T): T {
    if (day !== this.day) this.written.clear()
    this.day = day
    const before = this.written.get(who) ?? 0
    const budget = new Budget(limits.day - before)
    const result = run(budget)
    this.written.set(who, before + budget.written)
    return result
  }
}
