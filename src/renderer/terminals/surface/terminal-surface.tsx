import { useEffect, useRef } from 'react'
import { useErrorBoundary } from 'react-error-boundary'
import { useShell } from '../../app/state/shell-store'
import { paneName } from '../../app/workbench/pane-name'
import { useTranslator } from '../../localization/use-translator'
import { OpenTerminal } from './open-terminal'
import './terminal-surface.css'

/** The screen of a terminal, where the user works in it. */
export function TerminalSurface({ paneId }: { paneId: string }) {
  const { t } = useTranslator()
  const { showBoundary } = useErrorBoundary()
  const name = useShell(state => paneName(state, paneId))
  const serviceId = useShell(({ serviceIdentity }) => serviceIdentity?.serviceId)
  const host = useRef<HTMLDivElement>(null)
  const viewport = useRef<HTMLDivElement>(null)
  const canvas = useRef<HTMLCanvasElement>(null)
  const keyboard = useRef<HTMLDivElement>(null)

  // biome-ignore lint/correctness/useExhaustiveDependencies: another service holds another terminal
  useEffect(() => {
    const elements = {
      host: host.current!,
      viewport: viewport.current!,
      canvas: canvas.current!,
      keyboard: keyboard.current!,
    }
    const terminal = new OpenTerminal(paneId, elements, showBoundary)
    return () => terminal.close()
  }, [paneId, serviceId, showBoundary])

  return (
    <div ref={host} className="terminal-host">
      <div ref={viewport} className="terminal-viewport">
        <canvas ref={canvas} className="terminal-webgl-canvas" aria-hidden />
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
    </div>
  )
}
