interface ShownDraft {
  trialBalanceId: string;
  /** The session whose window shows the wizard. */
  session: unknown;
}

/** The upload wizards that stand open in the window, each with the draft that its user is still correcting. */
export class OpenWizards {
  readonly #sessionIdentity: () => unknown;
  readonly #drafts = new Map<string, ShownDraft>();

  constructor(sessionIdentity: () => unknown) {
    this.#sessionIdentity = sessionIdentity;
  }

  show(wizardId: string, trialBalanceId: string): void {
    this.#drafts.set(wizardId, { trialBalanceId, session: this.#sessionIdentity() });
  }

  draftOf(wizardId: string): string | undefined {
    const shown = this.#drafts.get(wizardId);
    return shown && this.#isOpen(shown) ? shown.trialBalanceId : undefined;
  }

  /** Whether a wizard still shows the draft. */
  shows(trialBalanceId: string): boolean {
    return [...this.#drafts.values()].some(
      (shown) => shown.trialBalanceId === trialBalanceId && this.#isOpen(shown),
    );
  }

  /** Gives the draft that the wizard leaves behind. */
  close(wizardId: string): string | undefined {
    const left = this.draftOf(wizardId);
    this.#drafts.delete(wizardId);
    return left;
  }

  /** Whoever signs out leaves his wizards. */
  #isOpen({ session }: ShownDraft): boolean {
    return session === this.#sessionIdentity();
  }
}
