const LOAD_FAILED =
  '载入没有成功，表格没有改动。请再试一次；仍不行请点「帮助 → 导出诊断信息」，把文件发给管理员。'

interface ChangeCounts {
  readonly modified: number
  readonly added: number
  readonly removed: number
}

/** The online product data: its three dialogs, its banners and what its operations answer. */
export const productTexts = {
  close: '关闭',
  blankSupplier: '（未填写供应商）',
  missingSuppliers: '本机资料尚无供应商字段，请同步产品资料。',

  syncedNothing: '资料没有变化，已是最新。',
  syncedResult: ({ added, modified, removed }: ChangeCounts) =>
    `同步完成：新增 ${added} 行，修改 ${modified} 行，删除 ${removed} 行。`,
  loadFailed: LOAD_FAILED,
  loadEmpty: '没有可载入的资料。',
  loadDone: (rows: number) => `已载入 ${rows} 行产品资料。以后资料有更新会在表格下方提示你。`,
  applyFailed: '应用没有成功，表格没有改动。请再试一次。',
  applyBlocked: '现在这张表是只读的，不能应用更新。',
  nothingToApply: '没有需要应用的变化。',
  applyDone: (modified: number, added: number, removed: number, keptLocal: number) =>
    `已应用：修改 ${modified} 行，新增 ${added} 行，取消勾选 ${removed} 行` +
    `${keptLocal > 0 ? `，保留你改的 ${keptLocal} 处` : ''}。`,

  autoDone: (added: number, modified: number, unchecked: number) =>
    `已自动更新：新增 ${added} 行，更新 ${modified} 行，取消勾选 ${unchecked} 行。`,
  autoCurrent: '资料已是最新。',
  autoInvalid: '此文件无法关联。请选择有完整产品资料列的本地工程。',
  autoSupplierNotFound: '资料库中找不到所选供应商。请核对供应商名称后重新关联。',
  autoDeferred: '文件正在使用或有改动，这次先跳过，下次检查时再更新。',
  autoFailed: '文件更新失败。请检查文件的位置和写入权限，再点立即检查。',

  offlineBanner: (time: string | null) =>
    time === null ? '离线，本机还没有同步过产品资料。' : `离线，使用 ${time} 同步的产品资料。`,
  failedBanner: (reason: string, time: string | null) =>
    time === null ? reason : `${reason}现在用的是 ${time} 同步的资料。`,
  banner: {
    updates({ modified, added, removed }: ChangeCounts) {
      const parts = [
        modified > 0 && `${modified} 行有修改`,
        added > 0 && `${added} 行新增`,
        removed > 0 && `${removed} 行已被删除`,
      ]
      return `产品资料有更新：${parts.filter(Boolean).join('，')}。`
    },
    note: '不会自动改你的表格，看过之后再决定。',
    view: '查看',
    ignore: '忽略',
    reprint: (rows: number) => `有 ${rows} 行已经打印过，打印后产品资料又改了内容。`,
    selectReprint: '勾选这些行重打',
    dismissReprint: '不用重打',
  },

  connection: {
    heading: '产品资料系统',
    loggedOut: '还没有登录产品资料系统。点「登录」会打开浏览器，用公司统一账号登录。',
    login: '登录',
    waiting: '正在等待浏览器里完成登录…',
    cancelLogin: '取消登录',
    officeNetwork: '公司内网直连产品资料系统，无需登录',
    loggedIn: '已登录产品资料系统',
    logout: '退出登录',
    sync: '立即同步',
    syncing: '正在同步…',
    received: (done: number, total: number | null) =>
      total === null ? `已收到 ${done} 行` : `已收到 ${done} / ${total} 行`,
    cancelSync: '取消同步',
    lastSynced: (time: string, rows: number) => `最近同步：${time} · 本机共 ${rows} 行`,
    neverSynced: '还没有同步过资料。点「立即同步」把产品资料下载到这台电脑。',
    offline: (time: string | null) =>
      time === null
        ? '现在连不上产品资料系统，且本机还没有同步过资料。'
        : `离线，使用 ${time} 同步的资料。`,
  },

  load: {
    title: '产品资料',
    heading: '载入到当前表格',
    source: '资料来源',
    catalogue: '产品资料库',
    recent: '最近更新的产品',
    viewUpdates: '查看当前表格的更新',
    recentHint: '从最近一次同步发现的变化中挑选产品。已有的货品请从「查看当前表格的更新」应用。',
    noRecent:
      '最近一次同步没有更新的产品。第一次同步只下载全部资料，之后有更新的产品会出现在这里。',
    supplier: '供应商',
    supplierPlaceholder: '可搜索、多选供应商，留空为全部',
    scope: '款号范围',
    allStyles: '全部款号',
    namedStyles: '只载入指定款号',
    stylePlaceholder: '可搜索款号或品名，多选产品',
    styleTextPlaceholder: '每行一个款号，或用逗号隔开，例如 0708103',
    styleHint: '款号要写完整（7 位），前导零不要漏。',
    mode: '载入方式',
    overwrite: '替换当前表格',
    append: '追加到表尾',
    overwriteHint: (rows: number) => `当前表格有 ${rows} 行，替换后可以用 Ctrl+Z 撤销。`,
    matched: (styles: number, rows: number) => `匹配到 ${styles} 个款号，共 ${rows} 行。`,
    noMatch: '本机资料里没有这些款号。请先点「立即同步」，或核对款号。',
    missing: (styleNos: readonly string[]) => `这些款号没找到：${styleNos.join('、')}`,
    loading: '正在载入…',
    addToSheet: '加入当前表格',
    submit: '载入',
  },

  update: {
    title: '产品资料更新',
    intro:
      '下面是产品资料系统相比你载入时的变化。点「应用」才会改表格，可以用 Ctrl+Z 撤销（新增行和取消勾选除外）。',
    onlySelected: '只应用我选的产品',
    selectPlaceholder: '搜索款号或货品编码，选择要应用的更新',
    conflicts: (cells: number) => `需要你选择（${cells} 处两边都改过）`,
    conflict: (label: string, local: string, remote: string) =>
      `${label}：我改成了「${local}」，产品资料改成了「${remote}」`,
    keepLocal: '保留我改的',
    takeRemote: '用产品资料的',
    modified: (rows: number) => `修改（${rows} 行）`,
    change: (label: string, before: string, after: string) =>
      `${label}：「${before}」→「${after}」`,
    added: (rows: number) => `新增（${rows} 行，载入后默认不勾选）`,
    removed: (rows: number) => `已被产品资料系统删除（${rows} 行，应用后会取消勾选，不会删掉）`,
    printed: '已打印过',
    emptyCell: '（空）',
    unlisted: (count: number) => `还有 ${count} 行未列出。`,
    cancel: '取消',
    applying: '正在应用…',
    apply: '应用',
  },

  boundFiles: {
    title: '文件自动更新设置',
    intro:
      '为每个工程选择全部产品或指定供应商。软件运行期间每 30 分钟检查一次，把更新写入这些文件，没打开的文件也会更新。',
    firstBinding:
      '第一次关联时，会用资料库更新文件里已有的产品，打印数量和排版不变。新增的产品默认不勾选；已删除或属于其他供应商的产品会取消勾选，原来的行保留。',
    allProducts: '全部产品',
    scopePlaceholder: '选择供应商或全部产品',
    remove: '移除关联',
    add: '添加工程文件',
    checkNow: '立即检查',
    loginFirst: '请先登录产品资料系统，再检查更新。',
    save: '保存并检查更新',
    unreadable: '工程文件无法读取，请确认文件仍在原位置后重试。',
    notSaved: '自动更新设置未保存，请重试。',
  },
} as const
