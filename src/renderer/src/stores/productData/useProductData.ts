/*
 * Joins the product source, the link comparison, the bound files and the regular checks into one
 * store, whose parts all work on the same `source`. Between `start` and `stop`, a timer, status
 * messages, newly loaded projects and sheet replays drive them; otherwise they run when a caller
 * asks.
 */
import { defineStore } from 'pinia'
import { onScopeDispose, ref, watch } from 'vue'
import { brand } from '@brands/registry'
import type { Blocked } from '@/stores/project/projectContract'
import { projectRef } from '@/stores/project/projectLife'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { applying } from './applying'
import { createBoundFiles } from './boundFiles'
import { regularChecks } from './regularChecks'
import { createLinkDiff } from './linkDiff'
import { loading } from './loading'
import { createProductSource } from './productSource'

/**
 * 1,800,000 ms. `setInterval` waits this long before its first call too, so the timer checks
 * nothing right after `start`.
 */
export const CHECK_INTERVAL_MS = 30 * 60 * 1000

/** The online product data in the main window. Its dialogs and its banners share it. */
export const useProductData = defineStore('productData', () => {
  const project = useProjectStore()
  const sheet = useSheetStore()
  let running: { isUserBusy: Blocked; stops: (() => void)[] } | null = null

  const source = createProductSource()
  const { followReplay, ...linkDiff } = createLinkDiff(source)
  // `running` is read at each question, not now: a later `start` brings its own `isUserBusy`, and
  // while nothing runs the answer is false.
  const bound = createBoundFiles(source, () => running?.isUserBusy() ?? false)
  const { checkOpenedProject, ...checks } = regularChecks(source, linkDiff, bound)

  /** While `isUserBusy` holds, the open file is not rewritten. */
  function start(isUserBusy: Blocked): void {
    // A second `start` without a `stop` changes nothing: the first timer and the first
    // `isUserBusy` stay.
    if (running || !brand.features.onlineDataSource) return
    const timer = setInterval(checks.check, CHECK_INTERVAL_MS)
    // Whatever is begun here needs its ending in this list, since `stop` knows of nothing else.
    const stops = [
      () => clearInterval(timer),
      api.dataSource.onStatusChanged(source.takeStatus),
      watch(() => project.loadGeneration, checkOpenedProject, { immediate: true }),
      watch(() => sheet.replayCount, followReplay),
    ]
    running = { isUserBusy, stops }
  }

  // May be called twice or before `start`; afterwards `start` works again.
  function stop(): void {
    running?.stops.forEach((end) => end())
    running = null
  }
  onScopeDispose(stop)

  return {
    status: source.status,
    enabled: source.enabled,
    loggedIn: source.loggedIn,
    isSyncing: source.isSyncing,
    /** Changes whenever the local rows may have. */
    rowsKey: source.cacheKey,
    loadDialogOpen: projectRef(false),
    updateDialogOpen: projectRef(false),
    autoDialogOpen: ref(false),
    bindings: bound.bindings,
    bindingResults: bound.bindingResults,
    loadBindings: bound.loadBindings,
    start,
    stop,
    allRemoteRows: source.allRemoteRows,
    cancelLogin: () => api.dataSource.cancelLogin(),
    cancelSync: () => api.dataSource.cancelSync(),
    ...checks,
    ...linkDiff,
    ...loading(source, linkDiff),
    ...applying(source, linkDiff),
  }
})
