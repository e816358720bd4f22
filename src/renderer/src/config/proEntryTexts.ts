import type { BrandCloudDeployment } from '@brands/brandConfig'
import { brand } from '@brands/registry'

/** How the way into the cloud is worded. */
export const proEntryTexts = buildProEntryTexts(
  brand.features.cloudPro ? brand.cloudDeployment : null,
)

/** A brand with a cloud of its own calls it by its name. Null keeps the login dialog's own text. */
function buildProEntryTexts(deployment: BrandCloudDeployment | null) {
  if (!deployment) {
    return {
      login: '登录专业版',
      loginHint: '登录专业版账号，接收办公室发的任务和共享模板',
      menuLabel: '专业版菜单',
      aboutLogin: '登录专业版',
      aboutLoginHint: '已经在用专业版的公司，用办公室给的账号登录；还没开通的公司也可以自己注册。',
      loginTitle: null,
      loginFooter: null,
    }
  }
  const name = deployment.displayName
  return {
    login: `登录 ${name}`,
    loginHint: `登录 ${name}账号，接收办公室分发的共享模板`,
    menuLabel: `${name}菜单`,
    aboutLogin: `登录 ${name}`,
    aboutLoginHint: '用办公室开通的账号登录，接收办公室分发的共享模板。账号请找公司办公室开通。',
    loginTitle: `登录 ${name}`,
    loginFooter: '账号由公司办公室开通；共享模板同步到本机后，断网也能打印',
  }
}
