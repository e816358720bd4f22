import { EMBEDDED_FONTS_DIR, embeddedFonts, type EmbeddedFont } from '@/config/embeddedFonts'

const missing = new Set(embeddedFonts)
let loading: Promise<unknown> | undefined
let isSettled = false

/**
 * 16 MB, for labels alone: no other text waits for them. One that fails is skipped, and the rest
 * still serve. Whoever waits next asks for it again: a text is fitted in the font that prints it.
 */
export async function loadLabelFonts(): Promise<void> {
  await (loading ??= Promise.allSettled([...missing].map(loadFont)))
  isSettled = true
  if (missing.size > 0) loading = undefined
}

export function areLabelFontsLoaded(): boolean {
  return isSettled
}

/** The families that texts are fitted in; others stand in for the rest. */
export function shownLabelFonts(): string[] {
  return embeddedFonts.filter((font) => !missing.has(font)).map(({ family }) => family)
}

async function loadFont(font: EmbeddedFont): Promise<void> {
  const { family, file, format, weight } = font
  const source = `url("./${EMBEDDED_FONTS_DIR}/${file}") format("${format}")`
  document.fonts.add(await new FontFace(family, source, { weight }).load())
  missing.delete(font)
}
