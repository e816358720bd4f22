/** What a reprint sends of one row. Lists have an entry for each template. */
export interface ReprintShare {
  /** Labels at the row's beginning that no template repeats: the numbers go on behind them. */
  readonly piecesBefore: number
  /** How many of the next labels a template leaves out, for it had them already. */
  readonly omitted: readonly number[]
  /** Labels that have not been out before. */
  readonly newPieces: readonly number[]
}

/** Whoever wants no more labels than the row lacks wants those; else the row from its first one. */
export function reprintShare(
  wanted: number,
  planned: number,
  missing: readonly number[],
): ReprintShare {
  const most = Math.max(0, ...missing)
  if (wanted > most) {
    const newPieces = missing.map((pieces) => Math.max(0, wanted - (planned - pieces)))
    return { piecesBefore: 0, omitted: missing.map(() => 0), newPieces }
  }
  const omitted = missing.map((pieces) => Math.min(wanted, most - pieces))
  const newPieces = omitted.map((pieces) => wanted - pieces)
  return { piecesBefore: planned - most, omitted, newPieces }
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
