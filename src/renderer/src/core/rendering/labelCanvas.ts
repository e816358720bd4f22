/** A browser chooses the font for characters that the wanted one lacks by the language of the text. */
export const LABEL_LANGUAGE = 'zh-CN'

/** Stands outside every page, so it has to be told the language that printed labels have. */
export function createLabelCanvas(): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.lang = LABEL_LANGUAGE
  return canvas
}
