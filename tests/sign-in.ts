import type { Page } from 'playwright-core'

/** The codes that phones were sent last. */
interface Codes {
  codes: { get(phoneNumber: string): string | undefined }
}

/** Signs in on the login page, which must be open, with a code sent to the phone. */
export async function signIn(page: Page, app: Codes, phoneNumber: string) {
  await page.getByRole('navigation', { name: '登录方式' }).getByText('短信登录').click()
  await page.getByRole('checkbox').check()
  await page.getByPlaceholder('请输入手机号').fill(phoneNumber)
  await page.getByText('获取验证码').click()
  await page.getByText(/验证码已发送至|验证码显示在/).waitFor()
  await page.getByPlaceholder('请输入验证码').fill(app.codes.get(phoneNumber)!)
  await page.locator('form').getByRole('button', { name: '短信登录' }).click()
}

/** The same from a page that has nothing open yet, as far as the home page. */
export async function signInAtHome(page: Page, app: Codes & { url: string }, phoneNumber: string) {
  await page.goto(`${app.url}/#/pages/login/login`)
  await signIn(page, app, phoneNumber)
  await page.waitForURL(/pages\/index\/index/)
}
