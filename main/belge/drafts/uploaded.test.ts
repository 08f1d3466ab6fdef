/*
 * Loads files through the router, as the window would, and checks the drafts and what is derived
 * from them. Most tests follow one path: create a company and a period, put a picked file before
 * the shell, open it for a token, and make a draft with that token. Some go on to the analysis and
 * wait for the derivation queue before they read the tax estimates. The figures are small and
 * balance by hand, so a changed expectation can be recalculated from the rows.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { fiscalYears } from '#shared/sirket/periods/fiscal-year.ts';
import { workbookFile } from '#workers/parse/testing/sample-files.ts';
import { turetmeKuyruguOf } from '../../calistirma/derivation/queue/queue.ts';
import { heldPeriod } from '../../db/stores/analiz/held-period.ts';
import { testBooks } from '../../testing/test-books.ts';
import { testCore, testFolder } from '../../testing/test-core.ts';
import { pickLines, uploadLines } from '../../testing/test-picked-file.ts';

/**
 * Balances for any amount, so two files can differ in nothing but their figure.
 */
const mizan = (amount: number) => `Hesap Kodu;Hesap Adı;Borç;Alacak
100;Kasa;${amount};0
500;Sermaye;0;${amount}
`;

test('an opened file gives drafts for several periods; a wizard replaces its draft of another file or the same period', async () => {
  const core = await testCore();
  const books = testBooks(core.database);
  const companyId = books.company('ADA').id;
  const [last, current] = [books.period(companyId, 2024).id, books.period(companyId, 2025).id];
  const owner = await core.signedIn('sahip');
  // Puts the path among the shell's picks before the call, which takes it as the user's choice. A
  // file that does not open gives an empty token, so the next call fails.
  const open = async (amount: number) => {
    const file = join(testFolder(), 'mizan.csv');
    writeFileSync(file, mizan(amount));
    core.shell.picks.push([file]);
    const opened = await owner.call('analizYukleme.dosyaAc', { companyId, kind: 'dosya', jobId: 'a' });
    return opened.status === 'ok' ? opened.session.token : '';
  };
  const draft = (token: string, periodId: string) =>
    owner.call('analizYukleme.taslakOlustur', { token, companyId, periodId, wizardId: 'w' });

  // The first two drafts come from one file for two periods, so both stay. The second file then
  // replaces both: one for its period, the other for its file.
  const first = await open(5);
  await draft(first, current);
  await draft(first, last);
  await draft(await open(7), current);
  const listed = await owner.call('analizYukleme.liste', { companyId });
  // The latest comes first: the draft of the second file is alone in not being rejected.
  expect(listed.map(({ periodId, status }) => [periodId, status === 'reddedildi'])).toEqual([
    [current, false],
    [last, true],
    [current, true],
  ]);

  const otherCompany = books.period(books.company('BOR').id, 2025);
  // The token belongs to a session of the first company, so readUploaded refuses it before
  // anything is read for the second.
  const elsewhere = { companyId: otherCompany.companyId, periodId: otherCompany.id, token: first };
  await expect(owner.call('analizYukleme.taslakOlustur', elsewhere)).rejects.toThrow('başka bir şirket');
});

