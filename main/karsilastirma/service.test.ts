/*
 * Exercises the comparisons of a company's books against its trial balances, tax returns, invoices
 * and bank statements, through the same calls a user makes. A test builds a company with
 * testAnalyses, writes ledger, journal or statement rows straight into the database, files a
 * return or an assignment through owner.call, and then checks the differences, notes and findings
 * that come out. Amounts go in as integers in minor units and come back as strings in major units,
 * so 10,000 is told as '100'. The sign is that of the checked document minus the books: negative
 * means that the return or trial balance holds too little. A null difference stands for a row that
 * could not be compared, which is not the same as '0'. Several tests leave out
 * karsilastirma.calistir on purpose, so that the saving call itself has to bring the result up to
 * date.
 */
import { eq, inArray, sql } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { tekTarafliDefterNedeni } from '#shared/analiz/no-run-reason.ts';
import type { KarsilastirmaTuru } from '#shared/karsilastirma/kinds.ts';
import { saveWithHistory } from '../db/history/save.ts';
import { insertRows } from '../db/record-table.ts';
import {
  bankAccounts,
  bankStatements,
  banks,
  companies,
  declarations,
  findings,
  journalLines,
  ledgerEntries,
  reconciliationFiles,
  uploadedFiles,
} from '../db/schema/index.ts';
import { getComparisonResult } from '../db/stores/karsilastirma/comparison-results.ts';
import { insertStatementLines } from '../db/stores/nakit/bank-statement-lines.ts';
import { testAnalyses } from '../testing/test-analyses.ts';
import { importLedger } from '../testing/test-customers.ts';
import { pickLines } from '../testing/test-picked-file.ts';

/**
 * Amounts are in minor units. A missing lineClass is turned into 'normal' by withJournal, so a
 * line has to be marked just where it belongs to the opening voucher.
 */
type Line = readonly [
  date: string,
  account: string,
  debitMinor: number,
  creditMinor: number,
  lineClass?: 'acilis',
];

/**
 * Both sides add up to 820,000: 700,000 + 120,000 in debit, 700,000 + 100,000 + 20,000 in credit.
 * The trial balances of the tests below repeat these sums, so a changed amount here has to be
 * carried into them. Two tests also address rows by their place in this list.
 */
const LINES: readonly Line[] = [
  ['2025-01-01', '102.01', 700_000, 0, 'acilis'],
  ['2025-01-01', '500', 0, 700_000, 'acilis'],
  ['2025-01-10', '102.01', 120_000, 0],
  ['2025-01-10', '600', 0, 100_000],
  ['2025-01-10', '391', 0, 20_000],
];

/**
 * Stores the same five lines twice, as journal lines and as ledger entries of a batch that points
 * to that import. Comparisons that read either book therefore start from equal amounts, and a test
 * brings in the one difference it is about.
 */
async function withJournal() {
  const { books, owner, companyId } = await testAnalyses();
  const period = books.period(companyId, 2025);
  const { id: importId } = books.journalImport(period);
  const { id: batchId } = books.ledger(companyId, 0, {
    source: 'yevmiye',
    journalImportId: importId,
    periodId: period.id,
    periodStart: '2025-01-01',
    periodEnd: '2025-01-31',
  });
  // Row numbers start at 1, so rows 3 to 5 are the sale of 10 January. The test of the unbalanced
  // voucher picks its lines by these numbers.
  const rows = LINES.map(([txDate, accountCode, debitMinor, creditMinor, lineClass], index) => ({
    rowNo: index + 1,
    txDate,
    accountCode,
    debitMinor,
    creditMinor,
    lineClass: lineClass ?? ('normal' as const),
  }));
  // The main code is cut from the first three characters, so '102.01' goes under '102', while a
  // code of three digits is its own main code.
  insertRows(
    books.db,
    journalLines,
    rows.map((row) => ({ ...row, importId, mainCode: row.accountCode.slice(0, 3), inTrialBalance: true })),
  );
  // Takes lineClass out of the row before it is stored, as the ledger entries are written without
  // it, and ties them to the batch instead of the import.
  insertRows(
    books.db,
    ledgerEntries,
    rows.map(({ lineClass: _, ...row }) => ({ ...row, batchId })),
  );
  const scope = { companyId, periodId: period.id };
  // Runs the comparison first and then reads what it stored, giving back a map from row key to
  // difference. A result that is absent and one without rows both become {}, so an expectation of
  // {} doesn't tell them apart.
  const compare = async (tur: KarsilastirmaTuru) => {
    await owner.call('karsilastirma.calistir', { ...scope, tur });
    const { sonuc } = await owner.call('karsilastirma.sonuc', { ...scope, tur });
    return Object.fromEntries(sonuc?.satirlar.map(({ anahtar, fark }) => [anahtar, fark.value]) ?? []);
  };
  // Settled findings stay in the table with another status. Filtering by 'acik' lets a test see
  // that a finding was closed without its having to be deleted.
  const openFindings = () =>
    books.db
      .select()
      .from(findings)
      .all()
      .filter(({ status }) => status === 'acik')
      .map(({ sourceType }) => sourceType);
  return { books, owner, period, scope, compare, openFindings };
}

test('a trial balance that differs from its journal is a finding until a right one comes', async () => {
  const { books, period, scope, compare, openFindings } = await withJournal();
  // The minute orders the uploads, so a later one takes the place of an earlier one for the same
  // period. Account 102 and its sub-account 102.01 both carry the full 820,000, and the debit
  // total must count that sum once.
  const upload = (minute: number, salesMinor: number) => {
    const { id } = books.mizan(period, minute);
    books.lines(
      id,
      [
        ['102', 0],
        ['102.01', 0],
      ],
      { debitTotalMinor: 820_000 },
    );
    for (const [code, creditTotalMinor] of [
      ['500', 700_000],
      ['600', salesMinor],
      ['391', 20_000],
    ] as const)
      books.lines(id, [[code, 0]], { creditTotalMinor });
  };
  upload(1, 90_000);
  // Sales of 90,000 against 100,000 in the journal give −10,000, told as '-100' on the account and
  // again on the credit total. The debit side agrees and stays at '0'.
  expect(await compare('mizan_yevmiye')).toMatchObject({
    'toplam:borc': '0',
    'toplam:alacak': '-100',
    '600:alacak': '-100',
  });
  // A second run on unchanged data must add no second finding and must not raise the version of
  // the stored result.
  await compare('mizan_yevmiye');
  expect([
    openFindings(),
    getComparisonResult(books.db, scope.companyId, scope.periodId, 'mizan_yevmiye')?.version,
  ]).toEqual([['mizan_yevmiye'], 1]);
  // The corrected sales equal the journal's 100,000, and the finding has to close through the next
  // run, without anyone settling it by hand.
  upload(2, 100_000);
  await compare('mizan_yevmiye');
  expect(openFindings()).toEqual([]);

  // As it is typed: a balance and no turnover but that.
  const { id } = books.mizan(period, 3);
  books.lines(id, [['102', 820_000]], { debitTotalMinor: 820_000 });
  // A trial balance that shows a closing balance as its whole turnover can't be held against the
  // journal's movements. It must give no rows, where a naive comparison would report the lacking
  // accounts as differences.
  expect(await compare('mizan_yevmiye')).toEqual({});
});

// The ledger of withJournal covers January alone, so the February return meets no movements. Its
// rows have to stay in the result with null, since a '0' would claim that they agree and a number
// would accuse the return.
test("a return is held against its month's movements; a month that the ledger lacks is not compared", async () => {
  const { books, scope, compare, openFindings } = await withJournal();
  // Saved past beyanname.kaydet, straight into the table, so nothing is compared until the test
  // calls compare.
  for (const periodLabel of ['2025-01', '2025-02'])
    saveWithHistory(
      declarations,
      {
        ...scope,
        kind: 'kdv1',
        periodLabel,
        status: 'verildi',
        source: 'elle',
        totalsJson: '{"matrahMinor":100050,"hesaplananMinor":25000,"indirilecekMinor":0}',
      },
      books.repo,
    );
  // Base: 100,050 − 100,000 on account 600 leaves 50, which is '0.5'. Reckoned VAT: 25,000 −
  // 20,000 on 391 leaves 5,000, which is '50'. Fractions of a lira must survive the conversion.
  expect(await compare('beyan_muavin')).toEqual({
    'kdv1:2025-01:matrahMinor': '0.5',
    'kdv1:2025-01:hesaplananMinor': '50',
    // Who declares no deduction needs no account for it.
    'kdv1:2025-01:indirilecekMinor': '0',
    'kdv1:2025-02:matrahMinor': null,
    'kdv1:2025-02:hesaplananMinor': null,
    'kdv1:2025-02:indirilecekMinor': null,
  });
  // Two months and several rows lead to one open finding, and its source type is 'karsilastirma',
  // not the kind of the comparison as with the trial balance above.
  expect(openFindings()).toEqual(['karsilastirma']);
});

