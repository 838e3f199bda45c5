import { styled } from './styled'

/** A placeholder for content that is still loading. */
export const Skeleton = styled('div', 'h-4 rounded-md bg-marked motion-safe:animate-pulse')
