import { useState } from 'react'
import { createAudioRecorder } from '../audio/audioRecorder'

/** Creates one recorder for the lifetime of the component. */
export const useAudioRecorder = () => useState(() => createAudioRecorder())[0]
