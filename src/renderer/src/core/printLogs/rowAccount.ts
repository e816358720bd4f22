import type { PrintLog } from '../document/records'
import { quantityAt } from '../serial/logSerial'
import { isIndex } from '../serial/rowOrigin'
import { newPiecesOf, type LoggedLabels } from './loggedLabels'
import { piecesOf, reprintShare } from './reprintShare'
import { handOut } from './submittedPieces'

/** Labels of one row that are on garments, and have left one after another. */
export interface Garments {
  /** Null where the record does not tell. */
  readonly text: string | null
  readonly pieces: number
  /** They have their numbers from this job: from its row's label at this place on. */
  readonly log: PrintLog
  readonly rowIndex: number
  readonly indexInRow: number
  /** The first job of the order that they were printed for. */
  readonly orderId: string | null
  /** The record that printed them last, and those that it repeats. */
  readonly recordIds: readonly string[]
  /** The row was ordered anew with this template since. */
  readonly areOfOrderBefore?: boolean
}

/** The last job from the sheet that listed a row, and what became of that. */
export interface LastJob {
  readonly jobId: string | null
  readonly planned: number
  readonly missing: number
  /** Those of them that are to take the place of others. They come first. */
  readonly repeated: number
  /** Labels that are on garments of the row, and the order that it was printed for. */
  readonly garments: readonly Garments[]
  readonly orderId: string | null
  /** What the row asked for in a file that was saved before the job: nobody has typed that since. */
  readonly told: number | null
  /** By template, what the row's quantity speaks of: this job, or a later one for the same order. */
  readonly inSheet: readonly LastJob[]
}

/** One row with one template, as far as the records were gone through. */
export interface Account {
  garments: Garments[]
  orderId: string | null
  /** The last job from the sheet. Each takes the place of the one before. */
  jobId: string | null
  planned: number
  missing: number
  told: number | null
  repeated: number
  inSheet: readonly Account[]
  /** The last reprint of that job's labels, and what it had left of repeated and of new ones. */
  reprint: { readonly id: string; readonly repeated: number; readonly added: number } | null
}

export type AccountsOfRows = Map<string, Account>

export interface Entry {
  readonly log: PrintLog
  /** Its own, and those that it repeats. */
  readonly recordIds: readonly string[]
}

export function accountIn(accounts: AccountsOfRows = new Map(), rowId: string): Account {
  const known = accounts.get(rowId)
  if (known) return known
  const account: Account = {
    garments: [],
    orderId: null,
    jobId: null,
    planned: 0,
    missing: 0,
    told: null,
    repeated: 0,
    inSheet: [],
    reprint: null,
  }
  account.inSheet = [account]
  accounts.set(rowId, account)
  return account
}

/** Whether it is what these were to print of a row, or have left. Only what is done clears it. */
export function isQuantityOf(jobs: readonly LastJob[], quantity: number): boolean {
  if (jobs.some(({ told }) => told === quantity)) return true
  return quantity === 0
    ? jobs.every(({ missing }) => missing === 0)
    : jobs.some(({ planned, missing }) => planned === quantity || missing === quantity)
}

/** A quantity that others have used up ends no rest. */
export function isClearedByOthers(account: Account): boolean {
  const { inSheet, missing } = account
  return missing > 0 && !inSheet.includes(account) && isQuantityOf(inSheet, 0)
}

export function closeOrder(account: Account): void {
  account.garments = account.garments.map((one) => ({ ...one, areOfOrderBefore: true }))
}

export function enterJob(
  account: Account,
  entry: Entry,
  labels: LoggedLabels,
  text: string | null,
) {
  const { log } = entry
  const { planned, sent } = labels
  const fresh = newPiecesOf(log, labels) ?? planned
  const repeated = Math.min(sent, planned - fresh)
  if (fresh === planned) account.orderId = log.id
  else takeBack(account, repeated, text)
  add(account, entry, labels, text, sent)
  account.jobId = log.id
  account.planned = planned
  account.missing = planned - sent
  account.told = quantityToldAt(log, labels.rowIndex)
  account.repeated = planned - fresh - repeated
  account.reprint = null
}

/**
 * Labels that were out come first, and new ones behind them. `former` is what the template of the
 * repeated record has, the same account but for a template that is gone.
 */
