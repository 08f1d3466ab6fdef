/*
 * Runs whole sets of accounting entries through a simulated accounting database and checks what
 * the program derives from them: analyses, estimated tax returns, cash flow, customer balances and
 * the warnings of a sync. office() builds the scene, book() replaces the entries that the source
 * reads, setNow() moves the clock, and sync() reads the entries and waits for the derived figures.
 * A test then asks for figures through the owner's calls. Names and entries must be in place
 * before the sync that is to see them. Amounts are whole lira, debits positive and credits
 * negative, while fields that end in Minor hold hundredths, hence literals such as 1000_00.
 */
import { join } from 'node:path';
import { eq } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { turetmeKuyruguOf } from '../../calistirma/derivation/queue/queue.ts';
import { journalLines } from '../../db/schema/index.ts';
import { listTrialBalanceLines } from '../../db/stores/analiz/trial-balance-lines.ts';
import { jobId, liveSourceCore, voucherLines } from '../../testing/sql/live-source.ts';
import { testFolder } from '../../testing/test-core.ts';
import { STEADY } from '../../testing/test-forecast.ts';

/**
 * Maps an account code to its amount, so a balanced voucher adds up to zero, as in { '102':
 * 400_000, '500': -400_000 }. One object can name an account only once: where a voucher has to
 * touch the same account twice, a test lays several of these under one voucher number. JavaScript
 * lists whole-number keys such as '102' in ascending order before keys such as '120.01', so the
 * lines need not follow the order in which they are written.
 */
type Amounts = Readonly<Record<string, number>>;
/**
 * The date is written as YYYY-MM-DD. 'ACILIS' marks the opening voucher and 'KAPANIS' the closing
 * one; null stands for a voucher that carries no type at all, which the estimates have to cope
 * with too.
 */
type Voucher = [date: string, type: string | null, amounts: Amounts];

/** Books of 2026 in the accounting program, read on a day; what follows from them is derived as in the program. */
async function office(now: string, ...vouchers: Voucher[]) {
  // The derivation queue is switched on here; without it the syncs would store entries, but the
  // helpers below would find no analysis or estimate to read. The clock is fixed at `now`, so
  // which months count as over depends on that argument and not on the day on which the tests run.
  const live = await liveSourceCore(undefined, { now, turetme: true, seeded: true });
  const { core, owner, companyId } = live;
  await live.map();
  // Voucher numbers are the position in the list plus one and start again with each call. Each
  // element therefore becomes a voucher of its own; tests that need several entries under one
  // number call voucherLines themselves and push the rows.
  const rowsOf = (books: readonly Voucher[]) =>
    books.flatMap(([date, type, amounts], index) => voucherLines(date, String(index + 1), type, amounts));
  // Empties the row array and refills it in place, because the simulated database goes on reading
  // that same array. Nothing is kept from before: a test that adds one voucher to known books has
  // to pass the opening and all earlier vouchers again, or they count as deleted in the accounting
  // program.
  const book = (...books: Voucher[]) => live.lines().splice(0, Infinity, ...rowsOf(books));
  book(...vouchers);
  // Resolves at once when no queue belongs to the database, because of the optional call. Tests
  // that call kaynak.senkron directly use it to wait, since only the sync helper below does so by
  // itself.
  const derived = () => turetmeKuyruguOf(core.database.db)?.bosta();
  // Forced unless a test passes false. Without force a sync may answer `unchanged: true` and do
  // nothing, which is what the tests of repeated reading look at. The result is handed back only
  // after the derivation, so a caller may ask for analyses in the next line.
  const sync = async (force = true) => {
    const synced = await live.sync(force);
    await derived();
    return synced;
  };
  // Takes the first analysis of the company's list, whatever period it belongs to. Tests that read
  // several periods and want a certain one search the list by periodId instead. Throwing here
  // makes a sync that led to no analysis fail with a plain message rather than with an undefined
  // id further on.
  const run = async () => {
    const [latest] = await owner.call('analiz.calistirmalar', { companyId });
    if (!latest) throw new Error('Analiz yok.');
    return latest;
  };
  // Gives undefined for a code that the analysis doesn't contain; callers go on with `?.`, so an
  // absent ratio shows up as a failed expectation.
  const ratio = async (wanted: string) =>
    (await owner.call('analiz.oranlar', { runId: (await run()).id })).ratios.find(
      ({ code }) => code === wanted,
    );
  // Keyed by the kind of return alone. If the list holds several periods of one kind, the last one
  // listed overwrites the others, so a test that needs a certain period next to others asks
  // beyanname.liste itself.
  const estimates = async () =>
    Object.fromEntries(
      (await owner.call('beyanname.liste', { companyId })).map(({ kind, periodLabel, totals }) => [
        kind,
        { periodLabel, ...totals },
      ]),
    );
  /** A second source; returns its sync by hand. */
  const oldProgram = async () => {
    // The second source gets the fields of the first but another name, and its tables are
    // discovered by kaynak.kesif before anything can be read. It reads the rows that book() lays
    // down, just as the first one does, so a test decides by the order of book() and sync calls
    // which program holds what.
    const { profileId } = await live.source();
    const fields = { ...live.fields, name: 'Eski program', program: 'genel_sql', profileId } as const;
    const { id: sourceId } = await owner.call('kaynak.olustur', { companyId, ...fields });
    await owner.call('kaynak.kesif', { sourceId, jobId });
    return () => owner.call('kaynak.senkron', { sourceId, periodId: live.periodId, jobId });
  };
  // Appends to the table of account names; an earlier row for the same code stays where it is.
  // Tests that give a code to somebody else therefore empty the table with splice and write all
  // names anew. A name has to be there before the sync that should recognise the account by it.
  const nameAccount = (code: string, name: string) => live.driver.database.tables[1]?.rows.push([code, name]);
  return { ...live, derived, oldProgram, nameAccount, book, sync, run, ratio, estimates };
}

/**
 * Capital of 400,000 that lies in the bank. It is large against the other amounts, so assets such
 * as 401,230 show at a glance what was earned on top of it.
 */
const OPENING: Voucher = ['2026-01-01', 'ACILIS', { '102': 400_000, '500': -400_000 }];

// The first books end exactly on 31 March, through a voucher of 1 lira that has no other purpose.
// The second ones replace it by one of 8 April, so that the last entry lies in a month that is
// still running on the reading day.
test('three months of a running year are three months, and a month that isn’t over is told', async () => {
  const sales: Voucher = ['2026-02-10', 'M', { '120': 600_000, '102': 900_000, '600': -1_500_000 }];
  const books = await office('2026-04-10T09:00:00Z', OPENING, sales, [
    '2026-03-31',
    'M',
    { '770': 1, '102': -1 },
  ]);
  await books.sync();
  expect(await books.run()).toMatchObject({
    periodLabel: '2026 (3 aylık)',
    interimMonths: 3,
    periodEndDate: '2026-03-31',
  });
  // Receivables of 600,000 against sales of 1,500,000 are 0.4 of the period. Three months count as
  // 365 × 3 / 12 = 91.25 days, and 0.4 × 91.25 = 36.5. With the 90 calendar days of January to
  // March it would be 36.
  expect((await books.ratio('DSO'))?.value).toMatchObject({ value: '36.5', status: 'kesin' });
  expect((await books.estimates()).gecici).toMatchObject({ periodLabel: '2026-Q1' });

  // Sales and opening are passed again because book() forgets them. With an entry of 8 April the
  // same ratio can only be an estimate, and its note has to name the day that the entries reach.
  books.book(OPENING, sales, ['2026-04-08', 'M', { '770': 1, '102': -1 }]);
  await books.sync();
  expect((await books.ratio('DSO'))?.value).toMatchObject({
    status: 'tahmini',
    note: expect.stringContaining('08.04.2026 gününe kadar'),
  });
  const { cash } = await books.owner.call('genelbakis.ozet', { companyId: books.companyId });
  expect(cash.mizandan?.kaynakEtiketi).toContain('mizan tarihi 08.04.2026');
});

// The amounts 1000, 200, 30 and 4 have different digits, so the total tells which months were
// counted: 1230 is January to March, 1200 January and February. A 4 at the end would mean that
// running April slipped in.
test('a group joins the months of a running year that are over, or as many as were asked for', async () => {
  const sale = (day: string, amount: number): Voucher => [day, 'M', { '102': amount, '600': -amount }];
  const months = [sale('2026-01-30', 1000), sale('2026-02-27', 200), sale('2026-03-31', 30)];
  const books = await office('2026-04-10T09:00:00Z', OPENING, ...months, sale('2026-04-08', 4));
  await books.sync();
  const group = async (interimMonths: number) => {
    // The 12 that is asked for first is more than the year has to offer. The answer is cut to the
    // three months that are over, whereas a wish for two months is met as it stands.
    const asked = { year: 2026, interimMonths, companyIds: [books.companyId], jobId: 'konsolidasyon' };
    const view = await books.owner.call('konsolidasyon.onizleme', asked);
    const [assets, sales] = [view.balanceSheet[0], view.incomeStatement[0]];
    return [view.periodLabel, view.balanceDay, assets?.consolidated.value, sales?.consolidated.value];
  };
  // Assets are the opening 400,000 plus what was sold until the balance day. That day is the end
  // of the last month joined, 28 February in the second case, although the last sale was on the
  // 27th.
  expect(await group(12)).toEqual(['2026 (3 aylık)', '2026-03-31', '401230', '1230']);
  expect(await group(2)).toEqual(['2026 (2 aylık)', '2026-02-28', '401200', '1200']);
});

test('books of a company whose card names the euro are said to count as lira, in what rests on them too', async () => {
  const sale: Voucher = ['2026-03-31', 'M', { '102': 1000, '600': -1000 }];
  const books = await office('2026-04-10T09:00:00Z', OPENING, sale);
  const { owner, companyId } = books;
  const card = await owner.call('companies.get', { id: companyId });
  // The card is spread into the update so that the other fields stay as they were. It happens
  // before the first sync, whose warnings are the first to tell of the currency.
  await owner.call('companies.update', { ...card, defaultCurrency: 'EUR' });
  // One matcher serves the warning, the notes, the disclaimers and the offered figure, so the same
  // statement has to reach them all. For the estimated return it is looked for in the serialised
  // object, which leaves open in which field it stands.
  const counted = expect.stringMatching(/para birimi EUR.*lira sayar/);
  expect((await books.sync()).warnings).toContainEqual(counted);
  const [estimate] = await owner.call('beyanname.liste', { companyId });
  expect(JSON.stringify(estimate)).toMatch(/para birimi EUR.*lira sayar/);
  const { id: runId } = await books.run();
  const { periodBasis } = await owner.call('analiz.tablolar', { runId });
  const { disclaimers } = await owner.call('uyum.testler', { runId });
  const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar' });
  // Index 0 is part of what is checked: the remark about the currency has to come first among the
  // notes and disclaimers, before those that concern single figures.
  expect([periodBasis.notes[0], disclaimers[0], alanlar[0]?.figure.note]).toEqual([
    counted,
    counted,
    counted,
  ]);
});

test('a partner owes interest for the days until the books were read, not for the rest of their month', async () => {
  // 36,500 is chosen because a year has 365 days: each day of interest then costs 100 lira times
  // the yearly rate. The voucher of 2 April keeps the books going into a month that isn't over,
  // while they are read on 3 April.
  const books = await office(
    '2026-04-03T09:00:00Z',
    ['2026-01-01', 'ACILIS', { '131.01': 36_500, '500': -36_500 }],
    ['2026-04-02', 'M', { '770': 1, '102': -1 }],
  );
  // Counting 1 January and 3 April both gives 93 days, so 100 × 0.3975 × 93 = 3696.75. Counted to
  // the end of April it would be 120 days and 4770, and up to the last entry 92 days and 3657.
  await books.sync();
  const { id: runId } = await books.run();
  const { items } = await books.owner.call('analiz.kapanisKontrol', { runId });
  // 93 days at 39.75 per cent.
  expect(items.find(({ code }) => code === 'ORTAK_CARI')?.impact?.value).toBe('3696.75');
});

test('a quarter’s provisional tax is offered the profit and exemptions of that quarter, though the books go on', async () => {
  const sale = (day: string, amount: number): Voucher => [day, 'M', { '102': amount, '600': -amount }];
  // The two sales lie on either side of the quarter's end, on 31 March and 1 April. An error of
  // one day at the boundary would show as 7900 instead of 7000.
  const books = await office(
    '2026-05-10T09:00:00Z',
    OPENING,
    sale('2026-03-31', 7000),
    sale('2026-04-01', 900),
  );
  await books.sync();
  const { companyId, periodId, owner } = books;
  const right = { title: 'Patent', ipType: 'patent', stage: 'tescilli', holder: 'sirket' } as const;
  const { id: assetId } = await owner.call('giris.fikriHakKaydet', {
    ...right,
    companyId,
    registeredOn: '2023-01-01',
    protectionEndsOn: '2041-01-01',
    argeInTurkey: 'evet',
    tgbOverlap: 'hayir',
  });
  // Two equal incomes from the patent, again one on each side of the boundary. The 500 that is
  // expected is half of the 1,000 of 31 March; if April's income were counted too, the sum would
  // be 1,000.
  for (const incomeOn of ['2026-03-31', '2026-04-01']) {
    // Both amounts are in hundredths, so 1_000_00 is 1,000 lira, while the offered figures that
    // are compared below are strings of whole lira.
    const earned = { amountMinor: 1_000_00, attributedMinor: 1_000_00, attributionBasis: 'Sözleşme' };
    await owner.call('giris.ipGelirKaydet', { ...earned, companyId, assetId, incomeOn, kind: 'lisans' });
  }
  const asked = { companyId, periodId, arac: 'geciciVergi', yil: 2026 } as const;
  const { alanlar } = await owner.call('vergiHesap.oneriler', asked);
  // The whole list is compared and not just single keys, so a field that is offered without a
  // reason fails as well. `donem` is 1 although the books have reached May.
  expect(alanlar.map(({ key, figure }) => [key, figure.value])).toEqual([
    ['donem', '1'],
    ['ticariKar', '7000'],
    ['asgaridenDusulemeyen', '500'],
  ]);
});

test('a quarter whose last month still runs is neither estimated nor offered: the one before stays', async () => {
  const sale = (day: string, amount: number): Voucher => [day, 'M', { '102': amount, '600': -amount }];
  // On 10 June the second quarter has entries but its last month isn't over. The sale of 70
  // therefore appears neither in the offer nor in the estimate; 1070 would mean that the
  // unfinished quarter was taken.
  const books = await office(
    '2026-06-10T09:00:00Z',
    OPENING,
    sale('2026-03-31', 1000),
    sale('2026-06-05', 70),
  );
  await books.sync();
  const { companyId, periodId, owner } = books;
  const asked = { companyId, periodId, arac: 'geciciVergi', yil: 2026 } as const;
  const { alanlar } = await owner.call('vergiHesap.oneriler', asked);
  expect(alanlar.map(({ key, figure }) => [key, figure.value])).toEqual([
    ['donem', '1'],
    ['ticariKar', '1000'],
  ]);
  expect((await books.estimates()).gecici).toMatchObject({ periodLabel: '2026-Q1', ticariKarMinor: 1000_00 });
});

test('a quarter is offered as the books stand while its analysis waits for somebody to accept a warning', async () => {
  const sale: Voucher = ['2026-02-10', 'M', { '102': 1000, '600': -1000 }];
  // The first reading is on 20 February, which gives an analysis of two months. It is needed so
  // that later there is an older analysis that stays in force while the newer one waits.
  const books = await office('2026-02-20T09:00:00Z', OPENING, sale);
  // The name makes 770.09 recognisable as fines. It is what lets the offer below list 30 under
  // `kkeg770`.
  books.nameAccount('770.09', 'Trafik cezaları');
  await books.sync();
  books.core.setNow('2026-04-10T09:00:00Z');
  // More than the capital.
  books.book(OPENING, sale, ['2026-03-20', 'M', { '770.09': 30, '770.01': 500_000, '320': -500_030 }]);
  // Costs of 500,030 exceed the capital of 400,000, and the analysis of the new books waits for
  // somebody to accept that. The label of two months in the next expectation proves that the old
  // analysis is still the current one.
  await books.sync();
  expect((await books.run()).periodLabel).toBe('2026 (2 aylık)');
  const { companyId, periodId, owner } = books;
  const asked = { companyId, periodId, arac: 'geciciVergi', yil: 2026 } as const;
  const { alanlar } = await owner.call('vergiHesap.oneriler', asked);
  // The offer comes from the books and not from the older analysis: 1,000 of sales less 500,030 of
  // costs is −499,030. Had it come from the analysis of two months, the profit would be 1,000 and
  // there would be no fines.
  expect(alanlar.map(({ key, figure }) => [key, figure.value])).toEqual([
    ['donem', '1'],
    ['ticariKar', '-499030'],
    ['kkeg770', '30'],
  ]);
});

test('a quarter is offered as the books stand, too, while its first analysis waits', async () => {
  // Here no earlier analysis exists to fall back on. The loss of 500,000 is more than the capital,
  // so the first analysis waits, and the offer has `run` null but still knows the profit from the
  // books.
  const books = await office('2026-04-10T09:00:00Z', OPENING, [
    '2026-03-20',
    'M',
    { '770.01': 500_000, '320': -500_000 },
  ]);
  await books.sync();
  const { companyId, periodId, owner } = books;
  const asked = { companyId, periodId, arac: 'geciciVergi', yil: 2026 } as const;
  const { alanlar, run } = await owner.call('vergiHesap.oneriler', asked);
  expect([run, ...alanlar.map(({ key, figure }) => [key, figure.value])]).toEqual([
    null,
    ['donem', '1'],
    ['ticariKar', '-500000'],
  ]);
});

test('who has costs but no income yet is offered his loss, which his estimated return declares', async () => {
  // There is no income at all, only a cost of 900. The offer and the estimated return both have to
  // carry the minus sign; neither may turn the absent income into an absent figure or cut the loss
  // to zero.
  const books = await office('2026-05-10T09:00:00Z', OPENING, [
    '2026-03-20',
    'M',
    { '770': 900, '102': -900 },
  ]);
  await books.sync();
  const asked = { companyId: books.companyId, periodId: books.periodId, yil: 2026 } as const;
  const { alanlar } = await books.owner.call('vergiHesap.oneriler', { ...asked, arac: 'geciciVergi' });
  expect(alanlar.find(({ key }) => key === 'ticariKar')?.figure.value).toBe('-900');
  expect((await books.estimates()).gecici).toMatchObject({ ticariKarMinor: -900_00 });
});

