import { describe, expect, it, vi } from 'vitest'
import { fail, ok, type CloudResult } from '@bridge/cloud/cloudResult'
import { indexToColumnKey } from '@/core/document/columnKeys'
import { useVersionPicker } from './useVersionPicker'
import type { VersionPickerSettings } from './versionChoice'

const item = (id: string, more = {}) => ({
  id,
  name: id,
  currentVersionNo: 2,
  archivedAt: null,
  ...more,
})

const columnsNamed = (names: readonly string[]) =>
  names.map((name, index) => ({ key: indexToColumnKey(index), name }))

/** Every dataset has been published twice. */
function versionsOf(itemId: string) {
  return [
    ['零售价', '数量', '条码'],
    ['货号', '零售价', '数量'],
  ].map((names, index) => ({
    id: `${itemId}${index + 1}`,
    versionNo: index + 1,
    columns: columnsNamed(names),
  }))
}

async function openPicker(templates: object[], settings: VersionPickerSettings = {}) {
  const listTemplateVersions = vi.fn(async (id: string): Promise<CloudResult<object[]>> =>
    ok(id === '空' ? [] : versionsOf(id)),
  )
  vi.stubGlobal('api', {
    cloud: {
      listTemplates: async () => ok(templates),
      listDatasets: async () => ok([item('秋'), item('冬')]),
      listTemplateVersions,
      listDatasetVersions: async (id: string) => ok(versionsOf(id)),
    },
  })
  const picker = useVersionPicker(settings)
  await expect.poll(() => picker.isLoading.value).toBe(false)
  return { ...picker, listTemplateVersions }
}

it('starts from the earlier revision, with free templates in place of those that are gone', async () => {
  const templates = [
    item('水洗'),
    item('吊牌'),
    item('合格'),
    item('空'),
    item('旧', { archivedAt: '2026-01-01T00:00:00.000Z' }),
    item('新', { currentVersionNo: 0 }),
  ]
  const initial = {
    templateId: '合格',
    extraTemplates: ['空', '旧', '合格', '吊牌'].map((templateId) => ({ templateId })),
    datasetId: '没了',
    datasetVersionId: '没了2',
    printConfig: { qtyColumnKey: null, barcodeColumnKey: null },
  }
  const picker = await openPicker(templates, { initial, allowExtraTemplates: true })

  expect(picker.extras.value.map(({ list }) => list.itemId)).toEqual(['空', '吊牌', '水洗'])
  expect(picker.choice.value).toMatchObject({
    templateVersionId: '合格2',
    datasetVersionId: '冬2',
    extraTemplates: [{ templateVersionId: '吊牌2' }, { templateVersionId: '水洗2' }],
    incompleteExtras: true,
  })
  expect(picker.canAddExtra.value).toBe(false)
  picker.removeExtra(picker.extras.value[0]!)
  expect(picker.templatesFor(picker.template).map(({ id }) => id)).toEqual(['合格', '空'])
  expect(picker.choice.value?.incompleteExtras).toBe(false)
})

it('offers nine extra templates at most', async () => {
  const picker = await openPicker(Array.from({ length: 12 }, (_, index) => item(`模${index}`)))
  while (picker.canAddExtra.value) picker.addExtra()
  expect(picker.extras.value).toHaveLength(9)
})

it('takes only the answer for the template that is selected', async () => {
  const picker = await openPicker([item('吊牌'), item('合格')])
  let answer!: (result: CloudResult<object[]>) => void
  picker.listTemplateVersions.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  const overtaken = picker.template.select('合格')
  expect(picker.choice.value).toBeNull()
  await picker.template.select('吊牌')
  answer(ok(versionsOf('合格')))
  await overtaken
  expect(picker.choice.value?.templateVersionId).toBe('吊牌2')

  picker.listTemplateVersions.mockResolvedValueOnce(fail('NETWORK_OFFLINE'))
  await picker.template.select('合格')
  expect([picker.hasFailed.value, picker.choice.value]).toEqual([true, null])
})

describe('the columns', () => {
  const settings = (qtyColumnKey: string | null, ...names: string[]): VersionPickerSettings => ({
    openSheet: {
      columns: columnsNamed(names),
      printConfig: { qtyColumnKey, barcodeColumnKey: 'A' },
    },
  })

  it('are those of the open sheet by their names, wherever a version has them', async () => {
    const picker = await openPicker([item('吊牌')], settings('B', '条码', '数量'))
    const columns = () => [picker.choice.value?.qtyColumnKey, picker.choice.value?.barcodeColumnKey]
    expect(columns()).toEqual(['C', null])
    picker.qtyColumnKey.value = 'B'
    picker.dataset.versionId = '冬1'
    expect(columns()).toEqual(['A', 'C'])
    picker.qtyColumnKey.value = null
    picker.dataset.versionId = '冬2'
    expect(columns()).toEqual([null, null])
    await picker.dataset.select('秋')
    expect(columns()).toEqual(['C', null])
  })

  it.each([
    { name: 'an empty project', opened: settings(null) },
    { name: 'no project', opened: {} },
  ])('are found by their names beside $name', async ({ opened }) => {
    const picker = await openPicker([item('吊牌')], opened)
    picker.dataset.versionId = '冬1'
    expect(picker.choice.value).toMatchObject({ qtyColumnKey: 'B', barcodeColumnKey: 'C' })
  })

  it.each([
    { name: 'stays the column of the revision before', qtyColumnKey: 'A', expected: 'B' },
    { name: 'stays none like in the revision before', qtyColumnKey: null, expected: null },
  ])('for the quantity $name', async ({ qtyColumnKey, expected }) => {
    const printConfig = { qtyColumnKey, barcodeColumnKey: null }
    const initial = { templateId: '吊牌', datasetId: '秋', datasetVersionId: '秋1', printConfig }
    const picker = await openPicker([item('吊牌')], { ...settings('A', '数量'), initial })
    expect(picker.choice.value?.qtyColumnKey).toBe(expected)
    await picker.dataset.select('冬')
    expect(picker.choice.value?.qtyColumnKey).toBe(expected)
  })
})
