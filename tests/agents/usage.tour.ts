/*
 * Runs real agent programs against a scripted model and checks that the usage snapshot counts each
 * answer exactly once. The first tour is repeated for every agent in `FORKS`: it holds one
 * conversation, resumes it and forks it, then compares the provider's summary with sums worked out
 * from the number of prompts. The second lets OpenCode answer and fork in a single shell line, and
 * needs only the final summary.
 */
import { expect, test } from 'vitest'
import { REAL_AGENTS } from './agent-home'
import { openAgentWindow } from './agent-window'

const ANSWER = 'Hello from the stand-in.'
/** What every answer of the scripted model takes. */
const ANSWER_TOKENS = 147

/** What a person types to go on with a conversation, and to begin another from it. */
const RESUMES = {
  claude: 'claude --resume',
  codex: 'codex resume --no-daemon',
  pi: 'pi --session',
}
const FORKS = {
  claude: 'claude --fork-session --resume',
  codex: 'codex fork --no-daemon',
  pi: 'pi --fork',
}

test.for(Object.keys(FORKS) as (keyof typeof FORKS)[])(
  'the tokens of %s are counted once, also after a resume and a fork',
  async kind => {
    const { window, client, model, workspace, pane } = await openAgentWindow()
    const { start, exit } = REAL_AGENTS[kind]
    const conversations = async () =>
      (await client.listAgentHistory(workspace.id, 10, 'workspace', '')).entries.filter(
        ({ provider }) => provider === kind,
      )
    // One run of the agent program, from its command to its exit. Each prompt is followed through
    // the model, the listed history and the pane's state before the next is typed, so no two turns
    // overlap.
    const talk = async (command: string, ...prompts: string[]) => {
      await pane.send(command)
      await pane.untilState('IDLE')
      for (const prompt of prompts) {
        // Read before the prompt is sent, since the reply text is the same each time and only a
        // count one higher proves a new answer.
        const answers = model.answeredAt.length
        await pane.send(prompt)
        // The answer before had the same words.
        await expect.poll(() => model.answeredAt.length).toBe(answers + 1)
        const answered = { lastPrompt: prompt, lastMessage: ANSWER }
        await expect.poll(async () => (await conversations())[0]).toMatchObject(answered)
        await pane.untilState('IDLE')
      }
      await pane.send(exit)
      await pane.untilState('EXITED')
    }

    await talk(start, 'DO:hello one', 'DO:hello two', 'DO:hello three')
    const { sessionId } = (await conversations())[0]!
    await talk(`${RESUMES[kind]} ${sessionId}`, 'DO:hello four')
    await talk(`${FORKS[kind]} ${sessionId}`, 'DO:hello five')

    expect(model.answeredAt).toHaveLength(5)
    const provider = async () =>
      (await client.getUsageSnapshot(30)).providers.find(found => found.kind === kind)!
    // Five answers of 147 tokens make 735. The resume stays in the first session and the fork adds
    // the second. If the fork's copy of the four earlier answers were counted too, there would be
    // 9 events.
    const taken = {
      totalTokens: String(5 * ANSWER_TOKENS),
      cachedInputTokens: String(5 * 40),
      events: '5',
      sessions: '2',
    }
    // A busy machine answers before it has read all.
    await expect.poll(async () => (await provider()).summary).toMatchObject(taken)
    if (kind === 'codex') {
      expect((await provider()).limitWindows).toMatchObject([{ usedPercent: 12 }, { usedPercent: 34 }])
      await window.click('.quota-indicator')
      await window.waitFor('.quota-window', '34%')
    }
  },
)

test('the tokens of OpenCode are told by its own program, and those of a fork once', async () => {
  const { client, pane } = await openAgentWindow()
  await pane.send('opencode run "DO:hello one" && opencode run --continue --fork "DO:hello two"')
  const summary = async () =>
    (await client.getUsageSnapshot(30)).providers.find(({ kind }) => kind === 'opencode')?.summary
  const taken = { totalTokens: String(2 * ANSWER_TOKENS), events: '2', sessions: '2', hasEstimatedCost: true }
  await expect.poll(summary, { timeout: 120_000, interval: 3000 }).toMatchObject(taken)
})
