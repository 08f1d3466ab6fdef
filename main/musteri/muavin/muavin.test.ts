/*
 * Takes customers' ledgers from the lines of a file to the aging, adat and reconciliation reports
 * that are made of them. Most tests begin with testCustomers, load semicolon-separated lines
 * through importLedger and then ask for a report through owner.call; a few hand rows straight to
 * parseLedgerRows. Within a test the order of uploads and links is part of the case, because a
 * later ledger can carry on, replace or rename what an earlier one held. Files write amounts the
 * Turkish way, imports return them as whole minor units, and reports give decimal text.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { parseLedgerRows } from '#shared/belge/muavin/rows.ts';
import { atOnce } from '#shared/data/steps.ts';
import { workbookFile } from '#workers/parse/testing/sample-files.ts';
import { importLedger, TEST_LEDGER, testCustomers } from '../../testing/test-customers.ts';
import { reportText } from '../../testing/test-reports.ts';

/**
 * Tests that ask for another day or another prefix write that field after the spread, since a
 * field written before it would be overwritten.
 */
const RECEIVABLES = { asOf: '2025-12-31', direction: 'alacak', accountPrefix: '120' } as const;

test('an import skips totals, names what it can’t read, and takes a file once', async () => {
  const { core, owner, companyId } = await testCustomers();
  // The first added line has an amount in words, the second a balance carried forward without a
  // date, the third is the printed grand total, and the last repeats the heading as a new page
  // does.
  const lines = [
    ...TEST_LEDGER,
    '02.02.2025;F-9;120.01;C1;;on lira;;',
    ';;120.01;C1;Devir;50,00;;',
    ';;;;Genel Toplam;5.833,75;3.300,00;',
    // A second printed page.
    TEST_LEDGER[0] ?? '',
  ];
  // The totals equal those of the Genel Toplam row, 5.833,75 being 583 375 minor units; taking
  // that row for a movement would add them once more. The list of warnings must match in length
  // too, so neither the total nor the repeated heading may bring one of its own.
  expect(await importLedger(core, companyId, lines)).toMatchObject({
    rowCount: 9,
    totalDebitMinor: 5_833_75,
    totalCreditMinor: 3_300_00,
    warnings: [expect.stringMatching(/^11\. satır.*on lira/), expect.stringContaining('açılış bakiyesi')],
  });
  // The same lines are refused a second time for the company that has them. For another company
  // they fail as well, but with the code BULUNAMADI instead of the message about a repeated
  // upload.
  await expect(importLedger(core, companyId, lines)).rejects.toThrow('zaten yüklenmiş');
  const other = await owner.call('companies.create', { code: 'BORA', name: 'Bora' });
  await expect(importLedger(core, companyId, lines, { companyId: other.id })).rejects.toMatchObject({
    code: 'BULUNAMADI',
  });
});

// The foreign pair is marked by the word Döviz, by the currency's code or by İşlem Dövizi. In the
// last case its headings are plain Borç and Alacak, and only the pair called Yerel beside them
// tells that they aren't the lira.
test.each([
  ['Döviz Cinsi;Borç;Alacak;Döviz Borç;Döviz Alacak;Bakiye'],
  ['Döviz Cinsi;Borç (TL);Alacak (TL);Borç (GBP);Alacak (GBP)'],
  ['Para Birimi;Yerel Borç;Yerel Alacak;İşlem Dövizi Borç;İşlem Dövizi Alacak'],
  ['PB;Yerel Borç;Yerel Alacak;Borç;Alacak'],
])('a ledger in pounds is read from its own columns: %s', async (columns) => {
  const { core, companyId } = await testCustomers();
  // The running balance stays in lira throughout. The last row names no currency at all, and it is
  // the one that the import counts as a row in TL.
  const lines = [
    `Tarih;Hesap Kodu;${columns}`,
    '10.03.2025;120.01;GBP;528.000,00;;12.000,00;;528.000,00',
    '11.03.2025;120.01;USD;40,00;;1,00;;528.040,00',
    '12.03.2025;120.01;GBP;;44,00;;1,00;527.996,00',
    '13.03.2025;120.02;;500,00;;500,00;;500,00',
  ];
  // Of the pounds, 12.000,00 is debit and 1,00 credit. The dollar row and the row without a
  // currency are left out, with a warning for each currency.
  expect(await importLedger(core, companyId, lines, { currency: 'GBP' })).toMatchObject({
    totalDebitMinor: 12_000_00,
    totalCreditMinor: 1_00,
    warnings: ['1 satır USD cinsinden olduğu için atlandı.', '1 satır TL cinsinden olduğu için atlandı.'],
  });
  // Columns 3 and 4 hold the lira amounts, so this mapping contradicts an upload in pounds and has
  // to be refused. The empty last line makes another file of the same rows, as the first one is
  // already loaded in pounds.
  const lira = { date: 0, accountCode: 1, debit: 3, credit: 4 };
  await expect(
    importLedger(core, companyId, [...lines, ''], { currency: 'GBP', mapping: lira }),
  ).rejects.toThrow('yüklemenin para birimi ise GBP');
  // Read in lira, the same file is taken again, and its rows count whatever currency they name:
  // 528.000 + 40 + 500 = 528.540.
  expect(await importLedger(core, companyId, lines)).toMatchObject({ totalDebitMinor: 528_540_00 });
});

// The file has one pair of amount columns, whose currency changes from card to card. Adding them
// up as they stand would mix lira with dollars, so the steps below depend on their order.
test('customers’ cards that are each in their own currency are read once for each', async () => {
  const { core, companyId } = await testCustomers();
  const headings = 'Tarih;Evrak No;Açıklama;Dvz. Cinsi;Borç;Alacak;Bakiye;B/A';
  const lines = [
    'Cari Kodu : 120 01 001 Cari Adı : ÇELİK YAPI;;;;;;;',
    headings,
    '05.01.2025;F1;Satış;TL;700,00;;700,00;B',
    ';;Toplam Tutarlar :;;700,00;0,00;700,00;B',
    'Cari Kodu : 120 02 001 Cari Adı : DEMİR GIDA;;;;;;;',
    headings,
    '06.01.2025;F2;Satış;USD;90,00;;90,00;B',
    ';;Toplam Tutarlar :;;90,00;0,00;90,00;B',
  ];
  // Nothing is loaded yet, so reading the file in lira is refused with a message that names USD.
  await expect(importLedger(core, companyId, lines)).rejects.toThrow(/para birimi USD.*önce/);
  // With the doubts accepted, the 90 dollars count as lira beside the 700, which makes 790. That
  // file is then taken as a whole in TRY, so the same lines can't be loaded in USD afterwards.
  const inLira = await importLedger(core, companyId, [...lines, ''], { acceptDoubts: true });
  expect(inLira).toMatchObject({ totalDebitMinor: 790_00 });
  await expect(importLedger(core, companyId, [...lines, ''], { currency: 'USD' })).rejects.toThrow(
    'TRY olarak',
  );
  // Without the empty last line it is a file that hasn't been taken yet, and in dollars just the
  // second card's 90,00 counts.
  expect(await importLedger(core, companyId, lines, { currency: 'USD' })).toMatchObject({
    totalDebitMinor: 90_00,
  });
  // Now that the dollars have been loaded, the lira import that was refused at first goes through
  // without accepting doubts. It counts 700,00 and names the row it skipped.
  expect(await importLedger(core, companyId, lines)).toMatchObject({
    totalDebitMinor: 700_00,
    warnings: ['1 satır USD cinsinden olduğu için atlandı.'],
  });
});

