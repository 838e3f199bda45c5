/*
 * Maps the main window's paths to its pages, with each page's code behind a dynamic import.
 * Opening a path renders its lazy component, which suspends up to the one Suspense boundary around
 * the routes until the import is done. A path that matches no route leads to Home.
 */
import { type ComponentType, lazy, Suspense } from 'react'
import { Navigate, Route, Routes } from 'react-router'
import { LoadingIndicator } from './components/LoadingIndicator'
import { LocalModeFeatureGate } from './components/LocalModeFeatureGate'

/** A page is loaded when it is first opened, so that start-up does not grow with the pages. */
const lazyPage = <Name extends string>(name: Name, load: () => Promise<Record<NoInfer<Name>, ComponentType>>) =>
  lazy<ComponentType>(async () => ({ default: (await load())[name] }))

/**
 * These constants must stay at module level: calling lazy during a render would make a new
 * component type each time and remount the page. The name is checked against the module's exports,
 * so a renamed page is a type error here and not an undefined component at run time.
 */
const AskMemoryEditor = lazyPage('AskMemoryEditor', () => import('./pages/AskMemory/AskMemoryEditor'))
const GlossaryPage = lazyPage('GlossaryPage', () => import('./pages/Glossary/GlossaryPage'))
const PromptLibraryPage = lazyPage('PromptLibraryPage', () => import('./pages/PromptLibrary/PromptLibraryPage'))
const VoiceCommandsPage = lazyPage('VoiceCommandsPage', () => import('./pages/VoiceCommands/VoiceCommandsPage'))
const HomePage = lazyPage('HomePage', () => import('./pages/Home/HomePage'))
const UsageInsightsRoute = lazyPage('UsageInsightsRoute', () => import('./pages/Usage/UsageInsightsRoute'))
const FileTranscriptionPage = lazyPage(
  'FileTranscriptionPage',
  () => import('./components/FileTranscription/FileTranscriptionPage'),
)
const HistoryPage = lazyPage('HistoryPage', () => import('./pages/History/HistoryPage'))
const SettingsPage = lazyPage('SettingsPage', () => import('./pages/Settings/SettingsPage'))
const ServiceModesPage = lazyPage('ServiceModesPage', () => import('./pages/ServiceModes/ServiceModesPage'))

/** The main window's pages. The tray menu and other windows' notices link to these paths too. */
export function AppRouter() {
  // The catch-all route replaces the history entry. With a plain push, going back would reach the
  // unknown path and be redirected again. The gate is inside the memory route, so the path exists
  // in every mode and the gate decides what is shown there.
  return (
    <Suspense fallback={<LoadingIndicator />}>
      <Routes>
        <Route path="/" element={<HomePage />} />
        <Route path="/file-transcription" element={<FileTranscriptionPage />} />
        <Route path="/usage" element={<UsageInsightsRoute />} />
        <Route path="/history" element={<HistoryPage />} />
        <Route path="/prompts" element={<PromptLibraryPage />} />
        <Route path="/glossary" element={<GlossaryPage />} />
        <Route path="/commands" element={<VoiceCommandsPage />} />
        <Route
          path="/memory"
          element={
            <LocalModeFeatureGate feature="memory">
              <AskMemoryEditor />
            </LocalModeFeatureGate>
          }
        />
        <Route path="/settings" element={<SettingsPage />} />
        <Route path="/providers" element={<ServiceModesPage />} />
        <Route path="*" element={<Navigate to="/" replace />} />
      </Routes>
    </Suspense>
  )
}
