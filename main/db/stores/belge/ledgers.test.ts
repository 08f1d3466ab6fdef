/*
 * Checks which uploaded ledger counts for a company, a period and an account, and that the sums
 * taken from it hold just the right entries. The tests build books of their own with testBooks,
 * insert entries under the id of a ledger and run the step generators to their end with atOnce.
 * Where several uploads compete, the id or the layered ledger chosen for them goes on into the
 * totals, so a wrong choice shows as a wrong sum. Debits are often powers of two, which lets one
 * sum tell which entries went into it. Later tests look at the cuts between parts and at opening
 * and closing vouchers.
 */
import { expect, test } from 'vitest';
import { atOnce } from '#shared/data/steps.ts';
import { testBooks } from '../../../testing/test-books.ts';
import { saveWithHistory } from '../../history/save.ts';
import { dataSources, fiscalPeriods, ledgerEntries, uploadedFiles } from '../../schema/index.ts';
import { tarihinDonemKimligi, yilinDonemKimligi } from '../sirket/periods.ts';
import { carriedVouchersInSteps } from './carried-vouchers.ts';
import {
  activeLedgers,
  currentLedger,
  etiketOf,
  guncelMuavin,
  guncelTlMuavin,
  MUAVIN_DONEM_YOK_NEDENI,
  MUAVIN_YOK_NEDENI,
} from './current-ledger.ts';
import { listLedgerBatches } from './ledger-batches.ts';
import { insertLedgerEntries, listLedgerEntries, muavinHareketleri } from './ledger-entries.ts';
import { ledgerParts } from './ledger-parts.ts';
import {
  muavinAnaHesapToplamlariInSteps,
  muavinAylikToplamlariInSteps,
  muavinHesapKodlariInSteps,
  muavinHesapNetleriInSteps,
  muavinHesapToplamiInSteps,
} from './ledger-totals.ts';

/**
 * Spread into the options of a ledger, where later keys override these. Competing uploads thus
 * share the same days and differ in one trait at a time.
 */
const MARCH = { periodStart: '2025-03-01', periodEnd: '2025-03-31' };

/** Dated like a spreadsheet of the days. */
const entry = (txDate: string, accountCode: string, debitMinor: number, counterpartyCode?: string) => ({
  txDate,
  accountCode,
  counterpartyCode: counterpartyCode ?? null,
  description: 'Satış',
  debitMinor,
  creditMinor: 0,
});

// The order of steps matters: the spreadsheet has to win alone first, then lose to the journal's
// ledger, then win again once the period of that ledger is archived.
test('a ledger derived from the journal goes before a spreadsheet on its days, whichever period it was read into', () => {
  const { db, repo, company, period, ledger, journalImport } = testBooks();
  const { id: companyId } = company('ADA');
  const [year, quarter] = [period(companyId, 2025), period(companyId, 2025, 3)];
  // Gives the id with its note when a ledger is found, otherwise the reason why there is none, so
  // one helper serves both outcomes.
  const current = (periodId: string | null) => {
    const found = atOnce(guncelMuavin(db, companyId, periodId, []));
    return found.durum === 'var' ? [found.parti.batch.id, found.not] : found.neden;
  };
  expect(current(null)).toBe(MUAVIN_DONEM_YOK_NEDENI);

  // The three ledgers after this one carry higher minutes and still don't displace it: one starts
  // in January, one is archived and one is of another kind.
  const sheet = ledger(companyId, 1, MARCH);
  ledger(companyId, 3, { periodStart: '2025-01-01' });
  ledger(companyId, 4, { ...MARCH, status: 'arsiv' });
  ledger(companyId, 5, { ...MARCH, kind: 'fatura' });
  expect(current(year.id)).toEqual([sheet.id, null]);

  const derived = { source: 'yevmiye', periodId: year.id, journalImportId: journalImport(year).id } as const;
  const newest = ledger(companyId, 7, derived);
  const note = 'Excel muavini yerine programdan gelen yevmiye kullanılıyor.';
  // Both ledgers get the same entry on the same day. With account 120 asked for, neither can win
  // merely because the other has nothing there.
  insertLedgerEntries(db, sheet.id, [{ rowNo: 1, ...entry('2025-03-05', '120', 1) }]);
  insertLedgerEntries(db, newest.id, [{ rowNo: 1, ...entry('2025-03-05', '120', 1) }]);
  const sales = (periodId: string) => {
    const found = atOnce(guncelMuavin(db, companyId, periodId, ['120']));
    return found.durum === 'var' && [found.parti.batch.id, found.not];
  };
  expect(sales(year.id)).toEqual([newest.id, note]);
  // The derived ledger was read into the year, yet the quarter finds it too: its days decide, not
  // its periodId.
  expect(sales(quarter.id)).toEqual([newest.id, note]);
  // The period belongs to the other company. The answer is that the ledger is missing, and nothing
  // of the first company leaks through.
  expect(atOnce(guncelMuavin(db, company('BOR').id, year.id, []))).toEqual({
    durum: 'eksik',
    neden: MUAVIN_YOK_NEDENI,
  });

  // Archiving the period takes the ledger that was read into it out of the choice, though that
  // ledger itself is unchanged. The spreadsheet counts again, and the note about its replacement
  // goes.
  saveWithHistory(fiscalPeriods, { id: year.id, version: year.version, status: 'arsiv' }, repo);
  expect(sales(quarter.id)).toEqual([sheet.id, null]);
  expect(activeLedgers(db, companyId).map(({ batch }) => batch.id)).not.toContain(newest.id);
  // 1 March lies in the year as well as in the quarter. With the year archived, the lookups by
  // date and by year both fall back to the quarter.
  expect(tarihinDonemKimligi(db, companyId, '2025-03-01')).toBe(quarter.id);
  expect(yilinDonemKimligi(db, companyId, 2025)).toBe(quarter.id);
});

