import type { PrintLog, Template } from '../document/records'
import { quantityAt } from '../serial/logSerial'
import { isIndex } from '../serial/rowOrigin'
import { readChangedLabels } from './changedLabels'
import { createLabelTextOf, loggedLabelTexts, type LabelledSheet } from './labelTexts'
import { inPrintOrder } from './multiTemplatePlan'
import { reprintShare } from './reprintShare'
import { handOut } from './submittedPieces'

/** What is on garments and what is missing of each row and template, by all that was printed. */
export interface LabelBalance {
  /** All with which a row was printed. */
  readonly templateIds: readonly string[]
  /** Labels on garments. */
  readonly out: (rowId: string, templateId: string) => number
  /** Labels on garments that say something else than this (`createLabelTextOf`). */
  readonly older: (rowId: string, templateId: string, text: string) => number
  /** Labels on garments of which older records do not tell what they say. */
  readonly unknown: (rowId: string, templateId: string) => number
  /** What the last job from the sheet was to print of the row, and nobody has sent since. */
  readonly missing: (rowId: string, templateId: string) => number
  readonly lastJob: (rowId: string, templateId: string) => LastJob | null
  /** Jobs from the sheet of which something is missing. */
  readonly unfinished: ReadonlySet<string>
  /** What this job was to print of the row, and nobody has sent since. */
  readonly leftOf: (job: PrintLog, rowId: string, templateId: string) => number
}

/** The last job from the sheet that listed a row, and what became of that. */
interface LastJob {
  readonly jobId: string | null
  readonly planned: number
  readonly missing: number
}

interface GarmentText {
  /** Null where the record does not tell. */
  readonly text: string | null
  pieces: number
}

interface Account {
  readonly texts: GarmentText[]
  /** The last job from the sheet. Each takes the place of the one before. */
  jobId: string | null
  planned: number
  missing: number
  /** The last reprint of that job's labels, and what it had left of repeated and of new ones. */
  reprint: { readonly id: string; readonly repeated: number; readonly added: number } | null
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

/** Goes through all records, oldest first: ask once for each change of them. */
export function labelBalance(logs: readonly PrintLog[]): LabelBalance {
  /** By template, then by row. */
  const accounts = new Map<string, Map<string, Account>>()
  const find = (rowId: string, templateId: string) => accounts.get(templateId)?.get(rowId)
  const piecesOf = (rowId: string, templateId: string, isMeant: (text: string | null) => boolean) =>
    (find(rowId, templateId)?.texts ?? []).reduce(
      (sum, { text, pieces }) => sum + (isMeant(text) ? pieces : 0),
      0,
    )

  const byId = new Map(logs.map((log) => [log.id, log]))

  for (const log of logs) {
    const templateIds = loggedTemplateIds(log)
    const formerId = templateBefore(log, byId)
    const textAt = loggedLabelTexts(log)
    const changed = readChangedLabels(log).rowIds
    for (const labels of loggedLabels(log, templateIds)) {
      const { rowIndex, templateIndex } = labels
      const rowId = log.rowIds[rowIndex] ?? ''
      const account = accountOf(rowId, templateIds[templateIndex] ?? '')
      const text = textAt(templateIndex, rowIndex) ?? (changed.has(rowId) ? CHANGED : null)
      if (log.reprintOf === null) enterJob(account, log.id, labels, text)
      else enterReprint(formerId ? accountOf(rowId, formerId) : account, account, log, labels, text)
    }
  }

  function accountOf(rowId: string, templateId: string): Account {
    const known = find(rowId, templateId)
    if (known) return known
    const account = { texts: [], jobId: null, planned: 0, missing: 0, reprint: null }
    const ofTemplate = accounts.get(templateId)
    if (ofTemplate) ofTemplate.set(rowId, account)
    else accounts.set(templateId, new Map([[rowId, account]]))
    return account
  }

  return {
    templateIds: [...accounts.keys()],
    out: (rowId, templateId) => piecesOf(rowId, templateId, () => true),
    older: (rowId, templateId, now) =>
      piecesOf(rowId, templateId, (text) => text !== null && text !== now),
    unknown: (rowId, templateId) => piecesOf(rowId, templateId, (text) => text === null),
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
      return account.reprint.repeated + Math.min(account.reprint.added, account.missing)
    },
  }
}

