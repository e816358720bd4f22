import { computed, ref } from 'vue'
import { appConfig } from '@/config/appConfig'

/** The pane above the sheet shows the control bar or the design pane. */
export type UpperPaneMode = 'control' | 'design'

const MODE_KEY = 'preferences.upperPaneMode'
/** They hold heights in pixels; the name is that of an older version. */
const HEIGHT_KEYS = { control: 'splitRatio.control', design: 'splitRatio.design' } as const

const { control, design } = appConfig.upperPane

/** Its mode, and the height that the user gave it in each of them. */
export function upperPane() {
  const mode = ref<UpperPaneMode>('control')
  const upperHeights = ref<Record<UpperPaneMode, number>>({
    control: control.defaultHeight,
    design: design.defaultHeight,
  })
  const designLocked = ref(false)

  function setMode(next: UpperPaneMode): void {
    if (next === mode.value || !isOpen(next)) return
    mode.value = next
    remember(MODE_KEY, next)
  }

  function isOpen(wanted: UpperPaneMode): boolean {
    return wanted === 'control' || !designLocked.value
  }

  /** The remembered mode stays: it holds again once the lock is gone. */
  function setDesignLocked(isLocked: boolean): void {
    designLocked.value = isLocked
    if (isLocked) mode.value = 'control'
  }

  function setUpperHeight(px: number): void {
    const height = usableHeight(mode.value, px)
    if (height === upperHeights.value[mode.value]) return
    upperHeights.value = { ...upperHeights.value, [mode.value]: height }
    remember(HEIGHT_KEYS[mode.value], height)
  }

  /** Labels without elements want designing first. */
  function showOpenedProject(hasElements: boolean): void {
    setMode(hasElements ? 'control' : 'design')
  }

  async function load(): Promise<void> {
    const stored = await readStored()
    if (!stored) return
    if (isMode(stored.mode) && isOpen(stored.mode)) mode.value = stored.mode
    upperHeights.value = {
      control: isNumber(stored.control)
        ? usableHeight('control', stored.control)
        : upperHeights.value.control,
      design: isNumber(stored.design)
        ? usableHeight('design', stored.design)
        : designHeightFor(window.innerHeight),
    }
  }

  return {
    mode: computed(() => mode.value),
    upperHeights: computed(() => upperHeights.value),
    upperHeight: computed(() => upperHeights.value[mode.value]),
    upperMinHeight: computed(() => appConfig.upperPane[mode.value].minHeight),
    designLocked: computed(() => designLocked.value),
    setMode,
    setDesignLocked,
    showOpenedProject,
    setUpperHeight,
    load,
  }
}

async function readStored() {
  try {
    const [mode, controlHeight, designHeight] = await Promise.all([
      api.store.get(MODE_KEY),
      api.store.get(HEIGHT_KEYS.control),
      api.store.get(HEIGHT_KEYS.design),
    ])
    return { mode, control: controlHeight, design: designHeight }
  } catch {
    return null
  }
}

/** A layout that could not be remembered is no reason to disturb anybody. */
function remember(key: string, value: unknown): void {
  api.store.set(key, value).catch(() => {})
}

function usableHeight(mode: UpperPaneMode, px: number): number {
  return Math.max(appConfig.upperPane[mode].minHeight, Math.round(px))
}

/** A label of 100 mm needs room, which a large window has. */
function designHeightFor(windowHeight: number): number {
  const wanted = isNumber(windowHeight) ? Math.round(windowHeight * design.defaultWindowRatio) : 0
  return Math.max(design.defaultHeight, wanted)
}

function isMode(value: unknown): value is UpperPaneMode {
  return value === 'control' || value === 'design'
}

function isNumber(value: unknown): value is number {
  return Number.isFinite(value)
}