test('a ledger in dollars stands for a period only where there is none in lira, and never beside lira books', () => {
  const { db, company, period, ledger } = testBooks();
  const { id: companyId } = company('ADA');
  const { id: periodId } = period(companyId, 2025);
  // Takes the choosing function as a parameter, so that both are asked about the same books.
  const chosen = (choose: typeof guncelMuavin) => {
    const found = atOnce(choose(db, companyId, periodId, []));
    return found.durum === 'var' ? found.parti.batch.id : null;
  };
  const dollars = ledger(companyId, 2, { ...MARCH, currency: 'USD' });
  expect([chosen(guncelMuavin), chosen(guncelTlMuavin)]).toEqual([dollars.id, null]);
  // The lira ledger has the lower minute and wins all the same: currency goes before age.
  const lira = ledger(companyId, 1, MARCH);
  expect([chosen(guncelMuavin), chosen(guncelTlMuavin)]).toEqual([lira.id, lira.id]);
});

/** Each upload's days and entries, the oldest first, and what counts of all together. */
test.each<[string, [from: string, to: string, entries: ReturnType<typeof entry>[]][], number]>([
  [
    'a customer’s card replaces him alone',
    [
      [
        '01-01',
        '12-31',
        [
          entry('2025-01-05', '120.01.001', 1),
          entry('2025-02-05', '120.01.002', 2),
          entry('2025-02-06', '120.01.003', 4),
        ],
      ],
      ['01-05', '12-20', [entry('2025-01-05', '120.01.001', 8)]],
    ],
    14,
  ],
  [
    'also where customers share an account',
    [
      [
        '01-01',
        '12-31',
        [
          entry('2025-01-05', '120', 1, 'C1'),
          entry('2025-02-05', '120', 2, 'C2'),
          entry('2025-02-06', '120', 4, 'C3'),
        ],
      ],
      ['01-05', '12-20', [entry('2025-01-05', '120', 8, 'C1')]],
    ],
    14,
  ],
  [
    'files for two groups of accounts stand side by side',
    [
      ['01-01', '12-31', [entry('2025-01-05', '120.01.001', 1), entry('2025-02-05', '120.01.002', 2)]],
      ['01-01', '12-31', [entry('2025-01-05', '120.02.001', 4), entry('2025-02-05', '120.02.002', 8)]],
    ],
    15,
  ],
  [
    'a corrected edition replaces the old one whole, also an account that it has emptied',
    [
      [
        '01-01',
        '12-31',
        [
          entry('2025-01-05', '120.01.001', 1),
          entry('2025-02-05', '120.01.002', 2),
          entry('2025-02-05', '120.01.003', 4),
        ],
      ],
      ['01-01', '12-31', [entry('2025-01-05', '120 01 001', 1), entry('2025-02-05', '120 01 002', 6)]],
    ],
    7,
  ],
  [
    'a new edition also replaces a card that is older',
    [
      [
        '01-01',
        '12-31',
        [
          entry('2025-01-05', '120', 1, 'C1'),
          entry('2025-02-05', '120', 2, 'C2'),
          entry('2025-02-06', '120', 4, 'C3'),
        ],
      ],
      ['02-05', '12-20', [entry('2025-02-05', '120', 8, 'C2')]],
      ['01-01', '12-31', [entry('2025-01-05', '120', 1, 'C1'), entry('2025-02-06', '120', 16, 'C3')]],
    ],
    17,
  ],
  [
    'outside the newer one’s days the older one goes on',
    [
      ['01-01', '12-31', [entry('2025-01-05', '120.01', 1), entry('2025-11-05', '120.01', 2)]],
      ['01-01', '06-30', [entry('2025-01-05', '120.01', 4)]],
    ],
    6,
  ],
])('uploads together: %s', (_, uploads, sum) => {
  const { db, company, ledger } = testBooks();
  const { id: companyId } = company('ADA');
  // The index of an upload serves as its minute, so the order in the table is the order of age and
  // the last one is the newest.
  for (const [minute, [from, to, entries]] of uploads.entries()) {
    const days = { periodStart: `2025-${from}`, periodEnd: `2025-${to}` };
    // Row numbers start at 1 again in each upload; they are counted within a batch.
    insertLedgerEntries(
      db,
      ledger(companyId, minute, days).id,
      entries.map((line, index) => ({ rowNo: index + 1, ...line })),
    );
  }
  const days = { from: '2025-01-01', until: '2025-12-31' };
  const found = atOnce(currentLedger(db, { companyId, accounts: ['120'], ...days }));
  // Without a ledger the empty list yields no parts, so total is undefined and the expectation
  // below fails instead of the call.
  const [total] = atOnce(muavinAnaHesapToplamlariInSteps(db, found?.ledger ?? [], ['120']));
  // In the first case the newer card's 8 replaces the 1 of 120.01.001, while 2 and 4 stay: 14. In
  // the corrected edition 1 and 6 make 7, because the old 4 of the emptied account is gone too.
  expect(total?.borcMinor).toBe(sum);
});

