import { inject, provide, shallowRef, type InjectionKey, type ShallowRef } from 'vue'

/** Shown once: it belongs in no store, no storage and no log. */
export interface TempPassword {
  readonly intro: string
  readonly password: string
  readonly isCopied?: boolean
  readonly isSeen?: boolean
}

type Holder = ShallowRef<TempPassword | null>

const HOLDER: InjectionKey<Holder> = Symbol('temporary password')

/** For the host of the dialogs: an answer may come when its dialog has closed, and comes only once. */
export function provideTempPassword(): Holder {
  const holder = shallowRef<TempPassword | null>(null)
  provide(HOLDER, holder)
  return holder
}

export function useTempPassword(): Holder {
  return inject(HOLDER, shallowRef(null))
}
