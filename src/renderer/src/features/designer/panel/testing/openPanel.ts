import { page } from 'vitest/browser'
import { nextTick, type Component } from 'vue'
import type { ElementType } from '@/core/document/records'
import { patchElement, type ElementPatch } from '@/core/elements/normalizeElement'
import { newElement } from '@/core/templates/newElement'
import { useProjectStore } from '@/stores/project/projectStore'
import { openSheet } from '@/stores/sheet/testing/openSheet'
import { useTemplateStore } from '@/stores/template/templateStore'
import { mountComponent } from '@/testing/mountComponent'
import PropertyPanel from '../PropertyPanel.vue'

export type ElementSketch = ElementPatch & { type: ElementType }

/** The panel, or another part of the designer, with these elements selected. Their ids: e0, e1 … */
export function openPanel(sketches: readonly ElementSketch[], part: Component = PropertyPanel) {
  const { store: sheet } = openSheet(['款号', '条码'], ['001', '690123456789'], ['__proto__', ''])
  const project = useProjectStore()
  const store = useTemplateStore()
  const made = sketches.map((sketch, index) =>
    patchElement(newElement(sketch.type, { x: 0, y: 0 }, {}, []), { id: `e${index}`, ...sketch }),
  )
  store.setTemplates(
    store.templates.map((template) => ({ ...template, elements: made })),
    '',
  )
  store.setSelection(made.map(({ id }) => id))
  const { host } = mountComponent(part)
  host.style.width = '264px'
  host.tabIndex = -1
  host.dataset.keyboardPane = 'label'

  const elements = () => store.activeTemplate?.elements ?? []
  return {
    store,
    sheet,
    project,
    elements,
    first: () => elements()[0],
    text: () => host.innerText,
    notes: async () => {
      await nextTick()
      return [...host.querySelectorAll<HTMLElement>('.callout')].map((note) => note.innerText)
    },
    /** Takes all of them back. */
    undoSteps() {
      let count = 0
      while (store.undo()) count++
      return count
    },
  }
}

export const field = (label: string) => page.getByRole('textbox', { name: new RegExp(`^${label}`) })
export const button = (name: string) => page.getByRole('button', { name, exact: true })
export const toggle = (name: string) => page.getByRole('radio', { name, exact: true })
export const showTab = (name: string) => page.getByRole('tab', { name }).click()
export const list = (label: string) => page.getByLabelText(label, { exact: true })

export async function choose(label: string, option: string): Promise<void> {
  await list(label).click()
  await page.getByText(option, { exact: true }).last().click()
}
