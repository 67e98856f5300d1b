/** Releases as people read them under 更新日志. Add an entry with each release; ids never change. */
export const CHANGE_LOG = [
  {
    id: '0.1.0',
    title: 'Voltrune 0.1',
    changeTime: '2026-12-31T00:00:00Z',
    content: [
      '第一个版本来了：',
      '· 在虚拟面板上接线，合上断路器就能看到电路通电',
      '· 使用手机验证码登录，作品随账号保存',
    ].join('\n'),
  },
]
