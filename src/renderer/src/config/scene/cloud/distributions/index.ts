import { banner } from './banner'
import { detail } from './detail'
import { editor } from './editor'
import { history } from './history'
import { manage } from './manage'
import { printConfig } from './printConfig'
import { recipients } from './recipients'
import { shared } from './shared'
import { usage } from './usage'
import { versionPicker } from './versionPicker'

export const distributions = {
  menu: { distributions: '模板分发…', sharedTemplates: '共享模板' },
  status: { active: '使用中', disabled: '已停用' },
  versionNo: (revision: number) => `第 ${revision} 版`,
  labelSize: (widthMm: number, heightMm: number) => `${widthMm} × ${heightMm} mm`,
  clientTooOld: '这个版本还不支持「模板分发」，请更新到最新版后再试。',
  manage,
  detail,
  history,
  usage,
  editor,
  printConfig,
  versionPicker,
  recipients,
  shared,
  banner,
}
