import { beforeEach } from 'vitest'
import { commands } from 'vitest/browser'

declare module 'vitest/browser' {
  interface BrowserCommands {
    parkPointer: () => Promise<void>
  }
}

// The pointer outlives a test and even its file, and would hover over what the next one mounts.
beforeEach(() => commands.parkPointer())
