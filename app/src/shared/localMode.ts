/** What the network lock of Local mode tells the pages. */
export interface BlockedRequest {
  host: string
  /** Without the query, which can carry tokens. */
  path: string
  resourceType: string
  at: number
}

export interface LocalNetworkLockStats {
  enabled: boolean
  /** Requests blocked since launch. */
  blocked: number
  /** Newest first. */
  recent: BlockedRequest[]
}
