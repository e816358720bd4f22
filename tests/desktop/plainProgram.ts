import { execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { readFileSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { connect } from 'puppeteer-core'
import { onTestFinished } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { findBrowser } from '@shell/findBrowser.mjs'
import { signalTree } from '../harness/processTree'
import { eventually, stackedWindows } from './realDesktop'

interface PlainOptions {
  brand?: string
  files?: string[]
  settings?: object
  /** The commands that the program finds: the real one, or a shell script in its place. */
  commands?: Record<string, true | string>
  /** A shell script in the browser's place. */
  browser?: string
  /** A command that starts the program. */
  through?: string[]
}

export const BROWSER = `exec '${findBrowser()}' "$@"`
/** A port for looking into the page; nothing is done through it. */
const BROWSER_WITH_PORT = `${BROWSER} --remote-debugging-port=0`

/** Starts the program as a user does: no harness answers its dialogs. */
export async function usePlainProgram(options: PlainOptions = {}) {
  const { brand = 'brenvik', files = [], commands = {}, browser = BROWSER_WITH_PORT } = options
  await eventually(() => stackedWindows().length === 0)
  const [dataFolder, tools] = [scratchFolder(), scratchFolder()]
  const settings = { hasLaunched: true, ...options.settings }
  writeFileSync(join(dataFolder, 'config.json'), JSON.stringify(settings))
  for (const [name, script] of Object.entries({ setpriv: true, ...commands, browser })) {
    if (typeof script !== 'string') symlinkSync(pathOf(name), join(tools, name))
    else {
      const text = `#!/bin/sh\nexport PATH='${process.env.PATH}'\n${script}\n`
      writeFileSync(join(tools, name), text, { mode: 0o755 })
    }
  }
  const main = fileURLToPath(new URL(`../../out/${brand}/main.js`, import.meta.url))
  const [command = '', ...args] = [...(options.through ?? []), process.execPath, main, ...files]
  const env = {
    ...process.env,
    PATH: tools,
    LC_ALL: 'C',
    VELMORA_DATA_DIR: dataFolder,
    VELMORA_BROWSER: join(tools, 'browser'),
  }
  const child = spawn(pathOf(command), args, { env, stdio: 'ignore', detached: true })
  const ended = once(child, 'exit').then(([code]) => code)
  onTestFinished(async () => {
    signalTree(Number(child.pid), 'SIGKILL')
    await ended
  })

  return { dataFolder, ended, child, mainPage: () => lookAtPage(dataFolder) }
}

async function lookAtPage(dataFolder: string) {
  const portFile = join(dataFolder, 'browser/DevToolsActivePort')
  await eventually(() => stackedWindows().length > 0)
  const [port, path] = readFileSync(portFile, 'utf8').split('\n')
  const browserWSEndpoint = `ws://127.0.0.1:${port}${path}`
  const browser = await connect({ browserWSEndpoint, defaultViewport: null })
  const target = await browser.waitForTarget((shown) => shown.url().includes('index.html'))
  return target.asPage()
}

function pathOf(command: string): string {
  return execFileSync('sh', ['-c', 'command -v "$0"', command], { encoding: 'utf8' }).trim()
}