test('of two journals the newer one counts on its days; one whose source is archived gives way to newer files', () => {
  const { db, repo, company, period, ledger, journalImport } = testBooks();
  const { id: companyId } = company('ADA');
  // Reads a journal into a period of so many months, with one March entry on account 191. It
  // returns the data source, not the ledger, since that is what gets archived below.
  const read = (minute: number, months: number, debitMinor: number) => {
    const of = period(companyId, 2025, months);
    const { id: journalImportId, dataSourceId } = journalImport(of, minute);
    const { id } = ledger(companyId, minute, {
      source: 'yevmiye',
      periodId: of.id,
      journalImportId,
      periodStart: '2025-01-05',
      periodEnd: of.endDate,
    });
    insertLedgerEntries(db, id, [{ rowNo: 1, ...entry('2025-03-05', '191', debitMinor) }]);
    return dataSourceId;
  };
  // Gives a list, so that no total at all would show as an empty one and not as zero.
  const inMarch = () => {
    const found = atOnce(
      currentLedger(db, { companyId, accounts: ['191'], from: '2025-03-01', until: '2025-03-31' }),
    );
    return atOnce(muavinAnaHesapToplamlariInSteps(db, found?.ledger ?? [], ['191'])).map(
      ({ borcMinor }) => borcMinor,
    );
  };
  const sources = [read(1, 3, 20), read(2, 6, 30)];
  // The two journals overlap in March. Adding them up would give 50, but the newer one alone
  // counts there: 30.
  expect(inMarch()).toEqual([30]);
  // The file is newer than both journals and covers March, but it has to wait as long as a journal
  // stands for those days.
  const file = ledger(companyId, 3, { periodStart: '2025-01-01', periodEnd: '2025-05-31' });
  insertLedgerEntries(db, file.id, [{ rowNo: 1, ...entry('2025-03-06', '191', 7) }]);
  expect(inMarch()).toEqual([30]);
  // Both sources are archived, so neither journal is left to stand before the file, and its 7
  // counts.
  for (const id of sources) saveWithHistory(dataSources, { id, version: 1, status: 'arsiv' }, repo);
  expect(inMarch()).toEqual([7]);
});

