import { mkdir } from 'node:fs/promises'
import { fileFailure } from '../requests/failure'
import type { RequestHandlers } from '../requests/requests'
import { cleanPath } from './clean-path'
import { readFileEntry } from './file-entry'
import { listDirectory } from './list-directory'

export function fileRequests(home: string) {
  return {
    async statPath({ path }) {
      return { fileEntry: await atPath(path, readFileEntry) }
    },

    async listDirectory({ path }) {
      return { directoryListing: await atPath(path || home, listDirectory) }
    },

    async createDirectory({ path }) {
      await atPath(path, folder => mkdir(folder))
    },
  } satisfies Partial<RequestHandlers>
}

/** Errors of the system become words with the path in them. */
async function atPath<Result>(path: string, use: (path: string) => Promise<Result>): Promise<Result> {
  const clean = cleanPath(path)
  try {
    return await use(clean)
  } catch (error) {
    throw fileFailure(error, clean)
  }
}
