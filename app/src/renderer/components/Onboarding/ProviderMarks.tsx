/** The marks that the providers ask for on their sign-in buttons. */

export const GoogleMark = () => (
  <svg viewBox="0 0 48 48" aria-hidden="true">
    <path
      fill="#4285f4"
      d="M46.5 24.5c0-1.6-.1-3.1-.4-4.5H24v9h12.7c-.6 2.9-2.2 5.4-4.7 7v5.9h7.6c4.4-4.1 6.9-10.1 6.9-17.4z"
    />
    <path
      fill="#34a853"
      d="M24 47.5c6.3 0 11.7-2.1 15.6-5.7L32 36c-2.1 1.4-4.8 2.3-8 2.3-6.1 0-11.3-4.1-13.1-9.7H3v6.1C6.9 42.4 14.8 47.5 24 47.5z"
    />
    <path
      fill="#fbbc05"
      d="M10.9 28.6c-.5-1.4-.7-2.9-.7-4.6s.3-3.1.7-4.6v-6.1H3C1.4 16.5.5 20.1.5 24s.9 7.5 2.5 10.7l7.9-6.1z"
    />
    <path
      fill="#ea4335"
      d="M24 9.7c3.4 0 6.5 1.2 9 3.5l6.7-6.7C35.7 2.7 30.3.5 24 .5 14.8.5 6.9 5.6 3 13.3l7.9 6.1C12.7 13.8 17.9 9.7 24 9.7z"
    />
  </svg>
)

/** A character of the typeface that macOS brings, and the button exists there only. */
export const AppleMark = () => (
  <span aria-hidden="true" className="font-[system-ui] text-lg leading-none">
    {'\uf8ff'}
  </span>
)
