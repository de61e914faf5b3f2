/**
 * Writes the messages of the schema that are sent many times a second. The general encoder makes objects for every
 * field; this one only fills a buffer. Fields with the value 0 are left out, as the schema's readers expect.
 */
export class WireWriter {
  private bytes = Buffer.allocUnsafe(16 * 1024)
  private length = 0

  /** What has been written, in bytes of its own. The writer starts anew. */
  take(): Buffer {
    const taken = Buffer.from(this.bytes.subarray(0, this.length))
    this.length = 0
    return taken
  }

  number(field: number, value: number): void {
    if (value !== 0) this.present(field, value)
  }

  /** For optional fields, where 0 is a value like others. */
  present(field: number, value: number): void {
    this.reserve(15)
    this.varint(field << 3)
    this.varint(value)
  }

  flag(field: number, value: boolean): void {
    if (value) this.present(field, 1)
  }

  text(field: number, value: string): void {
    if (value === '') return
    const start = this.open(field)
    this.reserve(value.length * 3)
    this.length += this.bytes.write(value, this.length)
    this.close(start)
  }

  message(field: number, encoded: Uint8Array): void {
    this.reserve(encoded.length + 15)
    this.varint((field << 3) | 2)
    this.varint(encoded.length)
    this.bytes.set(encoded, this.length)
    this.length += encoded.length
  }

  /** Begins a message or text inside this one. `close` takes the returned place. */
  open(field: number): number {
    this.reserve(10)
    this.varint((field << 3) | 2)
    this.length += 1
    return this.length
  }

  close(start: number): void {
    const size = this.length - start
    // One byte was left free for the size, which is enough for most.
    const more = size < 0x80 ? 0 : size < 0x4000 ? 1 : size < 0x20_0000 ? 2 : 3
    if (more > 0) {
      this.reserve(more)
      this.bytes.copyWithin(start + more, start, this.length)
    }
    const end = this.length + more
    this.length = start - 1
    this.varint(size)
    this.length = end
  }

  codePoint(code: number): void {
    this.reserve(4)
    const { bytes } = this
    if (code < 0x80) {
      bytes[this.length++] = code
    } else if (code < 0x800) {
      bytes[this.length++] = 0xc0 | (code >> 6)
      bytes[this.length++] = 0x80 | (code & 0x3f)
    } else if (code < 0x10000) {
      bytes[this.length++] = 0xe0 | (code >> 12)
      bytes[this.length++] = 0x80 | ((code >> 6) & 0x3f)
      bytes[this.length++] = 0x80 | (code & 0x3f)
    } else {
      bytes[this.length++] = 0xf0 | (code >> 18)
      bytes[this.length++] = 0x80 | ((code >> 12) & 0x3f)
      bytes[this.length++] = 0x80 | ((code >> 6) & 0x3f)
      bytes[this.length++] = 0x80 | (code & 0x3f)
    }
  }

  characters(text: string): void {
    for (const character of text) this.codePoint(character.codePointAt(0)!)
  }

  /** Whole numbers up to 2^53. */
  private varint(value: number): void {
    let rest = value
    while (rest > 0x7f) {
      this.bytes[this.length++] = (rest % 0x80) | 0x80
      rest = Math.floor(rest / 0x80)
    }
    this.bytes[this.length++] = rest
  }

  private reserve(count: number): void {
    if (this.length + count <= this.bytes.length) return
    const larger = Buffer.allocUnsafe(Math.max(this.bytes.length * 2, this.length + count))
    larger.set(this.bytes.subarray(0, this.length))
    this.bytes = larger
  }
}
