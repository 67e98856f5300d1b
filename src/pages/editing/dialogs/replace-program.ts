import { showModal } from '#kit/dialogs.ts'

/** A program that was only downloaded stands nowhere else: the next one is its end. `held`: its name. */
export const mayReplaceProgram = (held: string): Promise<boolean> =>
  showModal({
    title: '下载程序',
    content: `PLC 里的“${held}”会被替换。没有保存过的程序，替换后找不回来。`,
    confirmText: '替换',
  })
