interface Entry<Answer> {
  /** The command that went out with the request. */
  command: string
  timer: ReturnType<typeof setTimeout>
  resolve(answer: Answer): void
  reject(error: Error): void
}

/**
 * Questions that wait for their answer. Each ends once: with the answer, with the failure of its command, when its time
 * is up, or together with the page.
 */
export class RequestBook<Answer> {
  private readonly open = new Map<string, Entry<Answer>>()

  wait<Wanted extends Answer>(
    id: string,
    { command, timeout, late }: { command: string; timeout: number; late: string },
  ): Promise<Wanted> {
    return new Promise((resolve, reject) => {
      const timer = setTimeout(() => this.take(id)?.reject(new Error(late)), timeout)
      this.open.set(id, { command, timer, reject, resolve: resolve as (answer: Answer) => void })
    })
  }

  /** False for an answer that nobody waits for any more. */
  answer(id: string | undefined, answer: Answer): boolean {
    const entry = this.take(id)
    entry?.resolve(answer)
    return entry !== undefined
  }

  /** The command failed: no answer will come. */
  fail(command: string, message: string) {
    for (const [id, entry] of [...this.open]) if (entry.command === command) this.take(id)!.reject(new Error(message))
  }

  failAll(message: string) {
    for (const id of [...this.open.keys()]) this.take(id)!.reject(new Error(message))
  }

  private take(id = ''): Entry<Answer> | undefined {
    const entry = this.open.get(id)
    clearTimeout(entry?.timer)
    this.open.delete(id)
    return entry
  }
}
