import { monthOf, monthRange } from '#shared/dates/months.ts';
import { monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import type { Db } from '../../db/connection.ts';
import { etiketOf, ledgersOf } from '../../db/stores/belge/current-ledger.ts';
import { listDeclarations } from '../../db/stores/beyanname/declarations.ts';
import type { ReconciliationMatchRow } from '../../db/stores/beyanname/reconciliation-matches.ts';

type SavedMatch = Omit<ReconciliationMatchRow, 'resultJson'>;

const RENEW = 'Mutabakatı yeniden yapıp kaydedin.';

/** Why a saved reconciliation no longer fits: its ledger was replaced, or a return that it compares was filed later. */
export function outdatedMatch(db: Db, saved: SavedMatch): string | null {
  const { companyId, periodStart, periodEnd, accountPrefix, ledgerBatchId, createdAt, declaredBaseMinor } =
    saved;
  const what = `"${saved.title}" mutabakatı kaydedildikten sonra`;
  const [ledger] = ledgersOf(db, {
    companyId,
    accounts: [accountPrefix],
    from: periodStart,
    until: periodEnd,
    currency: 'TRY',
  });
  if (ledger && ledger.batch.id !== ledgerBatchId && ledger.batch.createdAt > createdAt)
    return `${what} muavin yenilendi (${etiketOf(ledger)}). ${RENEW}`;
  if (declaredBaseMinor === null) return null;
  const months = new Set(monthRange(monthOf(saved.periodStart), monthOf(saved.periodEnd)));
  const later = listDeclarations(db, { companyId, kinds: ['kdv1'] }).find(
    ({ updatedAt, source, periodLabel }) =>
      updatedAt > createdAt &&
      source !== 'turetilmis' &&
      monthsOfPeriod(periodLabel).some((month) => months.has(month)),
  );
  return later ? `${what} ${later.periodLabel} KDV beyannamesinin kaydı değişti. ${RENEW}` : null;
}