// The only movement in pounds is in March, while the rows of the first and last day are in lira.
// Those rows are skipped for their amounts, yet they show that the file covers the year.
test('a ledger in pounds is whole on all days of its file', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  const lines = [
    'Tarih;Hesap Kodu;Döviz Cinsi;Borç;Alacak;Döviz Borç;Döviz Alacak',
    '01.01.2025;120.02;TRY;70,00;;;',
    '10.03.2025;120.01;GBP;528.000,00;;12.000,00;',
    '31.12.2025;120.02;TRY;;70,00;;',
  ];
  const { id: batchId } = await importLedger(core, companyId, lines, { currency: 'GBP' });
  const { report } = await owner.call('musteri.agingReport', {
    companyId,
    periodId,
    batchId,
    ...RECEIVABLES,
  });
  // Judged by its pound entries alone, the ledger would seem to begin and end on 10 March, and the
  // notes would call it incomplete.
  expect(report?.notes.join()).not.toMatch(/başlamıyor|tarihine kadar;/);
});

// The foreign amount has a single column, so its side comes from the lira pair. In the second row
// Borç holds 0,00 and Alacak 88.000,00: a zero doesn't count as a side, and the 2.000 pounds
// become a credit.
test('an amount in pounds without a side has that of its lira', async () => {
  const { core, companyId } = await testCustomers();
  const lines = [
    'Tarih;Hesap Kodu;Borç;Alacak;Döviz Cinsi;Döviz Tutarı',
    '05.02.2025;120.01;528.000,00;;GBP;12.000,00',
    '06.02.2025;120.01;0,00;88.000,00;GBP;2.000,00',
  ];
  expect(await importLedger(core, companyId, lines, { currency: 'GBP' })).toMatchObject({
    totalDebitMinor: 12_000_00,
    totalCreditMinor: 2_000_00,
  });
});

// The list has debit, credit and even a date column, so a mapping could be made for it. Its rows
// are sums for a customer, though, and the date is merely that of his last movement; aged as
// entries they would give wrong days.
test('a list of the customers’ balances is no ledger, whichever columns are chosen', async () => {
  const { core, companyId } = await testCustomers();
  const lines = [
    'Cari Kodu;Cari Unvanı;Borç;Alacak;Bakiye;Son İşlem Tarihi',
    'C1;Çelik;900,00;400,00;500,00;12.11.2025',
    'C2;Demir;300,00;300,00;0,00;03.12.2025',
    'C3;Bakır;80,00;;80,00;05.12.2025',
  ];
  await expect(importLedger(core, companyId, lines)).rejects.toThrow('bakiye listesi');
});

test('a workbook with a ledger on each sheet is read whole, or says which of them was read', async () => {
  const { core, owner, companyId } = await testCustomers();
  const month = (date: string) => [
    ['Tarih', 'Hesap Kodu', 'Borç', 'Alacak'],
    [date, '120.01', 50, null],
  ];
  const path = join(core.shell.documentsDir, 'muavin.xlsx');
  // Two sheets share the same headings and hold one movement each. The third is a summary without
  // headings, which must be neither read as a ledger nor warned of.
  writeFileSync(
    path,
    workbookFile({ Ocak: month('05.01.2025'), Şubat: month('05.02.2025'), Özet: [['Toplam', 100]] }),
  );
  // The upload asks the user for a file, so the picker is replaced by one that returns the
  // workbook just written.
  core.deps.pickFile = async () => path;
  const upload = await owner.call('musteri.ledgerUpload', { companyId, kind: 'muavin' });
  if (upload.status !== 'ok' || !upload.suggestion) throw new Error('Muavinin başlıkları tanınmadı.');
  const { fileId, suggestion } = upload;
  const request = { companyId, kind: 'muavin', fileId, ...suggestion } as const;
  // The suggestion is sent on as it came and names no single sheet, so both months are read: two
  // lines and no warning.
  expect(await owner.call('musteri.ledgerPreview', request)).toMatchObject({ lineCount: 2, warnings: [] });
  // The index comes after the spread and ties the reading to the first sheet. One line is left,
  // and the warning has to name the sheet that still holds movements.
  expect(await owner.call('musteri.ledgerPreview', { ...request, sheetIndex: 0 })).toMatchObject({
    lineCount: 1,
    warnings: [expect.stringContaining('"Ocak" sayfası okundu; "Şubat" sayfada')],
  });
});

test('an account printed once above its movements is that of each', () => {
  const mapping = { accountCode: 0, accountName: 1, date: 2, debit: 3, credit: 4 };
  // A row with a code but no amounts starts an account, and the rows below without a code belong
  // to it. The row with Toplam in the name column must become neither a movement nor the account's
  // new name. The last row brings its own code and so ends the account above.
  const rows = [
    ['Hesap Kodu', 'Hesap Adı', 'Tarih', 'Borç', 'Alacak'],
    ['120.01', 'Çelik Yapı'],
    [null, null, '05.01.2025', 70],
    [null, null, '06.01.2025', null, 30],
    [null, 'Toplam', null, 70, 30],
    ['120.02', 'Demir Gıda'],
    [null, null, '07.01.2025', 9],
    ['320.01', 'Bora', '08.01.2025', 4],
  ];
  const { lines, warnings } = atOnce(parseLedgerRows(rows, { headerRow: 0, mapping, amountSide: 'borc' }));
  // The four movements each have an account, and the printed total of 70 and 30 is not among them.
  expect(lines.map(({ accountCode, accountName }) => `${accountCode} ${accountName}`)).toEqual([
    '120.01 Çelik Yapı',
    '120.01 Çelik Yapı',
    '120.02 Demir Gıda',
    '320.01 Bora',
  ]);
  expect(warnings).toEqual([]);
});

// The word İptal may be a value under a general heading or stand in the heading itself with yes or
// no below. In the second case Hayır means that the invoice is valid, so the heading alone can't
// decide.
test.each([
  ['Durum', 'İptal', 'Onaylandı'],
  ['İptal Durumu', 'Evet', 'Hayır'],
])('a cancelled invoice of a list doesn’t count: %s', (heading, cancelled, valid) => {
  // The mapping doesn't mention the status column, so the parser has to recognise it by its
  // heading.
  const mapping = { date: 0, documentNo: 1, amount: 2 };
  const rows = [
    ['Fatura Tarihi', 'Fatura No', 'Ödenecek Tutar', heading],
    ['05.02.2025', 'F1', 500, valid],
    ['06.02.2025', 'F2', 120, cancelled],
  ];
  // An invoice list has no account column, hence the fallback code for its lines. The single
  // amount column takes its side from amountSide.
  const rules = { headerRow: 0, mapping, amountSide: 'borc', fallbackAccountCode: 'LISTE' } as const;
  const { lines, warnings } = atOnce(parseLedgerRows(rows, rules));
  expect(lines.map(({ documentNo }) => documentNo)).toEqual(['F1']);
  expect(warnings).toEqual([expect.stringContaining('1 belge iptal edilmiş')]);
});

