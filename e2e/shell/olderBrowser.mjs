#!/usr/bin/env node
// This machine's browser, without the commands that `--lacks` names.
import { spawn } from 'node:child_process'
import { Socket } from 'node:net'
import { findBrowser } from '../../src/shell/browser/findBrowser.ts'

const args = process.argv.slice(2)
const lacking = args.find(argument => argument.startsWith('--lacks='))?.slice('--lacks='.length)
const stdio = ['ignore', 'inherit', 'inherit', 'pipe', 'pipe']
const browser = spawn(findBrowser(), args, { stdio })
browser.on('exit', code => process.exit(code ?? 1))

if (lacking) {
  const [commands, answers] = [new Socket({ fd: 3 }), new Socket({ fd: 4 })]
  const [, , , input, output] = browser.stdio
  for (const stream of [commands, answers, input, output]) stream.on('error', () => {})
  output.pipe(answers)
  let unread = ''
  commands.setEncoding('utf8').on('data', text => {
    const messages = `${unread}${text}`.split('\0')
    unread = messages.pop()
    for (const message of messages) {
      const { id, method, sessionId } = JSON.parse(message)
      if (method !== lacking) input.write(`${message}\0`)
      else
        answers.write(
          `${JSON.stringify({ id, sessionId, error: { message: `'${method}' wasn't found` } })}\0`,
        )
    }
  })
  commands.on('end', () => input.end())
}
