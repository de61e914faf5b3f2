// A cloud profile helper for tests. Its cloud is the folder CLOUD_FOLDER, with one file for each CLOUD_DEVICE.
import { existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { json } from 'node:stream/consumers'

const { CLOUD_FOLDER, CLOUD_DEVICE, CLOUD_ACCOUNT = 'available' } = process.env
// Other arguments end with status 2, so a change in how the bridge starts its helper shows up as a
// failure.
if (process.argv.slice(2).join(' ') !== 'profiles --stdio') process.exit(2)
const { operation, profiles, tombstones, credentialId, secret } = await json(process.stdin)
/**
 * Requests without a credential get a meaningless path here, which their operations do not touch.
 */
const secretFile = join(CLOUD_FOLDER, `${credentialId}.secret`)

const operations = {
  'account-status': () => ({ status: CLOUD_ACCOUNT }),
  // Each device replaces its own file as a whole and leaves those of the others alone.
  push: () =>
    writeFileSync(join(CLOUD_FOLDER, `${CLOUD_DEVICE}.json`), JSON.stringify({ profiles, tombstones })),
  pull() {
    const devices = readdirSync(CLOUD_FOLDER)
      .filter(name => name.endsWith('.json'))
      .map(name => JSON.parse(readFileSync(join(CLOUD_FOLDER, name), 'utf8')))
    const removals = devices.flatMap(device => Object.entries(device.tombstones))
    // Profiles are strung together without merging: one that two devices have pushed appears
    // twice.
    return {
      profiles: devices.flatMap(device => device.profiles),
      tombstones: Object.fromEntries(removals.sort(([, one], [, other]) => one - other)),
    }
  },
  'credential-save': () => writeFileSync(secretFile, secret),
  'credential-read': () => ({ secret: existsSync(secretFile) ? readFileSync(secretFile, 'utf8') : null }),
  'credential-remove': () => rmSync(secretFile, { force: true }),
}
// Operations that return nothing answer `{}`, because the bridge needs valid JSON that is not
// null.
console.log(JSON.stringify(operations[operation]() ?? {}))
