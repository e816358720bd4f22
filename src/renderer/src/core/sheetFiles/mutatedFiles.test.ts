import { readdirSync, readFileSync } from 'node:fs'
import { unzipSync, zipSync, type Unzipped } from 'fflate'
import { expect, it, vi } from 'vitest'
import { seededRandom, type Random } from '@/testing/seededRandom'
import { parseImportFile, previewImportSheets } from './importFile'

/** After a change of reading: SEEDS=3000 npx vitest run mutatedFiles */
const SEEDS = Number(process.env.SEEDS ?? 60)
/**
 * On a busy machine: few take a tenth of it. But in one old workbook of some thousands a text has lost
 * its end, and the reader follows it for seconds before it refuses.
 */
const LONGEST_MS = process.env.SEEDS ? 60_000 : 10_000
vi.setConfig({ testTimeout: 30_000 + SEEDS * 100 })

const FOLDER = new URL('./testing/', import.meta.url)

/** Other bytes in a few places, and now and then a piece that is missing or there twice. */
function mutate(bytes: Uint8Array, { below, pick }: Random): Uint8Array {
  const changed = Uint8Array.from(bytes)
  for (let changes = below(6); changes >= 0; changes--) {
    changed[below(changed.length)] = pick([0, 1, 0x22, 0x39, 0x7f, 0xff, below(256)])
  }
  const [from, length] = [below(changed.length), below(200)]
  const rest = changed.subarray(from + pick([0, 0, length, -length]))
  return Buffer.concat([changed.subarray(0, from), rest])
}

/** Within the archive, where its sums no longer tell. */
function mutateArchive(parts: Unzipped, random: Random): Uint8Array {
  const name = random.pick(Object.keys(parts)) ?? ''
  const part = parts[name] ?? new Uint8Array()
  return zipSync({ ...parts, [name]: part.length > 0 ? mutate(part, random) : part }, { level: 1 })
}

// The reader of old workbooks reports what it skips.
vi.spyOn(console, 'error').mockReturnValue()

it.each(readdirSync(FOLDER))('%s changed anywhere is read soon, or refused', async (fileName) => {
  const bytes = new Uint8Array(readFileSync(new URL(fileName, FOLDER)))
  const parts = fileName.endsWith('.xlsx') && bytes[0] === 0x50 ? unzipSync(bytes) : null
  for (let seed = 0; seed < SEEDS; seed++) {
    const random = seededRandom(seed)
    const changed = parts ? mutateArchive(parts, random) : mutate(bytes, random)
    const began = performance.now()
    const file = { fileName, bytes: changed }
    await previewImportSheets(file).catch(() => {})
    await parseImportFile(file, {}).catch(() => {})
    expect(performance.now() - began, `seed ${seed}`).toBeLessThan(LONGEST_MS)
  }
})
