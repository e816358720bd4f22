import type { AccountFiles } from '../accounts/accountFiles'
import type { AccountRuntime } from '../accounts/accountRuntime'
import type { ClientContext } from './cloudClientDeps'

export interface Colleague {
  readonly teamId: string
  readonly userId: string
  readonly files: AccountFiles
}

/**
 * Who else of the account's print point has worked on this computer, signed in or not. An order is
 * the print point's, whoever prints it.
 */
export function colleaguesOf(
  { kept, filesOf }: ClientContext,
  { accountKey, teamId, session }: AccountRuntime,
): Colleague[] {
  const point = session.printPoint?.name
  return [...kept.index.accounts, ...kept.index.left]
    .filter((entry) => entry.teamId === teamId && entry.accountKey !== accountKey)
    .filter(({ printPointName }) => point !== undefined && printPointName === point)
    .map((entry) => ({ teamId, userId: entry.userId, files: filesOf(entry) }))
}
