import { type ChildProcess, execFileSync, spawn } from 'node:child_process'
import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { connect } from 'puppeteer-core'
import { findBrowser } from '@shell/findBrowser.mjs'
import { atMost, median, type BenchResult } from './benchResult'

const ROOT = fileURLToPath(new URL('../..', import.meta.url))
/** As an installed program starts: without npm and the scripts that look whether it is built. */
const MAIN = join(ROOT, 'out/brenvik/main.js')
/** The first of them fills the caches and does not count. */
const ROUNDS = 8
const LIMIT = 5.5

export async function benchStart(): Promise<BenchResult[]> {
  return [await measureStart('control'), await measureStart('design')]
}

/**
 * What the program adds to the start of a bare browser, from its process to the first paint of the main
 * window. That is the work of a script engine, so its unit is a bare start of one: against the browser's
 * own start, which waits for disk and graphics, it would be twice as much on one computer as on another.
 */
async function measureStart(upperPaneMode: 'control' | 'design'): Promise<BenchResult> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-start-'))
  mkdirSync(join(folder, 'data'))
  writeFileSync(
    join(folder, 'data/config.json'),
    JSON.stringify({ preferences: { upperPaneMode } }),
  )
  const browser = writeBrowserWithPort(folder)
  const page = join(folder, 'static.html')
  writeFileSync(page, '<!doctype html><title>static</title><h1>标签</h1>')
  const barePage = `--app=${pathToFileURL(page).href}`
  const bareProfile = join(folder, 'bare')
  const flags = [`--user-data-dir=${bareProfile}`, '--no-first-run', '--no-sandbox', barePage]
  const env = { ...process.env, VELMORA_DATA_DIR: join(folder, 'data'), VELMORA_BROWSER: browser }

  const program: number[] = []
  const bare: number[] = []
  const engine: number[] = []
  // All parts of a round run next to each other, so that a busy computer slows each of them.
  for (let round = 0; round < ROUNDS; round++) {
    engine.push(msOfBareEngine())
    bare.push(await msToPaint(() => start(browser, flags), bareProfile))
    program.push(
      await msToPaint(() => start(process.execPath, [MAIN], env), join(folder, 'data/browser')),
    )
  }
  await rm(folder, { recursive: true, force: true, maxRetries: 5 })
  const programMs = median(program.slice(1))
  const bareMs = median(bare.slice(1))
  const engineMs = median(engine.slice(1))
  const name = `the program's start in ${upperPaneMode} mode to its first paint (${programMs} ms) less the bare browser's (${bareMs} ms) against bare Node's (${engineMs} ms)`
  return atMost(name, (programMs - bareMs) / engineMs, '×', LIMIT)
}

function msOfBareEngine(): number {
  const startedAt = Date.now()
  execFileSync(process.execPath, ['-e', ''])
  return Date.now() - startedAt
}

/** The program needs no port of its own; here its browser opens one, so that we can look inside. */
function writeBrowserWithPort(folder: string): string {
  const script = join(folder, 'browser.sh')
  writeFileSync(script, `#!/bin/sh\nexec "${findBrowser()}" --remote-debugging-port=0 "$@"\n`)
  chmodSync(script, 0o755)
  return script
}

function start(command: string, args: string[], env = process.env): ChildProcess {
  return spawn(command, args, { cwd: ROOT, env, stdio: 'ignore' })
}

async function msToPaint(run: () => ChildProcess, profileFolder: string): Promise<number> {
  const portFile = join(profileFolder, 'DevToolsActivePort')
  rmSync(portFile, { force: true })
  const startedAt = Date.now()
  const child = run()
  const ended = new Promise((resolve) => child.once('exit', resolve))
  const paintedAt = await readPaintTime(portFile)
  await ended
  return Math.round(paintedAt - startedAt)
}

/** Read afterwards from the page's own clock: looking on would slow the start down. */
async function readPaintTime(portFile: string): Promise<number> {
  while (!existsSync(portFile) || !readFileSync(portFile, 'utf8').includes('\n')) await delay(50)
  const [port, path] = readFileSync(portFile, 'utf8').split('\n')
  const browser = await connect({ browserWSEndpoint: `ws://127.0.0.1:${port}${path}` })
  const target = await browser.waitForTarget((shown) => /(static|index)\.html/.test(shown.url()))
  const page = await target.page()
  const painted = await page?.waitForFunction(() => {
    const [paint] = performance.getEntriesByName('first-contentful-paint')
    return paint && performance.timeOrigin + paint.startTime
  })
  const paintedAt = await painted?.jsonValue()
  // The program ends with its windows. Killed, it would leave locks that cost the next start time.
  await browser.close()
  return Number(paintedAt)
}
