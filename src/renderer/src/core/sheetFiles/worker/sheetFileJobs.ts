import { parseImportFile, previewImportSheets, type ImportFile } from '../importFile'
import type { ImportParseOptions, ReportFraction } from '../parsedImport'
import { buildSheetWorkbookBase64, type WorkbookInput } from '../sheetWorkbook'

type ParseInput = ImportFile & { readonly options: ImportParseOptions }

/** What is done with whole files: seconds of work for a large one. */
const jobs = {
  preview: previewImportSheets,
  parse: (input: ParseInput, report: ReportFraction) =>
    parseImportFile(input, input.options, report),
  write: async (workbook: WorkbookInput) => buildSheetWorkbookBase64(workbook),
}

export type JobName = keyof typeof jobs
export type JobInput<Name extends JobName> = Parameters<(typeof jobs)[Name]>[0]
export type JobOutput<Name extends JobName> = Awaited<ReturnType<(typeof jobs)[Name]>>

type Job<Name extends JobName> = (
  input: JobInput<Name>,
  report: ReportFraction,
) => Promise<JobOutput<Name>>

export async function runSheetFileJob<Name extends JobName>(
  name: Name,
  input: JobInput<Name>,
  report: ReportFraction,
): Promise<JobOutput<Name>> {
  const table: { readonly [Each in JobName]: Job<Each> } = jobs
  return table[name](input, report)
}