// The ledger has 100,000 of sales on 600 and nothing on 391. A return with a base of 0 is then no
// proof of missing sales, so the base is told as not comparable while the VAT, nil on both sides,
// agrees.
test('sales that bear no VAT are no difference from a return without a base', async () => {
  const { books, owner, companyId } = await testAnalyses();
  const { id: periodId } = books.period(companyId, 2025);
  const { id: batchId } = books.ledger(companyId, 0, { periodStart: '2025-01-05', periodEnd: '2025-01-30' });
  const sale = { batchId, rowNo: 1, txDate: '2025-01-05', accountCode: '600', description: 'Yazılım' };
  insertRows(books.db, ledgerEntries, [{ ...sale, debitMinor: 0, creditMinor: 100_000 }]);
  const filed = { companyId, kind: 'kdv1', periodLabel: '2025-01', status: 'verildi' } as const;
  await owner.call('beyanname.kaydet', { ...filed, totals: { matrahMinor: 0, hesaplananMinor: 0 } });
  // Read without a preceding calistir: once the return is saved, its comparison has to be there.
  const { sonuc } = await owner.call('karsilastirma.sonuc', { companyId, periodId, tur: 'beyan_muavin' });
  expect(sonuc?.satirlar.map(({ fark }) => fark.value)).toEqual([null, '0']);
});

test('what was booked by mistake and taken back the same month is declared by no return', async () => {
  const { core, books, owner, companyId } = await testAnalyses();
  // Moves the clock past January 2026, so that the month whose return is filed below is already
  // over.
  core.setNow('2026-02-20T09:00:00.000Z');
  const { id: periodId } = books.period(companyId, 2026);
  const { id: batchId } = books.ledger(companyId, 0, { periodStart: '2026-01-05', periodEnd: '2026-01-30' });
  const sale = { batchId, txDate: '2026-01-05', accountCode: '391', description: 'Satış', debitMinor: 0 };
  // The credits on 391 come to 170,000, and the third line takes 70,000 back in debit. The net of
  // 100,000 is what a return should declare, although the gross turnover of the account is higher.
  insertRows(books.db, ledgerEntries, [
    { ...sale, rowNo: 1, creditMinor: 100_000 },
    { ...sale, rowNo: 2, creditMinor: 70_000 },
    { ...sale, rowNo: 3, debitMinor: 70_000, creditMinor: 0, description: 'TERS KAYIT' },
  ]);
  // Files the January return anew with the given VAT and reads the first row, so the second call
  // shows the result for the later amount.
  const difference = async (hesaplananMinor: number) => {
    const filed = { companyId, kind: 'kdv1', periodLabel: '2026-01', status: 'verildi' } as const;
    await owner.call('beyanname.kaydet', { ...filed, totals: { hesaplananMinor } });
    const { sonuc } = await owner.call('karsilastirma.sonuc', { companyId, periodId, tur: 'beyan_muavin' });
    return sonuc?.satirlar[0]?.fark.value;
  };
  // A return of 100,000 fits the net and gives '0'. One of 60,000 fits neither reading, and its
  // difference is measured from the gross: 60,000 − 170,000 = −110,000, hence '-1100' and not
  // '-400'.
  expect([await difference(100_000), await difference(60_000)]).toEqual(['0', '-1100']);
});

// The ledger holds 100,000 and a cancelled 70,000 on 391, and 40,000 on 191. Leaving the cancelled
// VAT out of both sides (100,000 and 40,000) or putting it on both (170,000 and 110,000) is right.
// One side alone is off by 70,000: too little deducted gives '-700', too much '700'.
test.each([
  ['isn’t declared', 100_000, 40_000, '0'],
  ['is declared and deducted', 170_000, 110_000, '0'],
  ['is declared and not deducted', 170_000, 40_000, '-700'],
  ['is deducted though it isn’t declared', 100_000, 110_000, '700'],
])(
  'VAT of an invoice that was cancelled in its month %s',
  async (_how, hesaplananMinor, indirilecekMinor, told) => {
    const { core, books, owner, companyId } = await testAnalyses();
    core.setNow('2026-02-20T09:00:00.000Z');
    const { id: periodId } = books.period(companyId, 2026);
    const { id: batchId } = books.ledger(companyId, 0, {
      periodStart: '2026-01-05',
      periodEnd: '2026-01-30',
    });
    const sale = { batchId, txDate: '2026-01-05', accountCode: '391', description: 'Satış', debitMinor: 0 };
    // The cancellation carries the number of the invoice that it cancels, S2, and stands in debit
    // on 391. A naive reading of 391 would take that debit for the month-end closing or lower the
    // reckoned VAT in one way only.
    insertRows(books.db, ledgerEntries, [
      { ...sale, rowNo: 1, documentNo: 'S1', creditMinor: 100_000 },
      { ...sale, rowNo: 2, documentNo: 'S2', creditMinor: 70_000 },
      {
        ...sale,
        rowNo: 3,
        documentNo: 'S2',
        debitMinor: 70_000,
        creditMinor: 0,
        description: 'S2 FATURA İPTALİ',
      },
      { ...sale, rowNo: 4, documentNo: 'A1', accountCode: '191', debitMinor: 40_000, creditMinor: 0 },
    ]);
    const filed = { companyId, kind: 'kdv1', status: 'verildi', acceptDoubts: true } as const;
    // The December return carries nothing forward. With it the deduction of January is known to
    // consist of the month's own VAT, and the first month of the year can be compared.
    const before = { hesaplananMinor: 100, indirilecekMinor: 0, odenecekMinor: 100 };
    await owner.call('beyanname.kaydet', { ...filed, periodLabel: '2025-12', totals: before });
    // Splits the balance so that one of the two is 0: 170,000 − 110,000 is 60,000 to be paid,
    // while 100,000 − 110,000 is 10,000 carried on. The return then agrees with itself, and no row
    // about its result joins the two that are expected.
    const odenecekMinor = Math.max(hesaplananMinor - indirilecekMinor, 0);
    const devredenMinor = Math.max(indirilecekMinor - hesaplananMinor, 0);
    const totals = { hesaplananMinor, indirilecekMinor, odenecekMinor, devredenMinor };
    await owner.call('beyanname.kaydet', { ...filed, periodLabel: '2026-01', totals });
    const { sonuc } = await owner.call('karsilastirma.sonuc', { companyId, periodId, tur: 'beyan_muavin' });
    // Sorting both sides leaves open which of the two rows bears the difference. The length still
    // counts: exactly two rows, one of them '0'.
    expect(sonuc?.satirlar.map(({ fark }) => fark.value).sort()).toEqual(['0', told].sort());
  },
);

