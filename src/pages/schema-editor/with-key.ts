import { platform } from '#kit/device.ts'

const hasKeys = platform() === 'desktop' && matchMedia('(pointer: fine)').matches

/** Where there is a keyboard, a control's text names the key that does the same. */
export const withKey = (text: string, key: string) => (hasKeys ? `${text} ${key}` : text)
