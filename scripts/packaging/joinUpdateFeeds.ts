import { parseUpdateInfo } from 'electron-updater/out/providers/Provider.js'

/**
 * The packager describes one processor's files in each `latest-mac.yml`, but all Macs read the same one. Returns a feed
 * with the files of all of them. It is JSON, which is also YAML.
 */
export function joinUpdateFeeds(feeds: string[]): string {
  const descriptions = feeds.map((feed) => parseUpdateInfo(feed, 'latest-mac.yml', new URL('file:///latest-mac.yml')))
  return JSON.stringify({ ...descriptions[0], files: descriptions.flatMap(({ files }) => files) }, null, 2)
}