test('a wizard takes two years from the sheets of one file', async () => {
  const core = await testCore();
  const books = testBooks(core.database);
  const companyId = books.company('ADA').id;
  const owner = await core.signedIn('sahip');
  // The amount tells the sheets apart later: 5 for 2024 and 7 for 2025.
  const sheet = (amount: number) => [
    ['Hesap Kodu', 'Hesap Adı', 'Borç Bakiye', 'Alacak Bakiye'],
    ['100', 'Kasa', amount, 0],
    ['500', 'Sermaye', 0, amount],
  ];
  const file = join(testFolder(), 'mizan.xlsx');
  writeFileSync(file, workbookFile({ 2024: sheet(5), 2025: sheet(7) }));
  core.shell.picks.push([file]);
  const opened = await owner.call('analizYukleme.dosyaAc', { companyId, kind: 'dosya', jobId: 'a' });
  const token = opened.status === 'ok' ? opened.session.token : '';
  // One token serves both years. As the file has two sheets, it is read again for each period, and
  // the sheet of that year is taken. The second draft leaves the first in place, since file and
  // wizard are the same and the period is another.
  for (const year of [2025, 2024]) {
    const periodId = books.period(companyId, year).id;
    await owner.call('analizYukleme.taslakOlustur', { token, companyId, periodId, wizardId: 'w' });
  }
  const listed = await owner.call('analizYukleme.liste', { companyId });
  // 2024 was loaded last and so is listed first, with its 5 lira.
  expect(listed.map(({ status, totalDebitMinor }) => [status, totalDebitMinor])).toEqual([
    ['taslak', 5_00],
    ['taslak', 7_00],
  ]);
});

test('books in millions of lira stay exact to the kuruş, so that they still agree', async () => {
  const core = await testCore();
  const books = testBooks(core.database);
  const { companyId, id: periodId } = books.period(books.company('ADA').id, 2025);
  const owner = await core.signedIn('sahip');
  const file = join(testFolder(), 'mizan.xlsx');
  // The debits add up to 6.789012 only with all their decimals. Times a million this is
  // 6,789,012.00 lira on both sides, or 678,901,200 kuruş.
  const rows = [
    ['Hesap Kodu', 'Hesap Adı', 'Borç Bakiye', 'Alacak Bakiye'],
    ['100', 'Kasa', 1.23456789, 0],
    ['120', 'Alıcılar', 5.55444411, 0],
    ['500', 'Sermaye', 0, 6.789012],
  ];
  writeFileSync(file, workbookFile({ Mizan: rows }));
  core.shell.picks.push([file]);
  const opened = await owner.call('analizYukleme.dosyaAc', { companyId, kind: 'dosya', jobId: 'a' });
  const token = opened.status === 'ok' ? opened.session.token : '';
  expect(
    await owner.call('analizYukleme.taslakOlustur', { token, companyId, periodId, scale: '1000000' }),
  ).toMatchObject({ totalDebitMinor: 678_901_200, totalCreditMinor: 678_901_200 });
});

