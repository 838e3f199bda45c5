import { Tabs as Package } from 'radix-ui'
import type { ComponentProps } from 'react'
import { styled } from './styled'

export const Tabs = Package.Root
export const TabsList = styled(Package.List, 'inline-flex flex-wrap items-center gap-0.5 rounded-lg bg-marked p-1')
export const TabsTrigger = styled(
  Package.Trigger,
  'app-button inline-flex min-h-7 items-center gap-2 rounded-md px-3 font-medium whitespace-nowrap text-muted select-none hover:text-text disabled:pointer-events-none disabled:opacity-50 data-[state=active]:bg-raised data-[state=active]:text-text data-[state=active]:shadow-sm',
)
const Content = styled(Package.Content, 'mt-5')

/** Every panel has controls of its own, so Tab goes straight to them. */
export const TabsContent = (props: ComponentProps<typeof Content>) => <Content tabIndex={-1} {...props} />
