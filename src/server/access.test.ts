/*
 * Calls the actions in `FUNCTIONS` on a test cloud as nobody, as Ann and as Ben, and checks who is
 * answered, what is refused and that odd or huge input does no harm. `beforeAll` gives Ann
 * uploads, a block, a draft of each kind and an open phone flow, which the tests share. Their
 * order matters: up to 'her own things are hers to use' her works must still be drafts, and that
 * test publishes them. The later tests add works of their own through her account.
 */
import { deflateSync } from 'node:zlib'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { createEmptyPlcDocument } from '#plc/document.ts'
import { toEngineProgram } from '#plc/engine-program.ts'
import { FUNCTIONS } from './functions/index.ts'
import { type Person, testCloud } from './testing.ts'

/** The only actions that answer someone who isn't signed in. */
const OPEN = [
  'app-update check',
  'changeLog list',
  'codeWorks-app getWorkById',
  'codeWorks-app getWorksListByUserId',
  'codeWorks-app list',
  'exerciseV2 list',
  'schemWorks-app getWorkById',
  'schemWorks-app getWorksListByUserId',
  'schemWorks-app list',
  'users-app loginByApple',
  'users-app loginBySms',
  'users-app loginBySmsSelect',
  'users-app loginBySmsSendCode',
  'users-app loginByWeixin',
  // Whether there are videos; where they lie is for users.
  'videoResources getResource',
  'works-app getWorkById',
  'works-app getWorksListByUserId',
  'works-app list',
]
/**
 * Pairs such as ['works-app', 'list'], taken from the table itself, so that a new action is tried
 * without being named here.
 */
const ACTIONS = Object.entries(FUNCTIONS).flatMap(([name, actions]) =>
  Object.keys(actions).map((type): [string, string] => [name, type]),
)

/**
 * Filled in `beforeAll`, and so still undefined while the tests are being declared; only code that
 * runs inside a test or hook may read them.
 */
let cloud: Awaited<ReturnType<typeof testCloud>>
let ann: Person
let ben: Person
const avatar = `image-avatar/image-avatar-${'a'.repeat(32)}.jpg`
/**
 * The form in which `config` travels: JSON, deflated by zlib, as base64 text.
 */
const packed = (content: unknown) => deflateSync(JSON.stringify(content)).toString('base64')
/**
 * The picture's path is built from the folder twice, as `work-thumb/work-thumb-aaa….png`, and must
 * be among the uploads of whoever sends the work.
 */
const saved = (folder: string, title: string, sprites: string, content: unknown) => ({
  isPublished: false,
  title,
  imageUrl: `${folder}/${folder}-${'a'.repeat(32)}.png`,
  config: packed(content),
  sprites,
  spriteCount: 1,
  sceneType: '1',
})
/** A work of each kind by the cloud function that keeps it, as the editors send them. */
const WORKS = {
  'works-app': saved('work-thumb', '自锁电路', '{"LampSprite":{"title":"灯","num":1}}', {
    name: 'frame',
    children: [],
  }),
  'schemWorks-app': saved('schema-thumb', '正反转', '{"lamp":{"title":"HL1","num":1}}', {
    name: 'schem-frame',
    version: 1,
    devices: [],
    symbols: [],
    lines: [],
  }),
  'codeWorks-app': saved('ladder-logic-thumb', '红绿灯', 'siemens', toEngineProgram(createEmptyPlcDocument('siemens'))),
}
const KINDS = Object.keys(WORKS) as (keyof typeof WORKS)[]
const work = WORKS['works-app']
/** Ann's, by the same names. */
const drafts: Record<string, string> = {}
/**
 * The flow in which Ann has asked for a code to bind 13800000003; it stays unfinished, for Ben to
 * try.
 */
let flowId: string

