// Writing a large sync (trial balance, journal, checks and ledger): the window must not stand still meanwhile, and it
// takes little more than the bare inserts of its rows.

import { withTransaction } from '#main/db/connection.ts';
import { saveWithHistory, systemContext } from '#main/db/history/save.ts';
import { RowsAhead } from '#main/db/rows-ahead.ts';
import { companies, dataSources, fiscalPeriods } from '#main/db/schema/index.ts';
import { prepareBooks } from '#main/kaynak/sync/prepare.ts';
import { writeSync } from '#main/kaynak/sync/write.ts';
import { testCore } from '#main/testing/test-core.ts';
import { fingerprintFrom } from '#shared/kaynak/sync/fingerprint.ts';
import { BooksBuilder } from '#workers/sql/books.ts';
import { longestStretch } from './parts/longest-stretch.ts';
import type { Measurement } from './run.ts';

const IMMEDIATE_MS = 100;
/**
 * The variable allows a shorter or longer run by hand and also turns on the printed raw figures at
 * the end.
 */
const LINES = Number(process.env.ZV_BENCH_LINES ?? 500_000);
const PAGE = 100_000;
const WARM_UP = 20_000;
const NOW = '2026-01-15T09:00:00.000Z';
const RANGE = { periodStart: '2025-01-01', periodEnd: '2025-12-31' };

function lineAt(n: number) {
  const voucher = n >> 1;
  const amount = `${100 + (voucher % 9000)}.2500`;
  // Spreads the vouchers over the year in rising order. With 500,000 lines voucher 1000 falls on 2
  // January and the last one, 249,999, on 30 December, so no line leaves the range.
  const day = new Date(Date.UTC(2025, 0, 1 + Math.floor((voucher * 2 * 364) / LINES)))
    .toISOString()
    .slice(0, 10);
  const side =
    n % 2
      ? { a: '600.01', dr: '0.0000', cr: amount }
      : { a: `120.01.${1000 + (voucher % 3000)}`, dr: amount, cr: '0.0000' };
  return { d: day, v: String(voucher), ...side, t: 'M', x: `Satış faturası ${voucher}`, b: `F${voucher}` };
}

function readBooks(lines: number) {
  const builder = new BooksBuilder({
    ...RANGE,
    openingRule: 'devir',
    closingRule: 'haric',
    openingValues: [],
    closingValues: ['K'],
  });
  // Lines are handed over in pages, so that they never all stand in one array here; the last page
  // may be shorter, as with the 20,000 of the warm-up.
  for (let from = 0; from < lines; from += PAGE)
    builder.add(Array.from({ length: Math.min(PAGE, lines - from) }, (_, n) => lineAt(from + n)));
  return {
    ...builder.finish(null),
    fingerprint: fingerprintFrom({ lineCount: lines }),
    durationMs: 0,
    truncated: false,
  };
}

export default async function measure(): Promise<Measurement[]> {
  const { database: handle, deps } = await testCore({ onDisk: true });
  const { db, sqlite } = handle;
  const repo = systemContext(db, NOW);
  const companyId = saveWithHistory(companies, { code: 'ADA', name: 'Ada' }, repo).id;
  const dates = { startDate: RANGE.periodStart, endDate: RANGE.periodEnd };
  const period = saveWithHistory(
    fiscalPeriods,
    { companyId, year: 2025, interimMonths: 12, label: '2025', ...dates },
    repo,
  );
  const source = saveWithHistory(
    dataSources,
    { companyId, name: 'Zirve', program: 'zirve', host: 'sunucu' },
    repo,
  );
  const run = { source, period, startedAt: NOW, triggeredBy: 'elle', profileVerified: true } as const;
  const context = { handle, db, repo, now: NOW, logger: console };
  // The hooks that the write expects do nothing here, so the measurement holds no cost for them.
  const ctx = { ...context, audit() {}, afterCommit() {}, beforeAnswer() {}, emit() {} };
  async function sync(lines: number) {
    // The books are made before the clock starts: only preparing and writing them is measured.
    const books = readBooks(lines);
    const started = performance.now();
    const stretch = await longestStretch(async () => {
      const rows = new RowsAhead({ handle, logger: deps.logger });
      const place = {
        program: source.program,
        company: undefined,
        sourceId: source.id,
        periodId: period.id,
        readAt: new Date(NOW),
        books: null,
        writer: repo,
      };
      // Preparation is awaited ahead of the transaction, whose callback is synchronous and can't
      // wait for anything. Both parts count towards the time and the longest stretch.
      const ready = await prepareBooks(rows, place, books);
      if (!withTransaction(handle, () => writeSync(ctx, run, ready)).ledgerBatchId)
        throw new Error('Muavin yazılmadı.');
    });
    return { ms: performance.now() - started, stretch };
  }

  // The program has written a sync before.
  await sync(WARM_UP);
  const { ms, stretch } = await sync(LINES);

  // The same rows once more, one by one, behind those that stand.
  let bare = 0;
  for (const table of ['journal_lines', 'ledger_entries']) {
    // The latest rows serve as the pattern and are inserted again for each page, so the bare way
    // writes rows of the same shape as the sync did.
    const rows = sqlite.prepare(`SELECT * FROM ${table} ORDER BY id DESC LIMIT ${PAGE}`).all();
    // An array in a template string is joined with commas, which gives one placeholder for each
    // column.
    const insert = sqlite.prepare(
      `INSERT INTO ${table} VALUES (${Object.keys(rows[0] ?? {}).map(() => '?')})`,
    );
    for (let from = LINES; from < 2 * LINES; from += PAGE) {
      // Overwriting a key after the spread keeps its place, so the values stay in column order.
      // The null id leaves the numbering to the table, and row_no goes on at 500,001 after 500,000
      // lines. All this is done before the clock starts.
      const values = rows.map((row, n) => Object.values({ ...row, id: null, row_no: from + n + 1 }));
      const begun = performance.now();
      // One transaction for each page, so the bare time holds few commits.
      withTransaction(handle, () => values.map((row) => insert.run(...row)));
      bare += performance.now() - begun;
    }
  }
  if (process.env.ZV_BENCH_LINES) console.log({ ms, bare, stretch });
  return [
    { name: 'büyük senkronun yazılması, çıplak eklemelere göre', ratio: ms / bare, goal: 3 },
    {
      name: 'büyük senkron yazılırken en uzun duraklama, fark edilene göre',
      ratio: stretch / IMMEDIATE_MS,
      goal: 1,
    },
  ];
}