export function loggedTemplateIds({ templates = [], templateId }: PrintLog): string[] {
  return templates.length > 0 ? templates.map(({ id }) => id) : [templateId]
}

/** A reprint has another template where the one of its record is gone. */
function templateBefore(log: PrintLog, byId: ReadonlyMap<string, PrintLog>): string | null {
  const repeated = byId.get(log.reprintOf ?? '')
  if (!repeated || loggedTemplateIds(repeated).includes(log.templateId)) return null
  return repeated.templateId
}

export interface OlderLabels {
  readonly rowId: string
  readonly templateId: string
  readonly pieces: number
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
      const older = labelTextOf ? balance.older(rowId, templateId, labelTextOf(cells)) : 0
      const unknown = labelTextOf ? balance.unknown(rowId, templateId) : out
      const pieces = older + (countsUnknown ? unknown : 0)
      return pieces > 0 ? { rowId, templateId, pieces } : []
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

/** Of the labels that a reprint was to send of a row, those that had not been out before. */
export function newPiecesOf(
  { newPieces }: PrintLog,
  { rowIndex, templateIndex }: Pick<LoggedLabels, 'rowIndex' | 'templateIndex'>,
): number | null {
  const ofTemplate: unknown = Array.isArray(newPieces) ? newPieces[templateIndex] : null
  const pieces: unknown = Array.isArray(ofTemplate) ? ofTemplate[rowIndex] : null
  return isIndex(pieces) ? pieces : null
}

function enterJob(account: Account, jobId: string, labels: LoggedLabels, text: string | null) {
  const { planned, sent } = labels
  add(account, text, sent)
  account.jobId = jobId
  account.planned = planned
  account.missing = planned - sent
  account.reprint = null
}

/**
 * Labels that were out come first, and new ones behind them. `former` is what the template of the
 * repeated record has, the same account but for a template that is gone.
 */
function enterReprint(
  former: Account,
  account: Account,
  log: PrintLog,
  labels: LoggedLabels,
  text: string | null,
): void {
  const { planned, sent } = labels
  const fresh = newPiecesOf(log, labels) ?? assumedNew(planned, former)
  const repeated = Math.min(sent, planned - fresh)
  const added = sent - repeated
  replace(former, account, text, repeated)
  add(account, text, added)
  former.missing = Math.max(0, former.missing - added)
  former.reprint = { id: log.id, repeated: planned - fresh - repeated, added: fresh - added }
}

function assumedNew(wanted: number, { planned, missing }: Account): number {
  return reprintShare(wanted, planned, [missing]).newPieces[0] ?? 0
}

function add({ texts }: Account, text: string | null, pieces: number): void {
  if (pieces === 0) return
  const same = texts.find((entry) => entry.text === text)
  if (same) same.pieces += pieces
  else texts.push({ text, pieces })
}

/** A repeated label hangs where an older text was, if there is one, else where a damaged one was. */
function replace(former: Account, account: Account, text: string | null, pieces: number): void {
  if (pieces === 0) return
  const isOther = (entry: GarmentText) => former !== account || entry.text !== text
  const out = former.texts.reduce((sum, entry) => sum + entry.pieces, 0)
  let replaced = 0
  // Last those that may say the same.
  for (const other of former.texts.filter(isOther).toSorted(knownFirst)) {
    const taken = Math.min(other.pieces, pieces - replaced)
    other.pieces -= taken
    replaced += taken
  }
  // No record may list any more what they replace.
  const unlisted = Math.max(0, pieces - out)
  add(account, text, replaced + unlisted)
}

function knownFirst(one: GarmentText, other: GarmentText): number {
  return Number(one.text === null) - Number(other.text === null)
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
