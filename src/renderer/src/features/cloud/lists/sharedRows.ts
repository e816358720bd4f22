import type { SharedTemplateItem } from '@bridge/cloud/contentRecords'
import { brand } from '@brands/registry'
import { scene } from '@/config/scene'

/** A disabled one is only looked at. */
export function isReceivedOntoDesktop({ status }: SharedTemplateItem): boolean {
  return brand.features.sharedOntoDesktop && status === 'active'
}

export function sharedHasUpdate({ revision, lastOpenedRevision }: SharedTemplateItem): boolean {
  return lastOpenedRevision !== null && revision > lastOpenedRevision
}

export function sharedRowHint(item: SharedTemplateItem, isOffline: boolean): string {
  const texts = scene.cloud.distributions.shared
  if (isOffline && !item.latestCached) return texts.notCachedHint
  return item.status === 'disabled' ? texts.disabledHint : texts.openHint
}
