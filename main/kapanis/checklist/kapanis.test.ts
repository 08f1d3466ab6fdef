/*
 * Checks the closing checklist through the calls that users make: the list itself, the evaluation
 * built on it and the printed report. Each test sets up a company with trial balances, and
 * sometimes a ledger or exchange rates, then looks at the status, amount or text of single
 * entries. The balances are small round figures, so an expected amount can be worked out from them
 * by hand. Amounts are given as decimal texts in the balance lists but in hundredths where rows
 * are inserted directly.
 */
import { expect, test } from 'vitest';
import { KAPANIS_KONTROL_REPORT_CODE } from '#shared/rapor/codes.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { companyProfile } from '../../db/schema/index.ts';
import { insertLedgerEntries } from '../../db/stores/belge/ledger-entries.ts';
import { type TestBalance, testAnalyses } from '../../testing/test-analyses.ts';
import { reportText } from '../../testing/test-reports.ts';

/**
 * Machines of 900, their accumulated depreciation as a credit, and equity for the rest, so that
 * the balance adds up for any depreciation up to 900.
 */
const machines = (depreciated: number): TestBalance[] => [
  ['253', '900'],
  ['257', '', `${depreciated}`],
  ['500', '', `${900 - depreciated}`],
];

/** Every entry that it could show as missing is missing, but those of foreign currency. */
const UNCLOSED: TestBalance[] = [
  ['121', '100'],
  ['131', '100'],
  ['153', '100'],
  ['193', '100'],
  ['253', '100'],
  ['280', '100'],
  ['770', '100'],
  ['335', '', '50'],
  ['370', '', '50'],
  ['500', '', '300'],
  ['600', '', '300'],
];

// Depreciation stood at 100 when 2024 ended. The later of the two runs for 2025 has 150, which
// makes 50 for the year; the earlier one, with 100, would have given 0.
test("a period's latest run is checked against the end of the year before; a run that is named goes first", async () => {
  const { owner, run } = await testAnalyses();
  const opening = await run(2024, machines(100));
  await run(2025, machines(100), 6);
  const { id, periodId } = await run(2025, machines(150), 6);

  const view = await owner.call('analiz.kapanisKontrol', { periodId });
  expect(view).toMatchObject({ state: 'var', run: { id }, interim: true, months: 6, openingLabel: '2024' });
  expect(view.items[0]).toMatchObject({ code: 'AMORTISMAN', status: 'yapilmis', impact: { value: '50' } });
  // The period is that of 2025 but the run belongs to 2024, and the answer is about 2024: the run
  // wins. No earlier year is on record, so there is no opening label.
  expect(await owner.call('analiz.kapanisKontrol', { periodId, runId: opening.id })).toMatchObject({
    periodLabel: '2024',
    openingLabel: null,
  });
});

test('the first year of a new company made all the depreciation that its books hold', async () => {
  const { books, owner, companyId, run } = await testAnalyses();
  // The founding date falls within the year under check. With no year before it, the whole 100
  // counts as this year's depreciation.
  saveWithHistory(companyProfile, { companyId, foundedOn: '2025-03-10' }, books.repo);
  const { id: runId } = await run(2025, machines(100));
  const { items } = await owner.call('analiz.kapanisKontrol', { runId });
  expect(items[0]).toMatchObject({ code: 'AMORTISMAN', status: 'yapilmis', impact: { value: '100' } });
});

// No run of the year before exists here, so the opening voucher has to supply the starting figure:
// 150 less 100 leaves 50 made this year, while 100 less 100 leaves nothing.
test.each([
  [150, 'yapilmis'],
  [100, 'yapilmamis'],
])(
  'a first year’s depreciation, that stood at 100 in the ledger’s opening voucher and is %i now, is “%s”',
  async (now, status) => {
    const { books, companyId, owner, run } = await testAnalyses();
    const id = books.ledger(companyId, 0, { periodStart: '2025-01-01', periodEnd: '2025-12-31' }).id;
    // Debit and credit of the voucher agree: 300 against 100 and 200.
    const opening = [
      ['253', 300, 0],
      ['257', 0, 100],
      ['500', 0, 200],
    ] as const;
    insertLedgerEntries(
      books.db,
      id,
      opening.map(([accountCode, debit, credit], rowNo) => ({
        rowNo,
        txDate: '2025-01-01',
        accountCode,
        description: 'AÇILIŞ FİŞİ',
        debitMinor: debit * 100,
        creditMinor: credit * 100,
      })),
    );
    const { id: runId } = await run(2025, machines(now));
    const { items } = await owner.call('analiz.kapanisKontrol', { runId });
    expect(items[0]).toMatchObject({ code: 'AMORTISMAN', status });
  },
);

