/*
 * Runs the journal stores against a test database: the paged line list with its running balance,
 * the totals by voucher, account and day, and the ledger derived from a journal. Most cases
 * describe their lines briefly and let journalOf turn them into rows of a 2025 journal, then
 * compare what the stores return with sums worked out by hand. Each call of journalOf makes its
 * own books, so cases share no data. The last case depends on its order, since it derives a ledger
 * and then replaces the journal beneath it.
 */
import { expect, test } from 'vitest';
import { testBooks } from '../../../testing/test-books.ts';
import { findById } from '../../history/save.ts';
import { journalImports } from '../../schema/index.ts';
import {
  maddelestirYevmiyeMuavini,
  muavinsizYevmiyeKayitlari,
  yevmiyeMuavinAnaToplamlari,
} from './derived-ledgers.ts';
import { findActiveJournalImportBySha, getActiveJournalImport } from './journal-imports.ts';
import { insertJournalLines, type JournalLineFilter, listJournalLines } from './journal-lines.ts';
import {
  journalCounterpartDebits,
  journalDailyTotals,
  journalMainTotals,
  journalTopMovements,
  journalTrialTotals,
} from './journal-totals.ts';
import { getLedgerBatchDetail } from './ledger-batches.ts';
import { listLedgerEntries } from './ledger-entries.ts';

interface Line {
  account: string;
  /** A credit when it is negative. */
  amount: number;
  date?: string;
  /**
   * Left out, it becomes '1', so lines fall into one voucher unless told otherwise; null stays
   * null and makes a line without a number.
   */
  voucher?: string | null;
  text?: string;
  lineClass?: 'normal' | 'acilis';
  /**
   * False keeps the line in the journal but out of the trial balance.
   */
  counts?: boolean;
}

/**
 * Row numbers run 2, 4, 6, so a test that mistakes a line's position for its row number fails. The
 * signed amount is split in two: -70 becomes a debit of 0 and a credit of 70.
 */
function journalOf(lines: readonly Line[]) {
  const books = testBooks();
  const period = books.period(books.company('ADA').id, 2025);
  const journal = books.journalImport(period, 1, { mizanLineCount: 1, sourceSha256: 'ilk' });
  insertJournalLines(
    books.db,
    journal.id,
    lines.map(
      ({ account, amount, date, voucher = '1', text, lineClass = 'normal', counts = true }, index) => ({
        rowNo: (index + 1) * 2,
        txDate: date ?? '2025-01-01',
        voucherNo: voucher,
        lineClass,
        accountCode: account,
        mainCode: account.slice(0, 3),
        debitMinor: Math.max(amount, 0),
        creditMinor: Math.max(-amount, 0),
        description: text ?? null,
        inTrialBalance: counts,
      }),
    ),
  );
  return { ...books, period, journal };
}

test('a page carries the balance of all lines before it, in a long journal too', () => {
  // Amounts equal their position, so the balance after line n is n(n+1)/2, and 1203 lines come to
  // 724,206.
  const { db, journal } = journalOf(
    Array.from({ length: 1203 }, (_, index) => ({ account: '100', amount: index + 1 })),
  );
  const page = (offset: number, limit: number, filter: JournalLineFilter = {}) => {
    const { rows, ...sums } = listJournalLines(db, journal.id, filter, offset, limit);
    return { ...sums, rows: rows.length, first: rows[0]?.debitMinor, balance: rows[0]?.runningMinor };
  };
  const all = { total: 1203, debitMinor: 724_206, creditMinor: 0 };
  const sumTo = (line: number) => (line * (line + 1)) / 2;
  // The offsets lie at both ends and around 500, the largest page, where a balance carried from
  // page to page would slip by a line.
  for (const offset of [0, 1, 499, 500, 501, 1000, 1202])
    for (const filter of [{}, { accountPrefix: '100' }])
      expect(page(offset, 1, filter)).toEqual({
        ...all,
        rows: 1,
        first: offset + 1,
        balance: sumTo(offset + 1),
      });
  // Only 53 lines are left after 1150. A limit of 10,000 is cut to 500, a limit of 0 raised to 1,
  // and a negative offset starts at the first line.
  expect(page(1150, 10_000)).toMatchObject({ rows: 53 });
  expect(page(0, 10_000)).toMatchObject({ rows: 500 });
  expect(page(-5, 0)).toMatchObject({ rows: 1, first: 1 });
  // Past the end there is no first line or balance, but the sums still cover the whole filter.
  expect(page(1203, 10)).toEqual({ ...all, rows: 0 });
});