test('an ended quarter keeps its estimated return though the books go on, and a later one pays what the earlier left', async () => {
  const sale = (day: string, amount: number): Voucher => [day, 'M', { '102': amount, '600': -amount }];
  // The first quarter earns 1,000 and the months of the second 200 and 400. Profit adds up from
  // January on: the second quarter is taxed on 1,600, not on 600.
  const [first, second] = [sale('2026-03-31', 1000), sale('2026-06-30', 400)];
  const books = await office('2026-05-10T09:00:00Z', OPENING, first, sale('2026-05-04', 200));
  await books.sync();
  // An exact comparison with toEqual, so no further totals may appear. The tax is 25 per cent of
  // 1,000; the sale of 4 May belongs to the next quarter and leaves these figures alone.
  expect((await books.estimates()).gecici).toEqual({
    periodLabel: '2026-Q1',
    ticariKarMinor: 1000_00,
    matrahMinor: 1000_00,
    hesaplananMinor: 250_00,
    odenecekMinor: 250_00,
  });
  const { companyId, owner, core } = books;
  // The return is filed with 240 and not with the estimated 250. The difference is there to show
  // which of the two the next quarter deducts.
  await owner.call('beyanname.kaydet', {
    companyId,
    kind: 'gecici',
    periodLabel: '2026-Q1',
    totals: { hesaplananMinor: 240_00, odenecekMinor: 240_00 },
    status: 'verildi',
  });
  core.setNow('2026-08-10T09:00:00Z');
  books.book(OPENING, first, sale('2026-05-04', 200), second, sale('2026-07-02', 7));
  await books.sync();
  // 25 per cent of 1,600 is 400, and less the 240 that was filed 160 stays to be paid. With the
  // estimate of 250 it would be 150. July's sale of 7 is left out because its quarter has only
  // begun. The list is asked directly since two quarters of the same kind now stand in it.
  expect(await owner.call('beyanname.liste', { companyId, kinds: ['gecici'] })).toContainEqual(
    expect.objectContaining({
      periodLabel: '2026-Q2',
      totals: expect.objectContaining({ hesaplananMinor: 400_00, odenecekMinor: 160_00 }),
    }),
  );
});

test('a quarter’s dividends from abroad and costs that may not be deducted are known by their names, though the books go on', async () => {
  // The April voucher takes the books beyond the quarter, so the figures of the first three months
  // have to be found although the balances have gone on. Each amount is small and different enough
  // to be traced to its account.
  const books = await office(
    '2026-05-10T09:00:00Z',
    OPENING,
    ['2026-02-11', 'M', { '102': 40, '640.01': -10, '640.02': -30 }],
    ['2026-02-12', 'M', { '900': 4, '901': -4 }],
    ['2026-02-12', 'M', { '689': 1, '760.99': 3, '102': -4 }],
    ['2026-04-05', 'M', { '770': 1, '102': -1 }],
  );
  // Only the names tell these accounts apart from their neighbours. 640.02 bears the name of a
  // foreign company, so its 30 goes to another field than the 10 of 640.01; 760.99 is recognised
  // by an abbreviation with dots.
  books.nameAccount('640.02', 'Müller GmbH');
  books.nameAccount('900', 'Kanunen Kabul Edilmeyen Giderler');
  books.nameAccount('760.99', 'K.K.E.G.');
  await books.sync();
  const { companyId, periodId, owner } = books;
  const asked = { companyId, periodId, arac: 'geciciVergi', yil: 2026 } as const;
  const { alanlar } = await owner.call('vergiHesap.oneriler', asked);
  // `kkeg689` is 4 because it joins the 1 on 689 with the 3 on 760.99, whereas the 4 on 900 has a
  // field of its own. The two are equal by amount but come from different accounts.
  expect(Object.fromEntries(alanlar.map(({ key, figure }) => [key, figure.value]))).toMatchObject({
    istirak: '10',
    asgaridenDusulemeyen: '30',
    kkeg689: '4',
    kkeg900: '4',
  });
});

test('a work of several years that ended bears no provisional tax, though all works share an account', async () => {
  // The opening has 2,000 of costs on 170 and 2,600 of payments on 350, which belong to several
  // works at once. In February one of them ends: 2,000 moves from 350 to sales and 1,500 from 170
  // to costs, a profit of 500.
  const books = await office(
    '2026-04-05T09:00:00Z',
    ['2026-01-01', 'ACILIS', { '102': 1000, '170': 2000, '350': -2600, '500': -400 }],
    ['2026-01-20', 'M', { '170': 300, '102': -300 }],
    ['2026-01-25', 'M', { '120': 600, '350': -500, '391': -100 }],
    ['2026-02-15', 'M', { '350': 2000, '600': -2000 }],
    ['2026-02-15', 'K', { '622': 1500, '170': -1500 }],
    ['2026-03-12', 'M', { '102': 60, '600': -60 }],
  );
  await books.sync();
  const { companyId, periodId, owner } = books;
  const asked = { companyId, periodId, arac: 'geciciVergi', yil: 2026 } as const;
  const { alanlar } = await owner.call('vergiHesap.oneriler', asked);
  // Sales of 2,060 less costs of 1,500 would be 560. The 500 of the finished work is kept out, and
  // only the 60 that was earned beside it in March is offered.
  expect(alanlar.find(({ key }) => key === 'ticariKar')?.figure.value).toBe('60');
  // VAT came with the progress payment instead.
  expect(await books.estimates()).toMatchObject({
    gecici: { matrahMinor: 60_00 },
    kdv1: { matrahMinor: 560_00 },
  });
});

test('what a bank withheld since the year began is taken off the provisional and the annual tax', async () => {
  // 193 is debited here for quite different reasons: an opening balance, an advance payment of
  // tax, a company that was taken over, and tax that a bank kept back from interest. Only the last
  // kind may be deducted, and 642 on the other side of the voucher marks it.
  const books = await office(
    '2026-04-20T09:00:00Z',
    ['2026-01-01', 'ACILIS', { '102': 91, '193.01': 9, '500': -100 }],
    ['2026-02-17', 'M', { '193.02': 30, '102': -30 }],
    // A company that was taken over deducts its own in its last return.
    ['2026-02-20', 'M', { '102': 500, '193.01': 7, '193.02': 12, '500': -519 }],
    ['2026-03-20', 'M', { '102': 85, '193.01': 15, '642': -100 }],
    ['2026-03-31', null, { '102': 34, '193.03': 6, '642': -40 }],
    ['2026-03-31', 'M', { '193.03': 50, '102': -50 }],
    ['2026-04-10', 'M', { '102': 17, '193.01': 3, '642': -20 }],
  );
  // 193.03 has nothing but the name of a bank. Its 6 counts because it stands beside interest on
  // 642, but the 50 that was paid from 102 on the same day doesn't.
  books.nameAccount('193.03', 'Deneme Bankası');
  books.nameAccount('193.01', 'Mevduat faizi stopajı');
  books.nameAccount('193.02', 'Ödenen geçici vergi');
  await books.sync();
  const { companyId, periodId, owner } = books;
  const offered = async (arac: 'geciciVergi' | 'kurumlar', wanted: string) => {
    const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, periodId, arac, yil: 2026 });
    return alanlar.find(({ key }) => key === wanted)?.figure.value;
  };
  // Until the end of March 15 + 6 = 21 was withheld. The annual tax also takes the 3 of April,
  // which gives 24. The opening 9, the 30 of 193.02 and the 7 and 12 that were taken over appear
  // in neither.
  expect([await offered('geciciVergi', 'kesinti'), await offered('kurumlar', 'tevkifat')]).toEqual([
    '21',
    '24',
  ]);
});

test('a quarter isn’t asked about tax that was withheld last year and stands in its opening', async () => {
  // The only balance on 193.01 is the 9 of the opening voucher. No field for withheld tax may be
  // offered for it, so the list of keys is compared as a whole, and `reason` has to be null
  // because nothing is left to ask.
  const books = await office(
    '2026-04-20T09:00:00Z',
    ['2026-01-01', 'ACILIS', { '102': 91, '193.01': 9, '500': -100 }],
    ['2026-03-31', 'M', { '102': 7000, '600': -7000 }],
  );
  books.nameAccount('193.01', 'Mevduat faizi stopajı');
  await books.sync();
  const { companyId, periodId, owner } = books;
  const asked = { companyId, periodId, arac: 'geciciVergi', yil: 2026 } as const;
  const { reason, alanlar } = await owner.call('vergiHesap.oneriler', asked);
  expect([reason, alanlar.map(({ key }) => key)]).toEqual([null, ['donem', 'ticariKar']]);
});

test('the opening entry is no movement of the month: neither withheld tax nor new VAT', async () => {
  // All accounts that matter have a balance in the opening and a movement in the month. The
  // opening 30,000 on 360.02 is owed from before, so only the 40,000 of 15 January is withheld tax
  // of the month.
  const books = await office(
    '2026-02-01T09:00:00Z',
    ['2026-01-01', 'ACILIS', { '190': 84_000, '360.02': -30_000, '500': -54_000 }],
    ['2026-01-15', 'M', { '770': 200_000, '360.02': -40_000, '100': -160_000 }],
    ['2026-01-20', 'M', { '120': 120_000, '600': -100_000, '391': -20_000 }],
    ['2026-01-21', 'M', { '153': 50_000, '191': 10_000, '320': -60_000 }],
  );
  books.nameAccount('360.02', 'Ücretlerden kesilen gelir vergisi');
  await books.sync();
  // VAT on sales is 20,000 and on purchases 10,000, and 84,000 was carried over by the opening.
  // 84,000 + 10,000 − 20,000 = 74,000 goes on, and nothing is to be paid. So the opening isn't new
  // VAT, but it still counts as what was carried.
  expect(await books.estimates()).toMatchObject({
    muhtasar: { periodLabel: '2026-01', toplamMinor: 40_000_00 },
    kdv1: { periodLabel: '2026-01', odenecekMinor: 0, devredenMinor: 74_000_00 },
  });
});

test('a branch’s withheld tax is known by the account above it', async () => {
  // The amounts 1, 10 and 100 make the sum readable: 11 means both branches of 360.02 and nothing
  // else, 111 that 360.05.01 was taken along.
  const books = await office('2026-02-01T09:00:00Z', OPENING, [
    '2026-01-15',
    'M',
    { '770': 111, '360.02.01': -1, '360.02.02': -10, '360.05.01': -100 },
  ]);
  // The names of the sub-accounts say nothing about a tax: one is a head office, one a branch.
  // What they hold is told by the account above them. The same holds for 360.05.01, whose own name
  // is that of a rent but which stands under withheld VAT.
  const names = { '360.02': 'Gelir vergisi stopajı', '360.02.01': 'Merkez', '360.02.02': 'Kadıköy şubesi' };
  for (const [code, name] of Object.entries({ ...names, '360.05': 'KDV tevkifatı', '360.05.01': 'Kira' }))
    books.nameAccount(code, name);
  await books.sync();
  expect(await books.estimates()).toMatchObject({ muhtasar: { toplamMinor: 11_00 } });
});

test('tax of wages that were cancelled and booked again is withheld once', async () => {
  // 400 is booked, reversed in full and booked again as 300. Adding up only the credits would give
  // 700. The payment of 100 on the same day is a debit as well, but beside the bank and not beside
  // wages, so it must not lower the 300.
  const books = await office(
    '2026-02-01T09:00:00Z',
    OPENING,
    ['2026-01-31', 'M', { '770': 2000, '335': -1600, '360.02': -400 }],
    ['2026-01-31', 'M', { '770': -2000, '335': 1600, '360.02': 400 }],
    ['2026-01-31', 'M', { '770': 1500, '335': -1200, '360.02': -300 }],
    ['2026-01-31', 'M', { '360.02': 100, '102': -100 }],
  );
  books.nameAccount('360.02', 'Ücretlerden kesilen gelir vergisi');
  await books.sync();
  expect(await books.estimates()).toMatchObject({ muhtasar: { toplamMinor: 300_00 } });
});

// Each row puts one voucher into a month that withholds 40 and owes VAT of 100 without it. In the
// first the 50 and 80 of the other company stay out, while its carried VAT of 30 lowers the
// payment to 70. The dividend adds 90 to the 40. The third has capital in the voucher just as the
// first, but its 50 belongs to wages on 770 and therefore counts.
test.each<[what: string, amounts: Amounts, withheld: number, toPay: number]>([
  [
    'a company that was taken over brings its own',
    { '102': 900, '190': 30, '360.01': -80, '360.02': -50, '500': -800 },
    40,
    70,
  ],
  ['a dividend', { '570': 900, '102': -810, '360.02': -90 }, 130, 100],
  ['wages beside new capital', { '102': 400, '770': 500, '360.02': -50, '500': -850 }, 90, 100],
])('taxes are those that the books themselves made: %s', async (_, amounts, withheld, toPay) => {
  const books = await office(
    '2026-02-01T09:00:00Z',
    ['2026-01-01', 'ACILIS', { '102': 4000, '500': -2000, '570': -2000 }],
    ['2026-01-15', 'M', { '770': 200, '360.02': -40, '102': -160 }],
    ['2026-01-20', 'M', { '120': 600, '600': -500, '391': -100 }],
    ['2026-01-25', 'M', amounts],
  );
  books.nameAccount('360.01', 'Ödenecek KDV');
  books.nameAccount('360.02', 'Ücret ve kâr payından kesilen gelir vergisi');
  await books.sync();
  expect(await books.estimates()).toMatchObject({
    muhtasar: { toplamMinor: withheld * 100 },
    kdv1: { odenecekMinor: toPay * 100 },
  });
  const { owner, companyId, periodId } = books;
  const filed = { companyId, periodLabel: '2026-01', status: 'verildi' } as const;
  // The filed return is built from the same expectation: 100 of VAT and as deduction whatever the
  // row leaves unpaid, 30 in the first row and 0 in the others. If the comparison reckoned
  // differently from the estimate, one of its rows would show a difference.
  const vat = { hesaplananMinor: 100_00, indirilecekMinor: (100 - toPay) * 100 };
  await owner.call('beyanname.kaydet', { ...filed, kind: 'kdv1', totals: vat });
  await owner.call('beyanname.kaydet', {
    ...filed,
    kind: 'muhtasar',
    totals: { toplamMinor: withheld * 100 },
  });
  const asked = { companyId, periodId, tur: 'beyan_muavin' } as const;
  await owner.call('karsilastirma.calistir', asked);
  const { sonuc } = await owner.call('karsilastirma.sonuc', asked);
  // Two rows come from the VAT return and one from the withheld tax. All have to agree, so the
  // vouchers that were left out of the estimate are left out of the comparison as well.
  expect(sonuc?.satirlar.map(({ durum }) => durum)).toEqual(['uyumlu', 'uyumlu', 'uyumlu']);
});

test('a month that is netted in the voucher of new capital carries its VAT on once', async () => {
  // The last voucher has capital of 70 and beside it the netting of the month, with 50 that goes
  // to 190. That 50 is what remains of 150 − 100 and no VAT that another company brought. Taken
  // for such, it would be counted twice and 100 would be carried on.
  const books = await office(
    '2026-02-01T09:00:00Z',
    ['2026-01-01', 'ACILIS', { '102': 400, '500': -400 }],
    ['2026-01-15', 'M', { '120': 600, '600': -500, '391': -100 }],
    ['2026-01-16', 'M', { '153': 750, '191': 150, '320': -900 }],
    ['2026-01-31', 'M', { '102': 70, '500': -70, '391': 100, '191': -150, '190': 50 }],
  );
  await books.sync();
  expect(await books.estimates()).toMatchObject({
    kdv1: { indirilecekMinor: 150_00, odenecekMinor: 0, devredenMinor: 50_00 },
  });
});

// The same refund on two accounts: 136 is a receivable of another kind, 190.02 a neighbour of the
// carried VAT itself. 100 from the opening and 10 of the month make 110, and less the 70 that was
// asked back 40 goes on. On 190.02 only the name tells that the 70 has left.
test.each(['136', '190.02'])(
  'VAT that was asked back on %s before its month is netted isn’t carried on',
  async (code) => {
    const books = await office(
      '2026-02-01T09:00:00Z',
      ['2026-01-01', 'ACILIS', { '102': 200, '190.01': 100, '500': -300 }],
      ['2026-01-16', 'M', { '153': 50, '191': 10, '320': -60 }],
      ['2026-01-31', 'M', { [code]: 70, '190.01': -70 }],
    );
    books.nameAccount(code, 'İade Edilecek KDV');
    await books.sync();
    expect(await books.estimates()).toMatchObject({ kdv1: { devredenMinor: 40_00 } });
  },
);

test('VAT that was moved to another account, or whose invoice was cancelled, is reckoned once', async () => {
  // VAT of 40,000 moves from one sub-account of 391 to another, is lowered by a cancelled invoice
  // there and at last goes to 360.01. Only the first and the third voucher change what is owed:
  // 40,000 − 10,000 = 30,000, on a base of 200,000 − 50,000 = 150,000.
  const books = await office(
    '2026-02-01T09:00:00Z',
    OPENING,
    ['2026-01-15', 'M', { '120': 240_000, '600': -200_000, '391.01': -40_000 }],
    ['2026-01-16', 'M', { '391.01': 40_000, '391.02': -40_000 }],
    ['2026-01-17', 'M', { '120': -60_000, '600': 50_000, '391.02': 10_000 }],
    ['2026-01-31', 'M', { '391.02': 30_000, '360.01': -30_000 }],
  );
  await books.sync();
  expect(await books.estimates()).toMatchObject({
    kdv1: { matrahMinor: 150_000_00, hesaplananMinor: 30_000_00, odenecekMinor: 30_000_00 },
  });
});

// Both ways of booking a returned sale lead to the same payment of 30,000. Debited to 391 it
// lowers the base and the VAT; debited to 191 it leaves them at 200,000 and 40,000 and raises the
// deduction by 10,000.
test.each([
  ['391', 'the base', { matrahMinor: 150_000_00, hesaplananMinor: 30_000_00, odenecekMinor: 30_000_00 }],
  ['191', 'the deduction', { matrahMinor: 200_000_00, hesaplananMinor: 40_000_00, odenecekMinor: 30_000_00 }],
])('returned sales whose VAT was debited to %s change %s', async (account, _, expected) => {
  const books = await office(
    '2026-02-01T09:00:00Z',
    OPENING,
    ['2026-01-15', 'M', { '120': 240_000, '600': -200_000, '391': -40_000 }],
    ['2026-01-17', 'M', { '610': 50_000, [account]: 10_000, '120': -60_000 }],
  );
  await books.sync();
  expect(await books.estimates()).toMatchObject({ kdv1: expected });
});

