/*
 * Searches the files below out for the absolute path of the working folder and lists those that
 * contain it, so the build has to run first.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { expect, it } from 'vitest'

it('delivers nothing that tells where it was built', () => {
  const built = resolve('out')
  const files = readdirSync(built, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name))
  // An empty folder would pass the search without proving anything.
  expect(files.length).toBeGreaterThan(0)
  expect(files.filter((file) => readFileSync(file).includes(resolve()))).toEqual([])
})
