/*
 * Puts random changes into whole projects and checks that `parseProject` refuses them with a
 * `ProjectValidationError` or gives a project whose templates can be drawn in time. A seed settles
 * the order and its changes; the text made from them is read, then each template is drawn once
 * with the first row of the sheet. Any other error ends the run and names its seed.
 */
import { expect, it } from 'vitest'
import { isRecord } from '@/core/document/jsonRecord'
import { parseProject } from '@/core/document/parseProject'
import type { Project } from '@/core/document/records'
import { ProjectValidationError } from '@/core/document/validateProject'
import { randomOrder } from '@/features/preview/testing/randomOrder'
import { seededRandom, type Random } from '@/testing/seededRandom'
import { loadBarcodeEncoder } from './barcodes/symbolEncoder'
import { renderLabel } from './labelRenderer'
import { renderRefusalOf } from './renderRefusal'

/** Raised by hand after a change of reading or drawing. */
const SEEDS = 20_000
/** On a busy machine: none takes a tenth of it. */
const LONGEST_MS = 5000

const NUMBERS = [0, -1, 0.001, 1e9, 1e300, Number.MAX_SAFE_INTEGER]
const TEXTS = ['', ' ', '\0', '\n', '0', 'A', '🧥', '长'.repeat(100_000), '__proto__', '1e9']
const VALUES = [...NUMBERS, ...TEXTS, null, true, [], {}, [null], [{}]]

/** Puts another value somewhere into the document, or takes one out. */
function mutate(value: unknown, random: Random): unknown {
  const { below, pick } = random
  const key = pick(isRecord(value) || Array.isArray(value) ? Object.keys(value) : [])
  // No key means a leaf or an empty container, which can only be replaced as a whole.
  if (key === undefined || below(12) === 0) return pick(VALUES)
  const entries = Object.entries(Object(value)).flatMap(([name, entry]) => {
    if (name !== key) return [[name, entry]]
    return below(20) === 0 ? [] : [[name, mutate(entry, random)]]
  })
  // For an array the names are dropped and the rest closes up: without its entry 1, `[a, b, c]`
  // becomes `[a, c]`, with no hole left.
  return Array.isArray(value) ? entries.map(([, entry]) => entry) : Object.fromEntries(entries)
}

function readOrRefuse(text: string): Project | null {
  try {
    return parseProject(text).project
  } catch (error) {
    if (error instanceof ProjectValidationError) return null
    throw error
  }
}

function drawOrRefuse({ sheet, templates, label }: Project): void {
  const row = sheet.rows[0] ?? { id: '', cells: [] }
  for (const { elements } of templates) {
    try {
      renderLabel({ elements, row, columns: sheet.columns, label })
    } catch (error) {
      // Null means that the error is no refusal known to `renderRefusalOf`, so it must fail the
      // test.
      if (renderRefusalOf(error) === null) throw error
    }
  }
}

it('a project changed anywhere is drawn soon, or refused in words', async () => {
  // Loaded before the first clock starts, so that no seed is charged for it.
  await loadBarcodeEncoder()
  for (let seed = 0; seed < SEEDS; seed++) {
    const random = seededRandom(seed)
    let document: unknown = randomOrder(random)
    for (let changes = random.below(4); changes >= 0; changes--) document = mutate(document, random)
    const began = performance.now()
    try {
      const project = readOrRefuse(JSON.stringify(document))
      if (project) drawOrRefuse(project)
    } catch (cause) {
      // The seed in the message is enough to repeat the failing document; the error itself stays
      // as `cause`.
      throw new Error(`Seed ${seed}`, { cause })
    }
    expect(performance.now() - began, `seed ${seed}`).toBeLessThan(LONGEST_MS)
  }
})
