/**
 * Phrases that recognisers learned from video subtitles and hallucinate during silence or noise. All are lower case,
 * without final punctuation. Odd spellings and mixed alphabets are deliberate: recognisers produce them.
 */
import { entries, type WordList } from '../../shared/text/wordList'

/**
 * Phrases are separated by `|`. The language keys only group them: the exported set is built from
 * the values, so "fim" or "ontario" is removed as a whole sentence in any dictation. Entries must
 * have the form `normalizeForMatch` produces, or no text will equal them. A phrase of 10 or more
 * characters containing one of the sanitizer's telling words is also cut from the end of a longer
 * line, so check new entries against real sentences that end that way. "продолжение следует" is on
 * the soft list too, but the hard list is checked first.
 */
const PHRASES: Record<string, WordList> = {
  en: `thanks for watching|thank you for watching|thank you for watching this video|thanks for watching this video|
    thank you for watching please subscribe|thanks for watching please subscribe|
    thank you for watching and please subscribe|thanks for watching and please subscribe|
    thank you for watching please like and subscribe|thanks for watching please like and subscribe|
    thanks for watching and i'll see you in the next one|thank you for watching and i'll see you in the next one|
    please subscribe to my channel|please subscribe to my channel thanks|please subscribe to my channel thank you|
    subscribe to my channel|subscribe to my channel thank you|subscribe to our channel|like and subscribe|
    like and subscribe to my channel|don't forget to subscribe|don't forget to like and subscribe|
    hit the like button|click the like button|click the like button and subscribe|subtitles by|captioned by|
    captions by|see you in the next video|see you next time|see you in the next one|bye bye|that's all for today|
    that's it for today|if you liked this video please subscribe|if you enjoyed this video please subscribe|
    thank you for watching and see you next time|please remember to subscribe my channel|plz subscribe|
    please subscribe my channel|thank you for watching please subscribe to my channel|
    thank you for watching please subscribe to support us|share this video with your friends on social media|
    notified of upcoming videos|may i have your attention please`,
  ru: `продолжение следует|спасибо за просмотр|субтитры создавал|субтитры создал|субтитры сделал|
    субтитры подготовил|подписывайтесь на мой канал|подписывайтесь на наш канал|подпишитесь на канал|
    подпишитесь на мой канал|не забудьте подписаться|не забывайте подписываться|ставьте лайки и подписывайтесь|
    лайк и подписка|субтитры|субтитры предоставлены|если вам понравилось видео`,
  be: 'установляйте субтитры на сайте|установляйте субтитры на канале|установляйте субтитры на ютубе|лайки за субтитры',
  uk: 'дякую за перегляд|дякуємо за перегляд|підписуйтесь на канал',
  bg: `благодаря ви|благодаря ви за просмотр|благодаря ви че гледате|абонирайте се|абонирайте се за канала|
    субтитри от youtube|не забравяйте да се абонирате`,
  sr: 'hvala što pratite kanal|hvala na gledanju|subтитри са симонима|субтитри одбрани на канал',
  ja: 'ご視聴ありがとうございました|見てくれてありがとう|チャンネル登録よろしくお願いします|チャンネル登録お願いします|高評価とチャンネル登録よろしくお願いします|また次の動画でお会いしましょう',
  zh: '谢谢观看|谢谢观看 下集再见|谢谢大家|感谢观看|感谢您的观看|下集再见|请订阅我的频道|别忘了订阅|点赞并订阅',
  'zh-TW': '謝謝觀看 下次見|多謝您的觀看 再會|多謝您的觀看|謝謝觀看',
  ko: '구독해주세요|시청해주셔서 감사합니다|시청해 주셔서 감사합니다|좋아요와 구독 부탁드립니다|구독과 좋아요 부탁드립니다',
  es: `gracias por ver el video|gracias por ver|gracias por ver este video|gracias por ver este vídeo|
    suscríbete al canal|suscríbete a mi canal|no olvides suscribirte|críbete al canal gracias|ata la próxima`,
  pt: `obrigado por assistir|obrigada por assistir|obrigado por assistir ao vídeo|obrigada por assistir ao vídeo|
    tchau|fim|é isso aí|é isso aí valeu|até a próxima|até o próximo vídeo|fui|se inscreva no canal|
    não esqueça de se inscrever|curta e se inscreva`,
  fr: `merci d'avoir regardé|merci d'avoir regardé cette vidéo|merci pour votre attention|abonnez-vous à ma chaîne|
    abonnez vous à ma chaîne|n'oubliez pas de vous abonner|ontario`,
  it: `grazie per la visione|grazie per aver guardato|iscriviti al canale|non dimenticare di iscriverti|
    metti mi piace e iscriviti`,
  de: `danke fürs zuschauen|danke für's zuschauen|danke für das zuschauen|abonniere meinen kanal|
    vergiss nicht zu abonnieren|like und abonniere`,
  nl: 'bedankt voor het kijken|abonneer je op mijn kanaal|vergeet niet te abonneren',
  pl: `dziękuje za oglądanie|dziękuję za oglądanie|subskrybuj na mój kanał|subskrybuj mój kanał|
    nie zapomnij subskrybować`,
  ro: 'să vă mulțumim pentru vizionare|să ne vedem la următoarea mea rețetă|să ne vedem în următoarea mea rețetă',
  hu: 'köszi hogy megnézted|köszönöm hogy megnézted|iratkozz fel a csatornámra',
  ca: "gràcies per veure'm|gràcies per veure'ns",
  fi: `kiitos kun katsoit|kiitos kun katsoit tehdään yhdessä uutta videoa|
    kiitos kun katsoit tämä on seuraava video kiitos|tilaa kanava`,
  sv: 'tack för mig|tack för att du tittade|prenumerera på kanalen',
  no: 'takk for at du så på|abonner på kanalen',
  da: 'tak fordi du så med',
  el: 'ευχαριστώ που παρακολουθήσατε|εγγραφείτε στο κανάλι',
  ar: 'شكرا على المشاهدة|شكرا للمشاهدة|اشترك في القناة|لا تنسى الاشتراك',
  he: 'תודה רבה|תודה על הצפייה|הירשמו לערוץ',
  fa: 'ممنون|ممنون از دیدنتون|در کانال ما عضو شوید',
  tr: 'abone ol|abone olmayı unutmayın|beğen ve abone ol|kanalıma abone ol',
  id: `terima kasih telah menonton|terima kasih kerana menonton|terima kasih sudah menonton|
    terima kasih sudah menonton jangan lupa subscribe like|terima kasih atas dukungan anda|
    sampai jumpa di video selanjutnya|sampai jumpa|jangan lupa subscribe|jangan lupa subscribe dan like`,
  vi: `hãy đăng kí kênh để ủng hộ mình nhé|hẹn đại gia đình video tiếp theo nhé|đừng quên đăng ký kênh|
    những video hấp dẫn`,
  sw: 'kwa hivyo kwa hivyo|asante kwa kutazama',
  az: 'i zlədiyiniz üçün təşəkkürlər',
  kk: 'қарай қарай|қарай қарай қарай қарай|барабанна кандидатка|барабанна кистка|барабанна кишка|барабан барабан',
  mi: 'tēnā koe',
  bn: 'তন্যবাদ দেখার জন্য',
  su: 'sampai jumpa di video berikutnya',
  yo: 'sosoko|sosokyo',
  mk: 'сеќава сеќава',
  tl: 'mag-subscribe sa aking channel',
  lv: 'paldies par skatīšanos',
  lt: 'atsargiai|ačiū kad žiūrėjote',
  et: 'aitäh vaatamast',
  cs: 'díky za sledování',
  sk: 'ďakujem za sledovanie',
  sl: 'hvala za ogled',
  sq: 'faleminderit për shikimin',
  ka: 'გმადლობთ ყურებისათვის',
  hy: 'շնորհակալ եմ դիտելու համար',
}

/** Removed wherever they form a whole sentence. */
export const HARD_ARTIFACT_PHRASES: ReadonlySet<string> = new Set(Object.values(PHRASES).flatMap(entries))

/** People really say these, so they are removed only when they stand alone and are repeated or in the wrong script. */
export const SOFT_ARTIFACT_PHRASES: ReadonlySet<string> = new Set(
  entries(`thank you|thanks|bye|goodbye|gracias|merci|obrigado|obrigada|спасибо|danke|grazie|kiitos|ευχαριστώ|
    gràcies|продолжение следует|to be continued|subscribe|suscríbete|abonnez-vous|abonniere`),
)
