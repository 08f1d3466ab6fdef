// The longest statement against a large office's open records and ledger: the work grows with the lines.
import { sql } from 'drizzle-orm';
import { withTransaction } from '#main/db/connection.ts';
import { saveWithHistory } from '#main/db/history/save.ts';
import { bankAccounts, cashflowItems, ledgerBatches, ledgerEntries } from '#main/db/schema/index.ts';
import { testCash } from '#main/testing/test-cash.ts';
import { pickLines } from '#main/testing/test-picked-file.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import type { Measurement } from './run.ts';

const [FEW, MANY] = [2000, 20_000];
/**
 * One open record for ten statement lines: 200 for the short statement and 2,000 for the long one.
 */
const LINES_PER_RECORD = 10;
/**
 * The ledger grows along with the statement, from 200,000 lines to 2,000,000, so a search through
 * the whole ledger for each line would grow a hundredfold and miss the goal.
 */
const LEDGER_LINES_EACH = 100;
const MONTH_DAYS = 30;

const dayOf = (n: number) => addDays('2025-06-01', n % MONTH_DAYS);

/** A year's ledger; its first lines are the other sides of the statement's movements. */
const ledgerSql = (batchId: string, lines: number) =>
  sql`
  WITH RECURSIVE numbers(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${lines * LEDGER_LINES_EACH})
  INSERT INTO ${ledgerEntries}
  SELECT NULL, ${batchId}, n,
    iif(n <= ${lines}, date('2025-06-01', (n % ${MONTH_DAYS}) || ' days'), date('2025-01-01', (n % 365) || ' days')),
    '320.' || (n % 3000), 'Satıcı', NULL, NULL, 'Ödeme', NULL, n * 100, 0
  FROM numbers`.inlineParams();

/**
 * Awaiting works for a plain result as well as for a promise, so the time covers the call up to
 * its answer.
 */
async function timed<Result>(work: () => Result) {
  const started = performance.now();
  const result = await work();
  return { result, ms: performance.now() - started };
}

async function times(lines: number) {
  const { core, owner, repo, companyId, bankId } = await testCash();
  const numbers = Array.from({ length: lines }, (_, index) => index + 1);
  const bankAccountId = withTransaction(core.database, () => {
    const year = { periodStart: '2025-01-01', periodEnd: '2025-12-31' };
    // The batch is saved first, because each ledger line carries its id.
    repo.db.run(
      ledgerSql(saveWithHistory(ledgerBatches, { companyId, kind: 'muavin', ...year }, repo).id, lines),
    );
    // The first tenth of the numbers gets a record, with the same day, name and amount as its
    // statement line. Number 3 is due on 4 June with 300 minor units, and its line says -3 in
    // whole units.
    for (const n of numbers.slice(0, lines / LINES_PER_RECORD)) {
      const due = { title: `Satıcı ${n}`, dueDate: dayOf(n), amountMinor: n * 100, currency: 'TRY' };
      saveWithHistory(cashflowItems, { companyId, kind: 'odeme', ...due }, repo);
    }
    return saveWithHistory(bankAccounts, { companyId, bankId, label: 'Vadesiz', currency: 'TRY' }, repo).id;
  });
  pickLines(core, ['Tarih;Açıklama;Tutar', ...numbers.map((n) => `${dayOf(n)};Giden EFT Satıcı ${n};-${n}`)]);
  const picked = await owner.call('statementImport.open', {});
  if (picked.status !== 'ok') throw new Error('Ekstre okunamadı.');

  const input = { companyId, bankAccountId, token: picked.token };
  const matching = await timed(() => owner.call('statementImport.preview', input));
  // Applying isn't timed, but it must come between the two measured calls: it saves the statement
  // and gives the id that the classing asks for.
  const { statementId, matched } = await owner.call('statementImport.apply', input);
  const classing = await timed(() => owner.call('statementLines.flowClasses', { statementId }));
  // The times count only if exactly the lines with a record were matched and every line got its
  // class from the ledger.
  if (matched !== lines / LINES_PER_RECORD || classing.result.lines.some(({ source }) => source !== 'muavin'))
    throw new Error('Bütün kayıtlar eşleşmedi.');
  return { matching: matching.ms, classing: classing.ms };
}

export default async function measure(): Promise<Measurement[]> {
  // The short statement is done before the long one starts, so neither slows the other.
  const [few, many] = [await times(FEW), await times(MANY)];
  return [
    { name: 'on kat uzun ekstrenin eşleştirilmesi', ratio: many.matching / few.matching, goal: 12 },
    { name: 'on kat uzun ekstrenin muavinle sınıflanması', ratio: many.classing / few.classing, goal: 12 },
  ];
}
