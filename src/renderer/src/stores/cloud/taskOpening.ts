import type { RevisionVersions } from '@/core/cloudRules/taskBanner'
import { cloudErrorText, cloudGenericError } from '@/utils/errorMessages'
import { useProjectStore } from '../project/projectStore'
import { askCloud, withFallback, CANCELLED, type CloudActionOutcome } from './cloudCalls'

/** Opens the latest revision where none is named. */
export function openTask(taskId: string, revision?: number): Promise<CloudActionOutcome> {
  return withFallback<CloudActionOutcome>(
    '打开专业版任务失败',
    async () => {
      const result = await useProjectStore().openCloudTask(taskId, revision)
      if (result.ok) return { ok: true }
      if (result.code === 'CANCELLED') return CANCELLED
      return { ok: false, message: cloudErrorText(result.code, 'task') }
    },
    { ok: false, message: cloudGenericError },
  )
}

export async function readOpenRevisionVersions(
  taskId: string,
  revision: number,
): Promise<RevisionVersions | null> {
  const result = await askCloud('读取当前任务修订的版本号失败', () =>
    api.cloud.openTask(taskId, revision),
  )
  if (!result.ok) return null
  const { template, dataset } = result.value.manifest
  return { templateVersionNo: template.versionNo, datasetVersionNo: dataset.versionNo }
}
