/**
 * Checks the version of Node before anything else. Written for any version, since an old one would fail at the first
 * new expression without saying why.
 */
const numbers = (version) => version.match(/\d+/g).map(Number)
const needed = numbers(process.env.npm_package_engines_node)
const own = numbers(process.versions.node)
if (own[0] < needed[0] || (own[0] === needed[0] && own[1] < needed[1])) {
  console.error(`Marbeck needs Node ${needed.join('.')} or newer; this is ${process.versions.node}.`)
  process.exit(1)
}
