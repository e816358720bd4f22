import type { LabelLayout } from '@/core/document/records'
import { labelImageUrl } from '@/core/rendering/labelImage'
import { useProjectStore } from '@/stores/project/projectStore'
import { useTemplateStore } from '@/stores/template/templateStore'
import { careTexts } from './careTexts'
import { careSvgUrl, type CareLayout, type CareStrip } from './composeCareSymbols'

/** Pixels for each unit: the finest whose picture a label may carry is taken. */
const DENSITIES = [4, 3, 2]
/** Makes a symbol 5.44 mm high. */
const STRIP_MM_PER_UNIT = 0.17
const LIST_WIDTH_MM = 42

/** Adds the strip as a picture in the corner of the safe area, and selects it. */
export async function insertCareStrip(strip: CareStrip, layout: CareLayout): Promise<boolean> {
  const store = useTemplateStore()
  const template = store.activeTemplate
  const dataUrl = await rasterize(strip)
  if (dataUrl === null || store.activeTemplate !== template) return false

  const { label } = useProjectStore()
  const scale = mmPerUnit(strip, layout, label)
  if (!(scale > 0)) return false
  const isAdded = store.addElement('image', label.safeMargin, label.safeMargin, {
    name: careTexts.title,
    width: strip.width * scale,
    height: strip.height * scale,
    image: { dataUrl },
  })
  const added = store.activeTemplate?.elements.at(-1)
  if (isAdded && added) store.setSelection([added.id])
  return isAdded
}

function mmPerUnit(strip: CareStrip, layout: CareLayout, label: LabelLayout): number {
  const usualWidthMm = layout === 'horizontal' ? strip.width * STRIP_MM_PER_UNIT : LIST_WIDTH_MM
  const widthMm = Math.min(label.width - 2 * label.safeMargin, usualWidthMm)
  const heightMm = label.height - 2 * label.safeMargin
  return Math.min(widthMm / strip.width, heightMm / strip.height)
}

/** A PNG's data URL; null when there is none that a label may carry. */
async function rasterize({ svg, width, height }: CareStrip): Promise<string | null> {
  const image = new Image()
  image.src = careSvgUrl(svg)
  const isDecoded = await image.decode().then(
    () => true,
    () => false,
  )
  const canvas = document.createElement('canvas')
  const context = canvas.getContext('2d')
  if (!isDecoded || !context) return null

  for (const density of DENSITIES) {
    canvas.width = width * density
    canvas.height = height * density
    context.drawImage(image, 0, 0, canvas.width, canvas.height)
    const url = labelImageUrl(canvas.toDataURL('image/png'))
    if (url !== null) return url
  }
  return null
}
