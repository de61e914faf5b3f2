/*
 * Runs the script of a shell step and turns its ending into an `AttemptResult`. The values that
 * the script refers to are checked by kind, written to numbered files and, for shells, loaded into
 * variables before the first command. The program then runs through `attempt.run`, which supplies
 * the time limit and cancellation. A status other than 0 is a failure; otherwise the output is the
 * JSON the script wrote to its output file or, without one, the text it printed.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { errorMessage } from '../../../domain/error-message'
import type { NodeTask } from '../../../domain/workflows/definition'
import { prepareScript, scriptLanguage } from '../../../domain/workflows/prepare-script'
import { type ValueKind, valueAsText } from '../../../domain/workflows/references'
import { shellVariable } from '../../../domain/workflows/scan-shell'
import { readBytes, withRegularFile } from '../../files/regular-file'
import { undefinedWhenMissing } from '../../files/when-missing'
import { invalidArgument } from '../../requests/failure'
import { type AttemptResult, MOST_OUTPUT_BYTES, type StepAttempt } from './step-attempt'

/**
 * The status with which shells report a command they cannot find.
 */
const NOT_FOUND = 127

/** Or nothing, which counts as 0. */
const NUMBER = /^\s*(?:[-+]?\d+(?:\.\d+)?)?\s*$/
const WORD = /^[\p{L}\p{N} _.-]*$/u
/** No options, and no signs that mean something to a shell. */
const PLAIN = /^(?!-|.* -)[\p{L}\p{N} _.,:/@%+=~-]*$/u

type ScriptTask = Extract<NodeTask, { kind: 'shell' }>

