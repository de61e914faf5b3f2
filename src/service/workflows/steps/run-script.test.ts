import { spawnSync } from 'node:child_process'
import { existsSync, mkdtempSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { prepareScript } from '../../../domain/workflows/prepare-script'
import { startGuarded } from './guarded-process'
import { runScript } from './run-script'
import { StepLog } from './step-log'

const VALUE = `it's "a" \\$(touch ran) \`touch ran\` \${HOME} $((1+1)) a[$(touch ran)]\n * \${{ params.v }} é\n\n`

/** In the tables below, REF is a reference to the value, and in what is expected the value itself. */
const fillIn = (text: string, content: string) => text.replaceAll('REF', () => content)
const withReferences = (script: string) => fillIn(script, `\${{ params.v }}`)

type Case = [script: string, printed: string]

const show = (word: string) => `printf '%s\\0' ${word}`

const shells: Case[] = [
  [show('REF'), 'REF'],
  [show('"REF"'), 'REF'],
  [show("'REF'"), 'REF'],
  [show('xREFy'), 'xREFy'],
  [show(`"it's REF"`), `it's REF`],
  [show(`'say "'REF`), 'say "REF'],
  [show('"$(printf %s "REF"; echo .)"'), 'REF.'],
  [`x=REF z="REF"; ${show('"$x$z"')}`, 'REFREF'],
  [`export A=REF; ${show('"$A"')} # REF in a comment's text`, 'REF'],
  [`for x in REF; do ${show('"$x"')}; done`, 'REF'],
  [`case REF in a) echo no ;; *) ${show('REF')} ;; esac`, 'REF'],
  [`if [ REF = a ] || ! test -n "REF"; then echo no; else ${show('REF')}; fi`, 'REF'],
  [`f() { ${show('"$1"')}; }; f REF 2>&1`, 'REF'],
  [`${show('REF')} | cat - /dev/stdin > /dev/stdout`, 'REF'],
  [`(${show("'REF'")})`, 'REF'],
  [`sh -c 'printf "%s\\0" "$1"' sh REF`, 'REF'],
  [`awk -F: 'BEGIN { printf "%s%c", ARGV[1], 0 }' REF`, 'REF'],
  [`cat <<END; ${show('')}\nit's "REF" $(printf %s "REF"; echo .)\nEND`, `it's "REF" REF.\n`],
]

const arrays: Case[] = [
  [`a=(REF "b REF"); printf '%s\\0' "\${a[@]}"`, 'REF\0b REF'],
  [`if [[ REF == a || -z REF ]]; then echo no; else ${show('REF')}; fi`, 'REF'],
]

const python: Case[] = [
  [`import sys; show = lambda text: sys.stdout.write(text + "\\0") # it's REF`, ''],
  ['show(REF)', 'REF'],
  [`show("REF" + 'REF')`, 'REFREF'],
  ['show("""REF""".upper().lower()[:2])', 'it'],
]

const node: Case[] = [
  ['const show = text => process.stdout.write(text + "\\0") // it\'s REF', ''],
  ['show(REF)', 'REF'],
  ["show(`REF` + 'REF'.replace(/[/\"]/, '\"'))", 'REFREF'],
  ['show({ a: "REF" }.a)', 'REF'],
]

const everywhere: [interpreter: string, cases: Case[]][] = [
  ['sh', shells],
  ['bash', [...shells, ...arrays]],
  ['zsh', [...shells, ...arrays]],
  ['python3', python],
  ['node', node],
]

test.for(everywhere)(
  '%s gets a value unchanged, wherever it may stand',
  async ([interpreter, cases], { skip }) => {
    if (spawnSync(interpreter, ['--version']).error) skip(`${interpreter} is not installed here.`)
    const folder = mkdtempSync('/tmp/q-')
    onTestFinished(() => rmSync(folder, { recursive: true }))
    const run = withReferences(cases.map(([script]) => script).join('\n'))
    const output: Buffer[] = []
    const result = await runScript({ kind: 'shell', run, interpreter }, '/bin/sh', {
      scratch: folder,
      folder,
      values: { inputs: {}, valueOf: () => VALUE },
      log: new StepLog(join(folder, 'log')),
      timeoutMs: 0,
      async run(words, variables, input) {
        const environment = { PATH: process.env.PATH!, HOME: folder, LANG: 'C.UTF-8', ...variables }
        const hear = (piece: Buffer) => output.push(piece)
        const running = await startGuarded(words, folder, folder, environment, 'key', input, hear)
        return running.ended.finally(running.end)
      },
    })
    const printed = String(Buffer.concat(output))
    expect(result.failure, printed).toBeUndefined()
    expect(prepareScript(run, interpreter).misplaced).toEqual([])
    const expected = cases.filter(([, text]) => text).map(([, text]) => `${fillIn(text, VALUE)}\0`)
    expect(printed.split('\0')).toEqual(expected.join('').split('\0'))
    expect(existsSync(join(folder, 'ran'))).toBe(false)
  },
)

const refused: [interpreter: string, scripts: string[]][] = [
  [
    'bash',
    [
      'REF',
      'exec REF',
      'a=1 "REF" x',
      'f() { REF; }',
      'echo $((REF + 1))',
      '((REF))',
      'echo $[REF]',
      'echo `echo REF`',
      `echo \${x:-REF}`,
      "echo $'REF'",
      'echo \\REF',
      "cat <<'END'\nREF\nEND",
      `cat <<END\n\${x:-REF}\nEND`,
      'let REF',
      'if true; then let x=REF; fi',
      'declare -i x; x=REF',
      'declare "REF=1"',
      'a[REF]=1',
      'unset REF',
      'read REF',
      'exit REF',
      '[ REF -eq 1 ]',
      '[[ 1 -lt "REF" ]]',
      '[[ a == a && REF -eq 1 ]]',
      'test -v REF',
      'printf REF',
      'printf -v REF x',
      'printf %d REF',
      'RANDOM=REF',
      'eval "echo REF"',
      'trap "echo REF" EXIT',
      `sh -c "echo 'REF'"`,
      `find . -exec /bin/bash -o pipefail -ec 'echo REF' ';'`,
      `python3 -c "print(len('REF'))"`,
      `python3 -c"print(len('REF'))"`,
      'sudo node --eval "f(`REF`)"',
      `awk -F: '/REF/ { print }' file`,
      `sed -i.old 's/a/REF/' file`,
      `"$SHELL" -c 'echo REF'`,
      `bash +x -cx -- 'echo REF'`,
      `flock file -c 'echo REF'`,
      'python3 REF',
      'bash <<< "echo REF"',
      'python3 - <<END\nprint("REF")\nEND',
      `${'$('.repeat(100_000)} REF`,
    ],
  ],
  ['fish', ['echo REF']],
  ['ruby', ['puts "REF"']],
  ['python3', ['x = "a REF"', 'x = f"REF"', 'x = "a" "REF"', 'xREF', 'x = """a\nREF"""']],
  ['node', ['x = `a REF`', 'x = "REF "', 'x = { "REF": 1 }', 'x = /REF/', 'x = `$' + '{`a`} REF`', 'f`REF`']],
]

test.each(refused)('%s gets no value where it could run or change', (interpreter, scripts) => {
  const accepted = scripts.filter(
    script => prepareScript(withReferences(script), interpreter).misplaced.length === 0,
  )
  expect(accepted).toEqual([])
})
