import { computed, ref, shallowReactive, shallowRef } from 'vue'
import { getCurrentUserId, isStillTheirs } from '#common/accounts/login-record.ts'
import { noteAnswer, sendAnswers } from '#common/answer-book.ts'
import { usePageLife } from '#common/page-life.ts'
import { requireSignInToStay } from '#common/user.ts'
import { showLoading, showModal, toast } from '#kit/dialogs.ts'
import { goBack, onPageHide, onPageLoad, onPageShow, type Query, usePage } from '#kit/pages.ts'
import { LEAN_LIST, PRONE_LIST } from '#records/exam.ts'
import { placeToGoOn, progressReady, saveProgress, syncProgress } from './progress.ts'
import type { Answer, Question } from './question.ts'
import { PAGE_SIZE, questionList } from './question-list.ts'

export type PracticeMode = 'practice' | 'study'
const MODE_TITLES = { practice: '练习模式', study: '学习模式' }

/** What the address says is to be practised. */
function readList({ mode, type = '', category_id = '', isFav, isError, examId = '' }: Query) {
  const own = { isFav: isFav === 'true', isError: isError === 'true' }
  const kind = ({ choice: 1, judgment: 2 } as const)[type]
  const titles: [boolean, string][] = [
    [category_id === PRONE_LIST, '易错题'],
    [category_id === LEAN_LIST, '精简题库'],
    [mode === 'study', '背题模式'],
    [own.isFav, '我的收藏'],
    [own.isError, '我的错题'],
    [examId !== '', '错题回顾'],
    [true, MODE_TITLES.practice],
  ]
  return {
    isError: own.isError,
    filter: examId ? { exam_id: examId } : { ...(category_id && { category_id }), ...(kind && { type: kind }), ...own },
    /** The name that the list's position is kept under; the user's own lists change too much to have one. */
    key: own.isFav || own.isError || examId ? null : category_id || (kind ? { 1: 'scq', 2: 'tfq' }[kind] : 'all'),
    title: titles.find(([applies]) => applies)![1],
    nothing: own.isFav ? '您还没有收藏题目，请先去练习模式收藏哦' : own.isError ? '恭喜您，暂无错题！' : '暂无题目',
  }
}

/** Working through a list of the bank: each answer is told at once, or all are there to be read. */
export function usePractice() {
  const page = usePage()
  const isOpen = usePageLife()
  const owner = getCurrentUserId()
  const { filter, key, isError, title, nothing } = readList(page.query)
  const list = questionList(filter)
  const mode = ref<PracticeMode>(page.query.mode === 'study' ? 'study' : 'practice')
  const failed = ref(false)
  const question = shallowRef<Question>()
  /** What stands before or behind it, as far as it is loaded. */
  const beside = (step: -1 | 1) => list.questions[list.questions.indexOf(question.value!) + step]
  const answers = shallowReactive(new Map<string, Answer>())
  const chosen = computed(() => question.value && answers.get(question.value.id))
  const checked = computed(() => mode.value === 'study' || chosen.value !== undefined)

  page.title = title
  onPageLoad(open)
  // Somebody else has signed in from another window: the answers and places here are not theirs.
  onPageShow(() => void (isStillTheirs(owner) || goBack()))
  // Whoever puts the phone away goes on elsewhere where they stopped.
  onPageHide(() => void (key && syncProgress()))

  async function open() {
    if (!requireSignInToStay()) return
    failed.value = false
    const hideLoading = showLoading('加载中...', { masked: false })
    if (key) await progressReady()
    // What was answered without a network belongs into the list.
    if (isError) await sendAnswers()
    let place = key ? placeToGoOn(key) : 1
    let answered = await list.open(Math.ceil(place / PAGE_SIZE))
    if (answered && key && placeToGoOn(key, list.total) < place) {
      place = 1
      answered = await list.open(1)
    }
    hideLoading()
    if (!isOpen()) return
    failed.value = !answered
    question.value = list.questions.findLast(({ sort }) => sort <= place) ?? list.questions[0]
    noteEnd()
    if (!answered || list.questions.length) return
    await showModal({ title: '提示', content: nothing, cancelText: null })
    if (isOpen()) goBack()
  }

  function show(to: Question) {
    question.value = to
    if (key) saveProgress(key, to.sort, false, owner)
    noteEnd()
  }

  /** Whoever has answered the last question, or read its answer, is through. */
  function noteEnd() {
    const isLast = question.value && !beside(1) && !list.hasMore
    if (key && isLast && checked.value) saveProgress(key, question.value!.sort, true, owner)
  }

  /** At the ends of what is loaded. False when it failed, or the user has gone on elsewhere meanwhile. */
  async function wait(load: () => Promise<boolean>): Promise<boolean> {
    const asked = question.value
    const hideLoading = showLoading('加载中...', { masked: false })
    const answered = await load().finally(hideLoading)
    if (!isOpen() || question.value !== asked) return false
    if (!answered) toast('加载失败，请检查网络后重试')
    return answered
  }

  async function next() {
    if (!beside(1) && list.hasMore && !(await wait(list.more))) return
    const following = beside(1)
    if (!following) return toast('已经是最后一题了')
    show(following)
    // A page ahead, so that nobody waits for a question.
    if (list.hasMore && list.questions.indexOf(following) >= list.questions.length - PAGE_SIZE) list.more()
  }

  async function previous() {
    if (!beside(-1) && list.hasBefore && !(await wait(list.before))) return
    const preceding = beside(-1)
    if (preceding) show(preceding)
    else toast('已经是第一题了')
  }

  /** The first answer counts. What was wrong is kept in the book of wrong answers until it is right there. */
  function answer(value: Answer) {
    if (checked.value || !question.value) return
    const { id, answer: right } = question.value
    answers.set(id, value)
    // Each list only adds to the book or takes out of it.
    const isWrong = value !== right
    if (isWrong !== isError) noteAnswer(id, isWrong, owner)
    noteEnd()
  }

  function switchMode(to: PracticeMode) {
    mode.value = to
    page.title = MODE_TITLES[to]
    noteEnd()
  }

  const atStart = computed(() => question.value === list.questions[0] && !list.hasBefore)
  return { list, mode, failed, question, chosen, checked, atStart, open, next, previous, answer, switchMode }
}
