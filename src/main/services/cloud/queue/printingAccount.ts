import type { CloudResult } from '@bridge/cloud/cloudResult'
import type { PrintRecordInput } from '@contract/index'

/** The account whose copy of a task or shared template was printed. */
export interface PrintingAccount {
  teamId: string
  userId: string
}

/** Succeeds once the record is on the disk, whether or not the account is still signed in. */
export type EnqueueRecordOf = (
  account: PrintingAccount,
  record: PrintRecordInput,
) => Promise<CloudResult>
