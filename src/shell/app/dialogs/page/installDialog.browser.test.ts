/*
 * Draws the dialog page in a real browser against a fake shell and checks which answers it sends
 * back. Each test calls `open`, which installs the page with a transport that serves the content
 * and the folder table and puts whatever else is requested into `answers`. Clicks and key presses
 * then drive the page, and the answers are compared in the order they came.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { DialogContent, FolderListing } from './dialogPage'
import installDialog from './installDialog'

const folders: Record<string, FolderListing> = {
  '/家': { folder: '/家', parent: '/', folders: ['春装'], files: ['a.bvkp'] },
  '/家/春装': { folder: '/家/春装', parent: '/家', folders: [], files: ['b.bvkp'] },
}
let answers: unknown[]

async function open(content: DialogContent) {
  installDialog({
    async request(channel, [argument]) {
      if (channel === 'dialog:describe') return content
      // A folder that is not in the table yields null, as a folder that cannot be read does in the
      // real shell.
      if (channel === 'dialog:list') return folders[String(argument)] ?? null
      answers.push(argument)
    },
    listen: () => () => {},
  })
  // The test document has long been loaded, so the event that starts the drawing is sent by hand.
  document.dispatchEvent(new Event('DOMContentLoaded'))
  await vi.waitUntil(() => document.querySelector('footer'))
}
beforeEach(() => {
  document.body.replaceChildren()
  answers = []
})

const button = (text: string) =>
  [...document.querySelectorAll('button')].find((entry) => entry.textContent === text)!
const press = (target: EventTarget, key: string) =>
  target.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))

it('a message box answers the position of its button', async () => {
  const options = {
    type: 'question',
    title: '标签',
    message: '<b>保存吗？</b>',
    buttons: ['保存', '取消'],
    defaultButton: 0,
    cancelButton: 1,
  } as const
  await open({ kind: 'message', options })
  expect(document.body.innerText).toContain('<b>保存吗？</b>')
  expect(document.activeElement).toBe(button('保存'))
  button('取消').click()
  expect(answers).toEqual([1])
})

describe('a file chooser', () => {
  const filters = [{ name: '工程文件', extensions: ['bvkp'] }]
  const choice = { kind: 'file', title: '', filters, folder: '/家' } as const
  const list = () => document.querySelector<HTMLSelectElement>('select[size]')!
  const choose = (value: string) => {
    // Setting the value from a script fires no event, so the change is announced separately.
    list().value = value
    list().dispatchEvent(new Event('change'))
  }

  it('opens folders and answers the file', async () => {
    await open({ ...choice, purpose: 'open', name: '' })
    // One folder and one file make two entries; the folder inside holds a single file.
    await vi.waitUntil(() => list().options.length === 2)
    choose('春装')
    press(list(), 'Enter')
    await vi.waitUntil(() => list().options.length === 1)
    choose('b.bvkp')
    button('打开').click()
    expect(answers).toEqual(['/家/春装/b.bvkp'])
  })

  it('saves under the suggested name in the folder shown', async () => {
    await open({ ...choice, purpose: 'save', name: '新.bvkp' })
    await vi.waitUntil(() => list().options.length === 2)
    button('保存').click()
    expect(answers).toEqual(['/家/新.bvkp'])
  })

  it('answers the selected folder, and nothing after Escape', async () => {
    await open({ ...choice, purpose: 'folder', name: '' })
    await vi.waitUntil(() => list().options.length === 2)
    choose('春装')
    button('选择这个文件夹').click()
    press(document, 'Escape')
    // The document outlives the tests, and with it the key listeners of earlier dialogs: each of
    // them answers this Escape too, so only the first two answers count.
    expect(answers.slice(0, 2)).toEqual(['/家/春装', null])
  })
})
