/** The browser's work on each page grows with the pages of its document. */
const MAX_LABELS = 250

const LABEL_START = '<div class="page">'

/** Cuts a long page document into several that show its labels in turn. */
export function splitLabels(html: string): string[] {
  const [head = '', ...labels] = html.split(LABEL_START)
  if (labels.length <= MAX_LABELS) return [html]
  const parts: string[] = []
  for (let start = 0; start < labels.length; start += MAX_LABELS) {
    const shown = labels.slice(start, start + MAX_LABELS)
    parts.push([head, ...shown].join(LABEL_START))
  }
  return parts
}
