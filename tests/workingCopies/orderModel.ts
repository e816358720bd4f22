/** What a garment still needs, as its factory would keep it on paper. */
interface Garment {
  readonly text: string
  /** As the office asked for it. Null where the factory has yet to fill it in. */
  readonly sent: number | null
  left: number | null
  isTicked: boolean
}

export interface OfficeRow {
  readonly id: string
  text: string
  quantity: number | null
  /** The revision that brought it as it is. */
  changedIn: number
}

export interface OfficeOrder {
  rows: OfficeRow[]
  templateChangedIn: number
}

/** Goes by what office and factory did, and never compares two sheets. */
export class OrderModel {
  revision = 0
  /** As of this revision: the office may be further on. */
  templateChangedIn = 0
  garments = new Map<string, Garment>()
  #saved = new Map<string, Garment>()
  #printed: { id: string; before: number; after: number }[] = []

  get isHalfDone(): boolean {
    const garments = [...this.garments.values()]
    return (
      garments.some(({ left }) => left) &&
      garments.some(({ left, sent, isTicked }) => left !== sent || !isTicked)
    )
  }

  take(revision: number, { rows, templateChangedIn }: OfficeOrder): void {
    const hasLabelsLeft = [...this.garments.values()].some(({ left }) => left)
    const isSameTemplate = templateChangedIn <= this.revision
    const next = new Map<string, Garment>()
    for (const { id, text, quantity: sent, changedIn } of rows) {
      const before = hasLabelsLeft ? this.garments.get(id) : undefined
      const isSame = isSameTemplate && changedIn <= this.revision
      const { left, isTicked } =
        before && (isSame || (sent === null && before.left))
          ? before
          : { left: sent, isTicked: true }
      next.set(id, { text, sent, left, isTicked })
    }
    this.garments = next
    this.revision = revision
    this.templateChangedIn = templateChangedIn
    this.noteSaved()
  }

  /** Answers the garments' texts, label by label. */
  print(pieces: number): string[] {
    const labels: string[] = []
    for (const [id, garment] of this.garments) {
      if (!garment.isTicked || !garment.left) continue
      const out = Math.min(pieces - labels.length, garment.left)
      if (out === 0) break
      this.#printed.push({ id, before: garment.left, after: garment.left - out })
      garment.left -= out
      labels.push(...Array<string>(out).fill(garment.text))
    }
    return labels
  }

  get toPrint(): number {
    return [...this.garments.values()].reduce(
      (sum, { left, isTicked }) => sum + (isTicked ? (left ?? 0) : 0),
      0,
    )
  }

  noteSaved(): void {
    this.#saved = structuredClone(this.garments)
    this.#printed = []
  }

  /** What was typed is gone; what is out stays out. */
  noteDiscarded(): void {
    this.garments = structuredClone(this.#saved)
    for (const { id, before, after } of this.#printed) {
      const garment = this.garments.get(id)
      if (garment?.left === before) garment.left = after
    }
  }

  get sheet(): string[] {
    return [...this.garments.values()].map(
      ({ text, left, isTicked }) => `${isTicked ? '' : '-'}${text} ${left ?? ''}`,
    )
  }
}
