import type { PrintLog, Template } from '../document/records'
import { quantityAt } from '../serial/logSerial'
import { isIndex } from '../serial/rowOrigin'
import { readChangedLabels } from './changedLabels'
import { createLabelTextOf, loggedLabelTexts, type LabelledSheet } from './labelTexts'
import { inPrintOrder } from './multiTemplatePlan'
import { piecesOf, reprintShare } from './reprintShare'
import { handOut } from './submittedPieces'

/** What is on garments and what is missing of each row and template, by all that was printed. */
export interface LabelBalance {
  /** All with which a row was printed. */
  readonly templateIds: readonly string[]
  /** Labels on garments. */
  readonly out: (rowId: string, templateId: string) => number
  /** Labels on garments that say something else than this (`createLabelTextOf`). */
  readonly older: (rowId: string, templateId: string, text: string) => number
  /** Labels on garments that may say this, but for those of an order before the last. */
  readonly outForOrder: (rowId: string, templateId: string, text: string) => number
  /** Labels on garments of which older records do not tell what they say. */
  readonly unknown: (rowId: string, templateId: string) => number
  /** What the last job from the sheet was to print of the row, and nobody has sent since. */
  readonly missing: (rowId: string, templateId: string) => number
  readonly lastJob: (rowId: string, templateId: string) => LastJob | null
  /** Jobs from the sheet of which something is missing. */
  readonly unfinished: ReadonlySet<string>
  /** What this job was to print of the row, and nobody has sent since. */
  readonly leftOf: (job: PrintLog, rowId: string, templateId: string) => number
  /** Those of them that were to take the place of others. They come first. */
  readonly repeatedLeftOf: (job: PrintLog, rowId: string, templateId: string) => number
  /** In the order in which a reprint of the job replaces them. */
  readonly garments: (job: PrintLog, rowId: string, templateId: string) => readonly Garments[]
  /** Whether all that this record has put on garments says this. */
  readonly isCurrent: (
    record: PrintLog,
    rowId: string,
    templateId: string,
    text: string | null,
  ) => boolean
}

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

