/*
 * Chooses what to tell a user about the task that is open and about printing beyond its plan. For
 * the first, the open task is compared with its latest state, and updateText words an update by
 * the version numbers that differ. The second is separate and works on piece counts alone. Nothing
 * is stored: null stands for nothing to show.
 */
import type { TaskSummary } from '@contract/index'
import { scene } from '@/config/scene'

type TaskBanner =
  | { kind: 'revoked'; text: string; note: string }
  | { kind: 'update'; latestRevision: number; text: string; note: string }

export type RevisionVersions = Pick<TaskSummary, 'templateVersionNo' | 'datasetVersionNo'>
type LatestTask = RevisionVersions & Pick<TaskSummary, 'id' | 'status' | 'revision'>

const texts = scene.cloud.taskBanner

/** `openVersions` is null while those of the open revision have not been read. */
export function computeTaskBanner(
  open: { taskId: string; revision: number } | null,
  latest: LatestTask | null | undefined,
  openVersions: RevisionVersions | null,
): TaskBanner | null {
  // A missing `latest` ends here too, as its id is undefined and equals no task id.
  if (!open || latest?.id !== open.taskId) return null
  // Comes before the revisions are compared, since a task can be revoked without a newer revision.
  if (latest.status === 'revoked') {
    return { kind: 'revoked', text: texts.revoked, note: texts.revokedNote }
  }
  if (latest.revision <= open.revision) return null
  const text = updateText(latest, openVersions)
  return { kind: 'update', latestRevision: latest.revision, text, note: texts.keepNote }
}

/**
 * Null unless others have printed what `due` labels of this sheet would print again. `own` are those
 * that this copy knows of.
 */
export function surplusText(
  { plannedPieces, printedPieces }: Pick<TaskSummary, 'plannedPieces' | 'printedPieces'>,
  own: number,
  due: number,
): string | null {
  // A plan of null or 0 sets no limit to exceed.
  if (!plannedPieces || due === 0 || printedPieces <= own) return null
  // With 100 planned and 60 printed, 40 due labels still fit; 41 make 101 and give the text.
  if (printedPieces + due <= plannedPieces) return null
  return texts.surplus(plannedPieces, printedPieces, due)
}

function updateText(latest: LatestTask, open: RevisionVersions | null): string {
  const { datasetVersionNo, templateVersionNo } = latest
  // While `open` is null both flags are false, so the text falls back to the revision number and
  // claims no particular change.
  const isDatasetNew = open !== null && open.datasetVersionNo !== datasetVersionNo
  const isTemplateNew = open !== null && open.templateVersionNo !== templateVersionNo
  if (isDatasetNew && isTemplateNew) return texts.bothUpdated(datasetVersionNo, templateVersionNo)
  if (isDatasetNew) return texts.datasetUpdated(datasetVersionNo)
  if (isTemplateNew) return texts.templateUpdated(templateVersionNo)
  return texts.revisionUpdated(latest.revision)
}
