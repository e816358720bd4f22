import { about } from './about'
import { autoClear } from './autoClear'
import { barcode } from './barcode'
import { bindingCheck } from './bindingCheck'
import { clipboard } from './clipboard'
import { cloud } from './cloud'
import { common } from './common'
import { controlBar } from './controlBar'
import { designer } from './designer'
import { diagnostics } from './diagnostics'
import { emptyState } from './emptyState'
import { exportTexts } from './export'
import { exportSheet } from './exportSheet'
import { importExcel } from './importExcel'
import { mode } from './mode'
import { multiUp } from './multiUp'
import { newProjectDialog } from './newProjectDialog'
import { onboarding } from './onboarding'
import { paperDialog } from './paperDialog'
import { preview } from './preview'
import { printLogs } from './printLogs'
import { proMenu } from './proMenu'
import { reprint } from './reprint'
import { requiredFields } from './requiredFields'
import { search } from './search'
import { settingsDialog } from './settingsDialog'
import { sheet } from './sheet'
import { shellMenu } from './shellMenu'
import { startConcerns } from './startConcerns'
import { stats } from './stats'
import { statusBar } from './statusBar'
import { templateDialog } from './templateDialog'
import { templateImport } from './templateImport'
import { templateLibrary } from './templateLibrary'
import { templateLock } from './templateLock'
import { tscAdvanced } from './tscAdvanced'
import { update } from './update'
import { variable } from './variable'
import { windowFrame } from './windowFrame'

export * from './brandWording'

const texts = {
  ...common,
  sheet,
  cloud,
  ...windowFrame,
  mode,
  shellMenu,
  proMenu,
  templateDialog,
  controlBar,
  startConcerns,
  statusBar,
  preview,
  autoClear,
  printLogs,
  reprint,
  barcode,
  variable,
  export: exportTexts,
  multiUp,
  stats,
  templateLibrary,
  templateLock,
  tscAdvanced,
  requiredFields,
  designer,
  bindingCheck,
  diagnostics,
  search,
  clipboard,
  emptyState,
  newProjectDialog,
  paperDialog,
  settingsDialog,
  onboarding,
  about,
  update,
  importExcel,
  exportSheet,
  templateImport,
}

type DeepReadonly<T> = T extends (...args: never[]) => unknown
  ? T
  : { readonly [K in keyof T]: DeepReadonly<T[K]> }

/** Every text that users read, for the pages and the main process alike. */
export const scene: DeepReadonly<typeof texts> = deepFreeze(texts)

function deepFreeze<T extends object>(record: T): T {
  for (const entry of Object.values(record)) {
    if (typeof entry === 'object' && entry !== null) deepFreeze(entry)
  }
  return Object.freeze(record)
}
