import { expect, test } from 'vitest'
import { readAloud } from './readAloud'
import type { ReadLanguage } from './shortForms'

test.each<[ReadLanguage, string, string]>([
  ['en', 'Dr. Smith paid $12.50, not $1.', 'doctor|Smith|paid|12 dollars and 50 cents,|not|1 dollar.'],
  ['en', 'It cost $5 million in 1999.', 'It|cost|5|million dollars|in|19 99.'],
  ['en', 'From 1905 to 2005, the 1960s and ’90s', 'From|19 oh 5|to|2005,|the|19 sixties|and|nineties'],
  ['en', 'At 10:05, 9:30 or 7:00 pm?', 'At|10 oh 5,|9 30|or|7|pm?'],
  ['en', 'Ms. Lee vs. them, 5 km and/or 3kg', 'miz|Lee|versus|them,|5|kilometers|and or|3 kilograms'],
  ['en', 'J. K. Rowling (of the U.S.) said: “Well—yes!”', 'J|K|Rowling|of|the|U S|said:|Well, yes!'],
  ['en', 'Pages 10–15... #3', 'Pages|10 to 15…|number 3'],
  ['en', 'The 21st, 50% of a@b.org', 'The|21st,|50%|of|a@b.org'],
  ['en', 'π is Привет and 你好.', 'π|is||and|.'],
  ['es', '¿El Sr. Ruiz pagó 12,50€?', 'El|señor|Ruiz|pagó|12 euros con 50 céntimos?'],
  ['fr', 'M. Durand, 3 km', 'monsieur|Durand,|3|kilomètres'],
])('%s: %s', (language, text, said) => {
  expect(
    readAloud(text.split(' '), language)
      .map(word => word.said + word.mark)
      .join('|'),
  ).toBe(said)
})
