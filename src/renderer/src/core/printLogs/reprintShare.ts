import type { Garments } from './rowAccount'

/** What a reprint sends of one row. Lists have an entry for each template. */
export interface ReprintShare {
  /** Labels at the row's beginning that no template repeats: the numbers go on behind them. */
  readonly piecesBefore: number
  /** How many of the next labels a template leaves out, for it had them already. */
  readonly omitted: readonly number[]
  /** Labels that have not been out before. */
  readonly newPieces: readonly number[]
}

/**
 * Whoever wants no more labels than the row lacks wants those; else the row from its first one. The
 * first that a reprint lacks may have been out before: so many of each template are `repeated`.
 */
export function reprintShare(
  wanted: number,
  planned: number,
  missing: readonly number[],
  repeated: readonly number[] = [],
): ReprintShare {
  const most = Math.max(0, ...missing)
  const isNew = (pieces: number, index: number) => Math.max(0, pieces - (repeated[index] ?? 0))
  if (wanted > most) {
    const newPieces = missing.map((pieces, index) => isNew(wanted - (planned - pieces), index))
    return { piecesBefore: 0, omitted: missing.map(() => 0), newPieces }
  }
  const omitted = missing.map((pieces) => Math.min(wanted, most - pieces))
  const newPieces = omitted.map((pieces, index) => isNew(wanted - pieces, index))
  return { piecesBefore: planned - most, omitted, newPieces }
}

/**
 * Whoever wants labels that say something old anew wants the first of them, by whatever jobs they
 * were printed. For each template those that it is to repeat. Where each garment has a label of its
 * own (`variesByGarment`), one reprint may leave some of them to the next.
 */
export function olderShare(
  wanted: number,
  older: readonly (readonly Garments[])[],
  isVarying: boolean,
): ReprintShare & { readonly garments: readonly Garments[] } {
  const garments = older.toSorted((one, other) => piecesOf(other) - piecesOf(one))[0] ?? []
  const pieces = piecesOf(garments)
  const together = (labels: readonly Garments[]) =>
    isVarying ? commonEnd(labels, garments) : piecesOf(labels)
  return {
    piecesBefore: 0,
    garments,
    omitted: older.map((labels) => Math.min(wanted, pieces - together(labels))),
    newPieces: older.map(() => Math.max(0, wanted - pieces)),
  }
}

/** So many of the last labels are the same in both: only those can be printed one after the other. */
function commonEnd(one: readonly Garments[], other: readonly Garments[]): number {
  let common = 0
  for (let fromEnd = 1; ; fromEnd++) {
    const [mine, theirs] = [one.at(-fromEnd), other.at(-fromEnd)]
    if (!mine || !theirs || mine.log !== theirs.log) return common
    if (mine.indexInRow + mine.pieces !== theirs.indexInRow + theirs.pieces) return common
    common += Math.min(mine.pieces, theirs.pieces)
    if (mine.pieces !== theirs.pieces) return common
  }
}

export function piecesOf(garments: readonly Garments[]): number {
  return garments.reduce((sum, { pieces }) => sum + pieces, 0)
}

/** What is left of a share when so many of its labels are out. */
export function shareAfter<Share extends ReprintShare & { readonly quantity: number }>(
  share: Share,
  sent: readonly number[],
): Share {
  const out = share.omitted.map((pieces, index) => pieces + (sent[index] ?? 0))
  const common = Math.min(share.quantity, ...out)
  const quantity = share.quantity - common
  const omitted = out.map((pieces) => Math.min(quantity, pieces - common))
  return {
    ...share,
    quantity,
    piecesBefore: share.piecesBefore + common,
    omitted,
    // Labels that were out come first.
    newPieces: share.newPieces.map((pieces, index) =>
      Math.min(pieces, quantity - (omitted[index] ?? 0)),
    ),
  }
}
