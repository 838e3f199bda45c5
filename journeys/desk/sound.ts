import { execFile } from 'node:child_process'
import { existsSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { startProgram } from './programs'
import { until } from './until'

const run = promisify(execFile)

const MICROPHONE = [
  'module-remap-source',
  'master=voice.monitor',
  'source_name=microphone',
  'source_properties=device.description=Microphone',
]

/**
 * Virtual speakers, and a microphone that picks up whatever is played to the device "voice". Returns the value for
 * PULSE_SERVER.
 */
export async function startSound(environment: NodeJS.ProcessEnv, folder: string) {
  const socket = join(folder, 'sound')
  const settings = join(folder, 'sound.pa')
  // Browsers do not list monitors as microphones, so the monitor is remapped to a source. The loopback keeps both sinks
  // awake: an idle one takes up to two seconds to start. The socket is created last, so it signals readiness.
  writeFileSync(
    settings,
    `load-module module-null-sink sink_name=speakers
load-module module-null-sink sink_name=voice
load-module ${MICROPHONE.join(' ')}
load-module module-loopback source=voice.monitor sink=speakers latency_msec=20
set-default-sink speakers
set-default-source microphone
load-module module-native-protocol-unix auth-anonymous=1 socket=${socket}
`,
  )
  const quiet = ['--daemonize=no', '--use-pid-file=no', '--exit-idle-time=-1', '--realtime=no', '--high-priority=no']
  startProgram('pulseaudio', ['-n', '-F', settings, ...quiet], { env: environment, stdio: 'ignore' })
  await until('the sound server', () => existsSync(socket))
  return `unix:${socket}`
}

export const createMicrophone = (environment: NodeJS.ProcessEnv, folder: string) => ({
  /** Plays a sound file into the microphone and resolves when it ends. */
  async hear(soundFile: string) {
    await run('paplay', ['--device=voice', soundFile], { env: environment })
  },
  /** Speaks a sentence with a synthetic voice. */
  async hearSentence(sentence: string) {
    const file = join(folder, 'sentence.wav')
    await run('flite', ['-voice', 'slt', '-t', sentence, '-o', file])
    await this.hear(file)
  },
  /** A second microphone, which is not the system's default. */
  async plugInHeadset() {
    const load = (...module: string[]) => run('pactl', ['load-module', ...module], { env: environment })
    await load('module-null-sink', 'sink_name=headset')
    await load('module-remap-source', 'master=headset.monitor', 'source_properties=device.description=Headset')
    await load('module-loopback', 'source=headset.monitor', 'sink=speakers', 'latency_msec=20')
    return { hear: (soundFile: string) => run('paplay', ['--device=headset', soundFile], { env: environment }) }
  },
  async unplug() {
    await run('pactl', ['unload-module', 'module-remap-source'], { env: environment })
  },
  async plugIn() {
    await run('pactl', ['load-module', ...MICROPHONE], { env: environment })
  },
})
