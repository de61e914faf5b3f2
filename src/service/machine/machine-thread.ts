import { topProcesses } from '../../domain/machines/system-details'
import { answerCalls } from '../threads/answer-calls'
import { readMachineFacts } from './machine-facts'
import { listProcesses } from './processes'

const MOST_LISTED = 30

/** There may be thousands of processes, each with a file of its own, and a hundred cores. */
const calls = {
  readMachineFacts,
  async listHeavyProcesses() {
    const processes = await listProcesses()
    const orders = ['cpu', 'memory'] as const
    return [...new Set(orders.flatMap(order => topProcesses(processes, order, MOST_LISTED)))]
  },
}

export type MachineCalls = typeof calls

answerCalls(calls)