test('one voucher for a whole month nets the VAT of the sales beside it, and takes back that of returned ones', async () => {
  const books = await office('2026-03-01T09:00:00Z', OPENING);
  // These five entries will share one voucher number. In such a voucher accounts of different
  // transactions stand side by side, so a debit on 391 may be a return or the netting at the
  // month's end: here 1,000 is the one and 39,000 the other.
  const month: Amounts[] = [
    { '120': 240_000, '600': -200_000, '391': -40_000 },
    { '610': 5000, '391': 1000, '120': -6000 },
    { '153': 50_000, '191': 10_000, '320': -60_000 },
    { '770': 9000, '360.02': -2000, '335': -7000 },
    { '391': 39_000, '191': -10_000, '360.01': -29_000 },
  ];
  books.nameAccount('360.01', 'Ödenecek KDV');
  books.nameAccount('360.02', 'Ücretlerden kesilen gelir vergisi');
  // Pushed by hand instead of through book(), which would give each entry a number of its own.
  // OPENING stays in the rows because push only adds to them.
  books.lines().push(...month.flatMap((amounts) => voucherLines('2026-01-31', '9', 'M', amounts)));
  await books.sync();
  // The base is 200,000 − 5,000 = 195,000 and its VAT 40,000 − 1,000 = 39,000. After 10,000 of
  // deductions 29,000 is to be paid, which is also what the last entry brings to 360.01.
  expect(await books.estimates()).toMatchObject({
    kdv1: {
      matrahMinor: 195_000_00,
      hesaplananMinor: 39_000_00,
      indirilecekMinor: 10_000_00,
      odenecekMinor: 29_000_00,
    },
  });
});

/**
 * These are the building blocks of a month in a single voucher. SOLD brings 20,000 of VAT, and
 * both RETURNED and CANCELLED take 1,380 of it back, which leaves the 18,620 that NETTED debits.
 * 1,380 + 18,620 is 20,000 again, so the total debit of 391 looks the same as in a month without
 * returns.
 */
const SOLD = { '120': 120_000, '600': -100_000, '391': -20_000 };
const RETURNED = { '610': 6900, '391': 1380, '120': -8280 };
/**
 * Differs from RETURNED only in the account: the invoice is taken back on 600 itself and not on
 * 610. The VAT and the customer's amount are the same.
 */
const CANCELLED = { '600': 6900, '391': 1380, '120': -8280 };
const BOUGHT = { '153': 10_000, '191': 2000, '320': -12_000 };
/**
 * Takes 200 of purchase VAT back. The month's netting then credits 191 with 1,800 instead of
 * 2,000, and both credits together again hide that something was returned.
 */
const GIVEN_BACK = { '320': 1200, '153': -1000, '191': -200 };
/**
 * The wage tax goes to 360 without a sub-account, the same account to which NETTED brings the VAT.
 * That mixture is what separates the second row below from the third.
 */
const WAGES = { '770': 9000, '360': -2000, '335': -7000 };
const NETTED = { '391': 18_620, '191': -2000, '360': -16_620 };

// The second element says whether the estimate has to doubt itself. Wages alone don't make it
// doubtful, nor do returns alone, but the two together do, and so do returned purchases without
// any wages.
test.each<[string, boolean, Amounts[]]>([
  ['sales and wages', false, [SOLD, BOUGHT, WAGES, { '391': 20_000, '191': -2000, '360': -18_000 }]],
  ['returned sales without wages', false, [SOLD, RETURNED, BOUGHT, NETTED]],
  ['returned sales and wages', true, [SOLD, RETURNED, BOUGHT, WAGES, NETTED]],
  ['a cancelled invoice and wages', true, [SOLD, CANCELLED, BOUGHT, WAGES, NETTED]],
  ['returned purchases', true, [SOLD, BOUGHT, GIVEN_BACK, { '391': 20_000, '191': -1800, '360': -18_200 }]],
])('a month’s single voucher with %s: its VAT is doubted, %s', async (_, isDoubted, month) => {
  const books = await office('2026-03-01T09:00:00Z', OPENING);
  books.lines().push(...month.flatMap((amounts) => voucherLines('2026-01-31', '9', 'M', amounts)));
  await books.sync();
  const returns = await books.owner.call('beyanname.liste', { companyId: books.companyId });
  const notes = returns.find(({ kind }) => kind === 'kdv1')?.turetme?.notlar ?? [];
  // Only the presence of the remark is compared, not its full text. An estimate without notes
  // counts as not doubted because of the empty list above.
  expect(notes.some((note) => note.includes('tek fişte'))).toBe(isDoubted);
  const { owner, companyId, periodId } = books;
  // 1 lira for each total is far from what any of these books hold. Where the books are certain,
  // the comparison must report a difference; where they are doubted, it must say that it can't
  // compare instead of blaming the return.
  const totals = { matrahMinor: 1_00, hesaplananMinor: 1_00, indirilecekMinor: 1_00 };
  const filed = { companyId, kind: 'kdv1', periodLabel: '2026-01', status: 'verildi', totals } as const;
  await owner.call('beyanname.kaydet', filed);
  const asked = { companyId, periodId, tur: 'beyan_muavin' } as const;
  await owner.call('karsilastirma.calistir', asked);
  const { sonuc } = await owner.call('karsilastirma.sonuc', asked);
  const durum = isDoubted ? 'karsilastirilamadi' : 'fark';
  expect(sonuc?.satirlar.map((row) => row.durum)).toEqual([durum, durum, durum]);
});

test('what a month takes over is doubted, too, where an earlier month’s single voucher hides returned sales', async () => {
  // The office starts with the opening alone. The rows of January are pushed as one voucher that
  // hides a return beside wages, and February gets an ordinary sale, which gives no cause for
  // doubt by itself.
  const books = await office('2026-03-01T09:00:00Z', OPENING);
  const { owner, companyId, sourceId } = books;
  const month = { year: 2026, interimMonths: 1, startDate: '2026-02-01', endDate: '2026-02-28' };
  const { id: periodId } = await owner.call('periods.create', { companyId, ...month });
  // January has 60,000 of VAT on purchases, more than its sales owe, so something is carried into
  // February. How much depends on the hidden return: 40,000 without it, 41,380 with it. That is
  // why the doubt has to travel with the amount.
  for (const amounts of [SOLD, RETURNED, { '153': 300_000, '191': 60_000, '320': -360_000 }, WAGES])
    books.lines().push(...voucherLines('2026-01-31', '9', 'M', amounts));
  books.lines().push(...voucherLines('2026-02-10', '10', 'M', SOLD));
  // Reads February as a period of its own. The sync helper wouldn't do, since it reads the period
  // with which the office was made; hence also the explicit wait in the next line.
  await owner.call('kaynak.senkron', { sourceId, periodId, jobId });
  await books.derived();
  const [estimate] = await owner.call('beyanname.liste', { companyId, kinds: ['kdv1'] });
  expect(estimate?.turetme?.notlar.join()).toContain('tek fişte');
});

test('VAT that is paid straight from 391 is no cancelled invoice, unlike what a buyer gets back with his money', async () => {
  // Two vouchers debit 391 and credit the bank. The one of 16 February has 610 beside it and is a
  // return of 5,000 with 1,000 of VAT. The one of the 26th pays the 20,000 of January and has
  // nothing but a cost of 100 beside it.
  const books = await office(
    '2026-03-01T09:00:00Z',
    OPENING,
    ['2026-01-15', 'M', { '120': 120_000, '600': -100_000, '391': -20_000 }],
    ['2026-02-15', 'M', { '120': 60_000, '600': -50_000, '391': -10_000 }],
    ['2026-02-16', 'M', { '610': 5000, '391': 1000, '102': -6000 }],
    ['2026-02-26', 'M', { '391': 20_000, '770': 100, '102': -20_100 }],
  );
  await books.sync();
  // 100,000 + 50,000 − 5,000 = 145,000 and 20,000 + 10,000 − 1,000 = 29,000. Had the payment been
  // taken for a cancelled invoice, another 20,000 of VAT would be gone.
  expect(await books.estimates()).toMatchObject({
    kdv1: { matrahMinor: 145_000_00, hesaplananMinor: 29_000_00, odenecekMinor: 29_000_00 },
  });
});

test('returned sales, a cancelled invoice and withheld VAT are no difference between a program’s books and the filed return', async () => {
  // The sales of 18 January are cancelled on the 19th and cancel out. Of the 2,000 on the 20th the
  // buyer keeps 1,800 back, so 200 is the seller's own. Together with the 40,000 of the first sale
  // that is 40,200 before the returned sales.
  const books = await office(
    '2026-03-01T09:00:00Z',
    OPENING,
    ['2026-01-15', 'M', { '120': 240_000, '600': -200_000, '391': -40_000 }],
    ['2026-01-16', 'M', { '153': 50_000, '191': 10_000, '320': -60_000 }],
    ['2026-01-17', 'M', { '610': 5000, '391': 1000, '120': -6000 }],
    ['2026-01-18', 'M', { '120': 12_000, '600': -10_000, '391': -2000 }],
    ['2026-01-19', 'M', { '120': -12_000, '600': 10_000, '391': 2000 }],
    ['2026-01-20', 'M', { '120': 10_200, '136.01': 1800, '600': -10_000, '391': -2000 }],
    ['2026-01-31', 'M', { '391': 41_000, '136.01': -1800, '191': -10_000, '360': -29_200 }],
  );
  books.nameAccount('136.01', 'Tevkif edilen KDV');
  await books.sync();
  const { owner, companyId, periodId } = books;
  const asked = { companyId, periodId, tur: 'beyan_muavin' } as const;
  // The VAT of returned sales, 1,000, may stand in a filed return in one of two places: as a
  // deduction, 40,200 less 11,000, or taken off at once, 39,200 less 10,000. Both pay 29,200,
  // which is what the books bring to 360. The last two rows have it in neither place or in both,
  // and then the first line differs.
  for (const [hesaplananMinor, indirilecekMinor, durumlar] of [
    [40_200_00, 11_000_00, ['uyumlu', 'uyumlu']],
    // Without the returned sales, as the estimate is.
    [39_200_00, 10_000_00, ['uyumlu', 'uyumlu']],
    // They were booked after the return, or count twice.
    [40_200_00, 10_000_00, ['fark', 'uyumlu']],
    [39_200_00, 11_000_00, ['fark', 'uyumlu']],
  ] as const) {
    const odenecekMinor = hesaplananMinor - indirilecekMinor;
    // Three totals are filed but two lines are compared, as the expected lists show: the amount to
    // be paid follows from the other two and gets no line of its own.
    const totals = { hesaplananMinor, indirilecekMinor, odenecekMinor };
    const filed = { companyId, kind: 'kdv1', periodLabel: '2026-01', status: 'verildi', totals } as const;
    await owner.call('beyanname.kaydet', filed);
    await owner.call('karsilastirma.calistir', asked);
    const { sonuc } = await owner.call('karsilastirma.sonuc', asked);
    expect(sonuc?.satirlar.map(({ durum }) => durum)).toEqual(durumlar);
  }
});

test('one voucher for a whole month may pay the VAT that the month before left on 391', async () => {
  const books = await office('2026-03-01T09:00:00Z', OPENING);
  // Each month nets only its purchase VAT and leaves the rest on 391: 40 − 10 = 30 after January.
  // February's voucher pays those 30 beside its own entries, where they could be mistaken for VAT
  // of returned sales.
  const months: [string, Amounts[]][] = [
    [
      '2026-01-31',
      [
        { '120': 240, '600': -200, '391': -40 },
        { '153': 50, '191': 10, '320': -60 },
        { '391': 10, '191': -10 },
      ],
    ],
    [
      '2026-02-28',
      [
        { '120': 120, '600': -100, '391': -20 },
        { '153': 25, '191': 5, '320': -30 },
        { '391': 5, '191': -5 },
        { '391': 30, '102': -30 },
      ],
    ],
  ];
  // The day serves as the voucher number too, so the entries of one month share a number and the
  // two months don't.
  for (const [day, entries] of months)
    books.lines().push(...entries.flatMap((amounts) => voucherLines(day, day, 'M', amounts)));
  await books.sync();
  // Both months together owe 40 + 20 = 60 and deduct 10 + 5, which leaves 45. Had the payment of
  // 30 been read as a return, only 30 would be left of the 60.
  expect(await books.estimates()).toMatchObject({ kdv1: { hesaplananMinor: 60_00, odenecekMinor: 45_00 } });
});

test('VAT that is left on 391 to be paid from there isn’t taken for that which buyers withheld', async () => {
  // The buyer keeps 180 of 200, which stands as a debit on 391.09. In February that debit is
  // cleared, 10 of purchase VAT is deducted, and the remaining 10 stays on 391.01 until it is
  // paid. That rest is the seller's own debt and no withheld VAT, so 20 is owed and 10 paid.
  const books = await office(
    '2026-03-01T09:00:00Z',
    OPENING,
    ['2026-01-15', 'M', { '120': 1020, '600': -1000, '391.01': -200, '391.09': 180 }],
    ['2026-01-16', 'M', { '153': 50, '191': 10, '320': -60 }],
    ['2026-02-10', 'M', { '391.01': 190, '391.09': -180, '191': -10 }],
    ['2026-02-26', 'M', { '391.01': 10, '102': -10 }],
  );
  await books.sync();
  expect(await books.estimates()).toMatchObject({ kdv1: { hesaplananMinor: 20_00, odenecekMinor: 10_00 } });
});

test('a discount that an invoice names bears no VAT', async () => {
  // The VAT of 9,500 is 10 per cent of 95,000, the price after the discount on 611. The base has
  // to follow the discount although 600 shows the full 100,000.
  const books = await office('2026-02-01T09:00:00Z', OPENING, [
    '2026-01-15',
    'M',
    { '120': 104_500, '611': 5000, '600': -100_000, '391': -9500 },
  ]);
  await books.sync();
  expect(await books.estimates()).toMatchObject({ kdv1: { matrahMinor: 95_000_00 } });
});

// In each row the buyer keeps 18,000 of 20,000 back, but the books hold that on different accounts
// and under two names. On 136 and 192 the debit might just as well be a receivable of another
// kind, so the name matters there.
test.each([
  ['391.02', 'Tevkif edilen KDV'],
  ['136.01', 'Tevkif edilen KDV'],
  ['192.01', 'Tevkif edilen KDV'],
  ['136.01', 'Tevkifattan İade Alınacak KDV'],
  ['192.01', 'Tevkifattan İade Alınacak KDV'],
])('VAT that the buyer withholds is none of the seller’s: on %s “%s”', async (account, name) => {
  const books = await office(
    '2026-03-01T09:00:00Z',
    OPENING,
    ['2026-01-15', null, { '120': 102_000, '600': -100_000, '391.01': -20_000, [account]: 18_000 }],
    ['2026-01-31', 'M', { '391.01': 20_000, [account]: -18_000, '360': -2000 }],
    ['2026-02-16', 'M', { '153': 5000, '191': 1000, '320': -6000 }],
  );
  // Names only 136.01 and 192.01. In the row with 391.02 that account gets no name from here, so
  // what it holds has to follow from its entries.
  for (const code of ['136.01', '192.01']) books.nameAccount(code, name);
  await books.sync();
  // The seller owes 2,000 in January and pays it. The 1,000 that is bought in February can't lower
  // January's payment afterwards; it is carried on. Netting both months at once would give 1,000
  // to pay and nothing to carry.
  expect(await books.estimates()).toMatchObject({
    kdv1: { hesaplananMinor: 2000_00, odenecekMinor: 2000_00, devredenMinor: 1000_00 },
  });
});

test('VAT that buyers withheld in December is no part of what it carries on, though it is netted in January', async () => {
  // December was never netted, so its accounts stand open in the opening. Of the 60 on 391 the
  // buyers kept 50, which leaves 10 of the seller's own. 100 − 10 = 90 is carried into January,
  // and with January's 10 it becomes 100. Without regard to 136.01 it would be 50.
  const books = await office(
    '2026-02-01T09:00:00Z',
    ['2026-01-01', 'ACILIS', { '191': 100, '391': -60, '136.01': 50, '500': -90 }],
    ['2026-01-20', 'M', { '153': 50, '191': 10, '320': -60 }],
  );
  books.nameAccount('136.01', 'Tevkif edilen KDV');
  await books.sync();
  expect(await books.estimates()).toMatchObject({ kdv1: { devredenMinor: 100_00 } });
});

test('a month takes over what the year’s earlier ones carried on, though they are netted once they are over', async () => {
  // January owes 130 and has 100 carried over, February only buys and carries 60 on, March sells
  // with 20 of VAT. Yet the voucher that nets the first two months is dated 1 March and takes 70
  // from 190 and 60 from 191, so March's own entries contain the movements of other months.
  const books = await office(
    '2026-04-05T09:00:00Z',
    ['2026-01-01', 'ACILIS', { '190': 100, '500': -100 }],
    ['2026-01-20', 'M', { '120': 780, '600': -650, '391': -130 }],
    ['2026-02-20', 'M', { '153': 300, '191': 60, '320': -360 }],
    ['2026-03-01', 'M', { '391': 130, '190': -70, '191': -60 }],
    ['2026-03-20', 'M', { '120': 120, '600': -100, '391': -20 }],
  );
  const { owner, companyId, sourceId } = books;
  const days = { startDate: '2026-03-01', endDate: '2026-03-31' };
  const { id: periodId } = await owner.call('periods.create', {
    companyId,
    year: 2026,
    interimMonths: 1,
    ...days,
  });
  await owner.call('kaynak.senkron', { sourceId, periodId, jobId });
  await books.derived();
  // Month by month February ends with 60, and 60 − 20 = 40 goes on after March. Judged by the
  // balances at the end of March it would be only 30 − 20 = 10, because those treat January's debt
  // as settled by the later VAT.
  expect(await books.estimates()).toMatchObject({ kdv1: { periodLabel: '2026-03', devredenMinor: 40_00 } });
  // Searched by period, because the run of March alone is wanted. Its trial balance has to stay as
  // the books have it, 30 on 190 and 20 on 391: the estimate reckons anew and doesn't change the
  // balances. Account 360 is asked for as well and must give no line.
  const run = (await owner.call('analiz.calistirmalar', { companyId })).find((r) => r.periodId === periodId);
  const held = listTrialBalanceLines(books.core.database.db, run?.trialBalanceId ?? '', {
    prefixes: ['190', '191', '360', '391'],
  });
  expect(held.map((line) => [line.accountCode, line.debitBalanceMinor, line.creditBalanceMinor])).toEqual([
    ['190', 30_00, 0],
    ['191', 0, 0],
    ['391', 0, 20_00],
  ]);
});

