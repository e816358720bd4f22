import {
  parseImportFile,
  previewImportSheets,
  type ImportFile,
  type ImportSheetPreview,
} from '../importFile'
import type { ImportParseOptions, ParsedImport, ReportFraction } from '../parsedImport'
import { buildSheetWorkbookBase64, type WorkbookInput } from '../sheetWorkbook'

/** What is done with whole files: seconds of work for a large one. */
interface SheetFileJobs {
  readonly preview: (file: ImportFile) => Promise<ImportSheetPreview[]>
  readonly parse: (
    input: ImportFile & { readonly options: ImportParseOptions },
    report: ReportFraction,
  ) => Promise<ParsedImport>
  readonly write: (workbook: WorkbookInput) => string
}

export type JobName = keyof SheetFileJobs
export type JobInput<Name extends JobName> = Parameters<SheetFileJobs[Name]>[0]
export type JobOutput<Name extends JobName> = Awaited<ReturnType<SheetFileJobs[Name]>>

type JobTable = {
  readonly [Name in JobName]: (
    input: JobInput<Name>,
    report: ReportFraction,
  ) => JobOutput<Name> | Promise<JobOutput<Name>>
}

const jobs: JobTable = {
  preview: previewImportSheets,
  parse: (input, report) => parseImportFile(input, input.options, report),
  write: buildSheetWorkbookBase64,
}

export async function runSheetFileJob<Name extends JobName>(
  name: Name,
  input: JobInput<Name>,
  report: ReportFraction,
): Promise<JobOutput<Name>> {
  return jobs[name](input, report)
}
