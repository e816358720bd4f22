import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it } from 'vitest'
import { createEmptyProject } from '@/core/document/fillDefaults'
import { useTemplateStore } from './templateStore'

beforeEach(() => setActivePinia(createPinia()))

const COLUMNS = [
  { key: 'A', name: '颜色', width: 65, isBlank: false },
  { key: 'B', name: '货号', width: 65, isBlank: false },
]

function exportedTemplate() {
  const store = useTemplateStore()
  const { label, templates } = createEmptyProject(45, 100)
  store.setTemplates(templates, '')
  store.addElement('text', 1, 1)
  store.addElement('field', 1, 1, { columnBinding: { columnKey: 'A', columnName: '货号' } })
  store.addElement('field', 1, 1, { columnBinding: { columnKey: 'F', columnName: '尺码' } })
  store.addElement('field', 1, 1, { columnBinding: { columnKey: 'B', columnName: '零售价' } })
  store.updateElement(store.activeTemplate?.elements.at(-1)?.id ?? '', {
    source: { mode: 'price', decimals: 2, thousandsSeparator: false },
  })
  const text = store.exportActiveTemplate(label, '1.0.0') ?? ''
  return { store, text, currentLabel: { ...label, width: 60 } }
}

it('an exported template comes back bound to the columns of the present sheet', () => {
  const { store, text, currentLabel } = exportedTemplate()
  const preview = store.inspectTemplateImport(text, currentLabel, COLUMNS)
  expect(preview.labelComparison.matches).toBe(false)
  expect(
    preview.bindings.map(({ originalColumnName, columnKey, status }) => [
      originalColumnName,
      columnKey,
      status,
    ]),
  ).toEqual([
    ['货号', 'B', 'byName'],
    ['尺码', 'F', 'lost'],
    ['零售价', 'B', 'byKey'],
  ])

  expect(store.importTemplate(preview, 'imported')).toEqual(preview.file.label)
  expect(store.importTemplate(preview)).toEqual(currentLabel)
  expect(store.templates.map(({ name, label }) => [name, label?.width])).toEqual([
    ['空白模板', 45],
    ['空白模板 2', 45],
    ['空白模板 3', 60],
  ])
  expect(store.activeTemplate?.elements).toEqual(preview.file.template.elements)
  store.undo()
  expect(store.activeTemplate?.name).toBe('空白模板 2')
})

it('an import that adds nothing answers null', () => {
  const { store, text, currentLabel } = exportedTemplate()
  const preview = store.inspectTemplateImport(text, currentLabel, COLUMNS)
  store.setReadOnly(true)
  expect(store.importTemplate(preview)).toBeNull()
  expect(store.templates).toHaveLength(1)
})
