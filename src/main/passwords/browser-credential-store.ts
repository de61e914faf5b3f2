/*
 * Stores, finds and removes website logins, along with the sites for which none shall be saved.
 * Each public method hands a function to read or change, which load the vault within a turn of one
 * queue; change also seals and writes it once the function has returned. If loading or the
 * function throws, nothing has been written yet. Addresses go through loginOrigin before they are
 * stored or compared.
 */
import { randomUUID } from 'node:crypto'
import { mkdir, readFile, stat } from 'node:fs/promises'
import { dirname } from 'node:path'
import { InTurn } from '../../domain/in-turn'
import { loginOrigin } from '../../domain/passwords/login-origin'
import {
  isPassword,
  isUsername,
  type ListedLogin,
  type LoginInput,
  type SavedLogin,
} from '../../domain/passwords/saved-login'
import { isPlainRecord } from '../../domain/plain-record'
import type { Sealing } from '../../infrastructure/machines/keychain-credential-store'
import { writeWholeFile } from '../files/transfers/write-whole-file'

const MAX_LOGINS = 10_000
const MAX_VAULT_BYTES = 32 * 1024 * 1024
const TOO_LARGE = 'Password vault is too large.'

interface PasswordVault {
  logins: SavedLogin[]
  /** Sites whose logins the user never wants to save. */
  blockedOrigins: string[]
}

/**
 * Keeps the logins of the browser in one encrypted file. What is asked of it happens in the order of asking, and each
 * time the file is read anew, so that no password stays in memory. A file that cannot be read is never overwritten.
 */
export class BrowserCredentialStore {
  /**
   * Reads and changes share this queue. Two changes that overlapped would load the same vault, and
   * the second write would undo the first. Another store for the same path would have a queue of
   * its own and lack this protection.
   */
  private readonly turns = new InTurn()

  constructor(
    private readonly path: string,
    private readonly sealing: Sealing,
  ) {}

  list(): Promise<ListedLogin[]> {
    // Picks the members by name, so that neither the password nor members unknown to this code get
    // out.
    return this.read(({ logins }) => logins.map(({ id, origin, username }) => ({ id, origin, username })))
  }

  /** Saves all or none, and tells how many were given. Known accounts get the new password. */
  save(inputs: readonly LoginInput[]): Promise<number> {
    return this.change(vault => {
      // The map holds the very objects of the vault, so a password set through it is set in the
      // vault. Added logins go into both, which lets a later input of the same batch update an
      // earlier one.
      const known = new Map(vault.logins.map(login => [accountKey(login), login]))
      for (const input of inputs) {
        const { username, password } = input
        const origin = loginOrigin(input.origin)
        if (!isUsername(username) || !isPassword(password)) throw new Error('Invalid login.')
        const login = known.get(accountKey({ origin, username }))
        if (login) login.password = password
        else {
          const added = { origin, username, password, id: randomUUID() }
          known.set(accountKey(added), added)
          vault.logins.push(added)
        }
      }
      // Counted after the whole batch, since updates add nothing: 9,999 logins and two new ones
      // make 10,001 and throw, while 10,000 still pass. Throwing here comes before the write, so
      // the file keeps its old content.
      if (vault.logins.length > MAX_LOGINS) {
        throw new Error(`The password manager supports up to ${MAX_LOGINS} logins.`)
      }
      return inputs.length
    })
  }

  remove(id: string): Promise<void> {
    // An unknown id is no error; the vault is then written back with the same logins.
    return this.change(vault => {
      vault.logins = vault.logins.filter(login => login.id !== id)
    })
  }

  block(url: string): Promise<void> {
    return this.change(vault => {
      vault.blockedOrigins = [...new Set([...vault.blockedOrigins, loginOrigin(url)])]
    })
  }

  unblock(url: string): Promise<void> {
    return this.change(vault => {
      const origin = loginOrigin(url)
      vault.blockedOrigins = vault.blockedOrigins.filter(blocked => blocked !== origin)
    })
  }

