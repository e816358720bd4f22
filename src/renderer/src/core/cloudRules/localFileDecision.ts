/*
 * Decides how a project file from the user's disk relates to the shared templates of the signed-in
 * account. The link stored in the file is tested against the account and then against the received
 * list, and the first obstacle becomes the reason. A file without a link can only lead to a
 * question or to nothing. The helpers below recognise project files and reduce a path to a bare
 * name.
 */
import { brand } from '@brands/registry'
import type { DistributionStatus } from '@contract/index'
import type { SharedLink } from '../document/records'
import { fileNameOf } from '../filePath'

export type LocalFileDecision =
  | { kind: 'none' | 'ask' | 'keep' }
  | { kind: 'shared'; distributionId: string }
  | { kind: 'unavailable'; reason: UnavailableReason }

type UnavailableReason =
  'loginRequired' | 'otherTeam' | 'otherAccount' | 'notAvailable' | 'removed' | 'disabled'

export interface LocalFileSituation {
  readonly link: SharedLink | null
  /** The shared templates that the account receives. */
  readonly items: readonly { id: string; status: DistributionStatus }[]
  readonly account: { teamId: string; accountKey: string } | null
  readonly printerMode: boolean
  readonly canReadList: boolean
}

/** What becomes of a project file that was opened from the user's own disk. */
export function decideLocalFile(situation: LocalFileSituation): LocalFileDecision {
  const { link, items, account, printerMode, canReadList } = situation
  if (!link) {
    // In printer mode an account is enough for the question, even with an empty list; otherwise an
    // active shared template must exist.
    const couldBeShared = printerMode || items.some(({ status }) => status === 'active')
    return { kind: account && couldBeShared ? 'ask' : 'none' }
  }
  if ('keepLocal' in link) return { kind: 'keep' }
  if (!account) return unavailable('loginRequired')
  if (account.teamId !== link.teamId) return unavailable('otherTeam')
  // A link without an account key is accepted for any account of the same team.
  if (link.accountKey && link.accountKey !== account.accountKey) return unavailable('otherAccount')
  // This has to precede the lookup, or a list that cannot be read would make the template look
  // removed.
  if (!canReadList) return unavailable('notAvailable')
  const item = items.find(({ id }) => id === link.distributionId)
  if (!item) return unavailable('removed')
  if (item.status === 'disabled') return unavailable('disabled')
  return { kind: 'shared', distributionId: item.id }
}

const PROJECT_ENDING = `.${brand.fileTypes.project.extension}`

export function isProjectFile(path: string): boolean {
  return path.toLowerCase().endsWith(PROJECT_ENDING)
}

/** The file's name without what a file manager adds to a copy. */
export function fileStem(path: string): string {
  // '订单 - 副本 (2).BVKP' loses its ending, then ' (2)', then ' - 副本', and leaves '订单'.
  const name = fileNameOf(path)
  return (isProjectFile(name) ? name.slice(0, -PROJECT_ENDING.length) : name)
    .replace(/\s*[(（]\d+[)）]$/, '')
    .replace(/\s*-\s*副本(\s*[(（]\d+[)）])?$/, '')
    .trim()
}

function unavailable(reason: UnavailableReason): LocalFileDecision {
  return { kind: 'unavailable', reason }
}
