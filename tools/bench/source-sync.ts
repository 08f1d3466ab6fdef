// Writing a large sync (trial balance, journal, checks and ledger) against the bare inserts of its rows.

import { withTransaction } from '#main/db/connection.ts';
import { saveWithHistory, systemContext } from '#main/db/history/save.ts';
import { initializeDatabase } from '#main/db/initialize.ts';
import { companies, dataSources, fiscalPeriods } from '#main/db/schema/index.ts';
import { writeSync } from '#main/kaynak/sync/write.ts';
import { fingerprintFrom } from '#shared/kaynak/sync/fingerprint.ts';
import { BooksBuilder } from '#workers/sql/books.ts';
import type { Measurement } from './run.ts';

const LINES = Number(process.env.ZV_BENCH_LINES ?? 500_000);
const PAGE = 100_000;
const NOW = '2026-01-15T09:00:00.000Z';
const RANGE = { periodStart: '2025-01-01', periodEnd: '2025-12-31' };

function lineAt(n: number) {
  const voucher = n >> 1;
  const amount = `${100 + (voucher % 9000)}.2500`;
  const day = new Date(Date.UTC(2025, 0, 1 + Math.floor((voucher * 2 * 364) / LINES)))
    .toISOString()
    .slice(0, 10);
  const side =
    n % 2
      ? { a: '600.01', dr: '0.0000', cr: amount }
      : { a: `120.01.${1000 + (voucher % 3000)}`, dr: amount, cr: '0.0000' };
  return { d: day, v: String(voucher), ...side, t: 'M', x: `Satış faturası ${voucher}`, b: `F${voucher}` };
}

function readBooks() {
  const builder = new BooksBuilder({
    ...RANGE,
    openingRule: 'devir',
    closingRule: 'haric',
    openingValues: [],
    closingValues: ['K'],
  });
  for (let from = 0; from < LINES; from += PAGE)
    builder.add(Array.from({ length: PAGE }, (_, n) => lineAt(from + n)));
  return {
    ...builder.finish(null),
    fingerprint: fingerprintFrom({ lineCount: LINES }),
    durationMs: 0,
    truncated: false,
  };
}

function timed(work: () => unknown): number {
  const start = performance.now();
  work();
  return performance.now() - start;
}

export default async function measure(): Promise<Measurement[]> {
  const books = readBooks();
  const { handle } = initializeDatabase(':memory:');
  const { db, sqlite } = handle;
  const repo = systemContext(db, NOW);
  const sync = timed(() =>
    withTransaction(handle, () => {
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
      const ctx = { handle, db, repo, now: NOW, logger: console, audit() {}, afterCommit() {}, emit() {} };
      const { ledgerBatchId } = writeSync(
        ctx,
        { source, period, startedAt: NOW, triggeredBy: 'elle', profileVerified: true },
        books,
      );
      if (!ledgerBatchId) throw new Error('Muavin yazılmadı.');
    }),
  );

  // The same rows once more, one by one, behind those that stand.
  let bare = 0;
  for (const table of ['journal_lines', 'ledger_entries']) {
    const rows = sqlite.prepare(`SELECT * FROM ${table} LIMIT ${PAGE}`).all();
    const insert = sqlite.prepare(
      `INSERT INTO ${table} VALUES (${Object.keys(rows[0] ?? {}).map(() => '?')})`,
    );
    for (let from = LINES; from < 2 * LINES; from += PAGE) {
      const values = rows.map((row, n) => Object.values({ ...row, id: null, row_no: from + n + 1 }));
      bare += timed(() => withTransaction(handle, () => values.map((row) => insert.run(...row))));
    }
  }
  if (process.env.ZV_BENCH_LINES) console.log({ sync, bare });
  return [{ name: 'büyük senkronun yazılması, çıplak eklemelere göre', ratio: sync / bare, goal: 3 }];
}
