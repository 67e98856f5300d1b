import { expect, test } from 'vitest'
import { buildQueryUrl, parseUrl } from './routes.ts'

test('a page gets its query back as it was given, whatever it holds', () => {
  const query = { id: '', title: '50% 正反转 & "星三角"#2+1=3', sceneType: 1 }
  const url = buildQueryUrl('/pages/editor/index', query)
  expect(parseUrl(url)).toEqual({ path: 'pages/editor/index', query: { ...query, sceneType: '1' } })
  expect(buildQueryUrl('/a')).toBe('/a')
  expect(buildQueryUrl('/a', { x: 1, y: 2 })).toBe('/a?x=1&y=2')
})
