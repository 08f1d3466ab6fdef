import { type RepoContext, saveWithHistory } from '../../db/history/save.ts';
import { fiscalPeriods } from '../../db/schema/index.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import { provided } from '../../runtime/provided.ts';

/** What rests on a company's latest analysis: which one that is changes with the periods in use. */
export const latestAnalysis = provided<{ judge(repo: RepoContext, companyId: string): void }>(
  'son analize göre ölçülenler',
);

/** Takes a period into the archive. The months of a closed one stay closed there. */
export function archivePeriod(repo: RepoContext, period: FiscalPeriodRow, reason: string): FiscalPeriodRow {
  const { id, version, status, archivedFrom } = period;
  const archived = { status: 'arsiv', archivedFrom: status === 'arsiv' ? archivedFrom : status } as const;
  return saveWithHistory(fiscalPeriods, { id, version, ...archived }, repo, reason, { action: 'status' });
}

/** Takes a period out of the archive, as open or closed as it went in. */
export function restorePeriod(repo: RepoContext, period: FiscalPeriodRow, reason: string): FiscalPeriodRow {
  const { id, version, archivedFrom } = period;
  const restored = { status: archivedFrom ?? 'acik', archivedFrom: null };
  return saveWithHistory(fiscalPeriods, { id, version, ...restored }, repo, reason, { action: 'status' });
}
