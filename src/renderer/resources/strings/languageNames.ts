// Names of languages, accents and genders, and the texts that are written in the language they belong to.
import type { LanguageCode, RegionCode, SpeechLanguageCode } from '../languages'

/** Any text may serve as an index; one that isn't a key yields nothing. */
const byCode = <Code extends string, Value>(
  table: Record<Code, Value>,
): Record<Code, Value> & { [code: string]: Value | undefined } => table

export const localeDisplayNames = byCode<SpeechLanguageCode, string>({
  en: 'English',
  'en-US': 'English (US)',
  'en-GB': 'English (UK)',
  'en-AU': 'English (Australian)',
  nl: 'Dutch',
  'nl-NL': 'Dutch',
  fr: 'French',
  'fr-FR': 'French',
  de: 'German',
  'de-DE': 'German',
  it: 'Italian',
  'it-IT': 'Italian',
  pt: 'Portuguese',
  'pt-BR': 'Brazilian Portuguese',
  es: 'Spanish',
  'es-ES': 'Spanish (Castilian)',
  'es-AR': 'Spanish (Argentinian)',
  'es-CL': 'Spanish (Chilean)',
  'es-CO': 'Spanish (Colombian)',
  'es-MX': 'Spanish (Mexican)',
  'es-PE': 'Spanish (Peruvian)',
})

export const genderDisplayNames = {
  female: 'Feminine',
  male: 'Masculine',
  neutral: 'Neutral',
}

export const translationLanguageNames = byCode<LanguageCode, string>({
  en: 'English',
  nl: 'Dutch',
  fr: 'French',
  de: 'German',
  it: 'Italian',
  pt: 'Brazilian Portuguese',
  es: 'Spanish',
})

export const languageNameStrings = {
  textToSpeechLanguageDisplayStrings: localeDisplayNames,
  textToSpeechGenderDisplayStrings: genderDisplayNames,
  textToSpeechAccentDisplayStrings: byCode<RegionCode, string>({
    US: 'American',
    GB: 'British',
    AU: 'Australian',
    ES: 'Castilian',
    AR: 'Argentinian',
    CL: 'Chilean',
    CO: 'Colombian',
    MX: 'Mexican',
    PE: 'Peruvian',
    BR: 'Brazilian',
    NL: 'Dutch',
    FR: 'French',
    DE: 'German',
    IT: 'Italian',
  }),
  translationLanguageDisplayStrings: translationLanguageNames,
  defaultSceneNames: byCode<LanguageCode, (index: number) => string>({
    en: (index: number) => `Scene ${index}`,
    nl: (index: number) => `Scène ${index}`,
    fr: (index: number) => `Scène ${index}`,
    de: (index: number) => `Szene ${index}`,
    it: (index: number) => `Scena ${index}`,
    pt: (index: number) => `Cena ${index}`,
    es: (index: number) => `Escena ${index}`,
  }),

  // What a voice says when it is previewed
  textToSpeechPreviews: byCode<LanguageCode, string>({
    en: 'Hi everyone, I am a voice to help bring your audio and video projects to life. Use Generate Audio to go from text to realistic speech in seconds!',
    nl: 'Hallo allemaal, ik ben een stem die jullie audio- en videoprojecten tot leven brengt. Gebruik Audio genereren om tekst in enkele seconden om te zetten in realistische spraak!',
    fr: 'Bonjour à tous, je suis une voix qui donne vie à vos projets audio et vidéo. Utilisez Générer l’audio pour transformer un texte en parole réaliste en quelques secondes !',
    de: 'Hallo zusammen, ich bin eine Stimme, die eure Audio- und Videoprojekte zum Leben erweckt. Mit „Audio generieren“ wird aus Text in Sekundenschnelle realistische Sprache!',
    it: 'Ciao a tutti, sono una voce che dà vita ai vostri progetti audio e video. Usate Genera audio per passare dal testo a un parlato realistico in pochi secondi!',
    pt: 'Olá, pessoal, eu sou uma voz que dá vida aos seus projetos de áudio e vídeo. Use Gerar áudio para transformar texto em fala realista em segundos!',
    es: 'Hola a todos, soy una voz que da vida a sus proyectos de audio y video. ¡Usen Generar audio para pasar del texto a una voz realista en segundos!',
  }),
}
