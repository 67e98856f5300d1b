/** A lesson's number in the whole course, its name, and what it is about. */
export type LessonText = readonly [number: string, name: string, info: string]
