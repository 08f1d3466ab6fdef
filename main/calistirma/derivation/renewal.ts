// The derived data that no longer fit what they were made from, in whatever period they lie.
import type { TuretmeDugumu } from '#shared/data/derivation-nodes.ts';
import type { Db } from '../../db/connection.ts';
import { getDerivationQueueRow } from '../../db/stores/beyanname/derivation-queue.ts';
import { lastDerivationRun } from '../../db/stores/beyanname/derivation-runs.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { getFiscalPeriod, listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import { type DerivationBag, type DerivationContext, type DerivationNode, detailOf } from './node.ts';

/** The earliest first: a period reads only those before it, so that one pass settles all. */
export const donemlerEskiden = (db: Db, companyId: string): string[] =>
  listFiscalPeriods(db, companyId)
    .sort((a, b) => a.endDate.localeCompare(b.endDate) || a.startDate.localeCompare(b.startDate))
    .map(({ id }) => id);

/** None of what is closed or archived, and none whose derivation was stopped: that waits for its user. */
export function yenilenebilirDonem(
  bag: DerivationBag,
  companyId: string,
  periodId: string,
): DerivationContext | null {
  const { db } = bag;
  const company = getCompany(db, companyId);
  const period = getFiscalPeriod(db, periodId);
  const isStopped = [periodId, null].some(
    (scope) => getDerivationQueueRow(db, companyId, scope)?.status === 'durduruldu',
  );
  return company?.status === 'aktif' && period?.status === 'acik' && !isStopped
    ? { ...bag, company, period, kullanici: null }
    : null;
}

/** Only what was derived before is renewed, and each input is tried once: so renewing comes to an end. */
export function eskidiMi(ctx: DerivationContext, dugum: TuretmeDugumu, node: DerivationNode): boolean {
  const last = lastDerivationRun(ctx.db, ctx.company.id, ctx.period.id, dugum);
  if (last?.status === 'suruyor') return false;
  const isTried = last?.inputFingerprint === node.parmakIzi(ctx);
  if (isTried && last.status !== 'basarili') return false;
  const detail = last && isTried ? detailOf(last) : null;
  if (node.eskidiMi) return node.eskidiMi(ctx, detail);
  return last !== undefined && (!detail || (node.gittiMi?.(ctx, detail) ?? false));
}
