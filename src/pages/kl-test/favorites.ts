/*
 * Keeps a map of stars that goes before the `isFavorite` a question came with. A tap changes the
 * map first and tells the cloud afterwards; a refusal sets the old value again.
 */
import { shallowReactive } from 'vue'
import { CloudSession, resultMessageOr, succeeded } from '#common/cloud-session.ts'
import { toast } from '#kit/dialogs.ts'
import type { Question } from './question.ts'

/** The user's starred questions, whichever comes first: their ids or the questions. */
export function useFavorites() {
  const marks = shallowReactive(new Map<string, boolean>())
  const saving = new Set<string>()

  async function fetchIds() {
    const reply = await CloudSession.call('klTest', 'getAllFavId')
    // An id that is marked already was tapped while the list was under way, and the older list
    // must not undo that.
    for (const { question_id } of reply?.records ?? []) if (!marks.has(question_id)) marks.set(question_id, true)
  }
  fetchIds()

  const isFavorite = ({ id, isFavorite }: Question) => marks.get(id) ?? isFavorite

  async function toggle(question: Question) {
    const { id } = question
    // With two saves of one id under way, the refusal of the first could overwrite the second.
    if (saving.has(id)) return
    const isFav = !isFavorite(question)
    marks.set(id, isFav)
    saving.add(id)
    const reply = await CloudSession.call('klTest', 'setFavorites', { id, isFav }, true)
    saving.delete(id)
    if (succeeded(reply)) return toast(isFav ? '收藏成功' : '已取消收藏')
    marks.set(id, !isFav)
    console.error('Toggle favorite error:', resultMessageOr(reply, 'no answer'))
    toast('操作失败')
  }
  return { isFavorite, toggle }
}
