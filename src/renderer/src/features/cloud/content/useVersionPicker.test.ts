import { expect, it, vi } from 'vitest'
import { fail, ok, type CloudResult } from '@bridge/cloud/cloudResult'
import { useVersionPicker } from './useVersionPicker'
import type { VersionPickerSettings } from './versionChoice'

const item = (id: string, more = {}) => ({
  id,
  name: id,
  currentVersionNo: 2,
  archivedAt: null,
  ...more,
})

/** The older version of a dataset has the columns A to C, the newer one A and B. */
function versionsOf(itemId: string) {
  return ['ABC', 'AB'].map((keys, index) => ({
    id: `${itemId}${index + 1}`,
    versionNo: index + 1,
    columns: [...keys].map((key) => ({ key, name: key })),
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
  const extraTemplateIds = ['空', '旧', '合格', '吊牌']
  const initial = { templateId: '合格', datasetId: '没了', extraTemplateIds }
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

it('keeps the columns within a dataset, and takes the preferred ones in another', async () => {
  const settings = { preferredQty: [null, 'Z', 'B'], preferredBarcode: ['C'] }
  const picker = await openPicker([item('吊牌')], settings)
  const columns = () => [picker.choice.value?.qtyColumnKey, picker.choice.value?.barcodeColumnKey]
  expect(columns()).toEqual(['B', null])
  picker.qtyColumnKey.value = 'A'
  picker.dataset.versionId = '冬1'
  expect(columns()).toEqual(['A', 'C'])
  await picker.dataset.select('秋')
  expect(columns()).toEqual(['B', null])
})
