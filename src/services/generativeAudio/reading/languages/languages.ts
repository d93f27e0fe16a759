import { english } from './english'
import { french } from './french'
import { italian } from './italian'
import { portuguese } from './portuguese'
import { spanish } from './spanish'

export const languages = { en: english, es: spanish, fr: french, it: italian, pt: portuguese }

export type ReadLanguage = keyof typeof languages