// The steps build on each other: the uploads are entered before the works that show them, and Ann
// loses her phone number before she asks to bind one, because `bindPhoneSendCode` refuses an
// account that has a number.
beforeAll(async () => {
  cloud = await testCloud()
  ann = await cloud.signIn('13800000001')
  ben = await cloud.signIn('13800000002')
  for (const path of [avatar, ...Object.values(WORKS).map(({ imageUrl }) => imageUrl)]) {
    await cloud.db.query('insert into uploads (path, user_id, stored_at) values ($1, $2, now())', [path, ann.id])
  }
  await cloud.db.query('insert into user_blocks values ($1, $2, now())', [ann.id, ben.id])
  for (const kind of KINDS) drafts[kind] = (await ann.call(kind, 'add', WORKS[kind])).data.id
  await cloud.db.query('update users set phone_number = null where id = $1', [ann.id])
  flowId = (await ann.call('users-app', 'bindPhoneSendCode', { phoneNumber: '13800000003' })).data.flowId
})
afterAll(() => cloud.close())

/** Everything that is Ann's, to see that it stays as it is. */
const annsThings = async () => {
  // Each entry is completed to a query, as in `select * from users where id = $1`.
  const things = ['users where id', 'works where user_id', 'uploads where user_id', 'user_blocks where user_id']
  return Promise.all(things.map((rows) => cloud.db.query(`select * from ${rows} = $1`, [ann.id])))
}

// Whatever comes back other than the demand to sign in counts as an answer, even a refusal of the
// data, since the action then got past the check of the session.
test('without a valid token nothing answers but the open actions', async () => {
  const answering = new Set<string>()
  for (const [name, type] of ACTIONS) {
    // Wrong types are tried as well: `{ toString: 'x' }` throws when it is turned into text, and
    // an array turns into the genuine token inside it, which must not count as one.
    for (const sessionToken of [undefined, '', 'forged', ann.session, { toString: 'x' }, [ann.sessionToken]]) {
      const reply = await cloud.call(name, type, { sessionToken, _id: ann.id, userId: ann.id })
      if (reply.message !== '未完成业务登录') answering.add(`${name} ${type}`)
    }
  }
  // Compared both ways: an action that has become open fails here, and so does one that has
  // stopped being open. `OPEN` must be kept in the order of `sort()`.
  expect([...answering].sort()).toEqual(OPEN)
})

/**
 * What is tried, the function, the action and its data. The data is a function because drafts,
 * flow and codes exist only after `beforeAll`, whereas this list is read when the tests are
 * declared.
 */
const REFUSED: [string, string, string, () => object][] = [
  ...KINDS.flatMap((kind): [string, string, string, () => object][] => [
    [`read a draft in ${kind}`, kind, 'getWorkById', () => ({ id: drafts[kind] })],
    [`overwrite a work in ${kind}`, kind, 'update', () => ({ ...WORKS[kind], id: drafts[kind], title: 'mine now' })],
    [`publish a work with her picture in ${kind}`, kind, 'add', () => WORKS[kind]],
    [`publish a draft in ${kind}`, kind, 'publish', () => ({ id: drafts[kind], isPublished: true })],
    [`rename a work in ${kind}`, kind, 'reName', () => ({ id: drafts[kind], title: 'mine now' })],
    [`delete a work in ${kind}`, kind, 'delete', () => ({ id: drafts[kind] })],
    [`restore a work in ${kind}`, kind, 'restore', () => ({ id: drafts[kind] })],
    [`like a draft in ${kind}`, kind, 'setLikes', () => ({ id: drafts[kind], isLike: true })],
    [`keep a draft in ${kind}`, kind, 'setFavorites', () => ({ id: drafts[kind], isFav: true })],
  ]),
  ['wear her avatar', 'users-app', 'updateUserBaseInfo', () => ({ avatar })],
  [
    'end her phone binding',
    'users-app',
    'bindPhone',
    () => ({ flowId, verificationCode: cloud.codes.get('13800000003') }),
  ],
]
// Ann's rows are compared before and after, so a change that was made ahead of the refusal fails
// too. The message must hold a Chinese character, that is, words for the user.
for (const [what, name, type, data] of REFUSED) {
  test(`one user can't ${what} of another`, async () => {
    const before = await annsThings()
    const reply = await ben.call(name, type, data())
    expect(reply).toMatchObject({ success: 1, message: expect.stringMatching(/[一-龥]/) })
    expect(await annsThings()).toEqual(before)
  })
}

