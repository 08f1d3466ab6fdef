/*
 * Finds bank statements with more unmatched lines than a set limit that could belong to a record
 * still awaited, and gives at most one alert per account. The work goes from cheap to costly:
 * stored counts rule out most candidates' need for a closer look, awaited records are gathered if
 * a statement is left, and a statement's lines are read last. Statements are taken newest first,
 * which the rule of one per account depends on.
 */
import { addDays } from '#shared/dates/iso-date.ts';
import { MANUAL_MATCH_WINDOW_DAYS } from '#shared/nakit/ekstre/limits.ts';
import { UNMATCHED_LINES_ALERT_COUNT } from '#shared/nakitplan/plan.ts';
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
import { awaitedRecords } from '../../nakit/records/awaited-records.ts';
import type { NakitData } from '../../nakit/records/cash-data.ts';

type AwaitedRecord = ReturnType<typeof awaitedRecords>[number];

/** How many lines of a statement may stand for one of the records that fell due in its days. */
function linesToMatch(
  db: Db,
  { statementId, bankAccountId, companyId }: ReturnType<typeof listUnmatchedCounts>[number],
  awaited: readonly AwaitedRecord[],
) {
  const lines = listBankStatementLines(db, statementId);
  const days = lines.map(({ txDate }) => txDate).sort();
  // Due dates may lie before the first line by the matching window but not after the last line.
  // With a window of 5 days, lines from the 10th to the 31st take in records due from the 5th to
  // the 31st. ISO dates sort and compare correctly as text.
  const [from, to] = [addDays(days[0] ?? '', -MANUAL_MATCH_WINDOW_DAYS.value), days.at(-1) ?? ''];
  const due = awaited.filter(({ dueDate }) => dueDate && from <= dueDate && dueDate <= to);
  // With no record due in these days no line can stand for one, so the two lookups below are
  // spared.
  if (!due.length) return 0;
  const repeated = repeatedMovements(db, { bankAccountId, id: statementId }, lines);
  // Tax movements come from another store, so they are compared by movementKey. Repeated lines are
  // looked up as objects, which works because repeatedMovements was given this same array.
  const forTaxes = new Set(
    movedForTaxes(db, companyId, from)
      .filter((movement) => movement.bankAccountId === bankAccountId)
      .map(movementKey),
  );
  // Direction must agree, but amounts aren't compared: a line of -500 counts if some due record is
  // paid out, a line of 500 if some due record is coming in.
  return lines.filter(
    (line) =>
      line.matchStatus === 'eslesmedi' &&
      !repeated.has(line) &&
      !forTaxes.has(movementKey(line)) &&
      due.some(({ isPaidOut }) => isPaidOut === line.amountMinor < 0),
  ).length;
}

/** One for an account, about its newest statement with many lines that may be what is still open. */
export function unmatchedLineAlerts(
  db: Db,
  data: NakitData,
  companyId: string,
): DesiredAlert<'nakit-plani'>[] {
  const most = UNMATCHED_LINES_ALERT_COUNT.value;
  // A statement without an end date sorts as empty text and so comes last.
  const statements = listUnmatchedCounts(db, companyId)
    .filter(({ unmatched }) => unmatched > most)
    .sort((a, b) => (b.periodEnd ?? '').localeCompare(a.periodEnd ?? ''));
  const awaited = statements.length ? awaitedRecords(data) : [];
  const told = new Map<string, DesiredAlert<'nakit-plani'>>();
  for (const statement of statements) {
    const { statementId, bankAccountId, periodStart, periodEnd } = statement;
    // An account is settled once one of its statements has raised an alert. If the newest falls
    // short of the limit, the next older one gets its turn.
    if (told.has(bankAccountId)) continue;
    const account = data.accountById.get(bankAccountId);
    const inCurrency = awaited.filter(({ currency }) => currency === account?.currency);
    const unmatched = inCurrency.length ? linesToMatch(db, statement, inCurrency) : 0;
    // The limit is applied again to the narrowed count. With a limit of 10, a statement with 14
    // unmatched lines, 5 of them tax payments, comes down to 9 and raises nothing.
    if (unmatched <= most) continue;
    const place = account?.label ?? 'Banka hesabı';
    const period = periodEnd ? ` (${formatDate(periodStart)} – ${formatDate(periodEnd)})` : '';
    told.set(bankAccountId, {
      kind: 'veri',
      severity: 'uyari',
      companyId,
      entityTable: 'bank_statements',
      entityId: statementId,
      title: `${data.labeler.company(companyId)} · ${place}: ekstrede ${formatInteger(unmatched)} eşleşmemiş satır var`,
      body: `${place} ekstresinde${period} ${formatInteger(unmatched)} satır hiçbir taksit, çek veya tahsilat kalemiyle eşleşmedi. Ekstre ve Mutabakat ekranında satırları elle eşleştirin ya da banka masrafı gibi karşılığı olmayanları "Eşleşme yok" olarak işaretleyin.`,
      dueDate: periodEnd,
    });
  }
  return [...told.values()];
}
