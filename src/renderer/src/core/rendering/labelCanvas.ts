import { EMBEDDED_FONTS_DIR, embeddedFonts, type EmbeddedFont } from '@/config/embeddedFonts'

/** A browser chooses the font for characters that the wanted one lacks by the language of the text. */
export const LABEL_LANGUAGE = 'zh-CN'

let loading: Promise<unknown> | undefined
let hasFonts = false

/**
 * The fonts of labels are 16 MB, which the window's frame does not wait for. Whoever draws or
 * measures a label does, by `loadLabelTools`. One that fails is skipped, the rest still serve.
 */
export async function loadLabelFonts(): Promise<void> {
  await (loading ??= Promise.allSettled(embeddedFonts.map(loadFont)))
  hasFonts = true
}

export function areLabelFontsLoaded(): boolean {
  return hasFonts
}

async function loadFont({ family, file, format, weight }: EmbeddedFont): Promise<void> {
  const source = `url("./${EMBEDDED_FONTS_DIR}/${file}") format("${format}")`
  document.fonts.add(await new FontFace(family, source, { weight }).load())
}

/**
 * Every text of a label is measured on such a canvas. It stands outside every page, so it has to be
 * told the language that printed labels have.
 */
export function createLabelCanvas(): HTMLCanvasElement {
  // In another font a text would be fitted to a width that it does not have on paper.
  if (!hasFonts) throw new Error('Wait for loadLabelTools() first.')
  const canvas = document.createElement('canvas')
  canvas.lang = LABEL_LANGUAGE
  return canvas
}