test('whoever names another user in the request still speaks for themselves', async () => {
  const before = await annsThings()
  // Her id under the names by which an action might look for a user; the session alone may decide
  // who is speaking.
  const asAnn = { _id: ann.id, id: ann.id, userId: ann.id, user: ann.id }
  expect((await ben.call('users-app', 'getUserInfo', asAnn)).data._id).toBe(ben.id)
  expect((await ben.call('users-app', 'listBlockedUsers', asAnn)).data.records).toEqual([])
  // Ann has blocked Ben, so if this went by the ids sent, her block would be gone from
  // `annsThings` at the end.
  await ben.call('users-app', 'unblockUser', { ...asAnn, blockedUserId: ben.id })
  for (const kind of KINDS) {
    for (const statusType of ['created', 'publish', 'collection']) {
      expect((await ben.call(kind, 'myWorksList', { ...asAnn, statusType })).data).toMatchObject({
        total: 0,
        records: [],
      })
    }
    for (const type of ['list', 'getWorksListByUserId']) {
      // Nothing is published yet, so even the lists that are open to everybody are empty; a record
      // here would be one of Ann's drafts.
      expect((await ben.call(kind, type, { ...asAnn, statusType: 'created' })).data.records).toEqual([])
    }
  }
  // Of these fields only the name may arrive: the last check finds Ben's own phone number
  // unchanged.
  await ben.call('users-app', 'updateUserBaseInfo', { ...asAnn, userName: 'Ben', isBlock: 0, phoneNumber: '1' })
  await ben.call('users-app', 'requestAccountDeletion', asAnn)
  // Taken back at once, so that Ben's account isn't left waiting for its deletion when his details
  // are read below.
  await ben.call('users-app', 'cancelAccountDeletion', asAnn)
  expect(await annsThings()).toEqual(before)
  expect((await ben.call('users-app', 'getUserInfo')).data).toMatchObject({
    userName: 'Ben',
    phoneNumber: '13800000002',
  })
})

test('her own things are hers to use', async () => {
  for (const kind of KINDS) {
    const [id, { title, sprites, config }] = [drafts[kind], WORKS[kind]]
    // Saving with `isPublished` publishes the draft, which is why the next line can read it
    // without a session.
    expect((await ann.call(kind, 'update', { ...WORKS[kind], id, isPublished: true })).data).toMatchObject({ id })
    expect((await cloud.call(kind, 'getWorkById', { id })).data).toMatchObject({ title, sprites, config })
    // An id counts only within its own kind: through the functions of the other kinds not even the
    // owner finds the work.
    for (const other of KINDS.filter((name) => name !== kind)) {
      expect((await ann.call(other, 'getWorkById', { id })).data.reasonCode).toBe('WORK_NOT_FOUND')
      expect((await ann.call(other, 'update', { ...WORKS[other], id })).data.reasonCode).toBe('WORK_NOT_FOUND')
    }
  }
  // The same avatar that Ben was refused above.
  expect((await ann.call('users-app', 'updateUserBaseInfo', { avatar })).data.avatar).toBe(avatar)
})

/**
 * Every request below carries all of these at once, each with the same odd value. An input that an
 * action newly reads has to be added here to be tried.
 */
const FIELDS = [
  ...Object.keys(work),
  ...[
    'id',
    'requestId',
    'userName',
    'avatar',
    'phoneNumber',
    'flowId',
    'flowNonce',
    'candidateRef',
    'verificationCode',
    'code',
  ],
  ...[
    'identityToken',
    'authorizationCode',
    'blockedUserId',
    'exam_id',
    'category_id',
    'type',
    'enName',
    'channel_code',
    'exam_start_time',
    'error_questions',
    'question_sort_no',
    'isLike',
    'isFav',
    'keyWord',
    'workType',
    'statusType',
    'after',
    'contentType',
    'contentId',
    'reasonCode',
    'reportContent',
    'contactInfo',
    'pageSize',
    'pageNumber',
    'platform',
    'packageVersionCode',
  ],
]
/**
 * Among them are a whole number far beyond the safe integers, an object that throws when turned
 * into text, a null character, half a surrogate pair, which has no UTF-8 form, and texts beyond
 * the usual limits of length.
 */
