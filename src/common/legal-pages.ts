/** The two pages of the website that the app shows inside itself. */
import { buildQueryUrl } from '#kit/pages.ts'
import { agreementUrl, privacyUrl } from './build-settings.ts'
import { navigateGuarded } from './user.ts'

const page = (address: string, title: string) => ({ url: new URL(address, location.origin).href, title })

/** The website is the one that the app comes from, unless the build names another. */
export const legalPages = () => ({
  agreement: page(agreementUrl, '服务协议'),
  privacy: page(privacyUrl, '隐私政策'),
})

export const openLegalPage = (name: keyof ReturnType<typeof legalPages>) =>
  navigateGuarded(buildQueryUrl('/pages/webview/index', legalPages()[name]))
