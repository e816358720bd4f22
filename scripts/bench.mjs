import { readdirSync } from 'node:fs'
import { basename, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { isBuilt } from './freshness.mjs'
import { preparePackages, prepareSystem } from './setup.mjs'

preparePackages()
prepareSystem(['browser', 'fonts', 'testDisplay', 'printing'])
const { runnerImport } = await import('vite')
const { aliases } = await import('./aliases.mjs')
const { BRANDS, buildBrand } = await import('./build.mjs')
const { useOwnDisplay } = await load('../tests/harness/display.ts')
for (const brand of BRANDS) if (!isBuilt(brand)) await buildBrand(brand)
await useOwnDisplay()

// Names on the command line choose some of the measurements.
const folder = fileURLToPath(new URL('../tests/bench/', import.meta.url))
const wanted = process.argv.slice(2)
const files = readdirSync(folder)
  .filter((name) => name.endsWith('.ts'))
  .filter((name) => wanted.length === 0 || wanted.includes(basename(name, '.ts')))

let allPass = true
for (const file of files) {
  const measurements = Object.entries(await load(join(folder, file))).filter(([name]) =>
    name.startsWith('bench'),
  )
  for (const [, measure] of measurements) {
    for (const result of await measure()) {
      allPass &&= result.passes
      const value = `${Number(result.value.toPrecision(3))} ${result.unit}`
      console.log(
        `${result.passes ? 'ok  ' : 'SLOW'}  ${result.name}: ${value} (limit ${result.limit})`,
      )
    }
  }
}
process.exit(allPass ? 0 : 1)

async function load(path) {
  const id = path.startsWith('..') ? fileURLToPath(new URL(path, import.meta.url)) : path
  const { module } = await runnerImport(id, {
    configFile: false,
    logLevel: 'error',
    resolve: { alias: aliases },
  })
  return module
}
