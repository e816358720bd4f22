/*
 * Runs the measurements in tests/bench and compares each result with its limit. Packages and
 * system tools are prepared first, because the modules imported after them depend on these; stale
 * brands are then rebuilt. The exit code is 1 as soon as one result misses its limit.
 */
import { readdirSync } from 'node:fs'
import { basename } from 'node:path'
import { isBuilt } from './freshness.mjs'
import { preparePackages, prepareSystem } from './setup.mjs'

preparePackages()
prepareSystem(['browser', 'fonts', 'testDisplay', 'printing'])
const { loadModule } = await import('./loadModule.mjs')
const { BRANDS, buildBrand } = await import('./build.mjs')
const { useOwnDisplay } = await loadModule('tests/harness/display.ts')
for (const brand of BRANDS) if (!isBuilt(brand)) await buildBrand(brand)
await useOwnDisplay()

// Names on the command line choose some of the measurements.
const wanted = process.argv.slice(2)
const files = readdirSync(new URL('../tests/bench/', import.meta.url))
  .filter((name) => name.endsWith('.ts'))
  .filter((name) => wanted.length === 0 || wanted.includes(basename(name, '.ts')))

let allPass = true
for (const file of files) {
  const measurements = Object.entries(await loadModule(`tests/bench/${file}`)).filter(([name]) =>
    name.startsWith('bench'),
  )
  for (const [, measure] of measurements) {
    for (const result of await measure()) {
      // One miss keeps this false to the end, yet the remaining measurements still run and print.
      allPass &&= result.passes
      // Number undoes the exponent that toPrecision may write: 1234.5 becomes 1.23e+3 and prints
      // as 1230.
      const value = `${Number(result.value.toPrecision(3))} ${result.unit}`
      console.log(
        `${result.passes ? 'ok  ' : 'SLOW'}  ${result.name}: ${value} (limit ${result.limit})`,
      )
    }
  }
}
process.exit(allPass ? 0 : 1)
