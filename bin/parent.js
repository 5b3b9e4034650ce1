/**
 * Ends this process with the one that has started it: who ends npm ends only the shell between them. It looks from the
 * first moment on, so it is no TypeScript.
 */
const { ppid } = process
setInterval(() => {
  if (process.ppid !== ppid) process.exit()
}, 500).unref()
