import { execFileSync } from 'node:child_process'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Page } from 'puppeteer-core'

/** Whoever presses beside his last click has read what came there. A sooner press passes for a slip. */
const READING_MS = 500
const BESIDE_PX = 8

/** Lets the page's mouse press no faster than a hand that has something to read. */
export function pressAsReader({ mouse }: Page): void {
  const click = mouse.click.bind(mouse)
  let [lastX, lastY, lastAt] = [0, 0, 0]
  mouse.click = async (x, y, options) => {
    const distance = Math.hypot(x - lastX, y - lastY)
    const remainingMs = lastAt + READING_MS - Date.now()
    if (distance > 0 && distance <= BESIDE_PX && remainingMs > 0) await sleep(remainingMs)
    await click(x, y, options)
    ;[lastX, lastY, lastAt] = [x, y, Date.now()]
  }
}

/**
 * Presses twice with the system's pointer, which then rests: only so do both clicks reach whatever
 * window and control lies there by then, and only so does the system count them. It takes them for two
 * clicks where the hand slips between them.
 */
export async function doubleClick(page: Page, selector: string, slipPx = 0): Promise<void> {
  const control = await page.locator(selector).waitHandle()
  const place = await control.evaluate(async (element) => {
    await Promise.all(element.getAnimations({ subtree: true }).map(({ finished }) => finished))
    const { x, y, width, height } = element.getBoundingClientRect()
    return [screenX + x + width / 2, screenY + outerHeight - innerHeight + y + height / 2]
  })
  const [x, y] = place.map((px) => String(Math.round(px)))
  execFileSync('xdotool', ['mousemove', x!, y!, 'sleep', '0.1'])
  const slip = ['sleep', '0.06', 'mousemove_relative', String(slipPx), '0']
  execFileSync('xdotool', ['click', '1', ...slip, 'click', '1'])
  await sleep(READING_MS)
}
