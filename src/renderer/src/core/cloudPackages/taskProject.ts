/*
 * Turns the two texts of a task package and its manifest into a project that can be worked on.
 * Parsing runs first, outside the `try`, so its more specific refusals reach the caller unchanged.
 * The assembly after it is wrapped, and whatever fails there becomes one general refusal. The
 * sheet goes through `receivedSheet` before its quantities may be blanked.
 */
import type { TaskPackageManifest } from '@contract/index'
import type { Project, SheetData } from '../document/records'
import type { DatasetSnapshot } from './datasetSnapshot'
import { refuse } from './packageChecks'
import { assembleWorkingCopy, parseTaskPackageFiles, receivedSheet } from './workingCopy'

type TaskManifest = Omit<TaskPackageManifest, 'template' | 'dataset' | 'assets'> &
  Record<'template' | 'dataset', { versionId: string }>

/** The working copy of one revision of a task. Throws a `TaskPackageValidationError`. */
export function buildTaskProject(
  manifest: TaskManifest,
  templateFileText: string,
  datasetSnapshotText: string,
  userId: string,
): Project {
  const { templateFile, datasetSnapshot } = parseTaskPackageFiles(
    templateFileText,
    datasetSnapshotText,
  )
  try {
    return assembleWorkingCopy({
      manifest,
      templateFiles: [templateFile],
      sheet: taskSheet(datasetSnapshot, manifest),
      appVersion: datasetSnapshot.meta.appVersion,
      cloud: {
        kind: 'task',
        teamId: manifest.teamId,
        userId,
        taskId: manifest.taskId,
        revision: manifest.revision,
        templateVersionId: manifest.template.versionId,
        datasetVersionId: manifest.dataset.versionId,
      },
    })
  } catch {
    return refuse('任务包无法生成有效工作副本')
  }
}

/** Where the office left the quantities blank, the print operator fills them in. */
function taskSheet(
  snapshot: DatasetSnapshot,
  { qtyMode, printConfig }: Pick<TaskManifest, 'qtyMode' | 'printConfig'>,
): SheetData {
  const sheet = receivedSheet(snapshot)
  // Without a matching column this is -1, and the check below then leaves the sheet as received.
  const qtyColumn = sheet.columns.findIndex(({ key }) => key === printConfig.qtyColumnKey)
  if (qtyMode === 'blank' && qtyColumn >= 0) {
    // Writing in place leaves the snapshot's quantities alone, because `receivedSheet` gave each
    // row a new `cells` array.
    for (const row of sheet.rows) row.cells[qtyColumn] = ''
  }
  return sheet
}
