import type { TypeObject } from 'koffi'
import { nativeLibrary } from '@shell/native/nativeLibrary'
import type { Handle } from './windowsPrinting'

type Parameter = string | TypeObject
type Argument = Handle | number | string | Buffer | object | null
type NativeCall<Answer> = (...values: Argument[]) => Promise<Answer>

/** Binds functions of one library by what they answer. Their calls run beside the event loop. */
export function nativeCalls(libraryName: string) {
  const { koffi, library } = nativeLibrary(libraryName)

  function bind<Answer>(result: string, name: string, parameters: Parameter[]): NativeCall<Answer> {
    const native = library.func('__stdcall', name, result, parameters)
    return (...values) =>
      new Promise((resolve, reject) => {
        native.async(...values, (error: Error | null, answer: Answer) => {
          // Until here the buffers must not be collected: the function works in their memory.
          values.length = 0
          if (error) reject(error)
          else resolve(answer)
        })
      })
  }

  const whole = (name: string, parameters: Parameter[]) => bind<number>('int', name, parameters)
  return {
    koffi,
    whole,
    success(name: string, parameters: Parameter[]): NativeCall<boolean> {
      const call = whole(name, parameters)
      return async (...values) => (await call(...values)) !== 0
    },
  }
}
