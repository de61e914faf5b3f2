import protobuf from 'protobufjs'
import { JsonValues } from '../../domain/json-values'
import { parseJson } from '../../domain/parse-json'
import { fieldsOf } from '../../domain/plain-record'

/** No folder that fits into a message has as many entries. */
const MOST_VALUES = 500_000
/** No shorter message has more: even a number takes a byte. */
export const SHORTEST_COUNTLESS = MOST_VALUES

const HAS_LENGTH = 2

/**
 * Fails for a message with millions of empty records, texts or numbers, also in a text that is a record itself. To decode
 * one of 16 MiB would take half a minute and gigabytes.
 */
export function refuseCountless(wireType: protobuf.Type, payload: Uint8Array): void {
  const reader = protobuf.Reader.create(payload)
  let valuesLeft = MOST_VALUES
  const count = (type: protobuf.Type, end: number) => {
    while (reader.pos < end) {
      const tag = reader.uint32()
      const form = tag & 7
      const field = type.fieldsById[tag >>> 3]
      const start = reader.pos
      if (form === HAS_LENGTH && field?.resolvedType instanceof protobuf.Type) {
        const length = reader.uint32()
        count(field.resolvedType, reader.pos + length)
        valuesLeft--
      } else if (field?.type === 'string' && field.name.endsWith('Json')) {
        valuesLeft -= valuesIn(reader.bytes(), valuesLeft) + 1
      } else {
        reader.skipType(form)
        if (field?.repeated || field?.map) valuesLeft -= field.type === 'string' ? 1 : reader.pos - start
      }
      if (valuesLeft < 0) throw new Error('The machine has sent a list without end.')
    }
  }
  count(wireType, payload.length)
}

/** With those of the records that it holds as texts, such as a layout. Pages parse them, too. */
function valuesIn(json: Uint8Array, most: number): number {
  const values = new JsonValues()
  values.add(json)
  if (values.count > most) return values.count
  const fields = Object.entries(fieldsOf(parseJson(new TextDecoder().decode(json))))
  const records = fields.filter(([name, value]) => name.endsWith('Json') && typeof value === 'string')
  return records.reduce((sum, [, text]) => sum + valuesIn(Buffer.from(text as string), most), values.count)
}
