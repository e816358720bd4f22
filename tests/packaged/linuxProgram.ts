import { execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { copyFileSync, cpSync, existsSync, linkSync, mkdirSync, readFileSync } from 'node:fs'
import { symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { connect } from 'puppeteer-core'
import { onTestFinished } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import type { BrandConfig } from '@brands/brandConfig'
import { findBrowser } from '@shell/findBrowser.mjs'
import { sourcePath } from '../../scripts/packaging/brandFiles'
import { BLOB_NAME, FUSE, launcherBlob, linuxNode } from '../../scripts/packaging/executable'
import { PORTABLE_MARK } from '../../scripts/packaging/executable'
import { buildApp, type BuildFacts } from '../../scripts/packaging/programFolder'
import { eventually } from '../desktop/realDesktop'
import { openFileName } from '../harness/mainWindow'
import { pressAsReader } from '../harness/pointer'
import { signalTree } from '../harness/processTree'

interface RunOptions {
  /** Its browsers say it to every server. */
  name: string
  isPortable?: boolean
  files?: string[]
  env?: Record<string, string>
}

export type PackagedProgram = Awaited<ReturnType<typeof packageForLinux>>
export type PackagedRun = Awaited<ReturnType<PackagedProgram['start']>>

/** What users get for Windows, with the same launcher in the Node of this system. */
export async function packageForLinux(brand: BrandConfig, folder: string, facts: BuildFacts) {
  const app = await buildApp(brand, folder, facts)
  symlinkSync(sourcePath('node_modules'), join(app, 'node_modules'))
  const [executable, blob] = [join(folder, brand.executableName), join(folder, 'blob')]
  copyFileSync(linuxNode(), executable)
  writeFileSync(blob, launcherBlob(facts.version))
  const postject = sourcePath('node_modules/.bin/postject')
  execFileSync(postject, [executable, BLOB_NAME, blob, '--sentinel-fuse', FUSE], { stdio: 'pipe' })

  function portableCopy(): string {
    const copy = scratchFolder()
    cpSync(join(folder, 'app'), join(copy, 'app'), { recursive: true })
    writeFileSync(join(copy, PORTABLE_MARK), '')
    linkSync(executable, join(copy, brand.executableName))
    return join(copy, brand.executableName)
  }

  return {
    start: (options: RunOptions) =>
      start(options.isPortable ? portableCopy() : executable, brand, options),
  }
}

/** It has no harness: its browser gets a port, and it finds no command but the two written here. */
async function start(executable: string, brand: BrandConfig, options: RunOptions) {
  const [home, tools] = [scratchFolder(), scratchFolder()]
  const dataFolder = join(home, brand.userDataDirName)
  mkdirSync(dataFolder)
  writeFileSync(join(dataFolder, 'config.json'), JSON.stringify({ hasLaunched: true }))
  const openedAddress = join(tools, 'opened')
  const scripts = {
    chromium: `exec '${findBrowser()}' "$@" --remote-debugging-port=0 --user-agent='${options.name}'`,
    'xdg-open': `printf %s "$1" > ${openedAddress}`,
  }
  for (const [name, script] of Object.entries(scripts)) {
    const text = `#!/bin/sh\nexport PATH='${process.env.PATH}'\n${script}\n`
    writeFileSync(join(tools, name), text, { mode: 0o755 })
  }
  const child = spawn(executable, options.files ?? [], {
    env: {
      ...process.env,
      PATH: tools,
      VELMORA_BROWSER: '',
      XDG_CONFIG_HOME: home,
      ...options.env,
    },
    stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
    detached: true,
  })
  const messages: unknown[] = []
  child.on('message', (message) => messages.push(message))
  const ended = once(child, 'exit').then(([code]) => code)
  onTestFinished(async () => {
    signalTree(Number(child.pid), 'SIGKILL')
    await ended
  })

  const browserWSEndpoint = await eventually(() => endpointIn(join(dataFolder, 'browser')))
  const browser = await connect({ browserWSEndpoint, defaultViewport: null })
  const pageAt = async (part: string) =>
    (await browser.waitForTarget((target) => target.url().includes(part))).asPage()
  const page = await pageAt('index.html')
  pressAsReader(page)
  await openFileName(page)
  return {
    dataFolder,
    browser,
    page,
    pageAt,
    ended,
    /** What it has told the process that started it. */
    messages,
    log: () => textOf(join(dataFolder, 'logs/app.log')),
    openedAddress: () => textOf(openedAddress),
  }
}

function endpointIn(profileFolder: string): string | undefined {
  const [port, path] = textOf(join(profileFolder, 'DevToolsActivePort')).split('\n')
  return path && `ws://127.0.0.1:${port}${path}`
}

export const textOf = (path: string) => (existsSync(path) ? readFileSync(path, 'utf8') : '')
