/*
 * Puts the glossary together: the sharing switch, one or two lists, and the dialogs to add, edit
 * and delete. The settings hooks supply the data, and changes go through `glossaryChanges` to the
 * stored lists. A row or button opens a dialog with a target that records the tab and the term,
 * and the dialog's callbacks act on that target.
 */
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import {
  getCustomGlossary,
  getLiveSttGlossaryEnabled,
  getSmartGlossary,
  saveLiveSttGlossaryEnabled,
} from '../../../services/settings/glossarySettings'
import { excerpt } from '../../../utils/cutText'
import { Page } from '../../components/layout/Page'
import { Button } from '../../components/ui/Button'
import { Card } from '../../components/ui/Card'
import { ConfirmDialog } from '../../components/ui/ConfirmDialog'
import { HelpPopover } from '../../components/ui/HelpPopover'
import { SwitchCard } from '../../components/ui/SwitchCard'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '../../components/ui/Tabs'
import { useDialog } from '../../hooks/useDialog'
import { useProviderMode } from '../../hooks/useProviderMode'
import { useSetting } from '../../hooks/useSetting'
import { useStableHandlers } from '../../hooks/useStableHandlers'
import { ManualReplacementDialog, SmartTermDialog } from './GlossaryDialogs'
import { ManualReplacementList, SmartGlossaryList } from './GlossaryLists'
import { deleteReplacement, deleteTerm, saveReplacement, saveTerm } from './glossaryChanges'

type Tab = 'smart' | 'manual'

export function GlossaryPage() {
  const { t } = useTranslation('glossary')
  const isLocal = useProviderMode() === 'local'
  const isShared = useSetting(getLiveSttGlossaryEnabled)
  const terms = useSetting(getSmartGlossary)
  // Keyed by the normalised heard text, with the replacement as the value.
  const replacements = useSetting(getCustomGlossary)
  const [chosenTab, setChosenTab] = useState<Tab>('smart')
  const editDialog = useDialog<{ tab: Tab; term?: string }>()
  const deleteDialog = useDialog<{ tab: Tab; term: string }>()

  // Manual replacements can be reached in Local mode or while sharing is off. Otherwise the page
  // shows only the smart list.
  const hasTabs = isLocal || !isShared
  // `chosenTab` may still be "manual" when the tabs are hidden, so it is overruled here.
  const tab = hasTabs ? chosenTab : 'smart'
  // An empty list brings its own add button, so the one in the header is left out.
  const isEmpty = (tab === 'smart' ? terms : Object.keys(replacements)).length === 0
  // The lists are memoised, and new functions on each render would defeat that. Each target
  // includes the tab, because the form and the deletion depend on it after the click.
  const actions = useStableHandlers({
    onAdd: () => editDialog.open({ tab }),
    onEdit: (term: string) => editDialog.open({ tab, term }),
    onDelete: (term: string) => deleteDialog.open({ tab, term }),
  })
  // Built ahead of the markup because it goes into a tab panel when there are tabs, and straight
  // onto the page when there are none.
  const list = (
    <Card>
      {tab === 'smart' ? (
        <SmartGlossaryList terms={terms} {...actions} />
      ) : (
        <ManualReplacementList replacements={replacements} {...actions} />
      )}
    </Card>
  )

  // Going back to the smart tab here means that switching sharing off later starts there too, not
  // on a manual tab chosen earlier.
  function share(isOn: boolean) {
    if (isOn) setChosenTab('smart')
    saveLiveSttGlossaryEnabled(isOn)
  }

  function confirmDelete() {
    if (!deleteDialog.target) return
    // This `tab` shadows the page's own: the target says which list the term came from.
    const { tab, term } = deleteDialog.target
    if (tab === 'smart') deleteTerm(term)
    else deleteReplacement(term)
  }

  // Undefined when adding. When editing, it is both the form's first text and the name by which
  // the save functions find the old entry.
  const edited = editDialog.target?.term
  // Shared by both forms. `key` is passed separately, since React does not hand it on as a prop; a
  // new one remounts the form and so discards what was typed.
  const form = { open: editDialog.isOpen, onClose: editDialog.close, initialTerm: edited }
  return (
    <Page
      title={t('page.title')}
      description={t(hasTabs ? 'page.description' : 'page.smartHelp')}
      help={<GlossaryHelp isLocal={isLocal} />}
    >
      {!isLocal && (
        <SwitchCard
          id="glossary-sharing"
          label={t('page.liveSttGlossary.title')}
          checked={isShared}
          onCheckedChange={share}
          help={
            <HelpPopover label={t('page.liveSttGlossary.helpAria')} docs="core/glossary#smart-glossary">
              {t('page.liveSttGlossary.description')}
            </HelpPopover>
          }
        />
      )}
      <Tabs value={tab} onValueChange={(value) => setChosenTab(value as Tab)} className="flex flex-col gap-3">
        <div className="flex min-h-9 flex-wrap items-center justify-between gap-3">
          {hasTabs ? (
            <TabsList aria-label={t('page.title')}>
              <TabsTrigger value="smart">{t('page.tabs.smart')}</TabsTrigger>
              <TabsTrigger value="manual">{t('page.tabs.manual')}</TabsTrigger>
            </TabsList>
          ) : (
            <h2 className="text-base font-semibold tracking-tight">{t('page.tabs.smart')}</h2>
          )}
          {!isEmpty && (
            <Button size="sm" onClick={actions.onAdd}>
              <Plus />
              {t(tab === 'smart' ? 'page.actions.addTerm' : 'page.actions.addReplacement')}
            </Button>
          )}
        </div>
        {hasTabs ? (
          <TabsContent value={tab} className="mt-0">
            {list}
          </TabsContent>
        ) : (
          list
        )}
      </Tabs>

      {editDialog.target?.tab === 'manual' ? (
        <ManualReplacementDialog
          key={editDialog.key}
          {...form}
          initialReplacement={edited && replacements[edited]}
          replacements={replacements}
          onSave={(entry) => saveReplacement(entry, edited)}
        />
      ) : (
        <SmartTermDialog key={editDialog.key} {...form} onSave={(term) => saveTerm(term, edited)} />
      )}
      <ConfirmDialog
        destructive
        open={deleteDialog.isOpen}
        title={t('deleteDialog.title')}
        message={t('deleteDialog.description', { term: excerpt(deleteDialog.target?.term ?? '') })}
        cancelText={t('deleteDialog.cancel')}
        confirmText={t('deleteDialog.confirm')}
        onClose={deleteDialog.close}
        onConfirm={confirmDelete}
      />
    </Page>
  )
}

/**
 * Local mode explains both lists and adds a note of its own. The other modes get a single text.
 */
function GlossaryHelp({ isLocal }: { isLocal: boolean }) {
  const { t } = useTranslation('glossary', { keyPrefix: 'page' })
  return (
    <HelpPopover label={t('helpAria')} docs="core/glossary">
      {isLocal ? (
        <>
          <p>
            <span className="font-medium">{t('tabs.smart')}:</span> {t('smartHelp')}
          </p>
          <p>
            <span className="font-medium">{t('tabs.manual')}:</span> {t('manualHelp')}
          </p>
          <p>{t('localGlossary.description')}</p>
        </>
      ) : (
        t('helpTooltip')
      )}
    </HelpPopover>
  )
}
