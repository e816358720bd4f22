/** What a row of the print point's sheet says. */
interface Garment extends OfficeRow {
  left: number | null
  isTicked: boolean
}

export interface OfficeRow {
  /** Its barcode, which no other article has. */
  text: string
  name: string
  /** Null where the print point has yet to fill it in. */
  quantity: number | null
}

export interface OfficeOrder {
  rows: OfficeRow[]
}

/** A revision's copy, as it lies on the disk. */
export interface KeptCopy {
  readonly sheet: readonly string[]
  readonly jobs: number
}

/** Goes by what office and print point did, and never compares two sheets. */
export class OrderModel {
  /** Else printed quantities stay as they are. */
  readonly #clearsQuantities: boolean
  revision = 0
  /** Printed from the open copy. */
  jobs = 0
  /** Labels that are out, of all revisions. */
  pieces = 0
  /** By revision. */
  readonly copies = new Map<number, KeptCopy>()
  #garments: Garment[] = []
  #saved = { garments: this.#garments, jobs: 0 }
  #unsaved: { text: string; before: number; after: number }[] = []

  constructor({ clearsQuantities = true } = {}) {
    this.#clearsQuantities = clearsQuantities
  }

  /** The office's table holds, whole. */
  take(revision: number, { rows }: OfficeOrder): void {
    this.#garments = rows.map((row) => ({ ...row, left: row.quantity, isTicked: true }))
    this.revision = revision
    this.jobs = 0
    this.noteSaved()
  }

  get garments(): readonly Garment[] {
    return this.#garments
  }

  /** Quantities that were printed, or left as they were sent, are none. */
  get hasPendingWork(): boolean {
    return this.#garments.some(({ left, quantity }) => Boolean(left) && left !== quantity)
  }

  get toPrint(): number {
    return this.#garments.reduce((sum, { left, isTicked }) => sum + (isTicked ? (left ?? 0) : 0), 0)
  }

  /** Answers the garments' texts, label by label. */
  print(pieces: number): string[] {
    const labels: string[] = []
    for (const garment of this.#garments) {
      const { text, left, isTicked } = garment
      const out = isTicked ? Math.min(pieces - labels.length, left ?? 0) : 0
      if (!left || out === 0) continue
      if (this.#clearsQuantities) {
        garment.left = left - out
        this.#unsaved.push({ text, before: left, after: left - out })
      }
      labels.push(...Array<string>(out).fill(text))
    }
    this.jobs += 1
    this.pieces += labels.length
    return labels
  }

  noteSaved(): void {
    this.#saved = structuredClone({ garments: this.#garments, jobs: this.jobs })
    this.#unsaved = []
    this.copies.set(this.revision, { sheet: this.sheet, jobs: this.jobs })
  }

  noteDiscarded(): void {
    const { garments } = structuredClone(this.#saved)
    this.#garments = garments
    for (const { text, before, after } of this.#unsaved) {
      const garment = garments.find((each) => each.text === text)
      if (garment?.left === before) garment.left = after
    }
  }

  get sheet(): string[] {
    return this.#garments.map(
      ({ text, name, left, isTicked }) => `${isTicked ? '' : '-'}${name} ${text} ${left ?? ''}`,
    )
  }
}
