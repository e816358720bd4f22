import { describe, expect, it } from 'vitest'
import { parseProject } from '../document/parseProject'
import type { LabelElement, Template } from '../document/records'
import { parseDatasetSnapshot } from './datasetSnapshot'
import { collectAssetSha256s, packProjectTemplate, packTaskProject } from './packProject'
import { buildTaskProject } from './taskProject'

const TIME = '2026-10-01T01:00:00.000Z'
const { project } = parseProject(
  JSON.stringify({
    meta: { name: '秋季' },
    label: { width: 40, height: 60 },
    templates: [{ id: 't', name: '吊牌', elements: [{ id: 'e', type: 'qrcode' }] }],
    activeTemplateId: 't',
    sheet: {
      name: '',
      frozenColumnCount: 1,
      columns: [
        { key: 'A', name: '款号' },
        { key: 'B', name: '数量' },
      ],
      rows: [{ id: 'r1', checked: false, cells: ['001', '3'], origin: 'kept' }],
    },
  }),
)
const packed = packTaskProject(project, { appVersion: '2.0', exportedAt: TIME })

describe('a dataset snapshot', () => {
  const { meta, sheet } = packed.datasetSnapshot
  const [column] = sheet.columns
  const row = { id: 'r', cells: ['', 'x'.repeat(1000)] }
  const textWith = (changes: { meta?: object; sheet?: object; formatVersion?: unknown }) =>
    JSON.stringify({
      ...packed.datasetSnapshot,
      ...changes,
      meta: { ...meta, ...changes.meta },
      sheet: { ...sheet, ...changes.sheet },
    })

  it('holds the whole sheet but the checks, and reads back unchanged', () => {
    expect(meta).toEqual({ name: '秋季', exportedAt: TIME, appVersion: '2.0' })
    expect(sheet).toEqual({
      ...project.sheet,
      rows: [{ id: 'r1', cells: ['001', '3'], origin: 'kept' }],
    })
    expect(parseDatasetSnapshot(packed.datasetSnapshotText)).toEqual(packed.datasetSnapshot)
  })

  it.each([
    ['{', '资料快照不是有效 JSON'],
    [textWith({ formatVersion: '1' }), '资料快照格式或版本无效'],
    [textWith({ meta: { exportedAt: 5 } }), 'meta.exportedAt 必须是非空文本'],
    [textWith({ meta: { exportedAt: '2026-10-01T01:00:00Z' } }), 'meta.exportedAt 必须是 UTC 时间'],
    [textWith({ sheet: { frozenHeader: 1 } }), '资料快照表格结构无效'],
    [textWith({ sheet: { rows: Array(20_001).fill(0) } }), '资料快照超过行列上限'],
    [
      textWith({ sheet: { columns: [column, { ...column, width: 0 }] } }),
      '第 2 列 width 必须是正数',
    ],
    [textWith({ sheet: { columns: [column, column], rows: [null] } }), '资料快照列 key 不能重复'],
    [textWith({ sheet: { rows: [row, row] } }), '资料快照行 id 不能重复'],
    [
      textWith({ sheet: { rows: [{ id: 'r', cells: ['', 'x'.repeat(1001)] }] } }),
      '第 1 行单元格必须与列数一致且全部为文本',
    ],
    [
      textWith({ sheet: { rows: [{ id: 'r', cells: [''] }] } }),
      '第 1 行单元格必须与列数一致且全部为文本',
    ],
  ])('is refused for its first fault (%#)', (text, message) => {
    expect(() => parseDatasetSnapshot(text)).toThrow(
      expect.objectContaining({ name: 'TaskPackageValidationError', message }),
    )
  })
})

describe('packing', () => {
  const withImages = (...digests: (string | undefined)[]) =>
    ({
      elements: digests.map(
        (assetSha256) => ({ type: 'image', image: { assetSha256 } }) as LabelElement,
      ),
    }) as Template

  it('lists each image once, in order', () => {
    const [a, b] = ['a'.repeat(64), 'b'.repeat(64)]
    expect(collectAssetSha256s(withImages(b, undefined, a, b))).toEqual([a, b])
    expect(() => collectAssetSha256s(withImages(a.toUpperCase()))).toThrow('图片资源哈希格式无效')
  })

  it('needs a template of the project', () => {
    expect(() => packProjectTemplate(project, 'gone', { appVersion: '1' })).toThrow(
      '当前工程没有可发布的模板',
    )
  })
})

describe('the working copy of a task', () => {
  const build = (qtyMode: 'dataset' | 'blank', templateText = packed.templateFileText) =>
    buildTaskProject(
      {
        protocolVersion: 1,
        teamId: 'team',
        taskId: 'task',
        name: '任务',
        revision: 2,
        qtyMode,
        plannedPieces: null,
        issuedAt: TIME,
        printConfig: {
          qtyColumnKey: 'B',
          barcodeColumnKey: 'A',
          rangeMode: 'all',
          rangeStart: 2,
          rangeEnd: 2,
          multiplier: 5,
        },
        template: { versionId: 'tv' },
        dataset: { versionId: 'dv' },
      },
      templateText,
      packed.datasetSnapshotText,
      'user',
    )

  it('is the published project, marked as this account’s and ready to print once', () => {
    expect(build('dataset')).toMatchObject({
      meta: { name: '任务', createdAt: TIME, appVersion: '2.0' },
      label: project.label,
      templates: project.templates,
      sheet: { frozenColumnCount: 1, rows: [{ checked: true, cells: ['001', '3'] }] },
      printConfig: { qtyColumnKey: 'B', barcodeFormat: 'QRCODE', multiplier: 1 },
      cloud: {
        kind: 'task',
        teamId: 'team',
        userId: 'user',
        taskId: 'task',
        revision: 2,
        templateVersionId: 'tv',
        datasetVersionId: 'dv',
      },
    })
  })

  it('leaves the quantities to the printer when the office did', () => {
    expect(build('blank').sheet.rows[0]?.cells).toEqual(['001', ''])
  })

  it('needs a template file with a label of its own', () => {
    const text = JSON.stringify({ ...packed.templateFile, label: undefined })
    expect(() => build('dataset', text)).toThrow('任务包模板文件无效')
  })
})
