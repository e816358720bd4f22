/** Of a character's square, what may lie beyond an edge without a dot of its ink. */
const MARGIN_EM = 0.12

/**
 * What a reader finds on each printed label: its texts without white space, and what its codes hold.
 * It goes by where each character and each bar stands on the page, and by nothing that the program
 * says of it: what an edge cuts is missing.
 */
export async function seenLabels(
  html: string,
  copies: readonly number[] = [],
): Promise<(readonly string[])[]> {
  const printed = new DOMParser().parseFromString(html, 'text/html')
  const desk = document.body.appendChild(document.createElement('div'))
  desk.lang = 'zh-CN'
  const pages = [...printed.querySelectorAll('.page')].map((page) =>
    [...page.querySelectorAll('.label')].map((label) =>
      desk.appendChild(document.adoptNode(label)),
    ),
  )
  await Promise.all([...desk.querySelectorAll('img')].map((image) => image.decode()))
  const seen = pages.map((labels) =>
    labels.map((label) => [...label.children].flatMap((element) => contentOf(element, label))),
  )
  desk.remove()
  return seen.flatMap((labels, page) =>
    Array.from({ length: copies[page] ?? 1 }, () => labels).flat(),
  )
}

function contentOf(element: Element, label: Element): string[] {
  const edges = label.getBoundingClientRect()
  if (element instanceof HTMLImageElement) {
    return isWithin(inkOf(element), edges, 0.5) ? [element.alt] : []
  }
  const text = element.firstElementChild?.firstChild
  if (!(text instanceof Text)) return []
  const em = Number.parseFloat(getComputedStyle(element).fontSize)
  const box = element.getBoundingClientRect()
  const range = document.createRange()
  let end = 0
  const whole = Array.from(text.data).filter((character) => {
    range.setStart(text, end)
    range.setEnd(text, (end += character.length))
    const { left, top, width, height } = range.getBoundingClientRect()
    const square = new DOMRect(left, top + (height - em) / 2, width, em)
    return [edges, box].every((edge) => isWithin(square, edge, em * MARGIN_EM))
  })
  return [whole.join('').replaceAll(/\s/g, '')]
}

/** A code may reach over the edge with its white margin. */
function inkOf(image: HTMLImageElement): DOMRect {
  const { naturalWidth: width, naturalHeight: height } = image
  const context = new OffscreenCanvas(width, height).getContext('2d')
  if (!context) throw new Error('The browser gives no canvas')
  context.drawImage(image, 0, 0)
  const { data } = context.getImageData(0, 0, width, height)
  const dark = Array.from({ length: width * height }, (_, dot) => dot).filter(
    (dot) => (data[dot * 4] ?? 255) < 128,
  )
  const columns = dark.map((dot) => dot % width)
  const [first, last] = columns.reduce(
    ([low, high], column) => [Math.min(low, column), Math.max(high, column)],
    [width, 0],
  )
  const box = image.getBoundingClientRect()
  const scale = box.width / width
  const top = Math.floor((dark[0] ?? 0) / width)
  const bottom = Math.floor((dark.at(-1) ?? 0) / width) + 1
  return new DOMRect(
    box.x + first * scale,
    box.y + top * scale,
    (last + 1 - first) * scale,
    (bottom - top) * scale,
  )
}

function isWithin(inner: DOMRect, outer: DOMRect, margin: number): boolean {
  return (
    inner.left >= outer.left - margin &&
    inner.right <= outer.right + margin &&
    inner.top >= outer.top - margin &&
    inner.bottom <= outer.bottom + margin
  )
}
