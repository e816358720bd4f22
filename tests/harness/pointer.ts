import { execFileSync } from 'node:child_process'
import type { Page } from 'puppeteer-core'

/**
 * Presses twice with the system's pointer, which then rests: only so do both clicks reach whatever
 * window and control lies there by then, and only so does the system count them.
 */
export async function doubleClick(page: Page, selector: string): Promise<void> {
  const control = await page.locator(selector).waitHandle()
  const place = await control.evaluate(async (element) => {
    await Promise.all(element.getAnimations({ subtree: true }).map(({ finished }) => finished))
    const { x, y, width, height } = element.getBoundingClientRect()
    return [screenX + x + width / 2, screenY + outerHeight - innerHeight + y + height / 2]
  })
  const [x, y] = place.map((px) => String(Math.round(px)))
  execFileSync('xdotool', ['mousemove', x!, y!, 'sleep', '0.1'])
  execFileSync('xdotool', ['click', '--repeat', '2', '--delay', '60', '1'])
}
