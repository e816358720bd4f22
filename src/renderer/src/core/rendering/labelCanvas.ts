import { areLabelFontsLoaded } from './labelFonts'

/** A browser chooses the font for characters that the wanted one lacks by the language of the text. */
export const LABEL_LANGUAGE = 'zh-CN'

/**
 * Measures the texts of labels. It stands outside every page, so it has to be told the language that
 * printed labels have.
 */
export function createLabelCanvas(): HTMLCanvasElement {
  // Measured in a font that stands in, a text would be fitted to a width that it has nowhere on paper.
  if (!areLabelFontsLoaded()) throw new Error('Wait for loadLabelTools() first.')
  const canvas = document.createElement('canvas')
  canvas.lang = LABEL_LANGUAGE
  return canvas
}
