import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it } from 'vitest'
import { loggedJob } from '@/core/printLogs/testing/loggedJob'
import { fixJobSerial } from '@/core/serial/jobSerial'
import { newElement } from '@/core/templates/newElement'
import { usePrintLogStore } from '../printLog/printLogStore'
import { useScanCheck } from './scanCheck'

beforeEach(() => void setActivePinia(createPinia()))

function twoLabels(type: 'barcode' | 'text' = 'barcode') {
  return {
    columns: [],
    rows: [{ id: 'a', cells: [], rowNumber: 2, pieces: 2 }],
    templates: [{ id: 'tag', elements: [newElement(type, { x: 0, y: 0 }, { value: 'A1' }, [])] }],
    serial: fixJobSerial(undefined, new Date()),
  }
}

it('writes every scan into the record', () => {
  const [printLog, scanCheck] = [usePrintLogStore(), useScanCheck()]
  printLog.append(loggedJob())
  scanCheck.prepare('log', twoLabels())
  expect(scanCheck.scan('A1')).toBeNull()
  scanCheck.open('log')
  for (const value of ['A1', 'A1', 'A1', 'A1 ', '']) scanCheck.scan(value, 'noon')
  expect(printLog.logs[0]?.scanCheck).toEqual({
    checkedPieces: 5,
    passedPieces: 2,
    lastCheckedAt: 'noon',
    failures: [
      { value: 'A1', reason: 'duplicate', scannedAt: 'noon' },
      { value: 'A1 ', reason: 'not-in-batch', scannedAt: 'noon' },
      { value: '', reason: 'invalid-format', scannedAt: 'noon' },
    ],
  })
})

it('keeps five checks, the one on display among them', () => {
  const scanCheck = useScanCheck()
  const logIds = ['1', '2', '3', '4', '5', '6']
  for (const logId of logIds) {
    scanCheck.prepare(logId, twoLabels())
    scanCheck.open('1')
  }
  expect(logIds.filter((logId) => scanCheck.canOpen(logId))).toEqual(['1', '3', '4', '5', '6'])
})

it('lets the labels of the last job wait until their own check is closed', () => {
  const scanCheck = useScanCheck()
  const waiting = () => ['1', '2'].filter(scanCheck.isWaiting)
  const closeCheckOf = (logId: string) => {
    scanCheck.open(logId)
    scanCheck.close()
  }
  scanCheck.prepare('1', twoLabels())
  scanCheck.prepare('2', twoLabels())
  closeCheckOf('1')
  expect(waiting()).toEqual(['2'])
  closeCheckOf('2')
  expect(waiting()).toEqual([])
  expect(scanCheck.prepare('2', twoLabels('text'))).toBe(false)
  expect(waiting()).toEqual([])
})
