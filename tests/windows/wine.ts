import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { closeSync, mkdtempSync, openSync, readFileSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { vi } from 'vitest'

export interface RunOptions {
  workingFolder?: string
  env?: Record<string, string>
  /** Kills the program as soon as this is so. */
  killWhen?: () => boolean
}

export type Wine = Awaited<ReturnType<typeof emptyWindows>>

/** Ends every Windows process as soon as its standard input closes: with the test run at last. */
const WATCHED_SERVER = 'wineserver -p; echo; read _; wineserver -k; wineserver -w'

const ATTEMPTS = 3

/** Wine shows this machine's files as drive Z. */
export const windowsPath = (path: string) => `Z:${path.replaceAll('/', '\\')}`

/** A new Windows 10 of the test's own. Making it takes a quarter of a minute: one serves a file. */
export async function startWine(sharedEnv: Record<string, string> = {}) {
  for (let attempt = 1; ; attempt++) {
    const wine = await emptyWindows(sharedEnv)
    const { code, output } = await wine.run('wineboot', ['-i'])
    if (code === 0) {
      await vi.waitUntil(() => becomesWindows10(wine), 60_000)
      return wine
    }
    // Where its setup crashes, half a Windows is left, which no later run completes.
    await wine.stop()
    if (attempt === ATTEMPTS) throw new Error(`Wine does not set up a Windows: ${output}`)
  }
}

/** On a busy machine a new Windows may go on as the older one that it was made as. */
async function becomesWindows10({ run }: Wine): Promise<boolean> {
  await run('winecfg', ['-v', 'win10'])
  return (await run('cmd', ['/c', 'ver'])).output.includes('Windows 10.')
}

async function emptyWindows(sharedEnv: Record<string, string>) {
  const folder = mkdtempSync(join(tmpdir(), 'wine-'))
  const wineEnv = {
    ...process.env,
    ...sharedEnv,
    LC_ALL: 'C.UTF-8',
    WINEPREFIX: folder,
    WINEARCH: 'win64',
    WINEDEBUG: '-all',
    // It would offer downloads, write into the user's menus, and wait in a debugger after a crash.
    WINEDLLOVERRIDES: 'mscoree,mshtml=;winedbg.exe,winemenubuilder.exe=d',
  }
  const server = spawn('sh', ['-c', WATCHED_SERVER], {
    env: wineEnv,
    stdio: ['pipe', 'pipe', 'ignore'],
  })
  const serverEnded = once(server, 'exit')
  await once(server.stdout, 'data')
  let lastRun = 0

  /** Settles when the program has ended. */
  async function run(program: string, args: string[] = [], options: RunOptions = {}) {
    // A Windows program cannot write to this system's pipes.
    const outputPath = join(folder, `output-${++lastRun}.txt`)
    const output = openSync(outputPath, 'w')
    const input = openSync(outputPath, 'r')
    const child = spawn('wine', [program, ...args], {
      cwd: options.workingFolder ?? folder,
      env: { ...wineEnv, ...options.env },
      stdio: [input, output, output],
    })
    for (const file of [input, output]) closeSync(file)
    const watch = setInterval(() => options.killWhen?.() && child.kill('SIGKILL'), 1)
    const [code]: (number | null)[] = await once(child, 'exit')
    clearInterval(watch)
    return { code, output: readFileSync(outputPath, 'utf8') }
  }

  return {
    driveC: join(folder, 'drive_c'),
    run,
    async stop() {
      server.stdin.end()
      await serverEnded
      await rm(folder, { recursive: true, force: true, maxRetries: 5 })
    },
  }
}
