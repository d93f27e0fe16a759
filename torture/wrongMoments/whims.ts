import { setTimeout } from 'node:timers/promises'
import type { Random } from '../../src/engine/testing/random'
import { classNames } from '../../src/renderer/foundation/screen/interfaceConstants'
import type { Belongings } from './Belongings'
import { controls, type Hands } from './Hands'

/** False when it couldn't be done: the rest of its whim is given up then. */
type Step = () => Promise<boolean>

/** Work takes a while, or leaves the window in another state. */
export type WhimKind = 'work' | 'disturbance'

interface Means {
  hands: Hands
  random: Random
  belongings: Belongings
  startAgain(file: string): Promise<boolean>
  awaitDialog: Step
}

const editingKeys = [
  ...'z z z Shift+z x c v v a Delete u , . d t Shift+t j k f Alt+f Enter ArrowUp ArrowDown'.split(' '),
  ...'1 2 3 4 l'.split(' '),
].map(key => `Control+${key}`)
const plainKeys =
  'Space Space Delete Backspace Enter Escape Tab Alt+t ArrowLeft ArrowRight ArrowDown Shift+ArrowRight Shift+ArrowUp'.split(
    ' ',
  )
const fileKeys = 's s Shift+s n o i e r'.split(' ').map(key => `Control+${key}`)

/** Signed out, nothing else can be done. */
const anyButSignOut = /^(?!Sign Out)./i
const word = `.${classNames.transcriptItemText}`
const inDialog = `[role=dialog] ${controls}`
const agreeing = /^(Continue|Import|Overwrite|OK|Export|Generate|Regenerate|Yes|Shorten|Translate|Replace)/

/** One thing that somebody may want to do, as its steps. */
export function pickWhim(
  kind: WhimKind,
  { hands, random, belongings, startAgain, awaitDialog }: Means,
): Step[] {
  const click =
    (name: RegExp, selector = controls) =>
    () =>
      hands.click(selector, name)
  const press =
    (...keys: string[]) =>
    () =>
      hands.press(random.pick(keys))
  const menu =
    (...path: string[]) =>
    () =>
      hands.chooseFromMenu(path, /Close|Clear|Word Count/)
  const type = (text: string) => () => hands.type(text)
  const optional = (step: Step) => () => step().then(() => true)
  const agree = click(agreeing, inDialog)
  const anyControl = click(anyButSignOut)
  const anyKey = press(...editingKeys, ...plainKeys)
  const create = (tab: RegExp) => [
    optional(click(/./, '[title^="Generate a script"]')),
    click(tab, '[role=tab]'),
  ]
  const inTab = (name: RegExp) => click(name, `[role=tabpanel] ${controls}`)
  const anyEffect = click(/./, `[aria-label="Properties Panel"] ${controls}`)
  const countDown = () => setTimeout(random.next() * 8000, true)
  const anyProject = () => random.pick(belongings.listProjects())

  const whims: Record<WhimKind, [weight: number, ...steps: Step[]][]> = {
    work: [
      [4, () => hands.drop(random.pick(belongings.imports)), optional(agree), optional(agree)],
      [1, press('Control+i'), optional(agree)],
      [3, click(/Start recording/), optional(click(/^Record /)), optional(agree), countDown],
      [2, click(/./, word), press('Control+r'), optional(agree), countDown],
      [3, ...create(/Audio/), optional(inTab(/^Flite/)), inTab(/^Generate Audio$/), optional(agree)],
      [2, ...create(/Avatar/), inTab(/^Generate Avatar$/), optional(agree)],
      [
        2,
        ...create(/Script/),
        inTab(/Enter idea/),
        type('Soup'),
        inTab(/^Generate Script$/),
        optional(agree),
      ],
      [2, click(/^Translate/), click(/Spanish|German/, '[role=option]'), optional(agree)],
      [3, press('Control+e'), agree, awaitDialog],
      [1, menu('File', 'Export›'), optional(agree), awaitDialog],
      [1, menu('File', 'Transcribe'), optional(agree)],
      [2, click(/./, word), menu('Edit', 'Normalize', 'Normalize')],
      [1, press('Control+Shift+s'), awaitDialog],
      [1, click(/./, word), press('Space')],
      [
        2,
        press('Control+Enter'),
        click(/./, word),
        type('Some more. Words\nhere '),
        optional(click(/^Done Scripting/)),
      ],
      [1, press('Control+Alt+f'), type('a'), press('Enter', 'Tab'), type('e'), click(/Replace/)],
      [2, optional(click(/Toggle Properties/)), optional(click(/Add effect/)), anyEffect, anyEffect],
    ],
    disturbance: [
      [6, anyKey],
      [3, press('Control+z')],
      [2, press('Space')],
      [5, press(...fileKeys)],
      [8, anyControl],
      [3, click(anyButSignOut, inDialog)],
      [3, click(/^Cancel/)],
      [4, click(/./, word), press(...editingKeys, 'Delete', 'Delete')],
      [3, () => hands.drag(`${word}, canvas, [role=slider], [draggable=true]`, anyKey)],
      [
        3,
        () => hands.click(`${word}, canvas, .${classNames.scriptSection}`, /./, 'right'),
        click(/./, '.menu .item'),
      ],
      [4, menu('Edit'), optional(agree)],
      [6, menu('File'), optional(agree)],
      [2, menu('File', 'New')],
      [2, () => hands.drop(random.pick(belongings.imports)), optional(agree)],
      [2, () => hands.drop(anyProject())],
      [2, () => startAgain(anyProject())],
      [1, menu('File', 'Close')],
    ],
  }
  const lots = whims[kind].flatMap(([weight, ...steps]) => Array<Step[]>(weight).fill(steps))
  return random.pick(lots)
}