// 101.02 holds cheques in dollars and 102.02 a bank account. Both count as cash, so the same
// figures are expected for either.
test.each([
  ['102.02', 'Banka USD'],
  ['101.02', 'USD çekler'],
])(
  'vouchers tell what exchange rates added to an exporter’s dollars on %s, beside what a customer’s brought',
  async (dollars, name) => {
    // All exchange gains lie on 646.01, so only the vouchers tell them apart. 100 came with a
    // customer's payment, 1,100 for an invoice of 1,000. 30 arose when 500 was sold for 530, and
    // 70 at the year's end; these two concern dollars that were held already.
    const books = await office(
      '2027-01-20T09:00:00Z',
      ['2025-12-31', 'M', { '102': 400_000, '500': -400_000 }],
      ['2026-01-01', 'ACILIS', { '102': 400_000, '500': -400_000 }],
      ['2026-03-10', 'M', { '120.01': 1000, '601': -1000 }],
      ['2026-04-10', 'M', { [dollars]: 1100, '120.01': -1000, '646.01': -100 }],
      ['2026-05-10', 'M', { '102': 530, [dollars]: -500, '646.01': -30 }],
      ['2026-12-31', 'M', { [dollars]: 70, '646.01': -70 }],
    );
    books.nameAccount(dollars, name);
    books.nameAccount('646.01', 'Kambiyo kârları');
    const { owner, companyId, sourceId } = books;
    const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
    await owner.call('kaynak.senkron', { sourceId, periodId, jobId });
    await books.derived();
    await books.sync();
    const { cashflow } = await owner.call('analiz.tablolar', { runId: (await books.run()).id });
    const totals = cashflow.lines.filter(({ kind }) => kind === 'TOPLAM').map(({ current }) => current.value);
    // 1,100 came in from customers, and nothing was invested or borrowed. Cash grew by 1,200,
    // though: the 30 and 70 on the dollars themselves are no receipts and appear only in the last
    // total, not in the first.
    expect(totals).toEqual(['1100', '0', '0', '1200']);
  },
);

test('VAT of an invoice that came late is carried into the next month, though only its own was read anew', async () => {
  const january: Voucher = ['2026-01-20', 'M', { '153': 50, '191': 10, '320': -60 }];
  const february: Voucher = ['2026-02-20', 'M', { '770': 5, '191': 1, '320': -6 }];
  // The two months buy with 10 and 1 of VAT and sell nothing, so everything is carried on: 11
  // after February. Each month is a period of its own and is read on its own.
  const books = await office('2026-03-05T09:00:00Z', OPENING, january, february);
  const { owner, companyId, sourceId, core } = books;
  const days = { companyId, year: 2026, interimMonths: 1 };
  const months = [
    await owner.call('periods.create', { ...days, startDate: '2026-01-01', endDate: '2026-01-31' }),
    await owner.call('periods.create', { ...days, startDate: '2026-02-01', endDate: '2026-02-28' }),
  ];
  const read = async ({ id: periodId }: { id: string }) => {
    await owner.call('kaynak.senkron', { sourceId, periodId, jobId });
    await books.derived();
  };
  for (const month of months) await read(month);
  core.setNow('2026-03-06T09:00:00Z');
  // An invoice with 4 of VAT turns up in January after both months were read. The February voucher
  // is passed unchanged, so nothing in that month's own entries hints at a change.
  books.book(OPENING, january, ['2026-01-31', 'M', { '153': 20, '191': 4, '320': -24 }], february);
  // Only January is read again. The estimate of February still has to become 10 + 4 + 1 = 15; if
  // it were kept from its own reading, it would say 11.
  for (const month of months.slice(0, 1)) await read(month);
  const [estimate] = await owner.call('beyanname.liste', { companyId, kinds: ['kdv1'] });
  expect(estimate).toMatchObject({ periodLabel: '2026-02', totals: { devredenMinor: 15_00 } });
});

test('VAT that buyers withheld last year is none of the seller’s, though the new year no longer names its account', async () => {
  // Of December's 200 the buyers kept 180, so 20 was owed against 100 of deductions, and the books
  // carry 80 on 190. The new year has neither an opening voucher nor an entry on 136.01; what that
  // account was must be known from last year's entries. 80 and January's 10 are 90.
  const books = await office(
    '2026-02-01T09:00:00Z',
    ['2025-01-01', 'ACILIS', { '102': 100, '500': -100 }],
    ['2025-12-10', 'M', { '120': 1020, '136.01': 180, '600': -1000, '391': -200 }],
    ['2025-12-11', 'M', { '153': 500, '191': 100, '320': -600 }],
    ['2025-12-31', 'M', { '391': 200, '136.01': -180, '191': -100, '190': 80 }],
    ['2026-01-20', 'M', { '153': 50, '191': 10, '320': -60 }],
  );
  books.nameAccount('136.01', 'Tevkif edilen KDV');
  await books.sync();
  expect(await books.estimates()).toMatchObject({ kdv1: { devredenMinor: 90_00 } });
});

test.each(['400.01', '409.01'])(
  'vouchers tell that a loan on %s was revalued, though its costs share an account without a telling name',
  async (loan) => {
    // 780.01 takes both the interest of 300, which was paid, and the 500 by which the loan grew on
    // 31 December. The account's name fits either, so it is the loan on the other side of the
    // voucher that shows the 500 to be a revaluation.
    const books = await office(
      '2027-01-20T09:00:00Z',
      ['2025-12-31', 'M', { '102': 400_000, '500': -400_000 }],
      OPENING,
      ['2026-03-10', 'M', { '102': 20_000, [loan]: -20_000 }],
      ['2026-10-10', 'M', { '780.01': 300, '102': -300 }],
      ['2026-12-31', 'M', { '780.01': 500, [loan]: -500 }],
      ['2026-12-31', 'Y', { '661': 800, '781': -800 }],
      ['2026-12-31', 'K', { '102': 9000, '600': -9000 }],
    );
    books.nameAccount(loan, 'USD yatırım kredisi');
    books.nameAccount('780.01', 'Finansman giderleri');
    const { owner, companyId, sourceId } = books;
    const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
    await owner.call('kaynak.senkron', { sourceId, periodId, jobId });
    await books.derived();
    await books.sync();
    const { id: runId } = await books.run();
    const { cashflow } = await owner.call('analiz.tablolar', { runId });
    const totals = cashflow.lines.filter(({ kind }) => kind === 'TOPLAM').map(({ current }) => current.value);
    const { items } = await owner.call('analiz.kapanisKontrol', { runId });
    const revaluation = items.find(({ code }) => code === 'KUR_DEGERLEME');
    // Sales of 9,000 less 300 of interest make 8,700 from operations, and 20,000 was borrowed. The
    // 500 must not appear as further borrowing. It comes back as the effect of the revaluation,
    // which counts as done and lowered the result.
    expect([totals, revaluation?.status, revaluation?.impact?.value]).toEqual([
      ['8700', '0', '20000', '28700'],
      'yapilmis',
      '-500',
    ]);
  },
);

// The four totals are the money from operations, from investments, from financing, and the change
// of cash. A row describes a voucher that changes many balances but moves little or no money,
// where comparing two balance sheets alone would invent payments. `since` is a second voucher, for
// what happens later with balances that were taken over.
test.each<[what: string, amounts: Amounts, totals: string[], since?: Amounts]>([
  ['a machine as capital', { '253': 2000, '191': 400, '501': -2400 }, ['0', '0', '0', '0']],
  ['a machine and a fund as capital', { '253': 2000, '549': 400, '500': -2400 }, ['0', '0', '0', '0']],
  ['a machine and money as capital', { '102': 500, '253': 2000, '500': -2500 }, ['0', '0', '500', '500']],
  [
    'a partner’s loan and reserves that become capital',
    { '331': 700, '570': 100, '500': -800 },
    ['0', '0', '0', '0'],
  ],
  [
    'a company that was merged into this one',
    { '102': 900, '120': 300, '253': 1000, '257': -400, '320': -1000, '500': -500, '570': -300 },
    ['0', '0', '900', '900'],
  ],
  [
    'a sister that was merged into this one without new shares',
    { '102': 900, '120': 300, '320': -1000, '529': -200 },
    ['0', '0', '900', '900'],
  ],
  [
    'a merged sister’s VAT that was netted and paid since',
    { '102': 900, '191': 30, '320': -680, '391': -50, '529': -200 },
    ['-20', '0', '900', '880'],
    { '102': -20, '191': -30, '391': 50 },
  ],
  ['a supplier’s claim that becomes capital', { '320': 700, '500': -700 }, ['0', '0', '0', '0']],
  ['goods of a partner company that become its loan', { '320': 700, '331': -700 }, ['0', '0', '0', '0']],
  [
    'interest that a partner company adds to its loan',
    { '660': 100, '191': 20, '331': -120 },
    ['0', '0', '0', '0'],
  ],
  [
    'interest that is charged to one company and by another in one voucher',
    { '133': 240, '642': -200, '391': -40, '660': 100, '191': 20, '331': -120 },
    ['0', '0', '0', '0'],
  ],
  ['interest that was paid to it', { '660': 100, '191': 20, '102': -120 }, ['-120', '0', '0', '-120']],
  ['a machine that was bought', { '253': 300, '102': -300 }, ['0', '-300', '0', '-300']],
  ['goods that become a machine', { '253': 100, '153': -100 }, ['0', '0', '0', '0']],
  ['an advance that paid a machine', { '253': 100, '159': -100 }, ['100', '-100', '0', '0']],
])('the cash flow counts only money: %s', async (_, amounts, expected, since) => {
  // Gives each account that the rows draw on a balance to start from, so that claims and reserves
  // can shrink without turning negative. The debits of 10,500 equal the credits. The same amounts
  // end 2025 and open 2026, so nothing changes between the years.
  const opening = {
    '102': 9000,
    '153': 1000,
    '159': 500,
    '320': -800,
    '331': -900,
    '570': -100,
    '500': -8700,
  };
  // A sale of 1 on credit is in all rows: it is income without money, so even a row of zeros
  // belongs to a year with a result. The optional voucher is spread in only where the row has one,
  // typed as Voucher because an array literal would otherwise lose its fixed shape.
  const books = await office(
    '2027-01-20T09:00:00Z',
    ['2025-12-31', 'M', opening],
    ['2026-01-01', 'ACILIS', opening],
    ['2026-03-10', 'M', { '120': 1, '600': -1 }],
    ['2026-03-11', 'M', amounts],
    ...(since ? [['2026-03-31', 'M', since] satisfies Voucher] : []),
  );
  // The supplier account and the partner's account both bear the name of the same holding. This is
  // what lets goods that were owed on 320 turn into a loan on 331 without looking like money that
  // was paid and borrowed again.
  books.nameAccount('320', 'Ada Holding A.Ş.');
  books.nameAccount('331', 'Ada Holding cari hesabı');
  const { owner, companyId, sourceId } = books;
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  await owner.call('kaynak.senkron', { sourceId, periodId, jobId });
  await books.derived();
  await books.sync();
  const { cashflow } = await owner.call('analiz.tablolar', { runId: (await books.run()).id });
  const totals = cashflow.lines.filter(({ kind }) => kind === 'TOPLAM').map(({ current }) => current.value);
  // Two examples from the table: a machine for 300 from the bank gives −300 under investments and
  // in the sum. An advance of 100 on 159 that becomes a machine gives 100 and −100 and no change,
  // because the money had left before.
  expect(totals).toEqual(expected);
  // Holds for each row, also where 331 rises by interest of 120 or by goods for 700, or falls by
  // 700 that become capital. The line has to exist and be zero, for none of that was lent or paid
  // back in money.
  expect(cashflow.lines.find(({ label }) => label.startsWith('Ortaklara borçlar'))?.current.value).toBe('0');
});

// The company lends its subsidiary 2,000 in February, and on 20 May a dividend of 900 is booked in
// different ways. In the first two rows all 900 and 700 of the loan arrive: 900 from operations
// and −2,000 + 700 = −1,300 from investments, whether by two vouchers or one. In the third only
// 400 arrives, and the 500 still owed on 133.01 is no new loan.
test.each<[what: string, vouchers: Amounts[], totals: string[]]>([
  [
    'alone',
    [
      { '102': 900, '641.01': -900 },
      { '102': 700, '133.01': -700 },
    ],
    ['900', '-1300', '0', '-400'],
  ],
  [
    'with a part of the loan',
    [{ '102': 1600, '641.01': -900, '133.01': -700 }],
    ['900', '-1300', '0', '-400'],
  ],
  ['while the rest is owed', [{ '102': 400, '133.01': 500, '641.01': -900 }], ['400', '-2000', '0', '-1600']],
  [
    'from another one while its own is owed',
    [{ '102': 700, '133.01': 900, '640.01': -700, '641.01': -900 }],
    ['700', '-2000', '0', '-1300'],
  ],
])(
  'a dividend that came straight to the bank %s is no part of what the same subsidiary was lent',
  async (_, vouchers, expected) => {
    // Opening and loan are the same for all rows. The vouchers of a row are given the same day, so
    // neither date nor order can help to tell a dividend from a repayment.
    const books = await office(
      '2027-01-20T09:00:00Z',
      OPENING,
      ['2026-02-03', 'M', { '133.01': 2000, '102': -2000 }],
      ...vouchers.map((amounts): Voucher => ['2026-05-20', 'M', amounts]),
    );
    // The names tie the loan account to the income account: both contain the subsidiary's name,
    // one with its legal form and the other with a word for dividends. In the last row 640.01 has
    // no such name, so its 700 belongs to somebody else and is kept apart from the 900 that is
    // owed.
    books.nameAccount('133.01', 'Ada Üretim A.Ş.');
    books.nameAccount('641.01', 'Ada Üretim temettü geliri');
    await books.sync();
    const { cashflow } = await books.owner.call('analiz.tablolar', { runId: (await books.run()).id });
    const totals = cashflow.lines.filter(({ kind }) => kind === 'TOPLAM').map(({ current }) => current.value);
    expect(totals).toEqual(expected);
  },
);

test('what a loan’s currency adds to the machine that it paid for was neither borrowed nor invested', async () => {
  // The loan pays the machine without touching the bank, which still counts as 20,000 borrowed and
  // invested. At the year's end the loan grows by 800 through its currency, and that is spread
  // over the machine, the stock and the costs: 700 + 40 + 60.
  const books = await office(
    '2027-01-20T09:00:00Z',
    ['2025-12-31', 'M', { '102': 400_000, '500': -400_000 }],
    OPENING,
    ['2026-03-10', 'M', { '258': 20_000, '400.01': -20_000 }],
    ['2026-12-31', 'M', { '258': 700, '153': 40, '780.01': 60, '400.01': -800 }],
  );
  books.nameAccount('400.01', 'USD yatırım kredisi');
  const { core, owner, companyId, sourceId } = books;
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  await owner.call('kaynak.senkron', { sourceId, periodId, jobId });
  await books.derived();
  await books.sync();
  const { db } = core.database;
  // voucherLines is given no description, so the text is written straight into the stored entries.
  // The date picks out the one voucher of 31 December 2026; that of 2025 has another date.
  db.update(journalLines)
    .set({ description: 'Kur farkı' })
    .where(eq(journalLines.txDate, '2026-12-31'))
    .run();
  // The analysis of the sync was made before the description existed. It has to be derived again,
  // and waited for, or the expectation would look at the old one.
  await owner.call('turetme.yenidenDene', { companyId, periodId: books.periodId });
  await books.derived();
  const { cashflow } = await owner.call('analiz.tablolar', { runId: (await books.run()).id });
  const totals = cashflow.lines.filter(({ kind }) => kind === 'TOPLAM').map(({ current }) => current.value);
  // Only the 20,000 of March remains on both sides. If the 700 on 258 and the 800 on the loan were
  // taken for money, the totals would be −20,700 and 20,800.
  expect(totals).toEqual(['0', '-20000', '20000', '0']);
});

test('VAT is netted month by month, and arises with the invoice for months to come', async () => {
  // January's invoice covers months to come: 40,000 is income now and 60,000 waits on 380, but the
  // VAT of 20,000 is due on the whole 100,000. When 10,000 moves to 600 in February, no further
  // VAT arises.
  const books = await office(
    '2026-03-20T09:00:00Z',
    OPENING,
    ['2026-01-15', 'M', { '120': 120_000, '600': -40_000, '380': -60_000, '391': -20_000 }],
    ['2026-02-05', 'M', { '153': 150_000, '191': 30_000, '320': -180_000 }],
    ['2026-02-10', 'M', { '380': 10_000, '600': -10_000 }],
    ['2026-02-28', 'M', { '136': 25_000, '191': -25_000 }],
    ['2026-03-12', 'M', { '120': 60_000, '600': -50_000, '391': -10_000 }],
  );
  await books.sync();
  // March has 5,000 left of February's excess: the rest was asked back.
  expect(await books.estimates()).toMatchObject({
    kdv1: { matrahMinor: 150_000_00, odenecekMinor: 25_000_00, devredenMinor: 0 },
  });
});

// The last voucher of 1 lira decides how far the books reach, and with it the label of the
// estimate: the whole period's in one row, January's in the other. The VAT has to be the same,
// because only January has any.
test.each([
  ['2026-02-28', '2026'],
  ['2026-01-31', '2026-01'],
])('a refund that was refused is deducted again, in books until %s', async (until, periodLabel) => {
  // Of the 25,000 that was asked back 10,000 is refused and returns from 136 to 190. With the
  // 5,000 already there 15,000 is deducted from January's 20,000. The move is no purchase, but it
  // raises the deduction.
  const books = await office(
    '2026-03-10T09:00:00Z',
    ['2026-01-01', 'ACILIS', { '102': 400_000, '136': 25_000, '190': 5_000, '500': -430_000 }],
    ['2026-01-12', 'M', { '190': 10_000, '136': -10_000 }],
    ['2026-01-20', 'M', { '120': 120_000, '600': -100_000, '391': -20_000 }],
    ['2026-01-31', 'M', { '391': 20_000, '190': -15_000, '360': -5_000 }],
    [until, 'M', { '770': 1, '102': -1 }],
  );
  await books.sync();
  expect(await books.estimates()).toMatchObject({
    kdv1: { periodLabel, indirilecekMinor: 15_000_00, odenecekMinor: 5_000_00, devredenMinor: 0 },
  });
});