const ODD: unknown[] = [
  null,
  true,
  -1,
  1e300,
  {},
  { toString: 1 },
  [],
  ['a'],
  '',
  "'; drop table users; --",
  '\0',
  '\ud800',
  'x'.repeat(2000),
  'x'.repeat(200_000),
]

test('odd input is refused in words or harmless, and never an error of ours', async () => {
  for (const [name, type] of ACTIONS) {
    // Ann's account is still needed, for the calls that follow here and in the tests below.
    if (type === 'requestAccountDeletion') continue
    for (const value of ODD) {
      const reply = await ann.call(name, type, Object.fromEntries(FIELDS.map((field) => [field, value])))
      expect(reply.code, `${name} ${type} ${JSON.stringify(value).slice(0, 40)}`).not.toBe('SERVER_ERROR')
    }
  }
})

/**
 * One series inside another, `depth` + 1 of them: `nested(3)` gives four, the innermost without
 * children.
 */
const nested = (depth: number): object => ({ type: 'series', children: depth ? [nested(depth - 1)] : [] })

test('a work that its readers could not open is refused', async () => {
  // 50,000,000 spaces deflate to well under 100,000 characters, so this passes `MAX_CONFIG_PACKED`
  // and can only be caught by its unpacked size, above `MAX_CONFIG_UNPACKED`.
  const bomb = deflateSync(Buffer.alloc(50_000_000, ' ')).toString('base64')
  // Valid JSON of about 20,000 characters; only its depth is out of bounds.
  const deep = deflateSync(`{"a":${'['.repeat(9999)}${']'.repeat(9999)}}`).toString('base64')
  for (const config of [bomb, deep, 'RAW:[1]', 'RAW:{', 'no zlib', packed(5)]) {
    const reply = await ann.call('works-app', 'add', { ...work, config })
    expect(reply.data.reasonCode, config.slice(0, 20)).toBe(config === bomb ? 'CONFIG_TOO_LARGE' : 'CONFIG_INVALID')
  }
  const scene = { version: 1, devices: [], symbols: [], lines: [] }
  const rung = { id: 'r', actions: [{ type: 'NO_SUCH_INSTRUCTION' }] }
  // These unpack to proper objects, and fail by what their kind demands: a known version, lists
  // where lists belong, bounded depth and known instructions.
  const unfit: [keyof typeof WORKS, object][] = [
    ['schemWorks-app', { ...scene, version: 2 }],
    ['schemWorks-app', { ...scene, lines: {} }],
    ['codeWorks-app', { version: 'ladder-ui-0.1', dialect: 'siemens', rungs: [{ condition: nested(300) }] }],
    ['codeWorks-app', { version: '1.0', dialect: 'siemens', rungs: [rung] }],
  ]
  for (const [kind, content] of unfit) {
    const reply = await ann.call(kind, 'add', { ...WORKS[kind], config: packed(content) })
    expect(reply.data.reasonCode, JSON.stringify(content).slice(0, 80)).toBe('CONFIG_INVALID')
  }
  // '{}' would do as the counts of the other kinds, but a ladder program must name its dialect
  // here.
  const elsewhere = await ann.call('codeWorks-app', 'add', { ...WORKS['codeWorks-app'], sprites: '{}' })
  expect(elsewhere.message).toBe('PLC 类型不正确')
})

