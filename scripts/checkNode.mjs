/** What our tools ask for at least. With an older one they end in a SyntaxError that names no version. */
const OLDEST = '20.19'

const { node } = process.versions
if (node.localeCompare(OLDEST, undefined, { numeric: true }) < 0) {
  console.error(`Node.js 22 or newer is needed; this is ${node}.`)
  process.exit(1)
}
