/*
 * Keeps the README's Vue examples true: each quoted snippet must occur, character for character,
 * in the file named before it.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

/**
 * `[^]` also matches line breaks, and the lazy `+?` stops at the first closing fence.
 */
const examples = [...readFileSync('src/README.md', 'utf8').matchAll(/`(src\S+\.vue)`:\s+```vue\n([^]+?)```/g)]

test.each(examples.map(([, file, code]) => [file!, code!]))(
  'the example from %s is found in its file',
  (file, code) => {
    expect(readFileSync(file, 'utf8')).toContain(code)
  },
)
