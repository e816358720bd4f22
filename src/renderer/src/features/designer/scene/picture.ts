export interface Picture {
  readonly dataUrl: string
  /** Null until it is decoded, and for a damaged one, of which the print shows nothing either. */
  image: HTMLImageElement | null
}

/** The one before stays, at the new size, while its successor decodes. */
export function pictureOf(dataUrl: string, redraw: () => void, before?: Picture): Picture {
  if (before?.dataUrl === dataUrl) return before
  const picture: Picture = { dataUrl, image: before?.image ?? null }
  const image = new Image()
  const show = (decoded: HTMLImageElement | null) => {
    picture.image = decoded
    redraw()
  }
  image.addEventListener('load', () => show(image))
  image.addEventListener('error', () => show(null))
  image.src = dataUrl
  return picture
}
