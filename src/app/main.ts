import 'vant/lib/index.css'
import '#kit/theme.css'
import { createApp } from 'vue'
import { toast } from '#kit/dialogs.ts'
import { followKeyboard } from '#kit/keyboard.ts'
import { startPages } from '#kit/pages/stack.ts'
import { openStorage } from '#kit/storage.ts'
import App from './App.vue'
import { handleErrors } from './errors.ts'
import { pageExists } from './pages.ts'
import { ROUTES } from './routes.ts'

console.log('App Launch')
await openStorage((error) => {
  console.error('The device could not store', error)
  toast('本机存储失败，内容可能未保存', { duration: 3000 })
})
followKeyboard()
startPages({ routes: ROUTES, exists: pageExists })
const app = createApp(App)
handleErrors(app)
app.mount('#app')
