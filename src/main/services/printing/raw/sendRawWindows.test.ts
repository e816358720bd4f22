/*
 * Sends a short job through `sendRaw` to a played Windows and checks what the queue was given, how
 * the document ended and whether handles stayed open. Failures come from replacing one Windows
 * function at a time, which leaves the rest of the sequence to run as usual.
 */
import { describe, expect, it } from 'vitest'
import { MayBeOutError } from '../batchFailure'
import { recordWindows } from '../testing/recordedWindows'
import type { WindowsPrinting } from '../windows/windowsPrinting'
import { sendRaw } from './sendRaw'

const send = ({ access }: ReturnType<typeof recordWindows>, printer = 'TSC TE244') =>
  sendRaw(access, printer, Buffer.from('CLS\r\nPRINT 1'))

describe('a command job on Windows', () => {
  it('arrives whole and in order when the queue takes it in pieces', async () => {
    const taken: Buffer[] = []
    const windows = recordWindows(
      {},
      {
        async WritePrinter(_handle, data) {
          // Each call takes at most 4 bytes, so the 12 bytes of the job need three calls. The
          // replaced function bypasses the record of the played printer, which is why the pieces
          // are gathered here.
          taken.push(Buffer.from(data.subarray(0, 4)))
          return Math.min(4, data.length)
        },
      },
    )
    await send(windows)
    expect(Buffer.concat(taken).toString()).toBe('CLS\r\nPRINT 1')
    expect(windows.documents).toMatchObject([{ name: 'TSC 快速打印', end: 'printed' }])
    expect(windows.openHandles()).toBe(0)
  })

  // `ended` has the end of each recorded document. It is empty for StartDocPrinterW, whose
  // replacement records none, so there is nothing to abort. A failing EndDocPrinter leaves the
  // document open, and the abort that follows ends it.
  const failures: { replaced: Partial<WindowsPrinting>; ended: string[]; reason: string }[] = [
    {
      replaced: { StartDocPrinterW: async () => 0 },
      ended: [],
      reason: '打印队列没有接受这份作业（StartDocPrinter 失败）',
    },
    {
      replaced: { StartPagePrinter: async () => false },
      ended: ['aborted'],
      reason: '打印队列没有接受这份作业（StartPagePrinter 失败）',
    },
    {
      replaced: { WritePrinter: async () => null },
      ended: ['aborted'],
      reason: '数据没有写进打印队列（WritePrinter 失败）',
    },
    {
      replaced: { WritePrinter: async () => 0 },
      ended: ['aborted'],
      reason: '数据没有写进打印队列（WritePrinter 写入 0 字节）',
    },
    {
      replaced: { EndDocPrinter: async () => false },
      ended: ['aborted'],
      reason: '作业没有交进打印队列（EndDocPrinter 失败）',
    },
  ]
  it('may be out in part when the queue takes no more', async () => {
    // The first call takes 4 of 12 bytes and the second fails at offset 4. From there on labels
    // may already be printing, whereas a failure at offset 0 is a plain Error.
    const answers = [4, null]
    const windows = recordWindows({}, { WritePrinter: async () => answers.shift() ?? null })
    await expect(send(windows)).rejects.toBeInstanceOf(MayBeOutError)
  })

  it.each(failures)('prints nothing after: $reason', async ({ replaced, ended, reason }) => {
    const windows = recordWindows({}, replaced)
    await expect(send(windows)).rejects.toThrow(reason)
    expect(windows.documents.map(({ end }) => end)).toEqual(ended)
    expect(windows.openHandles()).toBe(0)
  })

  it('names the printer that is gone', async () => {
    // The played Windows knows only its own printer, so opening this one gives null.
    const reason = '打不开打印机「ZD421」（OpenPrinter 失败）'
    await expect(send(recordWindows(), 'ZD421')).rejects.toThrow(reason)
  })
})
