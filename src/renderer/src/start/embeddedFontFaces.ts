import { EMBEDDED_FONTS_DIR, embeddedFonts, type EmbeddedFont } from '@/config/embeddedFonts'

export function embeddedFontUrl(font: EmbeddedFont): string {
  return `./${EMBEDDED_FONTS_DIR}/${font.file}`
}

/** Labels are drawn and measured with these fonts. One that fails is skipped, the rest still serve. */
export async function loadEmbeddedFonts(): Promise<void> {
  await Promise.allSettled(embeddedFonts.map(loadFont))
}

function loadFont(font: EmbeddedFont): Promise<FontFace> {
  const source = `url("${embeddedFontUrl(font)}") format("${font.format}")`
  const face = new FontFace(font.family, source, {
    weight: font.weight,
    style: 'normal',
    display: 'block',
  })
  document.fonts.add(face)
  return face.load()
}
