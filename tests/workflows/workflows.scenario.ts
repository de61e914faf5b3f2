/*
 * Takes workflows through their life in the page, from writing and editing to running, approving
 * and deleting, and compares the page with the YAML files in the definitions folder. The tests
 * share one app and run in order. `list-my-open-pull` and `nightly` are made early and used again
 * later, and a half-written description is carried from test to test until it reads `Half a
 * thought`. Files are also written, changed and removed behind the page's back, and the service
 * and the page are killed, to see that drafts survive.
 */
import { readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { processesWith } from '../driver/processes'
import { launchApp } from '../launch-app'
import { dataFolderIn } from '../remote/with-servers'

let app: DrivenApp
let window: DrivenWindow
let folder: string

const definition = (name: string) => join(folder, `${name}.yaml`)
const read = (name: string) => readFileSync(definition(name), 'utf8')
/**
 * Looks only inside the content area and passes over disabled buttons, so a button that is not
 * ready yet does not match.
 */
const press = (text: string) => window.click('.workflows-content button:not(:disabled)', text)

async function choose(label: string, option: string): Promise<void> {
  await window.click(`[role="combobox"][aria-label="${label}"]`)
  await window.click('[role="option"]', option)
}

/**
 * Selecting the old text makes typing replace it. This works for inputs and text areas, which have
 * `select()`, but not for the code editor.
 */
async function fill(selector: string, text: string): Promise<void> {
  await window.click(selector)
  await window.evaluate('document.activeElement.select()')
  await window.type(text)
}

beforeAll(async () => {
  app = await launchApp()
  window = await connectedWindow(app)
  folder = await window.evaluate(`quilfen.workflow('list').then(list => list.definitionsDirectory)`)
})

test('one sentence makes a scheduled workflow', async () => {
  await window.click('.rail-nav-item', 'Workflows')
  // Typing before the field has the focus would go elsewhere.
  await window.waitFor('.new-workflow textarea:focus')
  await window.type('List my open pull requests')
  await choose('When', 'Custom (cron)')
  // At 9:00 from Monday to Thursday.
  await fill('.workflow-cron', '0 9 * * 1-4')
  await press('Create workflow')
  await window.waitFor('.workflow-facts', 'Cron 0 9 * * 1-4')
  await window.waitFor('.workflow-schedule-switch', 'Scheduled')
  // The file name comes from the sentence: its first four words in lower case, joined by hyphens.
  expect(read('list-my-open-pull')).toContain('schedule: "0 9 * * 1-4"\n')
})

test('neither the text of the user nor that of somebody else is lost', async () => {
  await fill('.workflow-inspector input[type="text"]', 'Mine')
  // Somebody else's edit, written while `Mine` is still unsaved in the page. Saving must then be
  // refused and leave the file exactly as they wrote it.
  const theirs = read('list-my-open-pull').replace('List my', 'Count my')
  writeFileSync(definition('list-my-open-pull'), theirs)
  await window.waitFor('.workflow-diff', 'Count my')
  await press('Save')
  await window.waitFor('.workflows-notice', 'changed')
  expect(read('list-my-open-pull')).toBe(theirs)
  await window.press('Escape')
  await window.waitForGone('.workflows-window')

  await window.click('.rail-nav-item', 'Workflows')
  await window.click('.workflows-entry', 'list-my-open-pull')
  await window.waitFor('.workflow-page', 'Unsaved changes')
  const revision = await window.evaluate<string>(
    `quilfen.workflow('get', { name: 'list-my-open-pull' }).then(({ revision }) => revision)`,
  )
  await window.click('.workflows-navigation .row', 'New workflow')
  await window.waitFor('.new-workflow textarea:focus')
  await window.type('Half ')
  // The search by `HOME` keeps to the processes of this app, so that no other running service is
  // killed.
  const isService = ({ command }: { command: string }) => command.includes('quilfen-service.js')
  process.kill(processesWith(`HOME=${app.home}`).find(isService)!.pid, 'SIGKILL')
  await window.waitForGone('.new-workflow textarea')
  // The field has to vanish first and then return with the focus. The next letters are typed
  // without a click and continue `Half `.
  await window.waitFor('.new-workflow textarea:focus')
  await window.type('a th')
  const journal = join(dataFolderIn(app.home), 'document-recovery.json')
  // The page may crash only after the journal holds both drafts. The lookahead finds the new text
  // wherever it stands, the rest finds the revision, and the `s` flag lets the dots cross line
  // breaks.
  await expect
    .poll(() => readFileSync(journal, 'utf8'))
    .toMatch(new RegExp(`^(?=.*Half a th).*${revision}`, 's'))
  await window.crash()
  await window.click('.rail-nav-item', 'Workflows')
  await window.click('.workflows-navigation .row', 'New workflow')
  await window.waitUntil(`document.querySelector('.new-workflow textarea').value === 'Half a th'`)
  await window.click('.workflows-entry', 'list-my-open-pull')
  await window.waitFor('.workflow-page', 'Unsaved changes')
  await press('Save')
  await window.waitForGone('.workflow-page', 'Unsaved changes')
  expect(read('list-my-open-pull')).toContain('description: Mine\n')

  await fill('.workflow-inspector input[type="text"]', 'Mine, too')
  rmSync(definition('list-my-open-pull'))
  await window.waitFor('.workflows-notice', 'no workflow')
  await window.click('.workflows-window > header button')
  await window.click('.rail-nav-item', 'Workflows')
  // With its file gone, the entry is found by its unsaved mark. Saving writes the file anew from
  // the draft.
  await window.click('.workflows-entry', 'Unsaved changes')
  await press('Save')
  await window.waitFor('.workflow-facts')
  expect(read('list-my-open-pull')).toContain('description: Mine, too\n')
})

test('steps are shaped on the graph, run, and what failed runs again', async () => {
  await window.click('.workflows-navigation .row', 'New workflow')
  await window.click('.new-workflow .word-choice label', 'YAML')
  await fill('.new-workflow input[type="text"]', 'nightly')
  await window.click('.new-workflow .cm-content')
  // Leaves the code editor by keyboard and has to land on the button that the next Enter presses.
  await window.press('Control+Tab')
  await window.waitFor('.new-workflow button:focus-visible', 'Create workflow')
  await window.press('Enter')
  await window.waitFor('.workflow-page', 'nightly')
  await window.waitFor('.workflows-content:focus')

  const step = '.workflow-graph-node'
  const nameField = '.workflow-inspector .field input[type="text"]'
  await window.click(step, 'summarize')
  await window.click('.workflow-inspector .danger-button')
  await window.click(step, 'collect')
  await press('Shell')
  // The finished command prints the output of `collect` and then tests for a file. The exit status
  // is that of the last part, so the step fails until `ready` exists in the home, though it has
  // already printed its text.
  await fill('.workflow-command', 'echo ')
  await window.click('.workflow-output-tokens button', 'collect')
  await window.type('; test -e ~/ready')
  // A name that is taken: the step must keep its old name and stay selected.
  await fill(nameField, 'collect')
  await window.press('Enter')
  await window.waitFor('.workflow-inspector .workflows-notice', 'A node named collect already exists.')
  await window.waitFor(`${step}.is-selected`, 'shell')
  await fill(nameField, 'check')
  await window.press('Enter')
  await window.waitFor(`${step}.is-selected`, 'check')
  await press('Save')
  await window.waitForGone('.workflow-page', 'Unsaved changes')

  await press('Run now')
  await window.waitFor('.workflow-run-status', 'Failed')
  await window.waitFor(`${step} .only-spoken`, 'Failed')
  await window.click(step, 'check')
  await window.waitFor('.workflow-log', 'hello')
  expect(await window.unnamedControls()).toEqual([])
  // From now on the test in the command succeeds. Only `check` has to run again, and `collect`
  // shows that its result was taken over.
  writeFileSync(join(app.home, 'ready'), '')
  await press('Retry failed')
  await window.waitFor('.workflow-run-status', 'Succeeded')
  await window.click(step, 'collect')
  await window.waitFor('.workflow-node-detail', 'reused from')
  await window.click('.workflows-navigation .row', 'New workflow')
  // Making `nightly` from YAML in the same form has not touched the unfinished description.
  await window.waitUntil(`document.querySelector('.new-workflow textarea').value === 'Half a th'`)
})

test('a notification leads to its run, and a lost service comes back to it', async () => {
  await window.click('.workflows-window > header button')
  await window.click('.notification-history-button')
  await window.click('.notification-entry-row', 'nightly failed')
  await window.click('.notification-entry button', 'Open run')
  // The notification leads to the run that failed, even though the retry has succeeded since.
  await window.waitFor('.workflow-run-status', 'Failed')

  const service = processesWith(`HOME=${app.home}`).find(({ command }) =>
    command.includes('quilfen-service.js'),
  )
  process.kill(service!.pid, 'SIGKILL')
  await window.waitFor('.workflows-notice', 'to manage its workflows')
  // Without this wait, the status below could be read from the view that was there before the
  // service died.
  await window.waitForGone('.workflow-run')
  await window.waitFor('.workflow-run-status', 'Failed')
})

test('what a step has printed opens at once, however much it is', async () => {
  // `yes` prints `y` and a line break, 2 bytes, so 100000 bytes are 50000 lines.
  writeFileSync(definition('chatty'), 'version: 1\nnodes:\n  print:\n    shell: yes | head -c 100000\n')
  await window.click('.workflows-entry', 'chatty')
  await press('Run now')
  await window.waitFor('.workflow-run-status', 'Succeeded')
  await window.click('.workflow-node-detail [role="tab"]', 'Output')
  await window.waitFor('.workflow-node-value > pre', 'y')
})

test('a change can be approved once all of it was on the screen', async () => {
  // Thirty comment lines and the node make a change too tall to be seen whole at first.
  const notes = Array.from({ length: 30 }, (_, line) => `# ${line}\n`)
  writeFileSync(definition('chatty'), `${notes.join('')}nodes: { last: { shell: ls } }\n`)
  await window.click('.workflows-entry', 'chatty')
  await window.waitFor('.workflow-diff', 'last')
  // Compares the lower edge of the last but one row, if it is an added one, with that of the
  // visible box. One pixel is allowed for fractions.
  const isEndShown = () =>
    window.evaluate(`{
      const [difference, last] = ['', ' > .is-added:nth-last-child(2)'].map(part =>
        document.querySelector('.workflow-diff' + part).getBoundingClientRect())
      last.bottom < difference.bottom + 1
    }`)
  expect(await isEndShown()).toBe(false)
  const isApproved = () => window.evaluate(`document.querySelector('.workflow-approval') === null`)
  // Presses once before each check, 600 ms apart, until the check holds. The `?.` matters because
  // the button is gone after the approval. The first round stops with the end in view and nothing
  // approved yet; approving takes a further press.
  const pressUntil = (isDone: () => Promise<unknown>) => {
    const pressOnce = () => window.evaluate(`document.querySelector('.workflow-approval button')?.click()`)
    return expect.poll(() => pressOnce().then(isDone), { interval: 600 }).toBe(true)
  }
  await pressUntil(isEndShown)
  expect(await isApproved()).toBe(false)
  await pressUntil(isApproved)
})

test('models that are found late stay those of their agent', async () => {
  await window.click('.workflows-navigation .row', 'New workflow')
  // Holds back each answer about models until the test calls `find` with the agent's name; other
  // requests pass through. The braces keep `workflow` local, so a later script can declare it
  // again. The replacement stays in the page for the tests that follow.
  await window.evaluate(`{
    const { workflow } = quilfen
    globalThis.find = {}
    quilfen.workflow = (action, words) =>
      action === 'context_agent_models'
        ? new Promise(resolve => {
            find[words.provider] = () => resolve({ models: [], source: words.provider })
          })
        : workflow(action, words)
  }`)
  const models = '.workflow-model-picker'
  await window.click(`${models} .icon-button`)
  await window.click('.new-workflow label', 'Codex')
  await window.evaluate('find.codex()')
  await window.waitFor(models, '0 models from codex')
  // Claude was asked first but answers last. Its late answer must not replace the one for Codex,
  // which is chosen by now.
  await window.evaluate('find.claude()')
  await window.waitFor(`${models} .icon-button:enabled`)
  expect(await window.evaluate(`document.querySelector('${models} small').textContent`)).toBe(
    '0 models from codex',
  )
})

test('what was asked for comes late, and takes nobody away from what they have opened or typed since', async () => {
  // Wraps the function once more: starting a run or saving reaches the service only when
  // `answerLate` is called, and it keeps just the latest such request. This stays in force, so a
  // later test that runs or saves has to call it, too.
  await window.evaluate(`{
    const { workflow } = quilfen
    quilfen.workflow = (action, words) =>
      action === 'run_start' || action === 'save'
        ? new Promise(resolve => {
            globalThis.answerLate = () => workflow(action, words).then(resolve)
          })
        : workflow(action, words)
  }`)
  await window.click('.workflows-entry', 'nightly')
  await press('Run now')
  await window.click('.workflows-entry', 'list-my-open-pull')
  await window.waitFor('.workflow-page', 'Mine')
  // Nothing is expected to change, so there is nothing to wait for. Two frames give the page time
  // to draw a wrong move, if it made one.
  await window.evaluate(`answerLate().then(() =>
    new Promise(drawn => requestAnimationFrame(() => requestAnimationFrame(drawn))))`)
  expect(await window.evaluate(`document.querySelector('.workflow-page') !== null`)).toBe(true)

  await window.click('.workflows-navigation .row', 'New workflow')
  await press('Create workflow')
  await window.click('.new-workflow textarea')
  await window.press('Control+End')
  // Typed after the request to create but before its answer. The page moves on to the new
  // workflow, yet the form has to keep the longer text.
  await window.type('ought')
  await window.evaluate('answerLate()')
  await window.waitFor('.workflow-facts')
  await window.click('.workflows-navigation .row', 'New workflow')
  await window.waitUntil(`document.querySelector('.new-workflow textarea').value === 'Half a thought'`)
})

test('Escape closes the confirmation alone', async () => {
  await window.click('.workflows-entry', 'nightly')
  await window.click('.workflow-page [aria-label="Delete workflow"]')
  await window.waitFor('.dialog')
  await window.press('Escape')
  await window.waitForGone('.dialog')
  // Works without opening anything again, which shows that Escape left the page behind the dialog
  // open.
  await window.click('.workflow-page [aria-label="Delete workflow"]')
  await window.click('.dialog .danger-button')
  await window.waitForGone('.workflows-entry', 'nightly')
  // The runs stay listed after their workflow is deleted.
  await window.waitFor('.workflow-run-table .row', 'nightly')
})

test('faults of a definition and the name of its machine follow the language', async () => {
  writeFileSync(definition('faulty'), 'nodes: { a: { agent: { prompt: "" } } }\n')
  await window.click('.workflows-entry', 'faulty')
  await press('YAML')
  await window.waitFor('.workflows-issues', 'nodes.a.agent.prompt The agent has no instructions yet.')
  // The message already on the screen has to change its language without being opened again. The
  // app stays German afterwards, so tests that look for English texts belong before this one.
  await window.evaluate(`quilfen.getAppPreferences().then(preferences =>
    quilfen.setAppPreferences({ ...preferences, language: 'de' }))`)
  await window.waitFor('.workflows-issues', 'nodes.a.agent.prompt Der Agent hat noch keine Anweisungen.')
  await window.waitFor('.workflows-window > header', 'Dieser Mac')
})
