/** Schools whose trainees have exercises of their own, by the code that these accounts carry. */
export interface Channel {
  title?: string
  desc?: string
}

const CHANNELS: Readonly<Record<string, Channel>> = {
  // For trying it out: give it to an account.
  demo: { title: '示例班级实操模拟' },
}

/** The code as it is looked up, and what is known of it; null for a code without a school. */
export function findChannel(channelCode: unknown): (Channel & { code: string }) | null {
  const code = String(channelCode ?? '')
  return Object.hasOwn(CHANNELS, code) ? { ...CHANNELS[code], code } : null
}
