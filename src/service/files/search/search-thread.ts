/*
 * Runs both searches in a thread, where their synchronous reads block nobody else.
 */
import { answerCalls } from '../../threads/answer-calls'
import { findCode } from './find-code'
import { findFiles } from './find-files'

const calls = { findFiles, findCode }

export type SearchCalls = typeof calls

answerCalls(calls)
