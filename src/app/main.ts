import { createApp } from 'vue'
import HomePage from '#pages/index/index.vue'

createApp(HomePage).mount('#app')
