import type { SharedTemplateItem } from '@bridge/cloud/contentRecords'
import { brand } from '@brands/registry'
import { scene } from '@/config/scene'

/** In the second brand a shared template lives as a file on the desktop. */
export const RECEIVES_ONTO_DESKTOP = brand.id === 'norlune'

/** A disabled one is only looked at. */
export function isReceivedOntoDesktop({ status }: SharedTemplateItem): boolean {
  return RECEIVES_ONTO_DESKTOP && status === 'active'
}

export function sharedHasUpdate({ revision, lastOpenedRevision }: SharedTemplateItem): boolean {
  return lastOpenedRevision !== null && revision > lastOpenedRevision
}

export function sharedRowHint(item: SharedTemplateItem, isOffline: boolean): string {
  const texts = scene.cloud.distributions.shared
  if (isOffline && !item.latestCached) return texts.notCachedHint
  return item.status === 'disabled' ? texts.disabledHint : texts.openHint
}
