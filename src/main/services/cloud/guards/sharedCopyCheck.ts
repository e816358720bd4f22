import { readFile } from 'node:fs/promises'
import { parseJson } from '@/core/document/jsonRecord'
import type { PrinterFacts } from './verdicts'
import { policyFor, type GuardedCloud } from '../printerPolicy'
import { markerOfProject } from './contentMarker'
import { savedForms, workingCopyTarget } from './printerPlaces'
import { projectFingerprint } from './projectFingerprint'

/**
 * Wherever an account writes a shared template, its design is the one that the office published,
 * and so are its data, but for the quantities and for cells that the account may edit.
 */
export async function isWorkingCopyAsSent(
  cloud: () => Promise<GuardedCloud>,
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
  const { liveClient } = await cloud()
  if (!liveClient) return true
  const reference = revision && (await liveClient.sharedReference(marker.distributionId, revision))
  if (!reference) return false
  const fingerprint = projectFingerprint(project, reference.qtyColumnKey)
  if (fingerprint?.templates !== reference.templates) return false
  if (fingerprint.sheet === reference.sheet) return true
  if (policyFor(facts, await liveClient.contentState(marker)).canEditCells) return true
  // Cells that were edited while that was allowed, or by a colleague who may, hold up no quantity.
  const standing = await Promise.all(
    (await savedForms(path)).map((file) => sheetOf(file, reference.qtyColumnKey)),
  )
  return standing.includes(fingerprint.sheet)
}

async function sheetOf(path: string, qtyColumnKey: string | null): Promise<string | null> {
  const text = await readFile(path, 'utf8').catch(() => '')
  return projectFingerprint(parseJson(text), qtyColumnKey)?.sheet ?? null
}