test("an account's ledger follows the days, after what came from the year before", () => {
  // Entered out of order on purpose: the opening is dated last yet must come first, then 10
  // February and 20 February, which gives 1000, 700 and 500.
  const { db, journal } = journalOf([
    { account: '100', amount: -200, date: '2025-02-20' },
    { account: '100', amount: -300, date: '2025-02-10' },
    { account: '100', amount: 1000, date: '2025-03-01', lineClass: 'acilis' },
  ]);
  const balances = (offset: number, limit: number) =>
    listJournalLines(db, journal.id, { accountPrefix: '100' }, offset, limit).rows.map(
      ({ runningMinor }) => runningMinor,
    );
  expect([balances(0, 9), balances(1, 1), balances(2, 9), balances(3, 9)]).toEqual([
    [1000, 700, 500],
    [700],
    [500],
    [],
  ]);
});

test('what an earlier year left over counts once in the ledger, beside that year’s own lines', () => {
  const { db, journal } = journalOf([
    { account: '100', amount: 900, date: '2024-01-01', lineClass: 'acilis', counts: false },
    { account: '100', amount: 100, date: '2024-06-01', counts: false },
    { account: '100', amount: -300, date: '2025-02-10' },
    { account: '100', amount: 1000, date: '2025-01-01', lineClass: 'acilis' },
  ]);
  const { rows } = listJournalLines(db, journal.id, { accountPrefix: '100' }, 0, 9);
  // 900 and 100 leave 1000 from the earlier year. The opening of 1000 repeats that amount, so the
  // balance stays at 1000 instead of reaching 2000, and -300 brings it to 700.
  expect(rows.map(({ runningMinor }) => runningMinor)).toEqual([900, 1000, 1000, 700]);
  // A page that starts after the opening has to reach the same balance without showing the lines
  // before it.
  const [last] = listJournalLines(db, journal.id, { accountPrefix: '100' }, 3, 1).rows;
  expect(last?.runningMinor).toBe(700);
});

test('filters take what the user typed for what it is, and sum only what they let through', () => {
  const { db, journal } = journalOf([
    { account: '120', amount: 1, date: '2025-01-31', text: 'Yüzde 10% peşin' },
    { account: '120.01', amount: 2, date: '2025-02-01', voucher: '12' },
    { account: '1200', amount: -4, date: '2025-02-28' },
    { account: '121', amount: 8, date: '2025-03-01', text: 'Yüzde 100', counts: false },
    { account: '12', amount: 16 },
  ]);
  const found = (filter: JournalLineFilter) =>
    listJournalLines(db, journal.id, filter, 0, 100).rows.map(({ runningMinor }) => runningMinor);
  // 120 also finds 120.01 and 1200, whose main code here is 120, but 12 finds only the account 12.
  // Spaces around the input are dropped.
  expect(found({ accountPrefix: ' 120 ' })).toEqual([1, 3, -1]);
  expect(found({ accountPrefix: '120.01' })).toEqual([2]);
  expect(found({ accountPrefix: '12' })).toEqual([16]);
  // A percent sign is an ordinary character, not a wildcard; likewise a search for 10% below
  // passes over the text with 100.
  expect(found({ accountPrefix: '1%' })).toEqual([]);
  // Both end days are included, and the balance starts from zero within the filter: 2, then 2 - 4
  // = -2.
  expect(found({ dateFrom: '2025-02-01', dateTo: '2025-02-28' })).toEqual([2, -2]);
  expect(found({ voucherNo: ' 12 ' })).toEqual([2]);
  expect(found({ search: '10%' })).toEqual([1]);
  // Without an account the lines keep their row order: the last one has the earliest date, yet its
  // 16 is added last, to -1.
  expect(found({ onlyTrialBalance: true })).toEqual([1, 3, -1, 15]);
});

