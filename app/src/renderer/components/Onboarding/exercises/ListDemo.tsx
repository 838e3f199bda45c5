/*
 * Shows a channel with one earlier post and a composer for writing more. Composer reports each
 * text change, and any text that isn't blank calls onComplete, so the exercise counts as complete
 * before anything is sent. Sending only appends the text to the local posts, which are lost on
 * unmount.
 */
import { Hash } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { twMerge } from 'tailwind-merge'
import { StageCard } from '../StepLayout'
import { ChatLog } from './Chat'
import { Composer } from './PracticeField'

/**
 * onComplete can run many times, once for each change that leaves text in the field, so the caller
 * must tolerate repeats.
 */
export function ListDemo({ onComplete }: { onComplete: () => void }) {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.demos.slack' })
  // Posts are only appended, so the list length serves as a unique id: 0, then 1, and so on.
  const [posts, setPosts] = useState<{ id: number; text: string }[]>([])
  return (
    <StageCard className="flex h-103 flex-col">
      <h2 className="flex items-center gap-1.5 border-b bg-canvas px-5 py-3 font-semibold">
        <Hash className="size-4 text-accent-text" />
        {t('channel')}
      </h2>
      <ChatLog>
        <Post author={t('previousAuthor')} time={t('previousTime')} text={t('previousMessage')} />
        {posts.map(({ id, text }) => (
          <Post key={id} author={t('you')} text={text} isOwn />
        ))}
      </ChatLog>
      <Composer
        aria-label={t('composerAria')}
        placeholder={t('placeholder')}
        className="min-h-28 leading-6"
        onText={(text) => text.trim() && onComplete()}
        onSend={(text) => setPosts([...posts, { id: posts.length, text }])}
      />
    </StageCard>
  )
}

/**
 * The avatar shows the first character of the author's name. Line breaks in the text are kept.
 */
const Post = ({ author, time, text, isOwn }: { author: string; time?: string; text: string; isOwn?: boolean }) => (
  <div className="flex gap-3 p-1">
    <span
      aria-hidden
      className={twMerge(
        'grid size-10 shrink-0 place-content-center rounded-lg bg-success-text/15 font-semibold text-success-text',
        isOwn && 'bg-accent/15 text-accent-text',
      )}
    >
      {author[0]}
    </span>
    <div>
      <p className="font-semibold">
        {author} <span className="ml-1 text-xs font-normal text-muted">{time}</span>
      </p>
      <p className="wrap-anywhere whitespace-pre-wrap">{text}</p>
    </div>
  </div>
)
