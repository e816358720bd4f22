import { expect, it } from 'vitest'
import { createEmptyProject } from '@/core/document/fillDefaults'
import { serializeProject } from '@/core/document/parseProject'
import { loggedJob } from '@/core/printLogs/testing/loggedJob'
import { projectBytes } from './projectBytes'

it('gives the bytes of the whole text, also of records that it knows', () => {
  const misleading = '\n  "printLogs": []'
  const foreign = { ...JSON.parse('{ "__proto__": [1] }'), [misleading]: { printLogs: [] } }
  const strange = [foreign, [], {}, [[]], null, misleading, '\ud834', { gone: undefined, a: [] }]
  const lists = [0, 1, 200, 201, 1000].map((length) =>
    Array.from({ length }, (_, index) => strange[index % strange.length]),
  )
  const logs = lists.map((rows) => ({ ...loggedJob(), gone: undefined, scanCheck: { rows }, rows }))
  for (const printLogs of [[], logs.slice(0, 1), logs, logs.toReversed()]) {
    const project = { ...foreign, ...createEmptyProject(), printLogs, lists, last: 1 }
    const written = Buffer.concat(projectBytes(project)).toString()
    expect(written).toBe(serializeProject(project))
  }
})
