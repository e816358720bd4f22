import type { Page } from 'puppeteer-core'

export interface Spot {
  x: number
  y: number
  name: string
}

interface Area {
  x: number
  y: number
  width: number
  height: number
}

export interface View {
  window: Area
  /** What the pointer can reach now; of an open menu or list, only its entries. */
  controls: Spot[]
  /** The label in the designer: small in the window, but where most can go wrong. */
  paper: Area | undefined
  showsExit: boolean
}

const CONTROLS = `button, input, textarea, label, summary, tbody tr, [data-handle],
  [data-role$="-row"], [role="tab"], [role="option"], [role="switch"]`
const ENTRIES = '[role="menu"] [role^="menuitem"], [role="option"]'

export function lookAt(page: Page): Promise<View> {
  return page.evaluate(
    (selectors) => {
      const [entries = [], controls = []] = selectors.map((selector) =>
        [...document.querySelectorAll<HTMLElement>(selector)].flatMap((control) => {
          const box = control.getBoundingClientRect()
          const [x, y] = [Math.round(box.x + box.width / 2), Math.round(box.y + box.height / 2)]
          const isGrey = control.matches(':disabled, [aria-disabled="true"]')
          if (isGrey || !control.contains(document.elementFromPoint(x, y))) return []
          const place = control.closest<HTMLElement>('[data-role]')?.dataset.role
          const text = control.ariaLabel ?? control.textContent.trim().slice(0, 20)
          return [{ x, y, name: `${place} "${text}"` }]
        }),
      )
      return {
        window: { x: 0, y: 0, width: innerWidth, height: innerHeight },
        showsExit: document.querySelector('[data-action="exit"]') !== null,
        controls: entries[0] ? entries : controls,
        paper: document
          .querySelector('[data-role="canvas-paper"]')
          ?.getBoundingClientRect()
          .toJSON(),
      }
    },
    [ENTRIES, CONTROLS],
  )
}
