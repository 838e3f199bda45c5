import { productAddresses } from '../../shared/serviceAddresses'
import { ExternalLink } from './ui/ExternalLink'

/** Renders plain text if the deployment has no website. */
export function LegalLink({ path, children }: { path: 'terms' | 'privacy'; children: string }) {
  if (!productAddresses.website) return children
  return (
    <ExternalLink href={`${productAddresses.website}/${path}`} className="underline">
      {children}
    </ExternalLink>
  )
}
