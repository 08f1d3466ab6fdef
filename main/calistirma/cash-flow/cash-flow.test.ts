/*
 * Checks the two cash flow statements of an analysis run: the direct one, built from bank
 * statement lines, and the indirect one, built from trial balances and, where there is one, an
 * uploaded ledger. Each test fills books of its own, starts a run and compares the totals that the
 * program's calls return. A run of 2024 comes before that of 2025 where the opening balances are
 * to come from it. Balances are given as strings in lira, while bank statements and stored ledger
 * entries count in hundredths, so 90_00 stands for 90.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { saveWithHistory } from '../../db/history/save.ts';
import { bankAccounts, banks } from '../../db/schema/index.ts';
import { insertLedgerEntries } from '../../db/stores/belge/ledger-entries.ts';
import { testAnalyses } from '../../testing/test-analyses.ts';
import { addBankStatement } from '../../testing/test-bank-statement.ts';
import { testFolder } from '../../testing/test-core.ts';

/**
 * The name is optional because only some tests depend on it: there it decides whether a debt
 * counts as a loan, a dividend or an ordinary payable.
 */
interface NamedBalance {
  accountCode: string;
  accountName?: string;
  debit?: string;
  credit?: string;
}

type Analyses = Awaited<ReturnType<typeof testAnalyses>>;
/**
 * The day is month and day only, as uploadLedger puts 2025 before it. The net amounts of one
 * voucher should add up to zero.
 */
type Posted = readonly [day: string, accountCode: string, net: number];

/** An uploaded ledger of 2025: what was debited, or credited below zero. */
function uploadLedger(
  { books, companyId }: Pick<Analyses, 'books' | 'companyId'>,
  posted: readonly Posted[],
  textOf: (day: string) => string,
): void {
  const { id } = books.ledger(companyId, 0, { periodStart: '2025-01-01', periodEnd: '2025-12-31' });
  // A net of -9 becomes a debit of 0 and a credit of 900, one of 20 a debit of 2000 and a credit
  // of 0.
  insertLedgerEntries(
    books.db,
    id,
    posted.map(([day, accountCode, net], rowNo) => ({
      rowNo,
      txDate: `2025-${day}`,
      accountCode,
      description: textOf(day),
      debitMinor: Math.max(net, 0) * 100,
      creditMinor: Math.max(-net, 0) * 100,
    })),
  );
}

/** What business, investments and financing brought, and their sum. */
async function flowsOf({ owner }: Pick<Analyses, 'owner'>, runId: string) {
  const { cashflow } = await owner.call('analiz.tablolar', { runId });
  // The order of the lines is part of what the tests check, since they compare the totals by
  // position.
  return cashflow.lines.filter(({ kind }) => kind === 'TOPLAM').map(({ current }) => current.value);
}

/** What business, investments and financing brought in 2025, and their sum, by balances whose accounts have names. */
async function totalsOf({ owner, books, companyId }: Analyses, rows: NamedBalance[]) {
  const periodId = books.period(companyId, 2025).id;
  // Balances are entered by hand here because the account names have to reach the analysis. The
  // run accepts warnings with a reason, so that such scant balances can still be analysed.
  const { id: trialBalanceId } = await owner.call('analizYukleme.elleGiris', { companyId, periodId, rows });
  const accepted = { acceptWarnings: true, warningReason: 'Deneme verisi' };
  const { id: runId } = await owner.call('analiz.baslat', { trialBalanceId, jobId: 'analiz', ...accepted });
  return flowsOf({ owner }, runId);
}