// The 2,000 of VAT on returned sales can lower the reckoned VAT or raise the deduction, but it has
// to be used once. Declaring 98,000 and deducting 42,000 uses it twice and gives '20'; 100,000
// with 40,000 doesn't use it and gives '-20'. Both right ways lead to the 59,000 that the ledger
// books on 360.
test.each([
  ['is deducted, as the form asks', '610', 100_000, 42_000, []],
  ['is left out of what is reckoned', '610', 98_000, 40_000, []],
  ['is left out and deducted, too', '610', 98_000, 42_000, ['20']],
  ['is forgotten', '610', 100_000, 40_000, ['-20']],
  ['is deducted of a fee that was invoiced ahead', '380', 100_000, 42_000, []],
  ['is forgotten of such a fee', '380', 100_000, 40_000, ['-20']],
])(
  'VAT of returned sales on the debit of 391 %s (%s), as that of returned purchases on the credit of 191 is',
  async (_how, returnedFrom, hesaplananMinor, indirilecekMinor, told) => {
    const { core, books, owner, companyId } = await testAnalyses();
    core.setNow('2026-02-20T09:00:00.000Z');
    const { id: periodId } = books.period(companyId, 2026);
    // The closing voucher of the 31st clears what the returns left: 100,000 − 2,000 = 98,000 on
    // 391 and 40,000 − 1,000 = 39,000 on 191, with 59,000 going to 360. The comparison must tell
    // these closing lines from the debits and credits of the returns. The transfer from 380 to 600
    // bears no VAT and must not look like a sale that lacks it.
    const entries = [
      ['05', 'S1', '391', 0, 100_000],
      ['06', 'A1', '191', 40_000, 0],
      ['13', 'İADE 1', returnedFrom, 20_000, 0],
      ['13', 'İADE 1', '391', 2000, 0],
      ['14', 'İADE 2', '153', 0, 5000],
      ['14', 'İADE 2', '191', 0, 1000],
      ['31', 'OCAK AYI GELİRİ', '380', 900_000, 0],
      ['31', 'OCAK AYI GELİRİ', '600', 0, 900_000],
      ['31', 'MAHSUP', '391', 98_000, 0],
      ['31', 'MAHSUP', '191', 0, 39_000],
      ['31', 'MAHSUP', '360', 0, 59_000],
    ] as const;
    const { id: batchId } = books.ledger(companyId, 0, {
      periodStart: '2026-01-05',
      periodEnd: '2026-01-31',
    });
    insertRows(
      books.db,
      ledgerEntries,
      entries.map(([day, description, accountCode, debitMinor, creditMinor], rowNo) => {
        return {
          batchId,
          rowNo,
          txDate: `2026-01-${day}`,
          description,
          accountCode,
          debitMinor,
          creditMinor,
        };
      }),
    );
    const filed = { companyId, kind: 'kdv1', status: 'verildi', acceptDoubts: true } as const;
    const before = { hesaplananMinor: 100, indirilecekMinor: 0, odenecekMinor: 100 };
    await owner.call('beyanname.kaydet', { ...filed, periodLabel: '2025-12', totals: before });
    // The 1,000 of VAT on returned purchases is added to the reckoned side in each case, as the
    // credit of 191 asks. In the first case that makes 101,000 − 42,000 = 59,000, the amount on
    // 360.
    const [reckoned, odenecekMinor] = [hesaplananMinor + 1000, hesaplananMinor + 1000 - indirilecekMinor];
    const totals = { hesaplananMinor: reckoned, indirilecekMinor, odenecekMinor };
    await owner.call('beyanname.kaydet', { ...filed, periodLabel: '2026-01', totals });
    const { sonuc } = await owner.call('karsilastirma.sonuc', { companyId, periodId, tur: 'beyan_muavin' });
    // Drops the rows that agree and keeps the rest. A null would be kept as well, so a row that
    // could not be compared fails the test instead of passing for agreement.
    const differences = sonuc?.satirlar.flatMap(({ fark }) => (fark.value === '0' ? [] : fark.value));
    expect(differences).toEqual(told);
  },
);

// In the first case 391.02 is debited with the 8,000 that buyers withhold, so 20,000 − 8,000 =
// 12,000 is the right declaration. In the second it is credited with the seller's own 8,000, so
// 28,000 is due and a return of 20,000 lacks '80'.
test.each([
  ['is declared by no return', 8000, 0, '0'],
  // 391.02 holds what is his own of such sales.
  ['lacks in a return that leaves out his own part', 0, 8000, '-80'],
])(
  'VAT of sales of which buyers withhold some %s where the seller has an account on 391 for it',
  async (_, debit, credit, expected) => {
    const { books, owner, companyId } = await testAnalyses();
    const { id: periodId } = books.period(companyId, 2025);
    const { id: batchId } = books.ledger(companyId, 0, {
      periodStart: '2025-01-05',
      periodEnd: '2025-01-31',
    });
    // The last two lines mirror the first two and bring both sub-accounts back to zero at the
    // month's end. The balance is therefore of no use, and the VAT has to be found in the
    // movements before the closing.
    const entries = [
      ['391.01', 'Hesaplanan KDV', 0, 20_000],
      ['391.02', 'KDV tevkifatı', debit, credit],
      ['391.01', 'Hesaplanan KDV', 20_000, 0],
      ['391.02', 'KDV tevkifatı', credit, debit],
    ] as const;
    insertRows(
      books.db,
      ledgerEntries,
      entries.map(([accountCode, accountName, debitMinor, creditMinor], rowNo) => {
        // The first two lines belong to the sale of the 5th, the other two to the closing of the
        // 31st.
        const txDate = rowNo < 2 ? '2025-01-05' : '2025-01-31';
        return { batchId, rowNo, txDate, accountCode, accountName, debitMinor, creditMinor };
      }),
    );
    const filed = { companyId, kind: 'kdv1', periodLabel: '2025-01', status: 'verildi' } as const;
    // A non-zero credit marks the case in which 391.02 holds the seller's own part. The amount
    // declared there, 20,000, covers 391.01 alone.
    const hesaplananMinor = credit ? 20_000 : 12_000;
    await owner.call('beyanname.kaydet', { ...filed, totals: { hesaplananMinor } });
    const { sonuc } = await owner.call('karsilastirma.sonuc', { companyId, periodId, tur: 'beyan_muavin' });
    expect(sonuc?.satirlar[0]?.fark.value).toBe(expected);
  },
);

// The invoice bears 64,000 of VAT, of which the buyer withholds 57,600, leaving 6,400 for the
// seller to declare. Declaring the full 64,000 is too much by 57,600, or '576'. The answer must be
// the same whether the withheld part is debited to the account of the VAT itself or to a separate
// one.
test.each([
  ['the same account', '391.30', 6400, '0'],
  ['an account of its own', '391.31', 6400, '0'],
  ['an account of its own', '391.31', 64_000, '576'],
  ['the same account', '391.30', 64_000, '576'],
])(
  'VAT that buyers withheld stands on both sides of 391, on %s (%s): %d declared',
  async (_where, withheldOn, hesaplananMinor, expected) => {
    const { books, owner, companyId } = await testAnalyses();
    const { id: periodId } = books.period(companyId, 2025);
    const { id: batchId } = books.ledger(companyId, 0, {
      periodStart: '2025-01-28',
      periodEnd: '2025-01-31',
    });
    // With a separate account the closing has to clear both: 64,000 from 391.30 against 57,600 on
    // 391.31. On a shared account 6,400 is all that is left to clear, and the line for the
    // withheld part becomes 0 on both sides. Either way 6,400 ends up on 360.
    const isOwn = withheldOn !== '391.30';
    const entries = [
      ['28', 'FATURA', '120', 326_400, 0],
      ['28', 'FATURA', withheldOn, 57_600, 0],
      ['28', 'FATURA', '600', 0, 320_000],
      ['28', 'FATURA', '391.30', 0, 64_000],
      ['31', 'MAHSUP', '391.30', isOwn ? 64_000 : 6400, 0],
      ['31', 'MAHSUP', withheldOn, 0, isOwn ? 57_600 : 0],
      ['31', 'MAHSUP', '360', 0, 6400],
    ] as const;
    insertRows(
      books.db,
      ledgerEntries,
      entries.map(([day, description, accountCode, debitMinor, creditMinor], rowNo) => {
        return {
          batchId,
          rowNo,
          txDate: `2025-01-${day}`,
          description,
          accountCode,
          debitMinor,
          creditMinor,
        };
      }),
    );
    const filed = { companyId, kind: 'kdv1', periodLabel: '2025-01', status: 'verildi' } as const;
    await owner.call('beyanname.kaydet', { ...filed, totals: { hesaplananMinor } });
    const { sonuc } = await owner.call('karsilastirma.sonuc', { companyId, periodId, tur: 'beyan_muavin' });
    expect(sonuc?.satirlar[0]?.fark.value).toBe(expected);
  },
);

// The deduction of January rests on what December carried on, and that return belongs to another
// year. Saving or correcting it must therefore refresh the comparison of 2026, not just that of
// its own period.
test("a return that comes late or is corrected reaches the next year's first month", async () => {
  const { core, books, owner, companyId } = await testAnalyses();
  core.setNow('2026-02-20T09:00:00.000Z');
  const { id: periodId } = books.period(companyId, 2026);
  const { id: batchId } = books.ledger(companyId, 0, { periodStart: '2026-01-05', periodEnd: '2026-01-05' });
  const entry = { batchId, rowNo: 1, txDate: '2026-01-05', accountCode: '191', creditMinor: 0 };
  insertRows(books.db, ledgerEntries, [{ ...entry, debitMinor: 10_000 }]);
  // Without `known` a return is entered for the first time. With the id and version of a saved one
  // the same call corrects it.
  const file = (periodLabel: string, totals: Record<string, number>, known = {}) =>
    owner.call('beyanname.kaydet', {
      companyId,
      kind: 'kdv1',
      periodLabel,
      status: 'verildi',
      totals,
      ...known,
    });
  const difference = async () =>
    (await owner.call('karsilastirma.sonuc', { companyId, periodId, tur: 'beyan_muavin' })).sonuc?.satirlar[0]
      ?.fark.value;

  await file('2026-01', { indirilecekMinor: 60_000 });
  // The 191 account shows 10,000 and the return deducts 60,000, but the rest may have been carried
  // on from December. As long as that return is unknown the row exists with null and accuses
  // nobody.
  expect(await difference()).toBeNull();
  const { id, version } = await file('2025-12', { devredenMinor: 50_000 });
  // Now the deduction is explained in full: 50,000 carried on + 10,000 of the month = 60,000.
  expect(await difference()).toBe('0');
  await file('2025-12', { devredenMinor: 20_000 }, { id, version });
  // After the correction 20,000 + 10,000 = 30,000 can be deducted, so the unchanged January return
  // claims 30,000 too much, which is '300'.
  expect(await difference()).toBe('300');
});

