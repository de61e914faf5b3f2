/**
 * While a pane gets a prompt, what its user types there waits, so that the agent takes each by itself. So does the next
 * prompt.
 */
export class HeldTyping {
  readonly #prompts = new Map<string, Promise<unknown>>()

  async during<Result>(pane: string, typePrompt: () => Promise<Result>): Promise<Result> {
    const earlier = this.#prompts.get(pane)
    const prompt = earlier ? earlier.then(typePrompt, typePrompt) : typePrompt()
    this.#prompts.set(pane, prompt)
    try {
      return await prompt
    } finally {
      if (this.#prompts.get(pane) === prompt) this.#prompts.delete(pane)
    }
  }

  async released(pane: string): Promise<void> {
    while (this.#prompts.has(pane)) await this.#prompts.get(pane)?.catch(() => {})
  }
}
