import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import protobuf from 'protobufjs'
import { errorMessage } from '../../domain/error-message'

const SCHEMA = 'protocol/schema/quilfen/v1/quilfen.proto'
/** The tree of a tab has two levels for each terminal that was split from the last one. The library allows 100. */
const MOST_LEVELS = 1000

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

/** Reading the schema and compiling its messages takes some 30 ms, which no terminal should wait for twice. */
const schemas = new Map<string, protobuf.Root>()

/** `name` is a message of the package, such as "WireMessage". */
export function loadWireType(schemaPath: string, name = 'WireMessage'): protobuf.Type {
  const schema = schemas.get(schemaPath) ?? readSchema(schemaPath)
  schemas.set(schemaPath, schema)
  return schema.lookupType(`quilfen.v1.${name}`)
}

function readSchema(schemaPath: string): protobuf.Root {
  protobuf.util.recursionLimit = MOST_LEVELS
  protobuf.Reader.recursionLimit = MOST_LEVELS
  const schema = protobuf.loadSync(schemaPath)
  for (const type of (schema.lookup('quilfen.v1') as protobuf.Namespace).nestedArray) {
    if (type instanceof protobuf.Type) nameUnknownValues(type)
  }
  return schema
}

/**
 * A peer of another version may send values that an enumeration does not have here. They count as "UNKNOWN", or as
 * absent where there is no such name. Types without enumerations, such as the rows of terminals, are left as they are.
 */
function nameUnknownValues(type: protobuf.Type): void {
  const names = type.fieldsArray.flatMap(field => {
    const { resolvedType } = field.resolve()
    if (!(resolvedType instanceof protobuf.Enum)) return []
    return [[field.name, 'UNKNOWN' in resolvedType.values ? 'UNKNOWN' : resolvedType.valuesById[0]]] as const
  })
  if (names.length === 0) return
  const { toObject } = type.setup()
  type.toObject = (...given) => {
    const object = toObject(...given)
    for (const [name, unknown] of names) if (typeof object[name] === 'number') object[name] = unknown
    return object
  }
}

export function encodeWirePayload(wireType: protobuf.Type, value: Record<string, unknown>): Uint8Array {
  const message = messageFrom(wireType, value)
  const reason = wireType.verify(message)
  if (reason !== null) throw new Error(`Invalid protocol message: ${reason}`)
  // The writer is not used again, so its buffer needs no copy.
  return wireType.encode(message, wellFormedWriter()).finish(true)
}

/** Half a character would be written as bytes that are no UTF-8, and the reader would give up the connection. */
function wellFormedWriter(): protobuf.Writer {
  const writer = protobuf.Writer.create()
  const write = writer.string
  writer.string = text => write.call(writer, text.toWellFormed())
  return writer
}

function messageFrom(wireType: protobuf.Type, value: Record<string, unknown>): protobuf.Message {
  try {
    return wireType.fromObject(value)
  } catch (error) {
    throw new Error(`Invalid protocol message: ${errorMessage(error)}`, { cause: error })
  }
}

/** 64-bit numbers become decimal texts, enumerations names, absent plain fields their defaults. */
export function decodeWirePayload(wireType: protobuf.Type, payload: Uint8Array): Record<string, unknown> {
  return wireType.toObject(wireType.decode(payload), { longs: String, enums: String, defaults: true })
}
