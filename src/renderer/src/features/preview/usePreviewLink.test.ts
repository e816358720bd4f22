import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import type { PreviewSnapshot } from '@bridge/records'
import { useCommandStore } from '@/stores/commands/commandStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useStatusStore } from '@/stores/ui/statusStore'
import { previewWindowOpenFailed } from '@/utils/errorMessages'
import { usePreviewLink } from './usePreviewLink'

let requests: string[]
let isPreviewOpen: boolean
/** What the main process asks for before a job begins there. */
let update: () => Promise<void>
const openPreview = vi.fn(async () => void requests.push('open'))

beforeEach(() => {
  requests = []
  isPreviewOpen = true
  vi.useFakeTimers()
  const notifySheetChanged = async ({ printConfig }: PreviewSnapshot) =>
    void requests.push(`snapshot up to row ${printConfig.rangeEnd}`)
  vi.stubGlobal('api', {
    designer: { notifySheetChanged },
    window: { openPreview, isPreviewOpen: async () => isPreviewOpen },
    preview: {
      onPrintingChanged: () => () => {},
      onJobResult: () => () => {},
      onLocateRow: () => () => {},
      onUpdateWanted: (wanted: typeof update) => ((update = wanted), () => {}),
    },
    log: { write: async () => {} },
  })
  setActivePinia(createPinia())
  const scope = effectScope()
  scope.run(usePreviewLink)
  return () => {
    scope.stop()
    vi.useRealTimers()
    vi.unstubAllGlobals()
  }
})

function edit(rangeEnd: number) {
  const sheet = useSheetStore()
  sheet.setPrintConfig({ ...sheet.printConfig, rangeEnd })
}

it('sends one snapshot after a burst of edits, and none for an edit that was refused', async () => {
  for (const rangeEnd of [2, 3, 4]) {
    edit(rangeEnd)
    await vi.advanceTimersByTimeAsync(199)
  }
  expect(requests).toEqual([])
  await vi.advanceTimersByTimeAsync(5)
  useSheetStore().appendRows([])
  await vi.runAllTimersAsync()
  expect(requests).toEqual(['snapshot up to row 4'])
})

it.each([0, 199, 200])('sends what a start waits for at once, %i ms behind an edit', async (ms) => {
  edit(2)
  await vi.advanceTimersByTimeAsync(ms)
  await update()
  expect(requests).toEqual(['snapshot up to row 2'])
  await update()
  await vi.runAllTimersAsync()
  expect(requests).toHaveLength(1)
})

it('copies no sheet for a preview that is not open, but for one that opens', async () => {
  isPreviewOpen = false
  edit(2)
  await vi.runAllTimersAsync()
  expect(requests).toEqual([])

  openPreview.mockImplementationOnce(async () => {
    edit(3)
    await vi.advanceTimersByTimeAsync(300)
  })
  useCommandStore().run('printPreview')
  await vi.runAllTimersAsync()
  expect(requests).toEqual(['snapshot up to row 2', 'snapshot up to row 3'])
})

it('sends the snapshot before it opens the window, and none after it', async () => {
  edit(2)
  await nextTick()
  useCommandStore().run('printPreview')
  await vi.runAllTimersAsync()
  expect(requests).toEqual(['snapshot up to row 2', 'open'])
})

it('says that the window did not open, until it does', async () => {
  openPreview.mockRejectedValueOnce(new Error('no memory'))
  for (const expected of [previewWindowOpenFailed, '']) {
    useCommandStore().run('printPreview')
    await vi.runAllTimersAsync()
    expect(useStatusStore().windowError).toBe(expected)
  }
})
