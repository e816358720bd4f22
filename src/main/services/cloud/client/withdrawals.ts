import type { PrinterPolicy } from '@bridge/cloud/cloudState'
import type { AccountRuntime } from '../accounts/accountRuntime'
import { policyFor } from '../printerPolicy'
import type { IncomingChanges } from '../sync/syncOptions'
import { contentStateOf } from './activeContent'
import type { ClientContext } from './cloudClientDeps'
import { factsFor } from './cloudState'

const RIGHTS = ['canEditQty', 'canEditCells', 'canExport', 'canPrint'] as const

/**
 * What the office takes away is still allowed until the pages have settled. A job that it concerns
 * ends with its next batch, and reads why.
 */
export function createWithdrawals(context: ClientContext) {
  const { kept, content, settleWork } = context

  return async function beforeChanges(
    runtime: AccountRuntime,
    { session, ...lists }: IncomingChanges,
  ): Promise<void> {
    if (!kept.isCurrent(runtime.accountKey)) return
    const facts = await factsFor(context)
    const open = content.of(runtime)
    const next = policyFor({
      ...facts,
      roleFacts: { role: session.user.role, printPoint: session.printPoint },
      permissions: session.permissions,
      content: open && contentStateOf(lists, open),
    })
    if (isStricter(next, policyFor(facts))) await settleWork({ endsJobs: false })
  }
}

function isStricter(next: PrinterPolicy, known: PrinterPolicy): boolean {
  return (
    (next.isPrinterMode && !known.isPrinterMode) ||
    RIGHTS.some((right) => known[right] === true && next[right] === false)
  )
}
