import type { WindowSystem } from './windowSystem'
import { connectToX11, type X11Connection } from './x11Connection'

const ADD_STATE = 1
/** Flags, functions, decorations, input mode and status: only the third holds, and it says none. */
const NO_DECORATIONS = [2, 0, 0, 0, 0]
/** One transparent dot. */
const CLEAR_ICON = [1, 1, 0]

export function openX11Windows(): WindowSystem | null {
  const x11 = connectToX11()
  if (!x11) return null

  return {
    windowsOf: (pid) =>
      topWindows(x11)
        .filter((window) => x11.numbers(window, '_NET_WM_PID')[0] === pid)
        .map((window) => ({
          handle: BigInt(window),
          title: x11.text(window, '_NET_WM_NAME'),
          ...x11.size(window),
        })),
    workArea() {
      const [x = 0, y = 0, width, height] = x11.numbers(x11.root, '_NET_WORKAREA')
      return width && height ? { x, y, width, height } : { x, y, ...x11.size(x11.root) }
    },
    keepAbove(window, owner, { isModal }) {
      x11.setNumbers(Number(window), 'WM_TRANSIENT_FOR', 'WINDOW', [Number(owner)])
      if (!isModal) return
      const modal = x11.atom('_NET_WM_STATE_MODAL')
      x11.tellWindowManager(Number(window), '_NET_WM_STATE', [ADD_STATE, modal])
    },
    hideFromTaskbar(window) {
      const state = x11.atom('_NET_WM_STATE_SKIP_TASKBAR')
      x11.tellWindowManager(Number(window), '_NET_WM_STATE', [ADD_STATE, state])
    },
    removeFrame(window) {
      x11.setNumbers(Number(window), '_MOTIF_WM_HINTS', '_MOTIF_WM_HINTS', NO_DECORATIONS)
    },
    titleBars: {
      watchNewWindows() {
        const earlier = new Set(allWindows(x11))
        return () =>
          allWindows(x11)
            .filter((window) => !earlier.has(window))
            .map((window) => ({ handle: BigInt(window), title: x11.text(window, '_NET_WM_NAME') }))
      },
      setTitle: (window, title) => x11.setText(Number(window), '_NET_WM_NAME', title),
      iconOf(window) {
        const dots = x11.numbers(Number(window), '_NET_WM_ICON').filter(isSolid)
        if (dots.length === 0) return null
        return dots.some(isColoured) ? 'coloured' : 'grey'
      },
      hideIcon: (window) => x11.setNumbers(Number(window), '_NET_WM_ICON', 'CARDINAL', CLEAR_ICON),
    },
  }
}

/** Dots are alpha, red, green and blue. The faint ones at an edge have lost their true colour. */
const isSolid = (dot: number) => dot >>> 24 > 127

function isColoured(dot: number): boolean {
  const light = [16, 8, 0].map((shift) => (dot >>> shift) & 255)
  return Math.max(...light) - Math.min(...light) > 40
}

/** A window manager puts windows into frames of its own, and lists them. */
function topWindows(x11: X11Connection): number[] {
  const hasManager = x11.numbers(x11.root, '_NET_SUPPORTING_WM_CHECK').length > 0
  return hasManager ? x11.numbers(x11.root, '_NET_CLIENT_LIST') : x11.children(x11.root)
}

/** Those that are not yet shown stand beside the window manager's frames. */
function allWindows(x11: X11Connection): number[] {
  return [...x11.children(x11.root), ...x11.numbers(x11.root, '_NET_CLIENT_LIST')]
}