test('an account whose counterparty is named on some lines only is warned of', () => {
  const mapping = { accountCode: 0, counterpartyCode: 1, date: 2, debit: 3, credit: 4 };
  // The opening of 120.01 names no counterparty while its payment names C1. Kept apart, they would
  // show 1.000 owed by one and 1.000 overpaid by another, although the account is even. Account
  // 600 never names a counterparty, so it isn't the example that the warning gives.
  const rows = [
    ['Hesap Kodu', 'Cari Kodu', 'Tarih', 'Borç', 'Alacak'],
    ['120.01', null, '01.01.2025', 1000],
    ['120.01', 'C1', '31.12.2025', null, 1000],
    ['600', null, '31.12.2025', null, 5],
  ];
  const { warnings } = atOnce(parseLedgerRows(rows, { headerRow: 0, mapping, amountSide: 'borc' }));
  expect(warnings).toEqual([expect.stringContaining('(örneğin 120.01)')]);
});

test('payments settle the oldest items, an advance later ones, and a customer sees only its own codes', async () => {
  const { core, owner, companyId, periodId, customerId } = await testCustomers();
  await importLedger(core, companyId, TEST_LEDGER);
  const request = { companyId, periodId, ...RECEIVABLES };
  // C1 has 2.100,50 and 700,25 open and C11 has 300 paid in advance, which makes 2.500,75. From 10
  // September to 31 December are 112 days, hence the bucket from 91 to 180. C11 begins with the
  // letters of C1 and must still be a counterparty of its own.
  expect((await owner.call('musteri.agingReport', request)).report).toMatchObject({
    excludedAfterAsOf: 1,
    totalBalance: { value: '2500.75' },
    rows: [
      {
        key: 'C1',
        openItems: [
          { documentNo: 'F-1', remainingMinor: 2_100_50, ageDays: 112, bucketCode: 'g91_180' },
          { remainingMinor: 700_25, bucketCode: 'g0_30' },
        ],
      },
      { key: 'C11', openItems: [], unapplied: { value: '300' } },
    ],
  });
  // Eleven days earlier one more entry lies after the asked day. The total is 1.400 higher,
  // because that entry is a payment which doesn't count yet.
  const onInvoiceDay = await owner.call('musteri.agingReport', { ...request, asOf: '2025-12-20' });
  expect(onInvoiceDay.report).toMatchObject({ excludedAfterAsOf: 2, totalBalance: { value: '3900.75' } });
  // From 10 September to 10 October are exactly 30 days, and the 30th day still belongs to the
  // first bucket.
  const thirtyDaysOld = await owner.call('musteri.agingReport', { ...request, asOf: '2025-10-10' });
  expect(thirtyDaysOld.report?.rows[0]?.openItems.at(-1)).toMatchObject({ ageDays: 30, bucketCode: 'g0_30' });
  // Without a linked code there is nothing to tell the customer's entries by, so the report is not
  // available. Linking C1 below makes it so.
  expect((await owner.call('musteri.agingReport', { ...request, customerId })).available).toBe(false);
  await owner.call('musteri.ledgerLinkSave', { customerId, counterpartyCode: 'C1' });
  const [link] = await owner.call('musteri.ledgerLinkList', { customerId });
  // C1 is no account number, as it doesn't begin with three digits. The account is therefore
  // looked up in the newest ledger, whereas a code such as 120.01 would be returned as it is.
  expect(link?.accountCode).toBe('120.01');
  expect((await owner.call('musteri.agingReport', { ...request, customerId })).report?.rows).toMatchObject([
    { linkedCustomer: { id: customerId } },
  ]);
  // The report in text form must show the same open remainder as the rows above, written the
  // Turkish way.
  expect(
    await reportText(owner, 'musteri.cari-yaslandirma', {
      sirket: companyId,
      tarih: '2025-12-31',
      hesap: '120',
    }),
  ).toContain('2.100,50');
});

test('an opening balance is as old as the open items of the ledger before that add up to it', async () => {
  const { core, owner, companyId } = await testCustomers();
  await importLedger(core, companyId, TEST_LEDGER.slice(0, -4));
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
  const opening = (account: string, amount: string) =>
    `01.01.2026;;120.01;${account};${account};${amount};;Açılış fişi`;
  // The heading gets one more column for the description, and the replacement puts one more empty
  // field before the word Açılış so that it lands there. Without that word in its column the rows
  // wouldn't read as an opening.
  await importLedger(
    core,
    companyId,
    [`${TEST_LEDGER[0]};Açıklama`, `${opening('C1', '2.800,75')}`, `${opening('C2', '50,00')}`].map((line) =>
      line.replace(';;Açılış', ';;;Açılış'),
    ),
  );
  const { report } = await owner.call('musteri.agingReport', {
    companyId,
    periodId,
    ...RECEIVABLES,
    asOf: '2026-01-02',
  });
  // The opening of C1 is 2.800,75, exactly the 2.100,50 and 700,25 left open in 2025, so it takes
  // over the date of the older item. C2 has nothing in the year before, and its balance can be no
  // older than the opening itself.
  expect(report?.rows).toMatchObject([
    { key: 'C1', oldestOpenDate: '2025-09-10', balance: { value: '2800.75' } },
    { key: 'C2', oldestOpenDate: '2026-01-01' },
  ]);
  // Before the year's end all is there that was owed then.
  const earlier = { companyId, periodId, ...RECEIVABLES, asOf: '2025-12-20' };
  // The asked day lies before the period's own ledger. The entries of 2025 answer for it, and the
  // opening of 2026 must not be added to them.
  expect((await owner.call('musteri.agingReport', earlier)).report?.rows).toMatchObject([
    { key: 'C1', balance: { value: '4200.75' } },
  ]);
});

