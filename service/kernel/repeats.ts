import { createHash } from 'node:crypto'

const lasting = 10 * 60_000

/**
 * What the changes of the last minutes were answered with. When such an answer gets lost on its way, the user saves once
 * more: they get it from here, and nothing is done twice.
 */
export class Repeats {
  private answers = new Map<string, { at: number; answer: unknown }>()

  keep(question: unknown[], answer: unknown) {
    const now = Date.now()
    for (const [old, { at }] of this.answers) {
      if (now - at < lasting) break
      this.answers.delete(old)
    }
    const key = digest(question)
    this.answers.delete(key) // the newest stand at the end
    this.answers.set(key, { at: now, answer })
  }

  find = (question: unknown[]) => this.answers.get(digest(question))?.answer
}

const digest = (question: unknown[]) => createHash('sha256').update(JSON.stringify(question)).digest('base64')
