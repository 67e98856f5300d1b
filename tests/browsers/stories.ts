/*
 * Tells what a user does in the app as named stories, which work through a hand that finds things
 * by their text and through screenshots where a drawing has none. The stories share one browser
 * and one app, so the account made by signing in serves those after it. The last story hands a
 * function to the page that plays the films there and answers in words.
 */
import sharp, { type Region } from 'sharp'
import { EXERCISES } from '#content/exercises/index.ts'
import { wiringHandoffKey } from '#records/hand-overs.ts'
import { motorBehindDrive } from '../drive-on-phone.ts'
import type { RunningApp } from '../server.ts'
import { leaveStored } from '../storage.ts'
import type { Browser } from './browser.ts'
import { handAt, until } from './hand.ts'

/** A drawing that is fitted to the screen always lies in the same place. In CSS px. */
const DRAWING = { left: 20, top: 300, width: 350, height: 300 }
/**
 * Touched by place and not by text, so these numbers hold only for a page of the size in SIZE.
 */
const START_BUTTON = [152, 580] as const
const KEYPAD = [265, 150] as const
const FAN = { left: 192, top: 577, width: 58, height: 58 }

/** What must work in every browser, in this order: only the first one begins without an account. */
export function storiesOf(app: RunningApp, browser: Browser): Record<string, () => Promise<unknown>> {
  const { tap, press, see, fill } = handAt(browser)
  const open = (page: string) => browser.open(`${app.url}/#/pages/${page}`)
  const look = async (at: Region) =>
    sharp(await browser.look())
      .extract(at)
      .greyscale()
  /** Nothing but the ground has one shade. */
  const untilDrawn = () =>
    until('something is drawn', async () => (await (await look(DRAWING)).stats()).channels[0]!.stdev > 5)

  return {
    async 'signing in'() {
      await open('login/login')
      await fill('请输入手机号', '13800000090')
      await tap('我已阅读并同意', '获取验证码')
      // The code is read from the running app; as long as it has none for this number, until asks
      // again.
      await fill('请输入验证码', await until('a code comes', async () => app.codes.get('13800000090')))
      await tap('短信登录')
      await see('常用电路')
    },

    async 'an exam question'() {
      await open('index/index')
      await tap('理论考试', '考点突破', '低压电器', '正确')
      await see('正确答案：')
    },

    async 'a link that is asked for and copied'() {
      await open('study-center/study-detail?id=4000')
      await tap('复制课程链接')
      await see('已复制课程链接')
    },

    async 'a named device, saved and opened again'() {
      await open('editor/index')
      await see('点“添加”放上元器件')
      await tap('添加')
      await fill('搜索元器件，如 jcq', '灯泡')
      await tap('灯泡', '收起', '设置别名')
      await fill('如 KM1 / SB1，留空清除', 'HL1')
      await tap('确定', '保存')
      await fill('请输入作品标题', '电灯')
      await tap('发布')
      await see('已发布')
      await tap('电灯', '引用编辑')
      await see('保存')
      await untilDrawn()
    },

    async 'a schematic in steps'() {
      await open('schema-editor/index')
      await tap('更多', '模板', '自锁回路', '继续', '分析')
      await see('试试点击开关或按钮')
      await untilDrawn()
      await browser.tapAt(...START_BUTTON)
      await see('KM1 线圈得电')
      await tap('下一步', '执行到完成', '退出')
    },

    async 'a running ladder'() {
      await open('plc-editor/index?dialect=fx')
      await tap('更多', '导入示例', '32 自锁电路（启动、保持、停止）')
      await see('已导入')
      await untilDrawn()
      await tap('调试', '运行', '设备监控')
      // The output's name, and what it holds.
      await see('Y0000')
      await tap('X000')
      await see('Y0001')
    },

    async 'a drive that turns its fan'() {
      await leaveStored(browser, wiringHandoffKey, motorBehindDrive('ACS510Sprite', [28, 29, 30, 33, 34, 35]))
      await open('editor/index?sceneType=3')
      await untilDrawn()
      const fan = async () => (await look(FAN)).raw().toBuffer()
      // Two pictures taken one after the other: a single byte of difference counts as turning.
      const turns = async () => !(await fan()).equals(await fan())
      // The fan has to be seen at rest first, or its turning at the end would prove nothing about
      // START.
      await until('the fan stands still', async () => !(await turns()))
      // Each try touches the same place again, until the panel's text is on the page.
      await until('the keypad opens', async () => {
        await browser.tapAt(...KEYPAD)
        return browser.evaluate(() => document.body.textContent!.includes('关闭面板'))
      })
      // It takes no key before it has started up.
      await see('输出频率')
      // Here tap would be wrong: it touches again when no click was heard, and a sixth ▲ would
      // miss the 5.0 Hz awaited below.
      await press('LOCREM', '▲', '▲', '▲', '▲', '▲', 'START')
      await see('5.0 Hz')
      await tap('关闭面板')
      await until('the fan turns', turns)
    },

    async 'the films of all exercises'() {
      // A page from the same origin as the films, since a canvas that has drawn a film from
      // elsewhere can't be read.
      await browser.open(`${app.url}/legal/privacy.html`)
      for (const { key } of EXERCISES) {
        // The function may reach the page as source text, so it can use nothing of this module and
        // has an until of its own.
        const seen = await browser.evaluate(watchFilm, `${app.url}/films/${key}.mp4`)
        if (seen !== 'good') throw new Error(`${key}: ${seen}`)
      }
    },
  }
}

