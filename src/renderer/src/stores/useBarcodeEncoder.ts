import { ref, type Ref } from 'vue'
import { isBarcodeEncoderLoaded, loadBarcodeEncoder } from '@/core/rendering/barcodes/symbolEncoder'

/** For a screen that draws or measures barcodes: fetches the encoder and turns true once it is there. */
export function useBarcodeEncoder(): Readonly<Ref<boolean>> {
  const isLoaded = ref(isBarcodeEncoderLoaded())
  void loadBarcodeEncoder().then(() => (isLoaded.value = true))
  return isLoaded
}
