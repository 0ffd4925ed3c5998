import { z } from 'zod'

// Must run before the first schema is created, which reads the setting then. Compiling code for each schema is slow on
// the phone's engine.
z.config({ jitless: true })
