import { randomUUID } from 'node:crypto'
import { hostname } from 'node:os'
import type { BrowserClientIdentity } from '../../domain/browser/profile-lease'
import { isPlainRecord } from '../../domain/plain-record'
import { isUuid } from '../../domain/uuid'
import { readIntactFile, writeStoreFile } from '../../infrastructure/store-file'
import { t } from '../../locales/i18n'

const LONGEST_NAME = 80

/** Gives the id of this installation, made at the first use, and the name that other computers show for it. */
export function browserClientIdentity(path: string): () => BrowserClientIdentity {
  let identity: BrowserClientIdentity | undefined
  return () => {
    identity ??= { clientId: readClientId(path) ?? makeClientId(path), name: computerName() }
    return identity
  }
}

/** Machines take a damaged file for a new computer. */
function readClientId(path: string): string | undefined {
  const stored = readIntactFile(path)
  return isPlainRecord(stored) && isUuid(stored.clientId) ? stored.clientId : undefined
}

function makeClientId(path: string): string {
  const clientId = randomUUID()
  writeStoreFile(path, { clientId })
  return clientId
}

function computerName(): string {
  const name = hostname()
    .replace(/\.local$/i, '')
    .trim()
  return (name || t('browser.profileAccess.anotherComputer')).slice(0, LONGEST_NAME)
}
