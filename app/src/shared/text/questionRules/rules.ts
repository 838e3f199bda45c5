/*
 * Gathers the rules of the language modules into one table, so that a caller with a language code
 * needs no knowledge of the module that defines them.
 */
import { arabic, chinese, hindi, japanese, korean, turkish, vietnamese } from './asian'
import { danish, dutch, english, german, norwegian, swedish } from './germanic'
import type { QuestionRules } from './patterns'
import { french, italian, portuguese, romanian, spanish } from './romance'
import { bulgarian, croatian, czech, polish, russian, slovak, ukrainian } from './slavic'
import { estonian, finnish, hungarian } from './uralic'

/**
 * Keys are bare lower-case codes and the lookup is exact: "en-US" or "EN" gives undefined. Both
 * "no" and "nb" lead to the same Norwegian object.
 */
export const RULES: ReadonlyMap<string, QuestionRules> = new Map(
  Object.entries({
    en: english,
    de: german,
    fr: french,
    es: spanish,
    it: italian,
    pt: portuguese,
    nl: dutch,
    da: danish,
    no: norwegian,
    nb: norwegian,
    sv: swedish,
    ru: russian,
    uk: ukrainian,
    bg: bulgarian,
    pl: polish,
    cs: czech,
    sk: slovak,
    hr: croatian,
    ro: romanian,
    hu: hungarian,
    fi: finnish,
    et: estonian,
    tr: turkish,
    vi: vietnamese,
    ar: arabic,
    hi: hindi,
    ja: japanese,
    zh: chinese,
    ko: korean,
  }),
)
