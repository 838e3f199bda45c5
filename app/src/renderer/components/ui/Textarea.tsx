import { fieldClasses } from './fields'
import { styled } from './styled'

export const Textarea = styled('textarea', `${fieldClasses} min-h-20 resize-none py-2`)
