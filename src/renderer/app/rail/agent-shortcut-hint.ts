import { rail } from './rail-store'

/** Shows the agents' shortcuts for as long as their two modifiers are held alone. */
export function keepAgentShortcutHint(): () => void {
  const listening = new AbortController()
  const { signal } = listening
  const show = (agentShortcutHintVisible: boolean) => {
    // Every key that is typed comes by here.
    if (agentShortcutHintVisible !== rail.getState().agentShortcutHintVisible) {
      rail.setState({ agentShortcutHintVisible })
    }
  }
  const follow = ({ metaKey, altKey, ctrlKey, shiftKey }: KeyboardEvent) =>
    show(metaKey && altKey && !ctrlKey && !shiftKey)

  addEventListener('keydown', follow, { capture: true, signal })
  addEventListener('keyup', follow, { capture: true, signal })
  addEventListener('blur', () => show(false), { signal })
  return () => listening.abort()
}
