import { createHash } from 'node:crypto'
import { appendFile, mkdir, rm, symlink, truncate } from 'node:fs/promises'
import { relative } from 'node:path'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { openFileDesk, projectText, savedText } from '../testing/fileDesk'

let desk: Awaited<ReturnType<typeof openFileDesk>>
beforeEach(async () => {
  desk = await openFileDesk()
})
afterEach(() => desk.end())

const refusal = (code: string) => ({ ok: false, error: { code } })
const sha256 = (text: string) => createHash('sha256').update(text).digest('hex')
const named = (name: string) =>
  projectText({
    meta: { name, createdAt: '2025-01-01', updatedAt: '2025-01-02', appVersion: '1.0.0' },
  })

describe('saving a project', () => {
  it('writes the migrated project in our own layout', async () => {
    const { version, ...withoutVersion } = JSON.parse(named('旧版'))
    const path = desk.path('旧版.bvkp')
    expect(await desk.ask('file:write', path, JSON.stringify(withoutVersion))).toEqual({ ok: true })
    expect(JSON.parse(await desk.text('旧版.bvkp'))).toMatchObject({ version })
    expect(await desk.text('旧版.bvkp')).toContain('\n  "meta": {\n    "name": "旧版"')
  })

  it.each([
    ['no JSON', '{'],
    ['a document that repair would have to complete', projectText({ templates: [] })],
    ['a row that lost a cell', rowWithoutCells()],
    ['print records that are none', projectText({ printLogs: {} })],
  ])('refuses %s and keeps the file', async (_, text) => {
    await desk.put('工程.bvkp', '旧内容')
    expect(await desk.ask('file:write', desk.path('工程.bvkp'), text)).toEqual(
      refusal('FILE_CORRUPTED'),
    )
    expect(await desk.text('工程.bvkp')).toBe('旧内容')
    expect(await desk.names()).toEqual(['工程.bvkp'])
  })

  it('answers the digest that a later read finds', async () => {
    const path = desk.path('工程.bvkp')
    const digest = { sha256: sha256(savedText(named('甲'))) }
    expect(await desk.ask('file:write', path, named('甲'), true)).toEqual({
      ok: true,
      data: digest,
    })
    expect(await desk.ask('file:digest', path)).toEqual({ ok: true, data: digest })
    expect(await desk.ask('file:read', path, true, true)).toEqual({
      ok: true,
      data: { content: savedText(named('甲')), ...digest },
    })
  })

  it('goes to another ending only where a project stands', async () => {
    await desk.put('启动.sh', 'echo')
    await desk.put('改名.txt', named('旧'))
    const save = (name: string) => desk.ask('file:write', desk.path(name), named('新'))
    expect(await Promise.all(['启动.sh', '没有.sh', '改名.txt'].map(save))).toEqual([
      refusal('FILE_CORRUPTED'),
      refusal('FILE_NOT_FOUND'),
      { ok: true },
    ])
    expect(await desk.text('启动.sh')).toBe('echo')
  })

  it('reports what the disk refuses, and leaves nothing behind', async () => {
    await mkdir(desk.path('夹.bvkp'))
    expect(await desk.ask('file:write', desk.path('夹.bvkp'), named('甲'))).toEqual(
      refusal('WRITE_FAILED'),
    )
    expect(await desk.ask('file:write', desk.path('没有/甲.bvkp'), named('甲'))).toEqual(
      refusal('FILE_NOT_FOUND'),
    )
    expect(await desk.names()).toEqual(['夹.bvkp'])
  })

  it('refuses to save a copy over its source, however the source is named', async () => {
    const path = desk.path('工程.bvkp')
    await desk.put('工程.bvkp', named('源'))
    await symlink(path, desk.path('链接.bvkp'))
    const saveAs = (target: string, source: string) =>
      desk.ask('file:write', desk.path(target), named('副本'), true, source)

    expect(await saveAs('工程.bvkp', `${desk.folder}/./工程.bvkp`)).toEqual(
      refusal('INVALID_ARGUMENT'),
    )
    expect(await saveAs('链接.bvkp', path)).toEqual(refusal('INVALID_ARGUMENT'))
    expect(await desk.text('工程.bvkp')).toBe(named('源'))
    expect(await saveAs('新.bvkp', path)).toMatchObject({ ok: true })
  })
})

