/** Which deployment of the managed cloud this account's requests go to. */
import { managedCloudAddresses } from '../../shared/serviceAddresses'
import { withLimit } from '../../utils/withLimit'
import { readOwnDeviceProfile } from '../account/deviceProfile'
import { getProfile } from '../account/supabaseUser'
import { IS_DEVELOPMENT_RUNTIME } from '../config'
import { raise } from '../windowEvents'
import { storageGetItem, storageSetItem } from './storageNamespace'

const DEV_EU_CLOUD_RUN_URL_STORAGE_KEY = 'vudedir_dev_eu_cloud_run_url'

/** A copy of the profile's region, used while the profile cannot be read. */
const STORAGE_KEY = 'preferredRegion'

/** Without it, an EU account would be routed to the global deployment while its profile cannot be read. */
export function getKeptRegion(): string | null {
  return readOwnDeviceProfile()?.region_preference || storageGetItem(STORAGE_KEY)
}

/** Without a valid session, the profile can take a minute to fail, and a dictation is waiting. */
const PROFILE_WAIT_MS = 1000

const EUROPEAN_REGIONS = ['european', 'europe', 'eu']

/** A developer's override of the deployment on this device. */
function getDevelopmentUrl(): string | undefined {
  const { hostingDomain } = managedCloudAddresses
  if (!IS_DEVELOPMENT_RUNTIME || !hostingDomain) return
  const chosen = window.localStorage.getItem(DEV_EU_CLOUD_RUN_URL_STORAGE_KEY)?.trim().toLowerCase()
  const isDeployment =
    chosen?.endsWith(`.${hostingDomain.toLowerCase()}`) && /^https:\/\/([a-z\d-]+\.)+[a-z\d-]+$/.test(chosen)
  return isDeployment ? chosen : undefined
}

export function getCloudRunUrls(): { us: string; eu: string } {
  const { us, eu } = managedCloudAddresses
  return { us, eu: getDevelopmentUrl() ?? eu }
}

export async function getPreferredRegion(): Promise<string> {
  try {
    const reading = getProfile()
    const { profile } = await (getKeptRegion() ? withLimit('The profile', PROFILE_WAIT_MS, reading) : reading)
    const region = profile?.region_preference
    if (region) {
      console.log('🔍 [CloudRun] Region from Supabase profile:', region)
      return region
    }
  } catch (error) {
    if ((error as Error | null)?.message === 'Not authenticated')
      console.info('🔍 [CloudRun] Region profile unavailable before auth hydration; using storage fallback.')
    else console.warn('⚠️ [CloudRun] Failed to fetch region from Supabase profile', error)
  }
  const kept = getKeptRegion()
  console.log('🔍 [CloudRun] Region from storage fallback:', kept)
  return kept || 'global'
}

export async function getActiveCloudRunUrl(): Promise<string> {
  const chosen = getDevelopmentUrl()
  if (chosen) {
    console.log('🎯 [CloudRun] Active dev override URL:', chosen)
    return chosen
  }
  const region = await getPreferredRegion()
  const { us, eu } = getCloudRunUrls()
  const address = EUROPEAN_REGIONS.includes(region) ? eu : us
  console.log(`🎯 [CloudRun] Active URL for ${region}:`, address)
  return address
}

export function setPreferredRegion(region?: string): void {
  storageSetItem(STORAGE_KEY, region)
  raise('vudedir:preferred-region-changed', region)
  raise('preferred-region-changed', region)
}
