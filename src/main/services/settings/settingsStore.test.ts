import { readdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, describe, expect, it } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { createSettingsStore } from './settingsStore'

let folder: string
let configPath: string
beforeEach(() => {
  folder = scratchFolder()
  configPath = join(folder, 'config.json')
})

const openStore = () => createSettingsStore(() => folder, { warn() {} })

describe('the settings', () => {
  it('are members of one object that outlives the run', () => {
    const store = openStore()
    store.set('preferences.printerName', '仓库')
    store.set('preferences.printerDpi', 203)
    store.set('lastOpenedFile', null)

    const later = openStore()
    expect(later.get('preferences')).toEqual({ printerName: '仓库', printerDpi: 203 })
    expect(later.get('lastOpenedFile')).toBeNull()
    expect(later.get('preferences.printMethod')).toBeUndefined()
    expect(later.get('preferences.toString')).toBeUndefined()
    expect(readdirSync(folder)).toEqual(['config.json'])
  })

  it.each([
    '',
    'session',
    '.preferences',
    'preferences.',
    'preferences..x',
    'preferences.__proto__.x',
    'designer.constructor',
    'prototype',
    `preferences.${'x'.repeat(189)}`,
  ])('refuse the key "%s"', (key) => {
    const message = `配置项 key 不在白名单内：${key}`
    expect(() => openStore().get(key)).toThrow(message)
    expect(() => openStore().set(key, 1)).toThrow(message)
    expect(readdirSync(folder)).toEqual([])
  })

  it.each(['', '{"preferences":{"printerName"', '[1]'])(
    'start anew beside a damaged file: %s',
    (damaged) => {
      writeFileSync(configPath, damaged)
      const store = openStore()
      expect(store.get('preferences')).toBeUndefined()
      store.set('hasLaunched', true)

      const aside = readdirSync(folder).filter((name) => name !== 'config.json')
      expect(aside.map((name) => readFileSync(join(folder, name), 'utf8'))).toEqual([damaged])
      expect(openStore().get('hasLaunched')).toBe(true)
    },
  )

  it('are not written over a file that cannot be read', () => {
    // A link to itself cannot be opened by anybody, an administrator included.
    symlinkSync(configPath, configPath)
    expect(() => openStore().set('labelPresets', [])).toThrow('ELOOP')
    expect(readdirSync(folder)).toEqual(['config.json'])
  })
})
