import { EMBEDDED_FONTS_DIR, embeddedFonts, type EmbeddedFont } from '@/config/embeddedFonts'

let loading: Promise<unknown> | undefined
let isSettled = false

/** 16 MB, for labels alone: no other text waits for them. One that fails is skipped, the rest still serve. */
export async function loadLabelFonts(): Promise<void> {
  await (loading ??= Promise.allSettled(embeddedFonts.map(loadFont)))
  isSettled = true
}

export function areLabelFontsLoaded(): boolean {
  return isSettled
}

async function loadFont({ family, file, format, weight }: EmbeddedFont): Promise<void> {
  const source = `url("./${EMBEDDED_FONTS_DIR}/${file}") format("${format}")`
  document.fonts.add(await new FontFace(family, source, { weight }).load())
}
