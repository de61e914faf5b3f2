/** Runs before every other script of a window's page. */
import { letEditorsEdit } from './ask-editor'
import { askCore, connectToCore, onPush, tellCore } from './core-connection'
import type { HudModel } from './dialog-model'
import { filesAt, heldFiles, pathOf } from './file-paths'
import { drawHud } from './front/hud'
import { watchKeyboard } from './front/keyboard'
import { answerPathChoices } from './front/path-chooser'
import { answerPopUps } from './front/pop-up'
import { answerQuestions } from './front/question'
import { drawTopStrip } from './front/top-strip'
import { followRecording } from './own-recording'
import { followPresets, presets } from './presets'
import { reportMoves } from './report-moves'
import { followScale } from './scale'
import { serveCore } from './services'
import { receiveSetup, setup } from './setup'
import { serveSiteLayer } from './sites/site-layer'
import { followKeyboard, usersSite } from './sites/users-keyboard'
import { keepPage } from './staying'
import { trustOwnFiles } from './trusted-types'
import { keepUndoInPlace } from './undo'

trustOwnFiles()
followKeyboard()
followRecording()
// Has to come before anything that asks or tells the core, which would otherwise find no
// connection. Messages may be sent right away, as they wait for the socket to open.
connectToCore(setup.address)
receiveSetup()
followPresets()
// The page's own modules reach the shell through this global, and one of them reads `presets`
// while it loads, so it has to be set before they run.
globalThis.pageShell = {
  presets,
  ask: askCore,
  tell: tellCore,
  on: onPush,
  pathOf,
  filesAt,
  usersSite,
  heldFiles,
}

// Socket events arrive as later tasks, so handlers registered in the rest of this run are in place
// before the core's first message.
watchKeyboard()
keepUndoInPlace()
letEditorsEdit()
keepPage()
followScale()
serveCore()
reportMoves()

drawTopStrip()
answerPopUps()
answerQuestions()
answerPathChoices()
serveSiteLayer()
// The cast checks nothing: the core has to push a model or null here.
onPush('shell:hud', model => drawHud(model as HudModel | null))
