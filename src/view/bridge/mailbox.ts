import { plainCopy } from './plain-copy.ts'

/**
 * Brings every message to its receiver once and in order. What is posted in one turn arrives right after it, so no
 * side is ever called in the middle of its own work; what nobody receives yet waits.
 */
export class Mailbox<Message> {
  private waiting: Message[] = []
  private receive: ((message: Message) => void) | null = null
  private scheduled = false

  post(message: Message) {
    this.waiting.push(plainCopy(message))
    this.schedule()
  }

  connect(receive: (message: Message) => void) {
    this.receive = receive
    this.schedule()
  }

  /** Hands over what still waits and takes nothing more. */
  close() {
    this.deliver()
    this.receive = () => {}
  }

  private schedule() {
    if (this.scheduled || !this.receive || this.waiting.length === 0) return
    this.scheduled = true
    queueMicrotask(() => {
      this.scheduled = false
      this.deliver()
    })
  }

  private deliver() {
    while (this.receive && this.waiting.length > 0) {
      const message = this.waiting.shift()!
      try {
        this.receive(message)
      } catch (error) {
        // One message that fails must not cost the ones behind it.
        console.error('A message could not be handled', message, error)
      }
    }
  }
}
