/*
 * Publishes works through the app's own editors and gives back what has arrived in the cloud.
 * `openPublisher` starts an app and a browser and signs in one user, whose single page serves each
 * call of `publish`. Calls must therefore follow one another: two at once would steer the same
 * page, and each takes the newest row of the database for its own. Whoever opens a publisher has
 * to close it.
 */
import type { StarterWork } from '#content/works/work.ts'
import { WORK_KINDS, type WorkKindName } from '#records/work-kinds.ts'
import { openBrowser, PHONE, startAt, TABLET, untilOpen } from './browser.ts'
import { startApp } from './server.ts'
import { signInAtHome } from './sign-in.ts'
import { leaveStored } from './storage.ts'

const EDITORS: Record<WorkKindName, string> = { wiring: 'editor', schematic: 'schema-editor', ladder: 'plc-editor' }

/** What arrives in the cloud when somebody publishes a work. */
export type Published = Pick<StarterWork, 'config' | 'sprites' | 'spriteCount' | 'sceneType' | 'width' | 'height'> & {
  picture: Buffer
}

/** A user of the built app who publishes works, each in its own editor. */
export async function openPublisher() {
  const [app, browser] = [await startApp(), await openBrowser()]
  // What stands later wins: the tablet's settings replace the phone's where both have one.
  const page = await browser.newPage({ ...PHONE, ...TABLET, deviceScaleFactor: 1 })
  page.setDefaultTimeout(120_000)
  await signInAtHome(page, app, '13800000099')

  return {
    /** The scene or program is JSON text. */
    async publish(kind: WorkKindName, key: string, title: string, config: string): Promise<Published> {
      // The work has to lie in storage before the editor opens with the same id in its address.
      await leaveStored(page, WORK_KINDS[kind].handoffKey, { id: key, config })
      await startAt(page, `${app.url}/#/pages/${EDITORS[kind]}/index?id=${key}&sceneType=3&isRefWork=1`)
      await untilOpen(page)
      await page.getByRole('button', { name: /^保存/ }).click()
      await page.locator('.kit-popup input').fill(title)
      await page.getByRole('button', { name: '发布', exact: true }).click()
      // Reaching this page shows that the work was taken in; only then may the newest row be read.
      await page.waitForURL(/workssquare/)
      const [saved] = await app.db.query<Omit<Published, 'picture'> & { path: string }>(
        `select config, sprites, sprite_count as "spriteCount", scene_type as "sceneType", width, height, image_url as path
           from works join uploads on path = image_url order by works.created_at desc limit 1`,
      )
      // The path serves only to fetch the picture, whose bytes take its place in the result.
      const { path, ...contents } = saved!
      const picture = await fetch(`${app.url}/files/${path}`)
      return { ...contents, picture: Buffer.from(await picture.arrayBuffer()) }
    },

    async close() {
      await browser.close()
      await app.close()
    },
  }
}
