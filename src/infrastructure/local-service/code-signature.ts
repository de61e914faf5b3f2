/*
 * Reads code signatures by running codesign and searching the text it prints. `verifySameTeam`
 * takes the team from the application and holds each program to it, one after another, stopping at
 * the first refusal. `verifiedSignatureDetails` also serves callers with rules of their own. Every
 * run of the tool goes through `run`, which turns a failing status into an error.
 */
import { runProgram } from '../run-program'

export const CODESIGN = '/usr/bin/codesign'
const INVALID_ARTIFACT = 'Bundled service artifact signature is invalid.'
const MAXIMUM_OUTPUT_BYTES = 128 * 1024

/** Refuses programs that were not signed by the team that signed the application. */
export async function verifySameTeam(
  applicationPath: string,
  programPaths: readonly string[],
  codesign = CODESIGN,
): Promise<void> {
  const team = teamIdentifier(await signatureDetails(applicationPath, codesign, INVALID_ARTIFACT))
  for (const path of programPaths) {
    const details = await verifiedSignatureDetails(path, codesign, INVALID_ARTIFACT)
    // This is judged before the team is read, so an ad hoc program with `TeamIdentifier=not set`
    // is reported as a mismatch, not as lacking a team.
    const isSigned = !details.includes('Signature=adhoc') && details.includes('Authority=')
    if (!isSigned || teamIdentifier(details) !== team) {
      throw new Error('Bundled service artifact signature does not match the application team.')
    }
  }
}

/** Fails for a damaged signature: in the tool's own words, or else with `refusal`. */
export async function verifiedSignatureDetails(
  path: string,
  codesign: string,
  refusal: string,
): Promise<string> {
  // Displaying a signature does not prove that the file still matches it, so the verification has
  // to come first.
  await run(codesign, ['--verify', '--strict', '--verbose=2', path], refusal)
  return signatureDetails(path, codesign, refusal)
}

function signatureDetails(path: string, codesign: string, refusal: string): Promise<string> {
  return run(codesign, ['-d', '--verbose=4', path], refusal)
}

async function run(codesign: string, words: string[], refusal: string): Promise<string> {
  const { status, output } = await runProgram(codesign, words, MAXIMUM_OUTPUT_BYTES, 'kill')
  // The tool's output becomes the message, and `refusal` steps in when it printed nothing.
  if (status !== 0) throw new Error(output || refusal)
  return output
}

function teamIdentifier(details: string): string {
  // The value must fill the rest of its line without a space: `TEAM1` is a team, `not set` is
  // none.
  const team = /^TeamIdentifier=(\S+)$/m.exec(details)?.[1]
  if (team === undefined) throw new Error('Application code signature has no TeamIdentifier.')
  return team
}