// December carried on 30,000, the month itself adds 20,000, and the reckoned VAT is 60,000. The
// same stated deduction of 20,000 can be right or wrong, and the amount to be paid decides: 10,000
// shows that the 30,000 was used after all, 40,000 shows that it was forgotten.
test.each([
  ['forgets what was carried on', 20_000, 40_000, 0, '-300'],
  ['tells only its own month’s deduction', 20_000, 10_000, 0, '0'],
  ['deducts what 191 took over', 50_000, 10_000, 30_000, '0'],
  ['tells only its own month’s deduction beside what 191 took over', 20_000, 10_000, 30_000, '0'],
  ['forgets what 191 took over', 20_000, 40_000, 30_000, '-300'],
  ['tells only what is to be paid', null, 2000, 0, undefined],
])('a return that %s', async (_, indirilecekMinor, odenecekMinor, takenOver, expected) => {
  const { core, books, owner, companyId } = await testAnalyses();
  core.setNow('2026-02-20T09:00:00.000Z');
  const { id: periodId } = books.period(companyId, 2026);
  const { id: batchId } = books.ledger(companyId, 0, { periodStart: '2026-01-01', periodEnd: '2026-01-31' });
  // Where takenOver is 30,000, the first two lines move the carried VAT from 190 to 191 on 1
  // January, so 191 has 50,000 in debit. The 30,000 must not be counted again from the December
  // return. Where it is 0, these lines stay in the ledger with no amount.
  const entries = [
    ['2026-01-01', '190', 0, takenOver],
    ['2026-01-01', '191', takenOver, 0],
    ['2026-01-05', '191', 20_000, 0],
    ['2026-01-31', '191', 0, 20_000 + takenOver],
  ] as const;
  insertRows(
    books.db,
    ledgerEntries,
    entries.map(([txDate, accountCode, debitMinor, creditMinor], rowNo) => {
      return { batchId, rowNo, txDate, accountCode, debitMinor, creditMinor };
    }),
  );
  const filed = { companyId, kind: 'kdv1', status: 'verildi' } as const;
  await owner.call('beyanname.kaydet', {
    ...filed,
    periodLabel: '2025-12',
    totals: { devredenMinor: 30_000 },
  });
  // A null deduction makes the reckoned VAT null, too, which leaves a return that states nothing
  // but the amount to be paid.
  const hesaplananMinor = indirilecekMinor && 60_000;
  await owner.call('beyanname.kaydet', {
    ...filed,
    periodLabel: '2026-01',
    totals: { hesaplananMinor, indirilecekMinor, odenecekMinor },
    acceptDoubts: true,
  });
  const { sonuc } = await owner.call('karsilastirma.sonuc', { companyId, periodId, tur: 'beyan_muavin' });
  const deducted = sonuc?.satirlar.find(({ anahtar }) => anahtar.endsWith('indirilecekMinor'));
  // For the return without a deduction there is no such row at all, hence undefined and not null.
  expect(deducted?.fark.value).toBe(expected);
  // When the amounts behind it are lacking, the sum to be paid can't be checked, and a note has to
  // say so. In the other cases that note must be absent.
  expect(sonuc?.notlar.some((note) => note.includes('ödenecek KDV denetlenemedi'))).toBe(!indirilecekMinor);
});

// Three ledger batches of a single day each stand for January, March and April. A batch that
// begins on the 12th or 21st still counts as that month's ledger; February, which has no batch,
// lies between two of them and must not be taken as covered.
test('each month of which there is a ledger is compared, however late in it the first entry stands', async () => {
  const { books, owner, companyId } = await testAnalyses();
  const scope = { companyId, periodId: books.period(companyId, 2025).id, tur: 'beyan_muavin' } as const;
  for (const day of ['2025-01-10', '2025-03-12', '2025-04-21']) {
    const { id: batchId } = books.ledger(companyId, 0, { periodStart: day, periodEnd: day });
    const entry = { batchId, rowNo: 1, txDate: day, accountCode: '391', debitMinor: 0 };
    insertRows(books.db, ledgerEntries, [{ ...entry, creditMinor: 10_000 }]);
  }
  for (const periodLabel of ['2025-01', '2025-02', '2025-03', '2025-04'])
    await owner.call('beyanname.kaydet', {
      companyId,
      kind: 'kdv1',
      periodLabel,
      status: 'verildi',
      totals: { hesaplananMinor: 50_000 },
    });
  const { sonuc } = await owner.call('karsilastirma.sonuc', scope);
  // Each month with a ledger differs by 50,000 − 10,000 = 40,000, or '400'. The order is part of
  // the expectation: the month that can't be compared comes after the differences.
  expect(sonuc?.satirlar.map(({ grup, fark }) => [grup, fark.value])).toEqual([
    ['kdv1:2025-01', '400'],
    ['kdv1:2025-03', '400'],
    ['kdv1:2025-04', '400'],
    ['kdv1:2025-02', null],
  ]);
});

test('a book without a trial balance and journal is told so by each comparison', async () => {
  const { books, owner } = await testAnalyses();
  const { id: companyId } = books.company('SMM');
  // Has no condition, so every company in the test database gets this kind of book, the one from
  // testAnalyses included.
  books.db.update(companies).set({ bookType: 'serbest_meslek' }).run();
  const { id: periodId } = books.period(companyId, 2025);
  await owner.call('karsilastirma.calistir', { companyId, periodId });
  const { kartlar } = await owner.call('karsilastirma.liste', { companyId, periodId });
  // The set folds equal reasons together, so one element means that all cards give this same
  // reason. A single card without it would add a second element.
  expect(new Set(kartlar.map(({ neden }) => neden))).toEqual(
    new Set([tekTarafliDefterNedeni('serbest_meslek')]),
  );
});

// Voucher 42 has 120,000 in debit and 90,000 + 20,000 in credit. The trial balance repeats the
// same 90,000 for sales, so the two books agree and the fault lies within the journal.
test('an unbalanced voucher is named, and no difference between the books', async () => {
  const { books, period, compare } = await withJournal();
  books.db
    .update(journalLines)
    .set({ creditMinor: 90_000, voucherNo: '42' })
    .where(eq(journalLines.rowNo, 4))
    .run();
  // Gives the other two lines of the sale the same voucher number. Without it the three lines
  // would not be recognisable as one voucher whose sides differ.
  books.db
    .update(journalLines)
    .set({ voucherNo: '42' })
    .where(inArray(journalLines.rowNo, [3, 5]))
    .run();
  const { id } = books.mizan(period, 1);
  books.lines(id, [['102', 0]], { debitTotalMinor: 820_000 });
  for (const [code, creditTotalMinor] of [
    ['500', 700_000],
    ['600', 90_000],
    ['391', 20_000],
  ] as const)
    books.lines(id, [[code, 0]], { creditTotalMinor });
  await compare('mizan_yevmiye');
  // Matching against a list of one also fixes the number of findings: a second one about the
  // books' differing totals would fail here. The text has to name the voucher by date and number,
  // so that it can be found.
  expect(books.db.select().from(findings).all()).toMatchObject([
    {
      title: 'Yevmiyede borcu ve alacağı eşit olmayan fiş var',
      description: expect.stringContaining('10.01.2025 tarihli 42 no.lu fiş'),
    },
  ]);
});

/**
 * Builds a company with one ledger for the first quarter of 2026 and hands back the three actions
 * the tests below need. The batch spans 1 January to 31 March whatever the dates of the entries,
 * so a month without entries still counts as covered by the ledger.
 */
