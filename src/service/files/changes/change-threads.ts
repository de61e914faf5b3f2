/*
 * Shares one `SpareThreads` instance, through which callers run long tree changes.
 */
import { SpareThreads } from '../../threads/spare-threads'
import type { ChangeCalls } from './changes-thread'
import threadSource from './changes-thread?thread'

export const changeThreads = new SpareThreads<ChangeCalls>(threadSource)
