/** Why the server can't start until somebody changes something. The message is all that they are shown. */
export class CannotStart extends Error {}

export const codeOf = (error: unknown) => (error as { code?: string } | undefined)?.code ?? 'unknown error'
