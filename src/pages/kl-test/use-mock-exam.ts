import { computed, onScopeDispose, ref, shallowReactive, shallowRef } from 'vue'
import { getCurrentUserId } from '#common/accounts/login-record.ts'
import { CloudSession, resultMessageOr, succeeded } from '#common/cloud-session.ts'
import { usePageLife } from '#common/page-life.ts'
import { guardUnsavedWork } from '#common/unsaved-work.ts'
import { requireSignIn, requireSignInToStay } from '#common/user.ts'
import { showLoading, showModal, toast } from '#kit/dialogs.ts'
import { buildQueryUrl, goBack, onPageBack, onPageLoad, onPageShow, replacePage, usePage } from '#kit/pages.ts'
import { storage } from '#kit/storage.ts'
import { EXAM_SECONDS } from '#records/exam.ts'
import { useCountdown } from './countdown.ts'
import { forgetExam, keepExam, noteHandedIn, type RunningExam, readKeptExam, wasHandedIn } from './kept-exam.ts'
import { markPaper } from './mark-paper.ts'
import { type Answer, LAST_EXAM_WRONG_QUESTIONS, type Question, toQuestion } from './question.ts'

/** The answer is seen before the next question comes. */
const ADVANCE_MS = 300
/** Nobody has read the next question so soon: this is one more tap on the answer before. */
const UNREAD_MS = 300
/** Who chooses and then presses "next", as in the real exam, means the move that has just been made. */
const SAME_MOVE_MS = 2000
const GO_ON = {
  title: '提示',
  content: '上次考试还未交卷，是否继续？',
  cancelText: '重新考试',
  confirmText: '继续考试',
}
const TIME_IS_UP = { ...GO_ON, content: '上次考试时间已到，还没有交卷。', confirmText: '去交卷' }