test('a ledger without a file is named for where it came from', () => {
  const { db, repo, company, period, ledger } = testBooks();
  const { id: companyId } = company('ADA');
  const file = {
    purpose: 'muavin',
    originalName: 'muavin.xlsx',
    storageKey: '',
    sha256: 'ab',
    sizeBytes: 1,
    mime: '',
  };
  const fileId = saveWithHistory(uploadedFiles, file, repo).id;
  // Four ledgers, one for each way to name them: with a file, with neither file nor journal, from
  // a journal without a period, and from a journal with one. The list gives them newest first, so
  // the expected labels run the other way.
  ledger(companyId, 1, { fileId });
  ledger(companyId, 2);
  ledger(companyId, 3, { source: 'yevmiye' });
  ledger(companyId, 4, { source: 'yevmiye', periodId: period(companyId, 2025).id });
  const listed = listLedgerBatches(db, { companyIds: null, companyId });
  expect(listed.map((batch) => [etiketOf(batch), batch.fileSha256])).toEqual([
    ['Programdan · Programdan gelen yevmiye (2025)', ''],
    ['Programdan · Programdan gelen yevmiye', ''],
    ['Dosyası bulunamayan muavin', ''],
    ['muavin.xlsx', 'ab'],
  ]);
  // An empty list of companies means none, whereas null above sets no limit.
  expect(listLedgerBatches(db, { companyIds: [] })).toEqual([]);
});

/** Account, date, debit and counterparty of each entry. */
const ENTRIES = [
  ['120', '2025-01-31', 1, '3120'],
  ['102 - 01.003', '2025-02-01', 2, null],
  ['1020', '2025-02-02', 4, null],
  ['121.01', '2025-01-15', 8, null],
  ['102', '2025-03-01', 16, null],
] as const;

test('entries and totals of a ledger take exactly the accounts and dates that they are asked for', () => {
  const { db, company, ledger } = testBooks();
  const { id } = ledger(company('ADA').id);
  insertLedgerEntries(
    db,
    id,
    ENTRIES.map(([accountCode, txDate, debitMinor, counterpartyCode], index) => ({
      rowNo: index + 1,
      txDate,
      accountCode,
      accountName: `Hesap ${index}`,
      counterpartyCode,
      debitMinor,
      creditMinor: 0,
    })),
  );
  const debits = (rows: readonly { debitMinor: number }[]) => rows.map(({ debitMinor }) => debitMinor);
  expect(debits(listLedgerEntries(db, id))).toEqual([1, 2, 4, 8, 16]);
  // The prefix is taken without its outer spaces and compared as plain text, so 1020 is included
  // here. The 16 of 1 March falls after the last day.
  expect(debits(listLedgerEntries(db, id, { accountPrefix: ' 102 ', toDate: '2025-02-28' }))).toEqual([2, 4]);
  // A candidate may match inside a code: 312 is found in the counterparty 3120, and 21. in the
  // account 121.01.
  expect(debits(listLedgerEntries(db, id, { keyCandidates: ['312', '21.'] }))).toEqual([1, 8]);
  // One blank candidate is enough to lift the filter, so all five entries come back.
  expect(listLedgerEntries(db, id, { keyCandidates: ['312', ' '] })).toHaveLength(5);
  // The two prefixes overlap, yet the entry on 120 comes once. The 8 of 15 January stands before
  // the 1 of 31 January.
  expect(debits(muavinHareketleri(db, id, ['12', '120']))).toEqual([8, 1]);
  expect(muavinHareketleri(db, id, [])).toEqual([]);

  const range = { baslangic: '2025-02-01', bitis: '2025-03-01' };
  // Both end days count: 2 from 1 February and 16 from 1 March make 18. The 4 on 1020 stays out,
  // because that is an account of its own and not a sub-account of 102.
  expect(atOnce(muavinHesapToplamiInSteps(db, id, '102', range))).toEqual({
    borcMinor: 18,
    alacakMinor: 0,
    satir: 2,
  });
  // The account is stored as 102 - 01.003; the separators in the question need not match those in
  // the ledger.
  expect(atOnce(muavinHesapToplamiInSteps(db, id, '102 01', range)).satir).toBe(1);
  expect(atOnce(muavinHesapToplamiInSteps(db, id, '999', range))).toEqual({
    borcMinor: 0,
    alacakMinor: 0,
    satir: 0,
  });
  // The main account is the first three characters, so 102 - 01.003 and 1020 fall together in
  // February: 2 + 4 = 6. Rows are sorted by month and then account, although the parts of 102 are
  // read before those of 120.
  expect(atOnce(muavinAylikToplamlariInSteps(db, id, ['102', '120']))).toEqual([
    { ay: '2025-01', anaKod: '120', borcMinor: 1, alacakMinor: 0 },
    { ay: '2025-02', anaKod: '102', borcMinor: 6, alacakMinor: 0 },
    { ay: '2025-03', anaKod: '102', borcMinor: 16, alacakMinor: 0 },
  ]);
  expect(atOnce(muavinAnaHesapToplamlariInSteps(db, id, ['102']))).toMatchObject([{ borcMinor: 22 }]);
  // With the start left open, only the end limits the range, and 1 February itself still belongs
  // to it.
  expect(atOnce(muavinAnaHesapToplamlariInSteps(db, id, ['102'], { bitis: '2025-02-01' }))).toMatchObject([
    { borcMinor: 2 },
  ]);
  // Codes are listed as they are spelled and picked by prefix, so 1020 appears here although the
  // total of account 102 leaves it out.
  expect(atOnce(muavinHesapKodlariInSteps(db, id, '102')).map(({ kod }) => kod)).toEqual([
    '102',
    '102 - 01.003',
    '1020',
  ]);
});

