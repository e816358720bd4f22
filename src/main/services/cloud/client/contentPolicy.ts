import type { PrinterPolicy } from '@bridge/cloud/cloudState'
import type { AccountRuntime } from '../accounts/accountRuntime'
import { policyFor } from '../printerPolicy'
import { contentStateOf, type ContentRef } from './activeContent'
import type { ClientContext } from './cloudClientDeps'
import { factsFor } from './cloudState'

/** What the current account may do with a task or a shared template, be it open or not. */
export async function contentPolicy(
  context: ClientContext,
  { files }: AccountRuntime,
  content: ContentRef,
): Promise<PrinterPolicy> {
  return policyFor(await factsFor(context), contentStateOf(await files.store.snapshot(), content))
}
