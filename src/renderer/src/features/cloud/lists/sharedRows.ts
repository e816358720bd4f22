import type { SharedTemplateItem } from '@bridge/cloud/contentRecords'
import { scene } from '@/config/scene'

export function sharedHasUpdate({ revision, lastOpenedRevision }: SharedTemplateItem): boolean {
  return lastOpenedRevision !== null && revision > lastOpenedRevision
}

export function sharedRowHint(item: SharedTemplateItem, isOffline: boolean): string {
  const texts = scene.cloud.distributions.shared
  if (isOffline && !item.latestCached) return texts.notCachedHint
  return item.status === 'disabled' ? texts.disabledHint : texts.openHint
}
