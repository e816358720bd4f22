import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { embeddedFonts } from '@/config/embeddedFonts'
import { withEmbeddedFonts } from '../../windows/embeddedFontFaces'

/** A page that makes the browser load every font of the program. */
export function createWarmupPage(fontDirectory: string) {
  let warmupDirectory: string | null = null

  return {
    /** Answers the path of the page, which is written at the first use. */
    ensureWarmupPage(): string {
      warmupDirectory ??= mkdtempSync(join(tmpdir(), 'print-warmup-'))
      const path = join(warmupDirectory, 'warmup.html')
      writeFileSync(path, withEmbeddedFonts(warmupPageHtml, fontDirectory))
      return path
    },
    /** At once: the program may end with its last window. */
    remove() {
      if (warmupDirectory) rmSync(warmupDirectory, { recursive: true, force: true })
      warmupDirectory = null
    },
  }
}

const samples = embeddedFonts.map(
  ({ family }) => `<span style="font-family: '${family}'">字</span>`,
)
const warmupPageHtml = `<!doctype html>
<html>
<head>
<meta charset="UTF-8">
</head>
<body>${samples.join('')}</body>
</html>
`
