import { KeyRound } from 'lucide-react'
import { Link } from 'react-router'
import { buttonClasses } from '../ui/Button'
import { Card } from '../ui/Card'
import { EmptyState } from '../ui/EmptyState'

export const FileTranscriptionKeyNotice = () => (
  <div className="mx-auto w-full max-w-5xl px-6 pt-2 pb-10 md:px-10">
    <Card lang="en">
      <EmptyState
        icon={KeyRound}
        title="File transcription is available when you provide your own OpenAI API key."
        description="Add a key under Advanced settings to enable uploads and transcription for longer recordings."
      >
        <Link to="/settings?tab=advanced" className={buttonClasses()}>
          Open Settings (Advanced)
        </Link>
      </EmptyState>
    </Card>
  </div>
)
