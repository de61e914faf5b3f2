import { expect, onTestFinished, test } from 'vitest'
import { serveNotifications } from '../driver/notification-service'
import { startPrivateBus } from '../driver/private-bus'
import { REAL_AGENTS } from './agent-home'
import { openAgentWindow } from './agent-window'

test.for(['claude', 'codex'] as const)(
  '%s calls the user back, for an approval and when it is done',
  async kind => {
    const bus = await startPrivateBus()
    onTestFinished(() => bus.stop())
    const desktop = await serveNotifications(bus)
    onTestFinished(desktop.stop)
    const { window, pane } = await openAgentWindow({ variables: bus.environment })
    await window.evaluate(
      `quilfen.getAppPreferences().then(all => quilfen.setAppPreferences({ ...all, alarmDelivery: 'always' }))`,
    )
    const titles = () => desktop.notices.map(({ title }) => title)

    await pane.send(REAL_AGENTS[kind].start)
    await pane.untilState('IDLE')
    await pane.send('DO:shell')
    await expect.poll(titles).toEqual(['Agent needs attention'])
    await pane.answer('Enter')
    for (const turns of [1, 2, 3]) {
      if (turns > 1) await pane.send(`DO:hello ${turns}`)
      await expect.poll(() => titles().slice(1)).toEqual(Array(turns).fill('Agent Done'))
      await window.waitFor('.agent-status-indicator.idle')
    }
    expect(desktop.notices.at(-1)!.body).toMatch(/^Project · .+\n(Claude Code|Codex) · .+/)
  },
)
