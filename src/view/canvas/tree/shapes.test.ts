/*
 * Pins down three pieces of canvas behaviour that drawings depend on: cutting a line by shares of
 * its length, the boxes that nodes measure for themselves, and which frame an ImageNode shows. No
 * real canvas or image loading is needed, since the last test hands Pen two small stubs. The frame
 * tests each reuse one node across several steps, so the order of their steps matters.
 */
import { expect, test } from 'vitest'
import { IDENTITY } from '#view/canvas/geometry.ts'
import type { ImageRegistry } from '#view/canvas/images.ts'
import { ImageNode, Path, Polyline, TextNode } from '#view/canvas/index.ts'
import { Pen } from '#view/canvas/screen/pen.ts'
import { cut } from './stretch.ts'

test('a line drawn in part starts and ends between its points', () => {
  const bend = [{ points: [0, 0, 10, 0, 10, 10], closed: false }]
  // The line is 20 long, so the shares fall at 5 and 15: halfway along the first piece and halfway
  // down the second, with the corner between them kept.
  expect(cut(bend, 0.25, 0.75)).toEqual([{ points: [5, 0, 10, 0, 10, 5], closed: false }])
  expect(cut(bend, 0, 0)).toEqual([])
})

const boxes: [string, Path | Polyline | TextNode, number[]][] = [
  ['a hop over a wire', new Path({ path: 'M 10 20 L 30 20 A 6 6 0 0 1 42 20 L 60 20' }), [10, 14, 50, 6]],
  ['relative steps and a mirrored curve', new Path({ path: 'm5,5h10v10q0 10 10 10t10-10z' }), [5, 5, 30, 20]],
  ['a wire', new Polyline({ points: [5, 5, 5, -5, 20, -5] }), [5, -5, 15, 10]],
  ['a text as wide as its line', new TextNode({ text: '接触器', fontSize: 10, lineHeight: 1.2 }), [0, 0, 30, 12]],
  ['a text that wraps', new TextNode({ text: '接触器线圈', fontSize: 10, width: 25 }), [0, 0, 25, 45]],
  ['a text with room around it', new TextNode({ text: '漏电', fontSize: 10, padding: 8 }), [0, 0, 36, 31]],
  ['no text', new TextNode({ padding: 8 }), [0, 0, 0, 0]],
]
for (const [name, node, box] of boxes) {
  test(`measures ${name}`, () => {
    // The values are compared in key order, so box() has to build its result as x, y, width,
    // height.
    expect(Object.values(node.box()).map((value) => Math.round(value * 10) / 10)).toEqual(box)
  })
}

test('an action shows its frame or plays its frames in a loop; an unknown one changes nothing', () => {
  const frames = ['off.png', 'a.png', 'b.png']
  const lamp = new ImageNode({ frames, actions: { off: 0, on: [1, 2] }, action: 'off', fps: 10 })
  expect([lamp.shownUrl, lamp.moves]).toEqual(['off.png', false])
  lamp.action = 'on'
  // At 10 fps a frame lasts 100 ms, so the loop of two starts over at 200.
  const shown = [0, 90, 110, 190, 210].map((now) => {
    lamp.tick(now)
    return lamp.shownUrl
  })
  expect(shown).toEqual(['a.png', 'a.png', 'b.png', 'b.png', 'a.png'])
  lamp.action = 'burnt'
  expect(lamp.moves).toBe(true)
})

test('a picture stays until the next one has come, but not in place of one that is lost', () => {
  const there = new Set(['off.png'])
  const lost = new Set<string>()
  const images = {
    get: (url: string) => (there.has(url) ? { source: url, width: 10, height: 10 } : null),
    // A picture that is neither there nor lost counts as still on its way.
    isComing: (url: string) => !there.has(url) && !lost.has(url),
  } as unknown as ImageRegistry
  const breaker = new ImageNode({ width: 10, height: 10, frames: ['off.png', 'on.png'], actions: { off: 0, on: 1 } })
  const drawn = (action: string) => {
    const sources: unknown[] = []
    const canvas = { setTransform() {}, drawImage: (source: unknown) => sources.push(source) }
    breaker.action = action
    const options = { images, now: 0, pixelRatio: 1 }
    Pen.drawTree(breaker, canvas as unknown as CanvasRenderingContext2D, IDENTITY, breaker.box(), options)
    return sources.join()
  }

  expect([drawn('off'), drawn('on')]).toEqual(['off.png', 'off.png'])
  there.add('on.png')
  expect(drawn('on')).toBe('on.png')
  there.delete('off.png')
  lost.add('off.png')
  // on.png is loaded and was drawn last, yet it must not stand for the lost off.png.
  expect(drawn('off')).toBe('')
})