test('totals count the lines of the trial balance by voucher, account and day', () => {
  const { db, journal } = journalOf([
    { account: '100', amount: 5, lineClass: 'acilis' },
    { account: '500', amount: -905, lineClass: 'acilis' },
    { account: '131', amount: 70, voucher: '2' },
    { account: '100', amount: -70, voucher: '2' },
    { account: '131', amount: 30, voucher: null },
    { account: '100', amount: -20, voucher: null },
    { account: '131', amount: 9, voucher: '3' },
    { account: '100', amount: 99, counts: false },
    { account: '100', amount: 70, date: '2025-01-02', voucher: '4' },
    { account: '131', amount: 900, lineClass: 'acilis' },
  ]);
  // The three opening lines balance at 905 and voucher 2 at 70. The unnumbered lines (30 against
  // 20), voucher 3 and voucher 4 don't, hence five vouchers with three unbalanced. The line of 99
  // is in none of them.
  expect(journalTrialTotals(db, journal.id)).toEqual({
    lines: 9,
    debitMinor: 1084,
    creditMinor: 995,
    vouchers: 5,
    unbalancedVouchers: 3,
  });
  expect(journalTrialTotals(db, 'yok')).toMatchObject({ lines: 0, vouchers: 0, unbalancedVouchers: 0 });
  expect(journalMainTotals(db, journal.id).map(({ mainCode, lines }) => [mainCode, lines])).toEqual([
    ['100', 4],
    ['131', 4],
    ['500', 1],
  ]);
  expect(journalDailyTotals(db, journal.id, '100')).toEqual([
    { txDate: '2025-01-01', lines: 3, debitMinor: 5, creditMinor: 90 },
    { txDate: '2025-01-02', lines: 1, debitMinor: 70, creditMinor: 0 },
  ]);
  // Rows 8 and 18 both move 70, one as a credit and one as a debit, so the row number decides. The
  // 99 in row 16 is outside the trial balance.
  expect(journalTopMovements(db, journal.id, '100', 2).map(({ rowNo }) => rowNo)).toEqual([8, 18]);
  // Only voucher 2 qualifies: the unnumbered 30 is left out, voucher 3 has no cash line, and the
  // opening debits cash.
  expect(journalCounterpartDebits(db, journal.id, '100', ['131'])).toEqual({ lines: 1, debitMinor: 70 });
  expect(journalCounterpartDebits(db, journal.id, '100', [])).toEqual({ lines: 0, debitMinor: 0 });

  // Where the program's voucher types are unknown, an opening looks like any other voucher.
  const unmarked = journalOf([
    { account: '100', amount: 5, voucher: '1' },
    { account: '131', amount: 900, voucher: '1' },
    { account: '500', amount: -905, voucher: '1' },
  ]);
  // Cash is debited here, not credited, so the 900 isn't taken for a payment even without the
  // opening mark.
  const paid = journalCounterpartDebits(unmarked.db, unmarked.journal.id, '100', ['131']);
  expect(paid).toEqual({ lines: 0, debitMinor: 0 });
});

test('a new journal of a period retires the former one together with the ledger derived from it', () => {
  const { db, repo, period, journal, ...books } = journalOf([
    { account: '120.01', amount: 5 },
    { account: '600', amount: -5 },
    { account: '600', amount: -1, counts: false },
  ]);
  expect(muavinsizYevmiyeKayitlari(db)).toEqual([journal.id]);
  const derive = () => maddelestirYevmiyeMuavini(repo, journal, ['120'], ({ id }) => [`${id} tutmuyor`]);
  // The new batch has an id that can't be known beforehand, so it is set apart; the callback's
  // warning shows that the id exists by the time warnings are made.
  const { batch, ...outcome } = derive();
  expect(outcome).toEqual({ durum: 'yazildi', satir: 2 });
  expect(batch).toMatchObject({
    periodId: period.id,
    totalDebitMinor: 5,
    warningsJson: `["${batch.id} tutmuyor"]`,
  });
  // Deriving again writes nothing new and returns the same batch.
  expect(derive()).toEqual({ durum: 'guncel', satir: 2, batch });
  // Ledger entries keep the journal's row numbers, and only accounts under the listed main code
  // 120 get a counterparty.
  expect(listLedgerEntries(db, batch.id)).toMatchObject([
    { rowNo: 2, accountCode: '120.01', counterpartyCode: '120.01' },
    { rowNo: 4, accountCode: '600', counterpartyCode: null },
  ]);
  expect(yevmiyeMuavinAnaToplamlari(db, batch.id, journal.id)).toMatchObject([
    { mainCode: '120', debitMinor: 5 },
    { mainCode: '600', creditMinor: 5 },
  ]);
  expect(muavinsizYevmiyeKayitlari(db)).toEqual([]);

  const next = books.journalImport(period, 2, { mizanLineCount: 1 });
  expect(getActiveJournalImport(db, period.companyId, period.id)).toEqual(next);
  expect(findById({ db }, journalImports, journal.id)).toMatchObject({ status: 'eski', version: 2 });
  expect(findActiveJournalImportBySha(db, journal.dataSourceId, period.id, 'ilk')).toBeUndefined();
  expect(getLedgerBatchDetail(db, batch.id)?.batch.status).toBe('arsiv');
  // The retired journal isn't listed again, although its ledger is now archived; only the new one
  // awaits a ledger.
  expect(muavinsizYevmiyeKayitlari(db)).toEqual([next.id]);
});
