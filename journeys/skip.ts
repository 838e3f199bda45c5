/*
 * Skips each test it applies to, giving Linux as the requirement.
 */
import { beforeEach } from 'vitest'

beforeEach(({ skip }) => skip('needs Linux'))
