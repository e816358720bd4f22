export const publishSource = {
  source: '内容来源',
  project: '当前工程',
  projectHint: '把当前打开的模板和资料上传为新版本再发布。',
  versions: '云端已有版本',
  versionsHint: '从云端已有的模板、资料版本里挑选，不上传当前工程。',
  projectBlocked:
    '当前账号没有「新建与编辑」和「发布新版本」两项模板资料权限，只能从云端已有版本发布。',
  versionsBlocked: '当前账号没有查看模板和资料的权限，不能从云端已有版本发布。',
  quantityVersionsHint: '发布后按所选资料版本里的数量打印。',
  quantityVersionsNoColumn: '没有选择数量列，发布后每行打印 1 张。',
  templateVersionEmpty: '这个模板版本里没有任何元素，打出来是空白标签。请改选其他模板版本。',
  versionEmpty: '这个资料版本里没有数据，发布后打不出标签。请改选其他资料版本。',
  chooseVersions: '请选择模板版本和资料版本。',
}