interface Account {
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

type AccountsOfRows = Map<string, Account>

/** Whoever prints an order with other templates, too, still wants what a stopped job has left. */
function isSameOrder(
  stopped: PrintLog,
  quantities: ReadonlyMap<string, number>,
  templateIds: readonly string[],
): boolean {
  const stoppedIds = loggedTemplateIds(stopped)
  if (templateIds.every((id) => stoppedIds.includes(id))) return true
  return (
    stopped.submittedPieces > 0 &&
    stopped.rowIds.every((rowId, index) => {
      const quantity = quantityAt(stopped, index)
      return quantity === 0 || quantities.get(rowId) === quantity
    })
  )
}

/** A quantity that others have used up ends no rest. */
function isClearedByOthers(account: Account): boolean {
  const { inSheet, missing } = account
  return missing > 0 && !inSheet.includes(account) && isQuantityOf(inSheet, 0)
}

/** Whether it is what these were to print of a row, or have left. Only what is done clears it. */
export function isQuantityOf(jobs: readonly LastJob[], quantity: number): boolean {
  if (jobs.some(({ told }) => told === quantity)) return true
  return quantity === 0
    ? jobs.every(({ missing }) => missing === 0)
    : jobs.some(({ planned, missing }) => planned === quantity || missing === quantity)
}

interface Entry {
  readonly log: PrintLog
  readonly recordIds: readonly string[]
}

/** One row with one template, in the order in which the labels left. */
interface LoggedLabels {
  readonly rowIndex: number
  readonly templateIndex: number
  readonly planned: number
  readonly sent: number
}

/** Of an older record whose office has changed the row since: no label will say it again. */
const CHANGED = 'changed'

/**
 * Goes through all records, oldest first: ask once for each change of them. `presentIds` are of
 * the templates that the project still has.
 */
export function labelBalance(
  logs: readonly PrintLog[],
  presentIds: readonly string[] = [],
): LabelBalance {
  const accounts = new Map<string, AccountsOfRows>()
  const find = (rowId: string, templateId: string) => accounts.get(templateId)?.get(rowId)
  const piecesSaying = (
    rowId: string,
    templateId: string,
    isMeant: (text: string | null) => boolean,
  ) => piecesOf((find(rowId, templateId)?.garments ?? []).filter(({ text }) => isMeant(text)))

  const byId = new Map(logs.map((log) => [log.id, log]))
  const entries = new Map<string | null, Entry>()

  for (const log of logs) {
    const templateIds = loggedTemplateIds(log)
    const ofTemplates = templateIds.map(accountsOf)
    const repeated = byId.get(log.reprintOf ?? '')
    const isReplaced = repeated && !loggedTemplateIds(repeated).includes(log.templateId)
    const formerOnes = isReplaced ? lostTemplateIds(repeated, presentIds).map(accountsOf) : []
    const textAt = loggedLabelTexts(log)
    const changed = readChangedLabels(log).rowIds
    const isOrderedAnew = rowsOrderedAnew(log)
    const entry = { log, recordIds: [log.id, ...(entries.get(log.reprintOf)?.recordIds ?? [])] }
    entries.set(log.id, entry)
    if (log.reprintOf === null) noteQuantities(log, templateIds)
    for (const labels of loggedLabels(log, templateIds)) {
      const { rowIndex, templateIndex } = labels
      const rowId = log.rowIds[rowIndex] ?? ''
      const account = accountIn(ofTemplates[templateIndex], rowId)
      const text = textAt(templateIndex, rowIndex) ?? (changed.has(rowId) ? CHANGED : null)
      if (isOrderedAnew(rowIndex)) closeOrder(account)
      if (log.reprintOf === null) {
        if (labels.planned > 0 || !isClearedByOthers(account))
          enterJob(account, entry, labels, text)
      } else
        enterReprint(
          replacedOne(formerOnes.map((ofTemplate) => accountIn(ofTemplate, rowId))) ?? account,
          account,
          entry,
          labels,
          text,
        )
    }
  }

  function noteQuantities(log: PrintLog, templateIds: readonly string[]): void {
    // Nobody has any other: each account speaks for itself.
    if (accounts.size === 1) return
    const quantities = new Map(log.rowIds.map((rowId, index) => [rowId, quantityAt(log, index)]))
    const sharing = new Map<string | null, boolean>()
    const isShared = (jobId: string | null) => {
      const job = byId.get(jobId ?? '')
      if (job && !sharing.has(jobId)) sharing.set(jobId, isSameOrder(job, quantities, templateIds))
      return sharing.get(jobId)
    }
    for (const [rowId, quantity] of quantities) {
      if (quantity === 0) continue
      const printed = templateIds.map((id) => accountIn(accountsOf(id), rowId))
      for (const account of printed) account.inSheet = printed
      for (const [id, ofTemplate] of accounts) {
        const other = templateIds.includes(id) ? undefined : ofTemplate.get(rowId)
        const isLeft = other && other.missing > 0 && isQuantityOf(other.inSheet, quantity)
        if (isLeft && isShared(other.jobId)) other.inSheet = printed
      }
    }
  }

  function accountsOf(templateId: string): AccountsOfRows {
    const known = accounts.get(templateId) ?? new Map<string, Account>()
    accounts.set(templateId, known)
    return known
  }

  return {
    templateIds: [...accounts.keys()],
    out: (rowId, templateId) => piecesSaying(rowId, templateId, () => true),
    older: (rowId, templateId, now) =>
      piecesSaying(rowId, templateId, (text) => text !== null && text !== now),
    outForOrder: (rowId, templateId, now) =>
      piecesOf(
        (find(rowId, templateId)?.garments ?? []).filter(
          ({ text, areOfOrderBefore }) => !areOfOrderBefore && (text === null || text === now),
        ),
      ),
    unknown: (rowId, templateId) => piecesSaying(rowId, templateId, (text) => text === null),
    missing: (rowId, templateId) => find(rowId, templateId)?.missing ?? 0,
    lastJob: (rowId, templateId) => find(rowId, templateId) ?? null,
    unfinished: new Set(
      [...accounts.values()].flatMap((ofTemplate) =>
        [...ofTemplate.values()].flatMap(({ jobId, missing }) => (missing > 0 && jobId) || []),
      ),
    ),
    leftOf({ id }, rowId, templateId) {
      const account = find(rowId, templateId)
      if (account?.jobId === id) return account.missing
      if (account?.reprint?.id !== id) return 0
      const { repeated, added } = account.reprint
      return repeated + Math.min(added, account.missing - account.repeated)
    },
    repeatedLeftOf({ id }, rowId, templateId) {
      const account = find(rowId, templateId)
      if (account?.jobId === id) return account.repeated
      return account?.reprint?.id === id ? account.reprint.repeated : 0
    },
    garments: ({ id }, rowId, templateId) => inTurn(find(rowId, templateId)?.garments ?? [], id),
    isCurrent: ({ id }, rowId, templateId, text) =>
      isCurrent(find(rowId, templateId)?.garments ?? [], entries.get(id)?.recordIds ?? [], text),
  }
}

export function loggedTemplateIds({ templates = [], templateId }: PrintLog): string[] {
  return templates.length > 0 ? templates.map(({ id }) => id) : [templateId]
}

/** Of a record: a reprint has another template in the place of one of these. */
export function lostTemplateIds(log: PrintLog, presentIds: readonly string[]): string[] {
  const lost = loggedTemplateIds(log).filter((id) => !presentIds.includes(id))
  return lost.length > 0 ? lost : [log.templateId]
}

function replacedOne(accounts: readonly Account[]): Account | undefined {
  return (
    accounts.find(({ missing }) => missing > 0) ??
    accounts.find(({ garments }) => garments.length > 0) ??
    accounts[0]
  )
}

export interface OlderLabels {
  readonly rowId: string
  readonly templateId: string
  readonly pieces: number
  /** What they are to say. Null when their template is gone. */
  readonly text: string | null
}

/**
 * Labels on garments that say something else than the sheet does now, in its order. Where nobody
 * can know, because their record is old or their template gone, `countsUnknown` decides.
 */
export function olderLabels(
  balance: LabelBalance,
  sheet: LabelledSheet,
  templates: readonly Pick<Template, 'id' | 'elements'>[],
  { countsUnknown } = { countsUnknown: false },
): OlderLabels[] {
  return balance.templateIds.flatMap((templateId) => {
    const elements = templates.find(({ id }) => id === templateId)?.elements
    const labelTextOf = elements && createLabelTextOf(elements, sheet)
    return sheet.rows.flatMap(({ id: rowId, cells }) => {
      const out = balance.out(rowId, templateId)
      if (out === 0) return []
      const text = labelTextOf?.(cells) ?? null
      const older = text === null ? 0 : balance.older(rowId, templateId, text)
      const unknown = text === null ? out : balance.unknown(rowId, templateId)
      const pieces = older + (countsUnknown ? unknown : 0)
      return pieces > 0 ? { rowId, templateId, pieces, text } : []
    })
  })
}

/** What came out of each row with each template. */
export function sentLabels(log: PrintLog): (rowId: string, templateId: string) => number {
  const templateIds = loggedTemplateIds(log)
  const sent = new Map<string, number>()
  for (const { rowIndex, templateIndex, sent: pieces } of loggedLabels(log, templateIds)) {
    sent.set([log.rowIds[rowIndex], templateIds[templateIndex]].join('\0'), pieces)
  }
  return (rowId, templateId) => sent.get([rowId, templateId].join('\0')) ?? 0
}

/** Of the labels that a job was to send of a row, those that repeat none. */
export function newPiecesOf(
  { newPieces }: PrintLog,
  { rowIndex, templateIndex }: Pick<LoggedLabels, 'rowIndex' | 'templateIndex'>,
): number | null {
  const ofTemplate: unknown = Array.isArray(newPieces) ? newPieces[templateIndex] : null
  const pieces: unknown = Array.isArray(ofTemplate) ? ofTemplate[rowIndex] : null
  return isIndex(pieces) ? pieces : null
}

function quantityToldAt({ quantitiesTold }: PrintLog, rowIndex: number): number | null {
  const quantity: unknown = Array.isArray(quantitiesTold) ? quantitiesTold[rowIndex] : null
  return isIndex(quantity) ? quantity : null
}

function accountIn(accounts: AccountsOfRows = new Map(), rowId: string): Account {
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

function rowsOrderedAnew({ rowsOrderedAnew: places }: PrintLog): (rowIndex: number) => boolean {
  const known = new Set<unknown>(Array.isArray(places) ? places : [])
  return (rowIndex) => known.has(rowIndex)
}

function closeOrder(account: Account): void {
  account.garments = account.garments.map((one) => ({ ...one, areOfOrderBefore: true }))
}

function enterJob(account: Account, entry: Entry, labels: LoggedLabels, text: string | null) {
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

/** Labels of the same order in whose place others come, with numbers of their own. */
function takeBack(account: Account, pieces: number, text: string | null): void {
  const isOfOrder = ({ orderId }: Garments) => orderId === account.orderId
  const isOlder = (one: Garments) => isOfOrder(one) && one.text !== text
  const older = takeOff(account, pieces, account.jobId, isOlder)
  takeOff(account, pieces - piecesOf(older), account.jobId, isOfOrder)
}

/**
 * Labels that were out come first, and new ones behind them. `former` is what the template of the
 * repeated record has, the same account but for a template that is gone.
 */
function enterReprint(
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
function isCurrent(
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
function inTurn(garments: readonly Garments[], jobId: string | null): Garments[] {
  const turnOf = ({ text, log }: Garments) => Number(text === null) * 2 + Number(log.id !== jobId)
  return garments.toSorted((one, other) => turnOf(one) - turnOf(other))
}

export function loggedLabels(log: PrintLog, templateIds: readonly string[]): LoggedLabels[] {
  const { rowIds, submissionOrder, submittedPieces, multiTemplateMode = 'row' } = log
  const take = handOut(submittedPieces)
  const labelsOf = (rowIndex: number, templateIndex: number, planned: number): LoggedLabels => {
    return { rowIndex, templateIndex, planned, sent: take(planned) }
  }
  const rows = [...rowIds.keys()]
  const templates = [...templateIds.keys()]
  if (!submissionOrder) {
    return inPrintOrder(rows, templates, multiTemplateMode, (row, template) =>
      labelsOf(row, template, quantityAt(log, row)),
    )
  }
  const places = new Map(rowIds.map((rowId, index) => [rowId, index]))
  const ordered = submissionOrder.map(({ rowId, templateId, pieceCount }) =>
    labelsOf(places.get(rowId) ?? -1, templateIds.indexOf(templateId), pieceCount),
  )
  // It does not list them.
  const empty = rows.filter((row) => quantityAt(log, row) === 0)
  return [...ordered, ...inPrintOrder(empty, templates, 'row', (row, t) => labelsOf(row, t, 0))]
}
