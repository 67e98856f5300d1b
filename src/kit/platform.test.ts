import { expect, test } from 'vitest'
import { nameOfPlatform, type Platform } from './platform.ts'

const cases: [name: string, userAgent: string, touchPoints: number, expected: Platform][] = [
  ['Android phone', 'Mozilla/5.0 (Linux; Android 14; 23013RK75C) Chrome/120 Mobile', 5, 'android'],
  ['HarmonyOS phone', 'Mozilla/5.0 (Phone; OpenHarmony 5.0) ArkWeb/4.1 Mobile', 5, 'harmonyos'],
  ['HarmonyOS tablet that names Android too', 'Mozilla/5.0 (Linux; Android 12; HarmonyOS; BAH4)', 5, 'harmonyos'],
  ['iPhone', 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X)', 5, 'ios'],
  ['iPad, which calls itself a Mac', 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) Safari', 5, 'ios'],
  ['Mac', 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) Safari', 0, 'desktop'],
  ['Windows laptop with a touch screen', 'Mozilla/5.0 (Windows NT 10.0; Win64; x64) Chrome/120', 10, 'desktop'],
]
for (const [name, userAgent, touchPoints, expected] of cases)
  test(name, () => expect(nameOfPlatform(userAgent, touchPoints)).toBe(expected))
