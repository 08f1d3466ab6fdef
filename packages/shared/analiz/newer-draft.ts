import { ACCOUNT_LINE_KINDS } from './trial-balance.ts';

interface Draft {
  id: string;
  periodId: string;
  status: string;
  createdAt: string;
  detectedKind: string;
  rowCount: number;
  totalDebitMinor: number;
  totalCreditMinor: number;
}

interface Run {
  periodId: string;
  trialBalanceId: string;
  startedAt: string;
}

const isMizan = ({ detectedKind }: Draft) => ACCOUNT_LINE_KINDS.some((kind) => kind === detectedKind);

/** Read after the year was closed: an analysis of it would find nothing. */
const isClosed = ({ rowCount, totalDebitMinor, totalCreditMinor }: Draft) =>
  rowCount > 0 && totalDebitMinor === 0 && totalCreditMinor === 0;

/**
 * The newest draft of a period, where its latest run was made from an older trial balance: the analysis doesn't show
 * what was read last. A tax return or a printed statement takes no trial balance's place. Both lists come newest first.
 */
export function newerDraft<Mizan extends Draft>(
  trialBalances: readonly Mizan[],
  runs: readonly Run[],
  periodId: string,
): Mizan | undefined {
  const run = runs.find((candidate) => candidate.periodId === periodId);
  const draft = trialBalances.find(
    (mizan) =>
      mizan.periodId === periodId && mizan.status === 'taslak' && (isMizan(mizan) ? !isClosed(mizan) : !run),
  );
  const analysed = trialBalances.find(({ id }) => id === run?.trialBalanceId);
  return draft && (!run || draft.createdAt > (analysed?.createdAt ?? run.startedAt)) ? draft : undefined;
}
