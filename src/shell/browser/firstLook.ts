import { nativeWindows } from '../native/nativeWindows'
import type { TitleBars, WindowHandle } from '../native/windowSystem'
import { windowNameOf } from './browserProfile'

/** The browser names a window some 40 ms before it shows it. */
const LOOK_EVERY_MS = 5
/** A page has loaded by then, and brought its icon if it has one. */
const ICON_WAIT_MS = 10_000

export interface FirstLook {
  title: string
  isFrameless?: boolean
}

/**
 * Until its first page is there, the browser gives a window its own icon and the page's path as a
 * title, and no flag changes that. Both are replaced before the window is shown.
 * Answers how to stop looking for the window.
 */
export function dressOnSight(address: string, { title, isFrameless }: FirstLook): () => void {
  const windows = nativeWindows()
  const titleBars = windows?.titleBars
  const newWindows = titleBars?.watchNewWindows()
  const name = windowNameOf(address)
  const timer = newWindows && setInterval(look, LOOK_EVERY_MS)

  function look() {
    const window = newWindows?.().find((made) => made.title === name)?.handle
    if (!window || !titleBars) return
    clearInterval(timer)
    titleBars.setTitle(window, title)
    titleBars.hideIcon(window)
    if (isFrameless) windows?.removeFrame(window)
    else hideStandInIcon(titleBars, window)
  }

  return () => {
    // On a busy computer the browser's report may overtake our first look.
    look()
    clearInterval(timer)
  }
}

/**
 * For any page that is still loading the browser shows a grey icon; those of our pages have colours.
 * Their order tells nothing: a program that is held up misses some.
 */
function hideStandInIcon(titleBars: TitleBars, window: WindowHandle) {
  const timer = setInterval(() => {
    const icon = titleBars.iconOf(window)
    if (icon === 'grey') titleBars.hideIcon(window)
    else if (icon === 'coloured') clearInterval(timer)
  }, LOOK_EVERY_MS).unref()
  setTimeout(clearInterval, ICON_WAIT_MS, timer).unref()
}