async function withLedger(
  entries: readonly (readonly [date: string, account: string, name: string, debit: number, credit: number])[],
) {
  const { core, books, owner, companyId } = await testAnalyses();
  core.setNow('2026-04-28T09:00:00.000Z');
  const { id: periodId } = books.period(companyId, 2026);
  const { id: batchId } = books.ledger(companyId, 0, { periodStart: '2026-01-01', periodEnd: '2026-03-31' });
  insertRows(
    books.db,
    ledgerEntries,
    entries.map(([txDate, accountCode, accountName, debitMinor, creditMinor], rowNo) => {
      return { batchId, rowNo, txDate, accountCode, accountName, debitMinor, creditMinor };
    }),
  );
  const scope = { companyId, periodId };
  return {
    // Files a return without an id, even when one for that month is already there; the tests rely
    // on the comparison following the amounts filed last.
    file: (kind: 'kdv1' | 'kdv2' | 'muhtasar', periodLabel: string, totals: Record<string, number>) =>
      owner.call('beyanname.kaydet', {
        companyId,
        kind,
        periodLabel,
        status: 'verildi',
        totals,
        acceptDoubts: true,
      }),
    // Lists what is not in agreement as "key difference". Rows that could not be compared are
    // included, with the word null in place of the number, so an empty list means that every row
    // agrees. It reads without running the comparison first.
    differing: async () => {
      const { sonuc } = await owner.call('karsilastirma.sonuc', { ...scope, tur: 'beyan_muavin' });
      return sonuc?.satirlar.flatMap(({ anahtar, durum, fark }) =>
        durum === 'uyumlu' ? [] : `${anahtar} ${fark.value}`,
      );
    },
    openFindings: async () => (await owner.call('bulgu.liste', scope)).items.length,
  };
}

// The three months bring 400,000 each on 360.02, together 1,200,000. A quarterly total of 800,000
// is therefore short by 400,000, told as '-4000' under the label of the quarter and not of a
// single month.
test('a quarterly return of withheld tax is held against its months together', async () => {
  const months = ['2026-01', '2026-02', '2026-03'];
  const { file, differing } = await withLedger(
    months.map((month) => [`${month}-28`, '360.02', 'Gelir vergisi stopajı', 0, 400_000]),
  );
  await file('muhtasar', '2026-Q1', { toplamMinor: 1_200_000 });
  expect(await differing()).toEqual([]);
  await file('muhtasar', '2026-Q1', { toplamMinor: 800_000 });
  expect(await differing()).toEqual(['muhtasar:2026-Q1:toplamMinor -4000']);
});

test('a total of withheld tax that was typed from the slip holds the stamp duty of its own account, too', async () => {
  const { file, differing } = await withLedger([
    ['2026-01-31', '360.01', 'Ücret gelir vergisi', 0, 400_000],
    ['2026-01-31', '360.04', 'ÜCRET DAMGA VERGİSİ', 0, 45_540],
  ]);
  // Both 400,000 + 45,540 = 445,540 and the bare income tax of 400,000 are accepted. An amount
  // that fits neither is measured from the income tax alone: 460,000 − 400,000 = 60,000, which is
  // '600'.
  for (const [toplamMinor, told] of [
    [445_540, []],
    [400_000, []],
    [460_000, ['muhtasar:2026-01:toplamMinor 600']],
  ] as const) {
    await file('muhtasar', '2026-01', { toplamMinor });
    expect(await differing()).toEqual(told);
  }
});

// The account code is the same in the three cases, so its name has to decide. The first two names
// speak of the VAT that a buyer owes for the seller. “ÖDENECEK KDV” may just as well be the
// company's own VAT, so a gap of 100,000 is not reported there.
test.each([
  ['SORUMLU SIFATIYLA ÖDENECEK KDV', 260_000, ['kdv2:2026-01:odenecekMinor -1000']],
  ['2 No.lu KDV', 360_000, []],
  ['ÖDENECEK KDV', 260_000, []],
])(
  'what a buyer withheld of VAT on “%s” is held against his return of %d',
  async (account, odenecekMinor, told) => {
    const { file, differing } = await withLedger([['2026-01-16', '360.07', account, 0, 360_000]]);
    await file('kdv2', '2026-01', { odenecekMinor });
    expect(await differing()).toEqual(told);
  },
);

// January's 460,000 has no kdv2 return although another return of that month is recorded, so the
// whole sum is missing. For February no return is recorded at all, which says nothing yet about a
// forgotten one. March has its other return, but no tax on the account.
test('tax on a buyer’s VAT account without its return is missing as a whole, once the month’s others are recorded', async () => {
  // The debit of 460,000 in February is the payment of January's tax. It must neither lower
  // February's 230,000 nor undo what January owes.
  const { file, differing } = await withLedger([
    ['2026-01-16', '360.05', 'SORUMLU SIFATIYLA KDV', 0, 460_000],
    ['2026-02-16', '360.05', 'SORUMLU SIFATIYLA KDV', 0, 230_000],
    ['2026-02-25', '360.05', 'SORUMLU SIFATIYLA KDV', 460_000, 0],
    ['2026-03-16', '600', 'Satışlar', 0, 100_000],
  ]);
  await file('muhtasar', '2026-01', { toplamMinor: 0 });
  await file('muhtasar', '2026-03', { toplamMinor: 0 });
  expect(await differing()).toContain('kdv2:2026-01:odenecekMinor -4600');
  expect((await differing())?.filter((line) => /kdv2:2026-0[23]/.test(line))).toEqual([]);
  await file('kdv2', '2026-01', { odenecekMinor: 460_000 });
  expect((await differing())?.filter((line) => line.startsWith('kdv2'))).toEqual([]);
});

/**
 * The closing credits 190 with 42,000 that came from the year before and debits it with 24,000
 * that goes on to February. The deduction is thus 62,000 + 42,000 = 104,000, and 104,000 − 80,000
 * = 24,000 remains. With no opening voucher and no December return, this line on 190 is the one
 * source for the 42,000.
 */
const FIRST_MONTH = [
  ['2026-01-05', '391', 'Hesaplanan KDV', 0, 80_000],
  ['2026-01-05', '191', 'İndirilecek KDV', 62_000, 0],
  ['2026-01-31', '391', 'Hesaplanan KDV', 80_000, 0],
  ['2026-01-31', '190', 'Devreden KDV', 24_000, 42_000],
  ['2026-01-31', '191', 'İndirilecek KDV', 0, 62_000],
] as const;

// The second return deducts 62,000 in place of 104,000 and so lacks 42,000, or '-420'. In the
// third the deduction is right, but 104,000 − 80,000 leaves 24,000 and not 2,400; the 21,600
// between them is told on a row of its own, 'sonuc'.
test.each([
  ['right', { indirilecekMinor: 104_000, devredenMinor: 24_000 }, []],
  [
    'without what was carried on',
    { indirilecekMinor: 62_000, odenecekMinor: 18_000 },
    ['indirilecekMinor -420'],
  ],
  [
    'with a result that its own amounts contradict',
    { indirilecekMinor: 104_000, devredenMinor: 2_400 },
    ['sonuc 216'],
  ],
])('the first return of a client whose ledger has no opening voucher: %s', async (_, totals, expected) => {
  const { file, differing } = await withLedger(FIRST_MONTH);
  await file('kdv1', '2026-01', { hesaplananMinor: 80_000, ...totals });
  expect(await differing()).toEqual(expected.map((line) => `kdv1:2026-01:${line}`));
});

test('a correction that no longer tells the wrong amount settles nothing', async () => {
  const { file, openFindings } = await withLedger(FIRST_MONTH);
  await file('kdv1', '2026-01', { hesaplananMinor: 80_000, indirilecekMinor: 62_000, odenecekMinor: 18_000 });
  expect(await openFindings()).toBe(1);
  // This correction drops the deduction that was wrong, so there is nothing left to compare it
  // with. That must not pass for a repair: the finding stays open until a return states an amount
  // that agrees.
  await file('kdv1', '2026-01', { odenecekMinor: 18_000 });
  expect(await openFindings()).toBe(1);
  await file('kdv1', '2026-01', {
    // No account of this ledger tells it: the finding didn't speak of it either.
    matrahMinor: 400_000,
    hesaplananMinor: 80_000,
    indirilecekMinor: 104_000,
    devredenMinor: 24_000,
  });
  expect(await openFindings()).toBe(0);
});

/**
 * The period is that of the statement as a whole and may be wider than the dates of its lines. It
 * decides which days count as covered by the bank.
 */
type Statement = readonly [periodStart: string, periodEnd: string, dates: readonly string[]];

