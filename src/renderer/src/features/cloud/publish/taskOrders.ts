/*
 * Builds an order for a task: the task record, and a `send` that holds the rest of the content.
 * Building one sends nothing, so the task can be looked at or replaced first. The request goes out
 * when `send` is called, with the task that it is given.
 */
import type { CloudResult } from '@bridge/cloud/cloudResult'
import type { PublishedTask, TaskPublishRequest } from '@bridge/cloud/publishRecords'
import { packTaskProject } from '@/core/cloudPackages/packProject'
import type { Project } from '@/core/document/records'
import type { useProjectStore } from '@/stores/project/projectStore'
import type { useSheetStore } from '@/stores/sheet/sheetStore'
import { datasetNameOf, printConfigForDataset, publisherLinkOf } from '../content/contentSource'
import type { VersionChoice } from '../content/versionChoice'

export type Addressing = Pick<TaskPublishRequest, 'name' | 'qtyMode' | 'assignments' | 'note'>

/** Holds its content: whatever is opened or typed before it is sent changes nothing. */
export interface TaskOrder {
  /**
   * What the order proposes. `send` does not look at it, so the caller hands over this one or a
   * changed copy.
   */
  readonly task: TaskPublishRequest
  readonly send: (task: TaskPublishRequest) => Promise<CloudResult<PublishedTask>>
}

export function projectOrder(
  project: ReturnType<typeof useProjectStore>,
  sheet: ReturnType<typeof useSheetStore>,
  choices: { readonly templateId: string; readonly appVersion: string },
  addressing: Addressing,
): TaskOrder {
  // Packed now and not in `send`: project and sheet are live stores, which may hold something else
  // by then.
  const snapshot = withRowsToPrint(project.snapshot())
  const { templateFileText, datasetSnapshotText } = packTaskProject(snapshot, {
    ...choices,
    name: datasetNameOf(project, addressing.name),
  })
  // Taken together with the texts, so that the link and the content belong to the same project.
  const link = publisherLinkOf(project.cloudSource)
  return {
    task: {
      ...addressing,
      printConfig: { ...snapshot.printConfig },
      plannedPieces: addressing.qtyMode === 'dataset' ? sheet.totalPieces : null,
      ...(link?.taskId && { existingTaskId: link.taskId }),
    },
    // Only the task can differ between two calls; the texts and the link stay those of the
    // building.
    send: (task) => api.cloud.publish({ templateFileText, datasetSnapshotText, task, link }),
  }
}

export function versionsOrder(choice: VersionChoice, addressing: Addressing): TaskOrder {
  // The ids are copied out here, so a later change to the choice does not reach `send`.
  const { templateVersionId, datasetVersionId } = choice
  return {
    task: { ...addressing, printConfig: printConfigForDataset(choice), plannedPieces: null },
    send: (task) =>
      api.cloud.publishTaskFromVersions({ templateVersionId, datasetVersionId, task }),
  }
}

/** A print point starts with every row ticked: it gets only those that the office has ticked. */
function withRowsToPrint(project: Project): Project {
  const { sheet, printConfig } = project
  // Only ticks select rows to drop. A range of rows counts places in the table, and a shorter
  // table would move them.
  if (printConfig.rangeMode !== 'checked') return project
  // Builds new objects around the shorter list and leaves the project it was given as it was.
  return { ...project, sheet: { ...sheet, rows: sheet.rows.filter(({ checked }) => checked) } }
}
