const characters = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_-'
const idLength = 8

/** A short random id. Nothing tests whether it is taken, and it can be guessed: never use it as a secret. */
export const generateId = () => nanoid(idLength)

export function nanoid(length = 21): string {
  let id = ''
  for (let position = 0; position < length; position++) {
    id += characters[Math.floor(Math.random() * characters.length)]
  }
  return id
}
