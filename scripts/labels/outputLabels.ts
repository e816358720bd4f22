/*
 * Turns a project file into printed labels, a PDF, or both. A headless page renders the project to
 * HTML and is closed again; then a print desk exports or prints that HTML. The desk is ended even
 * if an output fails, and a failed export keeps the printing from starting.
 */
import { readFile } from 'node:fs/promises'
import { resolvePrintOutput } from '@/core/printing/printMethod'
import { openHeadlessPage } from './headlessPage'
import type { RenderedProject } from './page/renderProject'
import { openPrintDesk, type PrintDesk } from './printDesk'

interface Outputs {
  pdfPath?: string
  printer?: string
}

/** Puts the labels of a project's active template for all its rows out, one a page. */
export async function outputLabels(projectPath: string, { pdfPath, printer }: Outputs) {
  const project = await renderProject(await readFile(projectPath, 'utf8'))
  for (const warning of [...project.warnings, ...project.remarks]) console.warn(warning)
  // Checked before the desk opens, so that an empty project leaves no temporary folder behind.
  if (project.pieces === 0) throw new Error('No row of the project has a quantity.')
  const desk = openPrintDesk({ log: { info: () => {}, warn: console.warn, error: console.error } })
  try {
    if (pdfPath) {
      await desk.export.exportPdf(project.html, project.pageSizeMicrons, pdfPath)
      console.log(`${project.pieces} labels in ${pdfPath}`)
    }
    if (printer) await print(desk, printer, project)
  } finally {
    await desk.end()
  }
}

/** In the way that the program chooses for a printer without settings. */
async function print(
  { print: { printRaster, printSilent } }: PrintDesk,
  printer: string,
  { html, pieces, pageSizeMicrons }: RenderedProject,
) {
  // The answer legacy sends the HTML through printSilent; any other goes as raster images.
  const isPagePrint = resolvePrintOutput('auto', printer, process.platform === 'win32') === 'legacy'
  // The raster way takes a count for each label: three pieces give [1, 1, 1], one copy of each.
  const { success, failureReason } = isPagePrint
    ? await printSilent(html, printer, pageSizeMicrons)
    : await printRaster(html, printer, pageSizeMicrons, Array<number>(pieces).fill(1))
  // A refused print comes back as a result, not as an exception, so it is turned into one here.
  if (!success) throw new Error(failureReason ?? 'The labels were not printed.')
  console.log(`${pieces} labels sent to ${printer}`)
}

async function renderProject(projectText: string): Promise<RenderedProject> {
  const page = await openHeadlessPage(new URL('page/renderProject.ts', import.meta.url))
  try {
    return await page.call(projectText)
  } finally {
    await page.close()
  }
}