describe('saving only over the known file', () => {
  it('reaches also a file that was opened through a link', async () => {
    await desk.put('工程.bvkp', named('一'))
    await symlink('工程.bvkp', desk.path('链接.bvkp'))
    desk.answerDialogs(desk.path('链接.bvkp'))
    const opened = await desk.ask('file:openDialog')
    const path = opened.ok && opened.data
    expect(await desk.ask('file:writeIfDigest', path, named('二'), sha256(named('一')))).toEqual({
      ok: true,
      data: { written: true, sha256: sha256(savedText(named('二'))) },
    })
  })

  it('writes, or says how the disk differs', async () => {
    const path = desk.path('工程.bvkp')
    const save = (name: string, expected: unknown) =>
      desk.ask('file:writeIfDigest', path, named(name), expected)
    const first = sha256(savedText(named('一')))

    expect(await save('一', null)).toEqual({ ok: true, data: { written: true, sha256: first } })
    expect(await save('二', null)).toEqual({
      ok: true,
      data: { written: false, reason: 'CHANGED' },
    })
    expect(await save('二', first.toUpperCase())).toEqual(refusal('INVALID_ARGUMENT'))

    await desk.put('工程.bvkp', '别人改过')
    expect(await save('二', first)).toEqual({
      ok: true,
      data: { written: false, reason: 'CHANGED' },
    })
    expect(await desk.text('工程.bvkp')).toBe('别人改过')

    await rm(path)
    expect(await save('二', first)).toEqual({
      ok: true,
      data: { written: false, reason: 'MISSING' },
    })
    expect(await desk.names()).toEqual([])
  })

  it('lets only one of two saves at once replace the file that both know', async () => {
    const path = desk.path('工程.bvkp')
    const save = (name: string) => desk.ask('file:writeIfDigest', path, named(name), null)
    const answers = await Promise.all([save('一'), save('二')])
    const written = answers.map((answer) => answer.ok && answer.data.written)
    expect(written.toSorted()).toEqual([false, true])
    expect(await desk.text('工程.bvkp')).toBe(savedText(named(written[0] ? '一' : '二')))
  })

  it('compares the whole text for files that are bound to product data', async () => {
    await desk.put('绑定.BVKP', '原文')
    await desk.put('模板.bvkt', '原文')
    const update = (name: string, text: string, expected = '原文') =>
      desk.ask('file:writeIfUnchanged', desk.path(name), text, expected)

    expect(await update('绑定.BVKP', named('新'), '别的')).toEqual({ ok: true, data: false })
    expect(await update('绑定.BVKP', projectText({ version: '9.0' }))).toEqual(
      refusal('INVALID_ARGUMENT'),
    )
    expect(await update('模板.bvkt', named('新'))).toEqual(refusal('INVALID_ARGUMENT'))
    expect(await update('没有.bvkp', named('新'))).toEqual(refusal('FILE_IO_ERROR'))
    expect(await desk.text('绑定.BVKP')).toBe('原文')
    expect(await update('绑定.BVKP', named('新'))).toEqual({ ok: true, data: true })
  })
})

describe('the digest of a file', () => {
  it('is null without a file and refused for a link or a folder', async () => {
    await symlink(desk.path('没有'), desk.path('链接'))
    expect(await desk.ask('file:digest', desk.path('没有'))).toEqual({ ok: true, data: null })
    expect(await desk.ask('file:digest', desk.path('链接'))).toEqual(refusal('INVALID_ARGUMENT'))
    expect(await desk.ask('file:digest', desk.folder)).toEqual(refusal('INVALID_ARGUMENT'))
  })

  it('does not exist while the file grows', async () => {
    const path = desk.path('大')
    await desk.put('大', '')
    await truncate(path, 16 * 1024 * 1024)
    const answer = desk.ask('file:digest', path)
    const answered = answer.then(() => true)
    const grow = () => appendFile(path, 'x').then(() => false)
    while (!(await Promise.race([answered, grow()]))) continue
    expect(await answer).toEqual(refusal('FILE_IO_ERROR'))
  })
})

describe('a file request', () => {
  it('takes only absolute paths, and only from the top frame of the main window', async () => {
    await desk.put('工程.bvkp', named('甲'))
    const path = desk.path('工程.bvkp')
    for (const bad of [relative('.', path), `${path}\0.txt`, '', 5, undefined]) {
      expect(await desk.ask('file:read', bad)).toEqual(refusal('INVALID_ARGUMENT'))
    }
    const { mainWindow, previewWindow } = desk
    for (const sender of [
      { window: mainWindow, isTopFrame: false },
      { window: previewWindow, isTopFrame: true },
    ]) {
      expect(await desk.askFrom(sender, 'file:read', path)).toEqual(refusal('FILE_IO_ERROR'))
      expect(await desk.askFrom(sender, 'autosave:clear', path)).toEqual(refusal('FILE_IO_ERROR'))
    }
    expect(await desk.ask('file:read', path)).toEqual({ ok: true, data: named('甲') })
  })

  it('does not open the content of an account for somebody without one', async () => {
    await desk.put('任务.bvkp', projectText({ cloud: { kind: 'task', teamId: 't', userId: 'u' } }))
    expect(await desk.ask('file:read', desk.path('任务.bvkp'))).toEqual(
      refusal('CLOUD_CONTENT_FORBIDDEN'),
    )
  })
})

function rowWithoutCells(): string {
  const { sheet } = JSON.parse(projectText())
  const columns = [{ key: 'a', name: '货号', width: 80 }]
  return projectText({
    sheet: { ...sheet, columns, rows: [{ id: 'r', checked: true, cells: [] }] },
  })
}
