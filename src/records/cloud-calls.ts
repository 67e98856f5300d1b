/**
 * What the app asks of the cloud: for each function its actions, what they are sent and what they answer. The cloud's
 * functions satisfy this table, and the app's calls are read against it.
 */
import type { UpdateReply, VersionReport } from './app-update.ts'
import type { ChangeLogEntry } from './change-log.ts'
import type { BankQuestion, Category, ExamReport, Progress, QuestionList, SentExam } from './exam.ts'
import type { ExerciseCard, ExerciseRecord } from './exercise.ts'
import type { PageQuery } from './paging.ts'
import type { AccountStatus, UserRecord } from './user.ts'
import type { SavedWork, SaveNotes, WorkList, WorkRecord } from './work.ts'

/**
 * Keys are the names the app uses for functions. A method's one parameter is what is sent and its
 * return type is the reply; `Asked` and `Answered` below read both from here, so a change to a
 * signature reaches everything typed through them.
 */
interface CloudCalls {
  'app-update': { check(installed: VersionReport): UpdateReply }
  changeLog: { list(page: PageQuery): { total: number; records: ChangeLogEntry[] } }
  codeWorks: WorkCalls
  componentWiki: { getContent(asked: { enName: string }): { content: string } }
  /** Counts a run. */
  exercise: { stady(asked: Id): { stadyCount: number } }
  exerciseV2: {
    list(asked: PageQuery & { type: number; channel_code?: string }): { total: number; records: ExerciseCard[] }
    /**
     * Only this reply carries the wiring and schematic; the cards from `list` come without them.
     */
    getInfoById(asked: Id): ExerciseRecord
  }
  klTest: ExamCalls
  schemWorks: WorkCalls
  usersV2: UserCalls
  videoResources: { getResource(asked: { id: number }): { success: boolean; url: string } }
  works: WorkCalls
}

interface Id {
  id: string
}
interface Saved extends Id {
  lastSavedAt: number
}
interface Marked extends Id {
  /** How many users have marked it so, now. */
  count: number
}
interface Done {
  success: boolean
}

/** Each kind of work that people make has a function with these. */
interface WorkCalls {
  add(work: SavedWork & SaveNotes): Saved
  /**
   * Takes what `add` takes plus the id, and like `add` answers with the new `lastSavedAt`.
   */
  update(work: SavedWork & SaveNotes & Id): Saved
  publish(change: Id & { isPublished: boolean }): Id
  reName(change: Id & { title: string }): Id
  delete(asked: Id): Id
  /** Takes a deletion back. */
  restore(asked: Id): Id
  setLikes(mark: Id & { isLike: boolean }): Marked
  setFavorites(mark: Id & { isFav: boolean }): Marked
  getWorkById(asked: Id): WorkRecord
  list(asked: WorksWanted): WorkList
  myWorksList(asked: WorksWanted): WorkList
  /** `blocked`: the user sees nothing of whose works were asked for. */
  getWorksListByUserId(asked: WorksWanted & { userId: string }): WorkList & { blocked: boolean }
}

/**
 * One query serves all three work lists. The page fields are required, the filters may be left
 * out.
 */
export interface WorksWanted extends PageQuery {
  keyWord?: string
  sprites?: string
  workType?: 'hot' | 'new'
  statusType?: 'created' | 'publish' | 'collection'
}

interface ExamCalls {
  /**
   * `category_id` may also be `PRONE_LIST` or `LEAN_LIST`, which cut across fields. For the
   * following page, send the last reply's `next` as `after`: a question that leaves the list
   * meanwhile then shifts nothing.
   */
  getQuestionList(
    asked: PageQuery & { category_id?: string; type?: number; isFav?: boolean; isError?: boolean; exam_id?: string },
  ): QuestionList
  getExamQuestionList(): { records: BankQuestion[] }
  getAllFavId(): { records: { question_id: string }[] }
  setFavorites(mark: Id & { isFav: boolean }): Done
  addErrorQuestion(asked: Id): Done
  removeErrorQuestion(asked: Id): Done
  /**
   * `parseExamRecord` works out score and result from the two part scores, whatever `user_score`
   * and `pass_status` say: 55 + 24 = 79 is below 80 and stored as failed. A start time of 0 is
   * refused.
   */
  addExamRecord(exam: SentExam): Done
  getExamRecordList(): ExamReport
  /**
   * The place is held between 1 and 1,000,000, and becomes 1 when it is missing or no number.
   */
  setProgress(place: Progress): Done
  getProgress(): { records: Progress[] }
  getCategoryList(): { records: Category[] }
}

