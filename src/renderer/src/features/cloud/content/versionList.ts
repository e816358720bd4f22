import { shallowReactive } from 'vue'
import type { CloudResult } from '@bridge/cloud/cloudResult'
import { askCloud } from '@/stores/cloud/cloudCalls'

/** One item of the library, and one of its versions. The empty id stands for none. */
export interface VersionList<Version> {
  itemId: string
  /** Newest first. */
  versions: readonly Version[]
  versionId: string
  readonly version: Version | undefined
  /** Loads the item's versions and selects the newest. */
  select: (itemId: string) => Promise<void>
}

export function versionList<Version extends { id: string; versionNo: number }>(
  read: (itemId: string) => Promise<CloudResult<Version[]>>,
  onFailure: () => void,
): VersionList<Version> {
  const list: VersionList<Version> = shallowReactive({
    itemId: '',
    versions: [],
    versionId: '',
    get version() {
      return list.versions.find(({ id }) => id === list.versionId)
    },
    select,
  })

  async function select(itemId: string): Promise<void> {
    Object.assign(list, { itemId, versions: [], versionId: '' })
    if (itemId === '') return
    const result = await askCloud('读取云端版本列表失败', () => read(itemId))
    if (list.itemId !== itemId) return
    if (!result.ok) return onFailure()
    list.versions = result.value.toSorted((a, b) => b.versionNo - a.versionNo)
    list.versionId = list.versions[0]?.id ?? ''
  }

  return list
}
