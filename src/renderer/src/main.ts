import { createApp, h } from 'vue'
createApp({ render: () => h('p', 'hi 你好') }).mount('#app')
