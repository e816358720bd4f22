import type { KeyInput, Page } from 'puppeteer-core'
import type { Random } from '@/testing/seededRandom'
import { pressCtrl } from '../harness/mainWindow'
import { lookAt, type Spot, type View } from './view'

/** Chosen first and made afterwards, so that the one which hangs is in the trail too. */
export interface Gesture {
  name: string
  make: (page: Page) => Promise<unknown>
}

type Chooser = (random: Random, view: View) => Gesture

// prettier-ignore
const KEYS = [
  'Enter', 'Enter', 'Tab', 'Tab', 'Escape', 'Space', 'Delete', 'Backspace', 'F2', 'F5', 'Home', 'End',
  'PageUp', 'PageDown', 'ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight',
] as const
// prettier-ignore
const SHORTCUTS = [
  '1', '2', '2', '2', 'a', 'c', 'd', 'f', 'n', 'o', 'p', 's', 'v', 'x', 'y', 'z', 'z', 'Home', 'End',
] as const
// prettier-ignore
const TEXTS = [
  '0', '1', '3', '25', '-1', '0.001', '1e9', '6901234567892', 'abc', ' ', '羽绒服', '👕', '<b>&"\'',
  '=A1', '../a', '__proto__', '甲\t乙\n丙\t丁', '长'.repeat(300),
] as const

/** Each stands here as often as it shall happen. */
const CHOOSERS: Chooser[] = Object.values({
  onControl: [12, (random, view) => click(random.pick(view.controls) ?? anywhere(random, view))],
  anywhere: [3, (random, view) => click(anywhere(random, view))],
  twice: [1, (random, view) => click(somewhere(random, view), { count: 2 })],
  right: [1, (random, view) => click(somewhere(random, view), { button: 'right' })],
  extending: [1, (random, view) => holding(random, click(somewhere(random, view)))],
  drag: [3, (random, view) => drag(somewhere(random, view), anywhere(random, view))],
  brokenDrag: [1, brokenDrag],
  wheel: [1, wheel],
  key: [3, (random) => key(random.pick(KEYS))],
  heldKey: [1, (random) => holding(random, key(random.pick(KEYS)))],
  shortcut: [2, (random) => shortcut(random.pick(SHORTCUTS))],
  typing: [2, (random) => typing(random.pick(TEXTS))],
} satisfies Record<string, [number, Chooser]>).flatMap(([times, choose]) =>
  Array(times).fill(choose),
)

export async function chooseGesture(page: Page, random: Random): Promise<Gesture> {
  const view = await lookAt(page)
  const gesture = random.pick(CHOOSERS)!(random, view)
  // The menu hears keys before anybody could stop them, and 退出 may be the marked entry.
  return view.showsExit && /Enter|Space|type " "/.test(gesture.name) ? key('ArrowUp') : gesture
}

function anywhere(random: Random, { window, paper }: View): Spot {
  const area = (random.below(2) === 0 && paper) || window
  const x = Math.round(area.x) + random.below(area.width)
  const y = Math.round(area.y) + random.below(area.height)
  return { x, y, name: `${x},${y}` }
}

function somewhere(random: Random, view: View): Spot {
  return (random.below(2) === 0 && random.pick(view.controls)) || anywhere(random, view)
}

function click({ x, y, name }: Spot, how: { count?: number; button?: 'right' } = {}): Gesture {
  return {
    name: ['click', ...Object.values(how), name].join(' '),
    // `mouse.click` sends press and release at once, and keeps the button's state from whichever
    // is answered last: on a busy computer it can take the button for still pressed.
    async make(page) {
      await page.mouse.move(x, y)
      for (let clickCount = 1; clickCount <= (how.count ?? 1); clickCount++) {
        await page.mouse.down({ button: how.button, clickCount })
        await page.mouse.up({ button: how.button, clickCount })
      }
    },
  }
}

function drag(from: Spot, to: Spot, meanwhile?: Gesture): Gesture {
  return {
    name: `drag ${from.name} to ${to.name}${meanwhile ? ` with ${meanwhile.name}` : ''}`,
    async make(page) {
      await page.mouse.move(from.x, from.y)
      await page.mouse.down()
      await page.mouse.move(to.x, to.y, { steps: 2 })
      await meanwhile?.make(page)
      await page.mouse.up()
    },
  }
}

/** A key comes while the button is still down. */
function brokenDrag(random: Random, view: View): Gesture {
  const meanwhile = random.below(2) ? key(random.pick(KEYS)) : shortcut(random.pick(SHORTCUTS))
  return drag(somewhere(random, view), anywhere(random, view), meanwhile)
}

function wheel(random: Random, view: View): Gesture {
  const { x, y, name } = anywhere(random, view)
  const deltaY = random.below(1200) - 600
  const turn: Gesture = {
    name: `wheel ${deltaY} at ${name}`,
    make: (page) => page.mouse.move(x, y).then(() => page.mouse.wheel({ deltaY })),
  }
  return random.below(2) ? turn : holding(random, turn)
}

function key(name: KeyInput): Gesture {
  return { name, make: (page) => page.keyboard.press(name) }
}

function shortcut(name: KeyInput): Gesture {
  return { name: `Ctrl+${name}`, make: (page) => pressCtrl(page, name) }
}

function typing(text: string): Gesture {
  const isTyped = /^[ -~]+$/.test(text)
  return {
    name: `type ${JSON.stringify(text.slice(0, 20))}`,
    make: ({ keyboard }) => (isTyped ? keyboard.type(text) : keyboard.sendCharacter(text)),
  }
}

function holding(random: Random, gesture: Gesture): Gesture {
  const modifier = random.pick(['Shift', 'Control'] as const)
  return {
    name: `${modifier} + ${gesture.name}`,
    async make(page) {
      await page.keyboard.down(modifier)
      await gesture.make(page)
      await page.keyboard.up(modifier)
    },
  }
}
