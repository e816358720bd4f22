import type { PrinterPolicy } from '@bridge/cloud/cloudState'
import { scene } from '@/config/scene'
import {
  cloudSharedTemplatePrintBlocked,
  type SharedTemplatePrintBlock,
} from '@/utils/errorMessages'

type SharedBanner =
  | { kind: SharedTemplatePrintBlock; text: string; note: string }
  | { kind: 'update'; latestRevision: number; text: string; note: string }

interface OpenedShared {
  status: 'active' | 'disabled' | 'removed'
  openedRevision: number
  latestRevision: number
}

/** Why the open shared template may not be printed; null when it may. */
export function sharedPrintBlock(
  opened: OpenedShared | null,
  { content, canPrint, block }: PrinterPolicy,
): SharedTemplatePrintBlock | null {
  if (opened && opened.status !== 'active') return opened.status
  if (content?.kind !== 'shared' || canPrint !== false) return null
  return block === 'removed' || block === 'disabled' ? block : 'permission'
}

/** A block outranks an update. */
export function computeSharedBanner(
  opened: OpenedShared | null,
  block: SharedTemplatePrintBlock | null,
): SharedBanner | null {
  if (block) return { kind: block, text: cloudSharedTemplatePrintBlocked(block), note: '' }
  if (!opened || opened.latestRevision <= opened.openedRevision) return null
  const { latestRevision } = opened
  const { updated, updatedNote } = scene.cloud.distributions.banner
  return { kind: 'update', latestRevision, text: updated(latestRevision), note: updatedNote }
}
