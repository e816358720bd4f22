import { fileURLToPath } from 'node:url'

const fromRoot = (path) => fileURLToPath(new URL(`../${path}`, import.meta.url))

/** The same names as in tsconfig.base.json. */
export const aliases = {
  '@': fromRoot('src/renderer/src'),
  '@brands': fromRoot('brands'),
  '@bridge': fromRoot('src/bridge'),
  '@contract': fromRoot('cloud/contract/src'),
  '@main': fromRoot('src/main'),
  '@shell': fromRoot('src/shell'),
  '@tests': fromRoot('tests'),
  // The package's front door brings all its hundred symbologies into the page, a megabyte of them.
  'bwip-js/encoders': fromRoot('node_modules/bwip-js/dist/bwipp.mjs'),
}
