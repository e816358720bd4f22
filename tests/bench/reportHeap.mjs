// Loaded into the main process ahead of the program: tells a measurement how much stays alive.
import { writeFileSync } from 'node:fs'
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'

setFlagsFromString('--expose-gc')
const collectGarbage = runInNewContext('gc')

process.on('message', ({ kind, id, path }) => {
  if (kind !== 'reportHeap') return
  collectGarbage()
  writeFileSync(path, String(process.memoryUsage().heapUsed))
  process.send({ kind: 'done', id })
})
