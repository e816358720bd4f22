/*
 * Sends requests for tables, templates and save dialogs through a test desk and compares the
 * answers with what lies in its folder afterwards. A desk is opened before each test and ended
 * after it, so files and recorded dialogs do not carry over. Refusals are compared by their code,
 * and several cases also check that a refused write leaves no file.
 */
import { truncate } from 'node:fs/promises'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { createEmptyProject } from '@/core/document/fillDefaults'
import { openFileDesk } from '../testing/fileDesk'

let desk: Awaited<ReturnType<typeof openFileDesk>>
beforeEach(async () => {
  desk = await openFileDesk()
})
afterEach(() => desk.end())

const refusal = (code: string) => ({ ok: false, error: { code } })
/**
 * Latin-1 turns each character up to \xff into one byte, so "PK\x03\x04" becomes exactly the four
 * bytes that a zip archive starts with.
 */
const base64 = (text: string) => Buffer.from(text, 'latin1').toString('base64')

describe('a table', () => {
  it('is read up to 30 MiB, not a byte more', async () => {
    const path = desk.path('表.xlsx')
    await desk.put('表.xlsx', '')
    // Grows the empty file to 30 × 1024 × 1024 bytes without writing any content; one byte more
    // must be refused.
    await truncate(path, 31457280)
    expect(await desk.ask('file:readBinary', path)).toMatchObject({
      ok: true,
      data: { length: 31457280 },
    })
    await truncate(path, 31457281)
    expect(await desk.ask('file:readBinary', path)).toEqual(refusal('FILE_TOO_LARGE'))
    expect(await desk.ask('file:readBinary', desk.path('没有'))).toEqual(refusal('FILE_NOT_FOUND'))
  })

  // A workbook must pass on its name, its base64 form and its first bytes, and the case of the
  // extension does not matter. "UEsDBA==" without its last character has incomplete padding.
  // Node's own decoder tolerates that and line breaks alike, so decoding without an error proves
  // nothing.
  it.each([
    ['a workbook', '表.XLSX', base64('PK\x03\x04内容'), { ok: true }],
    ['another kind of file', '表.csv', base64('PK\x03\x04'), refusal('INVALID_ARGUMENT')],
    ['no archive', '表.xlsx', base64('货号,数量'), refusal('INVALID_ARGUMENT')],
    ['nothing', '表.xlsx', '', refusal('INVALID_ARGUMENT')],
    ['a text cut short', '表.xlsx', base64('PK\x03\x04').slice(0, -1), refusal('INVALID_ARGUMENT')],
    ['bytes with a line break', '表.xlsx', 'UEsDBA==\nAAA', refusal('INVALID_ARGUMENT')],
  ])('is written from %s or refused', async (_, name, content, answer) => {
    expect(await desk.ask('file:writeSpreadsheet', desk.path(name), content)).toEqual(answer)
    // An empty folder after a refusal also rules out a temporary file left behind.
    expect(await desk.names()).toEqual(answer.ok ? [name] : [])
  })
})

describe('a template file', () => {
  const [template] = createEmptyProject().templates
  const older = JSON.stringify({ version: '1.0', type: 'template', template })

  it('is read as it stands and written completed', async () => {
    await desk.put('旧.bvkt', older)
    // Reading gives back the very text of the file, still with version 1.0; completing it is left
    // to the write below.
    expect(await desk.ask('file:readTemplate', desk.path('旧.bvkt'))).toEqual({
      ok: true,
      data: older,
    })
    expect(await desk.ask('file:writeTemplate', desk.path('新.bvkt'), older)).toEqual({ ok: true })
    expect(JSON.parse(await desk.text('新.bvkt'))).toMatchObject({ label: { width: 45 } })
  })

  // JSON of another type gets a code of its own. Text that does not parse and a template that
  // cannot be completed share FILE_CORRUPTED.
  it.each([
    ['a project', '{"version":"1.1"}', 'TEMPLATE_FILE_INVALID'],
    ['no JSON', '{', 'FILE_CORRUPTED'],
    ['a template beyond repair', '{"type":"template","template":{}}', 'FILE_CORRUPTED'],
  ])('refuses %s', async (_, text, code) => {
    expect(await desk.ask('file:writeTemplate', desk.path('新.bvkt'), text)).toEqual(refusal(code))
    expect(await desk.names()).toEqual([])
  })

  it('is written under no other name', async () => {
    expect(await desk.ask('file:writeTemplate', desk.path('启动.sh'), older)).toEqual(
      refusal('INVALID_ARGUMENT'),
    )
  })
})

describe('a save dialog', () => {
  // An ending that already fits is kept in the case it was typed. Any other is treated as part of
  // the name, so "订单.xls" gains a second ending.
  it.each([
    ['file:saveDialog', '订单', '订单.bvkp'],
    ['file:saveDialog', '订单.BVKP', '订单.BVKP'],
    ['file:templateSaveDialog', '订单.bvkp', '订单.bvkp.bvkt'],
    ['file:exportSheetDialog', '订单.xls', '订单.xls.xlsx'],
  ] as const)('of %s turns "%s" into "%s"', async (channel, typed, name) => {
    desk.answerDialogs(desk.path(typed))
    expect(await desk.ask(channel, '默认')).toEqual({ ok: true, data: desk.path(name) })
    // The array must match in length too: one dialog was shown, and no question about replacing,
    // since the completed name was free.
    expect(desk.shown).toMatchObject([{ defaultPath: '默认' }])
  })

  it('asks before it replaces the file that the completed name means', async () => {
    await desk.put('订单.bvkp', '旧')
    // The number is the button pressed in the question: 1 keeps the old file and leads to null, 0
    // replaces it.
    desk.answerDialogs(desk.path('订单'), 1)
    expect(await desk.ask('file:saveDialog', '默认')).toEqual({ ok: true, data: null })
    desk.answerDialogs(desk.path('订单'), 0)
    expect(await desk.ask('file:saveDialog', '默认')).toMatchObject({
      data: desk.path('订单.bvkp'),
    })
  })

  it('answers null when cancelled and refuses a name of blanks', async () => {
    expect(await desk.ask('file:saveDialog', '默认')).toEqual({ ok: true, data: null })
    expect(await desk.ask('file:saveDialog', '  ')).toEqual(refusal('INVALID_ARGUMENT'))
    // Still one dialog after two requests: the blank name was refused before anything was shown.
    expect(desk.shown).toHaveLength(1)
  })
})