/** Each date brings 600 lira. */
function bankAccount(
  { repo }: Awaited<ReturnType<typeof testAnalyses>>['books'],
  companyId: string,
  statements: readonly Statement[],
) {
  // Each call adds a bank of its own, so two accounts made by two calls share nothing but the
  // company.
  const bankId = saveWithHistory(banks, { name: 'Banka', shortName: 'Banka' }, repo).id;
  const { id: bankAccountId } = saveWithHistory(
    bankAccounts,
    { companyId, bankId, label: 'Vadesiz', currency: 'TRY' },
    repo,
  );
  for (const [index, [periodStart, periodEnd, dates]] of statements.entries()) {
    // The place in the list serves as hash, name and storage key. Two statements with the same
    // period and lines thus remain two files, which the test of overlapping statements needs. The
    // count starts anew with each call.
    const sha256 = String(index);
    // The file has to be stored before the statement, which refers to it by id.
    const file = saveWithHistory(
      uploadedFiles,
      { purpose: 'ekstre', originalName: sha256, storageKey: sha256, sha256, sizeBytes: 1, mime: 'text/csv' },
      repo,
    );
    const { id } = saveWithHistory(
      bankStatements,
      {
        companyId,
        bankAccountId,
        sha256,
        fileId: file.id,
        format: 'csv',
        currency: 'TRY',
        periodStart,
        periodEnd,
      },
      repo,
    );
    // Equal dates give equal lines but for the row number, so two real payments on one day look
    // alike. Telling them from the repetition in an overlapping statement is what the next test
    // asks for.
    insertStatementLines(
      repo,
      id,
      dates.map((txDate, at) => ({
        rowNo: at + 1,
        txDate,
        description: 'Tahsilat',
        amountMinor: 60_000,
      })),
    );
  }
  return bankAccountId;
}

test('overlapping statements and the opening voucher make no difference', async () => {
  const { books, owner, scope, compare } = await withJournal();
  const { companyId } = scope;
  // Two payments of 60,000 make the 120,000 that the ledger debits to 102.01 on 10 January. Both
  // statements hold both payments: adding them up would give 240,000, and folding equal lines
  // together 60,000. The 700,000 of the opening voucher must stay out, too.
  const twice: Statement = ['2025-01-01', '2025-01-20', ['2025-01-10', '2025-01-10']];
  const bankAccountId = bankAccount(books, companyId, [twice, twice]);
  // Until the bank account is assigned to a ledger code, there is nothing to hold its statements
  // against, and both rows stay null.
  expect(Object.values(await compare('ekstre_102'))).toEqual([null, null]);
  await owner.call('karsilastirma.bankaEsle', { companyId, bankAccountId, version: 1, ledgerKodu: '102.01' });
  expect(Object.values(await compare('ekstre_102'))).toEqual(['0', '0']);

  // Two accounts on one sub-account can't be told apart.
  const other = { companyId, bankAccountId: bankAccount(books, companyId, []), version: 1 };
  // The second account is put on 102, the parent of 102.01, whose movements it would therefore
  // include. The clash has to be seen though the two codes are not equal.
  await owner.call('karsilastirma.bankaEsle', { ...other, ledgerKodu: '102' });
  expect(Object.values(await compare('ekstre_102'))).toEqual([null, null]);
  // A closed account keeps its place in the ledger, so its assignment still clashes with that of
  // the other. The version grows with each change: 1 for the assignment, 2 for closing, 3 for
  // archiving.
  const closed = { companyId, id: other.bankAccountId, version: 2, status: 'kapali' } as const;
  await owner.call('bankAccounts.setStatus', { ...closed, reason: 'Hesap kapandı' });
  expect(Object.values(await compare('ekstre_102'))).toEqual([null, null]);
  const archived = { ...closed, version: 3, status: 'arsiv', reason: 'İki kez açılmış' } as const;
  await owner.call('bankAccounts.setStatus', archived);
  // Archiving takes the second account out, and the first can be compared again. The result is
  // read from the store without another run, so the change of status itself has to renew it.
  expect(getComparisonResult(books.db, companyId, scope.periodId, 'ekstre_102')).toMatchObject({
    farkSayisi: 0,
    karsilastirilamayanSayisi: 0,
  });

  // Its statements are still compared, so it can still be assigned.
  await owner.call('bankAccounts.setStatus', { ...archived, id: bankAccountId, version: 2 });
  // The list must hold exactly this one account. It is archived as well by now but has statements,
  // while the other one has none.
  expect(await owner.call('karsilastirma.liste', scope)).toMatchObject({
    bankaHesaplari: [{ id: bankAccountId }],
  });
});

// The assignment belongs to the bank account and not to a year, so changing it must renew the
// stored results of 2024 and 2025 alike. 102.01 holds the 60,000 that the bank shows in each year,
// 102.02 just 5,000.
test('another sub-account for a bank account is heard by the comparisons of every year', async () => {
  const { books, owner, companyId } = await testAnalyses();
  const years = [2024, 2025].map((year) => books.period(companyId, year).id);
  const bankAccountId = bankAccount(books, companyId, [
    ['2024-01-01', '2024-01-31', ['2024-01-10']],
    ['2025-01-01', '2025-01-31', ['2025-01-10']],
  ]);
  for (const txDate of ['2024-01-10', '2025-01-10']) {
    const { id: batchId } = books.ledger(companyId, 0, { periodStart: txDate, periodEnd: txDate });
    const entry = { batchId, txDate, creditMinor: 0 };
    insertRows(books.db, ledgerEntries, [
      { ...entry, rowNo: 1, accountCode: '102.01', debitMinor: 60_000 },
      { ...entry, rowNo: 2, accountCode: '102.02', debitMinor: 5_000 },
    ]);
  }
  // Assigns the code and reads both years from the store, with no run in between. The caller
  // passes the version that the previous assignment left behind, hence 1, 2 and 3.
  const differing = async (version: number, ledgerKodu: string) => {
    await owner.call('karsilastirma.bankaEsle', { companyId, bankAccountId, version, ledgerKodu });
    return years.map((id) => getComparisonResult(books.db, companyId, id, 'ekstre_102')?.farkSayisi);
  };
  expect(await differing(1, '102.02')).toEqual([1, 1]);
  expect(await differing(2, '102.01')).toEqual([0, 0]);
  // A code of another chart of accounts says nothing of the bank.
  await differing(3, '102.10.001');
  // No entry of the ledger stands on that code. The result turns to 'eksik', as a difference of
  // the full 600 would blame the bank for a wrong code.
  expect(getComparisonResult(books.db, companyId, years[1] ?? '', 'ekstre_102')?.durum).toBe('eksik');
});

// A ledger file may hold the card of one customer. Loading it after the whole ledger must replace
// that customer's entries and leave those of the other two alone, so that their invoices don't
// appear as missing.
test('one customer’s card changes nothing for the invoices of the others', async () => {
  const { core, owner, companyId, books } = await testAnalyses();
  const { id: periodId } = books.period(companyId, 2025);
  const invoices = [
    ['05.01.2025', 'F-1', '120.01.001', 12_000],
    ['10.02.2025', 'F-2', '120.01.002', 36_000],
    ['11.03.2025', 'F-3', '120.01.003', 48_000],
  ] as const;
  // Prepares the file that the next file selection gets, so it has to come before
  // mutabakat.dosyaSec. That call answers with a token and a suggestion, and both go back with the
  // saving call.
  pickLines(core, [
    'Fatura Tarihi;Fatura No;VKN;Genel Toplam',
    ...invoices.map(([day, no, , total]) => `${day};${no};5555555555;${total}`),
  ]);
  const list = await owner.call('mutabakat.dosyaSec', { companyId });
  // Fails here with a clear message if the list isn't recognised, and narrows the type so that
  // token and suggestion can be used below.
  if (list.status !== 'ok' || !list.suggestion) throw new Error('Liste tanınmadı.');
  const { token, suggestion } = list;
  await owner.call('mutabakat.dosyaKaydet', { companyId, token, ...suggestion, kind: 'efatura_satis' });
  const ledger = (lines: string[]) =>
    importLedger(core, companyId, ['Tarih;Belge No;Hesap Kodu;Hesap Adı;Açıklama;Borç;Alacak', ...lines]);
  // Fills the debit column and leaves credit empty, and uses the account code as its name as well.
  const lineOf = ([day, no, account, total]: (typeof invoices)[number]) =>
    `${day};${no};${account};${account};Satış;${total};`;
  await ledger([...invoices.map(lineOf), '31.12.2025;T-1;120.01.001;120.01.001;Tahsilat;;12000']);
  const compared = async () => {
    await owner.call('karsilastirma.calistir', { companyId, periodId, tur: 'efatura_muavin' });
    const { sonuc } = await owner.call('karsilastirma.sonuc', { companyId, periodId, tur: 'efatura_muavin' });
    return sonuc?.satirlar.map(({ durum, fark }) => [durum, fark.value]);
  };
  const whole = await compared();
  // Makes sure that at least one invoice was really matched. Otherwise the loop could compare one
  // useless result with another and still pass.
  expect(whole).toContainEqual(['uyumlu', '0']);
  // The two dates change how much of the year the customer's file seems to cover: from 5 January
  // to 20 December, or just to 20 January. In neither case may the entries of the others within
  // that span be given up.
  for (const paid of ['20.12.2025', '20.01.2025']) {
    await ledger([lineOf(invoices[0]), `${paid};T-1;120.01.001;120.01.001;Tahsilat;;12000`]);
    expect(await compared()).toEqual(whole);
  }
});

