import { isBarcodeEncoderLoaded, loadBarcodeEncoder } from './barcodes/symbolEncoder'
import { areLabelFontsLoaded, loadLabelFonts } from './labelFonts'

/** Whoever draws or measures a label waits for this first; a failed load can be repeated. */
export async function loadLabelTools(): Promise<void> {
  await Promise.all([loadLabelFonts(), loadBarcodeEncoder()])
}

export function areLabelToolsLoaded(): boolean {
  return areLabelFontsLoaded() && isBarcodeEncoderLoaded()
}

/** For a screen full of labels: it comes with their tools, so that nothing in it has to wait. */
export async function withLabelTools<Screen>(screen: Promise<Screen>): Promise<Screen> {
  const [loaded] = await Promise.all([screen, loadLabelTools()])
  return loaded
}