test('a work may be far larger than a hand can draw, but not so large that it opens for nobody', async () => {
  // The array holds one object many times over, which costs little memory; only `JSON.stringify`
  // writes each of them out.
  const many = <Item>(count: number, item: Item) => Array<Item>(count).fill(item)
  const program = (rungs: object[]) => ({ version: 'ladder-ui-0.1', dialect: 'siemens', rungs })
  const coil = { condition: nested(3), actions: [{ type: 'coil', bit: 'Q0.0' }] }
  const lamp = { id: 'a', data: { type: 'LampSprite' } }
  // Undefined stands for a work that is accepted. Those refused stay below the 8,000,000 of
  // `MAX_CONFIG_UNPACKED`, so it is their number of parts that counts: 150,000 times `{},` is
  // 450,000 characters, and 2,600,000 times `0,` is 5,200,000.
  const sizes: [keyof typeof WORKS, object, string | undefined][] = [
    ['codeWorks-app', program(many(1000, coil)), undefined],
    ['codeWorks-app', program(many(150_000, {})), 'CONFIG_TOO_LARGE'],
    ['codeWorks-app', program([{ condition: { type: 'series', children: many(200_000, {}) } }]), 'CONFIG_TOO_LARGE'],
    ['works-app', { name: 'frame', children: many(5000, lamp) }, undefined],
    ['works-app', { name: 'frame', children: many(20_000, lamp) }, 'CONFIG_TOO_LARGE'],
    ['works-app', { name: 'frame', children: [{ children: many(2_600_000, 0) }] }, 'CONFIG_TOO_LARGE'],
  ]
  for (const [kind, content, reason] of sizes) {
    const reply = await ann.call(kind, 'add', { ...WORKS[kind], config: packed(content) })
    expect(reply.data.reasonCode, JSON.stringify(content).slice(0, 80)).toBe(reason)
  }
})

test('the pictures of a work lie where uploads are looked at, or it is refused', async () => {
  // Not entered in `uploads`, and yet accepted below: a picture inside a work is judged by its
  // folder.
  const uploaded = `image-sprite/img-sprite-${'a'.repeat(32)}.png`
  // Both fields must pass: the second entry has a good cloud path and is still refused for its
  // `blob:` address, and the third lies in the folder for pictures of whole works.
  const pictures: [object, string | undefined][] = [
    [{ imgUrl: 'data:image/png;base64,AAAA' }, 'PICTURE_INVALID'],
    [{ cloudImgUrl: uploaded, imgUrl: 'blob:https://app.example/1' }, 'PICTURE_INVALID'],
    [{ cloudImgUrl: `work-thumb/work-thumb-${'a'.repeat(32)}.png`, imgUrl: '' }, 'PICTURE_INVALID'],
    [{ cloudImgUrl: uploaded, imgUrl: `/files/${uploaded}` }, undefined],
    [{ cloudImgUrl: '', imgUrl: '' }, undefined],
  ]
  const schematic = (symbol: object) => ({ version: 1, devices: [], lines: [], symbols: [symbol] })
  for (const [picture, reason] of pictures) {
    // The same picture in each place where a work may hold it: the type in `data` or in its
    // `meta`, the address on the symbol or in its `data`. A place that goes unchecked would let in
    // what the others refuse.
    const works: [keyof typeof WORKS, object][] = [
      ['works-app', { children: [{ data: { type: 'ImageSprite', ...picture } }] }],
      ['works-app', { children: [{ data: { meta: { type: 'ImageSprite' }, ...picture } }] }],
      ['schemWorks-app', schematic({ symbolType: 'ImageSprite', ...picture })],
      ['schemWorks-app', schematic({ symbolType: 'ImageSprite', data: picture })],
    ]
    for (const [kind, content] of works) {
      const reply = await ann.call(kind, 'add', { ...WORKS[kind], config: packed(content) })
      expect(reply.data.reasonCode, JSON.stringify(content)).toBe(reason)
    }
  }
})

test('a new work that is sent again under its request id stays one work, with what was sent last', async () => {
  const add = async (sent: object) => (await ann.call('works-app', 'add', { ...work, ...sent })).data.id
  const id = await add({ requestId: 'r1' })
  // Two repeats at the same time, which must not both find the work missing and add it. They send
  // the same title, so the outcome doesn't depend on which comes last.
  const again = await Promise.all([add({ requestId: 'r1', title: '点动' }), add({ requestId: 'r1', title: '点动' })])
  expect(again).toEqual([id, id])
  expect((await ann.call('works-app', 'getWorkById', { id })).data.title).toBe('点动')
  // Another request id makes another work, and without one even equal saves stay apart: three new
  // ids beside the first make four.
  const others = [await add({ requestId: 'r2' }), await add({}), await add({})]
  expect(new Set([id, ...others]).size).toBe(4)
})
