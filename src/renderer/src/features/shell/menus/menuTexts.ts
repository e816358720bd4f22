/*
 * Joins the labels and shortcuts of the menu entries from the configured texts.
 */
import { scene } from '@/config/scene'
import { sheetOpsTexts } from '@/config/sheetOpsTexts'
import type { LabelledAction } from './menuDefinition'

/**
 * Later spreads win over earlier ones with the same key. The four sheet labels are worded for a
 * count of one.
 */
export const menuLabels: Readonly<Record<LabelledAction, string>> = {
  ...scene.shellMenu.labels,
  ...scene.export.menu,
  ...scene.proMenu,
  insertRows: sheetOpsTexts.menu.insertRows(1),
  deleteRows: sheetOpsTexts.menu.deleteRows(1),
  insertColumns: sheetOpsTexts.menu.insertColumns(1),
  deleteColumns: sheetOpsTexts.menu.deleteColumns(1),
}

export const menuShortcuts: { readonly [Action in LabelledAction]?: string } =
  scene.shellMenu.shortcuts
