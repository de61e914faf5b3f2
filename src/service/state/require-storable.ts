import { invalidArgument } from '../requests/failure'

/** What is stored is sent again, in messages of a limited size. So it is measured before it is taken. */
export function requireStorable(name: string, record: unknown, mostBytes: number): void {
  if (Buffer.byteLength(JSON.stringify(record)) > mostBytes) {
    throw invalidArgument(`Too large to be stored: ${name}.`)
  }
}
