import { readFile } from 'node:fs/promises'
import { isIP } from 'node:net'
import type { WebAddress } from '../../domain/web-address'
import type { NamesElsewhere } from './names-elsewhere'

/** A site can have names without end. */
const MOST_NAMES = 100_000

/** Names that a look-up leads to the computer whose pages ask, on one route of a partition. */
export class HomeNames {
  /** Whether the user has given them. */
  readonly #names = new Map<string, boolean>()

  constructor(
    private readonly route: string,
    private readonly elsewhere: NamesElsewhere,
  ) {}

  /** Whether the pages there are those of its programs. An encrypted one may be a site's, from before it led there. */
  areHome({ protocol, hostname }: WebAddress): boolean {
    const host = hostname.replace(/^\[|\]$/g, '')
    return protocol === 'http:' ? this.#names.has(host) : this.#names.get(host) === true
  }

  /** A site could lead its own name home after it has been loaded, and then read what programs answer there. */
  async mayLead(host: string, isHome: boolean, isPlain: boolean): Promise<boolean> {
    const name = `${this.route} ${host}`
    if (!isHome) {
      this.#names.delete(host)
      // An address is not the site's to lead.
      if (isPlain && !isIP(host)) this.elsewhere.add(name)
      return true
    }
    const isUsers = await isNamedByUser(host)
    if (this.elsewhere.has(name) && !isUsers) return false
    if (this.#names.size < MOST_NAMES) this.#names.set(host, isUsers)
    return true
  }
}

async function isNamedByUser(host: string): Promise<boolean> {
  const names = await readFile('/etc/hosts', 'utf8').catch(() => '')
  return names.split(/\s+/).includes(host)
}