test('without a run or without lines there is a reason in place of the list; strangers get neither', async () => {
  const { core, books, owner, companyId } = await testAnalyses();
  const period = books.period(companyId, 2025, 6);
  const periodId = period.id;
  const empty = await owner.call('analiz.kapanisKontrol', { periodId });
  expect(empty).toMatchObject({ state: 'calistirma_yok', run: null, interim: false, items: [] });
  // The quality carries the same sentence as the message, so the user reads one reason in both
  // places.
  expect(empty.quality).toEqual({ level: 'belirsiz', headline: empty.message, openItems: [] });

  // This user may read, but has been given no company; the refusal comes from the company, not
  // from a lack of the read permission.
  const stranger = await core.signedIn('izleyici', { permissions: ['read'], allCompanies: false });
  await expect(stranger.call('analiz.kapanisKontrol', { periodId })).rejects.toMatchObject({
    code: 'YETKI_YOK',
  });
  // With neither a period nor a run there is nothing to look at, so the input itself is refused.
  await expect(owner.call('analiz.kapanisKontrol', {})).rejects.toMatchObject({ code: 'DOGRULAMA' });

  // This run exists but its trial balance has no lines. Unlike the case above, the answer names
  // the run and knows that the period is interim.
  const { id: runId } = books.run(books.mizan(period));
  expect(await owner.call('analiz.kapanisKontrol', { runId })).toMatchObject({
    state: 'satir_yok',
    run: { id: runId },
    interim: true,
  });
  const params = { sirket: companyId, calistirma: runId };
  expect(
    await owner.call('degerlendirme.getir', { code: KAPANIS_KONTROL_REPORT_CODE, params }),
  ).toMatchObject({
    degerlendirme: { duzey: 'eksik', yargi: expect.stringContaining('mizanında satır yok') },
  });
});

/**
 * The day is month and day within 2025, the amounts are whole units, and an entry without a
 * document number is stored with null.
 */
type Posted = [day: string, account: string, debit: number, credit: number, documentNo?: string];

