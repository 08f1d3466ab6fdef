interface Draft {
  id: string;
  periodId: string;
  status: string;
  createdAt: string;
}

interface Run {
  periodId: string;
  startedAt: string;
}

/**
 * The newest draft of a period that came after its latest run: the analysis no longer shows what was read last. Both
 * lists come newest first.
 */
export function newerDraft<Mizan extends Draft>(
  trialBalances: readonly Mizan[],
  runs: readonly Run[],
  periodId: string,
): Mizan | undefined {
  const run = runs.find((candidate) => candidate.periodId === periodId);
  const draft = trialBalances.find((mizan) => mizan.periodId === periodId && mizan.status === 'taslak');
  return draft && (!run || draft.createdAt > run.startedAt) ? draft : undefined;
}
