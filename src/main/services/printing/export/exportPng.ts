/*
 * Renders each label into a PNG of its own and writes the pictures into a new folder. `exportPng`
 * checks its input before it opens a window, then `rasterizeToPngs` loads the page, counts the
 * labels and encodes one painting after another. If that fails, it runs once more from the start
 * in a new window. All pictures are held in memory until the rendering has succeeded, so a failed
 * rendering leaves no folder behind.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { PageSizeMicrons } from '@/core/printing/pageSize'
import type { ExportDpi } from '@bridge/records'
import type { OffscreenPage } from '@shell/desktopShell'
import type { ReportFraction } from '../../requests/printServices'
import { countLabels } from '../pages/pageContent'
import { withTemporaryHtml } from '../pages/temporaryHtml'
import { assertPageSizeMicrons, toMillimetres } from '../pageSize'
import { withFrameMarker } from '../raster/frameMarker'
import { openLabels, paintLabels } from '../raster/paintLabels'
import { geometryFor, targetOf } from '../raster/rasterGeometry'
import type { RasterTarget } from '../types'
import { assertHtml, assertLabels, ExportError } from './exportError'
import { exportStamp, pngFileName, sanitizeBaseName } from './exportNames'
import type { ExportServices } from './exportServices'
import { encodePng, withPngResolution } from './pngFile'

const EXPORT_PNG_DPIS: readonly number[] = [203, 300]
const MARKER_ID = 'export-frame-marker'
const MM_PER_METRE = 1000

interface PngExport {
  html: string
  pageSize: PageSizeMicrons
  dpi: ExportDpi
  parentFolder: string
  baseName: unknown
  onProgress?: ReportFraction
}

/** Writes one picture for each label into a new folder. */
export async function exportPng(
  services: ExportServices,
  { html, pageSize, dpi, parentFolder, baseName, onProgress }: PngExport,
  startedAt = new Date(),
): Promise<{ folder: string; files: number }> {
  assertHtml(html)
  if (!EXPORT_PNG_DPIS.includes(dpi)) throw new ExportError('PNG 分辨率只能是 203 或 300 dpi')
  assertPageSizeMicrons(pageSize)
  const { windows, fontDirectory, log } = services
  const { dotsPerMm, scale } = geometryFor(dpi, 'tspl')
  const target = targetOf(toMillimetres(pageSize), dotsPerMm)
  const name = sanitizeBaseName(baseName)

  // Reassigned by the retry, so that the `finally` below destroys whichever window is current.
  let window = windows.createRasterWindow(scale)
  try {
    // The marker in the page must carry the same id as the run in `rasterizeToPngs`, which is why
    // both use `MARKER_ID`.
    const page = { html: withFrameMarker(html, MARKER_ID), fontDirectory, prefix: 'export-png-' }
    const pngs = await withTemporaryHtml(page, async (htmlPath) => {
      try {
        return await rasterizeToPngs(window, htmlPath, target, onProgress)
      } catch (error) {
        log.warn('导出 PNG 第一次渲染失败，换新窗口重试', error)
      }
      // The old window is destroyed only after the new one exists. If creating that one throws,
      // `window` still names the old one and the `finally` destroys it.
      const spoilt = window
      window = windows.createRasterWindow(scale)
      spoilt.destroy()
      // A second failure is not caught and ends the export. Progress starts over with the first
      // label, so the reported fraction can fall.
      return rasterizeToPngs(window, htmlPath, target, onProgress)
    })

    const folder = join(parentFolder, `${name}-${exportStamp(startedAt)}`)
    // Without the recursive option this fails when the folder exists, so the pictures of an
    // earlier export are not overwritten.
    await mkdir(folder)
    for (const [index, png] of pngs.entries()) {
      await writeFile(join(folder, pngFileName(name, index, pngs.length)), png)
    }
    const { widthDots, heightDots } = target
    log.info('导出 PNG', { files: pngs.length, dpi, widthDots, heightDots })
    return { folder, files: pngs.length }
  } finally {
    window.destroy()
  }
}

async function rasterizeToPngs(
  window: OffscreenPage,
  htmlPath: string,
  target: RasterTarget,
  onProgress?: ReportFraction,
): Promise<Buffer[]> {
  const run = {
    window,
    target,
    perFrame: 1,
    markerId: MARKER_ID,
    describeTimeout: (level: number) => `标签画面渲染超时（色块应为 ${level}）`,
  }
  await openLabels(run, htmlPath)
  const labels = await countLabels(window)
  assertLabels(labels)
  const size = { width: target.widthDots, height: target.heightDots }
  const pngs: Buffer[] = []
  for await (const { painting } of paintLabels(run, labels)) {
    // PNG states its resolution per metre: 8 dots per millimetre become 8000.
    pngs.push(withPngResolution(encodePng(painting, size), target.dotsPerMm * MM_PER_METRE))
    onProgress?.(pngs.length / labels)
  }
  return pngs
}
