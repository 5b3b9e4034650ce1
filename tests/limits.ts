/**
 * The time limits of all tests. They only end tests that hang, since a busy machine just takes longer. No test has a
 * shorter one: files share a process, where a test that has timed out goes on and spoils the next.
 */
export const limits = {
  testTimeout: 600_000,
  hookTimeout: 600_000,
  /** shorter, so that a failure shows the awaited value */
  expect: { poll: { timeout: 300_000 } },
}