interface UserCalls {
  loginBySmsSendCode(asked: Phone): CodeSent
  /**
   * Needs the `flowId` from `loginBySmsSendCode`. The reply is either a session or a choice of
   * accounts, so look for `needSelect` before reading `sessionToken`.
   */
  loginBySms(code: TypedCode): SignedIn | AccountsOffered
  /**
   * Second step after `AccountsOffered`: `flowId` and `flowNonce` go back as they came, with the
   * `candidateRef` of the chosen account.
   */
  loginBySmsSelect(choice: { flowId: string; flowNonce: string; candidateRef: string }): SignedIn
  loginByWeixin(authorisation: { code: string }): SignedIn
  loginByApple(authorisation: AppleProof): SignedIn & { identityVerified: boolean; databasePending: boolean }
  getUserInfo(): UserRecord
  /**
   * Send only the fields that change; the reply holds both.
   */
  updateUserBaseInfo(change: Partial<Profile>): Profile
  getBindings(): {
    bindings: { phone: Phone; wechat: { bound: boolean }; apple: { bound: boolean } }
  }
  bindPhoneSendCode(asked: Phone): CodeSent
  bindPhone(code: TypedCode): Phone
  bindWechat(authorisation: { code: string }): { bound: boolean }
  bindApple(authorisation: AppleProof): { bound: boolean }
  listBlockedUsers(): { records: BlockedUser[] }
  blockUser(asked: { blockedUserId: string; sourceClient?: string }): { blockedUserId: string }
  unblockUser(asked: { blockedUserId: string }): { blockedUserId: string }
  getAccountDeletionStatus(): { status: AccountStatus; scheduledDeletionAt: number; canCancel: boolean }
  requestAccountDeletion(): { accountStatus: AccountStatus; scheduledDeletionAt: number }
  cancelAccountDeletion(): { accountStatus: AccountStatus }
  reportContent(report: WorkReport & { sourceClient?: string }): { contentId: string }
}

type Profile = Pick<UserRecord, 'userName' | 'avatar'>
interface Phone {
  phoneNumber: string
}
/** Times are in ms since 1970, `expiresIn` in seconds. */
interface CodeSent extends Phone {
  flowId: string
  expiresAt: number
  expiresIn: number
  /**
   * Not optional: a reply has to name it even when there is no hint.
   */
  verificationHint: string | undefined
}
interface TypedCode {
  flowId: string
  verificationCode: string
}
interface AppleProof {
  identityToken: string
  authorizationCode: string
  user?: string
}
export interface SignedIn {
  ticket: string
  sessionToken: string
  userInfo: UserRecord
  user_not_found: boolean
}
interface AccountsOffered {
  /**
   * The literal `true` tells this reply from `SignedIn`, which has no such field.
   */
  needSelect: true
  flowId: string
  flowNonce: string
  expiresAt: number
  expiresIn: number
  accounts: { candidateRef: string; userName: string; avatar: string }[]
}
export interface BlockedUser {
  blockedUserId: string
  userName: string
  avatar: string
  blockedAt: string
}
export interface WorkReport {
  contentType: string
  contentId: string
  reasonCode: string
  reportContent: string
  contactInfo: string
}

export type CloudFunction = keyof CloudCalls
/**
 * `& string` drops the number and symbol keys that `keyof` allows for a generic `Name`, so an
 * action can be used as text.
 */
export type CloudAction<Name extends CloudFunction> = keyof CloudCalls[Name] & string
/** What an action is sent: nothing or one record. */
export type Asked<Name extends CloudFunction, Type extends CloudAction<Name>> = SentTo<CloudCalls[Name][Type]>
/**
 * Gives the parameter list as a tuple, ready to be spread into a call: `[]` for `getUserInfo`, one
 * record for `getContent`. An action with two parameters, or with a plain string, becomes `never`
 * and can't be called.
 */
type SentTo<Action> = Action extends (...asked: infer Sent extends [data?: object]) => unknown ? Sent : never
export type Answered<Name extends CloudFunction, Type extends CloudAction<Name>> = AnswerOf<CloudCalls[Name][Type]>
/**
 * Parameters of type `never` let a function with any parameters match, so only the return type
 * counts: `setProgress` gives `Done`.
 */
type AnswerOf<Action> = Action extends (...asked: never) => infer Answer ? Answer : never

/** The functions that go by another name in the cloud. */
export const NAMES_IN_CLOUD = {
  codeWorks: 'codeWorks-app',
  klTest: 'klTest-app',
  schemWorks: 'schemWorks-app',
  usersV2: 'users-app',
  works: 'works-app',
} as const satisfies Partial<Record<CloudFunction, string>>
/**
 * Keeps the exact literal: `usersV2` becomes 'users-app', while `changeLog`, not being in the
 * table, stays as it is.
 */
export type NameInCloud<Name extends CloudFunction> = Name extends keyof typeof NAMES_IN_CLOUD
  ? (typeof NAMES_IN_CLOUD)[Name]
  : Name