test('the direct cash flow reads the statements of the run’s period, with the classes that users set', async () => {
  const { owner, run, books, companyId } = await testAnalyses();
  await run(2024, [
    ['1021', '100'],
    ['500', '', '100'],
  ]);
  const { id: runId } = await run(2025, [
    ['1021', '160'],
    ['500', '', '100'],
    ['600', '', '60'],
  ]);
  // Without a statement the direct cash flow is not available, yet the cash at both ends is known
  // from the trial balances of the two years.
  expect(await owner.call('analiz.nakitAkimDogrudan', { runId })).toMatchObject({
    available: false,
    statementCount: 0,
    cash: { ledgerOpening: { value: '100' }, ledgerClosing: { value: '160' } },
  });

  // The statement opens with 100 and its lines add up to 90 - 20 - 7 - 3 = 60, so it closes with
  // the 160 of the trial balance. That is why no cash is left outside it at either end.
  addBankStatement(books.repo, companyId, 100_00, [
    { rowNo: 1, txDate: '2025-03-01', description: 'GELEN EFT', amountMinor: 90_00 },
    { rowNo: 2, txDate: '2025-03-02', description: 'Ofis kirası', amountMinor: -20_00 },
    { rowNo: 3, txDate: '2025-03-03', description: 'Kira', amountMinor: -7_00, flowClass: 'ORTAK' },
    { rowNo: 4, txDate: '2025-03-04', description: '?', amountMinor: -3_00 },
  ]);

  const view = await owner.call('analiz.nakitAkimDogrudan', { runId });
  // Business gets 90 - 20 - 3 = 67, the unclassified line included, and the line set to ORTAK
  // brings -7 to financing. The indirect statement has 60 for business, so the bridge has to
  // explain 7.
  expect(view).toMatchObject({
    available: true,
    status: 'kesin',
    statementCount: 1,
    unclassifiedCount: 1,
    overriddenCount: 1,
    activities: { isletme: { value: '67' }, finansman: { value: '-7' }, netDegisim: { value: '60' } },
    cash: { outsideOpening: { value: '0' }, outsideClosing: { value: '0' } },
    bridge: { available: true, rows: [{ indirect: { value: '60' }, difference: { value: '7' } }, {}, {}] },
  });
  // The third line also says rent, but the class that a user set wins over the text, so only the
  // 20 of the second line is counted here.
  expect(view.lines.find(({ flowClass }) => flowClass === 'KIRA')).toMatchObject({
    outflow: '-20',
    lineCount: 1,
  });

  const account = (label: string, ledgerCode: string) => {
    const bankId = saveWithHistory(banks, { name: label, shortName: label }, books.repo).id;
    saveWithHistory(bankAccounts, { companyId, bankId, label, currency: 'TRY', ledgerCode }, books.repo);
  };
  const statusWith = async () => (await owner.call('analiz.nakitAkimDogrudan', { runId })).status;
  // No balance stands on 102.2, so a missing statement for it leaves nothing out. Account 102.1 is
  // the 1021 of the trial balance, and without a statement of its own the result becomes partial.
  account('Sonra açılan', '102.2');
  expect(await statusWith()).toBe('kesin');
  account('Ekstresi eksik', '102.1');
  expect(await statusWith()).toBe('kismi');
});

test('a statement covers the days for which it was made, also those before its first and after its last movement', async () => {
  const { core, owner, run, books, companyId } = await testAnalyses();
  const { id: runId } = await run(2025, [
    ['102', '5'],
    ['500', '', '5'],
  ]);
  const bankId = saveWithHistory(banks, { name: 'Banka', shortName: 'Banka' }, books.repo).id;
  const account = { companyId, bankId, label: 'Vadesiz', currency: 'TRY' };
  const bankAccountId = saveWithHistory(bankAccounts, account, books.repo).id;
  const path = join(testFolder(), 'ekstre.csv');
  // The heading names the whole year, while the movements run from 2 January to 29 December.
  // Counted by movements alone, the statement would cover 362 days instead of 365.
  writeFileSync(
    path,
    'Tarih Aralığı: 01.01.2025 - 31.12.2025\nTarih;Açıklama;Tutar;Bakiye\n02.01.2025;Gelen;6;6\n29.12.2025;Kira;-1;5',
  );
  // The import takes its file from the shell's picks, so the path must be queued before the call
  // that opens it.
  core.shell.picks.push([path]);
  const picked = await owner.call('statementImport.open', {});
  // Apart from failing early, this narrows the result to the variant that has a token.
  if (picked.status !== 'ok') throw new Error(picked.status);
  await owner.call('statementImport.apply', { companyId, bankAccountId, token: picked.token });
  expect(await owner.call('analiz.nakitAkimDogrudan', { runId })).toMatchObject({
    status: 'kesin',
    coverage: { full: true, coveredAccountDays: 365 },
  });
});