/** What a script has printed is its output, unless it writes one. */
export async function runScript(
  { run, interpreter }: ScriptTask,
  shell: string,
  attempt: StepAttempt,
): Promise<AttemptResult> {
  const { scratch, values, log } = attempt
  const program = interpreter ?? shell
  const language = scriptLanguage(program)
  const inputPath = join(scratch, 'input.json')
  const outputPath = join(scratch, 'output.json')
  const valuesFolder = join(scratch, 'values')
  // Made even for a script without values, because `QUILLFEN_VALUES` names it in any case. Without
  // `recursive` this fails if the folder exists, so each try needs a fresh scratch folder.
  await mkdir(valuesFolder)
  await writeFile(inputPath, JSON.stringify(values.inputs))

  const prepared = prepareScript(run, program)
  const texts = prepared.values.map(({ reference, kind }) => {
    const text = valueAsText(values.valueOf(reference))
    // A fault throws before the program starts. `tryOnce` turns the error into a failed try.
    const fault = faultIn(text, kind)
    if (fault) throw invalidArgument(`The value of "${reference.name}" ${fault}`)
    // A replacement gets a backslash before each line feed and ASCII punctuation sign, so "a/b&c"
    // becomes "a\/b\&c".
    return kind === 'replacement' ? text.replace(/[\n!-/:-@[-`{-~]/g, '\\$&') : text
  })
  // The file's name is the index in `prepared.values`. `withVariables` counts the same way, so the
  // order must not change in between.
  for (const [index, text] of texts.entries()) await writeFile(join(valuesFolder, String(index)), text)
  // From their standard input, these find modules in the folder where they work.
  const isRead = language === 'python' || language === 'node'
  const reading = language === 'fish' ? readInFish : readInShell
  const script = isRead ? prepared.text : await withVariables(prepared.text, texts, valuesFolder, reading)
  const scriptPath = join(scratch, 'script')
  if (!isRead) await writeFile(scriptPath, script)

  const printed: Buffer[] = []
  let printedBytes = 0
  const exitCode = await attempt.run(
    [program, isRead ? '-' : scriptPath],
    { QUILLFEN_INPUT: inputPath, QUILLFEN_OUTPUT: outputPath, QUILLFEN_VALUES: valuesFolder },
    isRead ? script : '',
    (output, stream) => {
      log.add(output)
      // Complaints reach the log but not the output. The size is checked before a piece is added,
      // so the sum can pass the limit by one piece, and that is how the end of this function knows
      // that something was cut.
      if (stream === 'complaint' || printedBytes > MOST_OUTPUT_BYTES) return
      printed.push(output)
      printedBytes += output.length
    },
  )
  if (exitCode === NOT_FOUND)
    return {
      exitCode,
      failure: 'A program was not found. Aliases of your terminals mean nothing in a script.',
    }
  if (exitCode !== 0) return { exitCode, failure: `The command ended with status ${exitCode}.` }
  // One byte more than allowed is read, so that `readOutput` can tell a file of exactly 1 MiB from
  // a larger one.
  const written = await withRegularFile(outputPath, ({ handle }) =>
    readBytes(handle, 0, MOST_OUTPUT_BYTES + 1),
  ).catch(undefinedWhenMissing)
  // A file that is missing or holds nothing but white space falls through to the printed text.
  // Unreadable JSON makes the step fail although its status is 0.
  if (written && String(written).trim() !== '') return { exitCode, ...readOutput(written) }
  const text = Buffer.concat(printed).toString('utf8', 0, MOST_OUTPUT_BYTES).trimEnd()
  if (printedBytes > MOST_OUTPUT_BYTES) log.say('Only the first MiB of this goes to the next steps.')
  return { exitCode, output: { text } }
}

function faultIn(text: string, kind: ValueKind): string | undefined {
  // An empty text, " 12 " and "-3.5" pass; "1e3" and ".5" do not.
  if (kind === 'number' && !NUMBER.test(text)) return 'is no number, and the script calculates with it.'
  if (kind === 'operand' && text.startsWith('-'))
    return 'begins with "-", and would be an option here. Write "--" before it.'
  if (kind === 'word' && !WORD.test(text))
    return 'has signs that sed would read as its own. Write the reference there in place of the variable.'
  // A hyphen is refused at the start and after a space, where it would begin an option: "a-b"
  // passes, "a -b" does not.
  if (kind === 'plain' && !PLAIN.test(text))
    return 'has signs or lines that the next shell would read as its own. Give it to the program through the standard input.'
  return undefined
}

function readOutput(written: Buffer): Pick<AttemptResult, 'output' | 'failure'> {
  if (written.length > MOST_OUTPUT_BYTES)
    return { failure: 'What the command wrote to $QUILLFEN_OUTPUT is larger than 1 MiB.' }
  try {
    return { output: JSON.parse(String(written)) }
  } catch (error) {
    return { failure: `What the command wrote to $QUILLFEN_OUTPUT is no JSON: ${errorMessage(error)}.` }
  }
}

/** On the script's first line, so that the shell's messages count its lines as the author does. */
async function withVariables(
  script: string,
  texts: string[],
  folder: string,
  reading: (variable: string, path: string) => string,
): Promise<string> {
  // Without values there is nothing to load, and no file of variables is written.
  if (texts.length === 0) return script
  if (texts.some(text => text.includes('\0')))
    throw invalidArgument('A value holds a NUL, which a shell cannot take. Read it from $QUILLFEN_INPUT.')
  const reads = texts.map((_, index) => reading(shellVariable(index), `"$QUILLFEN_VALUES/${index}"`))
  await writeFile(join(folder, 'variables'), reads.join(''))
  return `. "$QUILLFEN_VALUES/variables"; ${script}`
}

/** Without the dot, a shell would drop the line feeds at the end. */
function readInShell(variable: string, path: string): string {
  // For "a" and a line feed, the substitution sees "a", the line feed, "." and a last line feed.
  // It drops just that last one, and `%.` then removes the dot. `command` passes over a function
  // named cat.
  return `${variable}=$(command cat ${path}; echo .)\n${variable}=\${${variable}%.}\n`
}

function readInFish(variable: string, path: string): string {
  // With `-z`, fish reads up to a NUL instead of a line's end, so line feeds stay. `withVariables`
  // has refused texts with a NUL, so this takes the whole file.
  return `read -gz ${variable} < ${path}\n`
}
