/*
 * Keeps the watches of each connection and turns what a PathWatch reports into an event for that
 * connection alone. A watch is ended before it is dropped from the maps, as nothing here could
 * reach it afterwards.
 */
import type { Announcements } from '../../connections/announcements'
import type { Connection } from '../../connections/connection'
import { cleanPath } from '../clean-path'
import { PathWatch, type Watched } from './path-watch'

/** One watch for each connection and path. Events name the path as the client wrote it. */
export class Watches {
  private readonly watches = new Map<Connection, Map<string, PathWatch>>()

  constructor(private readonly announcements: Announcements) {}

  /** Every change from the answer on is told. */
  begin(connection: Connection, watched: Watched, path: string): Promise<void> {
    // With the kind in the key, one path can be watched both as a file and as a folder.
    const name = `${watched} ${path}`
    const tell = (revision: string) => {
      const event =
        watched === 'file'
          ? { fileChanged: { path, revision, deleted: revision === '' } }
          : { directoryChanged: { path } }
      connection.whenFree(name, () => this.announcements.tell(event, [connection]))
    }
    const own = this.watches.get(connection) ?? new Map<string, PathWatch>()
    // A second request for the same name waits for the first one's start, and a single end stops
    // both.
    const watch = own.get(name) ?? new PathWatch(cleanPath(path), watched, tell)
    this.watches.set(connection, own.set(name, watch))
    return watch.started
  }

  end(connection: Connection, watched: Watched, path: string): void {
    // The path has to be spelled as it was in begin, because the key holds it uncleaned.
    const name = `${watched} ${path}`
    this.watches.get(connection)?.get(name)?.end()
    this.watches.get(connection)?.delete(name)
  }

  endAll(connection: Connection): void {
    for (const watch of this.watches.get(connection)?.values() ?? []) watch.end()
    this.watches.delete(connection)
  }
}