test('money that only changed its account or currency is no operating cash, but a customer’s currency is', async () => {
  const { owner, run, books, companyId } = await testAnalyses();
  const { id: runId } = await run(2025, [
    ['102', '1'],
    ['500', '', '1'],
  ]);
  // The first three lines move the company's own money, one of them written without Turkish
  // letters. The next two also speak of buying currency, but bring money from customers, and the
  // last is a fee.
  const texts: [string, number][] = [
    ['DOVIZ SATIS 20.000 USD', 706_000_00],
    ['DÖVİZ ALIŞ 10.000 EUR KUR 35,30', -353_000_00],
    ['VİRMAN', -1_000_00],
    ['GELEN SWIFT USD DÖVİZ ALIŞ', 40_00],
    ['İHRACAT BEDELİ DÖVİZ ALIŞ', 5_00],
    ['DÖVİZ SATIŞ MASRAFI', -2_00],
  ];
  addBankStatement(
    books.repo,
    companyId,
    0,
    texts.map(([description, amountMinor], index) => ({
      rowNo: index + 1,
      txDate: '2025-03-01',
      description,
      amountMinor,
    })),
  );
  const { lines, ...view } = await owner.call('analiz.nakitAkimDogrudan', { runId });
  // Business has 40 + 5 - 2 = 43. Own accounts bring 706,000 - 353,000 - 1,000 = 352,000, which
  // counts in the net change but in no operating cash.
  expect(view).toMatchObject({
    unclassifiedCount: 1,
    activities: { isletme: { value: '43' }, netDegisim: { value: '352043' } },
  });
  expect(lines.find(({ key }) => key === 'KENDI_HESAPLAR')).toMatchObject({
    inflow: '706000',
    outflow: '-354000',
  });
});

test('a term deposit over the turn of the year is no operating cash, but the interest of one that came back is', async () => {
  const { owner, run, books, companyId } = await testAnalyses();
  const { id: runId } = await run(2025, [
    ['102', '1'],
    ['500', '', '1'],
  ]);
  // Each deposit that comes back brings 60 more than was put in, and the whole sum is deposited
  // again on the same day. The last one returns in 2026, outside the run's period, so its gain of
  // 70 must not be counted.
  const rows: [string, string, number][] = [
    ['2025-10-01', 'VADELİ HESAP AÇILIŞ', -2_000_00],
    ['2025-11-03', 'VADELİ HESAP KAPAMA', 2_060_00],
    ['2025-11-03', 'VADELİ HESAP AÇILIŞ', -2_060_00],
    ['2025-12-05', 'VADELİ HESAP KAPAMA', 2_120_00],
    ['2025-12-05', 'VADELİ HESAP AÇILIŞ', -2_120_00],
    ['2026-01-05', 'VADELİ HESAP KAPAMA', 2_190_00],
  ];
  addBankStatement(
    books.repo,
    companyId,
    3_000_00,
    rows.map(([txDate, description, amountMinor], index) => ({
      rowNo: index + 1,
      txDate,
      description,
      amountMinor,
    })),
  );
  const { activities } = await owner.call('analiz.nakitAkimDogrudan', { runId });
  // Interest of 60 + 60 = 120 is operating cash. The 2,120 still deposited at the year's end
  // lowers the net change to 120 - 2,120 = -2,000.
  expect(activities).toMatchObject({ isletme: { value: '120' }, netDegisim: { value: '-2000' } });
});

test('what is owed to a company that the program knows is borrowed money, though it stands among other debts', async () => {
  const analyses = await testAnalyses();
  // This makes the name known to the program before the run. The account below writes it in
  // capitals, so the match must not depend on letter case.
  analyses.books.company('Bora Lojistik');
  await analyses.run(2024, [
    ['102', '100'],
    ['500', '', '100'],
  ]);
  const rows = [
    { accountCode: '102', debit: '161' },
    { accountCode: '3361', accountName: 'BORA LOJİSTİK', credit: '40' },
    { accountCode: '3362', accountName: 'Cem Nakliyat', credit: '20' },
    { accountCode: '500', credit: '100' },
    { accountCode: '600', credit: '1' },
  ];
  // Both debts are new and stand under 336. The 40 owed to the known company is financing, while
  // the 20 owed to the other one joins the profit of 1 in business.
  expect(await totalsOf(analyses, rows)).toEqual(['21', '0', '40', '61']);
});

