import { brand } from '@brands/registry'

export const multiTemplateTexts = {
  projectTemplates: '要分发的模板',
  projectTemplatesHint:
    '工厂打开后会收到勾选的全部模板，可以用「多模板一次打」一起出；顺序与工程里一致。',
  noTemplateChosen: '请至少勾选 1 个模板。',
  tooManyTemplates: (max: number) => `一份共享模板最多带 ${max} 个模板，请少勾选几个。`,
  duplicateTemplateNames: (name: string) =>
    `工程里有两个都叫「${name}」的模板，云端会当成同一个模板。请先在设计器里给其中一个改名。`,
  templateCount: (count: number) => `共 ${count} 个模板`,
  extraTemplates: '附加模板',
  extraTemplatesHint:
    '需要同时给工厂合格证、水洗标等其他模板时在这里添加，工厂打开后可以多模板一次打。',
  addTemplate: '添加模板',
  removeTemplate: '移除',
  chooseExtraVersion: '请为每个附加模板选好版本，或移除没选好的。',
}

export const storageQuotaTexts = {
  exceeded:
    brand.cloudDeployment === null
      ? '团队云端空间已满，请删除不用的模板或联系Brenvik扩容'
      : '团队云端空间已满，请删除不用的模板，或请公司云端的管理员调大空间上限',
}

export const publishSaveTexts = {
  saveFailed:
    '分发前要先保存当前工程，但这次没有保存成功，分发也没有进行。请先点「保存」，成功后再分发。',
}
