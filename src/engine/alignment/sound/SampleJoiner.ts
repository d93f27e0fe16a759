/** Makes 16-bit samples of bytes that arrive in pieces of any length. */
export class SampleJoiner {
  private leftOver: Uint8Array = new Uint8Array()

  take(bytes: Uint8Array): Int16Array {
    const joined = new Uint8Array(this.leftOver.length + bytes.length)
    joined.set(this.leftOver)
    joined.set(bytes, this.leftOver.length)
    const count = joined.length >> 1
    this.leftOver = joined.subarray(2 * count)
    return new Int16Array(joined.buffer, 0, count)
  }
}
