/*
 * Checks the whole way from the text of a file to a project and back. A written file must read and
 * write to the same bytes again, foreign keys must survive as plain data, and repairs must reach
 * the user as warnings. The samples cover old, current and newer versions.
 */
import { describe, expect, it } from 'vitest'
import { parseProject, serializeProject } from './parseProject'

/**
 * The text that a file would have after it was read and written once.
 */
const textOf = (content: string) => serializeProject(parseProject(content).project)

// Length and digest change with any default, any order of keys or the indentation, so this fails
// on changes that the other tests would let pass.
it('writes the smallest project as the bytes that other computers expect', async () => {
  const bytes = new TextEncoder().encode(textOf('{}'))
  const digest = await crypto.subtle.digest('SHA-256', bytes)
  expect({ bytes: bytes.length, sha256: Buffer.from(digest).toString('hex') }).toEqual({
    bytes: 1295,
    sha256: '6fefe3294777fc76dbd3f8602601afdc32bd9104b2d4cd102a14c3e4216d1452',
  })
})

/**
 * It has a single gap, a width with three decimals, a column without a name, one cell for two
 * columns, and a barcode format only in the print settings.
 */
const OLD_FILE = `{
  "version": "1.0",
  "label": { "height": 30, "width": 40.005, "gap": 3 },
  "sheet": { "columns": [{ "name": "款号" }, {}], "rows": [{ "id": "r1", "cells": ["A1"] }] },
  "templates": [{ "id": "t1", "elements": [{ "id": "e1", "type": "qrcode", "width": 20 }] }],
  "printConfig": { "barcodeFormat": "QRCODE" }
}`

// Foreign keys on several records, one of them a trap for code that copies key by key.
const FOREIGN_KEYS = `
  "cloud": { "kind": "task", "nested": [1, { "b": null, "a": 1.50 }] },
  "__proto__": { "polluted": true },
  "templates": [{ "note": "吊牌", "id": "t1", "elements": [
    { "glow": 1, "id": "e1", "type": "sticker", "x": 1.23456 },
    { "id": "e2", "type": "text", "source": { "mode": "lookup", "mapping": { "__proto__": "x" } } }
  ] }]`

describe.each([
  { name: 'version 1.0', content: OLD_FILE, versionTooNew: false },
  {
    name: 'version 1.1 with foreign keys',
    content: `{ "version": "1.1", ${FOREIGN_KEYS} }`,
    versionTooNew: false,
  },
  {
    name: 'a newer version',
    content: `{ ${FOREIGN_KEYS}, "version": "2.0" }`,
    versionTooNew: true,
  },
])('a file of $name', ({ content, versionTooNew }) => {
  // The first reading may repair and warn; the second must find nothing left to do.
  it('reads, writes and reads again to the same bytes without a warning', () => {
    const first = parseProject(content)
    const written = serializeProject(first.project)
    const second = parseProject(written)
    expect(first.versionTooNew).toBe(versionTooNew)
    expect(serializeProject(second.project)).toBe(written)
    expect(second).toMatchObject({
      warnings: [],
      templateRecovery: { blankTemplateCreated: false, activeTemplateRepaired: false },
    })
  })
})

it('keeps foreign keys as data, in their place', () => {
  const text = textOf(`{ "version": "1.7", ${FOREIGN_KEYS} }`)
  // Exactly two spaces of indentation stand before the keys of the outermost object, so nested
  // ones do not match.
  const keys = [...text.matchAll(/^ {2}"(\w+)":/gm)].map(([, key]) => key)
  // The file's own keys keep their order, and what was missing, here from meta on, comes after
  // them.
  expect(keys.slice(0, 5)).toEqual(['version', 'cloud', '__proto__', 'templates', 'meta'])
  expect(text).toContain('"polluted": true')
  expect(text).toContain('"__proto__": "x"')
  expect(text).toContain('"x": 1.23456')
  // The parser makes the trap an ordinary key of its own. A copy by plain assignment would set a
  // prototype instead and lose the key.
  expect(Object.hasOwn(Object.prototype, 'polluted')).toBe(false)
})

// Two elements cannot be recognised, one without a type and one null, and share a warning with
// their count. The two flat codes share one as well. A missing list of templates gives a warning,
// while an empty one only sets the flag for a created blank template.
it.each([
  {
    name: 'untyped elements and flat QR codes, one warning each',
    data: {
      sheet: {},
      activeTemplateId: 't',
      templates: [
        {
          id: 't',
          elements: [
            { id: 'a' },
            null,
            { id: 'b', type: 'qrcode', width: 20, height: 15 },
            { id: 'c', type: 'qrcode', width: 20, height: 15 },
          ],
        },
      ],
    },
    warnings: ['有 2 个元素无法识别，已跳过。', '二维码已调整为正方形。'],
    templateRecovery: { blankTemplateCreated: false, activeTemplateRepaired: false },
  },
  {
    name: 'missing parts',
    data: {},
    warnings: ['部分内容缺失，已补为空表格。', '部分内容缺失，已补为空白模板。'],
    templateRecovery: { blankTemplateCreated: false, activeTemplateRepaired: true },
  },
  {
    name: 'an empty list of templates, without a warning',
    data: { sheet: {}, templates: [], activeTemplateId: 'gone' },
    warnings: [],
    templateRecovery: { blankTemplateCreated: true, activeTemplateRepaired: true },
  },
])('reports $name', ({ data, warnings, templateRecovery }) => {
  expect(parseProject(JSON.stringify(data))).toMatchObject({ warnings, templateRecovery })
})
