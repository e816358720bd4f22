/*
 * Checks the way of a job through `lp` from two sides. The first group puts a shell script in its
 * place, which decides the exit code, how much is read and whether it hangs. The second runs a
 * print server and lets the command reach it through `CUPS_SERVER`. Timers, environment and folder
 * are put back after each test.
 */
import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { startCups } from '@tests/cups/startCups'
import { mountTinyDisk } from '@tests/tinyDisk'
import { MayBeOutError } from '../batchFailure'
import { submitToCups } from './submitToCups'

const print = (data = Buffer.from('CLS'), printer = 'TSC_TE244') =>
  submitToCups({ printer, title: '标签', options: ['raw'] }, data)
/** More than a pipe holds. */
const longJob = Buffer.alloc(500_000)

let folder: string
beforeEach(() => (folder = mkdtempSync(join(tmpdir(), 'lp-'))))
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllEnvs()
  rmSync(folder, { recursive: true })
})

describe('with a command of its own making', () => {
  function installLp(script: string) {
    // The folder is the whole PATH, so scripts must give the full path of programs such as
    // /bin/cat; only what the shell has built in works by name.
    vi.stubEnv('PATH', folder)
    writeFileSync(join(folder, 'lp'), `#!/bin/sh\n${script}`)
    chmodSync(join(folder, 'lp'), 0o755)
  }

  it('fails when there is none', async () => {
    // The folder is still empty, so the program cannot be started at all.
    vi.stubEnv('PATH', folder)
    await expect(print(longJob)).rejects.toMatchObject({ code: 'ENOENT' })
  })

  it('passes on why the spooler refused', async () => {
    installLp('echo " no paper " >&2; exit 3')
    // The complaint arrives with its outer spaces trimmed. An Error as the expectation compares
    // the whole message, where a string would accept a part of it.
    const reason = '提交到打印队列失败（lp 退出码 3）no paper'
    await expect(print(longJob)).rejects.toThrow(new Error(reason))
  })

  it('has all of the job from its start: the program may die before it is read', async () => {
    // Prints the size of its input without reading it. A file shows all 500,000 bytes at once,
    // which a pipe could not.
    installLp('/usr/bin/stat --dereference --format %s /dev/stdin >&2; exit 3')
    await expect(print(longJob)).rejects.toThrow(`（lp 退出码 3）${longJob.length}`)
  })

  it('believes the exit code when not all of the job was read', async () => {
    installLp('exec <&-; exit 0')
    await print(longJob)
  })

  // The limit is 15,000 ms plus 1 ms for each 100 bytes: 500,000 bytes add 5000 ms, while the
  // three bytes of the short job add next to nothing. The script and the caller share one place in
  // the file, so after `cat` the caller finds no byte left and the job may be out.
  it.each([
    { state: 'has read nothing', reads: '', data: undefined, limitMs: 15_000, mayBeOut: false },
    { state: 'has all', reads: '/bin/cat >&2', data: undefined, limitMs: 15_000, mayBeOut: true },
    {
      state: 'has a long job',
      reads: '/bin/cat >&2',
      data: longJob,
      limitMs: 20_000,
      mayBeOut: true,
    },
  ])('ends one that hangs and $state', async ({ reads, data, limitMs, mayBeOut }) => {
    const pidFile = join(folder, 'pid')
    // The number is written to another name and then moved, so the test cannot read a file that is
    // still empty. It appears only after the reading is done, and `exec` keeps it valid for the
    // sleeping program.
    installLp(
      `${reads}\necho $$ > '${pidFile}.new'; /bin/mv '${pidFile}.new' '${pidFile}'; exec /bin/sleep 600`,
    )
    // Only these two are faked; files and the child process go on in real time.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const printing = print(data).catch((error: unknown) => error)
    const pid = await vi.waitFor(() => Number.parseInt(readFileSync(pidFile, 'utf8')))
    // Each look for the process has taken a little of the time.
    vi.advanceTimersByTime(limitMs - 2000)
    // The limit has not struck yet. The 2001 ms that follow carry the short job to at least 15,001
    // ms, just past it.
    expect(vi.getTimerCount()).toBe(1)
    vi.advanceTimersByTime(2001)
    const error = await printing
    expect(error).toMatchObject({ message: '提交到打印队列超时（lp）' })
    expect(error instanceof MayBeOutError).toBe(mayBeOut)
    vi.useRealTimers()
    // Signal 0 only asks whether the process exists; ESRCH means that it is gone.
    await vi.waitFor(() => expect(() => process.kill(pid, 0)).toThrow('ESRCH'))
  })
})

describe('with a print server', () => {
  async function start(options?: Parameters<typeof startCups>[0]) {
    const cups = await startCups(options)
    onTestFinished(cups.stop)
    vi.stubEnv('CUPS_SERVER', cups.server)
    return cups
  }

  it('fails for a printer that was deleted and goes on with another', async () => {
    const cups = await start({ printers: ['TSC_TE244', 'ZD421'] })
    await print()
    // A printer takes the jobs it has not finished with it.
    const before = await cups.takeJob()
    await cups.deletePrinter('TSC_TE244')
    await expect(print(longJob)).rejects.toThrow('提交到打印队列失败（lp 退出码 1）')
    await print(Buffer.from('^XA^XZ'), 'ZD421')
    const jobs = [before, await cups.takeJob()]
    expect(jobs.map(({ title, data }) => [title, data.toString()])).toEqual([
      ['标签', 'CLS'],
      ['标签', '^XA^XZ'],
    ])
  })

  it('fails when the disk is full and prints the next job that fits', async ({ skip }) => {
    const disk = mountTinyDisk()
    if (disk === null) return skip('this user may not mount a disk')
    onTestFinished(disk.remove)
    const cups = await start({ spoolFolder: disk.folder })
    // The long job must fail without keeping the short one after it from being printed.
    await expect(print(longJob)).rejects.toThrow('提交到打印队列失败（lp 退出码 1）')
    await print()
    expect((await cups.takeJob()).data.toString()).toBe('CLS')
  })
})
