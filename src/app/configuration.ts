import type { PageRoute, TabRecord } from '#kit/pages.ts'

export const APP_NAME = 'Voltrune'

/** How long the cloud may take to answer, in milliseconds. */
export const TIMEOUTS = { request: 60_000, upload: 60_000 }

type Options = Partial<Omit<PageRoute, 'path' | 'title'>>

const page = (path: string, title: string, options: Options = {}): PageRoute => ({
  path: `pages/${path}`,
  title,
  bar: 'blue',
  scrolls: true,
  pullDownRefresh: false,
  ...options,
})
const tab = (text: string, icon: string): TabRecord => ({
  text,
  icon: `/static/img/icon/${icon}.png`,
  selectedIcon: `/static/img/icon/${icon}-select.png`,
})

/** Pages that draw their own bar, and pages whose content scrolls in views of its own. */
const own: Options = { bar: 'custom' }
const still: Options = { scrolls: false }

/** Every page of the app; the first is the one it opens with. Its file lies at the same path under src/. */
export const ROUTES: readonly PageRoute[] = [
  page('index/index', '', { ...own, ...still, tab: tab('首页', 'home') }),
  page('index/study-index', '', { tab: tab('常用电路', 'study-center') }),
  page('index/exam-index', '低压理论考试题库', { tab: tab('理论考试', 'quiz') }),
  page('user/user', '', { ...own, pullDownRefresh: true, tab: tab('我的', 'user') }),
  page('account-settings/index', '账号设置', { bar: 'white' }),
  page('user/blocked-users', '已屏蔽用户', { bar: 'white' }),
  page('account-deletion/notice', '注销账户', { bar: 'white', ...still }),
  page('account-deletion/confirm', '注销账户', { bar: 'white', ...still }),
  page('login/login', '', { ...own, ...still }),
  page('webview/index', APP_NAME, still),
  page('practice/practice', '', { ...own, ...still }),
  page('practice/practice-detail', '', own),
  page('plc-editor/index', 'PLC 梯形图编辑器', { ...own, ...still }),
  page('workssquare/schema-detail', '', { ...own, ...still }),
  page('workssquare/schema-square', '', { ...own, ...still }),
  page('workssquare/ladder-logic-detail', '', { ...own, ...still }),
  page('workssquare/ladder-logic-square', '', { ...own, ...still }),
  page('workssquare/works-square', '', { ...own, ...still }),
  page('workssquare/work-detail', '', own),
  page('workssquare/personal-homepage', '', { ...own, ...still }),
  page('editor/index', '', { ...own, ...still }),
  page('schema-editor/index', '', { ...own, ...still }),
  page('concat/change-log', '更新日志', still),
  page('concat/about', '关于', still),
  page('concat/help-center', '帮助中心'),
  page('concat/policy', '隐私政策'),
  page('concat/tos', '用户协议'),
  page('concat/concat', '', still),
  page('study-center/study-detail', '学习详情'),
  page('study-center/sprite-detail', '元件详情'),
  page('study-center/video-course', '实物接线学习视频'),
  page('kl-test/practice-select', '专项练习'),
  page('kl-test/quiz', '练习', still),
  page('kl-test/mock-exam-start', '模拟考试'),
  page('kl-test/exam-result', '模拟考试'),
  page('kl-test/score-report', '成绩单'),
  page('kl-test/memorize-catalog', '速记口诀'),
  page('kl-test/memorize-single', '单选题极简必背'),
  page('kl-test/memorize-judge-error', '判断题错误规律'),
  page('kl-test/memorize-judge-right', '必选对规律'),
]
