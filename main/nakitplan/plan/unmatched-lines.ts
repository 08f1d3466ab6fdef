import { addDays } from '#shared/dates/iso-date.ts';
import { duePayments } from '#shared/nakit/daily/due-payments.ts';
import { MANUAL_MATCH_WINDOW_DAYS } from '#shared/nakit/ekstre/limits.ts';
import { isOpenCheque } from '#shared/nakit/records/cheques.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { UNMATCHED_LINES_ALERT_COUNT } from '#shared/nakitplan/plan.ts';
import { taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import type { DesiredAlert } from '../../bildirim/company-scanner.ts';
import type { Db } from '../../db/connection.ts';
import {
  listBankStatementLines,
  movementKey,
  repeatedMovements,
} from '../../db/stores/nakit/bank-statement-lines.ts';
import { listUnmatchedCounts } from '../../db/stores/nakit/bank-statements.ts';
import { movedForTaxes } from '../../db/stores/takvim/moved-taxes.ts';
import type { NakitData } from '../../nakit/records/cash-data.ts';

/** What a movement may still stand for. What pays a tax is known without a match, and a tax that isn't paid has its own alert. */
function awaitedRecords(data: NakitData) {
  const matched = new Set(
    data.unappliedMatches().flatMap(({ recordId, wasApplied }) => (wasApplied ? [] : recordId)),
  );
  return [
    ...duePayments(data).map(({ installmentId, productId, currency, dueDate }) => ({
      id: installmentId ?? productId,
      currency,
      dueDate,
      isPaidOut: true,
    })),
    ...data.cheques.filter(isOpenCheque).map(({ direction, ...cheque }) => ({
      ...cheque,
      isPaidOut: direction === 'yazilan',
    })),
    ...data.cashflowWithPromises
      .filter((item) => isOpenCashflowItem(item) && item.source !== 'vergi' && !taxesNamedIn(item.title).size)
      .map(({ kind, ...item }) => ({ ...item, isPaidOut: kind === 'odeme' })),
  ].filter(({ id }) => !matched.has(id));
}

type AwaitedRecord = ReturnType<typeof awaitedRecords>[number];

/** How many lines of a statement may stand for one of the records that fell due in its days. */
function linesToMatch(
  db: Db,
  { statementId, bankAccountId, companyId }: ReturnType<typeof listUnmatchedCounts>[number],
  awaited: readonly AwaitedRecord[],
) {
  const lines = listBankStatementLines(db, statementId);
  const days = lines.map(({ txDate }) => txDate).sort();
  const [from, to] = [addDays(days[0] ?? '', -MANUAL_MATCH_WINDOW_DAYS.value), days.at(-1) ?? ''];
  const due = awaited.filter(({ dueDate }) => dueDate && from <= dueDate && dueDate <= to);
  if (!due.length) return { due: 0, unmatched: 0 };
  const repeated = repeatedMovements(db, { bankAccountId, id: statementId }, lines);
  const forTaxes = new Set(
    movedForTaxes(db, companyId, from)
      .filter((movement) => movement.bankAccountId === bankAccountId)
      .map(movementKey),
  );
  const mayMatch = lines.filter(
    (line) =>
      line.matchStatus === 'eslesmedi' &&
      !repeated.has(line) &&
      !forTaxes.has(movementKey(line)) &&
      due.some(({ isPaidOut }) => isPaidOut === line.amountMinor < 0),
  );
  return { due: due.length, unmatched: mayMatch.length };
}

/** One for an account, about its newest statement with many lines that may be what is still open. */
export function unmatchedLineAlerts(
  db: Db,
  data: NakitData,
  companyId: string,
): DesiredAlert<'nakit-plani'>[] {
  const isLong = ({ unmatched }: { unmatched: number }) => unmatched > UNMATCHED_LINES_ALERT_COUNT.value;
  const statements = listUnmatchedCounts(db, companyId)
    .filter(isLong)
    .sort((a, b) => (b.periodEnd ?? '').localeCompare(a.periodEnd ?? ''));
  if (!statements.length) return [];
  const awaited = awaitedRecords(data);
  return [...Map.groupBy(statements, ({ bankAccountId }) => bankAccountId)].flatMap(([id, ofAccount]) => {
    const account = data.accountById.get(id);
    const inCurrency = awaited.filter(({ currency }) => currency === account?.currency);
    const found = ofAccount
      .values()
      .map((statement) => ({ ...statement, ...linesToMatch(db, statement, inCurrency) }))
      .find(isLong);
    if (!found) return [];
    const { statementId, periodStart, periodEnd, unmatched, due } = found;
    const place = account?.label ?? 'Banka hesabı';
    const period = periodEnd ? ` (${formatDate(periodStart)} – ${formatDate(periodEnd)})` : '';
    return {
      kind: 'veri',
      severity: 'uyari',
      companyId,
      entityTable: 'bank_statements',
      entityId: statementId,
      title: `${data.labeler.company(companyId)} · ${place}: ekstrede ${formatInteger(unmatched)} eşleşmemiş satır var`,
      body: `${place} ekstresinde${period} ${formatInteger(unmatched)} satır, o günlerde vadesi gelen ve hâlâ açık görünen ${formatInteger(due)} taksit, çek, ödeme veya tahsilat kaydının karşılığı olabilir. Ekstre ve Mutabakat ekranında satırları elle eşleştirin ya da banka masrafı gibi karşılığı olmayanları "Eşleşme yok" olarak işaretleyin.`,
      dueDate: periodEnd,
    };
  });
}