export function enterReprint(
  former: Account,
  account: Account,
  entry: Entry,
  labels: LoggedLabels,
  text: string | null,
): void {
  const { log } = entry
  const { planned, sent } = labels
  const fresh = newPiecesOf(log, labels) ?? assumedNew(planned, former)
  const repeated = Math.min(sent, planned - fresh)
  const added = sent - repeated
  // Of a job that was begun anew: they have its numbers.
  const resumed = Math.min(repeated, former.repeated)
  takeBack(former, resumed, text)
  const replaced = repeated - resumed
  // No record may list any more what they replace.
  const listed = piecesOf([...former.garments, ...repeatedElsewhere(former, account, entry)])
  const unlisted = Math.max(0, replaced - listed)
  replace(former, account, entry, text, replaced)
  add(account, entry, labels, text, unlisted + resumed + added, replaced - unlisted)
  former.missing = Math.max(0, former.missing - resumed - added)
  former.repeated -= resumed
  former.reprint = { id: log.id, repeated: planned - fresh - repeated, added: fresh - added }
}

function quantityToldAt({ quantitiesTold }: PrintLog, rowIndex: number): number | null {
  const quantity: unknown = Array.isArray(quantitiesTold) ? quantitiesTold[rowIndex] : null
  return isIndex(quantity) ? quantity : null
}

/** Labels of the same order in whose place others come, with numbers of their own. */
function takeBack(account: Account, pieces: number, text: string | null): void {
  const isOfOrder = ({ orderId }: Garments) => orderId === account.orderId
  const isOlder = (one: Garments) => isOfOrder(one) && one.text !== text
  const older = takeOff(account, pieces, account.jobId, isOlder)
  takeOff(account, pieces - piecesOf(older), account.jobId, isOfOrder)
}

/** What the template in the place of a lost one has printed already. */
function repeatedElsewhere(former: Account, account: Account, { log }: Entry): Garments[] {
  if (former === account) return []
  return account.garments.filter(({ recordIds }) => recordIds.includes(log.reprintOf ?? ''))
}

function assumedNew(wanted: number, { planned, missing }: Account): number {
  return reprintShare(wanted, planned, [missing]).newPieces[0] ?? 0
}

/** `before`: how many of the job's labels of this row and template are no new ones. */
function add(
  account: Account,
  { log, recordIds }: Entry,
  { rowIndex, planned }: LoggedLabels,
  text: string | null,
  pieces: number,
  before = 0,
): void {
  if (pieces === 0) return
  // A template that sends fewer leaves out the first ones.
  const indexInRow = Math.max(0, quantityAt(log, rowIndex) - planned) + before
  const { orderId } = account
  account.garments.push({ text, pieces, log, rowIndex, indexInRow, orderId, recordIds })
}

/**
 * A repeated label hangs where a damaged one was, if all of its record say the same, else where an
 * older text was.
 */
function replace(
  former: Account,
  account: Account,
  { log, recordIds }: Entry,
  text: string | null,
  pieces: number,
): void {
  const put = (labels: readonly Garments[]) =>
    account.garments.push(...labels.map((one) => ({ ...one, text, recordIds })))
  const moved = former === account ? [] : takeOff(former, pieces, log.reprintOf, () => true)
  const isDone = isCurrent(account.garments, recordIds.slice(1), text)
  const left = pieces - piecesOf(moved)
  if (!isDone) put(takeOff(account, left, log.reprintOf, (one) => one.text !== text))
  put(moved)
}

/** A record that has none left on garments has repeated those of the one before. */
export function isCurrent(
  garments: readonly Garments[],
  recordIds: readonly string[],
  text: string | null,
): boolean {
  const ofRecords = recordIds.map((id) => garments.filter((one) => one.recordIds.includes(id)))
  const own = ofRecords.find(({ length }) => length > 0)
  return text !== null && own !== undefined && own.every((one) => one.text === text)
}

/** Answers which it has taken. */
function takeOff(
  account: Account,
  wanted: number,
  jobId: string | null,
  isMeant: (garments: Garments) => boolean,
): Garments[] {
  const take = handOut(wanted)
  const meant = inTurn(account.garments, jobId).filter(isMeant)
  const taken = new Map(meant.map((one) => [one, take(one.pieces)]))
  account.garments = account.garments.flatMap((one) => {
    const count = taken.get(one) ?? 0
    const { pieces, indexInRow } = one
    return count < pieces ? { ...one, pieces: pieces - count, indexInRow: indexInRow + count } : []
  })
  return [...taken].flatMap(([one, pieces]) => (pieces > 0 ? { ...one, pieces } : []))
}

/** First the job's own, and last those that may say the same. */
export function inTurn(garments: readonly Garments[], jobId: string | null): Garments[] {
  const turnOf = ({ text, log }: Garments) => Number(text === null) * 2 + Number(log.id !== jobId)
  return garments.toSorted((one, other) => turnOf(one) - turnOf(other))
}
