import { LABEL_LANGUAGE } from './labelCanvas'

/** Characters that are drawn in one go, from the start of their line. */
export interface LineRun {
  readonly text: string
  readonly x: number
  /** Above 1 for a dash that is longer on paper. */
  readonly stretch: number
}

/**
 * A canvas shapes a line word by word and a page as a whole, so a page has tab stops, draws
 * neighbouring Chinese punctuation closer together and gives dashes the width of a character.
 */
const SET_OTHERWISE = /\t|(?!\p{ASCII})\p{Punctuation}/u
const OPENING = /[\p{Open_Punctuation}\p{Initial_Punctuation}]/u
const DASH = /\p{Dash_Punctuation}/u
const SAME_WIDTH_PX = 0.1
const graphemes = new Intl.Segmenter(LABEL_LANGUAGE)

/** Where the printed page puts the characters of one line, in the font of the context. */
export function printedLine(line: string, context: CanvasRenderingContext2D) {
  const whole = { runs: [{ text: line, x: 0, stretch: 1 }], width: context.measureText(line).width }
  if (!SET_OTHERWISE.test(line)) return whole

  const probe = document.createElement('div')
  const characters = probe.appendChild(new Text(line))
  probe.lang = LABEL_LANGUAGE
  probe.style.cssText = 'position:fixed;top:0;left:0;visibility:hidden;white-space:pre'
  probe.style.font = context.font
  probe.style.letterSpacing = context.letterSpacing
  probe.style.textRendering = context.textRendering
  const { width } = document.body.appendChild(probe).getBoundingClientRect()
  const isSame = Math.abs(width - whole.width) < SAME_WIDTH_PX
  const runs = isSame ? whole.runs : placeOneByOne(characters, context)
  probe.remove()
  return { runs, width }
}

function placeOneByOne(characters: Text, context: CanvasRenderingContext2D): LineRun[] {
  const range = new Range()
  return [...graphemes.segment(characters.data)].map(({ segment: text, index }) => {
    range.setStart(characters, index)
    range.setEnd(characters, index + text.length)
    const place = range.getBoundingClientRect()
    const { width } = context.measureText(text)
    // An opening mark gives up the empty half before it, every other the one behind it.
    const x = OPENING.test(text) ? place.right - width : place.left
    return { text, x, stretch: DASH.test(text) && width > 0 ? Math.max(1, place.width / width) : 1 }
  })
}