test.each([
  [true, 'before'],
  [false, 'after'],
])(
  'a code that a new ledger gives to another firm is linked anew from then on (%s, linked %s it came)',
  async (isFirst) => {
    const { core, owner, companyId, periodId, customerId } = await testCustomers();
    const { id: next } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
    const { id: other } = await owner.call('musteri.customerCreate', { companyId, title: 'Demir Gıda' });
    // The two loads differ in who stands on which account: Çelik Yapı and Demir Gıda swap 120.01
    // and 120.02 between the years.
    const load = (day: string, first: string, second: string) =>
      importLedger(core, companyId, [
        'Tarih;Hesap Kodu;Hesap Adı;Açıklama;Borç;Alacak',
        `${day};120.01;${first};Açılış;7,00;`,
        `${day};120.02;${second};Açılış;9,00;`,
      ]);
    await load('01.01.2025', 'Çelik Yapı', 'Demir Gıda');
    // Linked before the second ledger, the code has no end yet, and saving it for the other firm
    // closes that link on 1 January 2026. Linked after it, the link gets that day as its end at
    // once, since the ledgers already show the change of hands. Both ways must lead to the same
    // result.
    if (isFirst) await owner.call('musteri.ledgerLinkSave', { customerId, counterpartyCode: '120.01' });
    await load('01.01.2026', 'Demir Gıda', 'Çelik Yapı');
    if (!isFirst) await owner.call('musteri.ledgerLinkSave', { customerId, counterpartyCode: '120.01' });
    await owner.call('musteri.ledgerLinkSave', { customerId: other, counterpartyCode: '120.01' });
    await owner.call('musteri.ledgerLinkSave', { customerId, counterpartyCode: '120.02' });
    const linkedOn = async (period: string, asOf: string) => {
      const asked = { ...RECEIVABLES, companyId, periodId: period, asOf };
      const { report } = await owner.call('musteri.agingReport', asked);
      return new Map(report?.rows.map(({ key, linkedCustomer }) => [key, linkedCustomer?.id]));
    };
    // At the end of 2025 the code 120.02 is still Demir Gıda's, and no link covers that time. The
    // customer's link to it counts from 2026 on and must not reach back.
    expect(await linkedOn(periodId, '2025-12-31')).toEqual(
      new Map([
        ['120.02', undefined],
        ['120.01', customerId],
      ]),
    );
    expect(await linkedOn(next, '2026-01-15')).toEqual(
      new Map([
        ['120.02', customerId],
        ['120.01', other],
      ]),
    );
  },
);

test('a customer whose new code nobody has linked yet owes what he bought since under it, too', async () => {
  const { core, owner, companyId, customerId } = await testCustomers();
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
  const head = 'Tarih;Fiş No;Hesap Kodu;Hesap Adı;Açıklama;Borç;Alacak';
  await importLedger(core, companyId, [head, '31.12.2025;1;120.01.1;Çelik Yapı;Satış;5,00;']);
  await owner.call('musteri.ledgerLinkSave', { customerId, counterpartyCode: '120.01.1' });
  // The name Çelik Yapı stands on one code in each year, so the link to 120.01.1 is followed to
  // 120.10.1 without anybody linking it.
  await importLedger(core, companyId, [
    head,
    '01.01.2026;1;120.10.1;Çelik Yapı;Açılış;5,00;',
    '10.01.2026;2;120.10.1;Çelik Yapı;Satış;70,00;',
  ]);
  const asked = { ...RECEIVABLES, companyId, periodId, customerId, asOf: '2026-01-10' };
  const { report } = await owner.call('musteri.agingReport', asked);
  // The opening of 5 carries on the sale of 2025, and 70 is new. Counting the 5 in both years
  // would give 80, and knowing only the old code would miss the 70.
  expect(report?.totalBalance.value).toBe('75');
});

test('a customer whose code a new year gives to another is still known until the opening is booked', async () => {
  const { core, owner, companyId, customerId } = await testCustomers();
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
  const head = 'Tarih;Fiş No;Hesap Kodu;Hesap Adı;Açıklama;Borç;Alacak';
  await importLedger(core, companyId, [
    head,
    '01.01.2025;1;120.01.1;Çelik Yapı;Açılış;5,00;',
    '31.12.2025;2;120.01.2;Demir Gıda;Satış;70,00;',
  ]);
  await owner.call('musteri.ledgerLinkSave', { customerId, counterpartyCode: '120.01.1' });
  // The new ledger has no opening and gives 120.01.1 to Demir Gıda. What Çelik Yapı owes is
  // therefore found only in the old year, under a code that by now belongs to someone else.
  await importLedger(core, companyId, [head, '10.01.2026;1;120.01.1;Demir Gıda;Satış;9,00;']);
  const asked = { ...RECEIVABLES, companyId, periodId, asOf: '2026-01-10' };
  const { report } = await owner.call('musteri.agingReport', asked);
  // Demir Gıda owes 70 from his old code and 9 under the new one, together 79, and nobody has
  // linked him. The 5 must stay with the customer and not go to the new holder of his code.
  expect(report?.rows.map(({ balance, linkedCustomer }) => [balance.value, linkedCustomer?.id])).toEqual([
    ['79', undefined],
    ['5', customerId],
  ]);
  const file = await owner.call('musteri.agingReport', { ...asked, customerId });
  expect(file.report?.totalBalance.value).toBe('5');
});

test('a month that is loaded again with a late invoice counts it, also where the next month carries the old balance on', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  const head = 'Tarih;Fiş No;Hesap Kodu;Hesap Adı;Açıklama;Borç;Alacak';
  // Every upload gets a day of its own, so that the second October file is newer than the one for
  // November. That order is the case to be tested.
  const load = (day: string, ...lines: string[]) => {
    core.setNow(`${day}T09:00:00.000Z`);
    return owner.call('musteri.access', {}).then(() => importLedger(core, companyId, [head, ...lines]));
  };
  const october = [
    '01.10.2025;;120.01.1;Çelik Yapı;Devir;50,00;',
    '01.10.2025;;120.01.2;Demir;Devir;1,00;',
    '31.10.2025;8;120.01.1;Çelik Yapı;Satış;7,00;',
  ];
  await load(
    '2026-01-16',
    '01.01.2025;1;120.01.1;Çelik Yapı;Açılış fişi;50,00;',
    '30.09.2025;2;120.01.2;Demir;Satış;1,00;',
  );
  await load('2026-01-17', ...october);
  // November carries on 57, which is October's 50 + 7 without the late invoice. The opening thus
  // disagrees with the October file that is loaded after it.
  await load(
    '2026-01-18',
    '01.11.2025;;120.01.1;Çelik Yapı;Devir;57,00;',
    '01.11.2025;;120.01.2;Demir;Devir;1,00;',
    '30.11.2025;9;120.01.1;Çelik Yapı;Satış;3,00;',
  );
  await load('2026-01-19', ...october, '31.10.2025;10;120.01.1;Çelik Yapı;Satış;400,00;');
  const asked = { ...RECEIVABLES, companyId, periodId, asOf: '2025-11-30' };
  const { report } = await owner.call('musteri.agingReport', asked);
  // 50 + 7 + 400 + 3 = 460. Trusting November's opening would give 57 + 3 = 60 and lose the late
  // invoice.
  expect(report?.rows[0]).toMatchObject({ key: '120.01.1', balance: { value: '460' } });
});

