import { fetchCode } from '#kit/late-code.ts'
import type { SavingOptions, WorkSaver } from './work-saver.ts'

/** What an editor's "save" does. The code that packs works and draws their thumbnails comes when it is first wanted. */
export function lateSaver(options: SavingOptions): () => Promise<void> {
  let saver: WorkSaver | undefined
  return async () => {
    const code = await fetchCode(
      () => import('./work-saver.ts'),
      () => options.keeper.flush(),
    )
    if (code) saver ??= new code.WorkSaver(options)
    await saver?.save()
  }
}
