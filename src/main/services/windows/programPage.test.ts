/*
 * Runs a table of addresses through `navigationAllowed`, with and without a development server,
 * and compares the verdicts.
 */
import { expect, it } from 'vitest'
import { navigationAllowed } from './programPage'

const file = '/opt/服装 标签/pages/index.html'
/**
 * The path of `file` in its percent-encoded form: 服 is %E6%9C%8D and the space %20.
 */
const own = 'file:///opt/%E6%9C%8D%E8%A3%85%20%E6%A0%87%E7%AD%BE/pages/index.html'
const server = 'http://localhost:5173/'

// A fragment changes nothing, a host in a file address does, and port 5174 is another origin than
// 5173.
it.each([
  { target: `${own}#/preview`, developmentServer: null, allowed: true },
  { target: 'file:///home/dropped.html', developmentServer: null, allowed: false },
  { target: own.replace('file://', 'file://elsewhere'), developmentServer: null, allowed: false },
  { target: 'https://example.com/', developmentServer: null, allowed: false },
  { target: server, developmentServer: null, allowed: false },
  { target: `${server}#/preview`, developmentServer: server, allowed: true },
  { target: 'http://localhost:5174/', developmentServer: server, allowed: false },
  { target: 'not an address', developmentServer: server, allowed: false },
])('$target with server $developmentServer: $allowed', ({ target, developmentServer, allowed }) => {
  expect(navigationAllowed(target, { file, developmentServer })).toBe(allowed)
})
