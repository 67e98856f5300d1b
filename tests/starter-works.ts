// Makes the works that every square begins with: each is opened and published in its own editor, as a user would, and
// what has arrived in the cloud goes to src/content/works. `node scripts/starter-works.mjs` runs it.
import { mkdir, rm, writeFile } from 'node:fs/promises'
import type { StarterWork } from '#content/works/work.ts'
import { APPLICATIONS } from '#plc/examples/applications.ts'
import { exampleProgram } from '#plc/examples/program.ts'
import { WORK_KINDS, type WorkKindName } from '#records/work-kinds.ts'
import { buildPanel } from '#view/wiring/testing/practice-panels.ts'
import { openBrowser, PHONE, startAt } from './browser.ts'
import { startApp } from './server.ts'
import { signIn } from './sign-in.ts'
import { leaveStored } from './storage.ts'

type Draft = Pick<StarterWork, 'key' | 'kind' | 'title' | 'description'> & { config: string }

const EDITORS: Record<WorkKindName, string> = { wiring: 'editor', schematic: 'schema-editor', ladder: 'plc-editor' }

const PANELS = {
  direct: ['电动机自锁控制', '合上断路器 QF，按绿色按钮：接触器吸合并自锁，电动机转动；按红色按钮停止。'],
  reversing: ['电动机正反转', '合上断路器，按绿色按钮正转，先停再按黑色按钮反转。看两个接触器怎样互锁。'],
  starDelta: ['星三角降压启动', '合上断路器，按绿色按钮：先星形启动，时间继电器到时后换成三角形运行。'],
  flat: ['家庭配电箱', '依次合上总开关和各分路断路器，再按两个墙壁开关：灯亮，插座有电。'],
} as const

const HOT = new Set(['reversing', 'flat', '44-traffic-light-fx', '44-traffic-light-siemens'])

async function drafts(): Promise<Draft[]> {
  const programs = APPLICATIONS.flatMap((example) =>
    (['fx', 'siemens'] as const).map((dialect): Draft => {
      const program = exampleProgram(example, dialect)
      const { name = '', description = '' } = program.metadata ?? {}
      const title = name.replace(/^\d+\s*|\s*\([^()]*\)$/g, '')
      const key = `${example.slug}-${dialect}`
      return { key, kind: 'ladder', title, description, config: JSON.stringify(program) }
    }),
  )
  const panels = []
  for (const [name, [title, description]] of Object.entries(PANELS)) {
    const { scenes } = await buildPanel(name as keyof typeof PANELS, 'tablet', 'together')
    panels.push({ key: name, kind: 'wiring' as const, title, description, config: await scenes.snapshot() })
  }
  return [...panels, ...programs]
}

async function makeStarterWorks() {
  const folder = 'src/content/works'
  const [app, browser, works] = [await startApp(), await openBrowser(), await drafts()]
  const page = await browser.newPage({ ...PHONE, viewport: { width: 820, height: 1180 }, deviceScaleFactor: 1 })
  await page.goto(`${app.url}/#/pages/login/login`)
  await signIn(page, app, '13800000099')
  await page.waitForURL(/pages\/index\/index/)
  await rm(`${folder}/pictures`, { recursive: true, force: true })
  await mkdir(`${folder}/pictures`, { recursive: true })

  const made: StarterWork[] = []
  for (const { key, kind, title, description, config } of works) {
    await leaveStored(page, WORK_KINDS[kind].handoffKey, { id: key, config })
    await startAt(page, `${app.url}/#/pages/${EDITORS[kind]}/index?id=${key}&sceneType=3&isRefWork=1`)
    await page.locator('.editor__wait').waitFor({ state: 'detached' })
    await page.getByRole('button', { name: /^保存/ }).click()
    await page.locator('.kit-popup input').fill(title)
    await page.getByRole('button', { name: '发布', exact: true }).click()
    await page.waitForURL(/workssquare/)
    const [saved] = await app.db.query<
      Omit<StarterWork, keyof Draft | 'isHot'> & Pick<StarterWork, 'config'> & { path: string }
    >(
      `select config, sprites, sprite_count as "spriteCount", scene_type as "sceneType", image_url as path,
         width, height from works join uploads on path = image_url order by works.created_at desc limit 1`,
    )
    const { path, ...content } = saved!
    const picture = await fetch(`${app.url}/files/${path}`)
    await writeFile(`${folder}/pictures/${key}.webp`, Buffer.from(await picture.arrayBuffer()))
    made.push({ key, kind, title, description, isHot: HOT.has(key), ...content })
    console.log(key, title)
  }
  await writeFile(
    `${folder}/works.ts`,
    `// Made by scripts/starter-works.mjs.\nimport type { StarterWork } from './work.ts'\n\nexport const STARTER_WORKS: readonly StarterWork[] = ${JSON.stringify(made, null, 2)}\n`,
  )
  await browser.close()
  await app.close()
}

// Here, not by whoever imports this: the server is loaded on the way.
await makeStarterWorks()
