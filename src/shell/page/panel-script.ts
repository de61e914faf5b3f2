/** Runs before every other script of a panel's page. It leaves that page the way to the core, and nothing else. */
import { askCore, connectToCore, onPush, tellCore } from './core-connection'
import { namePanel } from './panel-title'
import { followPresets, presets } from './presets'
import { reportPanelMoves } from './report-moves'
import { receiveSetup, setup } from './setup'
import { keepPanelPage } from './staying'
import { trustOwnFiles } from './trusted-types'

trustOwnFiles()
connectToCore(setup.address)
receiveSetup()
followPresets()
Object.assign(globalThis, { pageShell: { presets, ask: askCore, tell: tellCore, on: onPush } })

keepPanelPage()
namePanel()
reportPanelMoves()
