import { ask } from '@/shell/dialog'
import { toast } from '@/shell/feedback'

interface Lines<Line> {
  /** makes a new line */
  fresh?: () => Line
  /** the question before a line is removed; by default there is none */
  ask?: string | ((line: Line) => string)
  /** the message if the user removes the only line, which then stays */
  last?: string
}

/**
 * Adds and removes lines of a form:
 * `const { add, remove } = useLines(() => form.items, { ask: '是否确认移除', last: '请至少保留一个项' })`. They are part of the
 * form's record, which begins with a blank one.
 */
export function useLines<Line extends object>(
  lines: () => Line[],
  { fresh = () => ({}) as Line, ask: question, last }: Lines<Line> = {},
) {
  return {
    /** adds a line below this index, by default at the end */
    add: (after = lines().length - 1) => void lines().splice(after + 1, 0, fresh()),
    async remove(index: number) {
      if (last && lines().length < 2) return toast(last)
      const line = lines()[index]!
      if (question && !(await ask(typeof question === 'string' ? question : question(line)))) return
      lines().splice(lines().indexOf(line), 1)
    },
  }
}