test('a linked customer goes on under the code of a new year’s ledger, also where it was another’s, and so does his letter', async () => {
  const { core, owner, companyId, customerId } = await testCustomers();
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
  const { id: other } = await owner.call('musteri.customerCreate', { companyId, title: 'Demir Gıda' });
  const head = 'Tarih;Fiş No;Hesap Kodu;Hesap Adı;Açıklama;Borç;Alacak';
  await importLedger(core, companyId, [
    head,
    '05.02.2025;1;120.01.1;Çelik Yapı;Satış;50,00;',
    '06.02.2025;2;120.01.2;Demir Gıda;Satış;900,00;',
  ]);
  await owner.call('musteri.ledgerLinkSave', { customerId, counterpartyCode: '120.01.1' });
  await owner.call('musteri.ledgerLinkSave', { customerId: other, counterpartyCode: '120.01.2' });
  // Both firms move up by one: Çelik Yapı takes over 120.01.2 from Demir Gıda, who goes on under
  // 120.01.3. The code has to be taken from its former holder before it is given to the new one,
  // or the second step would undo the first.
  await importLedger(core, companyId, [
    head,
    '01.01.2026;1;120.01.2;Çelik Yapı;Açılış;50,00;',
    '01.01.2026;1;120.01.3;Demir Gıda;Açılış;900,00;',
    '10.01.2026;2;120.01.2;Çelik Yapı;Satış;70,00;',
  ]);
  const asked = { ...RECEIVABLES, companyId, periodId, asOf: '2026-01-11' };
  const owed = async (of: string) =>
    (await owner.call('musteri.agingReport', { ...asked, customerId: of })).report?.totalBalance.value;
  // The customer owes 50 + 70 = 120. If 120.01.2 were still read as the other firm's, these 120
  // would be added to Demir Gıda's 900.
  expect([await owed(customerId), await owed(other)]).toEqual(['120', '900']);
  const letters = { companyId, periodId, yon: 'musteri', tarih: '2026-01-11' } as const;
  // The letters must name the same owners as the aging, under the codes of the new year, with the
  // balances in minor units.
  expect((await owner.call('cariMutabakat.adaylar', letters)).adaylar).toMatchObject([
    { anahtar: '120.01.2', musteriId: customerId, bakiyeMinor: 120_00 },
    { anahtar: '120.01.3', musteriId: other, bakiyeMinor: 900_00 },
  ]);
});

test('a customer or supplier who was even at the year’s end goes on under the code that a new chart gives him', async () => {
  const { core, owner, companyId, customerId } = await testCustomers();
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
  const head = 'Tarih;Fiş No;Hesap Kodu;Hesap Adı;Açıklama;Borç;Alacak';
  // Çelik Yapı buys and pays 5, and the supplier account of Demir Gıda is cleared by setting off
  // 300. Both accounts end the year at zero, so no opening links them to the new chart; the names
  // have to do it.
  await importLedger(core, companyId, [
    head,
    '05.02.2025;1;120.01.1;Çelik Yapı;Satış;5,00;',
    '01.03.2025;2;120.01.1;Çelik Yapı;Tahsilat;;5,00',
    '06.02.2025;3;120.01.2;Demir Gıda;Satış;900,00;',
    '08.02.2025;4;320.01.7;Demir Gıda;Alış;;300,00',
    '09.02.2025;5;320.01.7;Demir Gıda;Mahsup;300,00;',
    '09.02.2025;5;120.01.2;Demir Gıda;Mahsup;;300,00',
  ]);
  await owner.call('musteri.ledgerLinkSave', { customerId, counterpartyCode: '120.01.1' });
  await importLedger(core, companyId, [
    head,
    '01.01.2026;1;120.10.2;Demir Gıda;Açılış;600,00;',
    '10.01.2026;2;120.10.1;Çelik Yapı;Satış;70,00;',
    '11.01.2026;3;320.10.7;Demir Gıda;Alış;;110,00',
  ]);
  // The empty prefix overrides the 120 of the shared defaults, so that the supplier accounts are
  // read as well.
  const asked = { ...RECEIVABLES, companyId, periodId, accountPrefix: '', asOf: '2026-01-11' };
  const owed = async (of: string | null) => {
    const { report } = await owner.call('musteri.agingReport', { ...asked, customerId: of });
    return report?.rows.map(({ key, balance }) => [key, balance.value]);
  };
  expect(await owed(customerId)).toEqual([['120.10.1', '70']]);
  // The opening of 600 less the 110 bought from him in January leaves 490: the two accounts of
  // Demir Gıda make one row.
  expect(await owed(null)).toEqual([
    ['120.10.2', '490'],
    ['120.10.1', '70'],
  ]);
});

test('a code that was linked while nobody had it asks whose it is once another firm of the trade has got it', async () => {
  const { core, owner, companyId, periodId, customerId } = await testCustomers();
  // The clock is set before each load because it matters whether a ledger was uploaded before or
  // after the link was last saved.
  const load = async (time: string, lines: string[]) => {
    core.setNow(`2026-01-15T${time}:00Z`);
    await owner.call('musteri.access', {});
    await importLedger(core, companyId, ['Tarih;Hesap Kodu;Hesap Adı;Açıklama;Borç;Alacak', ...lines]);
  };
  const asked = { companyId, periodId, customerId, ...RECEIVABLES, asOf: '2025-12-31' };
  // Counts the question in both places where a user may meet it, the notes of the aging and the
  // warnings of the letters. The result is a pair, in that order.
  const doubts = async () => {
    const { report } = await owner.call('musteri.agingReport', asked);
    const letters = { companyId, periodId, yon: 'musteri', tarih: asked.asOf } as const;
    const { adaylar } = await owner.call('cariMutabakat.adaylar', letters);
    return [report?.notes ?? [], adaylar.flatMap(({ uyarilar }) => uyarilar)].map(
      (texts) => texts.filter((text) => text.includes('"Demir Yapı" adıyla geçiyor')).length,
    );
  };
  await load('09:01', ['01.01.2025;120.01;Bora;Açılış;7,00;', '30.11.2025;120.01;Bora;Satış;7,00;']);
  // At this point no ledger has an entry on 120.09, so whoever links it can't have seen a name
  // there.
  const link = await owner.call('musteri.ledgerLinkSave', { customerId, counterpartyCode: '120.09' });
  // Demir Yapı shares only the word of the trade with the customer, and that must not pass for the
  // same firm.
  await load('09:02', ['01.12.2025;120.09;Demir Yapı;Satış;109,00;', '31.12.2025;120.01;Bora;Satış;7,00;']);
  expect(await doubts()).toEqual([1, 1]);
  // Linked again, it is the name under which the ledger knows him.
  const change = { id: link.id, reason: 'Unvanı farklı yazılmış' };
  // Archiving raises the version by one, so the second call has to send the next number.
  // Activating the link saves it anew, after the ledger with Demir Yapı was loaded, and so counts
  // as having seen the name.
  await owner.call('musteri.ledgerLinkStatus', { ...change, version: link.version, status: 'arsiv' });
  await owner.call('musteri.ledgerLinkStatus', { ...change, version: link.version + 1, status: 'aktif' });
  expect(await doubts()).toEqual([0, 0]);
});

