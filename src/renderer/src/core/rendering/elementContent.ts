/*
 * Finds out what an element shows and what stands in for missing content. `resolveContent` takes
 * the value from the drawing's context and reports each binding notice as an issue, so whoever
 * draws the element need not do so. If the result is `empty`, `emptyOutcome` gives the finished
 * markup or leaves the placeholder to the caller.
 */
import type { LabelElement } from '../document/records'
import { elementValue } from './barcodeValue'
import { reportIssue } from './labelIssue'
import { positionStyle, styleAttr } from './markup'
import type { LabelDrawing, ResolvedContent } from './types'
import type { BindingNotice } from './variableSource'

export function resolveContent(element: LabelElement, drawing: LabelDrawing): ResolvedContent {
  const { raw, value, marked, bindingNotices } = elementValue(element, drawing.context)
  for (const notice of bindingNotices) reportBinding(notice, element, drawing)
  // `raw` decides, not the text to be shown: an empty cell with the prefix 名： is still empty.
  return { raw, text: value, empty: raw === '', marked }
}

function reportBinding(notice: BindingNotice, element: LabelElement, drawing: LabelDrawing): void {
  const { status, columnKey, columnName } = notice
  if (status === 'byKey') {
    const detail = `未找到列名「${columnName}」，已按列标 ${columnKey} 取值`
    reportIssue(drawing, element, 'binding-fallback', detail)
  } else {
    const detail = `绑定的列「${columnName}」（列标 ${columnKey}）已不存在`
    reportIssue(drawing, element, 'binding-lost', detail)
  }
}

/** The markup of an element without content, or null when its kind shows a placeholder. */
export function emptyOutcome({ source, x, y, width, height }: LabelElement): string | null {
  // An empty string is a finished result here, so callers must compare with null and not test for
  // a falsy value.
  switch (source.emptyBehavior) {
    case 'hide':
      return ''
    case 'blank':
      return `<div style="${styleAttr(positionStyle(x, y, width, height))}"></div>`
    case 'placeholder':
      return null
  }
}

export function placeholderText({ name, source }: LabelElement): string {
  return source.mode === 'column' ? source.columnName : name
}
