import { detail } from './detail'
import { employees } from './employees'
import { presets } from './presets'

export const permissions = {
  menuLabel: '人员与权限',
  title: '人员与权限',
  tabs: { employees: '员工', presets: '权限预设' },
  close: '关闭',
  loading: '正在读取人员与权限…',
  clientTooOld: '这个版本还不支持「人员与权限」，请更新到最新版后再试。',
  noAccess: '当前账号没有查看人员与权限的权限。',
  common: {
    save: '保存',
    saving: '正在保存…',
    cancel: '取消',
    preview: '预览变更',
    confirm: '确认应用',
    loadingPreview: '正在读取最终有效权限…',
    none: '无',
    inherited: '跟随预设',
  },
  employees,
  detail,
  scope: {
    inherit: '跟随预设',
    all: '全团队',
    selected: '指定打印点',
    assigned: '仅分配给自己',
    includeOwn: '同时包含员工所属打印点',
    choosePoints: '选择可查看或管理的打印点',
  },
  presets,
  groups: {
    people: '人员与权限',
    library: '模板与资料',
    tasks: '打印任务',
    distributions: '模板分发',
    print: '打印操作',
    team: '团队管理',
  },
}
