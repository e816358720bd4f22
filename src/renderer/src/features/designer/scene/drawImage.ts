import type { LabelElement } from '@/core/document/records'
import { labelImageUrl } from '@/core/rendering/labelImage'
import type { Drawing } from './drawing'
import { pictureOf } from './picture'
import { sceneSize } from './sceneUnits'

/** As large as its box allows, from the corner on. */
export function drawImage(element: LabelElement, redraw: () => void, before?: Drawing): Drawing {
  const box = sceneSize(element)
  const dataUrl = labelImageUrl(element.image?.dataUrl)
  if (dataUrl === null) return { ...box, draw() {} }
  const picture = pictureOf(dataUrl, redraw, before?.picture)
  return {
    ...box,
    picture,
    draw(context) {
      const { image } = picture
      if (!image) return
      const scale = Math.min(box.width / image.naturalWidth, box.height / image.naturalHeight)
      context.scale(scale, scale)
      context.imageSmoothingQuality = 'high'
      context.drawImage(image, 0, 0)
    },
  }
}
