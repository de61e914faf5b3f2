import { useStore } from 'zustand'
import { subscribeWithSelector } from 'zustand/middleware'
import { createStore } from 'zustand/vanilla'
import { initialShellState, type ShellState } from './shell-state'

/**
 * The page's one store. Actions are plain functions that read it again after every wait, and write fields that
 * belong together in one call: subscribers see every state in between.
 */
export const shell = createStore<ShellState>()(subscribeWithSelector(initialShellState))

/** Redraws a component when the selected value changes. Select single values, not new objects. */
export function useShell<Value>(select: (state: ShellState) => Value): Value {
  return useStore(shell, select)
}
