const characters = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_-'
const idLength = 8

/** A short random id. Nothing tests whether it is taken, and it can be guessed: never use it as a secret. */
export function generateId(length = idLength): string {
  let id = ''
  for (let position = 0; position < length; position++) {
    id += characters[Math.floor(Math.random() * characters.length)]
  }
  return id
}
