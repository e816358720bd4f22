import { expect, it } from 'vitest'
import { cloud } from './index'

const { taskList, permissions, distributions } = cloud
const { recipientsMore } = distributions.manage
const { versionOption } = distributions.versionPicker

it.each([
  [taskList.progressAria(3, null), '已打 3 张'],
  [taskList.progressAria(3, 0), '已打 3 张，预填 0 张'],
  [permissions.employees.batchUserDiff('甲', 2, 0, false), '甲：新增 2 项、移除 0 项'],
  [permissions.employees.batchUserDiff('甲', 2, 0, true), '甲：新增 2 项、移除 0 项、数据范围变化'],
  [permissions.detail.diff(0, 0, false), '保存后新增 0 项、移除 0 项。'],
  [permissions.detail.diff(0, 0, true), '保存后新增 0 项、移除 0 项，数据范围会变化。'],
  [permissions.presets.impactSummary(1, 0, true), '预设新增 1 项、移除 0 项，默认数据范围变化。'],
  [recipientsMore('甲、乙', 5), '甲、乙 等 5 个'],
  [recipientsMore('甲、乙', 0), '甲、乙'],
  [versionOption(3, '5月6日', ''), '第 3 版 · 5月6日'],
  [versionOption(3, '5月6日', '改价'), '第 3 版 · 5月6日 · 改价'],
  [distributions.recipients.limitsSummary(true, false, false), '可改数量 · 不可改表格 · 不可导出'],
])('%s', (text, expected) => expect(text).toBe(expected))