test('the parts of a ledger hold each entry once, also where they cut an account and where accounts are named twice', () => {
  const { db, company, ledger } = testBooks();
  const { id } = ledger(company('ADA').id);
  // 102 lies outside the prefixes asked for, which leaves rows 2 to 7. The three entries on 120
  // have different days, so a cut can fall within that account.
  const codes = ['102', '120', '120', '120', '120.01', '121', '1200'];
  insertLedgerEntries(
    db,
    id,
    codes.map((accountCode, index) => ({
      rowNo: index + 1,
      txDate: `2025-01-0${1 + (index % 3)}`,
      accountCode,
      debitMinor: 1,
      creditMinor: 0,
    })),
  );
  // The prefixes shrink to 12 alone: the repeated one is dropped, and 120 already lies within 12.
  // Otherwise its entries would be counted twice. An undefined rowsAtOnce takes the default, under
  // which all six rows fit into one part.
  const rowsOf = (rowsAtOnce?: number) =>
    [...ledgerParts(db, id, ['12', '120', '12'], rowsAtOnce)].map((part) =>
      db.select({ rowNo: ledgerEntries.rowNo }).from(ledgerEntries).where(part).all(),
    );
  expect(rowsOf().map((rows) => rows.length)).toEqual([6]);
  // With an offset of 1 a part ends at the second row from its start. In order of account and day
  // the parts hold rows 4 and 2, then 3 and 5, then 7 and 6, and a last one is empty. The first
  // cut falls within account 120, between 2 and 3 January.
  const cut = rowsOf(1);
  expect(cut.length).toBeGreaterThan(2);
  // The default sort compares as text, which is enough for row numbers of one digit.
  expect(
    cut
      .flat()
      .map(({ rowNo }) => rowNo)
      .sort(),
  ).toEqual([2, 3, 4, 5, 6, 7]);
});

test("a file's opening and closing vouchers are no movements, and the closing one takes no balance away", () => {
  const { db, company, ledger } = testBooks();
  const { id } = ledger(company('ADA').id, 0, { periodStart: '2025-01-01', periodEnd: '2025-12-31' });
  // Two entries only sound like carried ones: Devir bedeli and Kredi kapanışı must stay movements.
  // Each amount occurs once, so the sums show which entry was left out.
  const entries = [
    ['2025-01-01', 'AÇILIŞ FİŞİ', 1, 0],
    ['2025-01-01', 'Tahsilat', 2, 0],
    ['2025-06-30', 'Devir bedeli', 4, 0],
    ['2025-12-31', 'Kredi kapanışı', 0, 8],
    ['2025-12-31', 'Kapanış fişi', 0, 16],
  ] as const;
  insertLedgerEntries(
    db,
    id,
    entries.map(([txDate, description, debitMinor, creditMinor], index) => ({
      rowNo: index + 1,
      txDate,
      accountCode: '102.01',
      description,
      debitMinor,
      creditMinor,
    })),
  );
  // Debits are 2 + 4 without the opening 1, and the credit is 8 without the closing 16.
  expect(atOnce(muavinAnaHesapToplamlariInSteps(db, id, ['102']))).toMatchObject([
    { borcMinor: 6, alacakMinor: 8 },
  ]);
  // The opening counts in a balance: 1 + 2 + 4 - 8 = -1. With the closing voucher it would be -17.
  expect(atOnce(muavinHesapNetleriInSteps(db, id, ['102'], '2025-12-31'))).toMatchObject([{ netMinor: -1 }]);
});

