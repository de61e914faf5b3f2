import { runProgram } from './run-program'

const MAXIMUM_OUTPUT_BYTES = 128 * 1024

/** Refuses programs that were not signed by the team that signed the application. */
export async function verifySameTeam(
  applicationPath: string,
  programPaths: readonly string[],
  codesign = '/usr/bin/codesign',
): Promise<void> {
  const team = teamIdentifier(await signatureDetails(applicationPath, codesign))
  for (const path of programPaths) {
    await run(codesign, ['--verify', '--strict', '--verbose=2', path])
    const details = await signatureDetails(path, codesign)
    const isSigned = !details.includes('Signature=adhoc') && details.includes('Authority=')
    if (!isSigned || teamIdentifier(details) !== team) {
      throw new Error('Bundled service artifact signature does not match the application team.')
    }
  }
}

function signatureDetails(path: string, codesign: string): Promise<string> {
  return run(codesign, ['-d', '--verbose=4', path])
}

async function run(codesign: string, words: string[]): Promise<string> {
  const { status, output } = await runProgram(codesign, words, MAXIMUM_OUTPUT_BYTES, 'kill')
  if (status !== 0) throw new Error(output || 'Bundled service artifact signature is invalid.')
  return output
}

function teamIdentifier(details: string): string {
  const team = /^TeamIdentifier=(\S+)$/m.exec(details)?.[1]
  if (team === undefined) throw new Error('Application code signature has no TeamIdentifier.')
  return team
}
