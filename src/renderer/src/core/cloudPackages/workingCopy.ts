/*
 * Parses the files of a package and builds a project from the parsed parts.
 * `parseTaskPackageFiles` yields the template and the dataset, `receivedSheet` makes a sheet of
 * the dataset that may be changed, and `assembleWorkingCopy` joins everything into one record.
 * That record is serialized and read back by `parseProject`, so a new project passes the same
 * reading as a stored one.
 */
import type { PublishedPrintConfig } from '@contract/index'
import { appConfig } from '@/config/appConfig'
import { inferBarcodeFormat } from '../document/barcodeFormat'
import type { CloudSource } from '../document/cloudSource'
import { parseProject } from '../document/parseProject'
import {
  CURRENT_VERSION,
  type LabelLayout,
  type Project,
  type SheetData,
} from '../document/records'
import { parseTemplateFile, type TemplateFile } from '../document/templateFile'
import { parseDatasetSnapshot, type DatasetSnapshot } from './datasetSnapshot'
import { refuse } from './packageChecks'

export interface PackageFiles {
  templateFile: TemplateFile
  datasetSnapshot: DatasetSnapshot
}

/** Throws a `TaskPackageValidationError`. Without a current label, a file must bring its own. */
export function parseTaskPackageFiles(
  templateFileText: string,
  datasetSnapshotText: string,
  currentLabel?: LabelLayout,
): PackageFiles {
  let templateFile: TemplateFile
  try {
    templateFile = parseTemplateFile(templateFileText, currentLabel).file
  } catch {
    // `refuse` returns `never`, so the compiler counts `templateFile` as assigned below.
    refuse('任务包模板文件无效')
  }
  return { templateFile, datasetSnapshot: parseDatasetSnapshot(datasetSnapshotText) }
}

/** Whoever receives a sheet starts with every row checked. */
export function receivedSheet({ sheet }: DatasetSnapshot): SheetData {
  // Columns, rows and cells are new objects, so a caller may overwrite a cell without touching the
  // snapshot.
  return {
    ...sheet,
    columns: sheet.columns.map((column) => ({ ...column, isBlank: column.isBlank ?? false })),
    rows: sheet.rows.map((row) => ({ ...row, checked: true, cells: [...row.cells] })),
  }
}

interface WorkingCopyParts {
  manifest: { name: string; issuedAt: string; printConfig: PublishedPrintConfig }
  /** The main one first. */
  templateFiles: readonly [TemplateFile, ...TemplateFile[]]
  sheet: SheetData
  appVersion: string
  cloud: CloudSource
}

/** Reads the parts as a file would be read, and throws what that reading throws. */
export function assembleWorkingCopy(parts: WorkingCopyParts): Project {
  const { manifest, templateFiles, sheet, appVersion, cloud } = parts
  const { name, issuedAt, printConfig } = manifest
  const [main] = templateFiles
  // The main template's label stands twice, as the project's own and in its entry under
  // `templates`. The barcode format and multiplier come after the spread and so win over published
  // values of the same name.
  const record = {
    version: CURRENT_VERSION,
    meta: { name, createdAt: issuedAt, updatedAt: issuedAt, appVersion },
    label: main.label,
    templates: templateFiles.map(({ template, label }) => ({ ...template, label })),
    activeTemplateId: main.template.id,
    sheet,
    printConfig: {
      ...printConfig,
      barcodeFormat: inferBarcodeFormat(main.template),
      multiplier: appConfig.multiplier,
    },
    printLogs: [],
    cloud,
  }
  return parseProject(JSON.stringify(record)).project
}
