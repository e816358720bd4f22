import { onTestFinished } from 'vitest'
import { startProductServer } from './productServer'

/** A product server that ends with the test. */
export const useProductServer: typeof startProductServer = async (products, options) => {
  const server = await startProductServer(products, options)
  onTestFinished(server.stop)
  return server
}
