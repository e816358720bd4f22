import { beforeAll, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { LABEL_DEFAULTS, type ColumnRef } from '@/core/document/records'
import { loadLabelTools } from '@/core/rendering/labelTools'
import { newElement } from '@/core/templates/newElement'
import { openSheet } from '@/stores/sheet/testing/openSheet'
import { byRole, mountComponent } from '@/testing/mountComponent'
import { sampleColumns } from './libraryThumbnail'
import TemplateLibraryDialog from './TemplateLibraryDialog.vue'

beforeAll(loadLabelTools)

const fieldOf = (columnBinding: ColumnRef) =>
  newElement('field', { x: 2, y: 2 }, { columnBinding, width: 30 }, [])

function templateFile(name: string, more: object = {}) {
  const elements = [fieldOf({ columnKey: 'C', columnName: '款号' })]
  const template = { id: 't', name, elements }
  return JSON.stringify({
    version: '1.1',
    type: 'template',
    label: LABEL_DEFAULTS,
    template,
    ...more,
  })
}

it('shows the files that can be read, and hands one on bound to the sheet', async () => {
  await page.viewport(1024, 700)
  const write = vi.fn(async () => {})
  const onInsert = vi.fn()
  vi.stubGlobal('api', { log: { write } })
  openSheet(['品名', '款号'])
  const sources = {
    'library/洗标.bvkt': templateFile('水洗标'),
    'library/无尺寸.bvkt': templateFile('无尺寸', { label: undefined }),
    'library/吊牌A.BVKT': templateFile(' '),
  }
  mountComponent(TemplateLibraryDialog, { sources, onInsert })

  const names = [...document.querySelectorAll('.name')].map((name) => name.textContent)
  expect(names).toEqual(['吊牌A', '水洗标'])
  expect(write.mock.calls).toEqual([
    ['error', '合规模板库里有解析不了的文件', '{"files":["无尺寸.bvkt"]}'],
  ])
  await expect.element(byRole('library-card')).toHaveTextContent('款号')
  const paper = byRole('library-card').querySelector('.paper')
  expect([paper?.clientWidth, paper?.clientHeight]).toEqual([76, 168])

  await page.getByRole('button', { name: '水洗标' }).click()
  expect(onInsert.mock.lastCall?.[0]).toMatchObject({
    file: { template: { libraryTemplate: '洗标.bvkt' } },
    bindings: [{ status: 'byName', columnKey: 'B' }],
  })
})

it('samples each named column once, under keys that never repeat', () => {
  const names = ['', '列0', ...Array.from({ length: 28 }, (_, index) => `列${index}`)]
  const { columns, cells } = sampleColumns(
    names.map((columnName) => fieldOf({ columnKey: 'A', columnName })),
  )
  expect(cells).toEqual(names.slice(2))
  expect(columns.slice(-3).map(({ key }) => key)).toEqual(['Z', 'A26', 'B27'])
})
