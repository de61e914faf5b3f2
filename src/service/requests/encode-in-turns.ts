import { setImmediate as othersHadTheirTurn } from 'node:timers/promises'
import {
  encodeWirePayload,
  loadWireType,
  resolveProtocolSchemaPath,
} from '../../infrastructure/wire/wire-message'
import type { Encoded } from './requests'

const AT_ONCE = 100

/** A record with a long list of `entries`, encoded piece by piece: pieces of a record add up to the whole. */
export async function encodeInTurns(
  typeName: string,
  otherFields: Record<string, unknown>,
  allEntries: readonly object[],
): Promise<Encoded> {
  const type = loadWireType(resolveProtocolSchemaPath(), typeName)
  const pieces = [encodeWirePayload(type, otherFields)]
  for (const entries of inPieces(allEntries)) {
    pieces.push(encodeWirePayload(type, { entries }))
    await othersHadTheirTurn()
  }
  return Buffer.concat(pieces)
}

export function* inPieces<Item>(items: readonly Item[], size = AT_ONCE): Generator<Item[]> {
  for (let at = 0; at < items.length; at += size) yield items.slice(at, at + size)
}
