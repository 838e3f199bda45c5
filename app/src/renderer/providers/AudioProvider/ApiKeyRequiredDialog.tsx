import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '../../components/ui/AlertDialog'

interface Props {
  open: boolean
  onClose: () => void
}

export const ApiKeyRequiredDialog = ({ open, onClose }: Props) => (
  <AlertDialog open={open} onOpenChange={(isOpen) => !isOpen && onClose()}>
    <AlertDialogContent>
      <AlertDialogHeader>
        <AlertDialogTitle>OpenAI API Key Required</AlertDialogTitle>
        <AlertDialogDescription>
          No OpenAI API key is available. Please add your own key in Settings → API Keys.
        </AlertDialogDescription>
      </AlertDialogHeader>
      <AlertDialogFooter>
        <AlertDialogCancel>Cancel</AlertDialogCancel>
        <AlertDialogAction onClick={() => window.desktopAPI.openSettingsPanel('/settings?tab=advanced')}>
          Go to Settings
        </AlertDialogAction>
      </AlertDialogFooter>
    </AlertDialogContent>
  </AlertDialog>
)
