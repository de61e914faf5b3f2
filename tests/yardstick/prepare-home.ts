import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { versions } from '../../src/generated/versions'
import { startApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'

/** The shell of every terminal. It runs what the yardstick has asked for last. */
const SHELL = `#!/bin/sh
if [ -e "$HOME/command" ]; then exec sh "$HOME/command"; fi
exec sh
`

const FONTS = `<fontconfig><match target="pattern"><test name="family"><string>monospace</string></test>
<edit name="family" mode="assign" binding="strong"><string>DejaVu Sans Mono</string></edit></match></fontconfig>
`

/**
 * Leaves a home as a first use leaves it: the language is chosen, service and pages are installed, and one terminal
 * is open. `windowState` is the text of the file that says where the window stands.
 */
export async function prepareHome(home: string, windowState: string, program: string): Promise<string> {
  rmSync(home, { recursive: true, force: true })
  mkdirSync(join(home, '.config/fontconfig'), { recursive: true })
  writeFileSync(join(home, '.config/fontconfig/fonts.conf'), FONTS)
  mkdirSync(join(home, '.config/Quilfen Terminal'))
  writeFileSync(join(home, '.config/Quilfen Terminal/window-state.json'), windowState)
  const shellPath = join(home, 'shell')
  writeFileSync(shellPath, SHELL, { mode: 0o755 })

  const app = await startApp({ home, program })
  try {
    const window = await connectedWindow(app)
    await window.evaluate(`(async () => {
      const { version } = await quilfen.getServiceSettings()
      await quilfen.replaceServiceSettings({
        version, shellPath: ${JSON.stringify(shellPath)}, scrollbackLines: 10000, retainSessionsAfterLastDetach: true,
      }, (await quilfen.getSnapshot()).serviceId)
      const preferences = await quilfen.getAppPreferences()
      await quilfen.setAppPreferences({
        ...preferences, leftSidebarOpen: false, fileSidebarOpen: false,
        terminalFontSize: 13, terminalLineHeight: 1.3, colorTheme: 'dark',
      })
    })()`)
    await window.click('.start-state button', 'Temporary Terminal')
    await window.waitFor('.terminal-webgl-canvas')
  } finally {
    await app.stop()
  }
  return versions.products.desktop
}
