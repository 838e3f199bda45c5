import { expect, it } from 'vitest'
import { applySmartGlossaryCorrections } from './smartGlossaryMatcher'

const corrected: [term: string | string[], text: string, expected: string][] = [
  // Split, written together or in another case.
  ['расфокус', 'Это рас фокус курсора.', 'Это расфокус курсора.'],
  ['PostgreSQL', 'We use Postgre SQL here.', 'We use PostgreSQL here.'],
  ['HbA1c', 'Der HbA 1c Wert.', 'Der HbA1c Wert.'],
  ['GitHub', 'Push it to git-hub today.', 'Push it to GitHub today.'],
  ['Visual Studio Code', 'Open visual studio code.', 'Open Visual Studio Code.'],
  ['Windows 11', 'On windows11 it works.', 'On Windows 11 it works.'],
  ['Node.js', 'We run node.js, node js and nodejs.', 'We run Node.js, Node.js and Node.js.'],
  ["O'Brien", 'Ask obrien or o brien.', "Ask O'Brien or O'Brien."],
  [' GitHub ', 'On github.', 'On GitHub.'],
  ["O'Brien", "Ask o'brien.", "Ask O'Brien."],
  // Misspelt.
  ['Metoprolol', 'Er nimmt Metropolol täglich.', 'Er nimmt Metoprolol täglich.'],
  ['Torasemid', 'Torasemit 10 mg.', 'Torasemid 10 mg.'],
  ['Läsion', 'Eine Lasion im Bild.', 'Eine Läsion im Bild.'],
  ['Sauerstoffsättigung', 'Sauerstoffssättigung 96 Prozent', 'Sauerstoffsättigung 96 Prozent'],
  ['Visual Studio Code', 'Open Visual Studio Cod now.', 'Open Visual Studio Code now.'],
  // The term's own punctuation is not doubled; each side is handled separately.
  ['C++', 'We write c++ and C++.', 'We write C++ and C++.'],
  ['.NET', 'Use .net or the net framework.', 'Use .NET or the .NET framework.'],
  ['"Ada"', 'Ask "ada about it.', 'Ask "Ada" about it.'],
  ['Yahoo!', 'On yahoo! or yahoo?', 'On Yahoo! or Yahoo!?'],
  // Earlier terms win, but an exact match beats a near one.
  [['GitHub', 'GITHUB'], 'on github', 'on GitHub'],
  [['C++', 'C#', 'R'], 'c# and r', 'C# and R'],
  [['__proto__', 'constructor'], 'the Constructor', 'the constructor'],
]
it.each(corrected)('with %j corrects %j', (term, text, expected) => {
  expect(applySmartGlossaryCorrections(text, [term].flat())).toBe(expected)
})

const kept: [term: unknown, text: string][] = [
  // Neighbours are not swallowed.
  ['Sauerstoffsättigung', 'Die Temperatur beträgt 38,6 Grad. Sauerstoffsättigung 96 Prozent.'],
  ['Metoprolol', 'Er nimmt Metoprolol, 5 mg.'],
  ['Kreatinin', 'Der Wert ist 2, Kreatinin 1,4.'],
  ['Kubernetes', 'We do not use Kubernetes here.'],
  ['расфокус', 'Это не расфокус.'],
  // Punctuation and line breaks separate words, and digits must match.
  ['расфокус', 'Это раз. Фокус потом.'],
  ['GitHub', 'Run git, hub is down. git\nhub git - hub'],
  ['HbA1c', 'Wert HbA2c.'],
  ['Windows 11', 'Windows 10 is installed.'],
  // A word with the opposite meaning is not a misspelling.
  ['möglich', 'Das ist unmöglich.'],
  ['unmöglich', 'Das ist möglich.'],
  ['symptomatisch', 'Der Patient ist asymptomatisch.'],
  ['Hypertonie', 'Bekannte Hypotonie.'],
  ['Hypoglykämie', 'Bekannte Hyperglykämie.'],
  ['возможно', 'Это невозможно.'],
  ['гипертония', 'У него гипотония.'],
  // A possessive ending or an elided article is not a misspelling.
  ['Katrin', "Read Katrin's report."],
  ['Aspirine', "Prends de l'Aspirine."],
  ['Visual Studio', "Open Visual Studio's settings."],
  [['ID', 'Shell', 'Well'], "I'd say she'll come, and we'll see."],
  // Nor is another form of the term.
  ['Container', 'Both containers are full.'],
  ['Müller', 'Müllers Hund'],
  ['Schneider', 'Er schneidet das Brot, wir schneiden es auch.'],
  ['Patient', 'Die Patienten warten.'],
  ['Projekt', 'Die Projekte laufen.'],
  ['Контейнер', 'Все контейнеры полные.'],
  ['Visual Studio', 'Two visual studios opened.'],
  // A short word that differs in one letter is another word.
  ['schön', 'Das ist schon da.'],
  ['würde', 'Er wurde entlassen.'],
  ['à', 'Il y a une lésion.'],
  ['C++', 'Vitamin C and plan C.'],
  [['Millimol', 'Millimeter'], 'Millimeter und Millimol'],
  [[null, 5, '', ' ', '+++'], 'Hello + 5'],
]
it.each(kept)('with %j keeps %j', (term, text) => {
  expect(applySmartGlossaryCorrections(text, [term].flat())).toBe(text)
})
