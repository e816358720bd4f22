import { readFile } from 'node:fs/promises'
import { parseJson } from '@/core/document/jsonRecord'
import type { PrinterFacts } from '../cloudPaths'
import { currentContentAuthority, policyFor } from '../printerPolicy'
import { markerOfProject } from './contentMarker'
import { savedForms, workingCopyTarget } from './printerPlaces'
import { projectFingerprint } from './projectFingerprint'
import { forbid } from './refusals'

/**
 * Wherever an account writes a shared template, its design is the one that the office published,
 * and so are its data, but for the quantities and for cells that the account may edit.
 */
export async function assertWorkingCopyContent(
  facts: PrinterFacts,
  path: string,
  project: unknown,
  action: string,
): Promise<void> {
  if (facts.identity !== 'account') return
  const target = workingCopyTarget(facts.userCacheRoot, path)
  const marker = markerOfProject(project)
  if (marker?.kind !== 'shared') {
    if (target?.kind === 'shared') forbid(action)
    return
  }
  const revision = marker.revision ?? target?.revision
  if (
    target?.kind === 'shared' &&
    (marker.distributionId !== target.id || revision !== target.revision)
  )
    forbid(action)

  const authority = currentContentAuthority()
  if (!authority) return
  const reference = revision && (await authority.sharedReference(marker.distributionId, revision))
  if (!reference) forbid(action)
  const fingerprint = projectFingerprint(project, reference.qtyColumnKey)
  if (fingerprint?.templates !== reference.templates) forbid(action)
  if (fingerprint.sheet === reference.sheet) return
  if (policyFor(facts, await authority.contentState(marker)).canEditCells) return
  // Cells that were edited while that was allowed, or by a colleague who may, hold up no quantity.
  const standing = await Promise.all(
    (await savedForms(path)).map((file) => sheetOf(file, reference.qtyColumnKey)),
  )
  if (!standing.includes(fingerprint.sheet)) forbid(action)
}

async function sheetOf(path: string, qtyColumnKey: string | null): Promise<string | null> {
  const text = await readFile(path, 'utf8').catch(() => '')
  return projectFingerprint(parseJson(text), qtyColumnKey)?.sheet ?? null
}
