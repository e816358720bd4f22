import { onTestFinished } from 'vitest'
import { type RunningProgram, startProgram, type StartOptions } from './startProgram'

/** Starts the program for one test and ends it with the test, however that goes. */
export function useProgram(options?: StartOptions): RunningProgram {
  const program = startProgram(options)
  onTestFinished(() => program.stop())
  return program
}
