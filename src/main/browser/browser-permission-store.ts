import { type BrowserPermission, isBrowserPermission } from '../../domain/browser/site-info'
import { readIntactFile, writeStoreFile } from '../../infrastructure/store-file'

type Grants = ReadonlyMap<string, readonly BrowserPermission[]>

/** What the user has granted to each site. Only what is in the file is in force. */
export class BrowserPermissionStore {
  private grants: Grants

  constructor(private readonly path: string) {
    this.grants = readGrants(path)
  }

  /** In the order in which they were first granted something. */
  scopes(): string[] {
    return [...this.grants.keys()]
  }

  granted(scope: string): readonly BrowserPermission[] {
    return this.grants.get(scope) ?? []
  }

  /** Throws when the change cannot be stored, and leaves everything as it was. */
  set(scope: string, permission: BrowserPermission, isAllowed: boolean): void {
    const others = this.granted(scope).filter(other => other !== permission)
    const grants = new Map(this.grants)
    grants.set(scope, isAllowed ? [...others, permission] : others)
    if (grants.get(scope)!.length === 0) grants.delete(scope)
    writeStoreFile(this.path, [...grants])
    this.grants = grants
  }
}

/** A damaged file grants nothing, and is replaced by the next change. */
function readGrants(path: string): Grants {
  const stored = readIntactFile(path)
  if (!Array.isArray(stored)) return new Map()
  return new Map(
    stored
      .filter(entry => Array.isArray(entry) && typeof entry[0] === 'string' && Array.isArray(entry[1]))
      .map(([scope, granted]) => [scope, granted.filter(isBrowserPermission)]),
  )
}
