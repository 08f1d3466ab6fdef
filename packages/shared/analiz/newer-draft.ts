interface Draft {
  id: string;
  periodId: string;
  status: string;
  createdAt: string;
}

interface Run {
  periodId: string;
  trialBalanceId: string;
  startedAt: string;
}

/**
 * The newest draft of a period, where its latest run was made from an older trial balance: the analysis doesn't show
 * what was read last. Both lists come newest first.
 */
export function newerDraft<Mizan extends Draft>(
  trialBalances: readonly Mizan[],
  runs: readonly Run[],
  periodId: string,
): Mizan | undefined {
  const run = runs.find((candidate) => candidate.periodId === periodId);
  const draft = trialBalances.find((mizan) => mizan.periodId === periodId && mizan.status === 'taslak');
  const analysed = trialBalances.find(({ id }) => id === run?.trialBalanceId);
  return draft && (!run || draft.createdAt > (analysed?.createdAt ?? run.startedAt)) ? draft : undefined;
}