test('an exporter who asks back all of his VAT has deducted it', async () => {
  // Sales on 601 bear no VAT here, so all 10,000 of the purchases is left over and moves to 136.
  // The estimate must show it as deducted and not as carried on; otherwise the company would have
  // it twice.
  const books = await office(
    '2026-02-01T09:00:00Z',
    OPENING,
    ['2026-01-15', 'M', { '120': 500_000, '601': -500_000 }],
    ['2026-01-16', 'M', { '153': 50_000, '191': 10_000, '320': -60_000 }],
    ['2026-01-31', 'M', { '136': 10_000, '191': -10_000 }],
  );
  await books.sync();
  expect(await books.estimates()).toMatchObject({
    kdv1: { indirilecekMinor: 10_000_00, devredenMinor: 0 },
  });
});

// Both vouchers take 60 from 190, and only the other account tells why. Against 361 the money is
// spent: 100 − 10 for January − 60 leaves 30 for February's 40, so 10 is to be paid. Against
// 360.01 it merely settles the VAT itself, and 100 − 10 − 40 = 50 goes on.
test.each([
  ['set off against premiums', { '361': 60, '190': -60 }, { odenecekMinor: 10_00, devredenMinor: 0 }],
  [
    'used for what a month has to pay',
    { '360.01': 60, '190': -60 },
    { odenecekMinor: 0, devredenMinor: 50_00 },
  ],
])('carried VAT that is %s', async (_, voucher, expected) => {
  // January's 10 is brought to 360.01 although 100 stands on 190. The estimate reckons with the
  // carried amount all the same. None of the later vouchers has a type, so the accounts alone have
  // to tell what they do.
  const books = await office(
    '2026-03-02T09:00:00Z',
    ['2026-01-01', 'ACILIS', { '102': 400, '190': 100, '500': -500 }],
    ['2026-01-15', null, { '120': 60, '600': -50, '391': -10 }],
    ['2026-01-31', null, { '391': 10, '360.01': -10 }],
    ['2026-02-10', null, { '120': 240, '600': -200, '391': -40 }],
    ['2026-02-20', null, voucher],
  );
  await books.sync();
  expect(await books.estimates()).toMatchObject({ kdv1: expected });
});

test('VAT of books that another program began is that of their own months', async () => {
  // The opening of 1 July contains sales of 300,000 from the first half-year. They belong to the
  // profit that has added up since January, 400,000 in all, but not to the VAT base, which holds
  // only the 100,000 that these books sold themselves.
  const books = await office(
    '2026-10-05T09:00:00Z',
    ['2026-07-01', 'ACILIS', { '102': 600_000, '600': -300_000, '500': -300_000 }],
    ['2026-09-10', 'M', { '120': 120_000, '600': -100_000, '391': -20_000 }],
  );
  await books.sync();
  expect(await books.estimates()).toMatchObject({
    kdv1: { periodLabel: '2026-Q3', matrahMinor: 100_000_00 },
    gecici: { periodLabel: '2026-Q3', ticariKarMinor: 400_000_00 },
  });
  // What the old program still holds ends before.
  books.book(OPENING, ['2026-06-30', 'M', { '102': 300_000, '600': -300_000 }]);
  await expect(books.sync()).rejects.toThrow('01.07.2026 gününden beri başka bir programda');
  // Nor is it newer for a voucher that was booked there since.
  books.book(OPENING, ['2026-09-30', 'M', { '770': 500, '102': -500 }]);
  await expect((await books.oldProgram())()).rejects.toThrow('01.07.2026 gününden beri başka bir programda');
});

test('books of another program aren’t replaced by ones that hold less, nor by others without a word', async () => {
  const sale = (day: string): Voucher => [day, 'M', { '102': 10, '600': -10 }];
  // The source of the office is read first and becomes the holder of the books. Everything
  // afterwards is read through the second one, which has to justify replacing it.
  const books = await office('2027-01-05T09:00:00Z', OPENING, sale('2026-05-01'), sale('2026-11-30'));
  await books.sync();
  const syncOld = await books.oldProgram();
  // The two ways of holding less: the first list has as many sales but ends a month sooner, the
  // second reaches further but has one sale instead of two. Either is enough for a refusal that
  // asks the user to archive the first source.
  for (const less of [[sale('2026-03-01'), sale('2026-10-31')], [sale('2026-12-02')]]) {
    books.book(OPENING, ...less);
    await expect(syncOld()).rejects.toThrow('“Zirve 2026” kaynağını arşivleyin');
  }
  // As many vouchers until the same day, but others: only a person knows which program goes on.
  books.book(OPENING, sale('2026-05-02'), sale('2026-11-30'));
  await expect(syncOld()).rejects.toThrow(
    'Hangisinin güncel olduğu kayıtlardan anlaşılmadığı için yazılmadı',
  );
  // As many sales as before, one of them in common, and a later last day: now the second source
  // may take over. It still has to say whose entries it replaced.
  books.book(OPENING, sale('2026-05-01'), sale('2026-12-02'));
  expect((await syncOld()).sync.message).toContain('“Zirve 2026” kaynağının kayıtları duruyordu');
});

test('books that another program began bring its income along, or lack those months', async () => {
  const sale: Voucher = ['2026-09-10', 'M', { '102': 1_000, '600': -1_000 }];
  // The opening puts the result of the earlier months on 590 as one sum and has no income
  // accounts. The profit since January therefore can't be known from these books, only that since
  // July.
  const books = await office(
    '2026-10-05T09:00:00Z',
    ['2026-07-01', 'ACILIS', { '102': 700, '590': -300, '500': -400 }],
    sale,
  );
  const { owner, companyId, periodId } = books;
  const profit = async () => {
    const asked = { companyId, periodId, arac: 'geciciVergi', yil: 2026 } as const;
    return (await owner.call('vergiHesap.oneriler', asked)).alanlar.find(({ key }) => key === 'ticariKar')
      ?.figure;
  };
  // The same expectation is used twice, for an opening without income and for books without any
  // opening. 1,000 is the September sale; the status and the note say that the months before are
  // absent from it.
  const lacking = { value: '1000', status: 'kismi', note: expect.stringContaining('önceki aylarının gelir') };
  expect((await books.sync()).warnings.join()).toContain('gelir ve gider hesaplarını da içeren bir açılış');
  expect(await profit()).toMatchObject(lacking);
  // Nor does a program without any opening voucher begin with last year's end.
  const goesOn: Voucher = ['2026-10-02', 'M', { '102': 5, '600': -5 }];
  books.book(sale, goesOn);
  await books.sync();
  expect(await profit()).toMatchObject(lacking);
  // This opening has 300 on 600, so the profit becomes 300 + 1,000 = 1,300 and exact. It also
  // opens a customer balance of 700, for the report that follows.
  books.book(['2026-07-01', 'ACILIS', { '120': 700, '600': -300, '500': -400 }], sale, goesOn);
  await books.sync();
  expect(await profit()).toMatchObject({ value: '1300', status: 'kesin' });
  const asked = { companyId, periodId, asOf: '2026-09-30', direction: 'alacak' } as const;
  // The opening tells the sum but not from which invoices it stems. Its age can only be counted
  // from the day of the opening, and the note next to the balance has to admit that.
  expect((await owner.call('musteri.agingReport', asked)).report?.rows).toMatchObject([
    { balance: { value: '700', note: expect.stringContaining('yaşı devir kaydının gününden sayıldı') } },
  ]);
});

test('books without an opening voucher begin with last year’s end, and without that no balance is exact', async () => {
  // The books start in February without an opening voucher. 102 gains 120,000 and 100 loses 10,
  // which makes assets of 119,990 and a cash account below zero, but only because nobody knows yet
  // what was in it before.
  const books = await office(
    '2026-04-10T09:00:00Z',
    ['2026-02-10', 'M', { '102': 120_000, '600': -120_000 }],
    ['2026-03-05', 'M', { '770': 10, '100': -10 }],
  );
  const { owner, companyId, periodId } = books;
  const assets = async () => {
    const { balanceSheet } = await owner.call('analiz.tablolar', { runId: (await books.run()).id });
    return balanceSheet.lines[0]?.current;
  };
  const cashFindings = async () => {
    // The answer isn't used. The call comes first so that the findings that are listed in the next
    // line are those of the books as they stand now.
    await owner.call('yevmiye.ozet', { companyId, periodId });
    return (await owner.call('bulgu.liste', { companyId })).items.map(({ title }) => title);
  };
  expect((await books.sync()).warnings.join()).toContain('açılış fişi yok');
  expect(await assets()).toMatchObject({ value: '119990', status: 'kismi' });
  // As long as the beginning is unknown, the −10 on 100 is no finding: the cash might have held
  // more on 1 January.
  expect(await cashFindings()).toEqual([]);

  const { id } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const row = (accountCode: string, debit: string, credit = '') => ({ accountCode, debit, credit });
  // Entered by hand as users type it, with points between the thousands. Debits and credits are
  // 3,000,000 each, and 5 + 2,599,995 = 2,600,000 of it is cash and bank.
  const rows = [
    row('100', '5'),
    row('102', '2.599.995'),
    row('500', '', '2.000.000'),
    row('600', '', '1.000.000'),
    row('770', '400.000'),
  ];
  await owner.call('analizYukleme.elleGiris', { companyId, periodId: id, rows });
  const { warnings } = await books.sync();
  expect(warnings.at(-1)).toContain('2025 döneminin programdaki mizanından');
  // 2,600,000 + 119,990 = 2,719,990, now exact. Cash began with 5 and lost 10, so it is truly 5
  // below zero, and the finding that was held back before appears.
  expect(await assets()).toMatchObject({ value: '2719990', status: 'kesin' });
  expect((await cashFindings()).join()).toContain('Kasa eksi bakiye');
});

test('books that open with the program’s own earlier vouchers say what brings them in line with last year', async () => {
  const sale: Voucher = ['2026-01-10', 'M', { '102': 5, '600': -5 }];
  // The database has a voucher of 2025 and a sale of 2026 but no opening voucher. The running year
  // thus begins with what the earlier vouchers add up to, 900 on 102.
  const books = await office('2026-02-10T09:00:00Z', ['2025-03-01', 'M', { '102': 900, '500': -900 }], sale);
  const { core, owner, companyId, sourceId } = books;
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const told = async () => {
    const { periodBasis } = await owner.call('analiz.tablolar', { runId: (await books.run()).id });
    return periodBasis.notes.find((note) => note.includes('sonuna uymuyor'));
  };
  await owner.call('kaynak.senkron', { sourceId, periodId, jobId });
  core.setNow('2026-02-11T09:00:00Z');
  // The voucher of 2025 grows from 900 to 1,000 after that year was read. The running year now
  // opens with 1,000, while the stored end of 2025 still says 900.
  books.book(['2025-03-01', 'M', { '102': 1000, '500': -1000 }], sale);
  await books.sync();
  const differs = '102 Bankalar açılışta 1.000,00 ₺, 2025 sonunda 900,00 ₺';
  // Both cases below have the same difference but need different advice. Here the program's own
  // vouchers changed, so reading 2025 again brings the two in line.
  expect(await told()).toMatch(new RegExp(`${differs}.* 2025 dönemini yeniden senkronlayın`));

  // Now 2025 comes from a trial balance that was typed in, again with 900 on 102. Reading the year
  // anew can't be the advice any more; the difference has to be entered in the accounting program.
  const rows = [
    { accountCode: '102', debit: '900', credit: '' },
    { accountCode: '770', debit: '100', credit: '' },
    { accountCode: '500', debit: '', credit: '1.000' },
  ];
  await owner.call('analizYukleme.elleGiris', { companyId, periodId, rows });
  expect(await told()).toMatch(new RegExp(`${differs}.* farkı muhasebe programına da girip`));

  // A trial balance with income accounts only says nothing about what 102 held at the year's end.
  // Without a balance to compare with, no difference may be told. No sync lies in between: the
  // note follows what 2025 holds at the time of asking.
  const income = [
    { accountCode: '600', debit: '', credit: '100' },
    { accountCode: '690', debit: '100', credit: '' },
  ];
  await owner.call('analizYukleme.elleGiris', { companyId, periodId, rows: income });
  expect(await told()).toBeUndefined();
});

test('a correction of last year moves no cash of this one, and is told until the opening holds it', async () => {
  // An invoice of 30 December 2025 that is booked late, on credit. It changes what last year owed
  // at its end but moves no money in either year.
  const invoice: Voucher = ['2025-12-30', 'M', { '770': 48_000, '320': -48_000 }];
  const lastYear: Voucher[] = [
    ['2025-01-01', 'ACILIS', { '102': 500_000, '500': -500_000 }],
    ['2025-06-01', 'M', { '102': 100_000, '600': -90_000, '391': -10_000 }],
  ];
  // Agrees with the end of 2025 as it was read at first: 600,000 in the bank, 10,000 of tax,
  // 90,000 of profit. It isn't changed when the invoice arrives, so from then on it lacks 48,000
  // on 320.
  const opening = { '102': 600_000, '500': -500_000, '360': -10_000, '590': -90_000 };
  const quarter: Voucher[] = [['2026-02-01', 'M', { '102': 7_000, '600': -7_000 }]];
  const books = await office(
    '2026-04-10T09:00:00Z',
    ...lastYear,
    ['2026-01-01', 'ACILIS', opening],
    ...quarter,
  );
  const { owner, companyId, sourceId } = books;
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const syncLastYear = async () => {
    await owner.call('kaynak.senkron', { sourceId, periodId, force: true, jobId });
    await books.derived();
  };
  const cashOfYear = async () => {
    const { cashflow, periodBasis } = await owner.call('analiz.tablolar', { runId: (await books.run()).id });
    const totals = cashflow.lines.filter(({ kind }) => kind === 'TOPLAM').map(({ current }) => current.value);
    return { totals, told: periodBasis.notes.filter((note) => note.includes('sonuna uymuyor')) };
  };
  await syncLastYear();
  await books.sync();
  const before = await cashOfYear();
  expect(before.told).toEqual([]);

  // The invoice is inserted into last year's entries, and only that year is read again. The
  // analysis of the running year has to notice the difference although its own vouchers are the
  // same.
  books.book(...lastYear, invoice, ['2026-01-01', 'ACILIS', opening], ...quarter);
  await syncLastYear();
  // The cash flow totals are compared with those from before the correction. Had 320 been seen to
  // fall from 48,000 to zero, the year would show a payment that never happened. Instead the
  // difference is told as a note.
  expect(await cashOfYear()).toEqual({
    totals: before.totals,
    told: [expect.stringContaining('320 Satıcılar açılışta 0,00 ₺, 2025 sonunda −48.000,00 ₺')],
  });
});

test('an opening with the tax of a year that was read before its closing asks to read that year again', async () => {
  const lastYear: Voucher[] = [
    ['2025-01-01', 'ACILIS', { '102': 400, '500': -400 }],
    ['2025-06-01', 'M', { '102': 100, '600': -100 }],
  ];
  // On 12 January last year is read with its profit of 100 still untaxed. The closing of 25 on 370
  // follows only later, so the stored year doesn't know of it.
  const books = await office('2026-01-12T09:00:00Z', ...lastYear);
  const { core, owner, companyId, sourceId } = books;
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  await owner.call('kaynak.senkron', { sourceId, periodId, jobId });
  core.setNow('2026-03-05T09:00:00Z');
  // The opening splits the 100 into 25 of tax and 75 of profit. Account 370 thus opens with an
  // amount that the stored 2025 lacks, and because the books do have that closing voucher, the
  // advice is to read 2025 again first.
  books.book(
    ...lastYear,
    ['2025-12-31', 'M', { '691': 25, '370': -25 }],
    ['2026-01-01', 'ACILIS', { '102': 500, '370': -25, '500': -400, '590': -75 }],
    ['2026-02-01', 'M', { '102': 7, '600': -7 }],
  );
  await books.sync();
  const { periodBasis } = await owner.call('analiz.tablolar', { runId: (await books.run()).id });
  expect(periodBasis.notes[0]).toMatch(/ 370 .*\. Önce 2025 dönemini yeniden senkronlayın/);
});

test('a customer who opens with another balance than he ended with is told, though all owe the same', async () => {
  // One customer opens with 5,000 less than he ended with and the other with 5,000 more, so 120 as
  // a whole has 80,000 on both days. A comparison of main accounts would find nothing.
  const books = await office(
    '2026-02-05T09:00:00Z',
    ['2025-01-01', 'ACILIS', { '102': 400_000, '500': -400_000 }],
    ['2025-03-01', 'M', { '120.01': 50_000, '120.02': 30_000, '600': -80_000 }],
    [
      '2026-01-01',
      'ACILIS',
      { '102': 400_000, '120.01': 45_000, '120.02': 35_000, '500': -400_000, '590': -80_000 },
    ],
    ['2026-01-10', 'M', { '120.01': 12, '120.02': 12, '600': -24 }],
  );
  const { owner, companyId, sourceId, periodId } = books;
  const lastYear = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  await owner.call('kaynak.senkron', { sourceId, periodId: lastYear.id, force: true, jobId });
  await books.sync();
  const { periodBasis } = await owner.call('analiz.tablolar', { runId: (await books.run()).id });
  const asked = {
    companyId,
    periodId,
    asOf: '2026-01-31',
    direction: 'alacak',
    accountPrefix: '120',
  } as const;
  const { report } = await owner.call('musteri.agingReport', asked);
  // The two texts differ in order: the analysis names the opening first and the customer report
  // last year's end first. Each has to list both customers, the second after a semicolon.
  expect([periodBasis.notes[0], report?.notes.join()]).toEqual([
    expect.stringMatching(/120\.01 .* açılışta 45\.000,00 ₺, 2025 sonunda 50\.000,00 ₺; 120\.02 /),
    expect.stringMatching(/120\.01 .* 50\.000,00 ₺, açılışta 45\.000,00 ₺; 120\.02 /),
  ]);
});

