import type { LabelElement, SheetColumn } from '../document/records'
import type { MmSize } from '../geometry/mmRect'
import type { StoredRow } from '../sheet/data/storedRow'
import type { VariableContext } from './variableSource'

export interface LabelRenderInput {
  readonly elements: readonly LabelElement[]
  readonly row: Pick<StoredRow, 'id' | 'cells'>
  readonly columns: readonly SheetColumn[]
  readonly label: MmSize
  readonly barcodeCache?: LabelBitmapCache
  readonly pieceIndex?: number
  readonly rowIndex?: number
  readonly today?: Date | string
  readonly batchText?: string
}

export interface LabelRenderResult {
  readonly html: string
  readonly issues: readonly LabelIssue[]
}

export type LabelIssueKind =
  | 'binding-lost'
  | 'binding-fallback'
  | 'color-forced'
  | 'stroke-too-thin'
  | 'text-truncated'
  | 'barcode-empty'
  | 'barcode-overflow'
  | 'qrcode-empty'
  | 'qrcode-overflow'
  | 'beyond-edge'

export interface LabelIssue {
  readonly elementId: string
  readonly elementName: string
  readonly kind: LabelIssueKind
  /** A sentence for the user. */
  readonly detail: string
}

/** What the elements of one label are drawn with. */
export interface LabelDrawing {
  readonly context: VariableContext
  readonly label: MmSize
  readonly barcodeCache?: LabelBitmapCache
  /** Each element appends its own. */
  readonly issues: LabelIssue[]
}

/** What an element shows for one row. */
export interface ResolvedContent {
  /** Without prefix and suffix: what a barcode encodes. */
  readonly raw: string
  readonly text: string
  readonly empty: boolean
  /** The value came from a lookup that found nothing and marks such values. */
  readonly marked: boolean
}

export interface LabelBitmap {
  readonly dataUrl: string
  readonly widthMm: number
  readonly heightMm: number
  /** Only of barcodes stretched to their box. */
  readonly problem?: { readonly tooNarrow: boolean; readonly tooShort: boolean }
}

/** Belongs to one job, export or preview, and goes with it. */
export interface LabelBitmapCache {
  get(key: string): LabelBitmap | null | undefined
  set(key: string, bitmap: LabelBitmap): unknown
}
