import { fileURLToPath } from 'node:url'

const fromRoot = (path) => fileURLToPath(new URL(`../${path}`, import.meta.url))

/** The same two names as in tsconfig.base.json. */
export const aliases = {
  '@': fromRoot('src/renderer/src'),
  '@brands': fromRoot('brands'),
}