test('an invoice of December that January’s ledger holds is no longer missing in the year before', async () => {
  const { core, owner, companyId, books } = await testAnalyses();
  // Creates both years but keeps the id of 2025, whose result is the one observed while the ledger
  // of 2026 comes in.
  const [periodId = ''] = [2025, 2026].map((year) => books.period(companyId, year).id);
  pickLines(core, [
    'Fatura Tarihi;Fatura No;VKN;Genel Toplam',
    '05.12.2025;F-1;5555555555;12000',
    '29.12.2025;F-2;5555555555;48000',
  ]);
  const list = await owner.call('mutabakat.dosyaSec', { companyId });
  if (list.status !== 'ok' || !list.suggestion) throw new Error('Liste tanınmadı.');
  const { token, suggestion } = list;
  await owner.call('mutabakat.dosyaKaydet', { companyId, token, ...suggestion, kind: 'efatura_alis' });
  // Imports a ledger of one line and reads the stored result of 2025 directly. The import of a
  // January file thus has to renew the comparison of the year before by itself.
  const differing = async (line: string) => {
    await importLedger(core, companyId, ['Tarih;Belge No;Hesap Kodu;Açıklama;Borç;Alacak', line]);
    return getComparisonResult(books.db, companyId, periodId, 'efatura_muavin')?.farkSayisi;
  };
  // With the December ledger alone, F-2 of the 29th is missing. The entry of 6 January then
  // accounts for it, while F-1 has to stay matched although the second file doesn't contain it.
  expect(await differing('05.12.2025;F-1;320.01;Alış;;12000')).toBe(1);
  expect(await differing('06.01.2026;F-2;320.01;Alış;;48000')).toBe(0);
});

// The ledger has 60,000 in each of three months, the statements cover January and March. Leaving
// February out of both sides compares 120,000 with 120,000; keeping it in the ledger would show a
// difference that is merely a statement not loaded yet.
test('a month without a statement is left out of both books', async () => {
  const { books, owner, companyId } = await testAnalyses();
  const scope = { companyId, periodId: books.period(companyId, 2025).id };
  const { id: batchId } = books.ledger(companyId, 0, { periodStart: '2025-01-10', periodEnd: '2025-03-10' });
  insertRows(
    books.db,
    ledgerEntries,
    ['2025-01-10', '2025-02-10', '2025-03-10'].map((txDate, index) => ({
      batchId,
      rowNo: index + 1,
      txDate,
      accountCode: '102.01',
      debitMinor: 60_000,
      creditMinor: 0,
    })),
  );
  const bankAccountId = bankAccount(books, companyId, [
    ['2025-01-01', '2025-01-31', ['2025-01-10']],
    ['2025-03-01', '2025-03-31', ['2025-03-10']],
  ]);
  await owner.call('karsilastirma.bankaEsle', { companyId, bankAccountId, version: 1, ledgerKodu: '102.01' });
  await owner.call('karsilastirma.calistir', { ...scope, tur: 'ekstre_102' });
  const { sonuc } = await owner.call('karsilastirma.sonuc', { ...scope, tur: 'ekstre_102' });
  // The agreement must not hide the gap: the reason of the first row names the days that were left
  // out, from the first to the last of February.
  expect(sonuc?.satirlar).toMatchObject([
    { durum: 'uyumlu', neden: expect.stringContaining('karşılaştırılmadı: 01.02.2025 – 28.02.2025.') },
    { durum: 'uyumlu' },
  ]);

  const archived = { id: batchId, version: 1, status: 'arsiv', reason: 'Yanlış dosya' } as const;
  await owner.call('musteri.ledgerBatchStatus', archived);
  // Archiving the sole ledger batch has to renew the stored result without a run, and with no
  // ledger left it is 'eksik' and not a difference.
  expect(getComparisonResult(books.db, companyId, scope.periodId, 'ekstre_102')?.durum).toBe('eksik');
});

test('monthly ledgers are compared with the statements month by month, but for the one that is missing', async () => {
  const { books, owner, companyId } = await testAnalyses();
  const scope = { companyId, periodId: books.period(companyId, 2025).id, tur: 'ekstre_102' } as const;
  for (const txDate of ['2025-01-10', '2025-03-12', '2025-04-21']) {
    const { id: batchId } = books.ledger(companyId, 0, { periodStart: txDate, periodEnd: txDate });
    const entry = { batchId, rowNo: 1, txDate, accountCode: '102.01', creditMinor: 0 };
    insertRows(books.db, ledgerEntries, [{ ...entry, debitMinor: 60_000 }]);
  }
  // February has no ledger, so its payment is left out and four of the five remain: 4 × 600
  // against 3 × 600 leaves the '600'. The payment of 2 April must count although that month's
  // batch starts on the 21st, as a month with a ledger is compared as a whole.
  const days = ['2025-01-10', '2025-02-14', '2025-03-12', '2025-04-02', '2025-04-21'];
  const bankAccountId = bankAccount(books, companyId, [['2025-01-01', '2025-04-30', days]]);
  await owner.call('karsilastirma.bankaEsle', { companyId, bankAccountId, version: 1, ledgerKodu: '102.01' });
  await owner.call('karsilastirma.calistir', scope);
  expect((await owner.call('karsilastirma.sonuc', scope)).sonuc?.satirlar[0]).toMatchObject({
    fark: { value: '600' },
    neden: expect.stringContaining(
      '10.01.2025 – 21.04.2025; 4 ekstre satırı. Ekstresi ya da muavini olmayan',
    ),
  });
});

// The ledger's entry of 25 January falls between the two statements. If the second opens with
// 120,000 after the first closed with 60,000, something moved in between, and that entry is left
// out. If it opens with 60,000, the bank had no movement then, and the ledger's extra 60,000 is a
// real difference.
test.each([
  ['what moved between them is left out', 120_000, 'uyumlu'],
  ['nothing moved between them, and the ledger differs', 60_000, 'fark'],
])('two statements with days between them: %s', async (_case, openingMinor, durum) => {
  const { books, owner, companyId } = await testAnalyses();
  const scope = { companyId, periodId: books.period(companyId, 2025).id, tur: 'ekstre_102' } as const;
  const { id: batchId } = books.ledger(companyId, 0, { periodStart: '2025-01-10', periodEnd: '2025-02-20' });
  const days = ['2025-01-10', '2025-01-25', '2025-02-20'];
  const entry = { batchId, accountCode: '102.01', debitMinor: 60_000, creditMinor: 0 };
  insertRows(
    books.db,
    ledgerEntries,
    days.map((txDate, index) => ({ ...entry, txDate, rowNo: index + 1 })),
  );
  const bankAccountId = bankAccount(books, companyId, [
    ['2025-01-01', '2025-01-15', ['2025-01-10']],
    ['2025-02-10', '2025-02-28', ['2025-02-20']],
  ]);
  // Sets the same balances on both statements. What matters is the closing of the first against
  // the opening of the second.
  books.db.update(bankStatements).set({ openingMinor, closingMinor: 60_000 }).run();
  await owner.call('karsilastirma.bankaEsle', { companyId, bankAccountId, version: 1, ledgerKodu: '102.01' });
  await owner.call('karsilastirma.calistir', scope);
  expect((await owner.call('karsilastirma.sonuc', scope)).sonuc?.satirlar[0]?.durum).toBe(durum);
});

test('a comparison that fails is named, and the others are stored', async () => {
  const { books, owner, scope } = await withJournal();
  // The record is stored in the regular way first. The count is then spoilt by raw SQL, so that
  // reading the list breaks the one comparison that needs it.
  saveWithHistory(
    reconciliationFiles,
    {
      companyId: scope.companyId,
      kind: 'efatura_satis',
      fileName: 'Ocak.xlsx',
      sha256: 'a',
      format: 'xlsx',
      rowsJson: '',
    },
    books.repo,
  );
  // More than a number holds, as in a damaged file: the list can't be read.
  books.db.run(sql`UPDATE reconciliation_files SET row_count = 9223372036854775807`);
  // Run without a kind, the call goes through all comparisons. One failing must neither stop the
  // rest nor make the whole call fail; the message tells of it, and four cards still get their
  // calculation.
  const { kartlar, mesaj } = await owner.call('karsilastirma.calistir', scope);
  expect(mesaj).toContain('Karşılaştırma yenilenemedi');
  expect(kartlar.filter(({ sonHesaplama }) => sonHesaplama)).toHaveLength(4);
});

