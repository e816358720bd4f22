import { parentPort, workerData } from 'node:worker_threads'
import { joinPdfs } from './joinPdfs'

const joined = await joinPdfs(workerData)
// A thread has no origin to name.
parentPort?.postMessage(joined, [])
