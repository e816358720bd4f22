/** What a garment still needs, as its factory would keep it on paper. */
interface Garment {
  readonly text: string
  readonly name: string
  /** As the office asked for it. Null where the factory has yet to fill it in. */
  readonly sent: number | null
  left: number | null
  isTicked: boolean
  /** The names on its labels that are out. */
  labels: string[]
}

export interface OfficeRow {
  /** Of the article: another one in the same row has another. */
  id: string
  /** Its barcode, which no other article has. */
  text: string
  name: string
  quantity: number | null
}

export interface OfficeOrder {
  rows: OfficeRow[]
  templateChangedIn: number
}

/** Goes by what office and factory did, and never compares two sheets. */
export class OrderModel {
  /** Else printed quantities stay as they are. */
  readonly #clearsQuantities: boolean
  revision = 0
  /** As of this revision: the office may be further on. */
  templateChangedIn = 0
  /** Rows that the last revision has changed or added while there was work on the order. */
  renewedRows = 0
  garments = new Map<string, Garment>()
  #saved = new Map<string, Garment>()
  #printed: { id: string; before: number; after: number }[] = []
  #hasJobs = false

  constructor({ clearsQuantities = true } = {}) {
    this.#clearsQuantities = clearsQuantities
  }

  get isInWork(): boolean {
    const garments = [...this.garments.values()]
    return this.#hasJobs || garments.some(({ left, sent, isTicked }) => left !== sent || !isTicked)
  }

  take(revision: number, { rows, templateChangedIn }: OfficeOrder): void {
    const next = new Map<string, Garment>()
    this.renewedRows = this.isInWork ? rows.filter((row) => this.#isRenewed(row)).length : 0
    for (const { id, text, name, quantity: sent } of rows) {
      const before = this.garments.get(id)
      const labels = before?.labels ?? []
      if (before && before.sent === sent) {
        const { left, isTicked } = before
        next.set(id, { text, name, sent, left, isTicked, labels })
      } else {
        const isMore = this.#clearsQuantities && before?.sent && before.left !== null && sent
        const left = isMore ? Math.max(0, before.left! + sent - before.sent!) : sent
        next.set(id, { text, name, sent, left, isTicked: true, labels })
      }
    }
    this.garments = next
    this.revision = revision
    this.templateChangedIn = templateChangedIn
    this.noteSaved()
  }

  #isRenewed({ id, text, name, quantity }: OfficeRow): boolean {
    const before = this.garments.get(id)
    return before?.text !== text || before.name !== name || before.sent !== quantity
  }

  /** Of the rows that the sheet would print now: how many have labels that hold, and these. */
  get outAlready(): [rows: number, pieces: number] {
    const out = [...this.garments.values()].flatMap(({ isTicked, left, labels, name }) => {
      const pieces = labels.filter((label) => label === name).length
      return isTicked && pieces > 0 && pieces <= (left ?? 0) ? pieces : []
    })
    return [out.length, out.reduce((sum, pieces) => sum + pieces, 0)]
  }

  /** Answers the garments' texts, label by label. */
  print(pieces: number): string[] {
    const labels: string[] = []
    for (const [id, garment] of this.garments) {
      if (!garment.isTicked || !garment.left) continue
      const out = Math.min(pieces - labels.length, garment.left)
      if (out === 0) break
      if (this.#clearsQuantities) {
        this.#printed.push({ id, before: garment.left, after: garment.left - out })
        garment.left -= out
      }
      garment.labels = [...garment.labels, ...Array<string>(out).fill(garment.name)]
      labels.push(...Array<string>(out).fill(garment.text))
    }
    this.#hasJobs ||= labels.length > 0
    return labels
  }

  /** A repeated label takes the place of one with an old name, where there is one. */
  repeat(id: string, pieces: number): void {
    const garment = this.garments.get(id)
    if (!garment) return
    let left = pieces
    garment.labels = garment.labels.map((name) =>
      name !== garment.name && left-- > 0 ? garment.name : name,
    )
  }

  get toPrint(): number {
    return [...this.garments.values()].reduce(
      (sum, { left, isTicked }) => sum + (isTicked ? (left ?? 0) : 0),
      0,
    )
  }

  /** Labels with a name that the office has corrected since. */
  get olderLabels(): number {
    return [...this.garments.values()].reduce(
      (sum, { name, labels }) => sum + labels.filter((label) => label !== name).length,
      0,
    )
  }

  noteSaved(): void {
    this.#saved = structuredClone(this.garments)
    this.#printed = []
  }

  /** What was typed is gone; what is out stays out. */
  noteDiscarded(): void {
    const labelled = this.garments
    this.garments = structuredClone(this.#saved)
    for (const [id, garment] of this.garments) {
      garment.labels = labelled.get(id)?.labels ?? []
    }
    for (const { id, before, after } of this.#printed) {
      const garment = this.garments.get(id)
      if (garment?.left === before) garment.left = after
    }
  }

  get sheet(): string[] {
    return [...this.garments.values()].map(
      ({ text, name, left, isTicked }) => `${isTicked ? '' : '-'}${name} ${text} ${left ?? ''}`,
    )
  }
}
