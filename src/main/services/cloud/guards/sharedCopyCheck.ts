import type { PrinterFacts } from '../cloudPaths'
import { currentContentAuthority, policyFor } from '../printerPolicy'
import { markerOfProject } from './contentMarker'
import { workingCopyTarget } from './printerPlaces'
import { projectFingerprint } from './projectFingerprint'

/**
 * Wherever an account writes a shared template, its design is the one that the office published,
 * and so are its data, but for the quantities and for cells that the account may edit.
 */
export async function keepsSharedContent(
  facts: PrinterFacts,
  path: string,
  project: unknown,
): Promise<boolean> {
  if (facts.identity !== 'account') return true
  const target = workingCopyTarget(facts.userCacheRoot, path)
  const marker = markerOfProject(project)
  if (marker?.kind !== 'shared') return target?.kind !== 'shared'
  const revision = marker.revision ?? target?.revision
  if (
    target?.kind === 'shared' &&
    (marker.distributionId !== target.id || revision !== target.revision)
  )
    return false

  const authority = currentContentAuthority()
  if (!authority) return true
  const reference = revision && (await authority.sharedReference(marker.distributionId, revision))
  if (!reference) return false
  const fingerprint = projectFingerprint(project, reference.qtyColumnKey)
  if (fingerprint?.templates !== reference.templates) return false
  if (fingerprint.sheet === reference.sheet) return true
  return policyFor(facts, await authority.contentState(marker)).canEditCells === true
}
