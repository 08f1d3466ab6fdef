// A changed support marks the saved calculations that may rest on it; nothing is recalculated by itself.
import { APPROVED_DECISIONS } from '#shared/tesvik/destek/support-records.ts';
import {
  changedSupportFields,
  markAffectedCalculations,
  type SavedCalculation,
} from '#shared/tesvik/destek/supports/impact.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { destekImpacts } from '../../db/schema/index.ts';
import { listCurrentCalculations } from '../../db/stores/karar/calc-snapshots.ts';
import { isMonthClosed } from '../../db/stores/sirket/periods.ts';
import { type DestekSupportRow, findOpenDestekImpact } from '../../db/stores/tesvik/destek/supports.ts';
import type { HandlerContext } from '../../router/context.ts';

/** The newest state of each saved calculation of the company. */
export function currentCalculations(
  { db }: Pick<HandlerContext, 'db'>,
  companyId: string,
): SavedCalculation[] {
  const closedMonths = new Map<string, boolean>();
  const isClosed = (month: string) => {
    const closed = closedMonths.get(month) ?? isMonthClosed(db, companyId, month);
    closedMonths.set(month, closed);
    return closed;
  };
  return listCurrentCalculations(db, companyId).map(({ id, kind, asOf }) => ({
    id,
    kind,
    asOf,
    closed: isClosed(asOf.slice(0, 7)),
  }));
}

type Compared = Parameters<typeof changedSupportFields>[0];

/** What calculations may rest on. A newly approved support may concern some that were made without it. */
export function changesOfSupport(before: Compared | null, after: Omit<Compared, 'status'>): string[] {
  if (before) return changedSupportFields({ ...before, status: 'aktif' }, { ...after, status: 'aktif' });
  return APPROVED_DECISIONS.includes(after.decision) ? ['yeni onaylı destek kaydı'] : [];
}

/** Marks the calculations that the change concerns and tells how many they are. */
export function markImpacts(
  ctx: HandlerContext,
  support: DestekSupportRow,
  changed: readonly string[],
  before: DestekSupportRow = support,
): number {
  if (!changed.length) return 0;
  const { id: supportId, companyId } = support;
  const periods = [support, before].map(({ periodFrom: from, periodTo: to }) => ({ from, to }));
  const marks = markAffectedCalculations(periods, changed, currentCalculations(ctx, companyId));
  for (const { calculationId, kind: calcKind, asOf, action, message } of marks) {
    const open = findOpenDestekImpact(ctx.db, supportId, calculationId);
    if (open)
      saveWithHistory(
        destekImpacts,
        { id: open.id, version: open.version, message, action },
        ctx.repo,
        'Etki işareti güncellendi',
      );
    else
      saveWithHistory(
        destekImpacts,
        { companyId, supportId, calculationId, calcKind, asOf, action, message },
        ctx.repo,
        'Etkilenen hesap işaretlendi',
      );
  }
  return marks.length;
}