test('a trial balance that includes the closing leaves the period’s analysis as it was', async () => {
  const sale: Voucher = ['2026-02-01', 'M', { '102': 7_000, '600': -7_000 }];
  // The closing voucher takes each account back to zero: 400,000 + 7,000 leaves the bank, and
  // sales and capital are emptied. With it the trial balance has no balances left to analyse.
  const closing: Voucher = ['2026-12-31', 'KAPANIS', { '102': -407_000, '600': 7_000, '500': 400_000 }];
  const books = await office('2027-01-10T09:00:00Z', OPENING, sale);
  await books.sync();
  const { id } = await books.run();
  const taxes = await books.estimates();
  books.book(OPENING, sale, closing);
  // Only with 'dahil' does the closing voucher count. The order is given directly because the sync
  // helper has no way to pass the rule.
  const order = { sourceId: books.sourceId, periodId: books.periodId, closingRule: 'dahil', jobId } as const;
  const { trialBalanceId } = await books.owner.call('kaynak.senkron', order);
  await books.derived();
  // The same run id means that no new analysis took the place of the old one, and the estimates
  // are compared whole with those from before.
  expect([(await books.run()).id, await books.estimates()]).toEqual([id, taxes]);
  // Starting the analysis by hand on that trial balance has to fail with a reason, rather than
  // yield an analysis full of zeros.
  await expect(
    books.owner.call('analiz.baslat', { trialBalanceId: trialBalanceId ?? '', jobId: 'a' }),
  ).rejects.toMatchObject({ details: { reasons: [expect.stringContaining('bakiyesi yok')] } });
});

test('a quarter in the middle of a year has its own profit, and the balances of the whole year', async () => {
  const sale = (day: string, amount: number): Voucher => [day, 'M', { '102': amount, '600': -amount }];
  // The sales lie on both sides of the quarter's first day: 3,400 on 30 June is outside, 2,900 on
  // 1 July is inside.
  const books = await office(
    '2026-11-06T09:00:00Z',
    OPENING,
    sale('2026-06-30', 3400),
    sale('2026-07-01', 2900),
    sale('2026-09-30', 100),
  );
  const { owner, companyId, sourceId } = books;
  const days = { startDate: '2026-07-01', endDate: '2026-09-30' };
  const { id } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 3, ...days });
  await owner.call('kaynak.senkron', { sourceId, periodId: id, jobId });
  await books.derived();
  const tables = await owner.call('analiz.tablolar', { runId: (await books.run()).id });
  // Profit is 2,900 + 100 = 3,000. The balance sheet isn't cut to the quarter: 400,000 + 3,400 +
  // 3,000 = 406,400. The cash flow again has only the 3,000 of the three months.
  expect([
    tables.incomeStatement.lines.at(-1)?.current.value,
    tables.balanceSheet.lines[0]?.current.value,
    ...tables.cashflow.lines.filter(({ kind }) => kind === 'TOPLAM').map(({ current }) => current.value),
  ]).toEqual(['3000', '406400', '3000', '0', '0', '3000']);
});

test('a half-year says that one of its months was corrected since, until it is read again', async () => {
  const sale = (day: string, amount: number): Voucher => [day, 'M', { '102': amount, '600': -amount }];
  const known = [OPENING, sale('2026-03-10', 700)];
  const books = await office('2026-07-20T09:00:00Z', ...known);
  const { core, owner, companyId, sourceId } = books;
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 6 });
  const readHalf = async () => {
    await owner.call('kaynak.senkron', { sourceId, periodId, jobId });
    await books.derived();
  };
  // Collects the remark from the three places where a user meets the half-year: the notes of its
  // analysis, the profit offered for the tax and the estimated return of the second quarter.
  // Absent notes are filtered out, so an empty list means that nobody says anything.
  const told = async () => {
    const run = (await owner.call('analiz.calistirmalar', { companyId })).find(
      (r) => r.periodId === periodId,
    );
    const { periodBasis } = await owner.call('analiz.tablolar', { runId: run?.id ?? '' });
    const asked = { companyId, periodId, arac: 'geciciVergi', yil: 2026 } as const;
    const { alanlar } = await owner.call('vergiHesap.oneriler', asked);
    const estimates = await owner.call('beyanname.liste', { companyId, kinds: ['gecici'] });
    return [
      ...periodBasis.notes,
      alanlar.find(({ key }) => key === 'ticariKar')?.figure.note,
      estimates.find(({ periodLabel }) => periodLabel === '2026-Q2')?.outdated,
    ].filter((note) => note?.includes('değişmiş'));
  };
  await readHalf();
  core.setNow('2026-09-05T09:00:00Z');
  // A sale in August lies after the half-year. Reading it may not raise a remark, which shows that
  // the comparison looks at the months of the half-year only.
  books.book(...known, sale('2026-08-10', 9));
  expect([(await books.sync()).warnings, await told()]).toEqual([[], []]);

  core.setNow('2026-09-06T09:00:00Z');
  // A cost of 33 in March is inside the half-year, which was read without it. The remark names the
  // month and says that the result is 33 lower.
  const late: Voucher = ['2026-03-20', 'M', { '770': 33, '102': -33 }];
  books.book(...known, late, sale('2026-08-10', 9));
  const note = expect.stringMatching(/Mart 2026 kayıtları değişmiş; dönemin sonucu 33,00 ₺ daha düşük/);
  expect([(await books.sync()).warnings, await told()]).toEqual([[note], [note, note, note]]);

  // So does the half-year that is compared with it.
  core.setNow('2027-07-20T09:00:00Z');
  const next = await owner.call('periods.create', { companyId, year: 2027, interimMonths: 6 });
  // 400,676 is what the bank holds at the end of 2026: 400,000 + 700 − 33 + 9. The opening agrees
  // with the books, so no difference at the start of the year can mix with the remark that is
  // looked for.
  const opening: Voucher = ['2027-01-01', 'ACILIS', { '102': 400_676, '500': -400_676 }];
  books.book(...known, late, sale('2026-08-10', 9), opening, sale('2027-03-10', 8));
  await owner.call('kaynak.senkron', { sourceId, periodId: next.id, jobId });
  await books.derived();
  const { periodBasis } = await owner.call('analiz.tablolar', { runId: (await books.run()).id });
  expect(periodBasis.notes).toContainEqual(note);

  // The half-year now takes in the cost of March. All three remarks have to go, because they are
  // drawn from a comparison that has nothing left to tell.
  await readHalf();
  expect(await told()).toEqual([]);
});

test('a month that was closed after its returns says that its books were corrected since', async () => {
  const sale = (day: string, amount: number): Voucher => [day, 'M', { '102': amount, '600': -amount }];
  const known = [OPENING, sale('2026-02-10', 70)];
  const books = await office('2026-03-05T09:00:00Z', ...known, sale('2026-03-02', 1));
  const { core, owner, companyId } = books;
  // Sets the clock, lays down the known entries with some more, and gives back the warnings. Each
  // step has to repeat the additions of the earlier ones.
  const read = async (now: string, ...more: Voucher[]) => {
    core.setNow(now);
    books.book(...known, ...more);
    return (await books.sync()).warnings;
  };
  await books.sync();
  core.setNow('2026-03-28T09:00:00Z');
  await owner.call('periods.closeMonth', { companyId, month: '2026-02', reason: 'KDV verildi' });
  const before = sale('2026-02-20', 20);
  // The books were read on 5 March and the month was closed on the 28th. An entry of February that
  // is new on the 29th may have been booked between those days, before the closing, so no warning
  // is due.
  expect(await read('2026-03-29T09:00:00Z', before)).toEqual([]);
  books.nameAccount('570', 'Geçmiş yıllar kârları');
  books.nameAccount('590', 'Dönem net kârı');
  // The voucher of 2 February only moves profit from 590 to 570. It is a late entry in a closed
  // month, but one between two accounts of equity, and it raises no warning.
  const more: Voucher[] = [before, sale('2026-03-30', 5), ['2026-02-02', 'M', { '590': 3, '570': -3 }]];
  expect(await read('2026-04-03T09:00:00Z', ...more)).toEqual([]);
  // The sale of 27 February is new since the reading of 3 April, and by then the month had long
  // been closed. Now the warning is certain, and it names February alone.
  expect(await read('2026-04-06T09:00:00Z', ...more, sale('2026-02-27', 9))).toEqual([
    expect.stringMatching(/^Kapalı aylarda değişen kayıtlar var: Şubat 2026\. /),
  ]);
});

test('a closed year, and what was saved of it, says that it was corrected, once the next one was read from the same database', async () => {
  const sale = (day: string, amount: number): Voucher => [day, 'M', { '102': amount, '600': -amount }];
  const known = [OPENING, sale('2026-11-10', 70), sale('2026-12-10', 7)];
  const books = await office('2027-01-20T09:00:00Z', ...known);
  await books.sync();
  const { core, owner, companyId, sourceId } = books;
  const run = await books.run();
  const asked = { companyId, periodId: books.periodId, arac: 'geciciVergi', yil: 2026 } as const;
  const { alanlar } = await owner.call('vergiHesap.oneriler', asked);
  // The offered figure is a string in lira, 77, and the calculation wants hundredths, 7700. It is
  // saved together with the run from which it came, as is the forecast below.
  const ticariKarMinor = Number(alanlar.find(({ key }) => key === 'ticariKar')?.figure.value) * 100;
  const tax = await owner.call('vergiHesap.kaydet', {
    companyId,
    periodId: books.periodId,
    title: 'Geçici vergi',
    hesap: {
      arac: 'geciciVergi',
      girdi: { yil: 2026, donemler: [{ donem: 4, ticariKarMinor }], kaynakRunId: run.id },
    },
  });
  await owner.call('forecastScenarios.save', {
    companyId,
    name: 'Bütçe',
    base: 'analiz',
    runId: run.id,
    yearCount: 1,
    startYear: 2026,
    assumptions: STEADY,
  });
  // What the two saved things say about themselves: the tax calculation when it is opened, the
  // forecast in the list. null means that nothing is out of date.
  const saved = async () => [
    (await owner.call('vergiHesap.getir', { id: tax.id })).outdated,
    (await owner.call('forecastScenarios.list', { companyId }))[0]?.outdated,
  ];
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2027, interimMonths: 12 });
  // Reads only 2027, from a database that contains 2026 as well. In that way the older year is
  // compared without being read itself. Its opening of 400,077 stays the same in both calls, so
  // only the vouchers of 2026 differ.
  const next = async (now: string, ...more: Voucher[]) => {
    core.setNow(now);
    books.book(
      ...known,
      ...more,
      ['2027-01-01', 'ACILIS', { '102': 400_077, '500': -400_077 }],
      sale('2027-01-05', 1),
    );
    const { warnings } = await owner.call('kaynak.senkron', { sourceId, periodId, jobId });
    return warnings.filter((warning) => warning.includes('değişmiş'));
  };
  // Moves the year's sales of 77 to 690. Income is emptied by this, but the result isn't another
  // one, so neither a warning nor a remark may follow.
  const closing: Voucher = ['2026-12-31', 'M', { '600': 77, '690': -77 }];
  expect([await next('2027-02-20T09:00:00Z', closing), await saved()]).toEqual([[], [null, null]]);
  // A real cost of 33 in November, beside the closing that was there before. The warning and both
  // saved things have to tell of it.
  const late: Voucher = ['2026-11-20', 'M', { '770': 33, '102': -33 }];
  const note = expect.stringMatching(
    /^2026 mizanı .* Kasım 2026 kayıtları değişmiş; dönemin sonucu 33,00 ₺ daha düşük/,
  );
  expect([await next('2027-02-21T09:00:00Z', closing, late), await saved()]).toEqual([[note], [note, note]]);
});

/**
 * A usual closing of a profit of 77: tax of 20, an advance of 5 set off against it, then 600
 * emptied into 691 and 690, and the 57 that remain moved to 590. The profit before tax is the same
 * as before these entries.
 */
const CLOSED: Amounts[] = [
  { '691': 20, '370': -20 },
  { '371': 5, '193': -5 },
  { '600': 77, '691': -20, '690': -57 },
  { '690': 57, '590': -57 },
];

// `told` counts the warnings about December. In the second row even the balances are closed, by an
// ordinary voucher. In the third a cost of 33 is booked and at once emptied into 690, so its
// account ends at zero; it still changed the year and has to be told.
test.each<[what: string, december: Amounts[], told: number]>([
  ['was closed with its tax', CLOSED, 0],
  [
    'was closed with its balances by vouchers without a type',
    [...CLOSED, { '102': -400_077, '500': 400_000, '590': 77 }],
    0,
  ],
  [
    'got a cost of December before it was closed',
    [{ '770': 33, '320': -33 }, { '770': -33, '690': 33 }, ...CLOSED],
    1,
  ],
])('once the next year is read, a year that %s is told %#', async (_what, december, told) => {
  const sale: Voucher = ['2026-12-10', 'M', { '102': 77, '600': -77 }];
  const books = await office('2027-01-20T09:00:00Z', OPENING, sale);
  await books.sync();
  const { core, owner, companyId, sourceId } = books;
  core.setNow('2027-02-20T09:00:00Z');
  // Each entry of the closing becomes a voucher of its own on 31 December, in the same month as
  // the sale. The date can't separate closing from corrections; the accounts have to.
  books.book(
    OPENING,
    sale,
    ...december.map((amounts): Voucher => ['2026-12-31', 'M', amounts]),
    ['2027-01-01', 'ACILIS', { '102': 400_077, '500': -400_077 }],
    ['2027-01-05', 'M', { '102': 1, '600': -1 }],
  );
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2027, interimMonths: 12 });
  const { warnings } = await owner.call('kaynak.senkron', { sourceId, periodId, jobId });
  expect(warnings.filter((warning) => warning.includes('Aralık 2026 kayıtları değişmiş'))).toHaveLength(told);
});

test('a period that ends sooner than its books were read says so until it is read again', async () => {
  const sale = (day: string, amount: number): Voucher => [day, 'M', { '102': amount, '600': -amount }];
  const books = await office(
    '2026-07-20T09:00:00Z',
    OPENING,
    sale('2026-06-30', 3400),
    sale('2026-07-10', 900),
  );
  const { owner, periodId: id } = books;
  const profit = async () =>
    (await owner.call('analiz.tablolar', { runId: (await books.run()).id })).incomeStatement.lines.at(-1)
      ?.current;
  await books.sync();
  // Shortens the period to the end of June after the books were read until July. The stored
  // analysis then covers more than the period does.
  const days = { year: 2026, startDate: '2026-01-01', endDate: '2026-06-30', fiscalYearEnd: '2026-06-30' };
  await owner.call('periods.update', { id, version: 1, ...days, reason: 'Özel hesap dönemi' });
  await books.derived();
  // The profit can't be exact as long as the July sale of 900 is mixed into it. The note has to
  // name the day on which the period ends, and that without a new sync.
  expect(await profit()).toMatchObject({
    status: 'kismi',
    note: expect.stringContaining('30.06.2026 gününde bitiyor'),
  });
  await books.sync();
  // After the reading 900 is gone and 3,400 remains.
  expect(await profit()).toMatchObject({ value: '3400', status: 'tahmini' });
});

test('the books of a new company begin with its capital and lack nothing', async () => {
  // The first voucher has capital on 500 against the unpaid share on 501. It has no opening type,
  // yet it shows that the company begins here, so no warning about an absent opening may come.
  const books = await office(
    '2026-04-10T09:00:00Z',
    ['2026-02-10', 'M', { '501': 50_000, '500': -50_000 }],
    ['2026-02-11', 'M', { '102': 50_000, '501': -50_000 }],
  );
  expect((await books.sync()).warnings.join()).not.toContain('açılış fişi yok');
});

test('a month that ends without further entries is whole from then on', async () => {
  const books = await office('2026-04-10T09:00:00Z', OPENING, ['2026-04-08', 'M', { '102': 9, '600': -9 }]);
  await books.sync();
  // Without force and with the same entries the second call has nothing to do.
  expect(await books.sync(false)).toMatchObject({ unchanged: true });
  // On 2 May April is over. The entries haven't changed, but what they mean has: the month counts
  // as whole now. So the next unforced sync has to read once, and the one after it may rest again.
  books.core.setNow('2026-05-02T09:00:00Z');
  expect(await books.sync(false)).toMatchObject({ unchanged: false });
  expect(await books.sync(false)).toMatchObject({ unchanged: true });
});

test('what customers owe is known as far as the books were read, not up to their last entry', async () => {
  const books = await office(
    '2026-04-10T09:00:00Z',
    ['2026-01-01', 'ACILIS', { '120': 70_000, '500': -70_000 }],
    ['2026-03-05', 'M', { '120': 20_000, '600': -20_000 }],
  );
  const { owner, companyId, periodId } = books;
  // Asks for the status of the total alone. The amount is the same on both days, since no entry
  // follows after 5 March.
  const statusOn = async (asOf: string) => {
    const asked = { companyId, periodId, asOf, direction: 'alacak', accountPrefix: '120' } as const;
    return (await owner.call('musteri.agingReport', asked)).report?.totalBalance.status;
  };
  await books.sync();
  // The last entry is of 5 March, but the books were read on 10 April. That no entry came until 31
  // March is therefore known, and the balance is exact; nobody can know it for 30 June.
  expect([await statusOn('2026-03-31'), await statusOn('2026-06-30')]).toEqual(['kesin', 'kismi']);

  // A cost for 31 December is booked ahead. The last entry now lies after 30 June, but the reading
  // day is still 10 April, so the balance on 30 June remains uncertain.
  books.book(
    ['2026-01-01', 'ACILIS', { '120': 70_000, '500': -70_000 }],
    ['2026-12-31', 'M', { '770': 5, '257': -5 }],
  );
  await books.sync();
  expect(await statusOn('2026-06-30')).toBe('kismi');
});

