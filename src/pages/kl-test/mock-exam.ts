import { computed, ref, shallowReactive, shallowRef } from 'vue'
import { getCurrentUserId, isStillTheirs } from '#common/accounts/login-record.ts'
import { CloudSession, resultMessageOr, succeeded } from '#common/cloud-session.ts'
import { requireSignIn, requireSignInToStay } from '#common/user.ts'
import { showLoading, showModal, toast } from '#kit/dialogs.ts'
import { handOver } from '#kit/storage.ts'
import { EXAM_SECONDS, type SentExam } from '#records/exam.ts'
import { countdown } from './countdown.ts'
import {
  forgetExam,
  isExamKept,
  keepExam,
  noteHandedIn,
  type RunningExam,
  readKeptExam,
  wasHandedIn,
} from './kept-exam.ts'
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
const GIVE_UP = {
  title: '提示',
  content: '考试还未交卷，是否放弃本次考试？',
  confirmText: '放弃并退出',
  confirmColor: 'var(--red)',
}
const NOT_SENT = {
  title: '还没有交上',
  content: '答卷已记在本机，下次打开模拟考试时可以继续交卷。',
  confirmText: '退出',
}
const NOT_SENT_NOR_KEPT = { ...NOT_SENT, content: '答卷没能记在本机，退出后可能会丢失。请联网后再交卷。' }

/** The page that an exam is taken on. */
interface ExamPage {
  isOpen(): boolean
  close(): void
  /** The cloud has the exam. */
  showResult(record: SentExam): void
}

/** A paper against the clock. It is and stays the exam of whoever opened it. */
export class MockExam {
  /** Empty until it has come, and again once this page has no more to do with it. */
  readonly paper = shallowRef<Question[]>([])
  readonly failed = ref(false)
  private readonly index = ref(0)
  readonly question = computed(() => this.paper.value[this.index.value])
  private readonly answers = shallowReactive(new Map<string, Answer>())
  readonly chosen = computed(() => this.question.value && this.answers.get(this.question.value.id))
  private readonly clock = countdown(EXAM_SECONDS, () => void (this.isInSight && this.handIn()))
  /** In seconds. */
  readonly left = this.clock.left
  private readonly page: ExamPage
  private owner = ''
  private started = 0
  /** Nobody is asked to hand in over another page, such as the one on which they sign in again for it. */
  private isInSight = true
  /** The clock stands still while the user is asked something. */
  private asking = false
  private advance: ReturnType<typeof setTimeout> | undefined
  /** When the next question came by itself, until "next" was pressed. */
  private movedAt = 0
  /** It was handed in, and the cloud has not got it. */
  private isWaiting = false

  constructor(page: ExamPage) {
    this.page = page
  }

  /** Goes on with the one that was left, or begins anew. */
  open = async () => {
    if (!requireSignInToStay()) return
    this.owner = getCurrentUserId()
    const kept = readKeptExam()
    if (kept) {
      this.left.value = kept.left
      const goesOn = await showModal(kept.left ? GO_ON : TIME_IS_UP)
      if (!this.page.isOpen()) return
      if (!isStillTheirs(this.owner)) return this.page.close()
      if (goesOn) return this.goOn(kept)
    }
    this.left.value = EXAM_SECONDS
    this.failed.value = false
    const hideLoading = showLoading('试卷加载中...', { masked: false })
    const reply = await CloudSession.call('klTest', 'getExamQuestionList').finally(hideLoading)
    if (!this.page.isOpen()) return
    if (!reply?.records.length) {
      this.failed.value = true
      return toast('试卷加载失败')
    }
    this.paper.value = reply.records.map((record, at) => ({ ...toQuestion(record), sort: at + 1 }))
    this.started = Date.now()
    this.clock.start()
    this.keep()
  }

  /** At the first question without an answer. */
  private goOn(kept: RunningExam) {
    for (const [id, value] of kept.answers) this.answers.set(id, value)
    this.started = kept.started
    this.paper.value = kept.paper
    this.index.value = kept.paper.length - 1
    this.showFirstOpen()
    if (this.left.value) this.clock.start()
    else void this.handIn()
  }

  private keep() {
    const { paper, answers, started, left } = this
    keepExam(this.owner, { paper: paper.value, answers: [...answers], started, left: left.value })
  }

