import { execFile, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readdirSync, readFileSync, watch } from 'node:fs'
import { rm } from 'node:fs/promises'
import { connect } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { promisify } from 'node:util'
import { writeCupsFolder } from './cupsFolder'

interface PrintedJob {
  title: string
  data: Buffer
}

interface CupsOptions {
  /** Raw queues; the first is the default printer. */
  printers?: readonly string[]
  /** Where jobs wait for their printer, when not in the scratch folder. */
  spoolFolder?: string
}

export type TestCups = Awaited<ReturnType<typeof startCups>>

/**
 * A print server of the test's own, whose printers keep what they receive. `lp` finds it when the
 * environment variable CUPS_SERVER holds `server`.
 */
export async function startCups({ printers = ['TSC_TE244'], spoolFolder }: CupsOptions = {}) {
  const folder = mkdtempSync(join(tmpdir(), 'cups-'))
  const { args, server, output } = writeCupsFolder(folder, printers, spoolFolder)

  // It dies with the test run, however that ends.
  const daemon = spawn('setpriv', ['--pdeathsig', 'KILL', '/usr/sbin/cupsd', '-f', ...args], {
    stdio: ['ignore', 'inherit', 'inherit'],
  })
  const ended = once(daemon, 'exit')
  await untilReady(server, () => daemon.exitCode !== null)

  const runCommand = (command: string, ...words: string[]) =>
    promisify(execFile)(command, words, { env: { ...process.env, CUPS_SERVER: server } })
  let lastJob = 0

  return {
    server,
    /** Each printed job once, in order; waits for the next. */
    async takeJob(): Promise<PrintedJob> {
      lastJob = await nextJob(output, lastJob)
      const path = join(output, String(lastJob))
      return { title: readFileSync(`${path}.title`, 'utf8'), data: readFileSync(path) }
    },
    // An ordinary user's shell does not look there.
    deletePrinter: (name: string) => runCommand('/usr/sbin/lpadmin', '-x', name),
    async stop() {
      daemon.kill()
      await ended
      await rm(folder, { recursive: true, force: true, maxRetries: 5 })
    },
  }
}

async function untilReady(server: string, hasEnded: () => boolean): Promise<void> {
  while (!(await canConnect(server))) {
    if (hasEnded()) throw new Error('cupsd does not start')
    await delay(5)
  }
}

function canConnect(server: string): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(server)
    socket.once('error', () => resolve(false))
    socket.once('connect', () => {
      socket.destroy()
      resolve(true)
    })
  })
}

async function nextJob(output: string, after: number): Promise<number> {
  const watcher = watch(output)
  try {
    for (;;) {
      const jobs = readdirSync(output)
        .filter((name) => name.endsWith('.title'))
        .map((name) => Number.parseInt(name))
        .filter((job) => job > after)
      if (jobs.length > 0) return Math.min(...jobs)
      await once(watcher, 'change')
    }
  } finally {
    watcher.close()
  }
}