test('a partner whom a new program carries on under another code amid the year owes once', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  const head = 'Tarih;Fiş No;Hesap Kodu;Hesap Adı;Açıklama;Borç;Alacak';
  const customer = '120.01;Çelik Yapı';
  await importLedger(core, companyId, [
    head,
    '01.01.2025;1;131.01.001;Ortak;Açılış Fişi;1.000,00;',
    `30.06.2025;2;${customer};Satış;5,00;`,
  ]);
  // The second file opens on 1 July with the same partner under another account, while 120.01
  // keeps its code.
  await importLedger(core, companyId, [
    head,
    '01.07.2025;1;131.0005;Ortak;Açılış Fişi;1.000,00;',
    `01.07.2025;1;${customer};Açılış Fişi;5,00;`,
    '02.07.2025;2;131.0005;Ortak;Ödeme;;1.000,00',
    `31.12.2025;3;${customer};Satış;5,00;`,
  ]);
  const asked = { companyId, periodId, year: 2025, accountPrefix: '131', ratePercent: 50 };
  const { report } = await owner.call('musteri.adatReport', asked);
  // The 1.000 are owed from 1 January until the payment on 2 July, which is 182 days and gives 182
  // 000. Had the old code remained open beside the new one, its 1.000 would run on and raise the
  // sum.
  expect(report?.totalAdat.value).toBe('182000');
});

test('a customer who owes in another currency alone is aged in it', async () => {
  const { core, owner, companyId, periodId, customerId } = await testCustomers();
  for (const [currency, account] of [
    ['TRY', '120.01'],
    ['USD', '120.02'],
  ] as const)
    await importLedger(core, companyId, ['Tarih;Hesap Kodu;Borç;Alacak', `01.12.2025;${account};150;`], {
      currency,
    });
  // As the user writes the account.
  await owner.call('musteri.ledgerLinkSave', { customerId, counterpartyCode: '120 02' });
  // The request names no currency. For this customer the report must find the ledger in dollars by
  // itself, since he has no entries in the one in lira. The code typed with a space has to match
  // 120.02.
  const request = { companyId, periodId, ...RECEIVABLES };
  expect(await owner.call('musteri.agingReport', { ...request, customerId })).toMatchObject({
    batch: { currency: 'USD' },
    report: { rows: [{ key: '120.02', balance: { value: '150' } }] },
  });
  // Without a customer the lira ledger is shown, and the note points to the balances in dollars
  // that are left out of it.
  expect(await owner.call('musteri.agingReport', request)).toMatchObject({
    note: expect.stringContaining('USD cinsinden olanlar'),
    report: { rows: [{ key: '120.01' }] },
  });
});

test('a long aging comes page by page, and its totals are those of all counterparties', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  // The amounts run from 1 to 501, so they add up to 501 × 502 / 2 = 125 751. Account 120.0 has
  // the smallest.
  const lines = Array.from({ length: 501 }, (_, n) => `10.12.2025;120.${n};Satış;${n + 1},00;`);
  await importLedger(core, companyId, ['Tarih;Hesap Kodu;Açıklama;Borç;Alacak', ...lines]);
  const request = { companyId, periodId, ...RECEIVABLES };
  const whole = { rowCount: 501, totalBalance: { value: '125751' }, rows: [{ key: '120.0' }] };
  // Skipping 500 of 501 rows leaves exactly one, while the count and the total must still be those
  // of the whole list.
  const { report } = await owner.call('musteri.agingReport', { ...request, offset: 500 });
  expect(report).toMatchObject({ ...whole, foundCount: 501 });
  const largest = { by: 'bakiye', descending: true };
  const sorted = await owner.call('musteri.agingReport', { ...request, sira: largest });
  const smallest = await owner.call('musteri.agingReport', {
    ...request,
    sira: { ...largest, descending: false },
  });
  // The sorting must take place before the page is cut off: the first row is then 501 one way and
  // 1 the other, even though neither page holds all rows.
  const balances = [sorted, smallest].map((page) => Number(page.report?.rows[0]?.balance.value));
  expect(balances).toEqual([501, 1]);
  // Searching changes foundCount alone. The total stays that of all counterparties, and 120.0 is
  // found in no other code, since 120.10 and the like don't contain it.
  const searched = await owner.call('musteri.agingReport', { ...request, ara: '120.0' });
  expect(searched.report).toMatchObject({ ...whole, foundCount: 1 });
});

test('the closing voucher at the end of a file settles nobody', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  // Both credits have a form of the word for closing in their text. The cheque of 150 is a real
  // payment, and the voucher of 350 on the last day merely closes the books.
  await importLedger(core, companyId, [
    'Tarih;Evrak No;Hesap Kodu;Cari Kodu;Açıklama;Borç;Alacak',
    '10.12.2025;F-1;120.01;C1;Satış;500,00;',
    '20.12.2025;T-1;120.01;C1;Çek kapanışı;;150,00',
    '31.12.2025;99;120.01;C1;KAPANIŞ FİŞİ;;350,00',
  ]);
  const { report } = await owner.call('musteri.agingReport', {
    companyId,
    periodId,
    asOf: '2025-12-31',
    direction: 'alacak',
    accountPrefix: '120',
  });
  // 500 - 150 = 350. With the closing voucher counted the customer would owe nothing, and with the
  // cheque left out he would owe 500.
  expect(report?.totalBalance.value).toBe('350');
});

test.each([
  ['Fiş Türü', 'AÇILIŞ', 'KAPANIŞ'],
  ['Fiş Açıklaması', '2025 Açılış Fişi', '2025 Kapanış Fişi'],
])('a closing that only the column %s tells settles nobody', async (heading, opening, closing) => {
  const { core, owner, companyId, periodId } = await testCustomers();
  // The line's own description holds just the firm's name, so the kind of voucher has to be read
  // from the other column. Taken for a payment, the closing would bring the 600 down to zero.
  await importLedger(core, companyId, [
    `Tarih;Hesap Kodu;Satır Açıklaması;${heading};Borç;Alacak`,
    `01.01.2025;120.01;Çelik Yapı;${opening};600,00;`,
    `31.12.2025;120.01;Çelik Yapı;${closing};;600,00`,
  ]);
  const { report } = await owner.call('musteri.agingReport', { companyId, periodId, ...RECEIVABLES });
  expect(report).toMatchObject({ totalBalance: { value: '600', status: 'kesin' } });
});

test('the aging of a part of the year says so', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  // The report is asked for the very batch just loaded, so the uploads of the earlier calls don't
  // fill the gaps of the later ones.
  const aged = async (...lines: string[]) => {
    const { id: batchId } = await importLedger(core, companyId, ['Tarih;Hesap Kodu;Borç;Alacak', ...lines]);
    const { report } = await owner.call('musteri.agingReport', {
      companyId,
      periodId,
      batchId,
      asOf: '2025-12-31',
      direction: 'alacak',
      accountPrefix: '120',
    });
    return [report?.totalBalance.status, report?.rows[0]?.balance.status, report?.notes];
  };
  // The three files lack the end of the year, its beginning and nothing. A gap on either side
  // makes the total and the row partial and brings one note; the full year is exact and has none.
  expect(await aged('01.01.2025;120.01;1000;', '30.06.2025;120.01;500;')).toEqual([
    'kismi',
    'kismi',
    [expect.stringContaining('Muavin 30.06.2025 tarihine kadar')],
  ]);
  expect(await aged('01.07.2025;120.01;200;', '31.12.2025;120.01;;50')).toEqual([
    'kismi',
    'kismi',
    [expect.stringContaining('dönem başından (01.01.2025) başlamıyor')],
  ]);
  expect(await aged('01.01.2025;120.01;1000;', '31.12.2025;120.01;;50')).toEqual(['kesin', 'kesin', []]);
});

