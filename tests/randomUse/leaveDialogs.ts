import type { Page } from 'puppeteer-core'

/** Long enough for whatever a busy dialog waits for. */
const PATIENCE_MS = 30_000
/** Escape may first close a list, then a question, then the dialog. */
const TRIES_TO_A_CLICK = 5
const MODAL = '[aria-modal="true"]'
/** The buttons of dialogs that insist on an answer. */
const WAY_OUT = /^(取消|关闭|停止|知道了|稍后|退出登录)/

/** Leaves one dialog after the other, by Escape or else by its own way out; throws if one stays. */
export async function leaveDialogs(page: Page, note: (step: string) => void): Promise<void> {
  const deadline = Date.now() + PATIENCE_MS
  for (let tries = 1, shown; (shown = await topDialog(page)); tries++) {
    if (Date.now() > deadline) throw new Error(`This dialog cannot be left: ${shown.text}`)
    const wayOut =
      tries % TRIES_TO_A_CLICK === 0 && shown.buttons.find(({ text }) => WAY_OUT.test(text))
    note(`leave ${shown.name} by ${wayOut ? wayOut.text : 'Escape'}`)
    await (wayOut ? page.mouse.click(wayOut.x, wayOut.y) : page.keyboard.press('Escape'))
  }
}

function topDialog(page: Page) {
  return page.evaluate((selector) => {
    const middle = document.elementFromPoint(innerWidth / 2, innerHeight / 2)
    const dialog =
      middle?.closest<HTMLElement>(selector) ?? document.querySelector<HTMLElement>(selector)
    if (!dialog) return null
    const buttons = [...dialog.querySelectorAll<HTMLElement>('button:enabled')].map((button) => {
      const { x, y, width, height } = button.getBoundingClientRect()
      return { text: button.innerText.trim(), x: x + width / 2, y: y + height / 2 }
    })
    return { name: dialog.dataset.role, text: dialog.innerText, buttons }
  }, MODAL)
}
