import type { LabelElement } from '@/core/document/records'
import { useTemplateStore } from '@/stores/template/templateStore'
import { useSelectedElements } from './useSelectedElements'

type Styles = Required<Pick<LabelElement, 'text' | 'barcode' | 'qrcode' | 'shape'>>

/** One style record of all selected elements, read and written as if they were one. */
export function useSelectedStyle<Key extends keyof Styles>(key: Key) {
  type Style = Styles[Key]
  const store = useTemplateStore()
  const selection = useSelectedElements()

  /** Undefined where the elements differ. `absent` stands for a field that a style lacks. */
  function shared<Field extends keyof Style>(field: Field, absent?: Style[Field]) {
    const [first, ...others] = selection.elements.value.map((styles: Partial<Styles>) => {
      const style: Style | undefined = styles[key]
      return style?.[field] ?? absent
    })
    return others.every((value) => value === first) ? first : undefined
  }

  /** Every other field keeps the value that each element has. */
  function write(patch: Partial<Style>): void {
    store.updateElements(selection.ids.value, { [key]: patch })
  }

  return { ...selection, shared, write }
}
