import { inject, provide, shallowRef, type InjectionKey, type ShallowRef } from 'vue'

/** Shown once: it belongs in no store, no storage and no log. */
export interface TempPassword {
  readonly intro: string
  readonly password: string
  readonly isCopied?: boolean
}

type Holder = ShallowRef<TempPassword | null>

const HOLDER: InjectionKey<Holder> = Symbol('temporary password')

/** For a dialog that makes its member tab anew: the password then lasts as long as the dialog. */
export function provideTempPassword(): void {
  provide(HOLDER, shallowRef(null))
}

export function useTempPassword(): Holder {
  return inject(HOLDER, shallowRef(null))
}
