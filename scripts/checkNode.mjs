// Comes with the versions that our tools ask for. Others end in a SyntaxError that names none.
if (!process.features.require_module) {
  console.error(`Node.js 22.12 or newer is needed; this is ${process.versions.node}.`)
  process.exit(1)
}
