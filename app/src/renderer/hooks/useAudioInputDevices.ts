/*
 * Keeps a list of audio inputs in React state, along with an error code when listing fails, finds
 * nothing or cannot reveal names. A refresh runs on mount, on each `devicechange` event and
 * whenever the caller asks. It lists the inputs first and opens a microphone only if all labels
 * are blank, then lists again. Refreshes may overlap, so a counter lets only the newest one write
 * its result.
 */
import { useCallback, useEffect, useRef, useState } from 'react'
import type { MicrophoneDevice } from '../../services/settings'
import { isPermissionError } from '../audio/microphoneErrors'

interface DeviceList {
  devices: MicrophoneDevice[]
  errorCode?:
    | 'enumerateUnsupported'
    | 'permissionDeniedNames'
    | 'microphoneAccessFailed'
    | 'noneDetected'
    | 'enumerateFailed'
}

/** The computer's microphones, refreshed when one is plugged in or removed. */
export function useAudioInputDevices() {
  const [list, setList] = useState<DeviceList>({ devices: [] })
  const [isRefreshing, setRefreshing] = useState(false)
  const latest = useRef(0)

  const refresh = useCallback(async () => {
    const request = ++latest.current
    setRefreshing(true)
    const found = await findInputs()
    // A newer refresh has taken over and will clear `isRefreshing` itself.
    if (request !== latest.current) return
    // A result without `devices`, as after `enumerateFailed`, keeps the list already shown. The
    // old `errorCode` is not carried over, so a successful refresh clears it.
    setList(({ devices }) => ({ devices, ...found }))
    setRefreshing(false)
  }, [])

  useEffect(() => {
    void refresh()
    navigator.mediaDevices?.addEventListener('devicechange', refresh)
    return () => navigator.mediaDevices?.removeEventListener('devicechange', refresh)
  }, [refresh])

  return { ...list, isRefreshing, refresh }
}

async function findInputs(): Promise<Partial<DeviceList>> {
  if (!navigator.mediaDevices?.enumerateDevices) return { errorCode: 'enumerateUnsupported' }
  try {
    const devices = await listInputs()
    if (!devices.length) return { devices, errorCode: 'noneDetected' }
    return devices.some(({ label }) => label) ? { devices } : await revealNames(devices)
  } catch (error) {
    console.error('MicrophoneDeviceSection: Failed to list microphones', error)
    return { errorCode: 'enumerateFailed' }
  }
}

/** The browser withholds the names until a microphone has been opened once. */
async function revealNames(unnamed: MicrophoneDevice[]): Promise<DeviceList> {
  try {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true })
    // Opening the stream was only needed to unlock the labels; unstopped tracks would keep the
    // microphone in use.
    for (const track of stream.getTracks()) track.stop()
    return { devices: await listInputs() }
  } catch (error) {
    if (isPermissionError(error)) return { devices: unnamed, errorCode: 'permissionDeniedNames' }
    console.error('MicrophoneDeviceSection: Failed to reveal microphone names', error)
    return { devices: unnamed, errorCode: 'microphoneAccessFailed' }
  }
}

const listInputs = async (): Promise<MicrophoneDevice[]> =>
  (await navigator.mediaDevices.enumerateDevices())
    .filter(({ kind }) => kind === 'audioinput')
    .map(({ deviceId, label, groupId }) => ({ deviceId, label, groupId }))
