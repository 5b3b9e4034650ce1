/**
 * Time limits of all tests. They are for what hangs, since a busy machine only takes longer. No test has a shorter one:
 * files share a process, where a test that has run out of time goes on and spoils the next.
 */
export const limits = {
  testTimeout: 600_000,
  hookTimeout: 600_000,
  /** shorter, so that a failure says what was waited for */
  expect: { poll: { timeout: 300_000 } },
}
