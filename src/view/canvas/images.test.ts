import { expect, onTestFinished, test, vi } from 'vitest'
import { ImageRegistry } from './images.ts'

test('a picture that the network has lost is asked for again, and told of when it comes', async () => {
  const network = { online: false }
  vi.stubGlobal(
    'Image',
    class {
      naturalWidth = 20
      naturalHeight = 10
      decode = async () => {
        if (!network.online) throw new Error('offline')
      }
    },
  )
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  onTestFinished(() => {
    vi.unstubAllGlobals()
    vi.restoreAllMocks()
  })

  const images = new ImageRegistry()
  const arrived: string[] = []
  images.onArrival((url) => arrived.push(url))
  await images.ready(['/lamp.png'])
  expect([images.get('/lamp.png'), images.hasFailed('/lamp.png')]).toEqual([null, true])

  network.online = true
  images.retryMissing()
  await images.ready()
  expect(images.get('/lamp.png')).toMatchObject({ width: 20, height: 10 })
  expect([arrived, images.hasFailed('/lamp.png')]).toEqual([['/lamp.png'], false])
})

test('a picture that another host has once sent without leave to draw it is fetched anew', async () => {
  let mayBeDrawn = false
  vi.stubGlobal(
    'Image',
    class {
      naturalWidth = 20
      naturalHeight = 10
      decode = async () => {
        if (!mayBeDrawn) throw new Error('cached without leave')
      }
    },
  )
  vi.stubGlobal('fetch', async (_address: string, { cache }: RequestInit) => {
    mayBeDrawn = cache === 'reload'
    return new Response()
  })
  onTestFinished(() => void vi.unstubAllGlobals())
  const images = new ImageRegistry()
  await images.ready(['/files/own.png'])
  expect(images.get('/files/own.png')).toMatchObject({ width: 20, height: 10 })
})
