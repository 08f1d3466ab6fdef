// Reading a mapped source for one range of days.

import type { LastYear } from '#shared/analiz/accounts/carried.ts';
import type { ClassificationRule } from '#shared/belge/yevmiye/line-class.ts';
import type { SourceMapping } from '#shared/kaynak/mapping/schema.ts';
import {
  buildAccountsQuery,
  buildCustomerMovesQuery,
  buildFingerprintQuery,
  buildLinesQuery,
  buildRepeatedLinesQuery,
} from '#shared/kaynak/sql/mapped-queries.ts';
import { type ConnectionTestResult, permissionStep } from '#shared/kaynak/sql/permissions.ts';
import { numberOf, QUERY_IDS, type ReadStep, textOf } from '#shared/kaynak/sql/task.ts';
import type { Whitelist } from '#shared/kaynak/sql/whitelist.ts';
import { kurusOf } from '#shared/kaynak/sync/amounts.ts';
import {
  compareFingerprints,
  fingerprintFrom,
  type SourceFingerprint,
} from '#shared/kaynak/sync/fingerprint.ts';
import { addTo, noSums, type Sums } from '#shared/kaynak/sync/tally.ts';
import { defined } from '#shared/money/defined.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import type { Books } from '#workers/sql/books.ts';
import { type ReadContext, requireReadOnly, runRead, sqlError, TIMEOUTS } from '../sql/read.ts';
import { type SqlConnectionSpec, targetOf } from '../sql/target.ts';

export const SQL_MAX_LINES = defined(
  3_000_000,
  'Teknik sınır: büyük bir şirketin bir yılı iki milyon fiş satırına ulaşır; sınır, okumanın belleği doldurmasını önler.',
  '2026-10-18',
);
/**
 * Used twice for the chart of accounts: inside the query and as the limit on the rows taken from
 * its answer.
 */
const MOST_ACCOUNTS = 500_000;
const MOST_CUSTOMER_MOVES = 500_000;
/** The server sorts the whole table again for each page. */
const paged = { pageSize: 100_000 };

export interface MappedSource {
  spec: SqlConnectionSpec;
  mapping: SourceMapping;
  whitelist: Whitelist;
  /** Why these may not be the company's books. */
  doubt: string | null;
}

/**
 * The opening and closing values are left out because they come from the mapping, not from the
 * caller. Only asPrinted may be missing.
 */
export type ReadRange = Required<Omit<ClassificationRule, 'openingValues' | 'closingValues' | 'asPrinted'>> &
  Pick<ClassificationRule, 'asPrinted'>;

export interface SourceBooks extends Books {
  fingerprint: SourceFingerprint;
  durationMs: number;
  /** The reading stopped at the cap of lines. */
  truncated: boolean;
  /**
   * Null when the customer moves were not asked for or have no query; sums of zero mean that they
   * were read and there were none.
   */
  customerMoves?: Sums | null;
}

export interface SourceRead extends SourceBooks {
  guard: ConnectionTestResult;
}

/**
 * Takes an end day but no start day, so the fingerprint isn't tied to the start of the period
 * being read.
 */
const fingerprintStep = (
  { mapping, whitelist }: MappedSource,
  periodEnd: string,
  label: string,
): ReadStep => ({
  id: QUERY_IDS.fingerprint,
  ...buildFingerprintQuery(mapping, whitelist, periodEnd),
  maxRows: 1,
  label,
});

/** For what is only a remark to the reading: a failure tells nothing. */
const askFingerprint = (read: ReadContext, source: MappedSource, periodEnd: string, label: string) =>
  runRead(read, source.spec, [fingerprintStep(source, periodEnd, label)]).then(
    ({ results }) => fingerprintFrom(results[QUERY_IDS.fingerprint]?.[0]),
    () => null,
  );

