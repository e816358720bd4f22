import { fork } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build } from 'vite'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { parseProject } from '@/core/document/parseProject'
import { aliases } from '../../../../scripts/aliases.mjs'

const ROUNDS = 8
const LONGEST_ROUND_MS = 80

let folder: string
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'killed-'))
  await build({
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    resolve: { alias: aliases },
    ssr: { noExternal: true },
    build: {
      ssr: fileURLToPath(new URL('../testing/saveUntilKilled.ts', import.meta.url)),
      outDir: folder,
      emptyOutDir: false,
      rolldownOptions: { output: { entryFileNames: 'save.mjs' } },
    },
  })
})
afterAll(() => rm(folder, { recursive: true, force: true }))

it('a project is one whole version, whenever the program is killed', async () => {
  const path = join(folder, '工程.bvkp')
  let saved = 0
  for (let round = 0; round < ROUNDS; round += 1) {
    saved = await saveUntilKilled(path, saved + 1)
    const { sheet } = parseProject(await readFile(path, 'utf8')).project
    const versions = new Set(sheet.rows.map((row) => Number(row.cells[0])))
    expect({ rows: sheet.rows.length, versions: versions.size }).toEqual({
      rows: 2000,
      versions: 1,
    })
    // What was reported as saved is never lost.
    const [version = 0] = versions
    expect(version).toBeGreaterThanOrEqual(saved)
    saved = version
  }
}, 30_000)

/** Answers the last version that was reported as saved. */
async function saveUntilKilled(path: string, firstVersion: number): Promise<number> {
  const program = fork(join(folder, 'save.mjs'), [path, String(firstVersion)])
  let saved = 0
  program.on('message', (version) => (saved = Number(version)))
  await once(program, 'message')
  const killing = setTimeout(() => program.kill('SIGKILL'), Math.random() * LONGEST_ROUND_MS)
  const [, signal] = await once(program, 'close')
  clearTimeout(killing)
  expect(signal).toBe('SIGKILL')
  return saved
}
