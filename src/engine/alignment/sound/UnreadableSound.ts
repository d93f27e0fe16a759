export class UnreadableSound extends Error {
  constructor(cause: unknown) {
    super('The file holds no sound that can be read.', { cause })
  }
}
