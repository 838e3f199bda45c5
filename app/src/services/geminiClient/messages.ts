/** The instructions sent to Gemini with a recording. */
import { translationTarget } from '../settings/languageSettings'

/**
 * Kept general, because the rules on style, language and cleanup travel in the user message beside
 * the audio.
 */
export const SYSTEM_INSTRUCTION = 'You are a multilingual transcription editor. Return one final cleaned transcript.'

/**
 * The model itself decides between the two modes by listening for a wake word; no code here checks
 * the audio. The entries are joined with spaces into one paragraph, so each has to end as a
 * complete sentence.
 */
export const SYSTEM_INSTRUCTION_AGENT = [
  'You are a Vudedir AI Assistant with two distinct modes: COMMAND and DICTATION.',
  "1. COMMAND MODE: Triggered by wake words like 'hey agent', 'hey vudedir', 'эй агент', etc. Your task is to EXECUTE the request (e.g., answer a question, summarize, or translate). Return ONLY the final answer. NEVER repeat or transcribe the user's command itself.",
  '2. DICTATION MODE: No wake word present. Your task is to TRANSCRIBE the audio accurately. Clean up stutters, repetitions, and false starts. Return ONLY the clean transcript.',
  'CRITICAL: Always remove repetitions and keep only the final self-corrected version of what the user said.',
  'If the speaker replaces an earlier detail, the later correction wins.',
  'Drop the earlier version completely, especially for times, dates, numbers, names, and places.',
  'Preserve short meaningful utterances and names exactly.',
  'Remove all partial phrases, false starts, and repetitions. Output clean, coherent text. No commentary or chat.',
].join(' ')

/**
 * Looked up by the exact style mode in transcriptionSentences. An unknown key adds no sentence at
 * all; it does not fall back to "default". The "agent" entry is reached only by a style mode of
 * that name, since a message for agentMode is built without this map.
 */
const USER_MESSAGE_MODIFIERS = new Map([
  [
    'formal',
    'STYLE: Use formal professional tone in the same language as the speaker; preserve meaning, improve grammar and punctuation, replace offensive or explicit wording with neutral workplace-safe wording, and keep only the final self-corrected version. Preserve short meaningful utterances and names exactly.',
  ],
  [
    'casual',
    'Style: Casual, messenger style. CRITICAL: If the speaker corrects themselves or changes a detail, keep only the final version and drop earlier attempts. If the speaker replaces an earlier detail, the later correction wins. Drop the earlier version completely, especially for times, dates, numbers, names, and places. Preserve short meaningful utterances and names exactly. Remove all repetitions and false starts.',
  ],
  [
    'raw',
    'Style: Developer mode. Transcribe technical terms accurately: preserve casing for file names (index), use camelCase or snake_case for variables if context suggests. Use minimal punctuation: NO periods at the end of snippets. Preserve symbols like dots, slashes, and underscores. Do not add any conversational text. Preserve short meaningful utterances and names exactly.',
  ],
  [
    'agent',
    'CRITICAL: If the speaker self-corrects or changes a detail, keep only the final version and drop earlier attempts. If the speaker replaces an earlier detail, the later correction wins. Drop the earlier version completely, especially for times, dates, numbers, names, and places. Preserve short meaningful utterances and names exactly. Remove all exact repetitions, stutters, and false starts.',
  ],
  [
    'default',
    'CRITICAL: If the speaker corrects themselves or repeats phrases, keep only the final corrected version. If the speaker replaces an earlier detail, the later correction wins. Drop the earlier version completely, especially for times, dates, numbers, names, and places. Preserve short meaningful utterances and names exactly. Remove all repetitions, stutters, and false starts.',
  ],
])

/**
 * Sent with every plain transcription whatever its style, so "raw", whose own text says nothing
 * about fillers, still has them removed.
 */
const UNIVERSAL_DISFLUENCY_RULE =
  'CLEANUP PRIORITY: Remove fillers, stutters, false starts, abandoned fragments, and immediate repetitions in any language; keep only the final intended phrasing.'

