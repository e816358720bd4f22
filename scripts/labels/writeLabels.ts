/*
 * Writes a project's labels to a PDF in two steps: a headless page renders the project to HTML,
 * then printToPdf exports it. The first browser is closed before the second step starts.
 */
import { readFile } from 'node:fs/promises'
import { openHeadlessPage } from './headlessPage'
import type { RenderedProject } from './page/renderProject'
import { printToPdf } from './printToPdf'

/** Writes the labels of a project's active template for all its rows, one a page. */
export async function writeLabels(projectPath: string, pdfPath: string): Promise<void> {
  const { html, pieces, pageSizeMicrons, warnings } = await renderProject(
    await readFile(projectPath, 'utf8'),
  )
  for (const warning of warnings) console.warn(warning)
  if (pieces === 0) throw new Error('No row of the project has a quantity.')
  await printToPdf(html, pageSizeMicrons, pdfPath)
  console.log(`${pieces} labels in ${pdfPath}`)
}

async function renderProject(projectText: string): Promise<RenderedProject> {
  const page = await openHeadlessPage(new URL('page/renderProject.ts', import.meta.url))
  try {
    // The await keeps the page open until the answer has arrived; without it, finally would close
    // the page during the call.
    return await page.call(projectText)
  } finally {
    await page.close()
  }
}
