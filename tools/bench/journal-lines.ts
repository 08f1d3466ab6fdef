// A page of a very long journal against the same page of a short one: only the lines that are shown may cost.
import { type SQL, sql } from 'drizzle-orm';
import { type Db, withTransaction } from '#main/db/connection.ts';
import { saveWithHistory, systemContext } from '#main/db/history/save.ts';
import { nowIso } from '#main/db/ids.ts';
import { initializeDatabase } from '#main/db/initialize.ts';
import { companies, dataSources, fiscalPeriods, journalLines } from '#main/db/schema/index.ts';
import { createJournalImport } from '#main/db/stores/belge/journal-imports.ts';
import {
  type JournalLineFilter,
  listJournalLines,
  markJournalLines,
} from '#main/db/stores/belge/journal-lines.ts';
import type { Measurement } from './run.ts';

/**
 * Compares reading one page from the middle of a journal of two million lines with the same read
 * from one of 20,000 lines. Each journal gets its own in-memory database, filled by a single SQL
 * statement, and both exist before the first page is timed. Pages are read once without a filter
 * and once for the cash account, which has equally many lines in both. A ratio near 1 means that
 * the length of the journal adds nothing to the cost of a page.
 */
const [SHORT, LONG] = [20_000, 2_000_000];
const PAGE = 100;
const ROUNDS = 200;
/** So many lines has the cash account in both journals. */
const CASH_LINES = 1000;

interface Journal {
  db: Db;
  importId: string;
  lines: number;
}

/**
 * The number of lines must be a multiple of CASH_LINES, because the SQL puts account 100 on each
 * line whose number divides by lines / CASH_LINES: 20,000 / 1,000 makes it every 20th line,
 * 2,000,000 / 1,000 every 2,000th.
 */
function journalOf(lines: number): Journal {
  const { handle } = initializeDatabase(':memory:');
  const { db } = handle;
  // The rows are made in the order in which they refer to each other: company, period and data
  // source, then the import, then its lines. The id is returned from the transaction.
  const importId = withTransaction(handle, () => {
    const repo = systemContext(db, nowIso());
    const companyId = saveWithHistory(companies, { code: 'ADA', name: 'Ada' }, repo).id;
    const range = { startDate: '2025-01-01', endDate: '2025-12-31' };
    const period = { companyId, year: 2025, interimMonths: 12, label: '2025', ...range };
    const periodId = saveWithHistory(fiscalPeriods, period, repo).id;
    const source = { companyId, name: 'Zirve', program: 'zirve', host: 'sunucu' } as const;
    const dataSourceId = saveWithHistory(dataSources, source, repo).id;
    const values = { companyId, periodId, dataSourceId, sourceSha256: '', importedAt: repo.now };
    const { id } = createJournalImport(repo, values, 'Ölçüm');
    db.run(linesSql(id, lines));
    // Comes after the insert, so that the lines of this import are there to be marked.
    markJournalLines(db, id);
    return id;
  });
  return { db, importId, lines };
}

/** Written by the database itself, so that two million lines take seconds. */
const linesSql = (importId: string, lines: number): SQL => sql`
  WITH RECURSIVE numbers(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${lines})
  INSERT INTO ${journalLines}
  SELECT NULL, ${importId}, n, date('2025-01-01', (n * 364 / ${lines}) || ' days'), n / 4, 'M', 'normal',
    main || '.01', main, n % 2 * n, (n + 1) % 2 * n, 'Satış faturası ' || n, 'F' || n, 1
  FROM (SELECT n, iif(n % ${lines / CASH_LINES} = 0, '100', 101 + n % 600) AS main FROM numbers)`;

/** Milliseconds of the page in the middle. */
function pageTime({ db, importId }: Journal, filter: JournalLineFilter, offset: number): number {
  const times = Array.from({ length: ROUNDS }, () => {
    const start = performance.now();
    const { rows } = listJournalLines(db, importId, filter, offset, PAGE);
    // A page that is not full would be cheaper to read and would spoil the comparison, so it stops
    // the measurement.
    if (rows.length !== PAGE) throw new Error('Sayfa dolu gelmedi.');
    return performance.now() - start;
  });
  // The shortest of the 200 reads is the one least disturbed by other work on the machine.
  return Math.min(...times);
}

export default async function measure(): Promise<Measurement[]> {
  const [short, long] = [journalOf(SHORT), journalOf(LONG)];
  // The other main accounts run from 101 to 700, so the prefix 100 matches just the 1,000 cash
  // lines. The page at offset 500 then holds 100 of them.
  const cash = { accountPrefix: '100' };
  return [
    {
      name: 'uzun yevmiyenin bir sayfası',
      ratio: pageTime(long, {}, LONG / 2) / pageTime(short, {}, SHORT / 2),
      goal: 1.5,
    },
    {
      name: 'uzun yevmiyede bir hesabın sayfası',
      ratio: pageTime(long, cash, CASH_LINES / 2) / pageTime(short, cash, CASH_LINES / 2),
      goal: 1.5,
    },
  ];
}