/** No line is asked for before the connection has proved that it can't write. */
export async function readTrialBalance(
  read: ReadContext,
  source: MappedSource,
  { periodStart, periodEnd, yearStart, openingRule, closingRule, asPrinted }: ReadRange,
  { includeJournal, now, lastYear }: { includeJournal: boolean; now: string; lastYear?: LastYear | null },
): Promise<SourceRead> {
  // What remains besides the runtime is handed on to the worker that reads the books.
  const { runtime, ...options } = read;
  const { spec, mapping, whitelist } = source;
  const { openingValues, closingValues } = mapping.lines;
  // Joins the caller's range with the mapping's values. asPrinted is spread in so that the key is
  // absent, not undefined or false, when it isn't set.
  const rule = {
    periodStart,
    periodEnd,
    yearStart,
    openingRule,
    closingRule,
    openingValues,
    closingValues,
    ...(asPrinted && { asPrinted }),
  };
  const started = performance.now();
  try {
    const accounts = buildAccountsQuery(mapping, whitelist, MOST_ACCOUNTS);
    // Only 'haric' gives the query a start day. For 2025-01-01 to 2025-12-31 with 'devir',
    // periodStart is null, so lines from before the period are not cut off here and the rule has
    // to sort them.
    const range = { periodEnd, periodStart: openingRule === 'haric' ? periodStart : null };
    const lines = buildLinesQuery(mapping, whitelist, range);
    const repeated = buildRepeatedLinesQuery(mapping, whitelist, range);
    const moves = includeJournal ? buildCustomerMovesQuery(mapping, whitelist, rule) : null;
    // The small answers come in one go ahead of the lines. The accounts and the check for repeated
    // lines are left out where the mapping gives no query for them.
    const first = await runRead(read, spec, [
      permissionStep,
      fingerprintStep(source, periodEnd, 'Özet okunuyor'),
      ...(accounts
        ? [{ id: QUERY_IDS.accounts, ...accounts, maxRows: MOST_ACCOUNTS, label: 'Hesap planı okunuyor' }]
        : []),
      ...(repeated
        ? [{ id: QUERY_IDS.repeatedLines, ...repeated, maxRows: 1, label: 'Fiş başlıkları denetleniyor' }]
        : []),
    ]);
    const guard = requireReadOnly(first, spec, now);
    // Null means that there was no accounts answer at all; an empty list means that the query ran
    // and found none. A missing code becomes an empty text, while a missing name stays as textOf
    // gives it.
    const chart =
      first.results[QUERY_IDS.accounts]?.map(({ c, n }) => [textOf(c) ?? '', textOf(n)] as const) ?? null;
    const steps = [
      { id: QUERY_IDS.lines, ...lines, maxRows: SQL_MAX_LINES.value, paged, label: 'Fiş satırları okunuyor' },
    ];
    const task = { kind: 'read', target: targetOf(spec, runtime.tools()), steps, ...TIMEOUTS } as const;
    const books = await runtime.sql.readBooks({ task, rule, chart, includeJournal, lastYear }, options);
    // This fingerprint was taken before the lines and is the one that goes with the books. The one
    // read afterwards serves just for the comparison.
    const fingerprint = fingerprintFrom(first.results[QUERY_IDS.fingerprint]?.[0]);
    // Between two pages a new line moves all later ones: one is then read twice, another not at all.
    const after = await askFingerprint(read, source, periodEnd, 'Özet yeniden okunuyor');
    // If the second fingerprint couldn't be read, no warning is given. Each unshift puts its text
    // in front, so the later a check stands here, the higher its warning: the hint on an empty
    // range comes first, then the doubt, then the cut.
    if (after && compareFingerprints(fingerprint, after).changed)
      books.derived.warnings.unshift(CHANGED_MEANWHILE);
    const repeatedLines = numberOf(first.results[QUERY_IDS.repeatedLines]?.[0]?.lineCount);
    // Neither a count of 0 nor a missing answer gives a warning.
    if (repeatedLines) books.derived.warnings.unshift(repeatedWarning(repeatedLines));
    if (books.truncated) books.derived.warnings.unshift(CUT_READ);
    if (source.doubt) books.derived.warnings.unshift(source.doubt);
    if (!books.derived.lines.length) books.derived.warnings.unshift(await emptyRangeHint(read, source, rule));
    return {
      ...books,
      guard,
      fingerprint,
      customerMoves: moves && (await sumCustomerMoves(read, spec, moves)),
      durationMs: Math.round(performance.now() - started),
    };
  } catch (error) {
    // Building the queries lies inside the try as well, so its errors pass through sqlError like
    // those of the connection.
    throw sqlError(error);
  }
}

const CHANGED_MEANWHILE =
  'Okuma sürerken kaynağın fişleri değişti; mizanda eksik ya da iki kez okunmuş satır olabilir. Programa fiş işlenmediği bir sırada yeniden okuyun.';

const repeatedWarning = (lines: number) =>
  `Okunan satırların ${formatInteger(lines)} tanesi birden çok fiş başlığıyla eşleşti ve her biri için yeniden sayıldı; mizan bu kadar fazladır. Keşif ve eşleme adımında başlığın her fişte farklı olan anahtar sütununu seçin.`;

/**
 * Also handed to the checks of the trial balance when the books are prepared, so both places show
 * the same text.
 */
export const CUT_READ = `Okuma ${formatInteger(SQL_MAX_LINES.value)} fiş satırı sınırında kesildi; bu mizan eksiktir.`;

/**
 * Adds up the customer moves in kuruş, counting one line for each row. If the answer is missing or
 * empty, the sums stay as noSums gives them.
 */
async function sumCustomerMoves(
  read: ReadContext,
  spec: SqlConnectionSpec,
  query: Pick<ReadStep, 'sql' | 'params'>,
): Promise<Sums> {
  const id = QUERY_IDS.customerMoves;
  const { results } = await runRead(read, spec, [
    { id, ...query, maxRows: MOST_CUSTOMER_MOVES, paged, label: 'Cari hareketler okunuyor' },
  ]);
  const sums = noSums();
  for (const { dr, cr } of results[id] ?? [])
    addTo(sums, { debit: kurusOf(textOf(dr)), credit: kurusOf(textOf(cr)), lines: 1 });
  return sums;
}

/** Why a range may have come back empty. Being only a hint, it never fails. */
async function emptyRangeHint(
  read: ReadContext,
  source: MappedSource,
  { periodStart, periodEnd }: ReadRange,
): Promise<string> {
  const none = `Seçilen aralıkta (${formatDate(periodStart)} – ${formatDate(periodEnd)}) fiş yok`;
  // The far end day widens the look to what lies after the chosen range, future vouchers included.
  // Should this reading fail, the hint falls back to general advice instead of spoiling a reading
  // that has worked.
  const all = await askFingerprint(read, source, '9999-12-31', 'Kaynak özeti okunuyor');
  if (!all) return `${none}. Dönem başı ve dönem sonunu kontrol edin.`;
  // Lines elsewhere point to wrong dates, so their number and last day are told; a count of 0
  // points to the table or the firm filter instead.
  const { lineCount, lastDate } = all;
  return lineCount
    ? `${none}. Kaynakta ${formatInteger(lineCount)} fiş satırı var ve en son fiş tarihi ${lastDate ? formatDate(lastDate) : 'bilinmiyor'}; dönem başı ve dönem sonunu buna göre seçin.`
    : `${none}; eşlenen fiş satırı tablosunda hiç kayıt bulunamadı. Tabloyu ve firma süzgecini kontrol edin.`;
}
