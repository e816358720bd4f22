/*
 * Changes documents at random places and checks that reading, saving and drawing them ends soon,
 * either with a result or with a refusal of a known kind. For a seed, `randomOrder` makes an
 * order, a reader from `READERS` turns it into text that `mutate` has been at, and the project
 * read back goes through `projectText` and `renderLabel`. Errors that are no refusal are thrown on
 * and fail the test with their seed. Order and changes draw from one `Random`, so a different
 * number of draws shifts everything after it.
 */
import { expect, it } from 'vitest'
import { TaskPackageValidationError } from '@/core/cloudPackages/packageChecks'
import { packTaskProject } from '@/core/cloudPackages/packProject'
import { buildTaskProject } from '@/core/cloudPackages/taskProject'
import { isRecord } from '@/core/document/jsonRecord'
import { parseProject } from '@/core/document/parseProject'
import { projectText } from '@/core/document/projectText'
import type { Project } from '@/core/document/records'
import {
  createTemplateFile,
  parseTemplateFile,
  TemplateFileValidationError,
} from '@/core/document/templateFile'
import { ProjectValidationError } from '@/core/document/validateProject'
import { randomOrder } from '@/features/preview/testing/randomOrder'
import { seededRandom, type Random } from '@/testing/seededRandom'
import { renderLabel } from './labelRenderer'
import { loadLabelTools } from './labelTools'
import { renderRefusalOf } from './renderRefusal'

/** Raised by hand after a change of reading or drawing. */
const SEEDS = 8000
/** On a busy machine: none takes a tenth of it. */
const LONGEST_MS = 5000

const NUMBERS = [0, -1, 0.001, 1e9, 1e300, Number.MAX_SAFE_INTEGER]
const TEXTS = ['', ' ', '\0', '\n', '0', 'A', '🧥', '长'.repeat(100_000), '__proto__', '1e9']
/**
 * These stand in for a value of whatever type was there, so a number may become a list, a text or
 * null.
 */
const VALUES = [...NUMBERS, ...TEXTS, null, true, [], {}, [null], [{}]]
const REFUSALS = [ProjectValidationError, TemplateFileValidationError, TaskPackageValidationError]
const MANIFEST = {
  protocolVersion: 1,
  teamId: 'team',
  taskId: 'task',
  revision: 1,
  name: '订单',
  qtyMode: 'dataset',
  plannedPieces: null,
  issuedAt: '2026-10-12T02:00:00.000Z',
  template: { versionId: 'template' },
  dataset: { versionId: 'dataset' },
} as const

/** Puts another value somewhere into the document, or takes one out. */
function mutate(value: unknown, random: Random): unknown {
  // Walks down one random path. A value without keys, such as a number or an empty list, has no
  // `key` and is replaced at once; elsewhere the walk may also stop early and replace the whole
  // branch.
  const { below, pick } = random
  const key = pick(isRecord(value) || Array.isArray(value) ? Object.keys(value) : [])
  if (key === undefined || below(12) === 0) return pick(VALUES)
  // Entries are rebuilt on the way down, so the document passed in stays as it was. An empty list
  // from `flatMap` takes the entry out; in an array the later ones then move up.
  const entries = Object.entries(Object(value)).flatMap(([name, entry]) => {
    if (name !== key) return [[name, entry]]
    return below(20) === 0 ? [] : [[name, mutate(entry, random)]]
  })
  return Array.isArray(value) ? entries.map(([, entry]) => entry) : Object.fromEntries(entries)
}

/** Each reads a document after `change` has been at its text. */
const READERS: Record<string, (order: Project, change: (document: object) => string) => Project> = {
  project: (order, change) => parseProject(change(order)).project,
  template(order, change) {
    // Only template and label go through the changed file. The sheet stays that of the order, so a
    // changed template is drawn with sound rows.
    const file = createTemplateFile(order.templates[0]!, order.label, '1.0.0')
    const { template, label } = parseTemplateFile(change(file)).file
    return { ...order, templates: [template], label }
  },
  'task package'(order, change) {
    const { templateFile, datasetSnapshot } = packTaskProject(order, { appVersion: '1.0.0' })
    const manifest = { ...MANIFEST, printConfig: { ...order.printConfig } }
    // `change` runs once for the template file and once for the dataset, while the manifest stays
    // whole.
    return buildTaskProject(manifest, change(templateFile), change(datasetSnapshot), 'user')
  },
}

function readOrRefuse(read: () => Project): Project | null {
  try {
    return read()
  } catch (error) {
    if (REFUSALS.some((Refusal) => error instanceof Refusal)) return null
    throw error
  }
}

function drawOrRefuse({ sheet, templates, label }: Project): void {
  // A project whose rows are gone is still drawn, with a row that has no cells.
  const row = sheet.rows[0] ?? { id: '', cells: [] }
  for (const { elements } of templates) {
    try {
      renderLabel({ elements, row, columns: sheet.columns, label })
    } catch (error) {
      if (renderRefusalOf(error) === null) throw error
    }
  }
}

it.each(Object.entries(READERS))(
  'a %s changed anywhere is drawn soon and can be saved, or is refused in words',
  async (_, read) => {
    await loadLabelTools()
    for (let seed = 0; seed < SEEDS; seed++) {
      const random = seededRandom(seed)
      const order = randomOrder(random)
      const change = (document: unknown) => {
        let changed = document
        // Counts down to 0 inclusive, so there is at least one change: a start of 3 gives four. A
        // later change works on the result of the earlier ones and may undo them.
        for (let changes = random.below(4); changes >= 0; changes--)
          changed = mutate(changed, random)
        return JSON.stringify(changed)
      }
      const began = performance.now()
      try {
        const project = readOrRefuse(() => read(order, change))
        if (project) {
          // The text itself is not looked at. Saving stands outside both catches, so even a
          // refusal thrown here fails the seed.
          projectText(project)
          drawOrRefuse(project)
        }
      } catch (cause) {
        throw new Error(`Seed ${seed}`, { cause })
      }
      expect(performance.now() - began, `seed ${seed}`).toBeLessThan(LONGEST_MS)
    }
  },
)
