import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { withEmbeddedFonts } from '../../windows/embeddedFontFaces'

interface TemporaryPage {
  html: string
  fontDirectory: string
  /** How the name of its folder begins. */
  prefix: string
  fileName?: string
}

/** Gives the document the program's fonts and a file for as long as the work runs. */
export async function withTemporaryHtml<Result>(
  { html, fontDirectory, prefix, fileName = 'labels.html' }: TemporaryPage,
  run: (path: string) => Promise<Result>,
): Promise<Result> {
  const folder = await mkdtemp(join(tmpdir(), prefix))
  try {
    const path = join(folder, fileName)
    await writeFile(path, withEmbeddedFonts(html, fontDirectory))
    return await run(path)
  } finally {
    await rm(folder, { recursive: true, force: true }).catch(() => {})
  }
}