test('a new year that gives customers each other’s codes shows nobody the other’s debt, in neither year', async () => {
  const lastYear: Voucher[] = [
    ['2025-05-01', 'M', { '120.01': 700, '600': -700 }],
    ['2025-09-01', 'M', { '120.02': 90, '600': -90 }],
  ];
  const books = await office('2026-02-10T09:00:00Z', ...lastYear);
  const { owner, companyId, periodId, sourceId, driver } = books;
  // Replaces the whole table of names, so a code never stands there twice. It has to be called
  // together with book(), because a new chart of accounts changes both the names and the codes of
  // the entries.
  const named = (first: string, second: string) =>
    driver.database.tables[1]?.rows.splice(0, Infinity, ['120.01', first], ['120.02', second]);
  const { id: before } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  named('Yıldız', 'Kaya');
  await owner.call('kaynak.senkron', { sourceId, periodId: before, jobId });
  // The customers are linked after 2025 was read and before 2026 is. Their codes are those of the
  // old chart, which is the state that linkRenumbered has to carry over.
  const { id: customerId } = await owner.call('musteri.customerCreate', { companyId, title: 'Yıldız' });
  await owner.call('musteri.ledgerLinkSave', { customerId, counterpartyCode: '120.01' });
  const { id: other } = await owner.call('musteri.customerCreate', { companyId, title: 'Kaya' });
  await owner.call('musteri.ledgerLinkSave', { customerId: other, counterpartyCode: '120.02' });

  // Both names change places, and so do the balances of 90 and 700. Each code still exists
  // afterwards, so nothing looks lost; only the names show that 120.01 is now another firm.
  named('Kaya', 'Yıldız');
  books.book(...lastYear, ['2026-01-01', 'ACILIS', { '120.01': 90, '120.02': 700, '570': -790 }]);
  // The text is the one that linkCustomers builds from the moved links whose old code is taken.
  // Both pairs stand in it, as each code went to the other customer.
  expect((await books.sync()).warnings.join()).toContain(
    'başka bir firmaya verilmiş (120.01 → 120.02, 120.02 → 120.01)',
  );
  const asked = { companyId, periodId, asOf: '2026-01-31', direction: 'alacak' } as const;
  // The invoice of 1 May 2025 stays the oldest open one in both years. In 2026 it has to be found
  // under 120.01 although the customer's code is 120.02 by then.
  const star = {
    balance: { value: '700' },
    oldestOpenDate: '2025-05-01',
    linkedCustomer: { id: customerId },
  };
  const rock = { balance: { value: '90' }, oldestOpenDate: '2025-09-01', linkedCustomer: { id: other } };
  // Asks for both years, once without a customer and once for each. Links that were simply
  // rewritten would be right in 2026 but show the wrong debt in 2025.
  for (const on of [asked, { ...asked, periodId: before, asOf: '2025-12-31' }]) {
    const rowsOf = async (of: object) =>
      (await owner.call('musteri.agingReport', { ...on, ...of })).report?.rows;
    expect(await rowsOf({})).toMatchObject([star, rock]);
    expect(await rowsOf({ customerId })).toMatchObject([star]);
    expect(await rowsOf({ customerId: other })).toMatchObject([rock]);
  }

  // The new year is put right again: a letter that was written meanwhile still tells of the same firm.
  await owner.call('cariMutabakat.uret', {
    companyId,
    periodId,
    yon: 'musteri',
    tarih: '2026-01-31',
    anahtarlar: ['120.01'],
    kapsamUyarisiOnaylandi: true,
  });
  // The first names return and the year is read again. The links have to change back as well, for
  // which linkOn uses an archived link with the same first day again instead of adding another.
  named('Yıldız', 'Kaya');
  books.book(...lastYear, ['2026-01-01', 'ACILIS', { '120.01': 700, '120.02': 90, '570': -790 }]);
  await books.sync();
  expect((await owner.call('musteri.agingReport', { ...asked, customerId })).report?.rows).toMatchObject([
    star,
  ]);
  const letters = await owner.call('cariMutabakat.liste', { companyId });
  // In the corrected chart Kaya is 120.02 and still owes 90. The letter keeps his name and isn't
  // out of date, although its code now belongs to somebody else.
  expect(letters.items).toMatchObject([{ unvan: 'Kaya', outdated: null }]);
});

test('a customer’s own balance is his when a new year moves all codes on by one', async () => {
  const books = await office('2026-02-10T09:00:00Z');
  const { owner, companyId, periodId, sourceId, driver } = books;
  const named = (...names: string[]) =>
    driver.database.tables[1]?.rows.splice(0, Infinity, ...names.map((name, i) => [`120.0${i + 1}`, name]));
  const { id: before } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  // Three firms in a row, and only the first two become customers. Can has no link, but his
  // account has to be known all the same, since it takes over the code of Ak.
  named('Ak', 'Boz', 'Can');
  books.book(['2025-05-01', 'M', { '120.01': 700, '120.02': 90, '120.03': 5, '600': -795 }]);
  await owner.call('kaynak.senkron', { sourceId, periodId: before, jobId });
  const linked = async (title: string, counterpartyCode: string) => {
    const { id: customerId } = await owner.call('musteri.customerCreate', { companyId, title });
    await owner.call('musteri.ledgerLinkSave', { customerId, counterpartyCode });
    return customerId;
  };
  const [ak, boz] = [await linked('Ak', '120.01'), await linked('Boz', '120.02')];
  // Each firm moves on by one and the last takes the first place. Ak's new code was Boz's before,
  // so a link must be freed before the other can take it. This is why linkCustomers puts all taken
  // links away before it makes new ones.
  named('Can', 'Ak', 'Boz');
  books.book(['2026-01-01', 'ACILIS', { '120.01': 5, '120.02': 700, '120.03': 90, '590': -795 }]);
  await books.sync();
  const asked = { companyId, periodId, asOf: '2026-01-31', direction: 'alacak' } as const;
  const rowsOf = async (customerId: string) =>
    (await owner.call('musteri.agingReport', { ...asked, customerId })).report?.rows;
  expect(await rowsOf(ak)).toMatchObject([{ name: 'Ak', balance: { value: '700' } }]);
  // Nothing is left of what arose under his former code, and nobody has that now.
  books.book(['2026-01-01', 'ACILIS', { '120.01': 5, '120.03': -10, '590': 5 }]);
  await books.sync();
  expect(await rowsOf(boz)).toMatchObject([{ name: 'Boz', balance: { value: '-10' } }]);
});

test('a settled customer isn’t shown the balance of who has his code since a new chart of accounts', async () => {
  const books = await office('2026-03-10T09:00:00Z');
  const { owner, companyId, periodId, driver } = books;
  // Each call leaves a single account in the whole chart, with the same firm and the same balance,
  // so the two readings differ only in the code.
  const read = async (code: string) => {
    driver.database.tables[1]?.rows.splice(0, Infinity, [code, 'Boz']);
    books.book(['2026-01-01', 'ACILIS', { [code]: 90, '500': -90 }]);
    return books.sync();
  };
  await read('120.02');
  const { id: customerId } = await owner.call('musteri.customerCreate', { companyId, title: 'Ak' });
  // Ak is linked to 120.01, which has no account in the books that were read: he is settled.
  // Nothing in them can confirm or deny the link yet.
  await owner.call('musteri.ledgerLinkSave', { customerId, counterpartyCode: '120.01' });
  // Boz moves from 120.02 to 120.01. givenToOthers sees that the code had no account before and
  // that its present name stood under another code, so the link of Ak is put away. As no new code
  // is known for him, the warning asks to link him by hand.
  expect((await read('120.01')).warnings.join()).toContain('120.01 kodu hesap planında başka bir firmaya');
  const asked = { companyId, periodId, asOf: '2026-01-31', direction: 'alacak', customerId } as const;
  // No account is left to report on. An answer with 90 would show him the debt of Boz.
  expect(await owner.call('musteri.agingReport', asked)).toMatchObject({ available: false });
});

test('a customer without entries is found by his first invoice in a new chart of accounts, not by who has his code', async () => {
  const books = await office('2026-03-10T09:00:00Z');
  const { owner, companyId, periodId, sourceId, driver } = books;
  const { id: before } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const named = (...names: string[]) =>
    driver.database.tables[1]?.rows.splice(0, Infinity, ...names.map((name, i) => [`120.0${i + 1}`, name]));
  named('Ak A.Ş.', 'Boz', 'Can');
  // Ak's account is paid in full within 2025, so his name is known from that year's books but he
  // has no entry in 2026. Boz never has an entry at all, and Can has one in 2026. These are the
  // three ways in which an account can be known.
  books.book(
    ['2025-05-01', 'M', { '120.01': 700, '102': -700 }],
    ['2025-06-01', 'M', { '120.01': -700, '102': 700 }],
  );
  await owner.call('kaynak.senkron', { sourceId, periodId: before, jobId });
  books.book(['2026-01-05', 'M', { '120.03': 5, '600': -5 }]);
  await books.sync();
  const linked = async (title: string, counterpartyCode: string) => {
    const { id: customerId } = await owner.call('musteri.customerCreate', { companyId, title });
    await owner.call('musteri.ledgerLinkSave', { customerId, counterpartyCode });
    return customerId;
  };
  const customers = [
    await linked('Ak', '120.01'),
    await linked('Boz', '120.02'),
    await linked('Can', '120.03'),
  ];
  // All codes move on by one. Ak is found through the name that last year's books give, with its
  // legal form. Boz is found only through the title of the customer, because no earlier books have
  // his account.
  named('Can', 'Ak A.Ş.', 'Boz');
  books.book(['2026-01-05', 'M', { '120.01': 5, '120.02': 80, '120.03': 9, '600': -94 }]);
  await books.sync();
  const owed = async (on: object) => {
    const asked = { companyId, periodId, asOf: '2026-02-28', direction: 'alacak', ...on } as const;
    const answers = customers.map((customerId) =>
      owner.call('musteri.agingReport', { ...asked, customerId }),
    );
    return (await Promise.all(answers)).map(({ report }) => report?.totalBalance.value);
  };
  // Each customer has the amount that stands beside his own name in the new chart: 80 on 120.02, 9
  // on 120.03 and 5 on 120.01. By the old codes they would be 5, 80 and 9.
  expect(await owed({})).toEqual(['80', '9', '5']);
  // On 31 May 2025 Ak still owed 700, since he paid in June. His link to the old code must
  // therefore have kept the days of that year. The others had no entries then, and so no report.
  expect(await owed({ periodId: before, asOf: '2025-05-31' })).toEqual(['700', undefined, undefined]);
});

test('who gets a code that its firm left isn’t shown what that one owed under it', async () => {
  const books = await office('2026-03-10T09:00:00Z');
  const { owner, companyId, sourceId, driver } = books;
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const chart = driver.database.tables[1]?.rows ?? [];
  chart.push(['120.01', 'Boz']);
  books.book(['2025-05-01', 'M', { '120.01': 90, '600': -90 }]);
  await owner.call('kaynak.senkron', { sourceId, periodId, jobId });
  // Exchanges the last row of the names for the new code, so 120.01 has no name any longer. Last
  // year's books keep their entries of 90 under it.
  chart.splice(-1, 1, ['120.02', 'Boz']);
  books.book(['2026-01-01', 'ACILIS', { '120.02': 90, '590': -90 }]);
  await books.sync();
  // Can is created after both years were read and gets the code that Boz has left. In 2026 it is
  // free, but for 2025 it is still that of Boz, so no report may be given for that year.
  const { id: customerId } = await owner.call('musteri.customerCreate', { companyId, title: 'Can' });
  await owner.call('musteri.ledgerLinkSave', { customerId, counterpartyCode: '120.01' });
  const asked = { companyId, periodId, asOf: '2025-12-31', direction: 'alacak', customerId } as const;
  expect(await owner.call('musteri.agingReport', asked)).toMatchObject({ available: false });
});

test('a customer’s code of a later year shows nobody his balance when last year is renumbered to have it for another', async () => {
  const books = await office('2026-02-10T09:00:00Z');
  const { owner, companyId, sourceId, driver } = books;
  const { id: before } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  // Reads 2025 with whatever codes are passed. It is used before and after 2026 is read, so the
  // second time an older year is renumbered while a later one stands already.
  const readLastYear = async (ak: string, boz: string) => {
    driver.database.tables[1]?.rows.splice(0, Infinity, [ak, 'Ak'], [boz, 'Boz']);
    books.book(['2025-05-01', 'M', { [ak]: 700, [boz]: 90, '600': -790 }]);
    await owner.call('kaynak.senkron', { sourceId, periodId: before, jobId });
  };
  await readLastYear('120.01', '120.02');
  const ids: string[] = [];
  for (const [title, counterpartyCode] of [
    ['Ak', '120.01'],
    ['Boz', '120.02'],
  ] as const) {
    const { id: customerId } = await owner.call('musteri.customerCreate', { companyId, title });
    await owner.call('musteri.ledgerLinkSave', { customerId, counterpartyCode });
    ids.push(customerId);
  }
  // In 2026 120.11 belongs to Ak. The reading of 2025 that follows gives the same code to Boz for
  // the year before, so one code has two owners on different days.
  driver.database.tables[1]?.rows.splice(0, Infinity, ['120.11', 'Ak'], ['120.12', 'Boz']);
  books.book(['2026-01-01', 'ACILIS', { '120.11': 700, '120.12': 90, '590': -790 }]);
  await books.sync();
  await readLastYear('120.10', '120.11');
  const owed = (periodId: string, asOf: string) =>
    Promise.all(
      ids.map(async (customerId) => {
        const asked = { companyId, periodId, asOf, direction: 'alacak', customerId } as const;
        return (await owner.call('musteri.agingReport', asked)).report?.totalBalance.value;
      }),
    );
  // Both customers keep their amounts in both years. For this a link made by the second reading
  // must end where the books of 2026 begin; `until` in the present chart gives that day.
  expect(await owed(before, '2025-12-31')).toEqual(['700', '90']);
  expect(await owed(books.periodId, '2026-01-31')).toEqual(['700', '90']);
});

test('whoever is linked by last year’s code after the new chart was read owes in both years', async () => {
  const books = await office('2026-02-10T09:00:00Z');
  const { owner, companyId, sourceId, driver } = books;
  const named = (code: string) => driver.database.tables[1]?.rows.splice(0, Infinity, [code, 'Ak']);
  const { id: before } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  named('120.01');
  books.book(['2025-05-01', 'M', { '120.01': 700, '600': -700 }]);
  await owner.call('kaynak.senkron', { sourceId, periodId: before, jobId });
  named('120.11');
  books.book(['2026-01-01', 'ACILIS', { '120.11': 700, '590': -700 }]);
  await books.sync();
  const { id: customerId } = await owner.call('musteri.customerCreate', { companyId, title: 'Ak' });
  // The link is made with the code of 2025 although 2026 has been read and knows the customer as
  // 120.11. No sync follows, so the code of the later year has to be found while the link is
  // saved.
  await owner.call('musteri.ledgerLinkSave', { customerId, counterpartyCode: '120.01' });
  for (const [periodId, asOf] of [
    [before, '2025-12-31'],
    [books.periodId, '2026-01-31'],
  ] as const) {
    const asked = { companyId, periodId, asOf, direction: 'alacak', customerId } as const;
    const { report } = await owner.call('musteri.agingReport', asked);
    expect(report?.totalBalance.value).toBe('700');
  }
});

test('without an opening voucher a customer’s balance is carried to the code that the new year’s chart gives him', async () => {
  const books = await office('2026-02-10T09:00:00Z');
  const { owner, companyId, sourceId, driver } = books;
  const chart = (...names: string[][]) => driver.database.tables[1]?.rows.splice(0, Infinity, ...names);
  const { id: before } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  // No customers are created here: the report has to join the accounts of both years by their
  // names alone. The opening voucher belongs to 2025; 2026 has none.
  chart(['120.01', 'Ak'], ['120.02', 'Boz'], ['120.03', 'Can']);
  books.book(
    ['2025-01-01', 'ACILIS', { '102': 10, '500': -10 }],
    ['2025-05-01', 'M', { '120.01': 700, '120.02': 90, '120.03': 5, '600': -795 }],
  );
  await owner.call('kaynak.senkron', { sourceId, periodId: before, jobId });
  // 120.02 passes from Boz to Ak, and Can no longer appears in the table. Carrying balances by
  // code would add the 90 of Boz to the 40 of Ak.
  chart(['120.02', 'Ak'], ['120.11', 'Boz']);
  books.book(['2026-01-20', 'M', { '120.02': 40, '120.11': 2, '600': -42 }]);
  await books.sync();
  const asked = { companyId, periodId: books.periodId, asOf: '2026-01-31', direction: 'alacak' } as const;
  const { report } = await owner.call('musteri.agingReport', asked);
  // 700 + 40 = 740 and 90 + 2 = 92. Can had no entry in the new year, but the 5 that he owed may
  // not be lost with his code.
  expect(report?.rows.map(({ name, balance }) => [name, balance.value])).toEqual([
    ['Ak', '740'],
    ['Boz', '92'],
    ['Can', '5'],
  ]);
});

test('a database with both years and both charts of accounts owes each customer one balance before the new opening', async () => {
  const books = await office('2026-02-10T09:00:00Z');
  // Names both codes at once, because the database holds both years and one table of names. For a
  // customer two codes with one name are the same firm; the two loans are called alike too, but
  // that doesn't make them one loan.
  for (const code of ['120.01', '120.10']) books.nameAccount(code, 'Ak');
  for (const code of ['300.01', '300.02']) books.nameAccount(code, 'Kredi');
  books.book(
    ['2025-01-01', 'ACILIS', { '120.01': 300, '300.01': -50, '500': -250 }],
    ['2025-05-01', 'M', { '120.01': 400, '600': -400 }],
    ['2026-01-20', 'M', { '120.10': 40, '600': -40 }],
    ['2026-01-21', 'M', { '102': 20, '300.02': -20 }],
  );
  await books.sync();
  const { adaylar } = await books.owner.call('cariMutabakat.adaylar', {
    companyId: books.companyId,
    periodId: books.periodId,
    yon: 'musteri',
    tarih: '2026-01-31',
  });
  // 300 + 400 of 2025 move to the newer code and make 740 with the 40 of January. Only one
  // candidate may be listed, else the firm would get two letters with a part of its debt each.
  expect(adaylar.map(({ anahtar, bakiyeMinor }) => [anahtar, bakiyeMinor])).toEqual([['120.10', 740_00]]);
  const { trialBalanceId } = await books.run();
  const loans = listTrialBalanceLines(books.core.database.db, trialBalanceId, { prefixes: ['300'] });
  // The loans stay apart with 50 and 20. Joining them would be a guess, since many accounts of one
  // kind bear a general name.
  expect(loans.map(({ accountCode, creditBalanceMinor }) => [accountCode, creditBalanceMinor])).toEqual([
    ['300.01', 50_00],
    ['300.02', 20_00],
  ]);
});

