import type { OffscreenPage } from '@shell/desktopShell'

/** Families that could be read since the program began, here or where a document was written. */
const readFonts = new Set<string>()

/**
 * The browser draws with another font where one cannot be read, and says nothing; a page that was
 * prepared then goes on so when the font is back. A computer that never shows one prints without it;
 * else the next labels would look different from the last ones.
 */
export async function waitForFontsReady(window: OffscreenPage): Promise<void> {
  const { fitted, fonts } = await window.run(async () => {
    // Fonts are asked for only when the page is laid out, which a page that nobody sees puts off.
    document.body.getBoundingClientRect()
    await document.fonts.ready
    return {
      fitted: document.documentElement.dataset.fonts?.split(',') ?? [],
      fonts: [...document.fonts].map(({ family, status }) => ({ family, status })),
    }
  })
  for (const family of fitted) readFonts.add(family)
  for (const { family, status } of fonts) if (status === 'loaded') readFonts.add(family)
  if (fonts.some(({ family, status }) => status === 'error' && readFonts.has(family))) {
    throw new Error('标签的字体这次没能读出来，请再打一次')
  }
}

export function countLabels(window: OffscreenPage): Promise<number> {
  return window.run(() => document.querySelectorAll('.page').length)
}

/** Before a page is printed by the browser: decodes all pictures, and fails when one is useless. */
export async function waitForImagesDecoded(window: OffscreenPage): Promise<void> {
  const faults = await window.run(async () => {
    const found: string[] = []
    const check = async (image: HTMLImageElement, index: number) => {
      if (!image.complete) {
        await new Promise((resolve) => {
          image.addEventListener('load', resolve)
          image.addEventListener('error', resolve)
        })
      }
      const name = `第 ${index + 1} 张图片`
      try {
        await image.decode()
        if (image.naturalWidth * image.naturalHeight === 0) found.push(`${name}没有像素`)
      } catch (error) {
        found.push(`${name}解码失败：${error instanceof Error ? error.message : error}`)
      }
    }
    await Promise.all([...document.images].map(check))
    return found
  })
  if (faults.length > 0) throw new Error(`页面中存在无法解码的图片：${faults.join('；')}`)
}

/** Before a page is painted: no frame may appear with a picture still missing. */
export async function prepareImagesForRaster(window: OffscreenPage): Promise<void> {
  const faults = await window.run(async () => {
    const images = [...document.images]
    for (const image of images) image.decoding = 'sync'
    const waits = images
      .filter((image) => !image.complete)
      .map(
        (image) =>
          new Promise((resolve) => {
            image.addEventListener('load', resolve)
            image.addEventListener('error', resolve)
          }),
      )
    await Promise.all(waits)
    return images.flatMap((image, index) =>
      image.naturalWidth * image.naturalHeight === 0 ? [`第 ${index + 1} 张图片没有像素`] : [],
    )
  })
  if (faults.length > 0) throw new Error(`页面中存在无法显示的图片：${faults.join('；')}`)
}