test('a whole year without one before asks for the founding day, as its company may have begun within it', async () => {
  const { owner, run, companyId } = await testAnalyses();
  const balances = [
    ['102', '1'],
    ['500', '', '1'],
  ] as const;
  const reason = async (runId: string) => (await owner.call('analiz.tablolar', { runId })).cashflow.reason;
  const reasonOf = async (year: number) => reason((await run(year, balances)).id);
  const { id } = await run(2025, balances);
  // With no 2024 to compare with, the cash flow gives a reason instead, and the founding day could
  // settle whether an earlier year is to be expected at all.
  expect(await reason(id)).toContain('kuruluş tarihini');
  await owner.call('denetim.yanitKaydet', {
    companyId,
    periodLabel: 'genel',
    kind: 'profil',
    payload: { foundedOn: '2025-02-05', sameOwnerCompanyCount: null, previousIzahRejected: 'bilinmiyor' },
  });
  // The finished run does not take up the new answer by itself: its reason now names the founding
  // day and asks to run the period again. The lookahead makes sure that it no longer asks for the
  // previous year.
  expect(await reason(id)).toMatch(/^(?!.*önceki yıl).*05\.02\.2025.*bu dönemi yeniden çalıştırın/);
  // A company founded in 2025 existed before 2027, so here the founding day cannot explain the
  // missing year.
  expect(await reasonOf(2027)).not.toContain('kuruluş tarihini');
});

test('a dividend that is still to be paid is no cash that business brought, wherever it is owed', async () => {
  const analyses = await testAnalyses();
  await analyses.run(2024, [
    ['102', '100'],
    ['500', '', '50'],
    ['570', '', '50'],
  ]);
  // The 50 of past profits on 570 has moved to a debt on 3361. No cash changed hands, so it may
  // appear neither as income of business nor as a payment to the owners; only the sale of 1
  // remains.
  const rows = [
    { accountCode: '102', debit: '101' },
    { accountCode: '3361', accountName: 'Ödenecek temettüler', credit: '50' },
    { accountCode: '500', credit: '50' },
    { accountCode: '600', credit: '1' },
  ];
  expect(await totalsOf(analyses, rows)).toEqual(['1', '0', '0', '1']);
});

test('what a partner owes on an account that a user marked as his is no money lent within the group', async () => {
  const { owner, run, companyId } = await testAnalyses();
  const mark = { companyId, accountCode: '1361', label: 'Ali Er', relation: 'ortak' } as const;
  // The mark has to be stored before the runs, as the accounts carry no names here that could tell
  // whose debt it is.
  await owner.call('uyum.iliskiliTarafEkle', { ...mark, expenseEffect: 'yok' });
  await run(2024, [
    ['102', '100'],
    ['500', '', '100'],
  ]);
  const rows = [
    ['102', '96'],
    ['1361', '5'],
    ['500', '', '100'],
    ['600', '', '1'],
  ] as const;
  const { id: runId } = await run(2025, rows);
  const { cashflow } = await owner.call('analiz.tablolar', { runId });
  const totals = cashflow.lines.filter(({ kind }) => kind === 'TOPLAM').map(({ current }) => current.value);
  // The 5 lent to the partner is financing, not an investment: 1 - 5 = -4, which is the fall of
  // cash from 100 to 96.
  expect(totals).toEqual(['1', '0', '-5', '-4']);
});

async function analysesWithLoan(): Promise<Analyses> {
  const analyses = await testAnalyses();
  await analyses.run(2024, [
    ['102', '100'],
    ['300', '', '60'],
    ['500', '', '40'],
  ]);
  return analyses;
}

test('an uploaded ledger tells what exchange rates added to own dollars and a loan, whatever their accounts are called', async () => {
  const analyses = await analysesWithLoan();
  // Both texts speak of exchange rates, but only the first is a mere valuation. The second is
  // money that was really collected, so it must stay in the cash of business.
  const texts: Record<string, string> = {
    '06-30': 'Vadeli USD hesap, alış kuruyla değerleme',
    '09-30': 'Kur farkı tahsilatı',
  };
  uploadLedger(
    analyses,
    [
      ['06-30', '102', 20],
      ['06-30', '300', -9],
      ['06-30', '646', -11],
      ['09-01', '102', 30],
      ['09-01', '600', -30],
      ['09-30', '102', 7],
      ['09-30', '646', -7],
    ],
    (day) => texts[day] ?? 'Satış',
  );
  const rows = [
    { accountCode: '102', debit: '157' },
    { accountCode: '300', credit: '69' },
    { accountCode: '500', credit: '40' },
    { accountCode: '600', credit: '30' },
    { accountCode: '646', credit: '18' },
  ];
  // Business has 30 from sales and 7 collected. The loan grew by 9 through valuation alone, so
  // financing is 0. The sum is 57 and not 37 because the 20 that the rate added to the company's
  // own cash belongs to none of the three.
  expect(await totalsOf(analyses, rows)).toEqual(['37', '0', '0', '57']);
});

