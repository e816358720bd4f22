import { defineStore } from 'pinia'
import { onScopeDispose, shallowReactive } from 'vue'
import type { CommandId } from './commandIds'

export interface Command {
  /** The payload is the path of a recent file. */
  readonly run: (payload?: string) => unknown
  /** The rule of its menu entry; without one the entry is never grey. */
  readonly isDisabled?: () => boolean
  readonly isChecked?: () => boolean
}

export type Commands = { readonly [Id in CommandId]?: Command }

/** Joins a feature's commands to menus, toolbar and keys for as long as its component lives. */
export function provideCommands(commands: Commands): void {
  onScopeDispose(useCommandStore().add(commands))
}

/** The table in which menus, toolbar and keys find what the features offer. */
export const useCommandStore = defineStore('commands', () => {
  const tables = shallowReactive(new Set<Commands>())
  const find = (id: CommandId) => [...tables].findLast((table) => id in table)?.[id]

  function menuDisabled(id: CommandId): boolean {
    const command = find(id)
    return !command || (command.isDisabled?.() ?? false)
  }
  const menuChecked = (id: CommandId): boolean => find(id)?.isChecked?.() ?? false

  /** Answers how to take them away again. */
  function add(commands: Commands): () => void {
    tables.add(commands)
    return () => tables.delete(commands)
  }

  /** For buttons and keys, which have rules of their own. */
  function run(id: CommandId, payload?: string): void {
    void find(id)?.run(payload)
  }

  /** Asks the rule again: things may have changed since the menu was drawn. */
  function runMenuAction(id: CommandId, payload?: string): void {
    if (!menuDisabled(id)) run(id, payload)
  }

  return { add, run, runMenuAction, menuDisabled, menuChecked }
})
