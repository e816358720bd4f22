/*
 * Times buildDistributionProject on an enlarged sample package and divides each time by that of a
 * bare JSON parse and stringify of the same text, measured just before. The result is therefore a
 * ratio, which depends far less on the speed of the computer than milliseconds would. The package
 * is enlarged once, before the rounds, and the median of their ratios is held against LIMIT.
 */
import { buildDistributionProject } from '@main/services/cloud/caches/distributionProject'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { promiseOf, sampleShared } from '@main/services/cloud/testing/samplePackages'
import { indexToColumnKey } from '@/core/document/columnKeys'
import { atMost, median, type BenchResult } from './benchResult'

const ROWS = 20_000
const COLUMNS = 20
const ROUNDS = 9
const LIMIT = 4

/** Checking a large package and making its working copy, against bare JSON of its dataset. */
export async function benchSharedTemplate(): Promise<BenchResult[]> {
  const { manifest, templateText, datasetText: smallDataset } = sampleShared()
  const datasetText = enlarge(smallDataset)
  // The manifest still describes the small sample, so its row count and what promiseOf derives
  // from the text must follow the enlarged dataset.
  manifest.rowCount = ROWS
  Object.assign(manifest.dataset, promiseOf(datasetText))

  const ratios: number[] = []
  for (let round = 0; round < ROUNDS; round++) {
    const start = performance.now()
    JSON.stringify(JSON.parse(datasetText), null, 2)
    const between = performance.now()
    await buildDistributionProject(manifest, templateText, datasetText, MOCK_IDS.printer)
    ratios.push((performance.now() - between) / (between - start))
  }
  const name = 'working copy of a shared template of 20,000 rows against bare JSON of its snapshot'
  return [atMost(name, median(ratios), '×', LIMIT)]
}

function enlarge(datasetText: string): string {
  const snapshot = JSON.parse(datasetText)
  const columns = Array.from({ length: COLUMNS }, (_, index) => ({
    key: indexToColumnKey(index),
    name: `列${index}`,
    width: 65,
  }))
  // Row 3, for example, gets the cells 款号-3, 3, 6, 9 and so on up to 57 in column 19.
  const rows = Array.from({ length: ROWS }, (_, row) => ({
    id: `row_${row}`,
    cells: columns.map((__, column) => (column === 0 ? `款号-${row}` : `${column * row}`)),
  }))
  return JSON.stringify({ ...snapshot, sheet: { ...snapshot.sheet, columns, rows } }, null, 2)
}
