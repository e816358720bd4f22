import { spawn } from 'node:child_process'
import { mkdtemp, open, rm, writeFile, type FileHandle } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { MayBeOutError } from '../batchFailure'

const CUPS_SUBMIT_TIMEOUT_MS = 15_000
/** On the slowest line to a print server: a long job gets more time. */
const BYTES_PER_MS = 100

interface CupsJob {
  printer: string
  title: string
  /** As `lp -o` takes them: "raw", "media=Custom.40x30mm". */
  options: readonly string[]
}

/** Hands a job to the spooler through its own command, which reads the data from its input. */
export async function submitToCups(
  { printer, title, options }: CupsJob,
  data: Buffer,
): Promise<void> {
  const words = ['-d', printer, ...options.flatMap((option) => ['-o', option]), '-t', title]
  const input = await openInput(data)
  try {
    const limitMs = CUPS_SUBMIT_TIMEOUT_MS + data.length / BYTES_PER_MS
    const end = await runLp(words, input.fd, limitMs)
    if (end === 'late') {
      // Both read on from the same place. A server that has the whole job may yet print it.
      const { bytesRead } = await input.read(Buffer.alloc(1))
      throw new (bytesRead === 0 ? MayBeOutError : Error)('提交到打印队列超时（lp）')
    }
    // Its exit code says whether the job was taken, even when it did not read all of it.
    const { code, complaint } = end
    if (code !== 0) throw new Error(`提交到打印队列失败（lp 退出码 ${code}）${complaint.trim()}`)
  } finally {
    await input.close()
  }
}

/**
 * A pipe would end with the program: killed now, it would leave the printer a job that is cut off
 * in a picture, which the next job would then fill. The file has lost its name, so nothing is left.
 */
async function openInput(data: Buffer): Promise<FileHandle> {
  const folder = await mkdtemp(join(tmpdir(), 'print-data-'))
  try {
    const path = join(folder, 'job')
    await writeFile(path, data)
    return await open(path)
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}

function runLp(
  words: readonly string[],
  input: number,
  limitMs: number,
): Promise<'late' | { code: number | null; complaint: string }> {
  return new Promise((resolve, reject) => {
    const lp = spawn('lp', words, { stdio: [input, 'ignore', 'pipe'] })
    const timer = setTimeout(() => {
      lp.kill('SIGKILL')
      resolve('late')
    }, limitMs)
    let complaint = ''
    lp.stderr?.setEncoding('utf8').on('data', (text: string) => (complaint += text))
    lp.once('error', (error) => {
      clearTimeout(timer)
      reject(error)
    })
    lp.once('close', (code) => {
      clearTimeout(timer)
      resolve({ code, complaint })
    })
  })
}