test('an analysis compares its statements with the trial balance, also with a result that it derived', async () => {
  const { books, owner, companyId, run } = await testAnalyses();
  // No account carries the year's profit: 400 of income less 150 of expense gives 250, and only
  // with it do the assets of 900 equal 650 + 250. The comparison has to accept this derived amount
  // as no difference.
  const { periodId, trialBalanceId } = await run(2025, [
    ['100', '900'],
    ['632', '150'],
    ['500', '', '650'],
    ['600', '', '400'],
  ]);
  // Takes the last card of the list, which is the one for the statements against the trial
  // balance. A comparison added behind it would shift this.
  const card = async () => (await owner.call('karsilastirma.liste', { companyId, periodId })).kartlar.at(-1);
  expect(await card()).toMatchObject({ durum: 'hesaplandi', farkSayisi: 0, karsilastirilamayanSayisi: 0 });

  // Changes the trial balance after the analysis was made, by 7,000 in minor units, or 70. The
  // statements keep their old amounts and differ in two rows, and 2 × 70 gives the total of 140.
  books.lines(trialBalanceId, [['153', 7000]]);
  await owner.call('karsilastirma.calistir', { companyId, periodId });
  expect(await card()).toMatchObject({ farkSayisi: 2, toplamFark: { value: '140' } });
});

// February adds 50,000 of sales, 10,000 of VAT and 16,700 of withheld tax, written here with the
// last two digits as minor units. The returns that declare less are short by 5,000, 1,000 and
// 3,000. VAT of 500 on returned purchases raises the reckoned VAT to 10,500. Income on 350 has to
// count as a base just like that on 600.
test.each([
  ['as declared', '600', 50_000_00, 10_000_00, 16_700_00, 0, []],
  ['as declared with returned purchases', '600', 50_000_00, 10_500_00, 16_700_00, 500_00, []],
  ['as declared of unfinished works', '350', 50_000_00, 10_000_00, 16_700_00, 0, []],
  ['less declared', '600', 45_000_00, 9_000_00, 13_700_00, 0, [-1000, -3000, -5000]],
  ['less declared of unfinished works', '350', 45_000_00, 9_000_00, 13_700_00, 0, [-1000, -3000, -5000]],
])(
  'without a ledger a month’s returns are held against what its trial balance adds: %s',
  async (_, soldOn, base, vat, withheld, returned, told) => {
    const { books, owner, companyId } = await testAnalyses({ now: '2026-03-28T09:00:00.000Z' });
    // Trial balances add up from the start of the year, so the month is the second line less the
    // first: 80,000 − 30,000 of sales and 5,000 − 2,000 of deducted VAT. For the withheld tax it
    // is credit less credit, 28,700 − 12,000 = 16,700; the 12,000 paid in February settles
    // January.
    const cumulative = [
      { sales: 30_000_00, vat: 6_000_00, deducted: 2_000_00, kept: 12_000_00, paid: 0 },
      { sales: 80_000_00, vat: 16_000_00, deducted: 5_000_00, kept: 28_700_00, paid: 12_000_00 },
    ];
    const [, february] = cumulative.map(({ sales, vat: reckoned, deducted, kept, paid }, at) => {
      const period = books.period(companyId, 2026, at + 1);
      const { id } = books.mizan(period);
      books.lines(id, [['102', 900_000_00]], { debitTotalMinor: 950_000_00, creditTotalMinor: 50_000_00 });
      // The returned purchases belong to February, so January's credit on 191 stays 0 and the
      // whole amount shows up as that month's addition.
      const back = at ? returned : 0;
      books.lines(id, [['191', deducted - back]], { debitTotalMinor: deducted, creditTotalMinor: back });
      books.lines(id, [['391', 0]], { creditTotalMinor: reckoned, creditBalanceMinor: reckoned });
      books.lines(id, [[soldOn, 0]], { creditTotalMinor: sales, creditBalanceMinor: sales });
      const accountName = 'Ücret Gelir Vergisi';
      const owed = { creditTotalMinor: kept, debitTotalMinor: paid, creditBalanceMinor: kept - paid };
      books.lines(id, [['360.01', 0]], { accountName, ...owed });
      return period;
    });
    const scope = { companyId, periodId: february?.id ?? '', tur: 'beyan_muavin' } as const;
    const file = (kind: 'kdv1' | 'muhtasar', totals: Record<string, number>) =>
      owner.call('beyanname.kaydet', { companyId, kind, periodLabel: '2026-02', status: 'verildi', totals });
    const deducted = { indirilecekMinor: 3_000_00, odenecekMinor: vat - 3_000_00 };
    await file('kdv1', { matrahMinor: base, hesaplananMinor: vat, ...deducted });
    await file('muhtasar', { toplamMinor: withheld });
    await owner.call('karsilastirma.calistir', scope);
    const { sonuc } = await owner.call('karsilastirma.sonuc', scope);
    const differing = sonuc?.satirlar.filter(({ durum }) => durum === 'fark');
    // Four rows: base, reckoned VAT and deduction of the VAT return, and the total of withheld
    // tax. The sum to be paid gets no row of its own.
    expect([sonuc?.durum, sonuc?.satirlar.length]).toEqual(['hesaplandi', 4]);
    expect(differing?.map(({ fark }) => Number(fark.value)).sort((a, b) => b - a)).toEqual(told);
  },
);

// The February return fits 80,000 − 30,000 = 50,000. January's correction to 31,000 would leave
// 49,000 and a false difference if February was drawn up without it. A supplier account that
// January has and the later February lacks proves this; without such a sign the note can merely
// say that it may be so. At 81,000 February includes the correction, and no note is due.
test.each([
  ['may lack it', 80_000_00, {}, {}, 'düzeltmeyi içermiyorsa'],
  ['lacks it', 80_000_00, { '320.07': 1200_00 }, {}, 'bu düzeltmeyi içermiyor:'],
  ['holds it already', 81_000_00, { '320.07': 1200_00 }, { '320.07': 1200_00 }, null],
  ['was loaded anew before it', 81_000_00, {}, {}, null],
])(
  'January is corrected and loaded anew after February, which %s: no return of February differs',
  async (_, sales, corrected, held, told) => {
    const { books, owner, companyId } = await testAnalyses({ now: '2026-03-28T09:00:00.000Z' });
    const [january, february] = [1, 2].map((months) => books.period(companyId, 2026, months)) as [
      ReturnType<typeof books.period>,
      ReturnType<typeof books.period>,
    ];
    const load = (
      period: typeof january,
      minute: number,
      sold: number,
      suppliers: Record<string, number>,
    ) => {
      const { id } = books.mizan(period, minute);
      // VAT is a fifth of the sales, so it moves along with them: 16,000 − 6,000 = 10,000, as the
      // return declares. The extra supplier accounts are what lets two trial balances be told
      // apart beyond the sales.
      const credits = { '391.01': sold / 5, '600.01': sold, '320.01': 700_00, ...suppliers };
      books.lines(id, [['102.01', 900_000_00]], { debitTotalMinor: 950_000_00, creditTotalMinor: 50_000_00 });
      for (const [code, minor] of Object.entries(credits))
        books.lines(id, [[code, 0]], { creditTotalMinor: minor, creditBalanceMinor: minor });
    };
    // The minutes set the order of loading: January, February, February again, and January's
    // correction last. The corrected January is thus newer than the February that is compared with
    // it.
    load(january, 0, 30_000_00, {});
    load(february, 1, 80_000_00, {});
    load(february, 2, sales, held);
    load(january, 3, 31_000_00, corrected);
    const totals = { matrahMinor: 50_000_00, hesaplananMinor: 10_000_00, odenecekMinor: 10_000_00 };
    const filed = { companyId, kind: 'kdv1', periodLabel: '2026-02', status: 'verildi', totals } as const;
    await owner.call('beyanname.kaydet', filed);
    const scope = { companyId, periodId: february.id, tur: 'beyan_muavin' } as const;
    await owner.call('karsilastirma.calistir', scope);
    const { sonuc } = await owner.call('karsilastirma.sonuc', scope);
    // Whichever case it is, no row may be told as a difference. The doubt goes into the notes, of
    // which there must be exactly one or none.
    expect(sonuc?.satirlar.filter(({ durum }) => durum === 'fark')).toEqual([]);
    expect(sonuc?.notlar).toEqual(told ? [expect.stringContaining(told)] : []);
  },
);
