/**
 * Ends this process with its parent: ending npm ends only the shell between them. It has to watch from the first moment
 * on, so it isn't TypeScript.
 */
const { ppid } = process
setInterval(() => {
  if (process.ppid !== ppid) process.exit()
}, 500).unref()
