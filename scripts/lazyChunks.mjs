import { basename } from 'node:path'

/**
 * Lets `import()` split the page although it is opened as a file, where module scripts are refused.
 * The chunks are written as CommonJS and wrapped as classic scripts; the entry carries their loader.
 * All of them share one copy of every module, so Vue and the stores stay single.
 */
export function lazyChunks() {
  return {
    name: 'lazy-chunks',
    enforce: 'post',
    generateBundle(_options, bundle) {
      const chunks = Object.values(bundle).filter(({ type }) => type === 'chunk')
      for (const chunk of chunks) {
        const needs = JSON.stringify(chunk.imports.map((file) => `./${basename(file)}`))
        const name = JSON.stringify(`./${basename(chunk.fileName)}`)
        const code = waitForLazyChunks(chunk)
        const defined = `pageChunks.define(${name},${needs},function(exports,require){"use strict";${code}\n});`
        chunk.code = chunk.isEntry
          ? `var pageChunks=(${createLoader})();${defined}pageChunks.load(${name});`
          : defined
      }
    },
  }
}

/** What the bundler makes of an `import()`: a promise that waits for nothing, then a `require`. */
const LAZY_REQUIRE = /Promise\.resolve\(\)(?=\.then\(\(\)=>(?:[\w$.]+\()*require\(("[^"]+")\))/g

function waitForLazyChunks({ code, dynamicImports, fileName }) {
  const waiting = code.replaceAll(LAZY_REQUIRE, 'pageChunks.load($1)')
  const missed = dynamicImports.find(
    (file) => file !== fileName && !waiting.includes(`pageChunks.load("./${basename(file)}")`),
  )
  if (missed) throw new Error(`${fileName} would not wait for ${missed}.`)
  return waiting
}

/** Runs in the page, from its text. */
function createLoader() {
  const chunks = new Map()
  const arrivals = new Map()

  function arrive(name) {
    if (chunks.has(name)) return undefined
    if (!arrivals.has(name)) {
      const script = document.head.appendChild(document.createElement('script'))
      const arrival = new Promise((resolve, reject) => {
        script.addEventListener('load', resolve)
        script.addEventListener('error', () => {
          arrivals.delete(name)
          reject(new Error(`The script ${name} cannot be loaded.`))
        })
      })
      arrivals.set(name, arrival)
      script.src = name
    }
    return arrivals.get(name)
  }

  async function gather(name, seen) {
    if (seen.has(name)) return
    seen.add(name)
    await arrive(name)
    await Promise.all(chunks.get(name).needs.map((need) => gather(need, seen)))
  }

  function run(name) {
    const chunk = chunks.get(name)
    if (!chunk.exports) chunk.code((chunk.exports = {}), run)
    return chunk.exports
  }

  return {
    define: (name, needs, code) => chunks.set(name, { needs, code }),
    load: (name) => gather(name, new Set()).then(() => run(name)),
  }
}