// The first two cases book each account's difference against 646 or 656. One writes the bank
// account with a space, which must not matter, and the other has a stray 700 without a
// counterpart. In the third, 1000 of debt is settled with 950 from the bank and a gain of 50,
// which is a payment and no valuation. The fourth has a proper entry, but half a year too early.
// The last two leave the question open rather than answer it with no.
test.each<[string, Posted[], string]>([
  [
    'one voucher values them',
    [
      ['12-31', '102 02', 50, 0, '9'],
      ['12-31', '320.02', 0, 20, '9'],
      ['12-31', '646', 0, 50, '9'],
      ['12-31', '656', 20, 0, '9'],
      // The results close on the same day.
      ['12-31', '646', 50, 0, '10'],
      ['12-31', '690', 0, 50, '10'],
    ],
    'yapilmis',
  ],
  [
    'entries without a number value them',
    [
      ['12-31', '102.02', 50, 0],
      ['12-31', '102.02', 700, 0],
      ['12-31', '646', 0, 50],
      ['12-30', '320.02', 0, 20],
      ['12-30', '656', 20, 0],
    ],
    'yapilmis',
  ],
  [
    'a debt was paid at another rate',
    [
      ['12-31', '102.02', 0, 950, '9'],
      ['12-31', '320.02', 1000, 0, '9'],
      ['12-31', '646', 0, 50, '9'],
    ],
    'belirlenemedi',
  ],
  [
    'they were valued in summer',
    [
      ['06-30', '102.02', 50, 0, '9'],
      ['06-30', '646', 0, 50, '9'],
    ],
    'belirlenemedi',
  ],
])(
  'the revaluation of currency accounts where the uploaded ledger shows that %s',
  async (_, posted, status) => {
    const { core, books, owner, companyId } = await testAnalyses();
    const mizan = books.mizan(books.period(companyId, 2025));
    // Each account gets a call of its own because the name, which tells the currency, is set per
    // call. Positive amounts are debit balances and negative ones credit balances.
    books.lines(mizan.id, [['102.02', 900_00]], { accountName: 'Banka USD' });
    books.lines(mizan.id, [['320.02', -400_00]], { accountName: 'Satıcı USD', rowNo: 2 });
    books.lines(mizan.id, [['646', -50_00]], { accountName: 'Kambiyo kârları', rowNo: 3 });
    const days = { periodStart: '2025-01-01', periodEnd: '2025-12-31' };
    const { id } = books.ledger(companyId, 0, days);
    const entries = posted.map(([day, accountCode, debit, credit, documentNo = null], index) => ({
      rowNo: index + 1,
      txDate: `2025-${day}`,
      accountCode,
      documentNo,
      debitMinor: debit * 100,
      creditMinor: credit * 100,
    }));
    insertLedgerEntries(core.database.db, id, entries);
    const { items } = await owner.call('analiz.kapanisKontrol', { runId: books.run(mizan).id });
    expect(items.find(({ code }) => code === 'KUR_DEGERLEME')?.status).toBe(status);
  },
);

// These lines have 1,300,000 in debit and 900,000 in credit, so the results added to them must
// bring a net credit of 400,000.
test('closing the books settles no finding of which nothing was mended', async () => {
  const { owner, run } = await testAnalyses();
  const balances: TestBalance[] = [
    ['102', '50000'],
    ['120', '900000'],
    ['131', '200000'],
    ['180', '90000'],
    ['193', '60000'],
    ['320', '', '700000'],
    ['500', '', '200000'],
  ];
  // The three checks run before the findings are read. Both calls work on the same year, so the
  // second list shows what became of the findings of the first.
  const findings = async (...results: TestBalance[]) => {
    const { id: runId, periodId } = await run(2025, [...balances, ...results]);
    await owner.call('analiz.kapanisKontrol', { runId });
    await owner.call('analiz.enflasyonEtkisi', { runId });
    await owner.call('hesapRisk.tarama', { runId });
    const { items } = await owner.call('bulgu.liste', { periodId, limit: 100 });
    return items.map(({ title }) => title).sort();
  };
  // Before closing, income of 700,000 stands against costs of 200,000 and 100,000, which leaves
  // the 400,000 that the closed books below hold in the single account 590.
  const open = await findings(['600', '', '700000'], ['621', '200000'], ['632', '100000']);
  expect(open).toEqual(
    expect.arrayContaining([
      'Geçici vergi mahsubu: yapılmamış görünüyor',
      'Ortak cari hesabı faizi (adat): yapılmamış görünüyor',
      expect.stringContaining('Dönemsellik'),
      expect.stringContaining('(DSO)'),
      expect.stringContaining('(DPO)'),
    ]),
  );
  // Every title found before must still be there; further ones are allowed.
  expect(await findings(['590', '', '400000'])).toEqual(expect.arrayContaining(open));
});