  /** The page has closed. */
  end() {
    clearTimeout(this.advance)
    this.clock.stop()
  }

  shown() {
    this.isInSight = true
    this.leaveToOwner()
  }

  hidden() {
    this.isInSight = false
  }

  /** Somebody else doesn't get to see it: it stays its owner's. */
  private leaveToOwner() {
    if (this.paper.value.length && !isStillTheirs(this.owner)) this.putAway()
  }

  private putAway() {
    this.paper.value = []
    this.page.close()
  }

  /** Is there nothing left to do here? One that another window has handed in counts as it was there. */
  private isOver(): boolean {
    this.leaveToOwner()
    if (this.paper.value.length && wasHandedIn(this.owner, this.started)) {
      this.putAway()
      void showModal({ title: '提示', content: '本次考试已在另一个窗口交卷，以那次的成绩为准。', cancelText: null })
    }
    return !this.paper.value.length
  }

  private openQuestions = () => this.paper.value.filter(({ id }) => !this.answers.has(id))
  private showFirstOpen() {
    const [first] = this.openQuestions()
    if (first) this.show(this.paper.value.indexOf(first))
  }

  private show(at: number) {
    clearTimeout(this.advance)
    this.movedAt = 0
    this.index.value = at
  }

  previous = () => (this.index.value > 0 ? this.show(this.index.value - 1) : toast('已经是第一题了'))

  next = () => {
    const isSameMove = Date.now() - this.movedAt < SAME_MOVE_MS
    this.movedAt = 0
    if (!isSameMove) this.goToNext()
  }

  private goToNext() {
    if (this.index.value + 1 < this.paper.value.length) this.show(this.index.value + 1)
    else void this.handIn()
  }

  answer = (value: Answer) => {
    if (Date.now() - this.movedAt < UNREAD_MS || this.isOver()) return
    const isFirst = this.chosen.value === undefined
    this.movedAt = 0
    this.answers.set(this.question.value!.id, value)
    this.keep()
    if (!isFirst) return
    const answered = this.index.value
    this.advance = setTimeout(() => {
      this.goToNext()
      if (this.index.value !== answered) this.movedAt = Date.now()
    }, ADVANCE_MS)
  }

  /** `work` closes the page when the exam is over. */
  private async ask(work: () => Promise<void>) {
    clearTimeout(this.advance)
    if (this.asking || this.isOver()) return
    this.asking = true
    this.clock.stop()
    await work()
    this.asking = false
    if (this.page.isOpen()) this.clock.start()
  }

  leave = () =>
    this.ask(async () => {
      const notSent = this.isWaiting && ((await isExamKept(this.owner)) ? NOT_SENT : NOT_SENT_NOR_KEPT)
      if (!(await showModal(notSent || GIVE_UP)) || this.isOver()) return
      if (!this.isWaiting) forgetExam(this.owner, this.started)
      this.page.close()
    })

  handIn = () =>
    this.ask(async () => {
      const open = this.openQuestions().length
      const content = `确认交卷吗？${open ? `还有 ${open} 题未答` : ''}`
      if (await showModal({ title: '考试结束', content })) await this.send()
      else this.showFirstOpen()
    })

  private async send() {
    // Another device may have signed them out meanwhile.
    if (!getCurrentUserId() && !(await requireSignIn())) return
    if (this.isOver()) return
    const { wrong, record } = markPaper(this.paper.value, this.answers, this.started, Date.now())
    handOver.leave(LAST_EXAM_WRONG_QUESTIONS, wrong)
    const hideLoading = showLoading('提交中...')
    const reply = await CloudSession.call('klTest', 'addExamRecord', record, true).finally(hideLoading)
    this.isWaiting = !succeeded(reply)
    if (!succeeded(reply)) {
      console.error('Submit exam failed', resultMessageOr(reply, 'no answer'))
      return toast(resultMessageOr(reply, '提交失败，请重试'))
    }
    noteHandedIn(this.owner, this.started)
    forgetExam(this.owner, this.started)
    // It has closed if somebody else has signed in meanwhile: the page below is not to be replaced.
    if (this.page.isOpen()) this.page.showResult(record)
  }
}
