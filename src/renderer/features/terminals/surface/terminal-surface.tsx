import { useEffect, useReducer, useRef, useState } from 'react'
import { useTranslator } from '../../../kit/localization/use-translator'
import { useShell } from '../../../model/state/shell-store'
import { putCanvasAway, takeCanvas } from '../drawing/spare-canvases'
import { paneName } from '../pane/pane-name'
import { ScrollIndicator } from '../scrolling/scroll-indicator'
import { TerminalSearchBar } from '../search/terminal-search-bar'
import { OpenTerminal } from './open-terminal'
import './terminal-surface.css'

interface TerminalSurfaceProps {
  paneId: string
  /** Called with whether the terminal is still to come. */
  onAwaited: (isAwaited: boolean) => void
}

/** The screen of a terminal, where the user works in it. */
export function TerminalSurface({ paneId, onAwaited }: TerminalSurfaceProps) {
  const { t } = useTranslator()
  const name = useShell(state => paneName(state, paneId))
  const serviceId = useShell(({ serviceIdentity }) => serviceIdentity?.serviceId)
  const host = useRef<HTMLDivElement>(null)
  const viewport = useRef<HTMLDivElement>(null)
  const keyboard = useRef<HTMLDivElement>(null)
  const [canvasNumber, replaceCanvas] = useReducer((number: number) => number + 1, 0)
  const [terminal, setTerminal] = useState<OpenTerminal>()

  // biome-ignore lint/correctness/useExhaustiveDependencies: another service holds another terminal, and another canvas needs another renderer
  useEffect(() => {
    const canvas = takeCanvas()
    const elements = { host: host.current!, viewport: viewport.current!, canvas, keyboard: keyboard.current! }
    elements.viewport.prepend(canvas)
    const opened = new OpenTerminal(paneId, elements, replaceCanvas, onAwaited)
    setTerminal(opened)
    return () => {
      opened.close()
      putCanvasAway(canvas)
    }
  }, [paneId, serviceId, canvasNumber])

  return (
    <div ref={host} className="terminal-host">
      {terminal && <TerminalSearchBar paneId={paneId} search={terminal.search} />}
      <div ref={viewport} className="terminal-viewport">
        {/* biome-ignore lint/a11y/useSemanticElements: a text field would keep the text that is meant for the terminal */}
        <div
          ref={keyboard}
          className="terminal-native-input"
          role="textbox"
          tabIndex={0}
          aria-multiline
          aria-label={t('shell.terminal.inputLabel', { name })}
          autoCapitalize="off"
          autoCorrect="off"
          spellCheck={false}
          lang="en"
        />
      </div>
      {terminal && (
        <ScrollIndicator position={terminal.scrollPosition} onLatest={() => terminal.scrollToLatest()} />
      )}
    </div>
  )
}