/**
 * Gives the prompt a language name instead of a code. The table is written by name and then
 * flattened into pairs of code and name, so Portuguese yields "pt", "pt-pt" and "pt-br". Codes
 * must be in lower case here, because the lookup lowers its input.
 */
const LANGUAGE_NAMES = new Map(
  Object.entries({
    Albanian: ['sq'],
    Italian: ['it', 'it-it'],
    Portuguese: ['pt', 'pt-pt', 'pt-br'],
    English: ['en', 'en-us', 'en-gb'],
    German: ['de', 'de-de'],
    French: ['fr', 'fr-fr'],
    Spanish: ['es', 'es-es', 'es-mx'],
    Russian: ['ru', 'ru-ru'],
    Basque: ['eu'],
    Bulgarian: ['bg', 'bg-bg'],
    Corsican: ['co'],
    Frisian: ['fy'],
    Irish: ['ga'],
    Georgian: ['ka'],
    'Scots Gaelic': ['gd'],
    Luxembourgish: ['lb'],
    Maltese: ['mt'],
    Ukrainian: ['uk', 'uk-ua'],
  }).flatMap(([name, codes]) => codes.map((code) => [code, name])),
)

/**
 * With everything left out, the message asks for a plain transcription in the default style.
 */
interface MessageOptions {
  styleMode?: string
  explicitLanguage?: string
  agentMode?: boolean
  prompt?: string
}

/**
 * Builds the text that is sent beside the audio. Agent mode ignores the style.
 */
export function buildUserMessage({ styleMode, explicitLanguage = '', agentMode, prompt }: MessageOptions): string {
  // " PT-BR " finds Portuguese. A code that is not in the table, such as "ja", goes on exactly as
  // it was given.
  const language = LANGUAGE_NAMES.get(explicitLanguage.trim().toLowerCase()) ?? explicitLanguage
  const translatesInto = translationTarget(language)
  const sentences = agentMode
    ? agentSentences(translatesInto, prompt)
    : transcriptionSentences(styleMode, translatesInto, prompt)
  // Conditions that do not hold leave undefined, false or an empty string in the list, which would
  // otherwise be joined in as words or double spaces.
  return sentences.filter(Boolean).join(' ')
}

/**
 * The language applies to answers and dictation alike. No wrapper element is asked for, so the
 * reply is expected to be the bare result.
 */
const agentSentences = (language?: string, prompt?: string) => [
  'TASK: Determine if the audio starts with a wake word such as hey vudedir, hey agent, or equivalent localized variants.',
  'LOGIC: If a wake word is present, enter COMMAND MODE and provide the direct answer/result. If no wake word, enter DICTATION MODE and transcribe accurately.',
  'COMMAND MODE RULES: Execute the command. NEVER return the text of the command itself.',
  'DICTATION MODE RULES: Cleanly transcribe the audio without any chatter or wake words.',
  'CONSTRAINTS: Remove repetitions, stuttering, and fillers (uh, um, э-э, ну). Output ONLY the result.',
  language && `OUTPUT LANGUAGE: Strictly use ${language}.`,
  prompt && `ADDITIONAL RULE: ${prompt}`,
]

/**
 * The order carries meaning: the extra prompt works on the transcript, and the translation comes
 * last so that it covers the transformed text. The element named there is the one that
 * stripTranslationWrapper looks for, so both must change together. With no target language, a
 * sentence against translating takes its place. The default style replaces only undefined; an
 * empty style finds no modifier.
 */
const transcriptionSentences = (styleMode = 'default', language?: string, prompt?: string) => [
  'TASK: Transcribe the following audio accurately.',
  UNIVERSAL_DISFLUENCY_RULE,
  !language && 'LANGUAGE: Keep the original spoken language; do not translate unless explicitly requested.',
  USER_MESSAGE_MODIFIERS.get(styleMode),
  prompt &&
    `POST-PROCESSING RULE: After transcribing, apply the following transformation to the text: "${prompt}". Return only the transformed result.`,
  language &&
    `TRANSLATION: Finally, translate the result into ${language}. Preserve the original formatting, including paragraph breaks, line breaks, lists, and the overall structure of the text. Return ONLY the translated text inside <final_translation>...</final_translation>. Do not include the source text.`,
]
