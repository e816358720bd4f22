import { readFileSync } from 'node:fs'
import { parseEnv } from 'node:util'

/**
 * The variables of `demo.env`; one that is already set wins.
 * @returns {Record<string, string>}
 */
export function readDemoSettings() {
  const settings = parseEnv(readFileSync(new URL('../demo.env', import.meta.url), 'utf8'))
  return Object.fromEntries(
    Object.entries(settings).map(([name, value]) => [name, process.env[name] ?? value]),
  )
}