test('what a program prints of a quarter adds up since the year began, unless the equity took the result', async () => {
  const core = await testCore({ now: '2027-02-01T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  // monthsOf reads this variable at the time of its call, so a new value moves the later loads to
  // another company.
  let { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  // Creates the period, loads the lines into it with a capital of 400, and returns the number of
  // months that the books are held to cover, which may exceed the months of the period.
  const monthsOf = async (startDate: string, endDate: string, interimMonths: number, lines: string[]) => {
    const days = { year: 2026, interimMonths, startDate, endDate };
    const { id: periodId } = await owner.call('periods.create', { companyId, ...days });
    pickLines(core, ['Hesap Kodu;Hesap Adı;Borç Bakiye;Alacak Bakiye', '500;Sermaye;0;400', ...lines]);
    const file = { companyId, kind: 'dosya', jobId: 'is' } as const;
    const opened = await owner.call('analizYukleme.dosyaAc', file);
    const token = opened.status === 'ok' ? opened.session.token : '';
    const { id } = await owner.call('analizYukleme.taslakOlustur', { companyId, periodId, token });
    return heldPeriod(core.database.db, id).interimMonths;
  };
  // The bank's 790 is the capital of 400, the 300 that went into equity and new sales of 90.
  const own = ['102;Bankalar;790;0', '570;Kârlar;0;300', '600;Satışlar;0;90'];
  // The order matters, as the later loads are compared with the half year. Sales of 360 go on from
  // its 300, so the third quarter counts nine months since January. In `own` the 300 has moved to
  // equity and sales begin again at 90, so July and August stand for themselves.
  expect([
    await monthsOf('2026-01-01', '2026-06-30', 6, ['102;Bankalar;700;0', '600;Satışlar;0;300']),
    await monthsOf('2026-07-01', '2026-09-30', 3, ['102;Bankalar;760;0', '600;Satışlar;0;360']),
    await monthsOf('2026-07-01', '2026-08-31', 2, own),
  ]).toEqual([6, 9, 2]);

  // A client who is taken over in December: his first books hold results of earlier years.
  companyId = (await owner.call('companies.create', { code: 'BAL', name: 'Bal' })).id;
  // The same lines as above, but with no earlier period of 2026 in which the 300 was a result. The
  // equity then says nothing about this year, and December counts twelve months.
  expect(await monthsOf('2026-12-01', '2026-12-31', 1, own)).toBe(12);

  // Books from November on are those of a new office, unless the equity took the result: then a liquidation began.
  for (const [code, lines, months, quarters] of [
    ['CAN', ['102;Bankalar;800;0', '600;Satışlar;0;400'], 12, 4],
    ['DAL', ['102;Bankalar;800;0', '590;Kâr;0;300', '600;Satışlar;0;100'], 2, 1],
  ] as const) {
    companyId = (await owner.call('companies.create', { code, name: code })).id;
    await monthsOf('2026-01-01', '2026-10-31', 10, ['102;Bankalar;700;0', '600;Satışlar;0;300']);
    // The rows are readonly through `as const`, while monthsOf takes a plain array, hence the
    // copy.
    expect(await monthsOf('2026-11-01', '2026-12-31', 2, [...lines])).toBe(months);
    const asked = { companyId, arac: 'geciciVergi', yil: 2026 } as const;
    expect((await owner.call('vergiHesap.oneriler', asked)).ceyrekler).toHaveLength(quarters);
    // The window asks which of two fiscal years of one name is meant.
    const periods = await owner.call('periods.list', { companyId });
    // With twelve months the two periods do not close a year of their own. After the break both
    // do, which makes two fiscal years named 2026.
    expect(periods.filter(fiscalYears(periods).closesYear)).toHaveLength(months === 12 ? 0 : 2);
  }
});

// The turnovers hold the bank, the VAT, the tax and the capital, as debit and credit; the balances
// are the same in each case. In the first, sales turn over 100 against a balance of 500, so the
// movement is that of May and the VAT is 20. In the second, turnover and balance are both 500, so
// the VAT of 100 belongs to the year so far. The contractor has 150 of 800 in account 350 and no
// sales account at all.
test.each([
  ['its own', ['120;0', '0;20', '0;0', '0;0'], ['600;Satışlar;0;100;0;500'], '2026-05'],
  ['all months’', ['1000;0', '80;100', '0;80', '0;400'], ['600;Satışlar;0;500;0;500'], '2026'],
  // Nothing is sold until the work is finished.
  [
    'a contractor’s own',
    ['120;0', '0;20', '0;0', '0;0'],
    ['350;Hakediş bedelleri;0;150;0;800', '740;Hizmet üretim maliyeti;50;0;300;0'],
    '2026-05',
  ],
])(
  'a month’s trial balance with %s turnovers tells the VAT of those',
  async (_whose, turnovers, works, periodLabel) => {
    const [bank, vat, tax, capital] = turnovers;
    const core = await testCore({ turetme: true, seeded: true, now: '2026-06-05T09:00:00Z' });
    const owner = await core.signedIn('sahip');
    const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
    // A period of one month, although the balances reach back to earlier months.
    const days = { year: 2026, interimMonths: 1, startDate: '2026-05-01', endDate: '2026-05-31' };
    const { id: periodId } = await owner.call('periods.create', { companyId, ...days });
    pickLines(core, [
      'Hesap Kodu;Hesap Adı;Borç;Alacak;Borç Bakiye;Alacak Bakiye',
      `102;Bankalar;${bank};1000;0`,
      `391;Hesaplanan KDV;${vat};0;20`,
      `360;Ödenecek Vergi;${tax};0;80`,
      `500;Sermaye;${capital};0;400`,
      ...works,
    ]);
    const opened = await owner.call('analizYukleme.dosyaAc', { companyId, kind: 'dosya', jobId: 'is' });
    const token = opened.status === 'ok' ? opened.session.token : '';
    const { id } = await owner.call('analizYukleme.taslakOlustur', { companyId, periodId, token });
    // These books may bring warnings, which would hold up the analysis unless they are accepted
    // with a reason.
    const accepted = { acceptWarnings: true, warningReason: 'Kontrol edildi' };
    await owner.call('analiz.baslat', { trialBalanceId: id, jobId: 'is', ...accepted });
    // The estimates come from the derivation queue, so it has to be idle before they are listed.
    await turetmeKuyruguOf(core.database.db)?.bosta();
    const estimates = await owner.call('beyanname.liste', { companyId, kinds: ['kdv1'] });
    // An array also has to match in length, so a second estimate would fail the test.
    expect(estimates).toMatchObject([{ periodLabel }]);
    // Nothing proves that they are all months’: the VAT may be that of this month.
    const doubt = estimates[0]?.turetme?.notlar.some((note) => note.includes('yalnız defterin kendi ayları'));
    // The doubt is noted just where the estimate is labelled with the year.
    expect(doubt).toBe(periodLabel === '2026');
  },
);

// The rows are bank, withheld tax, VAT and sales, then customers. What the second quarter opens
// with is taken off: sales of 270 less 180 leave 90, and tax of 50 less 20 leaves 30. Turnovers
// since January could not shrink, yet in the first case the bank's debit falls from 900 to 800. In
// the second case the main accounts all grow, customers together from 170 to 205, and only single
// customers fall, from 90 to 5 and from 80 to 0.
test.each([
  {
    proof: 'main accounts',
    quarters: [
      ['900;300;600;0', '40;60;0;20', '100;100;0;0', '0;180;0;180'],
      ['800;100;700;0', '20;50;0;30', '50;50;0;0', '0;270;0;270'],
    ],
    own: { vat: 50_00, base: 90_00, withheld: 30_00 },
  },
  {
    proof: 'customers',
    quarters: [
      ['700;100;600;0', '10;30;0;20', '40;40;0;0', '0;180;0;180', '90;90;0;0', '80;80;0;0', '0;0;0;0'],
      ['800;120;680;0', '20;65;0;45', '50;50;0;0', '0;235;0;235', '5;5;0;0', '0;0;0;0', '200;200;0;0'],
    ],
    own: { vat: 50_00, base: 55_00, withheld: 45_00 },
  },
])(
  'a quarter whose turnovers begin with its opening balances, as its $proof prove, tells its own taxes',
  async ({ quarters, own }) => {
    const core = await testCore({ turetme: true, seeded: true, now: '2026-07-05T09:00:00Z' });
    const owner = await core.signedIn('sahip');
    const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
    const spans = [
      { startDate: '2026-01-01', endDate: '2026-03-31' },
      { startDate: '2026-04-01', endDate: '2026-06-30' },
    ];
    // Both quarters are loaded and analysed before the queue is awaited, since the second is
    // judged by the first.
    for (const [index, span] of spans.entries()) {
      const [bank, tax, vat, sales, ...customers] = quarters[index] ?? [];
      const days = { year: 2026, interimMonths: 3, ...span };
      const { id: periodId } = await owner.call('periods.create', { companyId, ...days });
      // Customers get the codes 120.00, 120.01 and so on by their place, so one place has to mean
      // the same customer in both quarters. The case without customers adds no such lines.
      pickLines(core, [
        'Hesap Kodu;Hesap Adı;Borç;Alacak;Borç Bakiye;Alacak Bakiye',
        `102;Bankalar;${bank}`,
        ...customers.map((amounts, place) => `120.0${place};Müşteri ${place};${amounts}`),
        `360.01;Ücret stopajı;${tax}`,
        `391;Hesaplanan KDV;${vat}`,
        '500;Sermaye;0;400;0;400',
        `600;Satışlar;${sales}`,
      ]);
      const opened = await owner.call('analizYukleme.dosyaAc', { companyId, kind: 'dosya', jobId: 'is' });
      const token = opened.status === 'ok' ? opened.session.token : '';
      const { id } = await owner.call('analizYukleme.taslakOlustur', { companyId, periodId, token });
      const accepted = { acceptWarnings: true, warningReason: 'Kontrol edildi' };
      await owner.call('analiz.baslat', { trialBalanceId: id, jobId: 'is', ...accepted });
    }
    await turetmeKuyruguOf(core.database.db)?.bosta();
    const returns = await owner.call('beyanname.liste', { companyId, kinds: ['kdv1', 'muhtasar'] });
    // The first quarter has estimates too, which are not compared here.
    const second = returns.filter(({ periodLabel }) => periodLabel === '2026-Q2');
    expect(Object.fromEntries(second.map(({ kind, totals }) => [kind, totals]))).toMatchObject({
      kdv1: { hesaplananMinor: own.vat, matrahMinor: own.base },
      muhtasar: { toplamMinor: own.withheld },
    });
  },
);

test('a half year whose turnovers are those of its last months tells their taxes, or that the first months lack', async () => {
  const core = await testCore({ turetme: true, seeded: true, now: '2026-07-05T09:00:00Z' });
  const owner = await core.signedIn('sahip');
  // Each row starts with its months as text, followed by the amounts of bank, VAT, tax and sales.
  // The capital has a balance of 400 without turnover, as an opening balance that the turnovers
  // leave out.
  const estimateOf = async (code: string, quarters: string[][]) => {
    const { id: companyId } = await owner.call('companies.create', { code, name: code });
    for (const [months, bank, vat, tax, sales] of quarters) {
      const days = { year: 2026, interimMonths: Number(months) };
      const { id: periodId } = await owner.call('periods.create', { companyId, ...days });
      await uploadLines(core, { companyId, periodId }, [
        'Hesap Kodu;Hesap Adı;Borç;Alacak;Borç Bakiye;Alacak Bakiye',
        `102;Bankalar;${bank}`,
        `391;Hesaplanan KDV;${vat}`,
        `360.01;Ödenecek KDV;${tax}`,
        '500;Sermaye;0;0;0;400',
        `600;Satışlar;${sales}`,
      ]);
    }
    await turetmeKuyruguOf(core.database.db)?.bosta();
    const [estimate] = await owner.call('beyanname.liste', { companyId, kinds: ['kdv1'] });
    // Without an estimate this and the other values are undefined, which fails the comparison
    // below.
    const isLacking = estimate?.turetme?.notlar.some((note) => note.includes('yalnız son aylarını'));
    return [estimate?.periodLabel, estimate?.totals.hesaplananMinor, isLacking];
  };
  // The half year turns over sales of 300 against a balance of 400, and the missing 100 are those
  // of the first quarter. Its VAT of 60 is thus that of April to June.
  const first = ['3', '120;0;520;0', '20;20;0;0', '0;20;0;20', '0;100;0;100'];
  const half = ['6', '360;20;860;0', '60;60;0;0', '20;60;0;60', '0;300;0;400'];
  // With the first quarter loaded, the 60 lira can be given to the second. Without it they stay
  // under the year, with a note that the turnovers cover the last months alone.
  expect(await estimateOf('ADA', [first, half])).toEqual(['2026-Q2', 60_00, false]);
  expect(await estimateOf('BAL', [half])).toEqual(['2026', 60_00, true]);
});

test('a balance sheet and an income statement from two files are one when both have the same result', async () => {
  const core = await testCore();
  const books = testBooks(core.database);
  const { companyId, id: periodId } = books.period(books.company('ADA').id, 2025);
  const owner = await core.signedIn('sahip');
  // Returns the groups in the draft and whether the check on the other statement passed, or
  // undefined when there was no such check.
  const groupsAfter = async (lines: string[]) => {
    const trialBalanceId = await uploadLines(core, { companyId, periodId }, ['KALEMLER;TUTAR', ...lines]);
    const { groups, uploadChecks } = await owner.call('analizYukleme.taslak', { trialBalanceId });
    // The next file finds this one only once it is analysed, because withOtherStatement passes
    // over mere drafts.
    await owner.call('analiz.baslat', {
      trialBalanceId,
      jobId: 'b',
      acceptWarnings: true,
      warningReason: 'Deneme',
    });
    const other = uploadChecks.find(({ code }) => code === 'DIGER_TABLO');
    return [groups.map(({ groupCode }) => groupCode).join(' '), other?.passed];
  };
  const assets = ['AKTİF', 'Kasa;20', 'Bankalar;130'];
  // Assets of 150 stand against 70, 120 and a loss of 40, so the sheet balances with -40.
  const balanceSheet = (result: string) => [...assets, 'PASİF', 'Satıcılar;70', 'Sermaye;120', result];
  const income = [
    'Yurtiçi Satışlar;500',
    'Satılan Ticari Mallar Maliyeti (-);400',
    'Genel Yönetim Giderleri (-);130',
  ];
  const loss = [...income, 'Finansman Giderleri (-);10', 'DÖNEM NET KARI VEYA ZARARI;-40'];
  // The calls run in order and build on one another. The first balance sheet finds nothing
  // earlier. The income statement then joins it, as both results are -40. The third load takes the
  // income statement from that joined upload. The last one has -50 against -40, so it stays alone
  // with a warning.
  expect([
    await groupsAfter(balanceSheet('Dönem Net Zararı (-);-40')),
    await groupsAfter(loss),
    await groupsAfter(balanceSheet('Dönem Net Zararı (-);-40')),
    await groupsAfter(income.concat('Finansman Giderleri (-);20', 'DÖNEM NET KARI VEYA ZARARI;-50')),
  ]).toEqual([
    ['10 32 50 59', undefined],
    ['10 32 50 59 60 62 63 66 69', true],
    ['10 32 50 59 60 62 63 66 69', true],
    ['60 62 63 66 69', false],
  ]);
});

// A title's end counts if it is not after the day of loading; otherwise the last finished month is
// assumed. On 8 November the file name still points to September instead of October, but in
// January 2027 a title until 31 December outweighs a name with November. On 30 January no month of
// the year is finished, so January's own end is assumed. Once the year is over, the period's end
// needs no assumption.
test.each<[string, string, string, boolean, string?]>([
  ['2026-02-10', 'Tarih Aralığı : 01/01/2026-31/01/2026', '2026-01-31', false],
  ['2026-02-10', 'Tarih Aralığı : 01/01/2026-09/02/2026', '2026-02-09', false],
  ['2026-02-10', 'Tarih Aralığı : 01/01/2026-31/12/2026', '2026-01-31', true],
  ['2026-10-10', 'MİZAN', '2026-09-30', true],
  ['2026-11-08', 'MİZAN', '2026-09-30', true, 'Eylül mizan.csv'],
  ['2027-01-10', 'Tarih Aralığı : 01/01/2026-31/12/2026', '2026-12-31', false, 'Kasım mizan.csv'],
  ['2026-01-30', 'MİZAN', '2026-01-31', true],
  ['2026-12-10', 'MİZAN', '2026-11-30', true],
  ['2026-12-10', 'Tarih Aralığı : 01/01/2026-31/12/2026', '2026-11-30', true],
  ['2027-01-10', 'MİZAN', '2026-12-31', false],
])('loaded on %s into the year’s period, a trial balance titled “%s” goes until %s', async (...given) => {
  const [day, title, end, isAssumed, fileName] = given;
  const core = await testCore({ now: `${day}T09:00:00.000Z` });
  const books = testBooks(core.database);
  const { companyId, id: periodId } = books.period(books.company('ADA').id, 2026);
  // The title stands above the heading, where the reading looks for its dates.
  const lines = [title, ...mizan(5).trim().split('\n')];
  const id = await uploadLines(core, { companyId, periodId }, lines, fileName);
  const { uploadChecks } = await core.request('analizYukleme.taslak', { trialBalanceId: id });
  expect(heldPeriod(core.database.db, id).endDate).toBe(end);
  // The check goes with an assumed day, so a day taken from the title has to come without it.
  expect(uploadChecks.some(({ code }) => code === 'SON_GUN')).toBe(isAssumed);
});

// The open books before have sales of 500 and costs of 300 and 100, so a result of 100. Closed
// books get that income statement if they agree with it: 100 in 590, or 75 there and 25 of tax. An
// open 691, or 90 without turnovers to explain it, leaves the first three figures empty. In the
// corrected case the turnovers themselves give the 90: 500 less 300 and 110.
test.each([
  ['its result', '590/0/100', ['500', '100', '100', '100']],
  ['what its tax left', '590/0/75 370/0/25', ['500', '100', '75', '75']],
  ['its tax still open', '590/0/100 370/0/25 691/25/0', [undefined, undefined, undefined, '100']],
  ['its result on the way', '600/500/500 690/400/500', ['500', '100', '100', '100']],
  [
    'a result that was corrected since',
    '590/0/90 257/0/10 600/500/500 621/300/300 632/110/110',
    ['500', '90', '90', '90'],
  ],
  ['another result', '590/0/90 320/0/10', [undefined, undefined, undefined, '90']],
])('the closed books of a year with %s', async (_, closing, expected) => {
  const core = await testCore();
  const books = testBooks(core.database);
  const { companyId, id: periodId } = books.period(books.company('ADA').id, 2025);
  const owner = await core.signedIn('sahip');
  /** Of accounts with their turnovers: “600/0/500”. */
  const resultsOf = async (accounts: string) => {
    // Bank and capital are in each upload, so a case lists just what differs.
    const lines = `102/600/0 500/0/500 ${accounts}`.split(' ').map((account) => {
      const [code, debit = 0, credit = 0] = account.split('/').map(Number);
      // The balance is the surplus of the larger side. A closed account such as “600/500/500”
      // keeps its turnovers and has a balance of zero on both sides.
      return [code, code, debit, credit, Math.max(0, debit - credit), Math.max(0, credit - debit)].join(';');
    });
    const heading = 'Hesap Kodu;Hesap Adı;Borç;Alacak;Borç Bakiye;Alacak Bakiye';
    const trialBalanceId = await uploadLines(core, { companyId, periodId }, [heading, ...lines]);
    const accepted = { acceptWarnings: true, warningReason: 'Deneme' };
    const run = await owner.call('analiz.baslat', { trialBalanceId, jobId: 'b', ...accepted });
    const { incomeStatement, balanceSheet } = await owner.call('analiz.tablolar', { runId: run.id });
    const all = [...incomeStatement.lines, ...balanceSheet.lines];
    // An item that neither statement has becomes undefined, which is what the cases without an
    // income statement expect.
    return ['GT.NET_SATIS', 'GT.DONEM_KARI', 'GT.NET_KAR', 'PASIF.OZKAYNAK.59'].map(
      (code) => all.find(({ itemCode }) => itemCode === code)?.current.value,
    );
  };
  // Loads and analyses the open books first; without them the closed ones would have nothing to be
  // compared with.
  await resultsOf('600/0/500 621/300/0 770/100/0');
  expect(await resultsOf(closing)).toEqual(expected);
});
