import { spawn } from 'node:child_process'
import { MayBeOutError } from '../mayBeOut'

/** Without the spooler taking any more. */
const CUPS_SUBMIT_TIMEOUT_MS = 15_000
const PART_BYTES = 64 * 1024

export interface CupsJob {
  printer: string
  title: string
  /** As `lp -o` takes them: "raw", "media=Custom.40x30mm". */
  options: readonly string[]
}

/** Hands a job to the spooler through its own command, which reads the data from its input. */
export function submitToCups({ printer, title, options }: CupsJob, data: Buffer): Promise<void> {
  return new Promise((resolve, reject) => {
    const words = ['-d', printer, ...options.flatMap((option) => ['-o', option]), '-t', title]
    const lp = spawn('lp', words, { stdio: ['pipe', 'ignore', 'pipe'] })
    const timer = setTimeout(() => {
      lp.kill('SIGKILL')
      // A server that has the whole job may yet print it.
      const Failure = lp.stdin.writableFinished ? MayBeOutError : Error
      reject(new Failure('提交到打印队列超时（lp）'))
    }, CUPS_SUBMIT_TIMEOUT_MS)
    // First: without free file handles there are no pipes to listen to.
    lp.once('error', (error) => {
      clearTimeout(timer)
      reject(error)
    })

    let complaint = ''
    lp.stderr.setEncoding('utf8').on('data', (text: string) => (complaint += text))
    // Its exit code says whether the job was taken, even when it did not read all of it.
    lp.stdin.on('error', () => undefined)
    function writeFrom(start: number): void {
      if (start >= data.length) return void lp.stdin.end()
      const end = start + PART_BYTES
      lp.stdin.write(data.subarray(start, end), (error) => {
        timer.refresh()
        if (!error) writeFrom(end)
      })
    }
    writeFrom(0)
    lp.once('close', (code) => {
      clearTimeout(timer)
      if (code === 0) resolve()
      else reject(new Error(`提交到打印队列失败（lp 退出码 ${code}）${complaint.trim()}`))
    })
  })
}
