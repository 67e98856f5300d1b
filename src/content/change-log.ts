/** Releases as people read them under 更新日志. Add an entry with each release; ids never change. */
export const CHANGE_LOG = [
  {
    id: '0.1.0',
    title: 'Voltrune 0.1',
    changeTime: '2026-12-31T00:00:00Z',
    content: [
      '第一个版本来了。',
      '· 实物接线：家庭 220V、工业 380V 两个工坊，开关、按钮、断路器、接触器、继电器、电机、仪表等元件自由接线，合闸就能看到电路动作',
      '· 自动布线：新线自动绕开元件，也可以手动画线；一键规整',
      '· 接线回放：从空面板开始，一根一根重看接线过程',
      '· 草稿：没保存的改动自动记在本机，下次接着做',
      '· 作品：登录后保存到云端，跟着账号走',
      '· 账号：短信、微信、Apple 登录，可换头像、昵称和绑定方式，也可以注销账户',
    ].join('\n'),
  },
]
