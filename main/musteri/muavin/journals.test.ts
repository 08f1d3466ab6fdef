/*
 * Books one or more journals of a single account for one company and ages its receivables over all
 * of them together. The loop stores every journal twice, as journal lines of an import and as
 * entries of a ledger of the source yevmiye that points to that import. After the last one is in,
 * muavinUntil makes a single choice out of those ledgers up to the asked day, and agingOfLedger
 * ages it.
 */
import { expect, test } from 'vitest';
import { atOnce } from '#shared/data/steps.ts';
import { muavinUntil } from '../../belge/yevmiye/ledger-choice.ts';
import { insertJournalLines } from '../../db/stores/belge/journal-lines.ts';
import { insertLedgerEntries } from '../../db/stores/belge/ledger-entries.ts';
import { testBooks } from '../../testing/test-books.ts';
import { agingOfLedger } from './aging.ts';

/**
 * The amount is signed: above zero it is a debit, below zero a credit. A line without a class is a
 * normal movement.
 */
type Line = readonly [txDate: string, debitMinor: number, lineClass?: 'acilis' | 'kapanis'];

// In the first case 2026 opens with 590 000 where 2025 holds 600 000, and the oldest date must
// still be 2025-03-10. In the last one 500 + 90 + 7 + 3 makes 600, though both journals of 2026
// repeat the same openings.
test.each<[string, [year: number, months: number, lines: Line[]][], string, [number, string | null, string]]>(
  [
    [
      'a payment that the closed year got later takes nothing of the rest’s age',
      [
        [2025, 12, [['2025-03-10', 600_000]]],
        [2026, 3, [['2026-01-01', 590_000, 'acilis']]],
      ],
      '2026-03-31',
      [590_000, '2025-03-10', 'kesin'],
    ],
    [
      'what a period’s journal carried in item by item has its own days',
      [
        [
          2026,
          3,
          [
            ['2025-03-10', 500, 'acilis'],
            ['2025-07-01', 90, 'acilis'],
            ['2026-02-01', 7],
          ],
        ],
      ],
      '2026-03-31',
      [597, '2025-03-10', 'kesin'],
    ],
    [
      'and counts once beside the journal of the year before',
      [
        [
          2025,
          12,
          [
            ['2025-03-10', 500],
            ['2025-07-01', 90],
            ['2025-12-31', -590, 'kapanis'],
          ],
        ],
        [
          2026,
          3,
          [
            ['2025-03-10', 500, 'acilis'],
            ['2025-07-01', 90, 'acilis'],
            ['2026-02-01', 7],
          ],
        ],
        [
          2026,
          6,
          [
            ['2025-03-10', 500, 'acilis'],
            ['2025-07-01', 90, 'acilis'],
            ['2026-02-01', 7],
            ['2026-05-01', 3],
          ],
        ],
      ],
      '2026-06-30',
      [600, '2025-03-10', 'kesin'],
    ],
  ],
)('journals together: %s', (_, journals, asOf, expected) => {
  const { db, company, period, ledger, journalImport } = testBooks();
  const { id: companyId } = company('ADA');
  // The place of a journal in its case is also the minute handed to its import and its ledger, so
  // the order of the lists matters.
  for (const [minute, [year, months, lines]] of journals.entries()) {
    const of = period(companyId, year, months);
    const ruleJson = JSON.stringify({
      periodStart: of.startDate,
      periodEnd: of.endDate,
      openingValues: ['Açılış'],
      closingValues: ['Kapanış'],
    });
    const journal = journalImport(of, minute, { ruleJson });
    const { id } = ledger(companyId, minute, {
      source: 'yevmiye',
      periodId: of.id,
      journalImportId: journal.id,
      periodStart: of.startDate,
      periodEnd: of.endDate,
    });
    // One of the two sides is zero: a net of -590 becomes a debit of 0 and a credit of 590.
    const entries = lines.map(([txDate, net, lineClass = 'normal' as const], index) => ({
      rowNo: index + 1,
      txDate,
      accountCode: '120.01.001',
      description: 'Fiş',
      debitMinor: Math.max(net, 0),
      creditMinor: Math.max(-net, 0),
      lineClass,
    }));
    insertJournalLines(
      db,
      journal.id,
      entries.map((line) => ({ ...line, mainCode: '120', inTrialBalance: true })),
    );
    insertLedgerEntries(db, id, entries);
  }
  const choice = atOnce(muavinUntil(db, { companyId, accountPrefix: '120', asOf }));
  // An incomplete choice carries a reason and no ledger. Throwing it puts the reason into the
  // test's output and narrows the type for what follows.
  if (choice.durum === 'eksik') throw new Error(choice.neden);
  const asked = { companyId, asOf, direction: 'alacak', accountPrefix: '120', keys: null } as const;
  const { rows } = atOnce(agingOfLedger(db, choice.muavin, asked));
  // Balances come in whole units and the cases are in minor ones, so 5.97 is compared as 597. The
  // list must hold exactly one row: openings that stood apart from their movements would show up
  // as a second.
  expect(
    rows.map(({ balance, oldestOpenDate }) => [Number(balance.value) * 100, oldestOpenDate, balance.status]),
  ).toEqual([expected]);
});
