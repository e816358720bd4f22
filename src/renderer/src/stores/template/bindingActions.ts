import { computed, ref } from 'vue'
import type { BindingReport } from '@/core/document/columnBinding'
import { followedElements } from '@/core/templates/bindingCheck'
import {
  recordRemap,
  remapElement,
  restoreElement,
  rewriteElements,
  type ColumnKeyRemap,
  type MapColumnKey,
  type RewriteElement,
  type TemplateStates,
} from '@/core/templates/columnKeyRemap'
import type { TemplateDocument } from './templateDocument'

/**
 * Keeping the elements bound to their sheet columns while those move. None of this is an edit: it
 * also reaches locked templates and the states that the undo history holds.
 */
export function bindingActions(document: TemplateDocument) {
  const { templates, readOnly, rewriteTemplates, templateCommands } = document
  const holdCount = ref(0)

  function remapColumnKeys(mapKey: MapColumnKey): ColumnKeyRemap {
    return recorded(() => rewriteEverywhere((element) => remapElement(element, mapKey)))
  }

  function restoreColumnKeys(remap: ColumnKeyRemap, inverseKey: MapColumnKey): void {
    rewriteEverywhere((element, templateId) =>
      restoreElement(element, templateId, remap, inverseKey),
    )
  }

  /**
   * Runs synchronous work that changes templates and sheet columns together. A binding check
   * between the two would bind fields to the wrong columns, so all of them wait and run once at the
   * end. The answer holds what they rewrote then, to be taken back with `restoreColumnKeys`.
   */
  function holdBindingChecks(work: () => void): ColumnKeyRemap {
    holdCount.value++
    let rewritten: ColumnKeyRemap
    try {
      work()
    } finally {
      rewritten = recorded(() => holdCount.value--)
    }
    return rewritten
  }

  /** For binding checks: moves what they found under another key, if it may change. */
  function followColumns(report: BindingReport): void {
    const followed = followedElements(report)
    // A read-only copy could never be saved again once it had changed.
    if (readOnly.value || followed.size === 0) return
    rewriteTemplates(rewriteElements((element) => followed.get(element) ?? element))
  }

  function rewriteEverywhere(rewriteElement: RewriteElement): void {
    const rewrite = rewriteElements(rewriteElement)
    for (const command of templateCommands()) command.rewriteSnapshots(rewrite)
    rewriteTemplates(rewrite)
  }

  function recorded(rewrite: () => void): ColumnKeyRemap {
    const before = states()
    rewrite()
    return recordRemap(before, states())
  }

  function states(): TemplateStates {
    const past = templateCommands().flatMap((command) => command.snapshotTemplates())
    return { live: templates.value, past }
  }

  return {
    remapColumnKeys,
    restoreColumnKeys,
    holdBindingChecks,
    areBindingChecksHeld: computed(() => holdCount.value > 0),
    followColumns,
  }
}
