import { formatAnswerText, formatEmailText } from '../../../shared/text/answerFormatting'

/** Three backticks and the rest of their line, which names the language. */
const FENCE = /```[^\n]*\n?/

/** A model's answer is untrusted: it is drawn as plain text and code blocks, never as HTML or links. */
export function AskAnswerText({ text, email = false }: { text: string; email?: boolean }) {
  const pieces = (email ? formatEmailText(text) : formatAnswerText(text)).split(FENCE)
  return (
    <div className="cursor-text leading-relaxed wrap-anywhere whitespace-pre-wrap select-text">
      {pieces.map((piece, index) => {
        const key = `${index}`
        return index % 2 ? (
          <pre
            key={key}
            className="my-1 rounded-lg bg-marked px-3 py-2 font-mono text-xs leading-5 whitespace-pre-wrap"
          >
            {piece.replace(/\n$/, '')}
          </pre>
        ) : (
          <div key={key} dir="auto">
            {piece}
          </div>
        )
      })}
    </div>
  )
}