// The loan grows by 9 in each case, and cash by 30. If the 9 is an exchange difference, business
// has 35 - 5 = 30 and nothing was borrowed; otherwise it has 35 - 14 = 21 and financing 9. The
// voucher's text decides first, so interest on a EUR loan stays interest; the loan's name counts
// only where the text is silent.
test.each<[text: string, loan: string, flows: string[]]>([
  ['Kredi kur değerlemesi', 'Yatırım kredisi', ['30', '0', '0', '30']],
  ['Mahsup fişi', 'EUR kredisi', ['30', '0', '0', '30']],
  ['Mahsup fişi', 'Yatırım kredisi', ['21', '0', '9', '30']],
  ['Faiz tahakkuku', 'EUR kredisi', ['21', '0', '9', '30']],
])('what an uploaded ledger adds to a loan against 780: %s, %s', async (description, accountName, flows) => {
  const analyses = await analysesWithLoan();
  const { books, companyId } = analyses;
  // The entries are inserted directly because uploadLedger passes on neither account names nor the
  // document numbers that keep the two vouchers of one day apart.
  const { id } = books.ledger(companyId, 0, { periodStart: '2025-01-01', periodEnd: '2025-12-31' });
  const entry = { txDate: '2025-12-31', documentNo: '7', description };
  insertLedgerEntries(books.db, id, [
    { ...entry, rowNo: 0, accountCode: '780', debitMinor: 900, creditMinor: 0 },
    { ...entry, rowNo: 1, accountCode: '300', accountName, debitMinor: 0, creditMinor: 900 },
    // Interest that was paid adds nothing to a loan.
    { ...entry, rowNo: 2, documentNo: '8', accountCode: '780', debitMinor: 500, creditMinor: 0 },
    { ...entry, rowNo: 3, documentNo: '8', accountCode: '102', debitMinor: 0, creditMinor: 500 },
  ]);
  const rows = [
    { accountCode: '102', debit: '130' },
    { accountCode: '300', accountName, credit: '69' },
    { accountCode: '500', credit: '40' },
    { accountCode: '600', credit: '35' },
    { accountCode: '780', debit: '14' },
  ];
  expect(await totalsOf(analyses, rows)).toEqual(flows);
});

// The first and third cases end 2025 with the same balances, 310 in cash and 90 on 570. Only the
// opening voucher tells them apart: opened with 290, cash grew by 20 and a note reports the gap of
// 10; opened with 300, the owners took 10.
test.each([
  ['less than last year ended with', 290, 0, 0, ['20', '0', '0', '20'], '10,00 ₺ daha düşük'],
  ['more than last year ended with', 310, 0, 0, ['20', '0', '0', '20'], '10,00 ₺ daha yüksek'],
  ['what last year ended with', 300, 10, 0, ['20', '0', '-10', '10'], null],
  ['that less its tax', 300, 0, 25, ['20', '0', '0', '20'], null],
])(
  'a ledger whose opening voucher holds %s tells that the owners took %3$d',
  async (_, opened, taken, tax, flows, told) => {
    const { owner, books, run } = await testAnalyses();
    const { companyId } = await run(2024, [
      ['102', '300'],
      ['500', '', '200'],
      ['590', '', '100'],
    ]);
    // Account 570 takes what is left so that the voucher adds up to zero: with 300 opened and a
    // tax of 25 it is credited with 75. Last year's profit of 100 is then merely split in two,
    // which calls for no note.
    const opening: Posted[] = [
      ['01-01', '102', opened],
      ['01-01', '370', -tax],
      ['01-01', '500', -200],
      ['01-01', '570', 200 + tax - opened],
    ];
    uploadLedger({ books, companyId }, opening, () => 'Açılış fişi');
    const { id: runId } = await run(2025, [
      ['102', `${opened - taken + 20}`],
      ['370', '', `${tax}`],
      ['500', '', '200'],
      ['570', '', `${opened - taken - tax - 200}`],
      ['600', '', '20'],
    ]);
    const { cashflow } = await owner.call('analiz.tablolar', { runId });
    const totals = cashflow.lines.filter(({ kind }) => kind === 'TOPLAM').map(({ current }) => current.value);
    expect(totals).toEqual(flows);
    const note = cashflow.comments.find((text) => text.includes('önceki yılın kapanış mizanından farklı'));
    // Where nothing is to be told, the expected value is null, so the case also fails if a note
    // appears.
    expect(note ?? null).toEqual(told && expect.stringContaining(told));
  },
);

