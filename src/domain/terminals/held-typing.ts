/** While a pane gets a prompt, what its user types there waits, so that the agent takes each by itself. */
export class HeldTyping {
  readonly #prompts = new Map<string, Promise<unknown>>()

  async during<Result>(pane: string, typePrompt: () => Promise<Result>): Promise<Result> {
    const prompt = typePrompt()
    this.#prompts.set(pane, prompt)
    try {
      return await prompt
    } finally {
      this.#prompts.delete(pane)
    }
  }

  async released(pane: string): Promise<void> {
    await this.#prompts.get(pane)?.catch(() => {})
  }
}
