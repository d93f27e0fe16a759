/**
 * Tells how far something has come: in a terminal as a line that is drawn again and again, elsewhere as one sentence.
 * Whoever begins it ends it.
 */
export function beginProgressLine(what, sentence, describe = (done, total) => `${done} of ${total}`) {
  let shown = ''
  return {
    show(done, total) {
      const bar = '#'.repeat(Math.floor((20 * done) / total)).padEnd(20, '.')
      const line = process.stderr.isTTY ? `\r\x1b[K${what} [${bar}] ${describe(done, total)}` : sentence
      if (line !== shown) process.stderr.write(line)
      shown = line
    },
    end() {
      if (shown) process.stderr.write('\n')
    },
  }
}
