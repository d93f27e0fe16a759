/**
 * How the digits of telephone and card numbers are said, for eSpeak NG would count them. Nothing for what is rather a
 * count, such as "300".
 */
export function spellDigits(word: string, language: string): string[] {
  // Whisper also writes "9.9.6.3".
  const groups = word.split(/^\d([.,]\d)+$/.test(word) ? /[.,]/ : '-')
  const digits = groups.join('')
  if (!/^(?!\d\d?0+$)\d{3,}$/.test(digits)) return []
  if (language === 'fr' && /^0\d{9}$/.test(digits))
    return [digits.replace(/\d\d(?=\d)/g, '$& ').replace(/\b0/g, '0 ')]
  const single = spaced(digits)
  if (language !== 'en') return [single]
  // "1-800" is "one eight hundred", and a zero often "oh".
  const hundreds = groups.map(group => (/^\d00$/.test(group) ? `${group[0]} hundred` : spaced(group)))
  return [...new Set([single, hundreds.join(' ')].flatMap(text => [text, text.replaceAll('0', 'oh')]))]
}

const spaced = (digits: string) => [...digits].join(' ')
