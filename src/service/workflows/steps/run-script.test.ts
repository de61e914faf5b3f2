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
  [`export X=REF; sh -c 'printf "%s\\0" "$X"'`, 'REF'],
  [`python3 - REF << 'END'\nimport sys; sys.stdout.write(sys.argv[1] + "\\0")\nEND`, 'REF'],
  [show('"`printf %s "REF"; echo .`"'), 'REF.'],
  [`printf a | sed "s/a/REF/"; ${show('')}`, 'REF'],
  [`awk -F: 'BEGIN { printf "%s%c", ARGV[1], 0 }' REF`, 'REF'],
  [`cat <<END; ${show('')}\nit's "REF" $(printf %s "REF"; echo .)\nEND`, `it's "REF" REF.\n`],
]

const arrays: Case[] = [
  [`a=(REF "b REF"); printf '%s\\0' "\${a[@]}"`, 'REF\0b REF'],
  [`typeset -A m; k=a; m[a]=REF; m[$k]+=REF; printf '%s\\0' "\${m[a]}"`, 'REFREF'],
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

const fish: Case[] = [
  [show('REF'), 'REF'],
  [show('"REF"'), 'REF'],
  [show("'REF'"), 'REF'],
  [show('xREFy'), 'xREFy'],
  [show(`"it's REF"`), `it's REF`],
  [show(`'it\\'s REF'`), `it's REF`],
  [show('(printf %s REF | string collect -N)x'), 'REFx'],
  [`set x REF; set -l z "REF"; ${show('"$x$z"')} # REF in a comment's text`, 'REFREF'],
  [`for x in REF; ${show('$x')}; end`, 'REF'],
  [`if test REF = a; or not test -n "REF"; echo no; else; ${show('REF')}; end`, 'REF'],
  [`function f; ${show('$argv')}; end; f REF 2>&1 | cat`, 'REF'],
]

const everywhere: [interpreter: string, cases: Case[]][] = [
  ['sh', shells],
  ['bash', [...shells, ...arrays]],
  ['zsh', [...shells, ...arrays]],
  ['fish', fish],
  ['python3', python],
  ['node', node],
]

async function runWith(value: string, interpreter: string, script: string) {
  const folder = mkdtempSync('/tmp/q-')
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const output: Buffer[] = []
  const result = await runScript({ kind: 'shell', run: withReferences(script), interpreter }, '/bin/sh', {
    scratch: folder,
    folder,
    values: { inputs: {}, valueOf: () => value },
    log: new StepLog(join(folder, 'log')),
    timeoutMs: 0,
    async run(words, variables, input) {
      const environment = { PATH: process.env.PATH!, HOME: folder, LANG: 'C.UTF-8', ...variables }
      const hear = (piece: Buffer) => output.push(piece)
      const running = await startGuarded(words, folder, folder, environment, 'key', input, hear)
      return running.ended.finally(running.end)
    },
  })
  expect(existsSync(join(folder, 'ran'))).toBe(false)
  return { ...result, printed: String(Buffer.concat(output)) }
}

test.for(everywhere)(
  '%s gets a value unchanged, wherever it may stand',
  async ([interpreter, cases], { skip }) => {
    if (spawnSync(interpreter, ['--version']).error) skip(`${interpreter} is not installed here.`)
    const run = cases.map(([script]) => script).join('\n')
    expect(prepareScript(withReferences(run), interpreter).misplaced).toEqual([])
    const { failure, printed } = await runWith(VALUE, interpreter, run)
    expect(failure, printed).toBeUndefined()
    const expected = cases.filter(([, text]) => text).map(([, text]) => `${fillIn(text, VALUE)}\0`)
    expect(printed.split('\0')).toEqual(expected.join('').split('\0'))
  },
)

const calculations: [interpreter: string, scripts: string[]][] = [
  [
    'sh',
    ['[ REF -gt 2 ] && echo 4', 'echo $((REF + 1))', 'printf "%d\\n" REF | tr 3 4', '(exit REF) || echo 4'],
  ],
  [
    'bash',
    [
      '((REF > 2)) && echo 4',
      'let x=REF+1; echo $x',
      '[[ a == a && REF -lt 4 ]] && echo 4',
      'n=REF; echo $((n + 1))',
      'n=REF; m=$n; for o in $m; do echo $((o + 1)); done',
      `a=(1 2 3 4); n=REF; echo "\${a[$n]}"`,
      'n=REF; a[$n]=4; echo 4',
      `s=1234; n=REF; echo "\${s:n}"`,
      'for n in REF; do if [[ $n -gt 2 ]]; then echo 4; fi; done',
      'f() { for n in "$@"; do ((n > 2)) && echo 4; done; }; f REF',
      `printf '2\n3\n4\n5\n' | sed -n REFp | tr 4 4`,
    ],
  ],
  ['zsh', ['n=REF; [ "$n" -gt 2 ] && echo 4', 'f() { exit "$1"; }; (f REF) || echo 4']],
  ['fish', ['test REF -gt 2; and echo 4']],
]

test.for(calculations)('%s calculates only with numbers', async ([interpreter, scripts], { skip }) => {
  if (spawnSync(interpreter, ['--version']).error) skip(`${interpreter} is not installed here.`)
  for (const script of scripts) {
    expect((await runWith('3', interpreter, script)).printed).toBe('4\n')
    await expect(runWith(VALUE, interpreter, script)).rejects.toThrow('is no number')
  }
})

test('a value chooses no option of a program that could run it', async () => {
  const option = '--upload-pack=touch ran; false'
  for (const script of ['git ls-remote REF .', 'git ls-remote -q REF .', 'x=REF; git ls-remote "$x" .'])
    await expect(runWith(option, 'sh', script)).rejects.toThrow('Write "--"')
  expect((await runWith(option, 'sh', 'git ls-remote -- REF .')).exitCode).not.toBe(0)
  expect((await runWith('- a', 'sh', 'git help -m REF; echo REF')).printed).toContain('- a\n')
})

test('another shell and sed get only plain values by way of others', async () => {
  const bump = 'v=REF; printf a | sed "s/a/$v/"'
  await expect(runWith('1/e', 'sh', bump)).rejects.toThrow('in place of the variable')
  expect((await runWith('1.2-b', 'sh', bump)).printed).toBe('1.2-b')
  for (const script of ['ssh host "echo REF"', 'x=REF; ssh host echo $x', 'watch ls "$(echo REF)"'])
    await expect(runWith(VALUE, 'sh', script)).rejects.toThrow('standard input')
  expect((await runWith('3 a/b', 'sh', 'ssh() { echo "$2"; }; ssh host "ls REF"')).printed).toBe('ls 3 a/b\n')
})

const refused: [interpreter: string, scripts: string[]][] = [
  [
    'bash',
    [
      'REF',
      'exec REF',
      'a=1 "REF" x',
      'f() { REF; }',
      `echo \${x:-REF}`,
      "echo $'REF'",
      'echo \\REF',
      "cat <<'END'\nREF\nEND",
      `cat <<END\n\${x:-REF}\nEND`,
      'declare -i x; x=REF',
      'declare "REF=1"',
      'a[REF]=1',
      'unset REF',
      'read REF',
      'test -v REF',
      'printf REF',
      'printf -v REF x',
      'RANDOM=REF',
      'eval "echo REF"',
      'eval "$(echo REF)"',
      'trap "echo REF" EXIT',
      `sh -c "echo 'REF'"`,
      `find . -exec /bin/bash -o pipefail -ec 'echo REF' ';'`,
      `python3 -c "print(len('REF'))"`,
      `python3 -c"print(len('REF'))"`,
      'sudo node --eval "f(`REF`)"',
      `awk -F: '/REF/ { print }' file`,
      `sed -i.old 's/REF/a/' file`,
      `sed -i '' 's/a/b/REF' file`,
      `sed "s/a/$(echo REF)/" file`,
      `"$SHELL" -c 'echo REF'`,
      `bash +x -cx -- 'echo REF'`,
      `flock file -c 'echo REF'`,
      'python3 REF',
      'bash <<< "echo REF"',
      'bash <(echo REF)',
      '. /dev/stdin <<< REF',
      'python3 - x <<END\nprint("REF")\nEND',
      'sqlite3 file "INSERT INTO a VALUES (REF)"',
      'echo $(($(echo REF)))',
      'echo a >& REF',
      `x=REF; eval "$x"`,
      `x=$(echo REF | head -1); sh -c "echo $x"`,
      `x="a REF"; y=$x; python3 -c "print('$y')"`,
      'x=REF; sh <<END\necho $x\nEND',
      `x=REF; echo "\${!x}"`,
      'x=REF; printf -v "$x" a',
      'GIT_SSH_COMMAND="ssh -i REF" git fetch',
      'git rebase --exec "echo REF"',
      'npx -c "echo REF"',
      'f () { eval "$1"; }; f REF',
      '[[ a == a ]]\neval REF',
      '[[ a == a ]]|eval REF',
      '$([[ a == a ]])\neval REF',
      'printf -v x %s REF; eval "$x"',
      'ssh host <<END\necho REF\nEND',
      `ssh -p 22 host 'bash -s' <<END\necho REF\nEND`,
      'ssh -o "ProxyCommand=nc REF 22" host',
      'find . -exec REF {} +',
      `${'$('.repeat(100_000)} REF`,
      `sh -c ${'REF '.repeat(10_000)}`,
    ],
  ],
  [
    'fish',
    [
      'REF',
      'eval REF',
      'eval (echo REF)',
      'set x REF; set y "a $x"; eval $y',
      'function f; eval $argv; end; f REF',
      'set REF x',
      `sh -c 'echo REF'`,
      `${'('.repeat(100_000)} REF`,
    ],
  ],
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
