// Declarations that are estimated from the books until the real one arrives.
import { and, desc, eq } from 'drizzle-orm';
import type { DeclarationKind } from '#shared/beyanname/kinds.ts';
import type { Db } from '../../connection.ts';
import { type RepoContext, saveWithHistory } from '../../history/save.ts';
import { declarations } from '../../schema/index.ts';
import { getFiscalPeriod } from '../sirket/periods.ts';
import { type DeclarationRow, ofReturn, realDeclarationOf } from './declarations.ts';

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
      and(
        ofReturn(companyId, kind, periodLabel),
        eq(declarations.source, 'turetilmis'),
        eq(declarations.status, 'turetilmis'),
      ),
    )
    .get();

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

/** Gives the estimate that gave way, if there was one. */
export function supersedeDerivedDeclarations(
  repo: RepoContext,
  companyId: string,
  kind: DeclarationKind,
  periodLabel: string,
): DeclarationRow[] {
  const estimate = liveDerivedDeclaration(repo.db, companyId, kind, periodLabel);
  if (!estimate) return [];
  const { id, version } = estimate;
  const reason = 'Gerçek beyanname geldi; mizandan hesaplanan tahmin yerini bıraktı';
  return [
    saveWithHistory(declarations, { id, version, status: 'yerini_aldi' }, repo, reason, { action: 'status' }),
  ];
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
  const liveEnd = getFiscalPeriod(db, live.periodId)?.endDate;
  return liveEnd !== undefined && liveEnd >= periodEnd;
}

/** Writes an estimate, unless a real declaration or a better estimate stands. */
export function saveDerivedDeclaration(repo: RepoContext, estimate: Estimate, reason: string): SavedEstimate {
  const { companyId, kind, periodLabel } = estimate;
  const real = realDeclarationOf(repo.db, companyId, kind, periodLabel);
  if (real) return { durum: 'gercek_var', row: real };
  const live = liveDerivedDeclaration(repo.db, companyId, kind, periodLabel);
  if (live && knowsMore(repo.db, live, estimate)) return { durum: 'baska_donem', row: live };
  const { periodEnd: _, ...values } = estimate;
  const row = saveWithHistory(
    declarations,
    { ...values, id: live?.id, version: live?.version, source: 'turetilmis', status: 'turetilmis' },
    repo,
    reason,
  );
  return { durum: live ? 'guncellendi' : 'yazildi', row };
}