/** The day's other entry, a payment of the year, leaves the second account in debt unless it is closed too. */
test.each<[string, number, number]>([
  ['KAPANIŞ FİŞİ', 1, 1500],
  ['Kapanış', 1, 1500],
  ['2025 YILI KAPANIŞI', 0, 1500],
  ['Bilanço hesaplarının kapatılması', 0, 1500],
  ['Dönem sonu kapama', 0, 1500],
  ['31.12.2025 KAPANIŞ', 1, 0],
  ['Çek kapanış kaydı', 1, 0],
])('"%s" closes a ledger that ends with a rest of %i', (description, rest, net) => {
  const { db, company, ledger } = testBooks();
  const { id } = ledger(company('ADA').id);
  const entries = [
    ['2025-01-01', '120.01', 'Açılış', 1000],
    ['2025-08-15', '120.01', 'Satış', 500],
    ['2025-08-15', '120.02', 'Satış', 40 + rest],
    ['2025-12-31', '120.02', 'Avans kapatma', -15],
    ['2025-12-31', '120.01', description, -1500],
    ['2025-12-31', '120.02', description, -25],
  ] as const;
  // The sign decides the side: 40 becomes a debit and -15 a credit of 15. Within this callback net
  // is the amount of the line, not the parameter of the test.
  insertLedgerEntries(
    db,
    id,
    entries.map(([txDate, accountCode, text, net], index) => ({
      rowNo: index + 1,
      txDate,
      accountCode,
      description: text,
      debitMinor: Math.max(net, 0),
      creditMinor: Math.max(-net, 0),
    })),
  );
  const nets = atOnce(muavinHesapNetleriInSteps(db, id, ['120'], '2025-12-31'));
  // If the voucher closes the ledger, its lines are left out and the balances are 1500 and 25 +
  // rest. If it doesn't, they count and leave 0 and the rest. A plain KAPANIŞ FİŞİ closes even
  // with a rest of 1, while 31.12.2025 KAPANIŞ with that rest does not.
  expect(nets.map(({ netMinor }) => netMinor)).toEqual(net ? [net, 25 + rest] : [0, rest]);
});

/** Each a voucher of the first day: what it sets, its text and number. */
test.each<[string, Record<string, number>, text: string, no: string, opens: boolean]>([
  ['capital, cash and debts', { 100: 60, 320: -40, 500: -20 }, '', '1', true],
  ['the same without a number', { 100: 60, 320: -40, 500: -20 }, 'MAHSUP', '', true],
  ['capital alone', { 102: 20, 500: -20 }, 'MAHSUP', '1', false],
  ['what was bought', { 153: 40, 320: -40 }, 'MAHSUP', '1', false],
])('a voucher that doesn’t say so opens the books when it sets %s', (_, nets, text, no, opens) => {
  const { db, company, ledger } = testBooks();
  const { id } = ledger(company('ADA').id);
  // The lines of the first day balance in each case, such as 60 - 40 - 20 = 0, so balance alone
  // can't tell an opening. The two entries of February form an ordinary voucher after it.
  const entries = [
    ...Object.entries(nets).map(([code, net]) => ['2025-01-01', code, text, no, net] as const),
    ['2025-02-15', '100', 'Satış', '2', 5] as const,
    ['2025-02-15', '600', 'Satış', '2', -5] as const,
  ];
  insertLedgerEntries(
    db,
    id,
    entries.map(([txDate, accountCode, description, documentNo, net], index) => ({
      rowNo: index + 1,
      txDate,
      accountCode,
      description,
      documentNo,
      debitMinor: Math.max(net, 0),
      creditMinor: Math.max(-net, 0),
    })),
  );
  // Looks at the days found and not at sums, so it shows directly whether the first voucher was
  // taken for an opening.
  expect(atOnce(carriedVouchersInSteps(db, id)).openingDays).toEqual(opens ? ['2025-01-01'] : []);
});
