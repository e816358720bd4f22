import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'
import { aliases } from './aliases.mjs'

/** Runs a source file, named from the project's folder, in this process. */
export async function loadModule(path) {
  const { module } = await runnerImport(fileURLToPath(new URL(`../${path}`, import.meta.url)), {
    configFile: false,
    logLevel: 'error',
    resolve: { alias: aliases },
  })
  return module
}
