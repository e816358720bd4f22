import { computed, ref, type ShallowRef } from 'vue'
import type { SheetColumn, Template } from '@/core/document/records'
import { withPresentColumns } from '@/core/templates/bindingCheck'
import type { FollowBinding } from '@/core/templates/bindingFollower'
import {
  recordRemap,
  remapElement,
  restoreElement,
  rewriteElements,
  type ColumnKeyRemap,
  type RewriteElement,
} from '@/core/templates/columnKeyRemap'
import type { TemplateDocument } from './templateDocument'

/**
 * Keeping the elements bound to their sheet columns while those move. None of this is an edit: it
 * also reaches locked templates and the states that the undo history holds.
 */
export function bindingActions(document: TemplateDocument) {
  const { templates, readOnly, rewriteTemplates, templateCommands } = document
  const holdCount = ref(0)
  let areBindingsFixed: (() => boolean) | null = null
  const copies = new Set<ShallowRef<Template | null>>()

  /**
   * Takes all bindings along with the columns of the sheet, which `changeColumns` changes. The answer
   * leads back with `restoreColumnKeys`, which answers the way forward again.
   */
  function remapColumnKeys(changeColumns: () => FollowBinding): ColumnKeyRemap {
    return rewriteAfter(changeColumns, (follow) => (element) => remapElement(element, follow))
  }

  function restoreColumnKeys(
    remap: ColumnKeyRemap,
    changeColumns: () => FollowBinding,
  ): ColumnKeyRemap {
    return rewriteAfter(changeColumns, (follow) => (element, templateId) => {
      return restoreElement(element, templateId, remap, follow)
    })
  }

  function rewriteAfter(
    changeColumns: () => FollowBinding,
    rewriteWith: (follow: FollowBinding) => RewriteElement,
  ): ColumnKeyRemap {
    const before = states()
    holdBindingChecks(() => rewriteEverywhere(rewriteWith(changeColumns())))
    return recordRemap(before, states())
  }

  /**
   * Runs synchronous work that changes templates and sheet columns together. A binding check
   * between the two would bind fields to the wrong columns, so all of them wait and run once at the
   * end.
   */
  function holdBindingChecks(work: () => void): void {
    holdCount.value++
    try {
      work()
    } finally {
      holdCount.value--
    }
  }

  /** Binds every element that may change to its columns as they are now. */
  function followColumns(columns: readonly SheetColumn[]): void {
    // A read-only copy could never be saved again once it had changed.
    if (readOnly.value || areBindingsFixed?.()) return
    rewriteEverywhere((element) => withPresentColumns(element, columns))
  }

  /** For templates that are known to be read-only before the store has been told so. */
  function fixBindingsWhile(isFixed: () => boolean): void {
    areBindingsFixed = isFixed
  }

  /** Lets a copy that is kept outside the store follow the columns too; answers how to stop. */
  function keepBound(copy: ShallowRef<Template | null>): () => void {
    copies.add(copy)
    return () => copies.delete(copy)
  }

  function rewriteEverywhere(rewriteElement: RewriteElement): void {
    const rewrite = rewriteElements(rewriteElement)
    for (const command of templateCommands()) command.rewriteSnapshots(rewrite)
    for (const copy of copies) copy.value &&= rewrite(copy.value)
    rewriteTemplates(rewrite)
  }

  /** The templates as they are, and as the undo history and the kept copies hold them. */
  function states(): Template[] {
    const past = templateCommands().flatMap((command) => command.snapshotTemplates())
    return [...templates.value, ...past, ...[...copies].flatMap((copy) => copy.value ?? [])]
  }

  return {
    remapColumnKeys,
    restoreColumnKeys,
    holdBindingChecks,
    areBindingChecksHeld: computed(() => holdCount.value > 0),
    followColumns,
    fixBindingsWhile,
    keepBound,
  }
}
