/*
 * Makes print records for tests: a shared base of a finished job, to which one function adds a
 * task and the other a distribution as its origin.
 */
import { randomUUID } from 'node:crypto'
import type { LegacyPrintRecordInput, ScanCheck, SourcedPrintRecordInput } from '@contract/index'
import { MOCK_IDS, UPDATED_AT, versionIdsOf } from '../demo/fixtures/fixedValues'

export const PASSED_SCAN: ScanCheck = {
  checkedPieces: 3,
  passedPieces: 3,
  failures: [],
  lastCheckedAt: UPDATED_AT,
}

export function taskRecord(changes: Partial<LegacyPrintRecordInput> = {}): LegacyPrintRecordInput {
  return { ...finishedJob(), taskId: MOCK_IDS.taskNew, taskRevision: 1, ...changes }
}

export function sharedRecord(distributionId = MOCK_IDS.distributionNew): SourcedPrintRecordInput {
  return { ...finishedJob(), source: { kind: 'distribution', distributionId, revision: 1 } }
}

/**
 * Each call draws a new id, so two records don't pass for the same one. The counts agree, 3 in
 * total and 3 in the single row; a test that overrides one has to adjust the others.
 */
export function finishedJob() {
  return {
    id: randomUUID(),
    ...versionIdsOf(1),
    status: 'completed' as const,
    startedAt: UPDATED_AT,
    finishedAt: UPDATED_AT,
    plannedPieces: 3,
    submittedPieces: 3,
    rows: [{ rowId: 'mock-row-1', planned: 3, submitted: 3 }],
    isReprint: false,
    reprintOf: null,
    printerName: '标签机',
    clientAppVersion: '1.0.0',
  }
}
