/*
 * Checks how a command line becomes an open request and how requests wait for a page. Real files,
 * folders and links in a scratch folder feed requestFrom, since it asks the disk what a path is.
 * The queue needs no disk: a flag plays the page's readiness and an array collects what the window
 * is sent.
 */
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, describe, expect, it } from 'vitest'
import type { ShellWindow } from '@shell/desktopShell'
import { createOpenRequests, requestFrom } from './openRequests'

const folder = mkdtempSync(join(tmpdir(), 'open-'))
const place = (name: string) => join(folder, name)
// Empty files are enough: only the name's ending and the kind of entry decide, not the content.
for (const name of ['春装.bvkp', 'B.BVKT', 'notes.txt']) writeFileSync(place(name), '')
mkdirSync(place('folder.bvkp'))
symlinkSync('春装.bvkp', place('link.bvkp'))
// The link has a project's ending but its target does not, so the expected path stays that of the
// link.
symlinkSync('notes.txt', place('text.bvkp'))
afterAll(() => rmSync(folder, { recursive: true }))

describe('a command line', () => {
  const open = (name: string) => ({ path: place(name), startEmpty: false })
  const startEmpty = { path: null, startEmpty: true }

  // Two rows show that the first match decides: "none.BVKP" wins over the existing file after it
  // and gives an empty start. A bare ".bvkp" counts as a name without an ending, so it matches
  // nothing.
  it.each([
    { name: 'names nothing', line: ['node', 'main.js', 'notes.txt'], cold: null },
    { name: 'names a file here', line: ['main.js', '春装.bvkp'], cold: open('春装.bvkp') },
    { name: 'writes the ending large', line: [place('B.BVKT')], cold: open('B.BVKT') },
    { name: 'names a link', line: ['link.bvkp'], cold: open('春装.bvkp') },
    { name: 'names a link to another kind', line: ['text.bvkp'], cold: open('text.bvkp') },
    { name: 'has quotes', line: [`"${place('B.BVKT')}"`], cold: open('B.BVKT') },
    { name: 'names two files', line: ['B.BVKT', '春装.bvkp'], cold: open('B.BVKT') },
    { name: 'begins with a missing file', line: ['none.BVKP', '春装.bvkp'], cold: startEmpty },
    { name: 'names a folder', line: ['folder.bvkp'], cold: startEmpty },
    { name: 'holds an ending alone', line: ['.bvkp'], cold: null },
  ])('$name', ({ line, cold }) => {
    expect(requestFrom(line, { workingFolder: folder, coldStart: true })).toEqual(cold)
    // Only a start may begin with an empty project; a running program ignores a missing file.
    expect(requestFrom(line, { workingFolder: folder, coldStart: false })).toEqual(
      cold?.startEmpty ? null : cold,
    )
  })
})

it('keeps files in order until the page has its project, then passes them on at once', () => {
  const told: unknown[] = []
  const window = { send: (_channel: string, payload: unknown) => told.push(payload) }
  let isReady = false
  const requests = createOpenRequests(() => (isReady ? (window as unknown as ShellWindow) : null))
  const [first, second, third, fourth] = ['1', '2', '3', '4'].map((path) => ({
    path,
    startEmpty: false as const,
  }))

  // No window is ready yet, so all three stay queued and taking one yields "1".
  for (const request of [first, second, third]) requests.queueAssociatedOpenRequest(request!)
  expect(requests.takePendingAssociatedOpenRequest()).toEqual(first)
  isReady = true
  requests.flushAssociatedOpenRequests()
  requests.queueAssociatedOpenRequest(fourth!)

  // The flush sends "2" and "3"; "4" then goes out on being queued, which leaves nothing to take.
  expect(told).toEqual([second, third, fourth])
  expect(requests.takePendingAssociatedOpenRequest()).toBeNull()
})