  blockedOrigins(): Promise<string[]> {
    return this.read(vault => vault.blockedOrigins)
  }

  isBlocked(url: string): Promise<boolean> {
    return this.read(vault => vault.blockedOrigins.includes(loginOrigin(url)))
  }

  /** The only way in which a password leaves the file. */
  get(id: string, url: string): Promise<SavedLogin> {
    return this.read(({ logins }) => {
      const origin = loginOrigin(url)
      // The id alone is not enough: the login must also belong to the origin of the given address.
      const login = logins.find(login => login.id === id && login.origin === origin)
      if (!login) throw new Error('Saved login does not match this website.')
      return login
    })
  }

  private async read<Result>(work: (vault: PasswordVault) => Result): Promise<Result> {
    // Loading belongs inside the turn, or the work could see a vault from before an earlier
    // change.
    return this.turns.run(async () => work(await this.load()))
  }

  private async change<Result>(work: (vault: PasswordVault) => Result): Promise<Result> {
    return this.turns.run(async () => {
      const vault = await this.load()
      const result = work(vault)
      await this.write(vault)
      return result
    })
  }

  private async load(): Promise<PasswordVault> {
    const sealed = await this.readSealed()
    // Comes before the question for encryption, so an absent file reads as empty even without a
    // key.
    if (!sealed) return { logins: [], blockedOrigins: [] }
    // Stays outside the try, so that a missing key is reported as such and not as an invalid
    // vault.
    await this.requireEncryption()
    // Remains undefined when unsealing or parsing fails, and the check below then refuses it like
    // any other wrong content.
    let vault: unknown
    try {
      vault = JSON.parse(await this.sealing.unseal(sealed))
    } catch {
      // The parser's own message would quote the passwords.
    }
    if (!isPasswordVault(vault)) {
      throw new Error('Password vault is invalid. Existing data was preserved.')
    }
    return vault
  }

  private async readSealed(): Promise<Uint8Array | undefined> {
    try {
      // The size is looked at first, so that an oversized file is never read into memory.
      if ((await stat(this.path)).size > MAX_VAULT_BYTES) throw new Error(TOO_LARGE)
      return await readFile(this.path)
    } catch (error) {
      // Only a missing file counts as empty. If a denied access did too, the next change would
      // start from nothing and replace the existing logins.
      if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined
      throw error
    }
  }

  private async write(vault: PasswordVault): Promise<void> {
    // Needed again here, because load does not ask when there is no file yet.
    await this.requireEncryption()
    const sealed = await this.sealing.seal(JSON.stringify(vault))
    // It could never be read again.
    if (sealed.length > MAX_VAULT_BYTES) throw new Error(TOO_LARGE)
    // The mode is for folders made here; one that exists keeps its own.
    await mkdir(dirname(this.path), { recursive: true, mode: 0o700 })
    await writeWholeFile(this.path, write => write(sealed))
  }

  private async requireEncryption(): Promise<void> {
    if (!(await this.sealing.ready())) throw new Error('macOS Keychain encryption is unavailable.')
  }
}

/**
 * A serialized web origin holds no space, so the first one ends it even if the username has spaces
 * too. Case counts: 'user 0' and 'User 0' are two accounts.
 */
function accountKey({ origin, username }: Omit<LoginInput, 'password'>): string {
  return `${origin} ${username}`
}

/**
 * Looks only at the members this code uses. Others pass, and since the parsed object itself is
 * changed and written, they survive.
 */
function isPasswordVault(value: unknown): value is PasswordVault {
  if (!isPlainRecord(value) || !Array.isArray(value.logins) || !Array.isArray(value.blockedOrigins))
    return false
  return value.blockedOrigins.every(isString) && value.logins.every(isSavedLogin)
}

function isSavedLogin(value: unknown): value is SavedLogin {
  if (!isPlainRecord(value)) return false
  return [value.id, value.origin, value.username, value.password].every(isString)
}

function isString(value: unknown): value is string {
  return typeof value === 'string'
}
