import { createPinia } from 'pinia'
import { createApp } from 'vue'
import App from '../App.vue'
import { loadEmbeddedFonts } from './embeddedFontFaces'

export async function mountApp(): Promise<void> {
  await loadEmbeddedFonts()
  createApp(App).use(createPinia()).mount('#app')
}
