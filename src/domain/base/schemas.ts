import { z } from 'zod'

// Before the first schema is made, which keeps what holds then: the phone's engine would take long to compile a
// program for each.
z.config({ jitless: true })
