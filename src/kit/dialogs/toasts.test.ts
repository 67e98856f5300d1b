import { expect, test } from 'vitest'
import { currentToast, hideToast, showToast } from './toasts.ts'

test('a toast is taken back before its time, but not the newer one in its place', () => {
  showToast({ text: 'first', icon: 'none' }, 1000)
  showToast({ text: 'second', icon: 'none' }, 1000)
  hideToast('first')
  expect(currentToast.value?.text).toBe('second')
  hideToast('second')
  expect(currentToast.value).toBe(null)
})
