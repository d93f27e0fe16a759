/** Gives each record of a streamed answer as it arrives. */
export async function* readJsonLines<Record>({ body }: Response): AsyncGenerator<Record> {
  let unfinished = ''
  if (!body) return
  for await (const text of body.pipeThrough(new TextDecoderStream())) {
    const lines = (unfinished + text).split('\n')
    unfinished = lines.pop()!
    for (const line of lines) yield JSON.parse(line)
  }
}
