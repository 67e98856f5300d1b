import { computed, onScopeDispose, ref, shallowReactive, shallowRef } from 'vue'
import { CloudSession, resultMessageOr, succeeded } from '#common/cloud-session.ts'
import { usePageLife } from '#common/page-life.ts'
import { guardUnsavedWork } from '#common/unsaved-work.ts'
import { showLoading, showModal, toast } from '#kit/dialogs.ts'
import { buildQueryUrl, goBack, onPageBack, onPageLoad, replacePage, usePage } from '#kit/pages.ts'
import { storage } from '#kit/storage.ts'
import { useCountdown } from './countdown.ts'
import { forgetExam, keepExam, type RunningExam, readKeptExam } from './kept-exam.ts'
import { markPaper } from './mark-paper.ts'
import { type Answer, LAST_EXAM_WRONG_QUESTIONS, type Question, toQuestion } from './question.ts'

const EXAM_SECONDS = 5400
/** The answer is seen before the next question comes. */
const ADVANCE_MS = 300
const GO_ON = {
  title: '提示',
  content: '上次考试还未交卷，是否继续？',
  cancelText: '重新考试',
  confirmText: '继续考试',
}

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

  onPageLoad(open)
  onScopeDispose(() => clearTimeout(advance))
  guardUnsavedWork(() => paper.value.length > 0)
  onPageBack(() => {
    if (!paper.value.length) return false
    void ask(leave)
    return true
  })

  async function open() {
    const kept = readKeptExam()
    if (kept && (await showModal(GO_ON))) return isOpen() && goOn(kept)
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

  const keep = () => keepExam({ paper: paper.value, answers: [...answers], started, left: left.value })

  /** At the first question without an answer. */
  function goOn(kept: RunningExam) {
    for (const [id, value] of kept.answers) answers.set(id, value)
    ;({ started, left: left.value, paper: paper.value } = kept)
    const open = paper.value.findIndex(({ id }) => !answers.has(id))
    index.value = open < 0 ? paper.value.length - 1 : open
    clock.start()
  }

  function show(at: number) {
    clearTimeout(advance)
    index.value = at
  }
  const previous = () => (index.value > 0 ? show(index.value - 1) : toast('已经是第一题了'))
  const next = () => (index.value + 1 < paper.value.length ? show(index.value + 1) : handIn())

  function answer(value: Answer) {
    const isFirst = chosen.value === undefined
    answers.set(question.value!.id, value)
    keep()
    if (isFirst) advance = setTimeout(next, ADVANCE_MS)
  }

  /** `work` answers true when the exam is over. */
  async function ask(work: () => Promise<boolean>) {
    clearTimeout(advance)
    if (asking || !paper.value.length) return
    asking = true
    clock.stop()
    const isOver = await work()
    asking = false
    if (!isOver && isOpen()) clock.start()
  }

  async function leave() {
    const question = { title: '提示', content: '考试还未交卷，是否放弃本次考试？' }
    const leaves = await showModal({ ...question, confirmText: '放弃并退出', confirmColor: 'var(--red)' })
    if (!leaves) return false
    forgetExam()
    goBack()
    return true
  }

  function handIn() {
    return ask(async () => (await showModal({ title: '考试结束', content: '确认交卷吗？' })) && (await send()))
  }

  async function send(): Promise<boolean> {
    const { wrong, record } = markPaper(paper.value, answers, started, Date.now())
    storage.set(LAST_EXAM_WRONG_QUESTIONS, wrong)
    const hideLoading = showLoading('提交中...')
    const reply = await CloudSession.call('klTest', 'addExamRecord', record, true).finally(hideLoading)
    if (!succeeded(reply)) {
      console.error('Submit exam failed', resultMessageOr(reply, 'no answer'))
      toast(resultMessageOr(reply, '提交失败，请重试'))
      return false
    }
    forgetExam()
    const { user_score: score, correct_question_num: correct, wrong_question_num: incorrect } = record
    const counts = { score, correct, incorrect, unfinished: record.unfinished_question_num }
    replacePage(buildQueryUrl('/pages/kl-test/exam-result', counts))
    return true
  }

  return { paper, failed, question, chosen, left, open, previous, next, answer, handIn }
}
