import { type OnboardingState, onboardingStateFrom } from '../../domain/preferences/onboarding'
import { readIntactFile, writeStoreFile } from '../../infrastructure/store-file'

/** Keeps what this installation was asked and shown. A damaged file counts as none. */
export class AppOnboardingStore {
  constructor(private readonly path: string) {}

  read(): OnboardingState {
    return onboardingStateFrom(readIntactFile(this.path))
  }

  update(change: Partial<OnboardingState>): void {
    writeStoreFile(this.path, { ...this.read(), ...change })
  }
}
