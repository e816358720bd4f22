/*
 * Times the building of a print page of 1,000 labels, first with new barcodes and then again with
 * the same ones. All jobs are made before the first clock starts, and each job is timed twice in a
 * row with the cache it carries, so the second time shows what that cache saves.
 */
import { buildPrintPage } from '@/core/rendering/printPageBuilder'
import type { LabelBitmap, LabelRenderInput } from '@/core/rendering/types'
import { newElement } from '@/core/templates/newElement'
import { loadLabelTools } from '@/core/rendering/labelTools'

const LABELS = 1000
const ROUNDS = 5

export interface LabelTimes {
  readonly labels: number
  readonly rounds: readonly {
    readonly newMs: number
    /** The same labels again, their barcodes in the cache of the job. */
    readonly repeatedMs: number
  }[]
}

/** Every round has labels of its own: no cache knows them. */
export default async function renderLabels(): Promise<LabelTimes> {
  await loadLabelTools()
  const jobs = Array.from({ length: ROUNDS }, (_, round) => jobOf(round * LABELS))
  // The fields are evaluated in the order written: newMs has to come first, as that run meets the
  // empty cache and repeatedMs relies on a filled one.
  const rounds = jobs.map((job) => ({ newMs: timeOf(job), repeatedMs: timeOf(job) }))
  return { labels: LABELS, rounds }
}

function timeOf(job: readonly LabelRenderInput[]): number {
  const start = performance.now()
  const page = buildPrintPage(job, { widthMm: 50, heightMm: 60 })
  const duration = performance.now() - start
  // Each label brings two images, the barcode and the QR Code, and split gives one part more than
  // there are matches: 2,001 for 1,000 labels.
  if (page.split('<img').length !== 2 * LABELS + 1) throw new Error('a barcode is missing')
  return duration
}

function jobOf(firstNumber: number): LabelRenderInput[] {
  const barcodeCache = new Map<string, LabelBitmap>()
  const columns = ['品名', '条码'].map((name, index) => ({
    key: 'AB'.charAt(index),
    name,
    width: 65,
    isBlank: false,
  }))
  const elements = [
    newElement('text', { x: 2, y: 2 }, { ...boundTo('A', '品名'), width: 46, height: 6 }, []),
    newElement('barcode', { x: 2, y: 10 }, { ...boundTo('B', '条码'), width: 46, height: 22 }, []),
    newElement('qrcode', { x: 2, y: 34 }, { ...boundTo('A', '品名'), width: 24, height: 24 }, []),
  ].map((element) =>
    element.barcode
      ? { ...element, barcode: { ...element.barcode, symbology: 'ean13' as const } }
      : element,
  )
  return Array.from({ length: LABELS }, (_, index) => {
    const number = firstNumber + index
    // Seven fixed digits and five padded ones make the twelve that precede the check digit of an
    // EAN-13: number 1000 gives 690123401000.
    const cells = [`女式羽绒服 ${number}`, `6901234${String(number).padStart(5, '0')}`]
    const row = { id: `row_${number}`, cells }
    return { elements, row, columns, label: { width: 50, height: 60 }, barcodeCache }
  })
}

function boundTo(columnKey: string, columnName: string) {
  return { columnBinding: { columnKey, columnName } }
}
