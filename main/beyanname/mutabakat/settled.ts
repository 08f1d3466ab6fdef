import { monthOf, monthRange } from '#shared/dates/months.ts';
import { monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import type { Db } from '../../db/connection.ts';
import { etiketOf, ledgersOf } from '../../db/stores/belge/current-ledger.ts';
import { listDeclarations } from '../../db/stores/beyanname/declarations.ts';
import { invoiceChangedSince } from '../../db/stores/beyanname/einvoices.ts';
import { getReconciliationFile } from '../../db/stores/beyanname/reconciliation-files.ts';
import type { ReconciliationMatchRow } from '../../db/stores/beyanname/reconciliation-matches.ts';
import { isPurchases, listsBeside } from './lists-in-use.ts';

type SavedMatch = Omit<ReconciliationMatchRow, 'resultJson'>;

const RENEW = 'Mutabakatı yeniden yapıp kaydedin.';

/** Why a saved reconciliation no longer fits: a ledger, a list of the same days or a return that it compares came later. */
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
  const file = getReconciliationFile(db, saved.fileId);
  const newer =
    file &&
    listsBeside(db, file, { from: periodStart, to: periodEnd }).find((list) => list.createdAt > createdAt);
  if (newer) return `${what} aynı günlerin faturalarını içeren ${newer.fileName} listesi yüklendi. ${RENEW}`;
  const invoices = {
    companyId,
    direction: file && isPurchases(file) ? 'alis' : 'satis',
    from: periodStart,
    to: periodEnd,
  } as const;
  const changed = file?.format === 'xml' && invoiceChangedSince(db, invoices, createdAt);
  if (changed)
    return `${what} ${changed.invoiceNo} numaralı fatura ${changed.status === 'arsiv' ? 'arşive alındı' : 'arşivden çıkarıldı'}. ${RENEW}`;
  if (!file || isPurchases(file)) return null;
  const months = new Set(monthRange(monthOf(saved.periodStart), monthOf(saved.periodEnd)));
  const later = listDeclarations(db, { companyId, kinds: ['kdv1'] }).find(
    ({ updatedAt, source, periodLabel }) =>
      updatedAt > createdAt &&
      source !== 'turetilmis' &&
      monthsOfPeriod(periodLabel).some((month) => months.has(month)),
  );
  if (!later) return null;
  const happened = declaredBaseMinor === null ? 'beyannamesi kaydedildi' : 'beyannamesinin kaydı değişti';
  return `${what} ${later.periodLabel} KDV ${happened}. ${RENEW}`;
}
