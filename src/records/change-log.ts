/**
 * One change note, sent in pages by `changeLog.list`.
 */
export interface ChangeLogEntry {
  _id: string
  title: string
  content: string
  changeTime: string
}
