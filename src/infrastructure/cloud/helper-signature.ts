/*
 * Decides whether a program is the product's own cloud helper. The signature is verified first,
 * then its printed details must name the identifier, the team and a Developer ID authority. Any
 * failure rejects, and success returns nothing.
 */
import { CODESIGN, verifiedSignatureDetails } from '../local-service/code-signature'

const HELPER_IDENTIFIER = 'quilfen.cloud-profile-helper'
/** The Apple developer team that signs releases. While there is none, no helper passes. */
const HELPER_TEAM_IDENTIFIER = ''

export async function verifyHelperSignature(
  path: string,
  team = HELPER_TEAM_IDENTIFIER,
  codesign = CODESIGN,
): Promise<void> {
  const details = await verifiedSignatureDetails(path, codesign, 'Cloud profile helper signature is invalid.')
  const lines = details.split('\n')
  // Identifier and team are compared as whole lines, so `quilfen.cloud-profile-helper.other` does
  // not pass for the shorter name.
  const isOurs =
    lines.includes(`Identifier=${HELPER_IDENTIFIER}`) &&
    lines.includes(`TeamIdentifier=${team}`) &&
    lines.some(line => line.startsWith('Authority=Developer ID Application:')) &&
    !details.includes('Signature=adhoc')
  if (!isOurs) throw new Error('Cloud profile helper is not signed with the required product identity.')
}
