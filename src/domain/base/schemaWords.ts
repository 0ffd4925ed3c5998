import { z } from 'zod'
import { standardMessage } from './messages'

// The index imports this module for its effect and passes nothing of it on: a release runs a module from which it also
// passes names on only when one of them is used, and the first refused form would speak the library's words.
// Other programs in the process may bring their own copy of the library, which sets the language of all.
z.config({ customError: (issue) => standardMessage(issue) })
