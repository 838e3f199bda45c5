import i18next from 'i18next'
import { toast } from 'sonner'

/** Shows an error toast when the save fails. Returns whether it succeeded. */
export async function saveOrReport(save: () => unknown): Promise<boolean> {
  try {
    await save()
    return true
  } catch (error) {
    console.error('Auto-save error:', error)
    toast.error(i18next.t('settings:page.saveErrorToast'))
    return false
  }
}
