const BEYOND_ASCII = /[\u0080-\uffff]/g;
const FIRST_SIZE = 1 << 20;

/**
 * Writes lists of records that are JSON texts already, one list after another in the same memory.
 *
 * Every letter beyond ASCII is written by its number. A browser reads such a text several times as fast: one name in
 * another script, among thousands, is enough to make it take the slow way for all.
 */
export class AsciiJsonWriter {
  #bytes = Buffer.allocUnsafeSlow(FIRST_SIZE);
  #end = 0;

  /** The answer has memory of its own, which can go to another thread without being copied. */
  writeList(records: Iterable<string>): Uint8Array<ArrayBuffer> {
    this.#end = 0;
    for (const record of records) {
      this.#write(this.#end === 0 ? '[' : ',');
      this.#write(record.replace(BEYOND_ASCII, toNumber));
    }
    this.#write(this.#end === 0 ? '[]' : ']');
    return new Uint8Array(this.#bytes.subarray(0, this.#end));
  }

  #write(ascii: string): void {
    if (this.#end + ascii.length > this.#bytes.length) this.#grow(ascii.length);
    this.#end += this.#bytes.write(ascii, this.#end, 'latin1');
  }

  #grow(missing: number): void {
    const larger = Buffer.allocUnsafeSlow(2 * this.#bytes.length + missing);
    this.#bytes.copy(larger, 0, 0, this.#end);
    this.#bytes = larger;
  }
}

function toNumber(unit: string): string {
  return `\\u${unit.charCodeAt(0).toString(16).padStart(4, '0')}`;
}
