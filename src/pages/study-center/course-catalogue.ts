import { LESSON_FILMS } from '#content/courses/films.ts'
import { COURSES } from '#content/courses/index.ts'
import { filmOf } from '#content/exercises/films.ts'
import { StudyBookList } from './study-books.ts'

/** A lesson's id is its course's with a running number behind it. */
const toLesson = (course: number, [number = '', name, info]: readonly string[], index: number) => ({
  id: course * 10 + index + 1,
  title: `${number}.${name}`,
  desc: '',
  info: info ?? '',
  /** The path of the film that shows it; empty when there is none. */
  film: filmOf(LESSON_FILMS[number] ?? '') ?? '',
})

/** Each book's lessons, by the book's id. */
export const StudyCourseCatalogue = new Map(
  StudyBookList.map(({ id, title, desc }) => [
    id,
    { id, title, desc, section: COURSES[id]!.map((lesson, index) => toLesson(id, lesson, index)) },
  ]),
)
