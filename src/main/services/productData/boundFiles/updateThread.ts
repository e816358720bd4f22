import { parentPort, workerData } from 'node:worker_threads'
import { updateBoundFile } from '@/core/productData/boundFileText'

// A thread has no origin to name.
parentPort?.postMessage(updateBoundFile(workerData), [])
