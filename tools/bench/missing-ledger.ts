// After a restore the ledgers that journals lack are derived while the window is in use.
import { sql } from 'drizzle-orm';
import { journalLines } from '#main/db/schema/index.ts';
import { muavinsizYevmiyeKayitlari } from '#main/db/stores/belge/derived-ledgers.ts';
import { markJournalLines } from '#main/db/stores/belge/journal-lines.ts';
import { missingLedgers } from '#main/kaynak/sync/ledger.ts';
import { testBooks } from '#main/testing/test-books.ts';
import { testCore } from '#main/testing/test-core.ts';
import { longestStretch } from './parts/longest-stretch.ts';
import type { Measurement } from './run.ts';

/**
 * Gives each round a new period with a trial balance and a journal that has no ledger yet, then
 * measures the main thread while the missing ledger is derived. The journal lines are written by
 * one SQL statement and marked before the deriving starts. A round ends when the store lists no
 * journal without a ledger. The shorter of the two rounds counts.
 */
const IMMEDIATE_MS = 100;
const LINES = 300_000;
const ACCOUNTS = 50_000;
const ROUNDS = 2;

const linesSql = (importId: string) => sql`
  WITH RECURSIVE numbers(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${LINES})
  INSERT INTO ${journalLines}
  SELECT NULL, ${importId}, n, date('2025-01-01', (n * 364 / ${LINES}) || ' days'), n / 2, 'M', 'normal',
    iif(n % 2, '120.' || (n % ${ACCOUNTS}), '600.1'), iif(n % 2, '120', '600'), n % 2 * 100, (n + 1) % 2 * 100,
    'Satış faturası ' || n, 'F' || n, 1 FROM numbers`;

export default async function measure(): Promise<Measurement[]> {
  const { database, deps } = await testCore({ onDisk: true });
  const books = testBooks(database);
  const { id: companyId } = books.company('ADA');
  const stretches: number[] = [];
  // A journal has its ledger once its round is over, so the next round needs a fresh one, under
  // 2025 after 2024.
  for (let round = 0; round < ROUNDS; round++) {
    const period = books.period(companyId, 2024 + round);
    const { id: trialBalanceId } = books.mizan(period);
    const accounts = Array.from({ length: ACCOUNTS }, (_, n) => [`120.${n}`, 100] as const);
    books.lines(trialBalanceId, accounts);
    const journal = books.journalImport(period, 0, { trialBalanceId, mizanLineCount: LINES });
    books.db.run(linesSql(journal.id));
    markJournalLines(books.db, journal.id);
    const ledgers = missingLedgers(database, () => new Date(), deps.logger);
    stretches.push(
      await longestStretch(async () => {
        // This call is not awaited; the loop below finds out when the work is done. The pause of
        // 50 ms between two looks gives the thread back, without which the deriving could not go
        // on.
        ledgers.resume();
        while (muavinsizYevmiyeKayitlari(books.db).length)
          await new Promise((resolve) => setTimeout(resolve, 50));
      }),
    );
  }
  return [
    {
      name: 'eksik muavin türetilirken en uzun duraklama, fark edilene göre',
      ratio: Math.min(...stretches) / IMMEDIATE_MS,
      goal: 1,
    },
  ];
}
