import type { CloudFailure, CloudResultCode } from '@bridge/cloud/cloudResult'

export const signupTexts = Object.freeze({
  entry: '注册公司',
  entryHint: '还没有专业版账号？公司管理员可以用手机号自助注册',
  title: '注册公司',
  intro: '用手机号注册你们公司。工厂打印员的账号由你在「团队管理」里分配，他们不用注册。',
  companyNameLabel: '公司名称',
  companyNamePlaceholder: '例如 云杉服饰有限公司',
  displayNameLabel: '你的姓名',
  displayNamePlaceholder: '例如 陈经理',
  phoneLabel: '手机号',
  phonePlaceholder: '11 位手机号',
  codeLabel: '短信验证码',
  codePlaceholder: '6 位数字',
  sendCode: '获取验证码',
  sendingCode: '正在发送…',
  resendIn: (seconds: number) => `${seconds} 秒后可重发`,
  codeSent: (phone: string) => `验证码已发到 ${phone}，5 分钟内有效。`,
  teamCodeLabel: '公司代号',
  teamCodePlaceholder: '例如 yunshan',
  teamCodeHint: '账号的前缀，3–16 位小写字母或数字，字母开头；注册后不能改',
  adminNameLabel: '管理员名',
  adminNameHint: '账号的后半段，2–20 位小写字母、数字或下划线',
  loginNamePreview: (loginName: string) => `你的登录账号：${loginName}`,
  passwordLabel: '登录密码',
  confirmLabel: '再输一次密码',
  passwordHint: '8–64 位，同时包含字母和数字，不能和账号相同',
  privacy: '手机号只用于这次验证和以后找回登录，不会给第三方，也不会用来发广告。',
  submit: '注册并登录',
  submitting: '正在注册…',
  loggingIn: '正在登录…',
  cancel: '取消',
  backToLogin: '已有账号，去登录',
  doneTitle: '注册成功',
  doneLines: (loginName: string) => [
    `你的登录账号是 ${loginName}，请记好；以后在任何电脑上用它和刚设的密码登录。`,
    '工厂打印员的账号在「专业版 → 团队管理」里开。',
  ],
  loginAfterSignupFailed: (loginName: string) =>
    `公司已经注册好了，但这次没能自动登录。请点「去登录」，用账号 ${loginName} 和刚设的密码登录。`,
  goLogin: '去登录',
  companyNameMissing: '请填写公司名称。',
  companyNameTooLong: '公司名称最多 60 个字。',
  displayNameMissing: '请填写你的姓名。',
  displayNameTooLong: '姓名最多 30 个字。',
  phoneInvalid: '手机号不对，请填 11 位中国大陆手机号。',
  codeInvalidFormat: '验证码是短信里的 6 位数字。',
  codeNotRequested: '请先点「获取验证码」，把短信里的 6 位数字填进来。',
  teamCodeInvalid: '公司代号要 3 到 16 位，以小写字母开头，只能用小写字母和数字。',
  adminNameInvalid: '管理员名要 2 到 20 位，只能用小写字母、数字或下划线。',
})

const REFUSAL_TEXTS: { [Code in CloudResultCode]?: string } = {
  SMS_DAILY_LIMIT: '这个手机号今天获取验证码的次数已经用完。请明天再试，或联系我们帮你开通。',
  RATE_LIMITED:
    '这个网络操作太频繁了。请过一会儿再试；同一个办公室多人注册时，可以联系我们帮你开通。',
  SMS_SEND_FAILED:
    '验证码短信没有发出去。请确认手机号无误，过一分钟再点「获取验证码」；一直收不到请联系我们。',
  SIGNUP_UNAVAILABLE: '自助注册暂时不可用。请联系我们直接帮你开通。',
  SMS_CODE_INVALID: '验证码不对，请核对短信里的 6 位数字；如果收到了好几条，用最新的那一条。',
  SMS_CODE_EXPIRED: '验证码已经过期（5 分钟内有效）。请重新点「获取验证码」。',
  SMS_CODE_LOCKED: '验证码输错次数太多，这一条已经作废。请重新点「获取验证码」。',
  PHONE_TAKEN: '这个手机号已经注册过公司了。请直接登录；忘了账号或密码请联系我们。',
  TEAM_CODE_TAKEN: '这个公司代号已经有人用了，或者不能使用。请换一个，例如在后面加上城市或数字。',
  LOGIN_NAME_TAKEN: '这个登录账号已被占用。请换一个公司代号或管理员名。',
  WEAK_PASSWORD: '密码不符合要求：8 到 64 位，同时包含字母和数字，不能和账号相同。',
  VALIDATION_FAILED: '填写的内容格式不对。请按每一栏下面的说明检查后再提交。',
}

/** Null for a code that means nothing special to a sign-up. */
export function signupErrorText(
  code: CloudResultCode,
  { retryAfterSeconds = 60, attemptsLeft = 0 }: Omit<CloudFailure, 'ok' | 'code'>,
): string | null {
  if (code === 'SMS_TOO_FREQUENT') {
    return `验证码发得太频繁了。请 ${retryAfterSeconds} 秒后再点「获取验证码」。`
  }
  if (code === 'SMS_CODE_INVALID' && attemptsLeft > 0) {
    return `验证码不对，请核对短信里的 6 位数字（还能再试 ${attemptsLeft} 次）。`
  }
  return REFUSAL_TEXTS[code] ?? null
}
