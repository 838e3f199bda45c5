import { styled } from './styled'

/** Holds the place of something that is still loading. */
export const Skeleton = styled('div', 'h-4 rounded-md bg-marked motion-safe:animate-pulse')
