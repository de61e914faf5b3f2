// Builds what the application carries along into dist/resources: the schema, the service and the session keeper.
import { cpSync } from 'node:fs'
import { join } from 'node:path'
import { root } from './root.mjs'

export async function buildResources() {
  cpSync(join(root, 'protocol'), join(root, 'dist/resources/protocol'), { recursive: true })
}
