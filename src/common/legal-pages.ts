/** The two pages of the website that the app shows inside itself. */
import { buildQueryUrl } from '#kit/pages.ts'
import { navigateGuarded } from './user.ts'

const page = (address: string, title: string) => ({ url: new URL(address, location.origin).href, title })

/** The website is the one that the app comes from, unless the build names another. */
export const legalPages = () => ({
  agreement: page(import.meta.env.VITE_AGREEMENT_URL || '/legal/agreement.html', '服务协议'),
  privacy: page(import.meta.env.VITE_PRIVACY_URL || '/legal/privacy.html', '隐私政策'),
})

export const openLegalPage = (name: keyof ReturnType<typeof legalPages>) =>
  navigateGuarded(buildQueryUrl('/pages/webview/index', legalPages()[name]))
