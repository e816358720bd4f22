import type { PrintLog } from '../document/records'
import { quantityAt } from '../serial/logSerial'
import { readChangedLabels } from './changedLabels'
import { loggedLabelTexts } from './labelTexts'
import { loggedLabels, loggedTemplateIds, lostTemplateIds, rowsOrderedAnew } from './loggedLabels'
import { piecesOf } from './reprintShare'
import {
  accountIn,
  closeOrder,
  enterJob,
  enterReprint,
  inTurn,
  isClearedByOthers,
  isCurrent,
  isQuantityOf,
  type Account,
  type AccountsOfRows,
  type Entry,
  type Garments,
  type LastJob,
} from './rowAccount'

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

function replacedOne(accounts: readonly Account[]): Account | undefined {
  return (
    accounts.find(({ missing }) => missing > 0) ??
    accounts.find(({ garments }) => garments.length > 0) ??
    accounts[0]
  )
}
