/*
 * Bundles a module into a folder on Wine's drive C and returns a function that runs its exports
 * there as if they were local. Each call has one file, which first carries the name and arguments
 * and then the result. Both go through V8's serialization, so buffers survive but functions cannot
 * be passed.
 */
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { deserialize, serialize } from 'node:v8'
import { build } from 'vite'
import { aliases } from '../../scripts/aliases.mjs'
import { copyKoffiForWindows, windowsNode } from '../../scripts/windows/binaries.mjs'
import { windowsPath, type RunOptions, type Wine } from './wine'

type Functions<Module> = { [Name in keyof Module]: (...args: never[]) => unknown }

/**
 * The explicit exit ends the process even if the called function left a timer or handle open; by
 * then the result is written.
 */
const CALLER = `
import { readFileSync, writeFileSync } from 'node:fs'
import { deserialize, serialize } from 'node:v8'
import * as functions from './functions.mjs'
const [name, args] = deserialize(readFileSync(process.argv[2]))
writeFileSync(process.argv[2], serialize(await functions[name](...args)))
process.exit()
`

/** Builds a module of ours for Windows. Each call of one of its functions is a process there. */
export async function buildForWindows<Module extends Functions<Module>>(wine: Wine, module: URL) {
  const folder = mkdtempSync(join(wine.driveC, 'script-'))
  await build({
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    resolve: { alias: aliases },
    define: { __BRAND_ID__: '"brenvik"' },
    ssr: { noExternal: true, external: ['koffi'] },
    build: {
      ssr: fileURLToPath(module),
      outDir: folder,
      emptyOutDir: false,
      rolldownOptions: { output: { entryFileNames: 'functions.mjs' } },
    },
  })
  copyKoffiForWindows(folder)
  writeFileSync(join(folder, 'call.mjs'), CALLER)
  let lastCall = 0

  return async <Name extends keyof Module>(
    name: Name,
    args: Parameters<Module[Name]>,
    options?: RunOptions,
  ): Promise<Awaited<ReturnType<Module[Name]>>> => {
    // The number is taken before anything is awaited, so calls that run at the same time never
    // share a file.
    const exchange = join(folder, `call-${++lastCall}`)
    writeFileSync(exchange, serialize([name, args]))
    const paths = [join(folder, 'call.mjs'), exchange].map(windowsPath)
    const { code, output } = await wine.run(windowsNode(), paths, options)
    // After a failure the file may still hold the request, which would otherwise be read back as
    // the result.
    if (code !== 0) throw new Error(`${String(name)} ended with ${code}:\n${output}`)
    return deserialize(readFileSync(exchange))
  }
}
