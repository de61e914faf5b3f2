import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import protobuf from 'protobufjs'

const SCHEMA = 'protocol/schema/quilfen/v1/quilfen.proto'

/**
 * The schema lies in the resources of the application, beside the installed service, or at the root of the
 * source tree: always in the nearest folder upward of the running module that has one.
 */
export function resolveProtocolSchemaPath(): string {
  for (let folder = dirname(fileURLToPath(import.meta.url)); ; folder = dirname(folder)) {
    for (const place of [folder, join(folder, 'resources')]) {
      const path = join(place, SCHEMA)
      if (existsSync(path)) return path
    }
    if (folder === dirname(folder)) throw new Error(`The protocol schema ${SCHEMA} is missing.`)
  }
}

/** `name` is a message of the package, such as "WireMessage". */
export function loadWireType(schemaPath: string, name = 'WireMessage'): protobuf.Type {
  return protobuf.loadSync(schemaPath).lookupType(`quilfen.v1.${name}`)
}

export function encodeWirePayload(wireType: protobuf.Type, value: Record<string, unknown>): Uint8Array {
  const message = wireType.fromObject(value)
  const reason = wireType.verify(message)
  if (reason !== null) throw new Error(`Invalid protocol message: ${reason}`)
  return wireType.encode(message).finish()
}

/** 64-bit numbers become decimal texts, enumerations names, absent plain fields their defaults. */
export function decodeWirePayload(wireType: protobuf.Type, payload: Uint8Array): Record<string, unknown> {
  return wireType.toObject(wireType.decode(payload), { longs: String, enums: String, defaults: true })
}
