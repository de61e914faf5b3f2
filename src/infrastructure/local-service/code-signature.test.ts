/*
 * Checks `verifySameTeam` without real signatures. Each "program" is a text file holding the
 * details that its signature would show, and a fake codesign prints that file. The application and
 * the service are sound, so each refusal comes from the keeper that a row describes.
 */
import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { verifySameTeam } from './code-signature'

const folder = mkdtempSync(join(tmpdir(), 'code-signature-'))
afterAll(() => rmSync(folder, { recursive: true }))

/** Prints what is written in the program's own file, as codesign prints a signature. */
const codesign = join(folder, 'codesign')
// The empty loop leaves the last argument in `path`. For `--verify`, a line with "broken" is
// printed and `!` turns the match into a failure; other files pass. Everything goes to standard
// error.
writeFileSync(
  codesign,
  `#!/bin/sh
for path; do :; done
if [ "$1" = --verify ]; then ! grep -i broken "$path" >&2; else cat "$path" >&2; fi`,
)
chmodSync(codesign, 0o755)

function signed(name: string, ...details: string[]): string {
  const path = join(folder, name)
  writeFileSync(path, `Executable=${path}\nIdentifier=org.example.${name}\n${details.join('\n')}\n`)
  return path
}

const authority = 'Authority=Developer ID Application: Example (TEAM1)'
const application = signed('application', authority, 'TeamIdentifier=TEAM1')
const service = signed('service', authority, 'TeamIdentifier=TEAM1')

const otherTeam = 'Bundled service artifact signature does not match the application team.'
// `not set` holds a space and so is no team. The ad hoc row has it too, but fails earlier, for not
// being signed. The endless row exceeds the limit of 131,072 bytes, and its error shows the
// beginning of the output.
test.each([
  ['of another team', [authority, 'TeamIdentifier=TEAM2'], otherTeam],
  ['signed by nobody', ['Signature=adhoc', 'TeamIdentifier=not set'], otherTeam],
  ['without an authority', ['TeamIdentifier=TEAM1'], otherTeam],
  ['without a team', [authority, 'TeamIdentifier=not set'], 'has no TeamIdentifier'],
  ['changed after signing', [authority, 'TeamIdentifier=TEAM1', 'Broken seal'], 'Broken seal'],
  ['of endless words', [authority, 'TeamIdentifier=TEAM1', 'x'.repeat(200_000)], 'Executable='],
])('a keeper %s is refused', async (_, details, message) => {
  // The keeper comes second, so the check has to go on after a program that passes.
  const keeper = signed('keeper', ...details)
  await expect(verifySameTeam(application, [service, keeper], codesign)).rejects.toThrow(message)
})

test('programs of the same team are accepted', async () => {
  // There is nothing to compare: a refusal would reject and fail the test.
  await verifySameTeam(application, [service, service], codesign)
})