test('adat bears interest only with a rate', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  await importLedger(core, companyId, TEST_LEDGER);
  const adat = async (ratePercent: number | null) =>
    (
      await owner.call('musteri.adatReport', {
        companyId,
        periodId,
        year: 2025,
        accountPrefix: '131',
        ratePercent,
      })
    ).report;
  // 181 000 × 47.5 % / 365 = 235.55. The interest is an estimate, as its rate is the user's own
  // input.
  expect(await adat(47.5)).toMatchObject({
    totalAdat: { value: '181000' },
    totalInterest: { value: '235.55', status: 'tahmini' },
    rate: { sourceLabel: 'Kullanıcı girdisi: %47,5' },
  });
  // Without a rate the interest is null and not zero, which would read as a loan free of interest.
  expect((await adat(null))?.totalInterest.value).toBeNull();
});

test.each([
  ['opens on its first working day', ['02.01.2025;131.01;Açılış Fişi;1000;'], 'kesin', []],
  ['tells no opening', ['01.01.2025;131.01;Ödeme;1000;'], 'tahmini', [expect.stringContaining('açılış')]],
  ['begins in March', ['03.03.2025;131.01;Ödeme;1000;'], 'tahmini', [expect.stringContaining('03.03.2025')]],
])('the adat of a ledger that %s is exact only with the year’s opening', async (_, lines, status, notes) => {
  const { core, owner, companyId, periodId } = await testCustomers();
  // An entry on the last day lets the ledger reach the year's end, so the cases differ only in how
  // it begins.
  const last = '31.12.2025;131.01;Ödeme;1;';
  await importLedger(core, companyId, ['Tarih;Hesap Kodu;Açıklama;Borç;Alacak', ...lines, last]);
  const asked = { companyId, periodId, year: 2025, accountPrefix: '131', ratePercent: 50 };
  const { report } = await owner.call('musteri.adatReport', asked);
  // The first note is cut off and the rest compared. An opening on 2 January still counts as the
  // year's, whereas an entry on 1 January that isn't called an opening leaves the result an
  // estimate.
  expect([report?.totalAdat.status, report?.notes.slice(1)]).toEqual([status, notes]);
});

test('a loan that only the next month’s ledger carries forward makes the adat an estimate', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  const head = 'Tarih;Hesap Kodu;Hesap Adı;Açıklama;Borç;Alacak';
  const opened = ['01.01.2025;131.01;Ali;Açılış;1;', '01.01.2025;131.02;Can;Açılış;5;'];
  await importLedger(core, companyId, [head, ...opened, '31.08.2025;131.02;Can;Borç;1;']);
  // Ali's balance rises from 1 to 1.001 between the files without an entry that tells the day.
  // Can's 5 + 1 agree with the 6 carried on.
  const carried = ['01.09.2025;131.01;Ali;Devir;1001;', '01.09.2025;131.02;Can;Devir;6;'];
  await importLedger(core, companyId, [head, ...carried, '31.12.2025;131.02;Can;Borç;1;']);
  const asked = { companyId, periodId, year: 2025, accountPrefix: '131', ratePercent: 50 };
  const { report } = await owner.call('musteri.adatReport', asked);
  const statuses = report?.rows.map(({ key, adat }) => [key, adat.status]);
  // A row's days are exact only where the balances join, so Ali is estimated and Can is not. One
  // estimated row is enough to make the total an estimate.
  expect([statuses, report?.totalAdat.status]).toEqual([
    [
      ['131.01', 'tahmini'],
      ['131.02', 'kesin'],
    ],
    'tahmini',
  ]);
});

test.each(['tahsilatı', 'Gelen FAST'])(
  'an invoice is found by its number in the description of a voucher, and its payment (%s) stands for itself',
  async (paid) => {
    const { core, owner, companyId } = await testCustomers();
    const invoice = 'ABC2025000000001';
    // Both vouchers mention the invoice's number. If the payment were taken as part of the
    // invoice, 500 - 500 would leave nothing to match with the list.
    const book = await importLedger(core, companyId, [
      'Tarih;Fiş No;Hesap Kodu;Hesap Adı;Açıklama;Borç;Alacak',
      `10.09.2025;12;120.01;Çelik;${invoice} nolu fatura;500,00;`,
      `11.09.2025;13;120.01;Çelik;${invoice} ${paid};;500,00`,
    ]);
    const list = ['Tarih;Fatura No;Tutar', `10.09.2025;${invoice};500,00`];
    const other = await importLedger(core, companyId, list, { kind: 'fatura' });
    const batches = { companyId, bookBatchId: book.id, otherBatchId: other.id };
    const { report } = await owner.call('musteri.reconcileReport', batches);
    // The invoice goes by its own number instead of voucher 12, and the payment keeps the number
    // 13 of its voucher. As a payment can't be in a list of invoices, it is found in the books
    // alone.
    expect(report.lines).toMatchObject([
      { documentNo: '13', status: 'yalniz_defter', counterparty: 'Çelik' },
      { documentNo: invoice, status: 'eslesti' },
    ]);
  },
);

test('two suppliers’ invoices may bear one number', async () => {
  const { core, owner, companyId } = await testCustomers();
  const ali = '05.03.2025;GIB2025000000001;320.01;Ali Usta;;100,00';
  const bora = '07.03.2025;GIB2025000000001;320.02;Bora;;40,00';
  const load = (...lines: string[]) =>
    importLedger(core, companyId, ['Tarih;Evrak No;Hesap Kodu;Hesap Adı;Borç;Alacak', ...lines]);
  // The second file contains Ali's invoice and Bora's under the same number, the first only Ali's.
  const [book, other] = [await load(ali), await load(ali, bora)];
  const { report } = await owner.call('musteri.reconcileReport', {
    companyId,
    bookBatchId: book.id,
    otherBatchId: other.id,
  });
  // Matched by number alone, the two would be added to 140 and differ from the book's 100. Credits
  // are negative here, hence -4 000 and -10 000 minor units.
  expect(report.lines).toMatchObject([
    { status: 'yalniz_karsi', counterparty: 'Bora', otherMinor: -40_00 },
    { status: 'eslesti', counterparty: 'Ali Usta', otherMinor: -100_00 },
  ]);
});

