/** Amazon Transcribe, reached through the managed cloud's relay. */
import type { LiveSessionOptions } from '../../../shared/liveTranscription'
import { createAwsLiveSession } from '../../cloud/supabaseCloud'
import { getLanguageHints } from '../../settings/languageSettings'
import { deviceValue } from '../deviceValues'
import { type RelayMessage, RelayRun } from '../relay/relayRun'
import { createLanguageCount } from '../socketRun/languageCount'
import { type AwsLanguageConfiguration, resolveAwsLanguageConfiguration } from './awsLanguageSupport'

const AWS_TRANSCRIBE_MODEL = 'amazon-transcribe-streaming'
const AWS_PARTIAL_RESULTS_STABILITY_STORAGE_KEY = 'vudedir_aws_partial_results_stability'

/**
 * An unset or unknown value means `medium`. The comparison is case-sensitive, since `deviceValue`
 * trims the text but doesn't lower its case.
 */
export const getAwsPartialResultsStability = () =>
  deviceValue(AWS_PARTIAL_RESULTS_STABILITY_STORAGE_KEY) === 'high' ? 'high' : 'medium'

export class AwsTranscribeRun extends RelayRun<{ transcribeRegion: string | null; partialResultsStability: string }> {
  private readonly languages: AwsLanguageConfiguration
  private readonly spokenLanguages = createLanguageCount()

  constructor(options: LiveSessionOptions & { preferredSpokenLanguage?: string } = {}) {
    // Read once and kept in the metrics, from which `configuration` takes it, so a run sends the
    // same value that it records even if the stored one changes meanwhile.
    const partialResultsStability = getAwsPartialResultsStability()
    super('aws', 'Amazon Transcribe', options, { transcribeRegion: null, partialResultsStability })
    // Hints passed in replace those of the settings even when the list is empty. Only `undefined`
    // falls back to the settings.
    const { languageHints = getLanguageHints(), preferredSpokenLanguage } = options
    // Unusable languages don't make the constructor throw. The result is kept, and `createSession`
    // turns it into the run's error.
    this.languages = resolveAwsLanguageConfiguration(languageHints, preferredSpokenLanguage)
  }

  protected async createSession() {
    // Checked before the session is requested, so a run that can't start doesn't ask the cloud for
    // one.
    if (!this.languages.available) {
      const message =
        'Amazon Transcribe requires a supported selected language or one to five supported Expected Languages.'
      throw this.error(this.languages.reason, message, { details: this.languages })
    }
    const session = await createAwsLiveSession()
    this.metrics.transcribeRegion = session.transcribeRegion
    return session
  }

  protected configuration() {
    const { languages } = this
    return {
      languageCodes: languages.languageCodes,
      preferredLanguageCode: languages.available ? languages.preferredLanguageCode : undefined,
      partialResultsStability: this.metrics.partialResultsStability,
    }
  }

  protected billedAs() {
    return { model: AWS_TRANSCRIBE_MODEL, region: this.metrics.transcribeRegion ?? 'eu-central-1' }
  }

  /**
   * A region named by the relay replaces the one from the session, and `billedAs` then uses it. A
   * message without a region leaves the earlier value.
   */
  protected onReady({ region }: RelayMessage): void {
    if (region) this.metrics.transcribeRegion = region
  }

  protected onText({ languageCode, isFinal }: RelayMessage, text: string): void {
    // Interim text adds a length of 0, because the same words come again in later results and
    // would otherwise weigh several times.
    this.spokenLanguages.add(languageCode, isFinal ? text.length : 0)
  }

  protected override conclude(text: string) {
    return { ...super.conclude(text), languageCode: this.spokenLanguages.main() }
  }
}
