import { expect, it } from 'vitest'
import { createEmptyProject } from '@/core/document/fillDefaults'
import { readShortContent } from '@/core/document/shortContent'
import { loggedJob } from '@/core/printLogs/testing/loggedJob'
import { sha256Of } from './digest'
import { readContent } from './projectContent'

const ids = Array.from({ length: 10_000 }, (_, row) => `第 ${row} 行\n      ]`)
const serial = { pieceOffset: 0, rowOffset: 0, rows: ids }
const printLogs = [ids, ids.toReversed(), ids].map((rowIds) => loggedJob({ rowIds, serial }))
const printed = JSON.stringify({ ...createEmptyProject(), printLogs }, null, 2)
const list = JSON.stringify(ids, null, 2).replaceAll('\n', '\n      ')

it('reads what the whole text says, however a file is laid out', () => {
  const texts = {
    printed,
    compact: JSON.stringify(JSON.parse(printed)),
    'lists that are no records': printed.replace('"printLogs": [', '$&], "others": ['),
    'a list behind the records': printed.replace(/\}$/, `, "other": {\n      "rows": ${list}}}`),
    'a key that stands twice': printed.replace('"rowIds": [', `"rowIds": ${list},\n      $&`),
  }
  for (const [name, text] of Object.entries(texts)) {
    const bytes = Buffer.from(text)
    const { short, document } = readContent(bytes, sha256Of(bytes))
    expect(document, name).toEqual(JSON.parse(text))
    expect(readShortContent(short).document, name).toEqual(document)
  }
})

it('holds a list once that the records of a file repeat', () => {
  const { short } = readContent(Buffer.from(printed), 'digest')
  expect(JSON.parse(short.lists)).toEqual([ids, ids.toReversed()])
})
