import { computed, markRaw, ref, shallowRef, triggerRef } from 'vue'
import { appConfig } from '@/config/appConfig'
import { scene } from '@/config/scene'
import { inferBarcodeFormat } from '@/core/document/barcodeFormat'
import type { Template } from '@/core/document/records'
import { CommandStack, type StepResult } from '@/core/history/commandStack'
import { clone, newId, now } from '@/core/identifiers'
import { TemplateCommand } from '@/core/templates/templateCommand'
import {
  isEmptyDelta,
  replayDelta,
  type DeltaSide,
  type TemplateDelta,
} from '@/core/templates/templateDelta'
import { TemplateDraft } from '@/core/templates/templateDraft'

interface DocumentState {
  /** Replaced as a whole; a template that did not change stays the same object. */
  readonly templates: readonly Template[]
  readonly activeTemplateId: string
  /** Only elements of the active template. */
  readonly selectedIds: readonly string[]
}

interface TemplateLoadResult {
  blankTemplateCreated: boolean
  activeTemplateRepaired: boolean
}

interface CommitOptions {
  mergeKey?: string | null
  /** A held key repeats the edit before. */
  isRepeated?: boolean
  /** The one locked template that this step may change. */
  unlockingId?: string
}

export type TemplateDocument = ReturnType<typeof createTemplateDocument>

/** The state behind the template store, and `commit`, the one door for its changes. */
export function createTemplateDocument() {
  // One record, so that no observer ever sees new templates with an old selection.
  const state = shallowRef<DocumentState>({ templates: [], activeTemplateId: '', selectedIds: [] })
  // Shown when the history has the step: a binding check that follows corrects its states too.
  let replayed = state.value
  const readOnly = ref(false)
  let loadCount = 0
  // Triggered by hand after each step: the stack itself is not observable.
  const history = shallowRef(markRaw(new CommandStack()))

  const templates = computed(() => state.value.templates)
  const activeTemplateId = computed(() => state.value.activeTemplateId)
  const selectedIds = computed(() => state.value.selectedIds)
  const activeTemplate = computed(() => templateById(activeTemplateId.value) ?? null)
  const activeBarcodeFormat = computed(() =>
    activeTemplate.value ? inferBarcodeFormat(activeTemplate.value) : 'CODE128',
  )
  // A step back could take a locked template to a state without its lock.
  const keepsHistory = computed(
    () => !readOnly.value && !templates.value.some(({ passwordLock }) => passwordLock),
  )
  const canUndo = computed(() => keepsHistory.value && history.value.canUndo)
  const canRedo = computed(() => keepsHistory.value && history.value.canRedo)

  function templateById(id: string): Template | undefined {
    return templates.value.find((template) => template.id === id)
  }

  /** False: refused, and nothing has changed. */
  function commit(
    label: string,
    change: (draft: TemplateDraft) => void,
    { mergeKey = null, isRepeated, unlockingId }: CommitOptions = {},
  ): boolean {
    if (readOnly.value) return false
    const draft = new TemplateDraft(templates.value, activeTemplateId.value)
    change(draft)
    const delta = draft.delta()
    const isBehindLock = delta.changes.some(
      ({ id, before }) => before?.passwordLock && id !== unlockingId,
    )
    // Copies of copies grow quickly, and no file is opened that has more.
    const hasTooMany = delta.changes.some(
      ({ after }) => (after?.elements.length ?? 0) > appConfig.maxTemplateElements,
    )
    if (isBehindLock || hasTooMany) return false
    if (isEmptyDelta(delta)) return true
    const command = new TemplateCommand(label, delta, replay, mergeKey, isRepeated)
    return finishStep(history.value.push(command))
  }

  function undo(): boolean {
    return keepsHistory.value && finishStep(history.value.undo())
  }

  function redo(): boolean {
    return keepsHistory.value && finishStep(history.value.redo())
  }

  function replay(delta: TemplateDelta, side: DeltaSide): void {
    replayed = {
      templates: replayDelta(templates.value, delta, side),
      activeTemplateId: side === 'after' ? delta.activeAfter : delta.activeBefore,
      selectedIds: selectedIds.value,
    }
  }

  function finishStep(result: StepResult): boolean {
    if (result === true) show(replayed)
    triggerRef(history)
    return result === true
  }

  function show(next: DocumentState): void {
    const active = next.templates.find(({ id }) => id === next.activeTemplateId)
    const elementIds = new Set(active?.elements.map(({ id }) => id))
    const kept = next.selectedIds.filter((id) => elementIds.has(id))
    state.value = { ...next, selectedIds: kept }
  }

  /** Loads a project's templates: the history and the selection belong to the one before. */
  function setTemplates(loaded: readonly Template[], requestedId: unknown): TemplateLoadResult {
    loadCount++
    const next = loaded.length === 0 ? [blankTemplate()] : clone(loaded)
    const requested = next.find(({ id }) => id === requestedId && id.trim() !== '')
    show({
      templates: next,
      activeTemplateId: (requested ?? next[0])?.id ?? '',
      selectedIds: [],
    })
    clearHistory()
    return { blankTemplateCreated: loaded.length === 0, activeTemplateRepaired: !requested }
  }

  /** For slow work: true until other templates are loaded, which may have the same ids. */
  function stillLoaded(): () => boolean {
    const start = loadCount
    return () => loadCount === start
  }

  function setReadOnly(value: boolean): void {
    readOnly.value = value
    if (!value) return
    clearHistory()
    setSelection([])
  }

  function clearHistory(): void {
    history.value.clear()
    triggerRef(history)
  }

  function setSelection(ids: readonly string[]): void {
    show({ ...state.value, selectedIds: [...new Set(ids)] })
  }

  /** No edit: it works in read-only and locked templates and cannot be undone. */
  function setActiveTemplate(id: string): boolean {
    if (id === activeTemplateId.value || !templateById(id)) return false
    show({ ...state.value, activeTemplateId: id, selectedIds: [] })
    return true
  }

  /**
   * Past `commit`, for bindings that follow the sheet's columns: no undo step, and locked templates
   * change with the others.
   */
  function rewriteTemplates(rewrite: (template: Template) => Template): void {
    const rewritten = templates.value.map(rewrite)
    const isChanged = rewritten.some((template, index) => template !== templates.value[index])
    if (isChanged) state.value = { ...state.value, templates: rewritten }
  }

  /** The steps that hold templates in the state before and after them. */
  function templateCommands(): TemplateCommand[] {
    return history.value.commands().filter((command) => command instanceof TemplateCommand)
  }

  return {
    templates,
    activeTemplateId,
    selectedIds,
    activeTemplate,
    activeBarcodeFormat,
    keepsHistory,
    canUndo,
    canRedo,
    history: computed(() => history.value),
    readOnly: computed(() => readOnly.value),
    templateById,
    commit,
    undo,
    redo,
    setTemplates,
    stillLoaded,
    setReadOnly,
    setSelection,
    setActiveTemplate,
    rewriteTemplates,
    templateCommands,
  }
}

function blankTemplate(): Template {
  const time = now()
  return {
    id: newId('template'),
    name: scene.designer.defaultTemplateName,
    createdAt: time,
    updatedAt: time,
    elements: [],
  }
}
