/*
 * Publishes a task in one of two ways: from the open project, packed into two file texts, or from
 * stored versions, named by their ids. Both build the task from the same addressing, add the print
 * settings and send at once. Nothing is kept between calls.
 */
import type { CloudResult } from '@bridge/cloud/cloudResult'
import type { PublishedTask, TaskPublishRequest } from '@bridge/cloud/publishRecords'
import { packTaskProject } from '@/core/cloudPackages/packProject'
import type { Project } from '@/core/document/records'
import type { useProjectStore } from '@/stores/project/projectStore'
import type { useSheetStore } from '@/stores/sheet/sheetStore'
import { datasetNameOf, printConfigForDataset, publisherLinkOf } from '../content/contentSource'
import type { VersionChoice } from '../content/versionChoice'

/**
 * The part of the task that both ways pass on as it is; print settings and planned pieces are
 * worked out here.
 */
export type Addressing = Pick<TaskPublishRequest, 'name' | 'qtyMode' | 'assignments' | 'note'>
type Answer = Promise<CloudResult<PublishedTask>>

export function publishProject(
  project: ReturnType<typeof useProjectStore>,
  sheet: ReturnType<typeof useSheetStore>,
  choices: { readonly templateId: string; readonly appVersion: string },
  addressing: Addressing,
): Answer {
  // Both the packed texts and the print settings come from this one snapshot, so they agree with
  // each other.
  const snapshot = withRowsToPrint(project.snapshot())
  const { templateFileText, datasetSnapshotText } = packTaskProject(snapshot, {
    ...choices,
    name: datasetNameOf(project, addressing.name),
  })
  const link = publisherLinkOf(project.cloudSource)
  // Pieces are planned only where the quantities come from the table; another mode sends null.
  // Without a linked task the key `existingTaskId` is absent, not undefined.
  return api.cloud.publish({
    templateFileText,
    datasetSnapshotText,
    task: {
      ...addressing,
      printConfig: { ...snapshot.printConfig },
      plannedPieces: addressing.qtyMode === 'dataset' ? sheet.totalPieces : null,
      ...(link?.taskId && { existingTaskId: link.taskId }),
    },
    link,
  })
}

export function publishVersions(choice: VersionChoice, addressing: Addressing): Answer {
  const { templateVersionId, datasetVersionId } = choice
  // No rows are at hand here to add up, so the planned pieces are null in every quantity mode.
  const task = { ...addressing, printConfig: printConfigForDataset(choice), plannedPieces: null }
  return api.cloud.publishTaskFromVersions({ templateVersionId, datasetVersionId, task })
}

/** A print point starts with every row ticked: it gets only those that the office has ticked. */
function withRowsToPrint(project: Project): Project {
  const { sheet, printConfig } = project
  // Other modes keep the whole table: a range of rows goes by their places, which would shift if
  // rows were dropped.
  if (printConfig.rangeMode !== 'checked') return project
  return { ...project, sheet: { ...sheet, rows: sheet.rows.filter(({ checked }) => checked) } }
}
