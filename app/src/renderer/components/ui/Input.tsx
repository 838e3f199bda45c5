/*
 * A text input with the shared field classes, 2.25rem high.
 */
import { fieldClasses } from './fields'
import { styled } from './styled'

export const Input = styled('input', `${fieldClasses} h-9`)
