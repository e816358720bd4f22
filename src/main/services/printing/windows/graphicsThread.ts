/*
 * Runs Windows graphics functions in a worker thread of its own, so that a slow driver does not
 * block the event loop. `call` posts a function name with its values, and the worker binds the
 * function on first use, runs it and posts the answer back. Messages carry no number: the worker
 * handles them one at a time, so answers arrive in the order of the calls.
 */
import { createRequire } from 'node:module'
import { Worker } from 'node:worker_threads'

const PROTOTYPES = {
  CreateDCW: 'void *CreateDCW(str16 driver, str16 device, str16 port, void *devmode)',
  DeleteDC: 'int DeleteDC(void *context)',
  GetDeviceCaps: 'int GetDeviceCaps(void *context, int index)',
  SetStretchBltMode: 'int SetStretchBltMode(void *context, int mode)',
  StartDocW: 'int StartDocW(void *context, DOCINFOW *document)',
  StartPage: 'int StartPage(void *context)',
  StretchDIBits: `int StretchDIBits(void *context, int x, int y, int width, int height,
    int fromX, int fromY, int fromWidth, int fromHeight,
    void *pixels, void *header, uint32_t colours, uint32_t operation)`,
  EndPage: 'int EndPage(void *context)',
  EndDoc: 'int EndDoc(void *context)',
  AbortDoc: 'int AbortDoc(void *context)',
}

export type GraphicsFunction = keyof typeof PROTOTYPES

/** A number, or a handle. */
type Answer = number | bigint | null

const SCRIPT = `
const { parentPort, workerData } = require('node:worker_threads')
const koffi = require(workerData.koffiPath)
koffi.struct('DOCINFOW', { size: 'int', name: 'str16', output: 'str16', dataType: 'str16', type: 'uint32_t' })
const library = koffi.load('gdi32.dll')
const bound = {}
parentPort.on('message', ({ name, values }) => {
  bound[name] ??= library.func(workerData.prototypes[name])
  parentPort.postMessage(bound[name](...values))
})`

/** Calls the graphics interface beside the event loop, always from the same thread. */
export class GraphicsThread {
  readonly #worker: Worker
  /**
   * Oldest call first. An answer belongs to the first entry, so entries must be added in the order
   * in which messages are posted.
   */
  readonly #waiting: { resolve: (answer: Answer) => void; reject: (error: Error) => void }[] = []
  #failure: Error | null = null

  constructor() {
    const koffiPath = createRequire(import.meta.url).resolve('koffi')
    const workerData = { koffiPath, prototypes: PROTOTYPES }
    this.#worker = new Worker(SCRIPT, { eval: true, workerData })
    this.#worker.on('message', (answer) => {
      this.#waiting.shift()?.resolve(answer)
      // An idle worker must not keep the process alive; `call` takes the hold again while an
      // answer is due.
      if (this.#waiting.length === 0) this.#worker.unref()
    })
    this.#worker.on('error', (error) => {
      // An uncaught error ends the worker. It is kept so that later calls are rejected at once
      // instead of waiting for an answer that cannot come.
      this.#failure = error
      for (const { reject } of this.#waiting.splice(0)) reject(error)
    })
  }

  call(name: GraphicsFunction, ...values: unknown[]): Promise<Answer> {
    return new Promise((resolve, reject) => {
      if (this.#failure) return reject(this.#failure)
      // Values are copied to the worker, so anything a function wrote into a buffer would not be
      // seen here.
      this.#worker.postMessage({ name, values }, [])
      this.#worker.ref()
      this.#waiting.push({ resolve, reject })
    })
  }
}