test('the cash flow of a client’s first year begins with the opening voucher of its ledger', async () => {
  const { owner, books, companyId, run } = await testAnalyses();
  // There is no run of 2024 here, so the opening 300 can only come from this voucher: 320 - 300 =
  // 20.
  const opening: Posted[] = [
    ['01-01', '102', 300],
    ['01-01', '500', -300],
  ];
  uploadLedger({ books, companyId }, opening, () => 'Açılış fişi');
  const { id: runId } = await run(2025, [
    ['102', '320'],
    ['500', '', '300'],
    ['600', '', '20'],
  ]);
  const { cashflow } = await owner.call('analiz.tablolar', { runId });
  expect(cashflow.lines.at(-1)?.current.value).toBe('20');
});

const lift = [
  ['03-20', '253', 600],
  ['03-20', '191', 120],
  ['03-20', '320', -720],
] as const;
/**
 * These entries go into every case. The goods of 400 are owed on the same 320 as the machine, so
 * the balance of that account alone cannot tell which debt was paid.
 */
const trade = [
  ['02-01', '102', 1],
  ['02-01', '600', -1],
  ['03-05', '153', 400],
  ['03-05', '320', -400],
] as const;

// Only what was paid for the machine is an investment, and its tax of 120 belongs to business.
// Paid in full, that is 1 - 120 = -119 and -600; with 240 paid, a third of 720, it is 1 - 40 = -39
// and -200. A note that replaces the debt is no payment, and a sale on credit brings no cash yet,
// whatever its gain.
test.each([
  ['is still owed', [...lift], ['1', '0', '0', '1']],
  ['was paid', [...lift, ['04-20', '320', 720], ['04-20', '102', -720]], ['-119', '-600', '0', '-719']],
  [
    'was paid by a third',
    [...lift, ['04-20', '320', 240], ['04-20', '102', -240]],
    ['-39', '-200', '0', '-239'],
  ],
  ['gave place to a note', [...lift, ['04-20', '320', 720], ['04-20', '321', -720]], ['1', '0', '0', '1']],
  [
    'was sold on credit with its gain on an account without a name',
    [
      ['03-20', '253', 600],
      ['03-20', '102', -600],
      ['10-05', '1201', 900],
      ['10-05', '391', -150],
      ['10-05', '253', -600],
      ['10-05', '679', -150],
    ],
    ['1', '-600', '0', '-599'],
  ],
  [
    'stands in one voucher with the goods of others',
    [
      ['03-05', '253', 600],
      ['03-05', '191', 120],
      ['03-05', '3201', -720],
    ],
    ['1', '0', '0', '1'],
  ],
  [
    'was sold again in one voucher with goods',
    [
      ['03-20', '253', 600],
      ['03-20', '102', -600],
      ['10-05', '1201', 600],
      ['10-05', '253', -600],
      ['10-05', '120', 900],
      ['10-05', '600', -900],
    ],
    ['1', '-600', '0', '-599'],
  ],
] as const)(
  'a machine bought on an account with other debts is no payment before it is paid: it %s',
  async (_, posted, flows) => {
    const { owner, books, companyId, run } = await testAnalyses();
    await run(2024, [
      ['102', '1000'],
      ['320', '', '300'],
      ['500', '', '700'],
    ]);
    const entries = [...trade, ...posted];
    // Entries of one day share their text and so read as one voucher. This is how the machine of
    // 03-05 comes to stand together with the goods bought that day.
    uploadLedger({ books, companyId }, entries, (day) => `Fiş ${day}`);
    const balances = new Map([
      ['102', 1000],
      ['320', -300],
      ['500', -700],
    ]);
    // The balances of 2025 are last year's plus all postings, so trial balance and ledger agree by
    // construction. Once the machine is paid, cash is 1000 + 1 - 720 = 281.
    for (const [, code, net] of entries) balances.set(code, (balances.get(code) ?? 0) + net);
    const rows = Array.from(balances, ([code, net]) =>
      net < 0 ? ([code, '', `${-net}`] as const) : ([code, `${net}`] as const),
    );
    const { id: runId } = await run(2025, rows);
    expect(await flowsOf({ owner }, runId)).toEqual(flows);
  },
);
