import type { ChildProcess } from 'node:child_process'
import { Message, sessionBus } from '@jellybrick/dbus-next'
import type { PrivateBus } from './private-bus'

const NAME = 'org.freedesktop.Notifications'

/** The desktop's notification service, which keeps what it is asked to show. The caller stops it. */
export async function serveNotifications({ environment }: PrivateBus) {
  const bus = sessionBus({ busAddress: environment.DBUS_SESSION_BUS_ADDRESS })
  const signal = (member: string, signature: string, ...values: unknown[]) =>
    bus.send(Message.newSignal('/org/freedesktop/Notifications', NAME, member, signature, values))
  const service = {
    /** The id of a notice is its place here, counted from 1. */
    notices: [] as { title: string; body: string; isClosed: boolean }[],
    isStuck: false,
    /** An application that is too busy to see its notice confirmed before the user clicks on it. */
    busy: undefined as ChildProcess | undefined,
    click: (index: number) => signal('ActionInvoked', 'us', index + 1, 'default'),
    stop: () => bus.disconnect(),
  }

  bus.addMethodHandler((call: Message) => {
    const answer = (signature: string, ...values: unknown[]) =>
      bus.send(Message.newMethodReturn(call, signature, values))
    if (service.isStuck) return true
    if (call.member === 'GetCapabilities') answer('as', ['actions', 'body-markup'])
    if (call.member === 'Notify') {
      const [, , , title, body] = call.body as string[]
      const { busy } = service
      busy?.kill('SIGSTOP')
      answer('u', service.notices.push({ title: title!, body: body!, isClosed: false }))
      if (busy) {
        service.click(service.notices.length - 1)
        setTimeout(() => busy.kill('SIGCONT'), 200)
      }
    }
    if (call.member === 'CloseNotification') {
      const [id] = call.body as [number]
      service.notices[id - 1]!.isClosed = true
      signal('NotificationClosed', 'uu', id, 3)
      answer('')
    }
    return true
  })
  await bus.requestName(NAME, 0)
  return service
}
