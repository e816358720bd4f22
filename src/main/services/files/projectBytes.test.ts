import { expect, it } from 'vitest'
import { createEmptyProject } from '@/core/document/fillDefaults'
import { serializeProject } from '@/core/document/parseProject'
import { loggedJob } from '@/core/printLogs/testing/loggedJob'
import { projectBytes } from './projectBytes'

it('gives the bytes of the whole text, also of records that it knows', () => {
  const misleading = '\n  "printLogs": []'
  const logs = ['甲', misleading, '\ud834'].map((id) => ({ ...loggedJob(), id, printLogs: [] }))
  for (const printLogs of [[], logs.slice(0, 1), logs, logs.toReversed()]) {
    const project = { ...createEmptyProject(), [misleading]: { printLogs: [] }, printLogs, last: 1 }
    const written = Buffer.concat(projectBytes(project)).toString()
    expect(written).toBe(serializeProject(project))
  }
})
