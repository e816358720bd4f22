/*
 * Keeps the state of one preview in refs that belong to a single call of `previewState`. `show`
 * replaces the content and puts page, issues and preparation back to their beginnings, so it has
 * to run before anything is recorded for the new content; zoom and page count outlast it. Most
 * values go out as computed ones and change through the functions here, while `currentPage` and
 * `zoom` are handed out as writable refs.
 */
import { computed, ref, shallowReactive, shallowRef } from 'vue'
import type { PreviewSnapshot } from '@bridge/records'
import { appConfig } from '@/config/appConfig'
import { clamp } from '@/core/clamp'
import type { LabelIssue } from '@/core/rendering/types'
import { indexOr } from '@/core/serial/rowOrigin'

/** The rendering problems of one previewed label. */
export interface PieceIssueRecord {
  /**
   * The key in the issue map, so a piece has one record at most.
   */
  readonly pieceIndex: number
  readonly pageIndex: number
  readonly rowId: string
  /** As the user counts. */
  readonly rowNumber: number
  /**
   * An empty list removes the record of its piece.
   */
  readonly issues: readonly LabelIssue[]
}

/** The progress of the preview's rendering in the background. */
interface PrintPreparation {
  readonly state: 'idle' | 'running' | 'done' | 'cancelled'
  readonly done: number
  readonly total: number
}

type Previewed = Pick<PreviewSnapshot, 'label' | 'template' | 'rowNumbers'>

/**
 * Shared by all previews, so progress is set by replacing the object, never by changing its
 * fields.
 */
const NOT_PREPARED: PrintPreparation = { state: 'idle', done: 0, total: 0 }

/** What the preview window shows, and where the user is in it. */
export function previewState() {
  const shown = shallowRef<Previewed | null>(null)
  // The outer ref notices a new map, the shallow reactive map notices added and removed entries.
  // Changes inside a record go unnoticed: replace the record instead.
  const pieceIssues = shallowRef(shallowReactive(new Map<number, PieceIssueRecord>()))
  const preparation = shallowRef(NOT_PREPARED)
  const totalPages = ref(0)
  const currentPage = ref<number>(appConfig.previewInitialPage)
  const zoom = ref<number>(appConfig.previewZoomDefault)

  function show({ label, template, rowNumbers }: Previewed): void {
    // Copies the three fields, so the rest of a snapshot is not held in memory through this ref.
    shown.value = { label, template, rowNumbers }
    currentPage.value = appConfig.previewInitialPage
    clearPieceIssues()
    preparation.value = NOT_PREPARED
  }

  function recordPieceIssues(record: PieceIssueRecord): void {
    // If piece 4 had two issues and renders without any the next time, its entry goes and
    // `issuePieceCount` drops by one.
    if (record.issues.length === 0) pieceIssues.value.delete(record.pieceIndex)
    else pieceIssues.value.set(record.pieceIndex, record)
  }

  function clearPieceIssues(): void {
    // An empty map stays in place, which spares its readers an update without any change.
    if (pieceIssues.value.size > 0) pieceIssues.value = shallowReactive(new Map())
  }

  return {
    show,
    label: computed(() => shown.value?.label ?? null),
    template: computed(() => shown.value?.template ?? null),
    /** Null when the sheet on display is the user's own. */
    rowNumbers: computed(() => shown.value?.rowNumbers ?? null),
    pieceIssues: computed((): ReadonlyMap<number, PieceIssueRecord> => pieceIssues.value),
    issuePieceCount: computed(() => pieceIssues.value.size),
    preparation: computed(() => preparation.value),
    totalPages: computed(() => totalPages.value),
    /** From 1. */
    currentPage,
    zoom,
    setZoom(factor: number): void {
      // NaN and the infinities leave the zoom as it is; a finite factor beyond a limit is set to
      // that limit.
      if (!Number.isFinite(factor)) return
      zoom.value = clamp(factor, appConfig.previewZoomMin, appConfig.previewZoomMax)
    },
    setCurrentPage(page: number): void {
      // Pages count from 1, so 0, negative numbers and fractions leave the current page as it is.
      if (Number.isInteger(page) && page >= 1) currentPage.value = page
    },
    setTotalPages(count: number): void {
      totalPages.value = indexOr(count, 0)
    },
    recordPieceIssues,
    clearPieceIssues,
    setPreparation(next: PrintPreparation): void {
      preparation.value = next
    },
  }
}
