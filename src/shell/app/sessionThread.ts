import { parentPort } from 'node:worker_threads'
import { answerWindowsSession } from '../native/win32Session'

/** Holds the answer back for as long as the program lives: only a thread of its own can wait. */
answerWindowsSession(() => {
  parentPort?.postMessage('ending', [])
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0)
})
