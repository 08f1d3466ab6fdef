// Declarations that are estimated from the books until the real one arrives.
import { and, desc, eq } from 'drizzle-orm';
import type { DeclarationKind } from '#shared/beyanname/kinds.ts';
import { monthOf, monthRange } from '#shared/dates/months.ts';
import { granularityOf, monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import type { Db } from '../../connection.ts';
import { type RepoContext, saveWithHistory } from '../../history/save.ts';
import { declarations } from '../../schema/index.ts';
import { notOfArchivedPeriod, same } from '../conditions.ts';
import { getFiscalPeriod } from '../sirket/periods.ts';
import { type DeclarationRow, listDeclarations, ofReturn, realDeclarationOf } from './declarations.ts';

const isEstimate = and(eq(declarations.source, 'turetilmis'), eq(declarations.status, 'turetilmis'));

/** One from the books of an archived period says nothing until that is restored. */
export const liveDerivedDeclaration = (
  db: Db,
  companyId: string,
  kind: DeclarationKind,
  periodLabel: string,
): DeclarationRow | undefined =>
  db
    .select()
    .from(declarations)
    .where(
      and(ofReturn(companyId, kind, periodLabel), isEstimate, notOfArchivedPeriod(declarations.periodId)),
    )
    .get();

/** Those of archived periods too: a return has one estimate at most, whatever is restored later. */
const estimatesOf = (
  db: Db,
  companyId: string,
  kind: DeclarationKind,
  periodLabel?: string,
): DeclarationRow[] =>
  db
    .select()
    .from(declarations)
    .where(
      and(
        eq(declarations.companyId, companyId),
        eq(declarations.kind, kind),
        same(declarations.periodLabel, periodLabel),
        isEstimate,
      ),
    )
    .all();

/** Whether the last that happened to the return is that a user archived its estimate. */
export function isEstimateRemovedByUser(
  db: Db,
  companyId: string,
  kind: DeclarationKind,
  periodLabel: string,
): boolean {
  const last = db
    .select()
    .from(declarations)
    .where(ofReturn(companyId, kind, periodLabel))
    .orderBy(desc(declarations.updatedAt), desc(declarations.id))
    .limit(1)
    .get();
  return last?.source === 'turetilmis' && last.status === 'arsiv' && last.updatedBy !== null;
}

type EstimatedReturn = Pick<DeclarationRow, 'companyId' | 'periodId' | 'kind' | 'periodLabel'>;

/** The declaration that takes an estimate's place: that of its own label, or the last of those filed for all its months. */
export function realInPlaceOf(db: Db, estimate: EstimatedReturn): DeclarationRow | undefined {
  const { companyId, periodId, kind, periodLabel } = estimate;
  const own = realDeclarationOf(db, companyId, kind, periodLabel);
  if (own) return own;
  const period = periodId ? getFiscalPeriod(db, periodId) : undefined;
  // Books that are read while their period runs give an estimate of a part of it.
  const months =
    period && granularityOf(periodLabel) === 'yil'
      ? monthRange(monthOf(period.startDate), monthOf(period.endDate))
      : monthsOfPeriod(periodLabel);
  const filed = listDeclarations(db, { companyId, kinds: [kind], statuses: ['verildi'] });
  const filedMonths = new Set(filed.flatMap((row) => monthsOfPeriod(row.periodLabel)));
  return months.every((month) => filedMonths.has(month)) ? filed[0] : undefined;
}

/** After a real declaration was written: the estimates of its kind that are no longer needed give way. */
export function supersedeDerivedDeclarations(
  repo: RepoContext,
  { companyId, kind, source, status }: DeclarationRow,
): void {
  if (source === 'turetilmis' || status === 'arsiv') return;
  const reason = 'Gerçek beyanname geldi; mizandan hesaplanan tahmin yerini bıraktı';
  for (const estimate of estimatesOf(repo.db, companyId, kind))
    if (realInPlaceOf(repo.db, estimate))
      saveWithHistory(
        declarations,
        { id: estimate.id, version: estimate.version, status: 'yerini_aldi' },
        repo,
        reason,
        { action: 'status' },
      );
}

type Estimate = Pick<
  DeclarationRow,
  | 'companyId'
  | 'periodId'
  | 'kind'
  | 'periodLabel'
  | 'sourceLabel'
  | 'totalsJson'
  | 'detailJson'
  | 'derivedFromJson'
> & {
  /** The last day of the period from whose books it was computed. */
  periodEnd: string;
};

interface SavedEstimate {
  /** "gercek_var" and "baska_donem": nothing was written, the row is what stands in the way. */
  durum: 'yazildi' | 'guncellendi' | 'gercek_var' | 'baska_donem';
  row: DeclarationRow;
}

/** The estimate of another period that ends no earlier knows more of the return than this one. */
function knowsMore(db: Db, live: DeclarationRow, { periodId, periodEnd }: Estimate): boolean {
  if (!live.periodId || !periodId || live.periodId === periodId) return false;
  const other = getFiscalPeriod(db, live.periodId);
  return other !== undefined && other.status !== 'arsiv' && other.endDate >= periodEnd;
}

/** Estimates that gave way to a declaration which has been archived since: a new one stands in their place. */
function archiveReplaced(repo: RepoContext, { companyId, kind, periodLabel }: Estimate): void {
  const replaced = and(ofReturn(companyId, kind, periodLabel), eq(declarations.status, 'yerini_aldi'));
  for (const { id, version } of repo.db.select().from(declarations).where(replaced).all())
    saveWithHistory(
      declarations,
      { id, version, status: 'arsiv' },
      repo,
      'Yerini alan beyanname arşivlendi; tahmin yeniden hesaplandı',
      { action: 'status' },
    );
}

/** Writes an estimate, unless a real declaration or a better estimate stands. */
export function saveDerivedDeclaration(repo: RepoContext, estimate: Estimate, reason: string): SavedEstimate {
  const { companyId, kind, periodLabel } = estimate;
  const real = realInPlaceOf(repo.db, estimate);
  if (real) return { durum: 'gercek_var', row: real };
  const [live] = estimatesOf(repo.db, companyId, kind, periodLabel);
  if (live && knowsMore(repo.db, live, estimate)) return { durum: 'baska_donem', row: live };
  archiveReplaced(repo, estimate);
  const { periodEnd: _, ...values } = estimate;
  const row = saveWithHistory(
    declarations,
    { ...values, id: live?.id, version: live?.version, source: 'turetilmis', status: 'turetilmis' },
    repo,
    reason,
  );
  return { durum: live ? 'guncellendi' : 'yazildi', row };
}