test('a mirrored statement is reconciled by document, differences first, in one currency only', async () => {
  const { core, owner, companyId } = await testCustomers();
  const book = await importLedger(core, companyId, TEST_LEDGER);
  // The numbers are spelled otherwise than in the books: f 1 stands for F-1 and F/2 for F-2. F-8
  // is in the statement alone.
  const statement = [
    'Tarih;Fatura No;Cari Kodu;Tutar',
    '10.09.2025;f 1;C1;2.500,50',
    '20.12.2025;F/2;C1;690,00',
    '21.12.2025;F-8;C1;12,00',
  ];
  // The statement shows the other party's view, so its single amount is loaded as a credit and
  // must match a debit in the books.
  async function reconcile(lines: string[], currency: string) {
    const other = await importLedger(core, companyId, lines, {
      kind: 'fatura',
      amountSide: 'alacak',
      currency,
    });
    return owner.call('musteri.reconcileReport', {
      companyId,
      bookBatchId: book.id,
      otherBatchId: other.id,
      counterpartyCode: 'C1',
    });
  }
  const { report } = await reconcile(statement, 'TRY');
  // The differing amount comes first, then what either side has alone, and the matches last.
  expect(report.lines.map(({ documentNo, status }) => `${documentNo} ${status}`)).toEqual([
    'F-2 tutar_farki',
    'T-1 yalniz_defter',
    'F-4 yalniz_defter',
    'F-8 yalniz_karsi',
    'F-1 eslesti',
  ]);
  // F-2 is 700,25 in the books and 690,00 in the statement, which makes 10.25. Documents that one
  // side has alone are not part of this sum.
  expect(report.differenceAmount.value).toBe('10.25');
  // The note gives the days that the statement covers, from its first to its last line, because
  // documents outside them could not have been in it.
  expect(report.notes[1]).toMatch(
    /^Yalnız defterde görünen 2 belge \(toplam [\d.]+,\d\d\) .+\(10\.09\.2025 – 21\.12\.2025\) dışındadır/,
  );
  await expect(reconcile(statement.slice(0, 2), 'USD')).rejects.toThrow('Aynı para biriminde');
});

// In the books R-1 is a credit against two debits, while in each file it stands on the same side
// as the invoices. The first two files show the other party's view with the sides reversed, the
// third one's own.
test.each([
  [
    'a customer’s statement',
    'Tarih;Fatura No;Borç;Alacak',
    ['10.03.2025;F-1;;500', '11.03.2025;F-2;;300', '12.03.2025;R-1;;200'],
  ],
  [
    'his ledger with his code for us',
    'Tarih;Fatura No;Hesap Kodu;Borç;Alacak',
    ['10.03.2025;F-1;320.77;;500', '11.03.2025;F-2;320.77;;300', '12.03.2025;R-1;320.77;;200'],
  ],
  [
    'one’s own list',
    'Tarih;Fatura No;Hesap Kodu;Borç;Alacak',
    ['10.03.2025;F-1;120.01;500;', '11.03.2025;F-2;120.01;300;', '12.03.2025;R-1;120.01;200;'],
  ],
])('a return that was booked on the wrong side is a difference: %s', async (_, head, lines) => {
  const { core, owner, companyId } = await testCustomers();
  const book = await importLedger(core, companyId, [
    'Tarih;Fatura No;Hesap Kodu;Borç;Alacak',
    '10.03.2025;F-1;120.01;500;',
    '11.03.2025;F-2;120.01;300;',
    '12.03.2025;R-1;120.01;;200',
    '12.03.2025;F-9;120.02;9;',
  ]);
  // A file with an account column is loaded as a ledger, and the one without as a list of
  // invoices.
  const other = await importLedger(core, companyId, [head, ...lines], {
    kind: head.includes('Hesap') ? 'muavin' : 'fatura',
  });
  const { report } = await owner.call('musteri.reconcileReport', {
    companyId,
    bookBatchId: book.id,
    otherBatchId: other.id,
    counterpartyCode: '120.01',
  });
  // The two invoices match, so the file as a whole is turned the right way. The return is then
  // +200 against -200, a difference of 400; turning it by itself would hide the wrong booking. F-9
  // belongs to another counterparty and doesn't appear.
  expect(
    report.lines.map(({ documentNo, status, differenceMinor }) => [documentNo, status, differenceMinor]),
  ).toEqual([
    ['R-1', 'tutar_farki', 400_00],
    ['F-1', 'eslesti', 0],
    ['F-2', 'eslesti', 0],
  ]);
});

test('of a whole journal only the counterparties’ side is aged and held against their invoices', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  // Each line of voucher 5 names C1, also those for the revenue and the tax. Summed up by
  // counterparty, 120 - 100 - 20 would be zero. The bank line of voucher 6 names nobody.
  const book = await importLedger(core, companyId, [
    'Tarih;Yevmiye No;Belge No;Hesap Kodu;Cari Kodu;Borç;Alacak',
    '10.03.2025;5;F-1;120.01;C1;120;',
    '10.03.2025;5;F-1;600;C1;;100',
    '10.03.2025;5;F-1;391;C1;;20',
    '11.03.2025;6;D-1;102.01;;900;',
  ]);
  const other = await importLedger(
    core,
    companyId,
    ['Tarih;Fatura No;Cari Kodu;Tutar', '10.03.2025;F-1;C1;120'],
    { kind: 'fatura', amountSide: 'alacak' },
  );
  // With a code and without one, the entries are picked in different ways, and both must leave the
  // contra accounts out.
  for (const counterpartyCode of [null, 'C1']) {
    const { report } = await owner.call('musteri.reconcileReport', {
      companyId,
      bookBatchId: book.id,
      otherBatchId: other.id,
      counterpartyCode,
    });
    expect(report.lines).toMatchObject([{ documentNo: 'F-1', status: 'eslesti' }]);
  }
  const aging = await owner.call('musteri.agingReport', {
    companyId,
    periodId,
    ...RECEIVABLES,
    accountPrefix: '',
  });
  // The empty prefix lets all accounts in, and still the row holds the receivable of 120 alone.
  // The 900 on the bank account make no row either.
  expect(aging.report?.rows).toMatchObject([{ key: 'C1', balance: { value: '120' } }]);
});

test('among the receivables a supplier is no customer who has paid too much', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  await importLedger(core, companyId, [
    'Tarih;Belge No;Hesap Kodu;Borç;Alacak',
    '10.03.2025;F-1;120.01;120;',
    '11.03.2025;T-1;120.02;;5',
    '12.03.2025;A-1;320.01;;70',
  ]);
  // A later file with the suppliers alone tells nothing of the receivables.
  await importLedger(core, companyId, ['Tarih;Belge No;Hesap Kodu;Borç;Alacak', '13.03.2025;A-2;320.02;;9']);
  const all = { companyId, periodId, ...RECEIVABLES, accountPrefix: '' };
  // 120 - 5 = 115: the customer who paid too much stays in, as his account is one of the
  // receivables. With the supplier's 70 taken off as well it would be 45.
  expect((await owner.call('musteri.agingReport', all)).report).toMatchObject({
    rows: [{ key: '120.01' }, { key: '120.02' }],
    totalBalance: { value: '115' },
  });
});
