import { createPinia } from 'pinia'
import { createApp } from 'vue'
import { nextPaint } from '@/controls/afterPaint'
import { loadLabelTools } from '@/core/rendering/labelTools'
import App from '../App.vue'

export function mountApp(): void {
  createApp(App).use(createPinia()).mount('#app')
  // The first label needs them soon; taken in any earlier, they would hold back the frame. Where it
  // is drawn, a failure is told.
  void nextPaint()
    .then(loadLabelTools)
    .catch(() => {})
}
