/** Schools whose trainees have exercises of their own, by the code that these accounts carry. */
export interface Channel {
  title?: string
  desc?: string
}

const CHANNELS: Readonly<Record<string, Channel>> = {
  // For trying it out: give it to an account.
  demo: { title: '示例班级实操模拟' },
}

export const isKnownChannelCode = (code: string) => Object.hasOwn(CHANNELS, code)

export const getChannelInfo = (code: string): Channel | undefined =>
  isKnownChannelCode(code) ? CHANNELS[code] : undefined
