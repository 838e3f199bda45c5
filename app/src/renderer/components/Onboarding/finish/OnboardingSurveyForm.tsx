/*
 * Renders the survey from the SURVEY_QUESTIONS table, with a group of chips for each question. The
 * form keeps no state: it reads the chosen codes from answers, and each click passes a complete
 * new answers object to onChange.
 */
import type { ParseKeys } from 'i18next'
import { useTranslation } from 'react-i18next'
import { SURVEY_QUESTIONS, type SurveyQuestion } from '../../../../services/account/onboardingSurvey'
import { ChoiceChip } from '../ChoiceChip'
import { StageCard } from '../StepLayout'

export type OnboardingSurveyAnswers = Record<SurveyQuestion, string[]>

/**
 * An empty list means unanswered, so every question needs an entry here.
 */
export const NO_ANSWERS: OnboardingSurveyAnswers = { acquisition_source: [], primary_use: [] }
/**
 * Object.keys is typed as string[], hence the cast. The table's key order is also the display
 * order.
 */
export const QUESTIONS = Object.keys(SURVEY_QUESTIONS) as SurveyQuestion[]

interface OnboardingSurveyFormProps {
  answers: OnboardingSurveyAnswers
  onChange: (answers: OnboardingSurveyAnswers) => void
}

export function OnboardingSurveyForm({ answers, onChange }: OnboardingSurveyFormProps) {
  const { t } = useTranslation('onboardingLite')

  function toggle(question: SurveyQuestion, code: string) {
    // For single choice others is empty, so with ["a"] chosen, clicking b gives ["b"] and clicking
    // a gives []. For multiple choice, clicking a in ["a", "b"] gives ["b"], and clicking c
    // appends it.
    const others = SURVEY_QUESTIONS[question].multiple ? answers[question].filter((other) => other !== code) : []
    onChange({ ...answers, [question]: answers[question].includes(code) ? others : [...others, code] })
  }
  return (
    <StageCard className="divide-y">
      {QUESTIONS.map((question) => (
        <div key={question} className="p-6">
          <fieldset>
            <legend className="text-base font-semibold tracking-tight">{t(`lite.survey.${question}.question`)}</legend>
            {SURVEY_QUESTIONS[question].multiple && (
              <p className="mt-1 text-[0.8125rem] text-muted">{t('lite.survey.pickAny')}</p>
            )}
            <div className="mt-4 flex flex-wrap gap-2">
              {SURVEY_QUESTIONS[question].options.map((code) => (
                <ChoiceChip
                  key={code}
                  isChosen={answers[question].includes(code)}
                  onClick={() => toggle(question, code)}
                >
                  {t(`lite.survey.${question}.options.${code}` as ParseKeys<'onboardingLite'>)}
                </ChoiceChip>
              ))}
            </div>
          </fieldset>
        </div>
      ))}
    </StageCard>
  )
}
