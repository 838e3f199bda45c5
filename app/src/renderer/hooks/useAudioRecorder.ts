import { useState } from 'react'
import { createAudioRecorder } from '../audio/audioRecorder'

/** The main window's recorder, one for the life of the component. */
export const useAudioRecorder = () => useState(() => createAudioRecorder())[0]