/** A paper against the clock. */
export function useMockExam() {
  usePage().title = '模拟考试'
  const isOpen = usePageLife()
  const paper = shallowRef<Question[]>([])
  const failed = ref(false)
  const index = ref(0)
  const question = computed(() => paper.value[index.value])
  const answers = shallowReactive(new Map<string, Answer>())
  const chosen = computed(() => question.value && answers.get(question.value.id))
  const { left, ...clock } = useCountdown(EXAM_SECONDS, handIn)
  let started = 0
  /** The clock stands still while the user is asked something. */
  let asking = false
  let advance: ReturnType<typeof setTimeout> | undefined
  /** When the next question came by itself, until "next" was pressed. */
  let movedAt = 0
  /** Whose exam it is. */
  let owner = ''
  /** It was handed in, and the cloud has not got it. */
  let isWaiting = false

  onPageLoad(open)
  onScopeDispose(() => clearTimeout(advance))
  guardUnsavedWork(() => paper.value.length > 0)
  // Another device has signed them out, and somebody else has signed in over it: it stays theirs.
  onPageShow(() => {
    if (!paper.value.length || [owner, ''].includes(getCurrentUserId())) return
    paper.value = []
    clock.stop()
    goBack()
  })
  onPageBack(() => {
    if (!paper.value.length) return false
    void ask(leave)
    return true
  })

  async function open() {
    if (!requireSignInToStay()) return
    owner = getCurrentUserId()
    const kept = readKeptExam()
    if (kept) left.value = kept.left
    if (kept && (await showModal(kept.left ? GO_ON : TIME_IS_UP))) return isOpen() && goOn(kept)
    left.value = EXAM_SECONDS
    failed.value = false
    const hideLoading = showLoading('试卷加载中...', { masked: false })
    const reply = await CloudSession.call('klTest', 'getExamQuestionList').finally(hideLoading)
    if (!isOpen()) return
    if (!reply?.records.length) {
      failed.value = true
      return toast('试卷加载失败')
    }
    paper.value = reply.records.map((record, at) => ({ ...toQuestion(record), sort: at + 1 }))
    started = Date.now()
    clock.start()
    keep()
  }

  const keep = () => keepExam(owner, { paper: paper.value, answers: [...answers], started, left: left.value })

  /** At the first question without an answer. */
  function goOn(kept: RunningExam) {
    for (const [id, value] of kept.answers) answers.set(id, value)
    ;({ started, paper: paper.value } = kept)
    index.value = paper.value.length - 1
    showFirstOpen()
    if (left.value) clock.start()
    else void handIn()
  }

  const openQuestions = () => paper.value.filter(({ id }) => !answers.has(id))
  function showFirstOpen() {
    const [first] = openQuestions()
    if (first) show(paper.value.indexOf(first))
  }

  function show(at: number) {
    clearTimeout(advance)
    movedAt = 0
    index.value = at
  }
  const previous = () => (index.value > 0 ? show(index.value - 1) : toast('已经是第一题了'))
  const goToNext = () => (index.value + 1 < paper.value.length ? show(index.value + 1) : handIn())

  function next() {
    const isSameMove = Date.now() - movedAt < SAME_MOVE_MS
    movedAt = 0
    if (!isSameMove) goToNext()
  }

  /** Another window has handed it in: it counts as it was there, and this page closes. */
  function isOverElsewhere(): boolean {
    if (!wasHandedIn(owner, started)) return false
    paper.value = []
    clock.stop()
    goBack()
    void showModal({ title: '提示', content: '本次考试已在另一个窗口交卷，以那次的成绩为准。', cancelText: null })
    return true
  }

  function answer(value: Answer) {
    if (Date.now() - movedAt < UNREAD_MS || isOverElsewhere()) return
    const isFirst = chosen.value === undefined
    movedAt = 0
    answers.set(question.value!.id, value)
    keep()
    if (!isFirst) return
    const answered = index.value
    advance = setTimeout(() => {
      goToNext()
      if (index.value !== answered) movedAt = Date.now()
    }, ADVANCE_MS)
  }

  /** `work` answers true when the exam is over. */
  async function ask(work: () => Promise<boolean>) {
    clearTimeout(advance)
    if (asking || !paper.value.length || isOverElsewhere()) return
    asking = true
    clock.stop()
    const isOver = await work()
    asking = false
    if (!isOver && isOpen()) clock.start()
  }

  async function leave() {
    if (isWaiting) {
      const content = '答卷已记在本机，下次打开模拟考试时可以继续交卷。'
      const leaves = await showModal({ title: '还没有交上', content, confirmText: '退出' })
      if (leaves) goBack()
      return leaves
    }
    const question = { title: '提示', content: '考试还未交卷，是否放弃本次考试？' }
    const leaves = await showModal({ ...question, confirmText: '放弃并退出', confirmColor: 'var(--red)' })
    if (!leaves) return false
    forgetExam(owner, started)
    goBack()
    return true
  }

  function handIn() {
    return ask(async () => {
      const open = openQuestions().length
      const content = `确认交卷吗？${open ? `还有 ${open} 题未答` : ''}`
      if (await showModal({ title: '考试结束', content })) return send()
      showFirstOpen()
      return false
    })
  }

  async function send(): Promise<boolean> {
    // Another device may have signed them out meanwhile.
    if (!getCurrentUserId() && !(await requireSignIn())) return false
    // Somebody else may have, and the page is closing.
    if (!paper.value.length || isOverElsewhere()) return true
    const { wrong, record } = markPaper(paper.value, answers, started, Date.now())
    storage.set(LAST_EXAM_WRONG_QUESTIONS, wrong)
    const hideLoading = showLoading('提交中...')
    const reply = await CloudSession.call('klTest', 'addExamRecord', record, true).finally(hideLoading)
    isWaiting = !succeeded(reply)
    if (!succeeded(reply)) {
      console.error('Submit exam failed', resultMessageOr(reply, 'no answer'))
      toast(resultMessageOr(reply, '提交失败，请重试'))
      return false
    }
    noteHandedIn(owner, started)
    forgetExam(owner, started)
    const { user_score: score, correct_question_num: correct, wrong_question_num: incorrect } = record
    const counts = { score, correct, incorrect, unfinished: record.unfinished_question_num }
    replacePage(buildQueryUrl('/pages/kl-test/exam-result', counts))
    return true
  }

  return { paper, failed, question, chosen, left, open, previous, next, answer, handIn }
}
