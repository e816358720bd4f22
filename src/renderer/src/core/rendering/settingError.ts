/** A setting with which nothing can be drawn. Its sentence is for the user, who can put it right. */
export class SettingError extends Error {
  override readonly name = 'SettingError'
}