test("foreign accounts are shown at the buying rate for one unit that was known at the period's end", async () => {
  const { books, owner, companyId } = await testAnalyses();
  const mizan = books.mizan(books.period(companyId, 2025));
  books.lines(mizan.id, [['102.01', 2500_00]], { accountName: 'Banka JPY' });
  books.lines(mizan.id, [['102.02', 900_00]], { accountName: 'Banka USD', rowNo: 2 });
  // The buying rates below are for 100 yen, so 25 means 0.25 for one, and the balance of 2,500.00
  // comes to 10,000 JPY.
  const yen = { currency: 'JPY', unit: 100, forexSelling: '31' };
  await owner.call('kur.manualEntry', { ...yen, rateDate: '2025-12-29', forexBuying: '25' });
  // Dated after the period's end, so the higher rate must not be used although it is the latest on
  // record.
  await owner.call('kur.manualEntry', { ...yen, rateDate: '2026-01-05', forexBuying: '30' });
  // Only a selling rate is given for the dollar. It doesn't stand in for the buying rate, so the
  // message says that no rate is recorded.
  await owner.call('kur.manualEntry', { currency: 'USD', rateDate: '2025-12-29', forexSelling: '42' });

  const { items } = await owner.call('analiz.kapanisKontrol', { runId: books.run(mizan).id });
  expect(items.find(({ code }) => code === 'KUR_DEGERLEME')?.message).toContain(
    '(29.12.2025 tarihli 0,2500 kuruyla 10.000,00 JPY). USD hesaplarının net bakiyesi 900,00 ₺ (dönem sonu kuru kayıtlı değil).',
  );
});

// The balances are the same in both cases, with a debt to staff on 335 and no provision; only the
// length of the period changes the priority.
test.each([
  [12, 'yuksek'],
  [3, 'orta'],
])('staff without a severance provision after %i months', async (months, oncelik) => {
  const { owner, run, companyId } = await testAnalyses();
  await run(
    2025,
    [
      ['102', '100'],
      ['335', '', '50'],
      ['500', '', '50'],
    ],
    months,
  );
  const { degerlendirme } = await owner.call('degerlendirme.getir', {
    code: KAPANIS_KONTROL_REPORT_CODE,
    params: { sirket: companyId },
  });
  expect(degerlendirme?.dikkat.find(({ hedef }) => hedef?.satir === 'KIDEM')?.oncelik).toBe(oncelik);
});

test('the evaluation counts every missing entry, gives five steps and an amount only where one is known', async () => {
  const { owner, run, companyId } = await testAnalyses();
  const { id } = await run(2025, UNCLOSED);
  const { degerlendirme } = await owner.call('degerlendirme.getir', {
    code: KAPANIS_KONTROL_REPORT_CODE,
    params: { sirket: companyId },
  });
  // Eight entries need attention, but the way forward is kept to five steps.
  expect(degerlendirme).toMatchObject({
    duzey: 'yuksek',
    toplamDikkat: 8,
    yol: { length: 5 },
    dayanak: { length: 4 },
  });
  // Entries without a known amount are left out here, so four of the eight remain. The temporary
  // tax shows 50, as much as stands on 370, and not the 100 on 193.
  expect(
    degerlendirme?.dikkat.flatMap(({ hedef, etki }) => (etki ? [[hedef?.satir, etki.value]] : [])),
  ).toEqual([
    ['YANSITMA', '100'],
    ['DONEM_AYIRICI', '100'],
    ['GECICI_VERGI', '50'],
    ['ORTAK_CARI', '44.49'],
  ]);
  // The first step leads to the checklist of this very run, not just to the page.
  expect(degerlendirme?.yol[0]?.hedef).toMatchObject({
    rota: '/analiz/kapanis-kontrol',
    parametreler: { calistirma: id },
  });
});

test('the report marks what is estimated or unknown, and leaves its advice out when asked to', async () => {
  const { owner, run, companyId: sirket } = await testAnalyses();
  await run(2025, UNCLOSED);
  const text = await reportText(owner, KAPANIS_KONTROL_REPORT_CODE, { sirket });
  // The tilde marks an amount as an estimate.
  expect(text).toMatch(/100,00 ₺ ~100,00 ₺ Kısa vadeye aktarılacak/);
  // Where no amount can be worked out, the report says that information is awaited instead of
  // printing a zero.
  expect(text).toMatch(/Bilgi bekleniyor Ayrılmayan karşılık/);
  // The same sentence is looked for in both reports: it must be there by default and gone once
  // comments are turned off, which shows that the option and not the data removes it.
  const advice = '193’teki geçici vergileri 371’e aktararak';
  expect(text).toContain(advice);
  expect(await reportText(owner, KAPANIS_KONTROL_REPORT_CODE, { sirket, yorumlar: 'hayir' })).not.toContain(
    advice,
  );
});
