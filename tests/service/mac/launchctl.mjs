#!/usr/bin/env node
// Keeps agents as launchd does, in a folder of the home folder, and refuses in its words. What `desktop` and `refusing`
// in that folder say holds from the next call on.
import { spawn } from 'node:child_process'
import { existsSync, mkdirSync, openSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { basename, join } from 'node:path'

/**
 * Every call is a process of its own, so whatever must last between calls lies here as files: the
 * text of each agent, its process number and the refusals still due.
 */
const folder = join(process.env.HOME, '.launchd')
const REFUSALS_AFTER_ENDING = 3

const isAtDesktop = existsSync(join(folder, 'desktop'))
const [verb, target = '', plist] = process.argv.slice(2)
/**
 * The target gui/0/quilfen.service names the label itself. For bootstrap the target is only gui/0,
 * and the label comes from the file name, quilfen.service.plist without its ending.
 */
const [kind, user, label = basename(plist ?? '', '.plist')] = target.split('/')
const agent = join(folder, `${kind}-${label}`)
const ending = join(folder, `ending-${label}`)
mkdirSync(folder, { recursive: true })

// Stands before the verbs because fail ends the process, so nothing is changed in a domain that
// does not exist.
if (kind === 'gui' && !isAtDesktop) {
  fail(verb === 'print' ? 113 : 125, `Could not find domain for user gui: ${user}`)
}
if (verb === 'managername') console.log(isAtDesktop ? 'Aqua' : 'Background')
if (verb === 'bootstrap') bootstrap()
if (verb === 'kickstart') start(agentText())
if (verb === 'bootout') bootout()

function bootstrap() {
  const text = readFileSync(plist, 'utf8')
  const session = kind === 'gui' ? 'Aqua' : 'Background'
  const refusals = existsSync(ending) ? Number(readFileSync(ending, 'utf8')) : 0
  // Counted down before refusing: after bootout the file says 3, so three calls are refused,
  // leaving 2, 1 and 0, and the fourth can succeed.
  if (refusals > 0) writeFileSync(ending, String(refusals - 1))
  // The text must name the session of the domain: Aqua for gui, Background for user.
  const isMeant = text.includes(`<string>${session}</string>`)
  // What was ended takes as long as it likes.
  if (refusals > 0 || isRunning() || !isMeant || existsSync(agent) || existsSync(join(folder, 'refusing'))) {
    fail(5, 'Bootstrap failed: 5: Input/output error')
  }
  writeFileSync(agent, text)
  if (text.includes('RunAtLoad')) start(text)
}

function agentText() {
  if (!existsSync(agent)) fail(113, `Could not find service "${label}" in domain for ${kind}: ${user}`)
  return readFileSync(agent, 'utf8')
}

function start(text) {
  if (isRunning()) return
  // The dot matches no line break, so the arguments have to stand on one line, directly after
  // their key.
  const [, words] = /<key>ProgramArguments<\/key><array>(.*?)<\/array>/.exec(text)
  const [program, ...rest] = [...words.matchAll(/<string>(.*?)<\/string>/g)].map(([, word]) => word)
  const [, log = '/dev/null'] = /<key>StandardErrorPath<\/key><string>(.*?)<\/string>/.exec(text) ?? []
  const stdio = ['ignore', 'ignore', openSync(log, 'a')]
  const child = spawn(program, rest, { cwd: '/', detached: true, stdio })
  // Lets this call end while the agent runs on. Later calls find it by the file with its number.
  child.unref()
  writeFileSync(`${agent}.pid`, String(child.pid))
}

function bootout() {
  agentText()
  if (isRunning()) process.kill(runningId())
  rmSync(agent)
  writeFileSync(ending, String(REFUSALS_AFTER_ENDING))
}

function runningId() {
  return Number(readFileSync(`${agent}.pid`, 'utf8'))
}

function isRunning() {
  try {
    // One that nobody has waited for yet has ended all the same.
    return !readFileSync(`/proc/${runningId()}/stat`, 'utf8').includes(') Z ')
  } catch {
    return false
  }
}

function fail(code, words) {
  console.error(words)
  process.exit(code)
}