/** In a page: looks here and there into a film and sees its end. */
async function watchFilm(src: string): Promise<string> {
  // Browsers commonly let a film start without a touch only if it is muted.
  const film = Object.assign(document.createElement('video'), { src, muted: true, playsInline: true })
  document.body.prepend(film)
  const pen = document.createElement('canvas').getContext('2d')!
  // Listens from the moment it is called, so call it before the event can come. The event, an
  // error or 20 seconds settles it, whichever is first; what comes later changes nothing.
  const until = (event: string) =>
    new Promise<void>((resolve, reject) => {
      film.addEventListener(event, () => resolve(), { once: true })
      film.addEventListener('error', () => reject(new Error(film.error?.message)), { once: true })
      setTimeout(() => reject(new Error(`no "${event}" at ${film.currentTime} s`)), 20_000)
    })
  const pictures = new Set<string>()
  /** How much of the picture is light. A browser may have sought before it shows another picture than the last. */
  const lookAt = async (second: number) => {
    // The event for this comes in a later task, so listening on the next line is early enough.
    film.currentTime = second
    await until('seeked')
    for (let tries = 0; tries < 100; tries++) {
      pen.clearRect(0, 0, 60, 100)
      pen.drawImage(film, 0, 0, 60, 100)
      const { data } = pen.getImageData(0, 0, 60, 100)
      // Four bytes make a pixel, and the second is green: the 24000 bytes of 60 x 100 pixels give
      // 6000 greens.
      const greens = data.filter((_, at) => at % 4 === 1)
      // After clearRect the first pixel's alpha is 0 unless the film has really drawn something. A
      // picture seen before is taken for a stale one and tried again, 100 times with 50 ms
      // between.
      if (data[3] && !pictures.has(greens.join())) {
        pictures.add(greens.join())
        return greens.filter((green) => green > 200).length / greens.length
      }
      await new Promise((resolve) => setTimeout(resolve, 50))
    }
    throw new Error(`no new picture at ${second} s`)
  }
  try {
    await until('loadeddata')
    const { duration, videoWidth, videoHeight } = film
    if (duration < 20 || duration > 100 || videoWidth !== 720 || videoHeight !== 1280)
      return `${duration} s of ${videoWidth} x ${videoHeight}`
    // Goes forward first, then back, then forward again: in a film of 40 s to 36, 4 and 20 s.
    for (const part of [0.9, 0.1, 0.5]) {
      // The caption is white on blue, the panel is light.
      const light = await lookAt(part * duration)
      if (light < 0.3 || light > 0.95) return `${light} of the picture is light at ${film.currentTime} s`
    }
    film.currentTime = duration - 1
    await until('seeked')
    // Listening starts before the film plays, so that its end can't be missed; just the last
    // second is played.
    const ended = until('ended')
    await film.play()
    await ended
    return Math.abs(film.currentTime - duration) < 0.1 ? 'good' : `it ends at ${film.currentTime} of ${duration} s`
  } catch (error) {
    // Errors become text as well, so the story has one kind of answer to compare with "good" and
    // can put the film's key before it.
    return String(error)
  } finally {
    // Also runs after the early returns, so the next film doesn't find this one on the page.
    film.remove()
  }
}