test('a related party’s debt is counted under the code that each year’s chart of accounts gives it', async () => {
  const lastYear: Voucher[] = [
    ['2025-01-01', 'ACILIS', { '102': 1_000_000, '336.01': -900_000, '500': -100_000 }],
    ['2025-06-01', 'M', { '102': 50_000, '336.02': -50_000 }],
  ];
  const books = await office('2026-02-10T09:00:00Z', ...lastYear);
  const { owner, companyId, sourceId, driver } = books;
  const named = (first: string, second: string) =>
    driver.database.tables[1]?.rows.splice(0, Infinity, ['336.01', first], ['336.02', second]);
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const party = { label: 'Kardeş', relation: 'iliskili_kisi', expenseEffect: 'var' } as const;
  // The mark is set before any books are read, on the code of last year's chart. Its label is the
  // name that the account has there, which lets markRenumbered find it under the new code.
  await owner.call('uyum.iliskiliTarafEkle', { companyId, accountCode: '336.01', ...party });
  const debtIn = async (wanted: string) => {
    const run = (await owner.call('analiz.calistirmalar', { companyId })).find((r) => r.periodId === wanted);
    const { thinCap } = await owner.call('uyum.testler', { runId: run?.id ?? '' });
    return thinCap.markedDebt.value;
  };
  named('Kardeş', 'Depozito');
  await owner.call('kaynak.senkron', { sourceId, periodId, jobId });
  await books.derived();
  // The names change places while the amounts differ widely: 900,000 belongs to the related party
  // and 50,000 is a deposit. A mark that stayed on 336.01 would count 50,000 in the new year.
  named('Depozito', 'Kardeş');
  const opening = { '102': 1_050_000, '336.01': -50_000, '336.02': -900_000, '500': -100_000 };
  books.book(...lastYear, ['2026-01-01', 'ACILIS', opening]);
  await books.sync();
  // 900,000 in both years shows that the mark was divided by days and not just moved. Had it been
  // moved for good, 2025 would count the 50,000 on 336.02.
  expect([await debtIn(periodId), await debtIn(books.periodId)]).toEqual(['900000', '900000']);
});

test('another firm’s database under the same name doesn’t take the place of a company’s books', async () => {
  const sales = (...codes: string[]): Voucher[] =>
    codes.map((code) => ['2026-05-01', 'M', { [code]: 10, '600': -10 }]);
  const books = await office('2026-06-05T09:00:00Z', OPENING, ...sales('120.01', '120.02', '120.03'));
  // All six names stand in the table from the beginning. The charts therefore agree, and what
  // speaks for another firm has to come from the entries.
  const firms = ['Ada Gıda', 'Bora Tekstil', 'Cem Yapı', 'Deniz Turizm', 'Ege Makina', 'Fidan Tarım'];
  for (const [at, name] of firms.entries()) books.nameAccount(`120.0${at + 1}`, name);
  await books.sync();
  // None of the three customers of the first books has an entry any more, so the reading is
  // refused. With 120.03 among the new ones in the next attempt a single common account is enough
  // to accept them.
  books.book(OPENING, ...sales('120.04', '120.05', '120.06'));
  await expect(books.sync()).rejects.toThrow('başka bir firmanın kayıtları olabilir');
  books.book(OPENING, ...sales('120.03', '120.04', '120.05', '120.06'));
  expect((await books.sync()).unchanged).toBe(false);

  // A small firm has few customers, but never the vouchers of another one.
  const paid = (amount: number): Voucher[] =>
    Array.from({ length: 20 }, (_, at) => ['2026-05-02', 'M', { '770': amount + at, '100': -amount - at }]);
  books.book(OPENING, ...paid(100));
  await books.sync();
  books.book(OPENING, ...paid(500));
  await expect(books.sync()).rejects.toThrow('başka bir firmanın');
});

test('saved reports and tables say that the books they tell of were read anew, but not when only later ones were', async () => {
  const sale = (amount: number): Voucher => ['2026-02-10', 'M', { '120.01': amount, '600': -amount }];
  const books = await office('2026-03-10T09:00:00Z', OPENING, sale(700));
  const { core, owner, companyId, periodId, sourceId } = books;
  await books.sync();
  const sirket = companyId;
  const file = { format: 'html' } as const;
  const { id: runId } = await books.run();
  // Queues the path that the next file dialog will return. It has to be called before each export,
  // and the file lands in a folder of the test.
  const save = (name: string) => core.shell.picks.push([join(testFolder(), name)]);
  save('yaş.html');
  const aging = { code: 'musteri.cari-yaslandirma', params: { sirket, tarih: '2026-02-28' } };
  await owner.call('rapor.generate', { ...aging, ...file });
  save('trend.html');
  await owner.call('rapor.generate', { code: 'analiz.trend-ve-kpi', params: { sirket }, ...file });
  save('tablo.html');
  const table = { title: 'Bilanço', columns: [{ key: 'a', label: 'A' }], rows: [{ a: '1' }] };
  await owner.call('rapor.exportTable', { ...table, companyIds: [companyId], runId, ...file });
  const renewed = async () =>
    (await owner.call('rapor.history', { companyId })).map(
      ({ analysisRenewed, ledgerRenewed }) => analysisRenewed || ledgerRenewed,
    );

  core.setNow('2027-01-10T09:00:00Z');
  const next = await owner.call('periods.create', { companyId, year: 2027, interimMonths: 12 });
  // The sale of 2026 is unchanged and only a voucher of 2027 is new, which is read as a period of
  // its own. The saved files tell of 2026, so none of them may be called renewed.
  books.book(OPENING, sale(700), ['2027-01-05', 'M', { '120.01': 5, '600': -5 }]);
  await owner.call('kaynak.senkron', { sourceId, periodId: next.id, jobId });
  await books.derived();
  expect(await renewed()).toEqual([false, false, false]);

  // The next year's books show that these were corrected.
  const outdated = async () =>
    (await owner.call('rapor.history', { companyId })).map(({ resultOutdated }) => resultOutdated);
  expect(await outdated()).toEqual([null, null, null]);
  core.setNow('2027-01-11T09:00:00Z');
  // The sale of February is now 900 instead of 700, but again only 2027 is read. The files were
  // made from books that are no longer right, while the stored books of 2026 are still the same.
  // That is told by another field than a new reading.
  books.book(OPENING, sale(900), ['2027-01-05', 'M', { '120.01': 5, '600': -5 }]);
  await owner.call('kaynak.senkron', { sourceId, periodId: next.id, jobId });
  await books.derived();
  const note = expect.stringContaining('Şubat 2026 kayıtları değişmiş');
  expect(await outdated()).toEqual([note, note, null]);
  books.book(OPENING, sale(900));
  await owner.call('kaynak.senkron', { sourceId, periodId, jobId });
  await books.derived();
  // Only when 2026 itself is read again do all three saved files say that their books were
  // renewed.
  expect(await renewed()).toEqual([true, true, true]);
});

test('a customer whose code and name are both new keeps his balance, in the same year and in the next', async () => {
  const books = await office('2025-06-10T09:00:00Z');
  const { core, owner, companyId, periodId, sourceId, driver } = books;
  const { id: before } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const read = async (period: string, names: Readonly<Record<string, string>>, ...vouchers: Voucher[]) => {
    driver.database.tables[1]?.rows.splice(0, Infinity, ...Object.entries(names));
    books.book(...vouchers);
    await owner.call('kaynak.senkron', { sourceId, periodId: period, jobId });
  };
  // Three months with different amounts, 100, 200 and 300 for one customer and 7, 14 and 21 for
  // the other. Dates and amounts form a pattern by which an account can be recognised when neither
  // its code nor its name has stayed.
  const sales = (ak: string, boz: string): Voucher[] =>
    [1, 2, 3].map((month) => [
      `2025-0${month}-05`,
      'M',
      { [ak]: 100 * month, [boz]: 7 * month, '600': -107 * month },
    ]);
  await read(before, { '120.01': 'Ak', '120.02': 'Boz' }, ...sales('120.01', '120.02'));
  const { id: customerId } = await owner.call('musteri.customerCreate', { companyId, title: 'Ak' });
  await owner.call('musteri.ledgerLinkSave', { customerId, counterpartyCode: '120.01' });
  const owed = async (period: string, asOf: string) => {
    const asked = { companyId, periodId: period, asOf, direction: 'alacak', customerId } as const;
    return (await owner.call('musteri.agingReport', asked)).report?.totalBalance.value;
  };
  // The same entries under exchanged codes, and Ak is now called Deniz Otel. A search by name
  // finds nothing for him; provenCodes has to supply the new code, and renumberedCodes prefers
  // that to any name. 100 + 200 + 300 = 600 remains his.
  await read(before, { '120.02': 'Deniz Otel', '120.01': 'Boz Ltd. Şti.' }, ...sales('120.02', '120.01'));
  expect(await owed(before, '2025-12-31')).toBe('600');

  core.setNow('2026-02-10T09:00:00Z');
  // The new year has no movements to compare, only an opening. Its 600 and 42 equal the two final
  // balances of last year, and since they differ from each other, they show who is who although
  // both names are new.
  const opening: Voucher = ['2026-01-01', 'ACILIS', { '120.01': 600, '120.02': 42, '590': -642 }];
  await read(periodId, { '120.01': 'Yeni Ad', '120.02': 'Başka Ad' }, opening);
  expect([await owed(periodId, '2026-01-31'), await owed(before, '2025-12-31')]).toEqual(['600', '600']);
});

test.each([
  ['month by month', ['2026-02-28', '2026-03-31'], { '771.01': 100, '771.99': 30 }],
  ['once, straight to the income statement', ['2026-03-31'], null],
])(
  'costs that may not be deducted are added to the profit, though class 7 was emptied %s',
  async (_, days, reflected) => {
    const months = ['2026-02', '2026-03'];
    // The costs of two months are emptied either in two steps or in one. The share is 1 in the
    // first row and 2 in the second, so the single voucher takes 200 and 60 at once and both ways
    // end with the same balances.
    const share = months.length / days.length;
    // With reflection accounts, costs reach 632 against 771, and 771 then cancels 770. Without
    // them 770 goes straight to 632, where 130 or 260 stands in one sum and no longer shows what
    // part of it may not be deducted.
    const emptied = days.flatMap((day): Voucher[] => {
      const [cost, fines] = [100 * share, 30 * share];
      const costs = { '770.01': -cost, '770.99': -fines };
      return reflected
        ? [
            [day, 'M', { '632': 130, '771.01': -100, '771.99': -30 }],
            [day, 'M', { ...reflected, ...costs }],
          ]
        : [[day, 'M', { '632': cost + fines, ...costs }]];
    });
    const spent = months.map(
      (month): Voucher => [`${month}-10`, 'M', { '770.01': 100, '770.99': 30, '102': -130 }],
    );
    // The fine of 10 first stands on 770.09 and is then moved to 689, so it must be counted once.
    // The cost of 5 in April belongs to the next quarter and keeps the books going beyond the one
    // that is estimated.
    const books = await office(
      '2026-04-10T09:00:00Z',
      OPENING,
      ['2026-02-10', 'M', { '102': 1000, '600': -1000 }],
      ...spent,
      ['2026-03-20', 'M', { '770.09': 10, '102': -10 }],
      ['2026-03-30', 'M', { '689': 10, '770.09': -10 }],
      ...emptied,
      ['2026-04-02', 'M', { '770.01': 5, '102': -5 }],
    );
    books.nameAccount('770.99', 'K.K.E.G.');
    books.nameAccount('771.99', 'K.K.E.G. yansıtma');
    books.nameAccount('770.09', 'Trafik cezaları');
    await books.sync();
    // Profit is 1,000 − 260 − 10 = 730. Two months of 30 and the fine of 10 are added back, 70 in
    // all, which makes a base of 800.
    expect((await books.estimates()).gecici).toMatchObject({ ticariKarMinor: 730_00, matrahMinor: 800_00 });
    const { companyId, periodId, owner } = books;
    const asked = { companyId, periodId, arac: 'geciciVergi', yil: 2026 } as const;
    const { alanlar } = await owner.call('vergiHesap.oneriler', asked);
    expect(alanlar.find(({ key }) => key === 'kkeg689')?.figure.value).toBe('70');
  },
);

test('sales whose goods still stand in stock make a profit that isn’t one yet, and a running month’s VAT says so', async () => {
  const sold = (day: string): Voucher => [day, 'M', { '120': 1200, '600': -1000, '391': -200 }];
  // The cost of goods is booked for the first quarter only. The sale of May has none yet, although
  // its goods have left, so the profit of the second quarter is too high by their cost.
  const books = await office(
    '2026-07-10T09:00:00Z',
    ['2026-01-01', 'ACILIS', { '153': 9000, '500': -9000 }],
    sold('2026-02-10'),
    ['2026-03-31', 'M', { '621': 700, '153': -700 }],
    sold('2026-05-10'),
    sold('2026-07-02'),
  );
  await books.sync();
  const { companyId, periodId, owner, core } = books;
  const notesOf = async (kind: 'gecici' | 'kdv1') =>
    (await owner.call('beyanname.liste', { companyId, kinds: [kind] }))[0]?.turetme?.notlar.join(' ');
  const offered = async () => {
    const asked = { companyId, periodId, arac: 'geciciVergi', yil: 2026 } as const;
    const { alanlar } = await owner.call('vergiHesap.oneriler', asked);
    return alanlar.find(({ key }) => key === 'ticariKar')?.figure.note ?? '';
  };
  // The remark names the last month with a cost and the sales since, 1,000 in May. The July sale
  // isn't counted in it, because the quarter ended in June. The estimate and the offer have to say
  // the same.
  const missing = 'en son Mart 2026 için kaydedilmiş; sonraki ayların 1.000,00 ₺ satışının';
  expect(await notesOf('gecici')).toContain(missing);
  expect(await offered()).toContain(missing);
  expect(await notesOf('kdv1')).toContain('bu ay bitmedi');

  core.setNow('2026-08-02T09:00:00Z');
  // Adds the cost of 30 June to the rows without touching the others. With it the second quarter
  // is complete, and the remark has to vanish from both places.
  books.lines().push(...voucherLines('2026-06-30', '9', 'M', { '621': 700, '153': -700 }));
  await books.sync();
  expect(await notesOf('gecici')).not.toContain('Satışların maliyeti');
  expect(await offered()).not.toContain('Satışların maliyeti');
});

test('a sale that was moved to last year counts in both until the running one is read anew, and that is said until then', async () => {
  const sale = (day: string, amount: number): Voucher => [day, 'M', { '102': amount, '600': -amount }];
  const books = await office(
    '2026-02-10T09:00:00Z',
    sale('2025-11-14', 70),
    OPENING,
    sale('2026-01-15', 900),
  );
  const { core, owner, companyId, sourceId } = books;
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const readLastYear = () => owner.call('kaynak.senkron', { sourceId, periodId, jobId });
  const said = async () => {
    const { id: runId } = await books.run();
    return (await owner.call('analiz.tablolar', { runId })).periodBasis.notes.some((note) =>
      /Kasım 2025 kayıtları değişmiş; bu mizan o düzeltmeleri içermez/.test(note),
    );
  };
  await readLastYear();
  await books.sync();
  core.setNow('2026-02-11T09:00:00Z');
  // The 900 of January 2026 is now part of a sale of November 2025, 70 + 900 = 970. Only last year
  // is read at first, so for a while the stored 2026 still has the 900 as well.
  books.book(sale('2025-11-14', 970), OPENING);
  expect((await readLastYear()).warnings.join()).toContain('bu mizan o düzeltmeleri içermez');
  expect(await said()).toBe(true);
  // Not forced, because the entries of 2026 did change and an ordinary sync has to notice that by
  // itself. After it the remark on the analysis is gone.
  await books.sync(false);
  expect(await said()).toBe(false);
});

test('what a hotel spent on its sales is in its profit before class 7 is reflected, too', async () => {
  const month = (day: string): Voucher[] => [
    [day, 'M', { '120': 120, '600': -100, '391': -20 }],
    [day, 'M', { '740': 60, '102': -60 }],
  ];
  // A service business books its costs on 740. Those of March were reflected to 622, those of June
  // not yet. Both months earn 100 and spend 60, so the profit is 200 − 120 = 80, and not 140 as
  // the income statement accounts alone would say.
  const books = await office(
    '2026-07-10T09:00:00Z',
    ['2026-01-01', 'ACILIS', { '150': 50, '102': 850, '500': -900 }],
    ...month('2026-03-10'),
    ['2026-03-31', 'M', { '622': 60, '741': -60 }],
    ...month('2026-06-10'),
  );
  await books.sync();
  const { companyId, owner } = books;
  const [estimate] = await owner.call('beyanname.liste', { companyId, kinds: ['gecici'] });
  expect(estimate?.totals).toMatchObject({ ticariKarMinor: 80_00 });
  // The sales of June lack a cost on 622, but the cost is there on 740. So there is no reason to
  // say that the cost of sales is behind.
  expect(estimate?.turetme?.notlar.join(' ')).not.toContain('Satışların maliyeti');
});

// The third element is the remark that the filed return gets, or null for none. In the first row
// the books earned 160,000 + 80,000 = 240,000 and the return declares 160,000. In the second the
// other 80,000 is the profit of a finished work, 200,000 − 120,000, and the return is right to
// leave it out.
test.each<[string, Amounts, string | null]>([
  ['less than its months earned', { '102': 80_000, '600': -80_000 }, 'defterde dönem kârı 240.000,00 ₺'],
  // Its profit is taxed with the whole year's.
  ['all but a finished work', { '350': 200_000, '600': -200_000, '622': 120_000, '170': -120_000 }, null],
])('a first quarter’s return that declares %s is told by books that go on', async (_, amounts, told) => {
  const books = await office(
    '2026-05-20T09:00:00Z',
    ['2026-01-01', 'ACILIS', { '102': 400_000, '170': 120_000, '350': -200_000, '500': -320_000 }],
    ['2026-02-10', 'M', { '102': 160_000, '600': -160_000 }],
    ['2026-03-10', 'M', amounts],
    ['2026-05-10', 'M', { '102': 70_000, '600': -70_000 }],
  );
  await books.sync();
  const { owner, companyId } = books;
  const filed = { companyId, kind: 'gecici', periodLabel: '2026-Q1', status: 'verildi' } as const;
  // The return answers at once with its own remark, so no comparison has to be started. The sale
  // of May goes beyond the quarter and must not enter the figure that the books are said to have.
  const { outdated } = await owner.call('beyanname.kaydet', {
    ...filed,
    totals: { ticariKarMinor: 160_000_00 },
  });
  // For null the `&&` gives null itself, so the expectation is then that there is no remark at
  // all.
  expect(outdated).toEqual(told && expect.stringContaining(told));
});
