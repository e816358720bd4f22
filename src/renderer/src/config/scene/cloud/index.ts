import { accountLogin } from './accountLogin'
import { controlBarTask } from './controlBarTask'
import { distributions } from './distributions'
import { identity } from './identity'
import { login } from './login'
import { menu, menuBlocked } from './menu'
import { password } from './password'
import { permissions } from './permissions'
import { printerModeHint } from './printerModeHint'
import { printPoint } from './printPoint'
import { progress } from './progress'
import { publish } from './publish'
import { publishSource } from './publishSource'
import { syncStatus } from './syncStatus'
import { taskBanner } from './taskBanner'
import { taskList } from './taskList'
import { team } from './team'
import { unsaved } from './unsaved'

export type { CloudMenuTextKey } from './menu'

export const cloud = {
  menu,
  menuBlocked,
  identity,
  login,
  accountLogin,
  password,
  taskList,
  progress,
  publish,
  publishSource,
  controlBarTask,
  printerModeHint,
  syncStatus,
  taskBanner,
  team,
  printPoint,
  permissions,
  distributions,
  unsaved,
}
