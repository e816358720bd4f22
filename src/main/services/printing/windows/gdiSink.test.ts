import { describe, expect, it } from 'vitest'
import { drawnPage } from '../testing/drawnPage'
import { recordWindows } from '../testing/recordedWindows'
import { openGdiSink } from './gdiSink'
import type { WindowsPrinting } from './windowsPrinting'

/** A label of 40 × 30 mm at 300 dpi. */
const target = { widthMm: 40, heightMm: 30, widthDots: 472, heightDots: 354, dotsPerMm: 300 / 25.4 }
const open = ({ access, printer }: ReturnType<typeof recordWindows>) =>
  openGdiSink(access(), printer.name, target.widthMm, target.heightMm)

describe('a bitmap job', () => {
  it('has the label as paper and draws each copy over the whole of it', async () => {
    // The printer's 600 dpi differ from the 300 dpi of the painting, so that bitmap size and place
    // on the paper cannot be mixed up.
    const windows = recordWindows({ dpi: 600, offsetX: 24, offsetY: 12 })
    const sink = await open(windows)
    expect(sink.dpi).toBe(600)
    const frame = drawnPage({ widthDots: 472, heightDots: 708 }, [
      { x: 0, y: 354, width: 1, height: 1 },
    ])
    await sink.add({ ...frame, originY: 354, copies: 3 }, target)
    // The size counts raw pixels for each copy: 472 × 354 pixels of 4 bytes, three times, is
    // 2,005,056.
    expect(await sink.finish()).toBe(472 * 354 * 4 * 3)

    const [document] = windows.documents
    expect(document).toMatchObject({ name: '标签打印', end: 'printed' })
    expect(document?.pages).toHaveLength(3)
    const { pixels, header, ...place } = document!.pages[0]!
    expect(place).toEqual({
      x: -24,
      y: -12,
      width: 945,
      height: 709,
      pixelWidth: 472,
      pixelHeight: 354,
    })
    // Only the first pixel is drawn, so the white begins at byte 4. This also shows that the crop
    // started at frame row 354.
    expect(pixels.indexOf(255)).toBe(4)
    // The last number holds two 16-bit fields read at once: 1 plane in the low half and 32 bits a
    // pixel in the high half.
    expect([0, 4, 8, 12].map((offset) => header.readInt32LE(offset))).toEqual([
      40,
      472,
      -354,
      1 | (32 << 16),
    ])
    const devmode = document!.devmode!
    expect(devmode.readUInt32LE(72)).toBe(1 | 2 | 4 | 8 | 256)
    // Portrait, custom paper, then length and width in tenths of a millimetre (30 mm is 300), and
    // a single copy.
    const fields = [76, 78, 80, 82, 86].map((offset) => devmode.readInt16LE(offset))
    expect(fields).toEqual([1, 256, 300, 400, 1])
    expect(windows.openHandles()).toBe(0)
  })

  it('keeps the label as paper when the driver cannot take it in, and prints without any', async () => {
    // Mode 10 is 8 | 2, the call that merges the label's paper into the driver's settings. It
    // fails here, while the size query and the first read still answer 220.
    const answers = new Map([[10, -1]])
    const windows = recordWindows(
      {},
      { DocumentPropertiesW: async (...[, , , , mode]) => answers.get(mode) ?? 220 },
    )
    await open(windows)
    expect(windows.documents[0]?.devmode?.readInt16LE(80)).toBe(300)
    // Without a printer handle no settings can be read, and the context is created with null for
    // them.
    const closed = recordWindows({}, { OpenPrinterW: async () => null })
    await open(closed)
    expect(closed.documents[0]).toMatchObject({ devmode: null })
  })

  it('tells how many pages may be out when it is given up', async () => {
    const sink = await open(recordWindows())
    await sink.add({ ...drawnPage(target, []), copies: 3 }, target)
    expect(await sink.abort()).toBe(3)
  })

  const failures: { call: keyof WindowsPrinting; answer: number | null; reason: string }[] = [
    { call: 'CreateDCW', answer: null, reason: '打不开打印机「TSC TE244」（CreateDC 失败）' },
    { call: 'GetDeviceCaps', answer: 0, reason: '读不到打印机分辨率（GetDeviceCaps 失败）' },
    { call: 'StartDocW', answer: 0, reason: '打印队列没有接受这份作业（StartDoc 失败）' },
    { call: 'StartPage', answer: 0, reason: '打印队列没有接受新的一页（StartPage 失败）' },
    { call: 'StretchDIBits', answer: 0, reason: '标签位图没有画到打印机上（StretchDIBits 失败）' },
    { call: 'EndPage', answer: -1, reason: '打印队列没有接受这一页（EndPage 失败）' },
    { call: 'EndDoc', answer: 0, reason: '作业没有交进打印队列（EndDoc 失败）' },
  ]
  it.each(failures)('says when $call fails and leaves nothing open', async (failure) => {
    const windows = recordWindows({}, { [failure.call]: async () => failure.answer })
    const print = async () => {
      const sink = await open(windows)
      try {
        await sink.add(drawnPage(target, []), target)
        await sink.finish()
      } finally {
        // `abort` also runs after a good `finish`, where it must leave the printed document alone.
        // When opening itself fails there is no sink, so `openGdiJob` has to clean up alone.
        await sink.abort()
      }
    }
    await expect(print()).rejects.toThrow(failure.reason)
    expect(windows.openHandles()).toBe(0)
    expect(windows.documents.filter(({ end }) => end === 'printed')).toEqual([])
  })
})
