/*
 * Plays short scripts of events against the print state machine and compares the final state with
 * the reports to its listener. Each script starts from a job of two batches, and its words are
 * looked up in a table of steps. The other tests cover the progress figures and the plans that are
 * not let in.
 */
import { describe, expect, it } from 'vitest'
import { createPrintStateMachine, emptyProgress } from './printStateMachine'

/**
 * Batches of unequal size, so that pieces and batches cannot be mistaken for each other.
 */
const PLAN = { totalPieces: 3, batches: [{ pieceCount: 1 }, { pieceCount: 2 }] }
const CLEAR = { canProceed: true, blocks: [] }

function startedMachine() {
  const reports: string[] = []
  const machine = createPrintStateMachine({
    onTerminal({ status, progress }) {
      const { submittedPieces, doubtfulPieces } = progress
      reports.push(`${status} ${submittedPieces}${doubtfulPieces ? ` + ${doubtfulPieces}?` : ''}`)
      // It throws after noting the report, so each script that ends a job also shows that the
      // machine survives a failing listener.
      throw new Error('a listener that fails')
    },
  })
  machine.start(PLAN, CLEAR)
  const steps: Record<string, () => unknown> = {
    send: machine.markBatchInFlight,
    sent: () => machine.recordBatchSubmitted(machine.getProgress().nextBatchIndex),
    // No batch has index 7: nothing is counted, but the batch in flight is settled and a waiting
    // stop gets reported.
    stale: () => machine.recordBatchSubmitted(7),
    fail: () => machine.recordBatchFailure(machine.getProgress().nextBatchIndex, '缺纸'),
    doubt: () => machine.recordBatchFailure(machine.getProgress().nextBatchIndex, '超时', 1),
    pause: machine.pause,
    resume: machine.resume,
    stop: machine.stop,
    close: machine.close,
  }
  const play = (script: string) => script.split(' ').forEach((step) => steps[step]!())
  return { machine, reports, play }
}

describe('a print job', () => {
  // "send stop" reports nothing, as the batch is still on its way. If that batch then fails, the
  // one report says failed. If the last batch arrives after a stop, all 3 pieces count, yet the
  // job stays stopped.
  it.each([
    ['send sent send sent stop', 'completed', ['completed 3']],
    ['send pause sent close', 'paused', []],
    ['send sent send pause sent', 'completed', ['completed 3']],
    ['send sent stop stop resume', 'stopped', ['stopped 1']],
    ['send stop', 'stopped', []],
    ['send sent send stop sent', 'stopped', ['stopped 3']],
    ['send stop fail', 'stopped', ['failed 0']],
    ['send stop stale', 'stopped', ['stopped 0']],
    ['send sent fail close', 'idle', ['failed 1']],
    ['send sent send doubt', 'stopped', ['failed 1 + 1?']],
  ])('after "%s" is %s and has reported %j', (script, state, expected) => {
    const { machine, reports, play } = startedMachine()
    play(script)
    expect([machine.getProgress().state, reports]).toEqual([state, expected])
  })

  it('counts its progress down to whole per cent, and forgets it when closed', () => {
    const { machine, play } = startedMachine()
    play('send sent')
    // One of 3 pieces is 33.3 per cent, rounded down.
    expect(machine.getProgress()).toMatchObject({
      percent: 33,
      currentBatch: 2,
      remainingPieces: 2,
    })
    play('send sent close')
    expect(machine.getProgress()).toEqual(emptyProgress())
  })

  it('does not start beside another, nor with batches that miss a piece', () => {
    const refusal = { started: false, blocks: [] }
    expect(startedMachine().machine.start(PLAN, CLEAR)).toEqual(refusal)
    // The batches add up to 3, not 4.
    expect(createPrintStateMachine().start({ ...PLAN, totalPieces: 4 }, CLEAR)).toEqual(refusal)
  })
})
