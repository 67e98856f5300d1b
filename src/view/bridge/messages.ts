/**
 * A table of messages that travel one way: name to payload, `undefined` where there is nothing to say.
 * Each view keeps two of them in its commands.ts, one of commands and one of events.
 */
export type Message<Table> = { [Name in keyof Table]: { type: Name; payload: Table[Name] } }[keyof Table]

export type Command<Table> = Message<Table> & { id: string }

/** A handler for every command of a table: one that is missing, or takes another payload, does not compile. */
export type Handlers<Table> = { [Name in keyof Table]: (payload: Table[Name]) => void | Promise<void> }

/** What follows the name in `send` and `emit`: nothing, if the payload may be absent. */
export type PayloadOf<Table, Name extends keyof Table> = undefined extends Table[Name]
  ? [payload?: Table[Name]]
  : [payload: Table[Name]]
