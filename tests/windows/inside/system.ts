import { createSecrets } from '@shell/app/secrets'

const FACTS = { isPackaged: true, version: '', dataFolderName: '', programFolder: '' }
const secrets = createSecrets(FACTS, () => '')

export const encrypt = (text: string) => secrets.encrypt(text)
export const decrypt = (data: Buffer) => secrets.decrypt(data)
