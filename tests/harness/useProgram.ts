import { onTestFinished } from 'vitest'
import { type RunningProgram, startProgram, type StartOptions } from './startProgram'

interface UseOptions extends StartOptions {
  /** Prepares the first print soon after the start, as a user's program does. */
  warmsUp?: boolean
}

/** Starts the program for one test and ends it with the test, however that goes. */
export function useProgram({ warmsUp = false, ...options }: UseOptions = {}): RunningProgram {
  const env = { ...options.env, VELMORA_HARNESS_WARM_UP: warmsUp ? '1' : '0' }
  const program = startProgram({ ...options, env })
  onTestFinished(() => program.stop())
  return program
}
