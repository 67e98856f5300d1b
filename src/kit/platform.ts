/** What the app runs on. iPads pass themselves off as desktop Macs, but have a touch screen. */
export type Platform = 'android' | 'ios' | 'harmonyos' | 'desktop'

export function nameOfPlatform(userAgent: string, touchPoints: number): Platform {
  if (/HarmonyOS|OpenHarmony/i.test(userAgent)) return 'harmonyos'
  if (/Android/i.test(userAgent)) return 'android'
  if (/iPhone|iPad|iPod/i.test(userAgent) || (/Macintosh/i.test(userAgent) && touchPoints > 1)) return 'ios'
  return 'desktop'
}

export const platform = (): Platform => nameOfPlatform(navigator.userAgent, navigator.maxTouchPoints)
