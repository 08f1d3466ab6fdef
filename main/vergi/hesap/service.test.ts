/*
 * Drives the vergiHesap operations of a test office end to end. Books, returns, book summaries and
 * certificates go in through operations or straight into the database, and the tests read back
 * what the calculators offer, warn of, save and later call outdated. Most start from office(),
 * which hands out the signed-in owner, a company and shortcuts for filing. The order of calls
 * carries meaning: the clock is moved between them, and a later run, return or calculation is
 * meant to change what an earlier one says. Inputs are in kuruş, while figures come back as
 * strings in lira.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { eq, inArray } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { withBalancingEntry } from '#shared/belge/taninma/beyanname/balancing-entry.ts';
import { statementLine } from '#shared/belge/taninma/kalemler/statement-line.ts';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { monthRange } from '#shared/dates/months.ts';
import { D } from '#shared/money/decimal.ts';
import { formatTRY } from '#shared/text/display.ts';
import { kalemOf } from '#shared/vergi/hesap/result.ts';
import type { VergiSonucDto } from '#shared/vergi/hesap/transfer.ts';
import type { YazilanGirdi } from '#shared/vergi/requests.ts';
import { VERGI_ARAC_RAPOR_KODLARI } from '#shared/vergi/tools.ts';
import { wireJson } from '#shared/wire/worker-wire.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import {
  analysisRuns,
  companies,
  incentiveCertificates,
  taxCalculations,
  trialBalanceLines,
  trialBalances,
} from '../../db/schema/index.ts';
import { insertLedgerEntries } from '../../db/stores/belge/ledger-entries.ts';
import { testAnalyses } from '../../testing/test-analyses.ts';
import { testFolder } from '../../testing/test-core.ts';
import { reportText } from '../../testing/test-reports.ts';
import { savedRefund } from '../girdiler/saved.ts';

const REASON = 'Yanlış dönem';
/**
 * Rounding takes away what binary fractions add, since 600.000,01 × 100 needn't come out whole.
 * With it tl(152_812.5) is 15281250 kuruş, and a comparison with a stored amount can be exact.
 */
const tl = (lira: number) => Math.round(lira * 100);
const valueIn = (sonuc: VergiSonucDto, key: string) => kalemOf(sonuc, key)?.value;

/** Once 2026 is over. */
const LATER = { now: '2027-01-15T09:00:00.000Z' };

/**
 * saveVat and fileQuarter are bound to the setting's one company, and fileQuarter writes 2025 into
 * each label. A test of another company or year has to call the operations itself. Pass LATER
 * where the whole of 2026 must be over.
 */
async function office(options?: typeof LATER) {
  const setting = await testAnalyses({ seeded: true, ...options });
  const { owner, companyId } = setting;
  const saveVat = (girdi: YazilanGirdi<'kdv'>) =>
    owner.call('vergiHesap.kaydet', { companyId, title: 'KDV', hesap: { arac: 'kdv', girdi } });
  const fileQuarter = (quarter: number, totals: OperationInput<'beyanname.kaydet'>['totals']) =>
    owner.call('beyanname.kaydet', {
      companyId,
      kind: 'gecici',
      periodLabel: `2025-Q${quarter}`,
      status: 'verildi',
      totals,
    });
  return { ...setting, saveVat, fileQuarter };
}

/**
 * Columns are account, debit and credit in lira, and both sides add up to 1.150.000. Many tests
 * rest on what follows from these rows: a profit of 750.000 − 150.000 = 600.000, debts of 45.000 +
 * 155.000 = 200.000 and an equity of 200.000 + 600.000 = 800.000. Whoever changes a row changes
 * all of those expectations; whoever adds one must add its counterpart.
 */
const BALANCES = [
  ['102', '900.000'],
  ['121', '100.000'],
  ['321', '', '45.000'],
  ['331', '', '155.000'],
  ['500', '', '200.000'],
  ['600', '', '750.000'],
  ['660', '150.000'],
] as const;

test('dividends of other companies are offered as exempt from the year’s and the quarters’ corporate tax', async () => {
  const { owner, companyId, run } = await office();
  // The exempt part is 640 and 641 together, 100.000 + 200.000. The 600.000 of sales only make the
  // year profitable and must stay out of the figure, whichever of the two taxes asks.
  await run(2026, [
    ['102', '1.100.000'],
    ['500', '', '200.000'],
    ['600', '', '600.000'],
    ['640', '', '100.000'],
    ['641', '', '200.000'],
  ]);
  const exempt = async (arac: 'kurumlar' | 'geciciVergi') =>
    (await owner.call('vergiHesap.oneriler', { companyId, arac, yil: 2026 })).alanlar.flatMap(
      ({ label, figure }) => (label.startsWith('İştirak') ? figure.value : []),
    );
  expect([await exempt('kurumlar'), await exempt('geciciVergi')]).toEqual([['300000'], ['300000']]);
});

test('dividends of a company abroad are offered beside what doesn’t lower the minimum tax, and for no sure', async () => {
  const { books, owner, companyId, run } = await office();
  await run(2026, BALANCES);
  const [{ trialBalanceId = '' } = {}] = books.db.select().from(analysisRuns).all();
  // books.lines takes signed balances, so income goes in with a minus. The account names are what
  // the test turns on: 40.000 from an A.Ş. are offered as sure, 60.000 from a GmbH only as an
  // estimate, under the fields for what doesn't lower the minimum tax.
  for (const [code, lira, accountName] of [
    ['641.1', 40_000, 'Ege Üretim A.Ş.'],
    ['641.2', 60_000, 'Ege Europe GmbH'],
  ] as const)
    books.lines(trialBalanceId, [[code, -tl(lira)]], { accountName });
  // The search leaves out the first letter of İştirak, whose capital and small forms differ. What
  // both taxes offer is merged and sorted, so the order of the fields doesn't matter here.
  const offered = async (arac: 'kurumlar' | 'geciciVergi') =>
    (await owner.call('vergiHesap.oneriler', { companyId, arac, yil: 2026 })).alanlar.flatMap(
      ({ key, label, figure: { value, status } }) =>
        label.includes('ştirak') ? `${key} ${value} ${status}` : [],
    );
  expect([...(await offered('kurumlar')), ...(await offered('geciciVergi'))].sort()).toEqual([
    'asgaridenDusulebilirIstisnalar 40000 kesin',
    'asgaridenDusulemeyen 60000 tahmini',
    'asgaridenDusulemeyenIstisnalar 60000 tahmini',
    'istirak 40000 kesin',
  ]);
});

test('without the exchange losses on debts the restricted financing cost is known in part only', async () => {
  const { books, owner, companyId, run } = await office();
  await run(2026, BALANCES);
  const [{ id: kaynakRunId = null, trialBalanceId = '' } = {}] = books.db.select().from(analysisRuns).all();
  // 300.000 on 656.1 are exchange losses that the books know of and the input may pass over. An
  // omitted kurFarkiGideri therefore leaves the figure partial, while an explicit 0 settles it at
  // the same amount.
  books.lines(trialBalanceId, [['656.1', tl(300_000)]]);
  const girdi = {
    yil: 2026,
    toplamYabanciKaynakMinor: tl(800_000),
    ozKaynakMinor: tl(200_000),
    finansmanGideriMinor: tl(150_000),
    kaynakRunId,
  };
  const kkeg = async (kurFarkiGideriMinor?: number) => {
    const { kalemler } = await owner.call('vergiHesap.finansman', {
      companyId,
      girdi: { ...girdi, kurFarkiGideriMinor },
    });
    const figure = kalemler.find(({ key }) => key === 'kkeg')?.figure;
    return `${figure?.value} ${figure?.status}`;
  };
  // The debt of 800.000 exceeds the equity of 200.000 by 600.000, which is 75 % of the debt. A
  // tenth of 75 % of 150.000 gives 11.250. With 50.000 of exchange losses the cost is 200.000 and
  // the refused part 15.000.
  expect([await kkeg(), await kkeg(0), await kkeg(tl(50_000))]).toEqual([
    '11250 kismi',
    '11250 kesin',
    '15000 kesin',
  ]);
});

test('what exchange rates added to a loan on 656 is offered beside its interest, and the rest is asked about', async () => {
  const { books, owner, companyId, run } = await office(LATER);
  const { id } = books.ledger(companyId, 0, { periodStart: '2026-01-01', periodEnd: '2026-12-31' });
  const posted = [
    ['656', 30],
    ['300', -30],
  ] as const;
  // The sign of net picks the side: 30 becomes a debit of 3000 kuruş and −30 a credit of as much,
  // with 0 on the other side. The position serves as row number, which keeps the two entries
  // apart.
  insertLedgerEntries(
    books.db,
    id,
    posted.map(([accountCode, net], rowNo) => ({
      rowNo,
      txDate: '2026-12-31',
      accountCode,
      description: 'Kredi değerlemesi',
      debitMinor: Math.max(net, 0) * 100,
      creditMinor: Math.max(-net, 0) * 100,
    })),
  );
  await run(2026, [
    ['102', '450'],
    ['656', '50'],
    ['300', '', '400'],
    ['500', '', '100'],
  ]);
  const { alanlar, reason } = await owner.call('vergiHesap.oneriler', {
    companyId,
    arac: 'finansman',
    yil: 2026,
  });
  // The ledger books 30 of the 50 on 656 against the loan account 300, so these are offered as
  // exchange losses. No entry explains the other 20, and the reason has to name them rather than
  // let them vanish.
  expect(alanlar.find(({ key }) => key === 'kurFarkiGideri')?.figure.value).toBe('30');
  expect(reason).toContain('20,00 ₺');
});

test('a suggested amount cites the trial balance while it is unchanged and its run is the newest', async () => {
  const { books, owner, companyId, run } = await office(LATER);
  const suggest = (arac: 'kurumlar' | 'finansman' | 'reeskont' | 'geciciVergi') =>
    owner.call('vergiHesap.oneriler', { companyId, arac, yil: 2026 });
  // Before any analysis there is nothing to suggest, and the reason tells the user to enter his
  // notes by hand. The call must stay ahead of the first run.
  expect((await suggest('reeskont')).reason).toContain('senetleri elle girin');
  await run(2026, BALANCES);
  const [{ trialBalanceId } = {}] = books.db.select().from(analysisRuns).all();
  // Two sub-accounts split the 100.000 of 121. They are there to show that a parent and its parts
  // aren't added together; the prefix 121.1 also begins 121.10, which must not be counted twice
  // for that.
  books.lines(trialBalanceId ?? '', [
    ['121.1', tl(30_000)],
    ['121.10', tl(70_000)],
  ]);
  const amounts = async (arac: 'finansman' | 'reeskont' | 'geciciVergi') =>
    (await suggest(arac)).alanlar.map(({ key, figure }) => `${key} ${figure.value}`);
  // Debt is the 45.000 on 321 and the 155.000 on 331. Equity is the capital of 200.000 and the
  // running profit of 600.000, which no equity account holds yet.
  expect(await amounts('finansman')).toEqual([
    'toplamYabanciKaynak 200000',
    'ozKaynak 800000',
    'finansmanGideri 150000',
  ]);
  // Their rate is another one.
  books.lines(trialBalanceId ?? '', [['121.2', tl(50_000)]], { accountName: 'EUR alacak senetleri' });
  // The 50.000 on 121.2 are euros by their account name and stay out, so the notes are still
  // 30.000 + 70.000.
  expect(await amounts('reeskont')).toEqual(['h121 100000', 'h321 45000']);
  // Without 690, as in every interim trial balance, it is the analysis that knows the profit.
  expect(await amounts('geciciVergi')).toContain('ticariKar 600000');
  // An account 690 that exists but is empty must not be read as a profit of 0.
  books.lines(trialBalanceId ?? '', [['690', 0]]);
  expect(await amounts('geciciVergi')).toContain('ticariKar 600000');
  // Statements read without a trial balance have a line that closes their income with the other sign.
  const accountName = 'Dönem sonucu (dengeleme kaydı — beyanname girişi)';
  // The balancing line stands on the debit side with the full 600.000. Its origin marks it as a
  // mere counterpart, without which it would look like a loss of the same size.
  books.lines(trialBalanceId ?? '', [['690', tl(600_000)]], { accountName, origin: 'dengeleme' });
  expect(await amounts('geciciVergi')).toContain('ticariKar 600000');
  const { alanlar, takvim, run: from } = await suggest('kurumlar');
  expect(alanlar.map(({ key }) => key)).toEqual(['ticariBilancoKari']);
  expect([alanlar[0]?.figure.value, takvim.map(({ dueDate }) => dueDate.slice(0, 7))]).toEqual([
    '600000',
    ['2026-05', '2026-08', '2026-11', '2027-02'],
  ]);

  // True if nothing but the typed input vouches for the profit. The amount has to match the
  // suggestion to the kuruş to cite the books: 600.000 does, 600.000,01 doesn't.
  const citesInput = async (ticariBilancoKariMinor: number) => {
    const sonuc = await owner.call('vergiHesap.kurumlar', {
      companyId,
      girdi: { yil: 2026, ticariBilancoKariMinor, kaynakRunId: from?.id },
    });
    return kalemOf(sonuc, 'ticariBilancoKari')?.sources.every(({ kind }) => kind === 'girdi');
  };
  expect([await citesInput(tl(600_000)), await citesInput(tl(600_000.01))]).toEqual([false, true]);
  // The added rows cancel out, 1 on 100 against 1 on 320 and 5 on 689 against 5 on 679, so the
  // profit is still 600.000. What takes the citation away is therefore only that kaynakRunId names
  // a run that is no longer the newest. The 5 on 689 come up as a suggestion of their own.
  await run(2026, [...BALANCES, ['100', '1'], ['320', '', '1'], ['689', '5'], ['679', '', '5']]);
  expect(await citesInput(tl(600_000))).toBe(true);
  expect((await suggest('kurumlar')).alanlar.map(({ key, figure }) => `${key} ${figure.value}`)).toEqual([
    'ticariBilancoKari 600000',
    'kkeg689 5',
  ]);
});

test('a tax of another year than the chosen period’s is offered that year’s own profit', async () => {
  const { owner, companyId, run } = await office(LATER);
  const books = (profit: string) =>
    [
      ['102', profit],
      ['600', '', profit],
    ] as const;
  // The third argument of run is the number of months that the books cover: 9 make the offer start
  // at the third quarter, 3 at the first. The period kept for the questions below is that of 2026.
  await run(2025, books('500'), 9);
  const { periodId } = await run(2026, books('80'), 3);
  const offer = async (yil: number) => {
    const { alanlar } = await owner.call('vergiHesap.oneriler', {
      companyId,
      arac: 'geciciVergi',
      yil,
      periodId,
    });
    // The first two fields are the number of the quarter and its profit. Asking for 2025 while the
    // period of 2026 is chosen must give 3 and 500, not the 80 of the chosen books.
    return alanlar.slice(0, 2).map(({ figure }) => figure.value);
  };
  expect([await offer(2025), await offer(2026)]).toEqual([
    ['3', '500'],
    ['1', '80'],
  ]);
  // The annual tax is asked with the period of 2026 chosen and with none. The year in the request
  // decides in both cases; the chosen period may not pull the profit of the other year in.
  for (const chosen of [periodId, null])
    for (const [yil, profit] of [
      [2025, '500'],
      [2026, '80'],
    ] as const) {
      const asked = { companyId, arac: 'kurumlar', yil, periodId: chosen } as const;
      const [first] = (await owner.call('vergiHesap.oneriler', asked)).alanlar;
      expect(first?.figure.value).toBe(profit);
    }
});

test('a fiscal year from July has its own quarters: their numbers, due days and the tax that they paid', async () => {
  const { core, owner, companyId, books, run } = await office();
  core.setNow('2026-05-10T09:00:00.000Z');
  // Fiscal year 2025 runs from July 2025 to June 2026, and the clock stands in May 2026, inside
  // it. Calendar quarters and the company's own ones therefore bear different numbers for the rest
  // of the test.
  books.periodOfDays(companyId, '2025-07-01', '2026-06-30');
  await run(2025, [...BALANCES, ['193', '60.000'], ['320', '', '60.000']]);
  // yil means the fiscal year by its first calendar year, so 2026 is the one from July 2026. It
  // has no period yet, and the 600.000 of the year before must not be offered for it.
  const suggest = (arac: 'geciciVergi' | 'kurumlar', yil: number) =>
    owner.call('vergiHesap.oneriler', { companyId, arac, yil });
  // The year before tells nothing of one that has no books yet.
  for (const arac of ['geciciVergi', 'kurumlar'] as const)
    expect(await suggest(arac, 2026)).toMatchObject({ alanlar: [], reason: expect.stringContaining('2026') });
  books.periodOfDays(companyId, '2026-07-01', '2026-09-30');
  await run(2026, BALANCES, 3);
  const { alanlar, ceyrekler } = await suggest('geciciVergi', 2026);
  expect([alanlar[0]?.figure.value, ceyrekler?.[0]?.etiket]).toEqual(['1', '1. dönem (Temmuz–Eylül)']);

  // The first quarter ends with September, so its tax falls due in November 2026. With calendar
  // quarters the first one would be due in May.
  const girdi = { yil: 2026, donemler: [{ donem: 1, ticariKarMinor: tl(100) }] };
  expect((await owner.call('vergiHesap.geciciVergi', { companyId, girdi })).ozet).toContain('17.11.2026');

  // Returns are labelled by calendar quarter. 2025-Q2 belongs to the fiscal year before and must
  // be left out; the other three give 10.000 + 20.000 + 30.000 = 60.000, as much as account 193
  // holds.
  for (const [periodLabel, lira] of [
    ['2025-Q2', 5_000],
    ['2025-Q3', 10_000],
    ['2025-Q4', 20_000],
    ['2026-Q1', 30_000],
  ] as const)
    await owner.call('beyanname.kaydet', {
      companyId,
      kind: 'gecici',
      periodLabel,
      status: 'verildi',
      totals: { odenecekMinor: tl(lira) },
    });
  const offered = await suggest('kurumlar', 2025);
  const paid = offered.alanlar.find(({ key }) => key === 'odenenGeciciVergi');
  expect([paid?.figure.value, offered.takvim[0]?.title]).toEqual([
    '60000',
    expect.stringContaining('Temmuz–Eylül 2025 (1. dönem)'),
  ]);
});

test('a farmer has his earnings for the income tax, but owes no provisional tax on them', async () => {
  const { books, owner, companyId, run } = await office();
  await run(2026, BALANCES);
  const offered = async (naceCode: string) => {
    // No where clause, so every company row of the test database gets this type and activity. That
    // is enough here, because only companyId is asked about.
    books.db.update(companies).set({ companyType: 'SAHIS', naceCode }).run();
    const suggest = (arac: 'geciciVergi' | 'gelir') =>
      owner.call('vergiHesap.oneriler', { companyId, arac, yil: 2026 });
    const { satirlar } = await owner.call('merkez.durum', { companyId });
    // Three views of one fact: the kind of earnings for the income tax, whether provisional tax
    // offers any field, and whether the overview of the company lists it as applicable. They have
    // to agree, or the user would be told of a tax in one place that the other denies.
    return [
      (await suggest('gelir')).defterKazanci?.tur,
      (await suggest('geciciVergi')).alanlar.length > 0,
      satirlar.find(({ kod }) => kod === 'gecici')?.uygunluk,
    ];
  };
  expect(await offered('01.41.01')).toEqual(['zirai', false, 'uygulanmaz']);
  // Who harvests for others does so as a business.
  expect(await offered('01.61.01')).toEqual(['ticari', true, 'uygulanir']);
});

test('a year that has just begun offers no profit of the year before, which 590 still holds', async () => {
  const { owner, companyId, run } = await office();
  // There is neither income nor cost, and the 300 on 590 were earned a year earlier. Reading 590
  // as this year's profit would offer them a second time, so the list has to be empty.
  await run(2026, [
    ['102', '800'],
    ['500', '', '500'],
    ['590', '', '300'],
  ]);
  const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2026 });
  expect(alanlar).toEqual([]);
});

test('a closed year tells its profit, also in the books that a new office has kept since October', async () => {
  const { core, books, owner, companyId, run } = await office();
  // The first nine months are a period without books here, as the former office kept them. Only
  // October to December get a trial balance, yet it shows the balances of the whole closed year.
  books.period(companyId, 2025, 9);
  books.periodOfDays(companyId, '2025-10-01', '2025-12-31');
  const closed = [
    ['102', '1.000'],
    ['500', '', '500'],
    ['370', '', '125'],
    ['590', '', '375'],
  ] as const;
  // In closed books the income accounts are empty and the profit has to be put together again: 125
  // set aside for tax on 370 and 375 left on 590 make the 500 that are expected.
  await run(2025, closed, 3);
  const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
  expect(alanlar.map(({ key, figure }) => [key, figure.value])).toEqual([['ticariBilancoKari', '500']]);
  // The last quarter's provisional tax is declared from closed books, too.
  const { id: periodId } = books.period(companyId, 2026);
  core.setNow('2027-01-15T09:00:00.000Z');
  // A year on, the 375 of 2025 have moved to 570 and the cash has grown by as much, 1.000 + 375,
  // to keep the books balanced. 370 and 590 now speak of 2026. The profit must come out as 500
  // again; counting 570 as well would make it 875.
  await run(2026, [...closed.slice(1), ['102', '1.375'], ['570', '', '375']]);
  const quarter = await owner.call('vergiHesap.oneriler', { companyId, arac: 'geciciVergi', periodId });
  expect(quarter.alanlar.map(({ key, figure }) => [key, figure.value])).toContainEqual(['ticariKar', '500']);
});

// Columns are the balance of 193 at the end of 2024, the amounts offered for the first quarter of
// 2025, and the amount that the reason asks about. The quarter's books hold 60. After a year that
// ended with 0 all 60 are new and offered; after 20 the other 40 are only asked about; after 60
// nothing is new; without books of 2024 the whole 60 are in question.
test.each([
  ['0', ['60'], undefined],
  ['20', [], '40,00'],
  ['60', [], undefined],
  [null, [], '60,00'],
])(
  'a quarter is offered what its books were withheld where the year before left %s: %j',
  async (left, offered, told) => {
    const { books, owner, companyId, run } = await office();
    const withheld = (balance: string) => [...BALANCES, ['193', balance], ['320', '', balance]] as const;
    // Only null skips the books of 2024. The balance '0' is a string that isn't empty and so
    // counts as true, which makes a known zero differ from an unknown balance.
    if (left) await run(2024, withheld(left));
    await run(2025, withheld('60'), 3);
    const accountName = 'Mevduat faizi stopajı';
    const { accountCode } = trialBalanceLines;
    // Renamed after both runs, so the line of either year gets the name that marks it as tax
    // withheld by a bank.
    books.db.update(trialBalanceLines).set({ accountName }).where(eq(accountCode, '193')).run();
    const found = await owner.call('vergiHesap.oneriler', { companyId, arac: 'geciciVergi', yil: 2025 });
    const { reason, alanlar } = found;
    expect(alanlar.flatMap(({ key, figure }) => (key === 'kesinti' ? figure.value : []))).toEqual(offered);
    expect(reason?.match(/([\d,]+) ₺ var; bu yıl kesildiyse/)?.[1]).toBe(told);
  },
);

// Columns are the account, whether 2024's return is filed here, whether the reason mentions the
// loss, and the account's name. Only a past loss without a return is told. A filed return knows
// better, an inflation adjustment is another kind of loss, and 190 is no loss at all.
test.each([
  ['580', false, true, 'Geçmiş yıllar zararları'],
  ['580', true, false, 'Geçmiş yıllar zararları'],
  ['580', false, false, 'Enflasyon düzeltmesi zararı'],
  ['190', false, false, 'Devreden KDV'],
])(
  '60 on %s, whose year is filed here: %s, are a loss that nothing offers: %s (%s)',
  async (account, isFiled, told, accountName) => {
    const { books, owner, companyId, run } = await office();
    const totals = { ticariKarMinor: tl(90), matrahMinor: tl(90) };
    const filed = { companyId, kind: 'kurumlar', periodLabel: '2024', status: 'verildi', totals } as const;
    // The return shows a taxed profit of 90, so it leaves no loss to offer. That settles the
    // question, although 580 still holds 60.
    if (isFiled) await owner.call('beyanname.kaydet', filed);
    await run(2025, [...BALANCES, [account, '60'], ['320', '', '60']]);
    const { accountCode } = trialBalanceLines;
    books.db.update(trialBalanceLines).set({ accountName }).where(eq(accountCode, account)).run();
    const { reason } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
    expect(reason?.includes('60,00 ₺ geçmiş yıl zararı') ?? false).toBe(told);
  },
);

// Columns are account, name, balance and whether the reason speaks of it. The name decides as much
// as the number: on 193 there may also be withheld VAT, which lowers no corporate tax. A balance
// of 0 isn't worth a word.
test.each([
  ['193', 'Peşin ödenen vergiler', '60', true],
  ['371', 'Dönem kârının peşin ödenen vergileri', '60', true],
  ['193', 'Tevkif edilen KDV', '60', false],
  ['193', 'Peşin ödenen vergiler', '0', false],
])('tax on %s %s, %s of it, that no return here declares', async (account, accountName, balance, told) => {
  const { books, owner, companyId, run } = await office();
  await run(2025, [...BALANCES, [account, balance], ['320', '', balance]]);
  const { accountCode } = trialBalanceLines;
  books.db.update(trialBalanceLines).set({ accountName }).where(eq(accountCode, account)).run();
  const { reason } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
  expect(reason?.includes('60,00 ₺ peşin ödenmiş vergi') ?? false).toBe(told);
  // The last quarter's was paid after these books ended.
  expect(reason?.includes('4. dönem geçici vergisi bu tutarda yoksa') ?? false).toBe(told);
});

// The equity is 400 throughout: capital of 200 and a profit of 301 − 100 − 1. With a debt of 600
// the excess of 200 is a third of it, and a tenth of a third of the 100 on 660 is 3,33. The other
// rows each remove one condition: an account that already names the restriction, in two spellings,
// a financial business, and a debt that doesn't exceed the equity.
test.each([
  ['600', 'Uzlaşma gideri', '31.05.00', true],
  ['600', 'Finansman Gider Kısıtlaması (KKEG)', '31.05.00', false],
  ['600', 'Fin. Gid. Kısıtlaması', '31.05.00', false],
  ['600', 'Uzlaşma gideri', '64.92.08', false],
  ['400', 'Uzlaşma gideri', '31.05.00', false],
])(
  'a debt of %s beside an equity of 400 and “%s” of a company in %s: its financing cost is told to be refused: %s',
  async (debt, accountName, naceCode, told) => {
    const { books, owner, companyId, run } = await office();
    books.db.update(companies).set({ naceCode }).where(eq(companies.id, companyId)).run();
    // Cash follows the debt, which keeps the books balanced in each row: with 600 both sides come
    // to 1.101, with 400 to 901.
    await run(2025, [
      ['102', String(Number(debt) + 400)],
      ['300', '', debt],
      ['500', '', '200'],
      ['600', '', '301'],
      ['660', '100'],
      ['689', '1'],
    ]);
    const { accountCode } = trialBalanceLines;
    books.db.update(trialBalanceLines).set({ accountName }).where(eq(accountCode, '689')).run();
    for (const arac of ['kurumlar', 'geciciVergi'] as const) {
      const { reason } = await owner.call('vergiHesap.oneriler', { companyId, arac, yil: 2025 });
      expect(reason?.includes('(3,33 ₺) KKEG önerilerinde ayrıca görünmüyor') ?? false).toBe(told);
    }
  },
);

test('beside the restriction, interest on thin capital is told to be refused whole', async () => {
  const { owner, companyId, run } = await office();
  // The partner is owed 1.700. Equity is 200 and the profit of 201 − 101, together 300; three
  // times that is 900, and the 800 beyond it are the thin capital that the text has to name.
  await run(2025, [
    ['102', '2000'],
    ['331', '', '1700'],
    ['500', '', '200'],
    ['600', '', '201'],
    ['660', '101'],
  ]);
  const { reason } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
  expect(reason).toMatch(/\(en çok .* aşan 800,00 ₺ örtülü sermaye sayılır\. Bu borca faiz yazıldıysa/);
  // Its own form offers all interest.
  const form = await owner.call('vergiHesap.oneriler', { companyId, arac: 'finansman', yil: 2025 });
  // The financing form receives the whole 101 from 660, so it has to ask for the interest on those
  // 800 to be taken out. Otherwise the same interest would be refused once as thin capital and
  // once more by the restriction.
  expect(form.reason).toMatch(/aşan 800,00 ₺ .* önerilen finansman giderinden çıkarın/);
});

test('what an earlier quarter calculates no more since its correction was not withheld', async () => {
  const { core, owner, companyId, fileQuarter } = await office();
  const offered = async () =>
    (await owner.call('vergiHesap.oneriler', { companyId, arac: 'geciciVergi', yil: 2025 })).alanlar.map(
      ({ key, figure }) => `${key} ${figure.value}`,
    );
  await fileQuarter(1, { hesaplananMinor: tl(100), odenecekMinor: tl(100) });
  core.setNow('2026-01-16T09:00:00.000Z');
  await fileQuarter(2, { hesaplananMinor: tl(150), odenecekMinor: tl(50) });
  // The second return calculated 150 for the half-year, of which 100 were paid with the first and
  // 50 with this one. Nothing is left that withheld tax could have covered, so 0 is offered.
  expect(await offered()).toEqual(['oncekiHesaplanan.3 150', 'oncekiMahsupEdilenKesinti.3 0']);
  core.setNow('2026-01-17T09:00:00.000Z');
  // With the first quarter lowered to 80 the same subtraction gives 150 − 80 − 50 = 20. That gap
  // comes from the correction, which was filed a day after the second return, and must not pass as
  // withheld tax. The clock has to move on before it.
  await fileQuarter(1, { hesaplananMinor: tl(80), odenecekMinor: tl(80) });
  expect(await offered()).toEqual(['oncekiHesaplanan.3 150']);
});

// Columns are the balance of 371, the tax calculated for the year, the withheld tax that is
// offered and whether an unexplained rest is told. The returns ask for 4 × 10. Balances of 30 and
// 40 are explained by three or four of them, the last being paid only after the year. 36 leaves 6
// over the three; they are told, unless the returns themselves show 46 − 40 = 6 as set off, which
// is then offered.
test.each([
  ['30', undefined, null, false],
  ['40', undefined, null, false],
  ['36', undefined, null, true],
  ['36', 46, '6', false],
  ['46', 46, '6', false],
])(
  '%s of prepaid tax beside four returns of 10 that calculated %s',
  async (held, calculated, withheld, told) => {
    const { owner, companyId, run, fileQuarter } = await office();
    await run(2025, [...BALANCES, ['371', held], ['320', '', held]]);
    // Calculated tax is cumulative over the year, so 46 is spread as 11,5, 23, 34,5 and 46.
    // Without a figure the spread adds no field at all, which is not the same as declaring 0.
    for (const quarter of [1, 2, 3, 4])
      await fileQuarter(quarter, {
        odenecekMinor: tl(10),
        ...(calculated && { hesaplananMinor: tl((calculated * quarter) / 4) }),
      });
    const found = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
    expect(found.alanlar.find(({ key }) => key === 'tevkifat')?.figure.value ?? null).toBe(withheld);
    expect(found.reason?.includes('6,00 ₺ peşin ödenmiş vergi') ?? false).toBe(told);
    // No return has asked for it: if it was paid twice, it lowers no tax.
    expect(found.reason?.includes('geri istenir') ?? false).toBe(told);
    expect(found.reason ?? '').not.toContain('4. dönem');
  },
);

// Each row books the four instalments of 10 in another way, and 25 were withheld by others in all
// but the doubtful one. On one account without the last instalment it is 55 − 30, with it 65 − 40.
// In the last row 360 owes 50 under a general name, which may or may not include the last 10, so
// the text also gives the other possibility, 65 − 30 = 35.
test.each([
  ['paid in February', { '1931 Geçici vergi': 30, '1932 Banka faiz stopajı': 25 }, '25,00'],
  ['booked in December', { '1931 Geçici vergi': 40, '1932 Banka faiz stopajı': 25 }, '25,00'],
  ['paid in February, all on one account', { '193 Peşin ödenen vergiler': 55, '360 Vergiler': -5 }, '25,00'],
  ['booked and owed', { '193 Peşin ödenen vergiler': 65, '360 Ödenecek geçici vergi': -10 }, '25,00'],
  ['perhaps owed', { '193 Peşin ödenen vergiler': 65, '360 Vergiler': -50 }, 'yazılmadıysa tutar 35,00'],
])(
  'of prepaid tax beside four returns of 10, the last one %s, the others withheld the rest',
  async (_, accounts, told) => {
    const { books, owner, companyId, run, fileQuarter } = await office();
    // A key is the account code, a blank and the account's name, which may itself contain blanks.
    // Only the first word is taken as the code.
    const lines = Object.entries(accounts).map(([account, balance]) => {
      const [code = '', ...name] = account.split(' ');
      return { code, name: name.join(' '), balance };
    });
    // Negative balances are debts and go to the credit side below. Their sum with the positive
    // ones is what 320 has to take to keep the books even, for example 65 − 10 = 55.
    const sum = lines.reduce((all, { balance }) => all + balance, 0);
    await run(2025, [
      ...BALANCES,
      ['320', '', `${sum}`],
      ...lines.map(({ code, balance }) =>
        balance > 0 ? ([code, `${balance}`] as const) : ([code, '', `${-balance}`] as const),
      ),
    ]);
    const { accountCode } = trialBalanceLines;
    for (const { code, name } of lines)
      books.db.update(trialBalanceLines).set({ accountName: name }).where(eq(accountCode, code)).run();
    for (const quarter of [1, 2, 3, 4])
      await fileQuarter(quarter, { hesaplananMinor: tl(10 * quarter), odenecekMinor: tl(10) });
    const { reason } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
    expect(reason).toContain(`${told} ₺`);
  },
);

// The third return calculated 49 and asked for 19, so 30 were covered before it, though no return
// of the first half is recorded here. Books with 49 hold 30 + 19 and books with 73 also the last
// 24; either way 30 remain to be explained.
test.each(['49', '73'])(
  '%s of prepaid tax of a client who came in autumn: the 30 of his first half are told',
  async (held) => {
    const { owner, companyId, run, fileQuarter } = await office();
    await run(2025, [...BALANCES, ['193', held], ['320', '', held]]);
    await fileQuarter(3, { hesaplananMinor: tl(49), odenecekMinor: tl(19) });
    await fileQuarter(4, { hesaplananMinor: tl(73), odenecekMinor: tl(24) });
    const { reason } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
    expect(reason).toContain('30,00 ₺ peşin ödenmiş vergi');
  },
);

test.each([
  ['SAHIS', { tur: 'ticari', brutMinor: tl(600_000), giderMinor: 0 }, 'kabul edilmeyen'],
  ['KOLLEKTIF', null, 'her ortak'],
  ['LTD', null, 'Kurumlar vergisi'],
] as const)('the income tax of a %s with a balance sheet', async (companyType, earnings, reason) => {
  const { books, owner, companyId, run } = await office();
  await run(2026, BALANCES);
  books.db.update(companies).set({ companyType }).run();
  const offered = await owner.call('vergiHesap.oneriler', { companyId, arac: 'gelir', yil: 2026 });
  expect(offered.reason).toContain(reason);
  // A missing field and an expected null are made alike by the ?? null, so one assertion serves
  // all three rows.
  expect(offered.defterKazanci ?? null).toEqual(earnings && expect.objectContaining(earnings));
});

// One and the same summary read by the rules of each book. A trader has sales of 900.000 and costs
// of 470.000 + 50.000 opening stock + 150.000 purchases − 100.000 closing stock = 570.000. A
// professional counts the 800.000 collected and the 470.000 spent, without stock. The simplified
// regime offers no earnings from it.
test.each([
  ['isletme', { tur: 'ticari', brutMinor: tl(900_000), giderMinor: tl(570_000) }],
  ['serbest_meslek', { tur: 'serbestMeslek', brutMinor: tl(800_000), giderMinor: tl(470_000) }],
  ['basit_usul', undefined],
] as const)('without a trial balance the earnings come from the book (%s)', async (bookType, earnings) => {
  const { owner } = await office();
  const firm = { code: 'BAKKAL', name: 'Bakkal', companyType: 'SAHIS', bookType } as const;
  const { id: companyId } = await owner.call('companies.create', firm);
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const suggest = (arac: 'gelir' | 'geciciVergi') =>
    owner.call('vergiHesap.oneriler', { companyId, arac, yil: 2025, periodId });
  // Asked before the summary exists, the answer has to lead the user to the screen where he can
  // enter it.
  expect(await suggest('gelir')).toMatchObject({ ozetEkrani: { yol: expect.stringContaining('/analiz/') } });
  await owner.call('defter.ozetKaydet', {
    companyId,
    periodId,
    span: 'yil',
    collectedIncomeMinor: tl(800_000),
    salesMinor: tl(900_000),
    otherIncomeMinor: 0,
    openingStockMinor: tl(50_000),
    closingStockMinor: tl(100_000),
    purchasesMinor: tl(150_000),
    expensesMinor: tl(470_000),
  });
  expect((await suggest('gelir')).defterKazanci).toEqual(earnings && expect.objectContaining(earnings));
  const { reason, ozetEkrani } = await suggest('geciciVergi');
  // Such a client keeps no trial balance, so advice to upload one would lead nowhere.
  expect(reason).not.toContain('mizan yükleyin');
  expect(ozetEkrani?.baslik).toMatch(/Özeti$/);
  const girdi = { yil: 2025, donemler: [{ donem: 1, ticariKarMinor: tl(100) }] };
  const sonuc = await owner.call('vergiHesap.geciciVergi', { companyId, girdi });
  // 15 % of 100, the rate for a person. The company is a SAHIS, and nothing in the input says so.
  expect(kalemOf(sonuc, 'odenecek')?.value).toBe('15');
});

test('a memo account that goes on with last year’s sum offers what was added since, and says so', async () => {
  const { owner, companyId, run } = await testAnalyses({ seeded: true });
  // 950 and 951 mirror each other and touch neither balance sheet nor profit. Only the memo amount
  // differs from year to year.
  const booksOf = (memo: string) =>
    [
      ['102', '300'],
      ['500', '', '200'],
      ['600', '', '300'],
      ['770', '200'],
      ['950', memo],
      ['951', '', memo],
    ] as const;
  const offered = async (yil: number) =>
    (await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil })).alanlar.find(
      ({ key }) => key === 'kkeg950',
    )?.figure;
  await run(2024, booksOf('30'), 12, companyId);
  const note = expect.stringContaining('önceki yıldan devreden tutarı da içeriyorsa');
  // In the first year on record the 30 can't be split, so all are offered with a note that they
  // may include an older balance.
  expect(await offered(2024)).toMatchObject({ value: '30', note });
  await run(2025, booksOf('50'), 12, companyId);
  // 950 has grown from 30 to 50. The 30 are taken for a carried balance, and only the 20 added in
  // 2025 are offered; the note has to show that assumption, since the account might just as well
  // have started from 0.
  expect(await offered(2025)).toMatchObject({
    value: '20',
    note: expect.stringContaining('30,00 ₺ devir sayılıp'),
  });
});

test('what may not be deducted is found on whichever memo account is named for it, and is no loss of its year', async () => {
  const { core, owner, run } = await testAnalyses({ seeded: true });
  const firm = { code: 'EGE', name: 'Ege', companyType: 'SAHIS', bookType: 'bilanco' } as const;
  const { id: companyId } = await owner.call('companies.create', firm);
  // Costs of 200 against sales of 100 make a loss of 100. The memo accounts hold 30 twice, each
  // with its counterpart, and the renaming below turns them into a main account and its detail.
  const loss = [
    ['102', '300'],
    ['500', '', '400'],
    ['600', '', '100'],
    ['770', '200'],
    ['900', '30'],
    ['901', '', '30'],
    ['902', '30'],
    ['903', '', '30'],
  ] as const;
  await run(2024, loss, 12, companyId);
  // Has to run before the next update: 902 becomes 900.01, a detail of 900, and the second where
  // clause matches only the exact codes 900 and 901. The 30 of the detail are already within the
  // 30 of 900.
  core.database.db
    .update(trialBalanceLines)
    .set({ accountCode: '900.01', accountName: 'Kanunen Kabul Edilmeyen Giderler · Trafik cezaları' })
    .where(eq(trialBalanceLines.accountCode, '902'))
    .run();
  core.database.db
    .update(trialBalanceLines)
    .set({ accountName: 'Kanunen Kabul Edilmeyen Giderler' })
    .where(inArray(trialBalanceLines.accountCode, ['900', '901']))
    .run();
  const offered = async (arac: 'gelir' | 'geciciVergi', yil: number) =>
    (await owner.call('vergiHesap.oneriler', { companyId, arac, yil })).alanlar.map(
      ({ key, figure }) => `${key} ${figure.value}`,
    );
  // 30, not 60, since detail and main account are the same money. The next year's loss is what
  // remains after adding them back: 100 − 30 = 70.
  expect(await offered('geciciVergi', 2024)).toContain('kkeg900 30');
  expect(await offered('gelir', 2025)).toEqual(['gecmisYilZararlari 70']);
});

test('a book client is offered its quarter, its provisional tax and last year’s loss, a company that of its returns', async () => {
  const { owner, companyId: corporation } = await office();
  const firm = { code: 'BAKKAL', name: 'Bakkal', companyType: 'SAHIS', bookType: 'isletme' } as const;
  const { id: companyId } = await owner.call('companies.create', firm);
  const sum = async (year: number, span: 'yil' | '3ay', salesMinor: number) => {
    const { id: periodId } = await owner.call('periods.create', { companyId, year, interimMonths: 12 });
    const stock = { openingStockMinor: 0, closingStockMinor: 0, otherIncomeMinor: 0 };
    const costs = { purchasesMinor: 0, expensesMinor: tl(200_000) };
    await owner.call('defter.ozetKaydet', { companyId, periodId, span, salesMinor, ...stock, ...costs });
    return owner.call('defter.ozet', { companyId, periodId, span });
  };
  // 2024 loses 130.000, which is 70.000 of sales less the 200.000 of costs that sum() enters each
  // time. The first quarter of 2025 earns 290.000 − 200.000 = 90.000, before that loss is set
  // against it.
  await sum(2024, 'yil', tl(70_000));
  const { summary } = await sum(2025, '3ay', tl(290_000));
  expect(summary?.provisionalTax?.note).toContain('zarar');
  const file = (of: string, kind: 'gecici' | 'kurumlar', periodLabel: string, totals: object) =>
    owner.call('beyanname.kaydet', { companyId: of, kind, periodLabel, status: 'verildi', totals });
  await file(companyId, 'gecici', '2025-Q1', { odenecekMinor: tl(13_500) });
  // A loss may be used for five years, oldest first. The profit of 40.000 in 2023 comes too late
  // for 2017, finds no loss in 2018, takes the 30.000 of 2019 and then 10.000 of 2022. That leaves
  // 90.000 + 500.000 = 590.000 for 2025. No return covers 2020 and 2021, so the figure is only
  // partial.
  for (const [year, lira, taxed = 0] of [
    [2017, -15_000],
    // What may not be deducted left income to be taxed, and no loss.
    [2018, -20_000, 5_000],
    // Expired by 2025, but it took its part of the profit of 2023.
    [2019, -30_000],
    [2022, -100_000],
    [2023, 40_000],
    [2024, -500_000],
  ] as const)
    await file(corporation, 'kurumlar', String(year), { ticariKarMinor: tl(lira), matrahMinor: tl(taxed) });
  const offered = async (of: string, arac: 'gelir' | 'geciciVergi' | 'kurumlar') =>
    (await owner.call('vergiHesap.oneriler', { companyId: of, arac, yil: 2025 })).alanlar.map(
      ({ key, figure }) => `${key} ${figure.value} ${figure.status}`,
    );
  expect(await offered(companyId, 'gelir')).toEqual([
    'odenenGeciciVergi 13500 kismi',
    'gecmisYilZararlari 130000 kismi',
  ]);
  expect(await offered(companyId, 'geciciVergi')).toEqual([
    'donem 1 kesin',
    'ticariKar 90000 kesin',
    'gecmisYilZarari 130000 kismi',
  ]);
  expect(await offered(corporation, 'kurumlar')).toEqual(['gecmisYilZararlari 590000 kismi']);
  // Two losses before it, of which a profit has used up a part.
  await sum(2022, 'yil', tl(100_000));
  await sum(2023, 'yil', tl(230_000));
  // 2022 lost 100.000 and 2023 earned 230.000 − 200.000 = 30.000, which leaves 70.000. With the
  // 130.000 of 2024 that makes 200.000.
  expect(await offered(companyId, 'gelir')).toContain('gecmisYilZararlari 200000 kismi');
  // His books are no corporation's.
  expect(await offered(companyId, 'kurumlar')).toEqual([]);
});

test('a corporation’s loss is what its returns leave of it, and the books of a year without one', async () => {
  const { owner, companyId, run } = await office();
  const file = (periodLabel: string, ticariKarMinor: number, kkegMinor?: number) => {
    const totals = { ticariKarMinor, kkegMinor, matrahMinor: 0 };
    return owner.call('beyanname.kaydet', {
      companyId,
      kind: 'kurumlar',
      periodLabel,
      status: 'verildi',
      totals,
    });
  };
  // Costs that aren't accepted shrink a loss and raise a profit. 2023 leaves 320.000 − 20.000 =
  // 300.000, and 2024 uses up 85.000 + 15.000 = 100.000 of it, so 200.000 go on to 2025.
  await file('2023', tl(-320_000), tl(20_000));
  await file('2024', tl(85_000), tl(15_000));
  const offered = async (yil: number) => {
    const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil });
    const { value, status, missing } = alanlar.find(({ key }) => key === 'gecmisYilZararlari')?.figure ?? {};
    return [value, status, missing?.[0]];
  };
  expect(await offered(2025)).toEqual(['200000', 'kesin', undefined]);
  // For 2026 the year 2025 counts too. Without its return or books the 200.000 stay as they are,
  // but as a partial figure that names the return it lacks.
  const untold = '2025 kurumlar vergisi beyannamesi';
  expect(await offered(2026)).toEqual(['200000', 'kismi', untold]);
  const profit = [
    ['102', '120000'],
    ['689', '10000'],
    ['600', '', '130000'],
  ] as const;
  await run(2025, profit);
  // The books of 2025 fill in for the return: a profit of 120.000 and 10.000 on 689 take 130.000
  // of the loss, and 70.000 remain. The return is still named as lacking.
  expect(await offered(2026)).toEqual(['70000', 'kismi', untold]);
  await file('2025', tl(120_000));
  // The return states the profit but not the unaccepted costs. The 10.000 are still taken from the
  // books, so the amount doesn't move; only what is named as lacking changes.
  expect(await offered(2026)).toEqual(['70000', 'kismi', expect.stringContaining('kabul edilmeyen')]);
  // Dividends aren't taxed, and so use up no loss.
  await run(2025, [
    ['102', '120000'],
    ['689', '10000'],
    ['600', '', '80000'],
    ['640', '', '50000'],
  ]);
  // 50.000 of the same profit are now dividends on 640. Only 130.000 − 50.000 = 80.000 use up the
  // loss, and 120.000 of the 200.000 are left.
  expect(await offered(2026)).toEqual(['120000', 'kismi', expect.stringContaining('kabul edilmeyen')]);
});

/** What a corporate tax of the year takes off, where 2025's return prints a loss of 71.000 for the year before it. */
async function lossOfferedTo(
  yil: number,
  returns: readonly (readonly [label: string, profit: number, taxed: number])[],
) {
  const { books, owner, companyId, run } = await office();
  await run(2025, BALANCES);
  // The comparative column of the stored trial balance gets a single cost of 71.000 and the entry
  // that balances it. Marked as read from a BEYANNAME, the books of 2025 then show a loss of
  // 71.000 for 2024, without any return for that year.
  const cost = statementLine(1, '621', 'Satılan ticari mallar maliyeti', 'borc', D(71_000));
  const previousLinesJson = wireJson(withBalancingEntry([cost], 'Dönem sonucu (dengeleme)'));
  books.db.update(trialBalances).set({ detectedKind: 'BEYANNAME', previousLinesJson }).run();
  for (const [periodLabel, profit, taxed] of returns) {
    const totals = { ticariKarMinor: tl(profit), kkegMinor: 0, matrahMinor: tl(taxed) };
    const filed = { companyId, kind: 'kurumlar', periodLabel, status: 'verildi' } as const;
    await owner.call('beyanname.kaydet', { ...filed, totals });
  }
  // Asked last, after books and returns are in place. An empty array stands for no suggestion at
  // all, as distinct from one with a value of 0.
  const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil });
  const loss = alanlar.find(({ key }) => key === 'gecmisYilZararlari')?.figure;
  return loss ? [loss.value, loss.status, loss.missing?.[0]] : [];
}

// Columns are the profit declared for 2025, the part of it that was taxed, the year asked about
// and the expected loss. For 2026 a further loss adds up, 271.000 + 71.000, and an untaxed profit
// uses some up, 71.000 − 50.000. For 2025 itself the full 71.000 are open. If all 50.000 were
// taxed, the return set no loss off, and none is offered for either year.
test.each([
  [-271_000, 0, 2026, ['342000', 'kismi', '2024 kurumlar vergisi beyannamesi']],
  [0, 0, 2026, ['71000', 'kismi', '2024 kurumlar vergisi beyannamesi']],
  [50_000, 0, 2026, ['21000', 'kismi', '2024 kurumlar vergisi beyannamesi']],
  [50_000, 0, 2025, ['71000', 'kismi', '2024 kurumlar vergisi beyannamesi']],
  [50_000, 50_000, 2025, []],
  [50_000, 50_000, 2026, []],
])(
  'a return of %i, %i of it taxed, tells %i what is left of the loss that it prints for the year before',
  async (profit, taxed, yil, offered) => {
    expect(await lossOfferedTo(yil, [['2025', profit, taxed]])).toEqual(offered);
  },
);

// Here 2024 has a return of its own, and its amount wins. If the next return prints the same
// 71.000, the figure is sure; if the two differ, 90.000 is offered as partial, and the text quotes
// the 71.000 against it.
test.each([
  [-71_000, ['71000', 'kesin', undefined]],
  [-90_000, ['90000', 'kismi', expect.stringContaining('2024 için 71.000,00 ₺ zarar gösteriyor')]],
])(
  'a loss of %i is doubted where the next return prints another one for its year',
  async (declared, offered) => {
    const returns = [['2024', declared, 0] as const, ['2025', 0, 0] as const];
    expect(await lossOfferedTo(2026, returns)).toEqual(offered);
  },
);

// Purchases of 100 without sales are a loss only if nothing of them is still in stock. A closing
// stock of 0 says that; null means that nobody has counted, and then no loss may be claimed. The
// simplified regime offers none even with a known stock.
test.each([
  ['isletme', 0, 1],
  ['isletme', null, 0],
  ['basit_usul', 0, 0],
] as const)(
  'of a book (%s) whose closing stock is %s a loss is offered %i times',
  async (bookType, closing, times) => {
    const { owner } = await office();
    const firm = { code: 'BAKKAL', name: 'Bakkal', companyType: 'SAHIS', bookType } as const;
    const { id: companyId } = await owner.call('companies.create', firm);
    const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
    const sums = { salesMinor: 0, otherIncomeMinor: 0, purchasesMinor: tl(100), expensesMinor: 0 };
    const stock = { openingStockMinor: 0, closingStockMinor: closing };
    await owner.call('defter.ozetKaydet', { companyId, periodId, span: 'yil', ...sums, ...stock });
    const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'gelir', yil: 2026 });
    expect(alanlar.filter(({ key }) => key === 'gecmisYilZararlari')).toHaveLength(times);
  },
);

// Columns are today and the quarter offered. In February the running first quarter is all there
// is; in mid-April it is over and its tax is the next one to declare. On 1 July the second has
// just ended, and in the next February the fourth is due. The only entry is of 5 February, so each
// date finds it in the book.
test.each([
  ['2026-02-10', 1],
  ['2026-04-15', 1],
  ['2026-07-01', 2],
  ['2027-02-10', 4],
])('on %s a book without stock offers its %i. quarter', async (today, quarter) => {
  const { core, owner } = await office();
  core.setNow(`${today}T09:00:00.000Z`);
  const firm = { code: 'AVUKAT', name: 'Avukat', companyType: 'SERBEST_MESLEK' } as const;
  const { id: companyId } = await owner.call('companies.create', { ...firm, bookType: 'serbest_meslek' });
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
  const fee = { documentType: 'smm', kind: 'gelir', description: 'Dava', amountMinor: 9_00 } as const;
  const rest = { documentNo: null, vatRate: '0', vatMinor: 0, withholdingMinor: 0, collected: true };
  const rows = [{ ...fee, ...rest, entryDate: '2026-02-05' }];
  await owner.call('defter.kayitEkle', { companyId, periodId, rows });
  const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'geciciVergi', yil: 2026 });
  expect(alanlar.find(({ key }) => key === 'donem')?.figure.value).toBe(String(quarter));
});

// Each type leads to another sentence of sirketVarsayimi. The list is compared as a whole, so the
// assumption must be the only warning; a second one would fail the test as well.
test.each([
  ['DERNEK', 'yalnız dernek veya vakfın iktisadi işletmesi öder'],
  ['KOMANDIT', 'Adi komandit şirkette ortaklar gelir vergisi öder'],
  ['ADI_ORTAKLIK', 'bir ortağın payı olduğunu varsayar'],
] as const)('provisional tax says what it takes for granted of a %s', async (companyType, says) => {
  const { owner } = await office();
  const { id: companyId } = await owner.call('companies.create', { code: 'X', name: 'X', companyType });
  const girdi = { yil: 2026, donemler: [{ donem: 1, ticariKarMinor: tl(100) }] };
  const { uyarilar } = await owner.call('vergiHesap.geciciVergi', { companyId, girdi });
  expect(uyarilar).toEqual([expect.stringContaining(says)]);
});

test('the annual return is offered only the tax that was withheld from collected fees', async () => {
  const { owner } = await office();
  const adviser = {
    code: 'TAN',
    name: 'Elif Tan',
    companyType: 'SERBEST_MESLEK',
    bookType: 'serbest_meslek',
  } as const;
  const { id: companyId } = await owner.call('companies.create', adviser);
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  // The two fees differ in nothing but number, collection and withheld tax, so the second shows
  // alone what an unpaid invoice does. It must add neither its 100.000 to the earnings nor its
  // 20.000 to the tax withheld, which leaves 100.000 and 15.000.
  const fee = (documentNo: string, collected: boolean, withholdingMinor: number) => ({
    ...({
      entryDate: '2025-02-10',
      documentNo,
      documentType: 'smm',
      kind: 'gelir',
      description: 'Danışmanlık',
    } as const),
    amountMinor: tl(100_000),
    vatRate: '0.2',
    vatMinor: tl(20_000),
    withholdingMinor,
    collected,
  });
  const rows = [fee('1', true, tl(15_000)), fee('2', false, tl(20_000))];
  await owner.call('defter.kayitEkle', { companyId, periodId, rows });
  const { defterKazanci } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'gelir', yil: 2025 });
  expect(defterKazanci).toMatchObject({ brutMinor: tl(100_000), stopajMinor: tl(15_000) });
});

test('a month takes the carry-over of the newest active one before it; a single transaction is no month', async () => {
  const { owner, companyId, saveVat } = await office();
  const december = {
    mod: 'donem',
    donem: '2025-12',
    satislar: [{ oranTuru: 'genel' as const, matrahMinor: tl(1_000) }],
    oncekiDonemDevredenMinor: tl(30),
  } as const;
  // Two calculations of one December. Sales of 1.000 carry 200 of VAT; against it stand 900 + 30
  // in the older one, which carries over 730, and 1.000 + 30 in the newer one, which carries over
  // 830.
  await saveVat({ ...december, satislar: [...december.satislar], indirilecekKdvMinor: tl(900) });
  const newer = await saveVat({
    ...december,
    satislar: [...december.satislar],
    indirilecekKdvMinor: tl(1_000),
  });
  const carried = async (oncekiDonemDevredenMinor: number | null) =>
    valueIn(
      await owner.call('vergiHesap.kdv', {
        companyId,
        girdi: { mod: 'donem', donem: '2026-01', oncekiDonemDevredenMinor },
      }),
      'oncekiDonemDevreden',
    );
  // null lets January look the amount up and finds the newer December. An explicit 0 is the user's
  // own word and isn't replaced.
  expect([await carried(null), await carried(0)]).toEqual(['830', '0']);
  const january = await saveVat({ mod: 'donem', donem: '2026-01' });
  // Archiving the newer one makes the older December count again. January was saved with 830 and
  // has to say that it would be 730 today.
  await owner.call('vergiHesap.durum', { id: newer.id, version: 1, status: 'arsiv', reason: REASON });
  expect(await carried(null)).toBe('730');
  expect((await owner.call('vergiHesap.getir', { id: january.id })).outdated).toContain('bugün 730,00 ₺');

  // A single transaction of the same month is saved after the December return. Being the newest
  // row of the month, it would hide the carry-over if the mode weren't looked at.
  await saveVat({ mod: 'islem', hesapTarihi: '2025-12-05', tutarMinor: tl(77), oranTuru: 'genel' });
  expect(await carried(null)).toBe('730');
  const { alanlar } = await owner.call('vergiHesap.oneriler', {
    companyId,
    arac: 'kdvIade',
    donem: '2025-12',
  });
  // The refund form gets the VAT of 200 on the sales and the 900 + 30 that were deductible.
  expect(alanlar.map(({ figure }) => figure.value)).toEqual(['200', '930']);

  // After late invoices another return was filed than the one that was calculated.
  await owner.call('beyanname.kaydet', {
    companyId,
    kind: 'kdv1',
    periodLabel: '2025-12',
    status: 'verildi',
    source: 'elle',
    totals: { hesaplananMinor: tl(250), devredenMinor: tl(900) },
  });
  expect(await carried(null)).toBe('900');
  const refund = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kdvIade', donem: '2025-12' });
  // A filed return goes before any calculation. It states 250 of calculated VAT but nothing
  // deductible, so the 930 of the calculation aren't offered beside it; the two would not belong
  // together.
  expect(refund.alanlar.map(({ figure }) => figure.value)).toEqual(['250']);
});

test('a company’s first month has no VAT carried over to it; the next one’s is unknown until it is told', async () => {
  const { owner } = await office();
  const { id: companyId } = await owner.call('companies.create', { code: 'YENI', name: 'Yeni' });
  // The company begins on 12 May. Nothing can have been carried into that month, so its own
  // carry-over is sure without being asked. June follows a month for which no return or
  // calculation exists, and can't be sure.
  const year = { companyId, year: 2026, interimMonths: 12, startDate: '2026-05-12', endDate: '2026-12-31' };
  await owner.call('periods.create', year);
  const carried = async (donem: string) => {
    const girdi = { mod: 'donem', donem, indirilecekKdvMinor: tl(10) } as const;
    const { kalemler } = await owner.call('vergiHesap.kdv', { companyId, girdi });
    return kalemler.find(({ key }) => key === 'sonrakiDonemeDevreden')?.figure.status;
  };
  expect([await carried('2026-05'), await carried('2026-06')]).toEqual(['kesin', 'kismi']);
});

test('the general rate is never a bank’s unnoticed', async () => {
  const { owner } = await office();
  const bank = { code: 'BANKA', name: 'Banka', companyType: 'AS', naceCode: '64.19.01' } as const;
  const { id: companyId } = await owner.call('companies.create', bank);
  // The activity code marks a bank, but the rate follows only from kurumTuru. Without it 1.000 are
  // taxed at 25 %, with a warning; with it at 30 %, and the warning goes.
  const warned = async (kurumTuru?: 'finans') => {
    const girdi = { yil: 2026, ticariBilancoKariMinor: tl(1_000), ...(kurumTuru && { kurumTuru }) };
    const sonuc = await owner.call('vergiHesap.kurumlar', { companyId, girdi });
    return [valueIn(sonuc, 'odenecekKv'), sonuc.uyarilar.some((text) => text.includes('genel oranla'))];
  };
  expect([await warned(), await warned('finans')]).toEqual([
    ['250', true],
    ['300', false],
  ]);
});

test('a calculation whose analysis was replaced says so, and so does the draft made of it', async () => {
  const { owner, companyId, run } = await office();
  await run(2025, BALANCES, 9);
  const offer = await owner.call('vergiHesap.oneriler', { companyId, arac: 'geciciVergi', yil: 2025 });
  const girdi = {
    yil: 2025,
    donemler: [{ donem: 3, ticariKarMinor: tl(600_000) }],
    kaynakRunId: offer.run?.id,
  };
  const saved = await owner.call('vergiHesap.kaydet', {
    companyId,
    title: 'Üçüncü dönem',
    hesap: { arac: 'geciciVergi', girdi },
  });
  await owner.call('beyanname.hesaptanTuret', { taxCalculationId: saved.id, status: 'taslak' });
  const read = async () => {
    const [draft] = await owner.call('beyanname.liste', { companyId, kinds: ['gecici'] });
    return [(await owner.call('vergiHesap.getir', { id: saved.id })).outdated, draft?.outdated];
  };
  // A rerun over the same balances replaces the analysis but not the profit of 600.000. It is the
  // amount that is compared, not the id of the run, so neither calculation nor draft may complain.
  await run(2025, BALANCES, 9);
  expect(await read()).toEqual([null, null]);
  await run(2025, [...BALANCES, ['601', '', '50.000'], ['100', '50.000']], 9);
  // 50.000 of sales abroad raise the profit to 650.000. The calculation, the draft made of it and
  // the note on filing it all carry the same sentence, so the user can't file old amounts without
  // being told.
  const outdated = expect.stringContaining('600.000,00 ₺ idi, bugün 650.000,00 ₺');
  expect(await read()).toEqual([outdated, outdated]);
  const filed = await owner.call('beyanname.hesaptanTuret', {
    taxCalculationId: saved.id,
    status: 'verildi',
  });
  expect(filed.note).toEqual(outdated);
});

test('who sold abroad is asked what that earned, unless he says so, has no profit or deducts it', async () => {
  const { owner, companyId, run } = await testAnalyses();
  const asks = async (girdi: object) => {
    const asked = { companyId, girdi: { yil: 2025, ticariBilancoKariMinor: 600_000_00, ...girdi } };
    const { uyarilar } = await owner.call('vergiHesap.kurumlar', asked);
    return uyarilar.some((text) => text.includes('ihracat kazancı yazılmadı'));
  };
  await run(2025, BALANCES);
  // Without account 601 nothing hints at exports, so there is nothing to ask. This has to be
  // checked before the second run adds the 50.000.
  expect(await asks({})).toBe(false);
  await run(2025, [...BALANCES, ['601', '', '50.000'], ['100', '50.000']]);
  expect(await asks({ uretimKazanciMinor: 600_000_00 })).toBe(true);
  // Each entry removes one reason for the question: the export earnings are given, there is a
  // loss, the exempt earnings are deducted, or the calculation is of 2024, while the sales abroad
  // are in the books of 2025.
  const innocent = [
    { ihracatKazanciMinor: 10_000_00 },
    { ticariBilancoKariMinor: -1 },
    { asgaridenDusulemeyenIstisnalarMinor: 40_000_00 },
    { yil: 2024 },
  ];
  expect(await Promise.all(innocent.map(asks))).toEqual(innocent.map(() => false));
});

// With 190 the November return is filed before December is calculated, which takes the amount
// over. With null there is no November yet, and December goes out with 0,00. Either way November
// is later filed with 150, and the December return has to name both amounts.
test.each([
  [190, '190,00'],
  [null, '0,00'],
])(
  'a filed return that took over %s says when the month before carries another amount since',
  async (before, taken) => {
    const { owner, companyId, saveVat } = await office();
    const november = (devreden: number) =>
      owner.call('beyanname.kaydet', {
        companyId,
        kind: 'kdv1',
        periodLabel: '2025-11',
        status: 'verildi',
        totals: { devredenMinor: tl(devreden) },
      });
    // Skipped for null, so that December really finds no earlier month.
    if (before) await november(before);
    const { id } = await saveVat({ mod: 'donem', donem: '2025-12', indirilecekKdvMinor: tl(50) });
    await owner.call('beyanname.hesaptanTuret', { taxCalculationId: id, status: 'verildi' });
    // flatMap drops the rows without a remark. The first check therefore proves that none of the
    // returns has one, not just that December hasn't.
    const outdated = async () =>
      (await owner.call('beyanname.liste', { companyId })).flatMap((row) => row.outdated ?? []);
    expect(await outdated()).toEqual([]);
    await november(150);
    expect(await outdated()).toEqual([
      expect.stringMatching(`aydan ${taken} ₺ devraldı.*150,00 ₺ devrediyor`),
    ]);
  },
);

test('closing the year outdates no calculation that was made of its open books', async () => {
  const { owner, companyId, run } = await office();
  await run(2025, [
    ['102', '500.000'],
    ['600', '', '600.000'],
    ['660', '70.000'],
    ['689', '30.000'],
  ]);
  // The open books give 600.000 − 70.000 − 30.000 = 500.000, and 689 supplies the 30.000 of
  // unaccepted costs. Both accounts are empty once the year is closed.
  const girdi = { yil: 2025, ticariBilancoKariMinor: tl(500_000), kkegMinor: tl(30_000) };
  const hesap = { arac: 'kurumlar' as const, girdi };
  const { id } = await owner.call('vergiHesap.kaydet', { companyId, title: 'Yıl', hesap });
  // Replaces the books by cash of 500.000 and the given rows, and then reads the saved
  // calculation's remark. Rows passed in have to add up to 500.000 on the credit side.
  const outdatedAfter = async (...closed: Parameters<typeof run>[1][number][]) => {
    await run(2025, [['102', '500.000'], ...closed]);
    return (await owner.call('vergiHesap.getir', { id })).outdated;
  };
  // 690 holds the profit, until that goes to the tax and to 590.
  expect(await outdatedAfter(['690', '', '500.000'])).toBeNull();
  // 125.000 on 370 and 375.000 on 590 are the same profit after the closing entries, so the
  // calculation still stands.
  expect(await outdatedAfter(['370', '', '125.000'], ['590', '', '375.000'])).toBeNull();
  const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
  // Put together from closed accounts, the profit is an estimate rather than a sure figure.
  expect(alanlar.find(({ key }) => key === 'ticariBilancoKari')?.figure).toMatchObject({
    value: '500000',
    status: 'tahmini',
  });
  // Only 400.000 are on 690 now, and the other 100.000 are capital. This shows that the silence
  // above comes from equal amounts and not from ignoring closed books.
  expect(await outdatedAfter(['690', '', '400.000'], ['500', '', '100.000'])).toContain(
    '500.000,00 ₺ idi, bugün 400.000,00 ₺',
  );
});

test('a saved corporate tax hears that its company was a person’s business in that year', async () => {
  const { owner, companyId } = await office();
  const hesap = { arac: 'kurumlar' as const, girdi: { yil: 2025, ticariBilancoKariMinor: tl(100) } };
  const { id } = await owner.call('vergiHesap.kaydet', { companyId, title: 'Yıl', hesap });
  const outdated = async () => (await owner.call('vergiHesap.getir', { id })).outdated;
  expect(await outdated()).toBeNull();
  const card = await owner.call('companies.get', { id: companyId });
  // companyTypeSince lies at the start of the calculation's year, so 2025 belongs to the new type.
  // The stored amounts are untouched; it is the assumption about the taxpayer that has ceased to
  // hold.
  await owner.call('companies.update', { ...card, companyType: 'SAHIS', companyTypeSince: '2025-01-01' });
  expect(await outdated()).toContain('gelir vergisi mükellefidir');
});

test('of a year in which a person’s business became a company each part is offered its own tax', async () => {
  const { owner } = await office();
  const firm = { code: 'BAKKAL', name: 'Bakkal', companyType: 'SAHIS', bookType: 'isletme' } as const;
  const card = await owner.call('companies.create', firm);
  const { id: companyId } = card;
  const company = { companyType: 'LTD', bookType: 'bilanco' } as const;
  const since = { companyTypeSince: '2025-07-01', bookTypeSince: '2025-07-01' };
  // Type and book change on the same day, in the middle of 2025. Each half then gets a period of
  // its own, and periodId is the only thing that tells the two requests below apart.
  await owner.call('companies.update', { ...card, ...company, ...since });
  const half = (startDate: string, endDate: string) => {
    const days = { startDate, endDate, fiscalYearEnd: endDate };
    return owner.call('periods.create', { companyId, year: 2025, interimMonths: 6, ...days });
  };
  const halves = [await half('2025-01-01', '2025-06-30'), await half('2025-07-01', '2025-12-31')];
  const sums = { salesMinor: tl(150), otherIncomeMinor: 0, purchasesMinor: 0, expensesMinor: 0 };
  const stock = { openingStockMinor: 0, closingStockMinor: 0 };
  // Only the first half has a summary. Its 150 are the trader's earnings, while the second half,
  // already a limited company, is referred to the corporate tax.
  const own = { companyId, periodId: halves[0]?.id ?? '', span: '6ay' } as const;
  await owner.call('defter.ozetKaydet', { ...own, ...sums, ...stock });
  const offered = halves.map(async ({ id: periodId }) => {
    const asked = { companyId, arac: 'gelir', yil: 2025, periodId } as const;
    const { defterKazanci, reason } = await owner.call('vergiHesap.oneriler', asked);
    return defterKazanci?.brutMinor ?? reason;
  });
  expect(await Promise.all(offered)).toEqual([tl(150), expect.stringContaining('Kurumlar vergisi')]);
});

test('the last quarter before a change to balance sheets is offered its own profit, not the new year’s', async () => {
  const { core, owner, run } = await office();
  core.setNow('2026-02-10T09:00:00.000Z');
  const firm = { code: 'BAKKAL', name: 'Bakkal', companyType: 'SAHIS', bookType: 'isletme' } as const;
  const card = await owner.call('companies.create', firm);
  const { id: companyId } = card;
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const sums = { salesMinor: tl(150), otherIncomeMinor: 0, purchasesMinor: 0, expensesMinor: 0 };
  const stock = { openingStockMinor: 0, closingStockMinor: 0 };
  await owner.call('defter.ozetKaydet', { companyId, periodId, span: 'yil', ...sums, ...stock });
  // January was noted in the old book before the change was.
  const begun = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
  // January's summary is written while the company still keeps the old book, as saving one
  // requires that book to exist. The change comes after it and reaches back to 1 January 2026,
  // which leaves an old-style summary inside a year of balance sheets.
  const january = { companyId, periodId: begun.id, span: '3ay' } as const;
  await owner.call('defter.ozetKaydet', { ...january, ...sums, ...stock });
  const change = { bookType: 'bilanco', bookTypeSince: '2026-01-01', bookTypeReason: 'Had aşıldı' } as const;
  await owner.call('companies.update', { ...card, ...change });
  const offered = async (arac: 'geciciVergi' | 'finansman', yil: number, chosen: string | null = null) => {
    const asked = { companyId, arac, yil, periodId: chosen };
    return (await owner.call('vergiHesap.oneriler', asked)).alanlar.map(({ figure }) => figure.value);
  };
  // As long as no balance sheet data exists for 2026, the quarter of the old book is all that
  // there is to offer.
  expect(await offered('geciciVergi', 2026, begun.id)).toEqual(['1', '150']);
  await run(2026, BALANCES, 1, companyId);
  // After the run for 2026 the question about 2025 must still find the old book: fourth quarter,
  // 150. The financing form needs a balance sheet, which 2025 never had, and stays empty.
  expect(await offered('geciciVergi', 2025)).toEqual(['4', '150']);
  expect(await offered('finansman', 2025)).toEqual([]);
  // The old year or the old book is still chosen above the new one's form.
  for (const chosen of [periodId, begun.id])
    expect(await offered('geciciVergi', 2026, chosen)).toEqual(await offered('geciciVergi', 2026));
  expect(await offered('geciciVergi', 2026)).not.toEqual([]);
});

test('a saved provisional tax hears that its company was no person’s business in that year', async () => {
  const { core, owner, companyId, books } = await office();
  const { id: periodId, version } = books.period(companyId, 2025);
  const hesap = {
    arac: 'geciciVergi' as const,
    girdi: { yil: 2025, donemler: [{ donem: 1, ticariKarMinor: tl(1000) }] },
  };
  const { id } = await owner.call('vergiHesap.kaydet', { companyId, periodId, title: 'Geçici', hesap });
  const outdated = async () => (await owner.call('vergiHesap.getir', { id })).outdated;
  core.setNow('2026-02-02T09:00:00.000Z');
  // No dialog opens in the test. The queued path answers the next question for a file, so the PDF
  // is written and enters the report history, which is the second place that must hear of the
  // change.
  core.shell.picks.push([join(testFolder(), 'hesap.pdf')]);
  await owner.call('vergiHesap.pdf', { id });
  const saidOfFile = async () => (await owner.call('rapor.history', {}))[0]?.resultOutdated;
  const days = { startDate: '2025-01-01', endDate: '2025-12-31', label: 'Yıl' };
  const renamed = { id: periodId, version, year: 2025, ...days, reason: 'Adı düzeltildi' };
  // Renaming the period raises its version but changes no amount. Neither the calculation nor the
  // printed file may take that for a reason to be outdated.
  await owner.call('periods.update', renamed);
  expect([await outdated(), await saidOfFile()]).toEqual([null, null]);
  const card = await owner.call('companies.get', { id: companyId });
  await owner.call('companies.update', { ...card, companyType: 'SAHIS', companyTypeSince: '2024-01-01' });
  // On 1.000 of profit a corporation pays 25 %, a person 15 %. The type is set back to 2024 and so
  // covers all of 2025. The file in the history has to repeat the calculation's sentence word for
  // word.
  expect(await outdated()).toMatch(/250,00.*150,00/);
  expect(await saidOfFile()).toBe(await outdated());
});

test('a calculation that found nothing in the records hears of what they hold since', async () => {
  const { owner, companyId, run, saveVat } = await office(LATER);
  const outdated = async ({ id }: { id: string }) =>
    (await owner.call('vergiHesap.getir', { id })).outdated ?? '';
  const february = { mod: 'donem', donem: '2026-02', indirilecekKdvMinor: tl(50) } as const;
  // Three ways to leave February's carry-over: looked up and not found, entered as 0, and entered
  // as 100. The first two agree with the empty records of that moment; only the third contradicts
  // them and counts as the user's own.
  const months = [
    await saveVat(february),
    await saveVat({ ...february, oncekiDonemDevredenMinor: 0 }),
    // What somebody typed stays his.
    await saveVat({ ...february, oncekiDonemDevredenMinor: tl(100) }),
  ];
  const { id: kaynakRunId, periodId } = await run(2026, [
    ['121', '600'],
    ['600', '', '600'],
  ]);
  const save = (hesap: OperationInput<'vergiHesap.kaydet'>['hesap']) =>
    owner.call('vergiHesap.kaydet', { companyId, periodId, title: 'Yıl', hesap });
  // Each of these is saved while one balance doesn't exist: 321 for the notes, 689 for the
  // corporate tax and 131 for the dealings with a partner. Nothing was left out at that time, so
  // all of them must be silent first.
  const year = [
    await save({
      arac: 'reeskont',
      girdi: {
        kaynakRunId,
        degerlemeTarihi: '2026-12-31',
        satirlar: [{ hesap: '121', nominalMinor: tl(600), vade: '2027-03-31' }],
      },
    }),
    await save({ arac: 'kurumlar', girdi: { yil: 2026, kaynakRunId, ticariBilancoKariMinor: tl(600) } }),
    await save({
      arac: 'transferFiyat',
      girdi: { yil: 2026, iliskiliKisiler: [{ ad: 'Ana', iliskiTuru: 'ortak' }] },
    }),
  ];
  expect((await Promise.all([...months, ...year].map(outdated))).join('')).toBe('');

  // January now carries 50 into February. The new books add 45 on 321, 55 on 689 and 5 on 131,
  // while the profit stays 655 − 55 = 600. The corporate tax therefore speaks only of 689 and not
  // of its profit.
  await saveVat({ ...february, donem: '2026-01', oncekiDonemDevredenMinor: 0 });
  await run(2026, [
    ['121', '600'],
    ['321', '', '45'],
    ['600', '', '655'],
    ['689', '55'],
    ['131', '5'],
    ['102', '40'],
  ]);
  const carried = expect.stringContaining('devreden KDV kayıtlarda yok idi, bugün 50,00 ₺');
  // The order is that of months and then year. The third entry stays empty, because a carried
  // amount of 100 that never matched the records isn't measured against them.
  expect(await Promise.all([...months, ...year].map(outdated))).toEqual([
    carried,
    carried,
    '',
    expect.stringContaining('321 Borç senetleri bakiyesi kayıtlarda yok idi, bugün 45,00 ₺'),
    expect.stringContaining('689 hesabı (KKEG adayı) kayıtlarda yok idi, bugün 55,00 ₺'),
    expect.stringMatching(/131 .* kayıtlarda yok idi, bugün 5,00 ₺/),
  ]);
});

test('the refunds that one return asks for share what it would carry over, a yearly one too', async () => {
  const { owner, companyId, saveVat } = await office();
  const claim = async (girdi: Omit<YazilanGirdi<'kdvIade'>, 'islemBedeliMinor'>) => {
    const hesap = {
      arac: 'kdvIade' as const,
      girdi: { islemBedeliMinor: tl(9_000_000), indirilecekKdvMinor: tl(400_000), ...girdi },
    };
    const { id } = await owner.call('vergiHesap.kaydet', { companyId, title: girdi.tur, hesap });
    const { result } = await owner.call('vergiHesap.getir', { id });
    const [refund, left] = ['iadeEdilebilirKdv', 'iadeSonrasiDevreden'].map(
      (key) => result && valueIn(result, key),
    );
    return { id, warnings: result?.uyarilar.join(), refund, left };
  };
  // January has 400.000 to deduct and no sales, so this is what its return could carry over. All
  // the claims below draw on the same 400.000, in the order in which they are saved.
  await saveVat({
    mod: 'donem',
    donem: '2026-01',
    indirilecekKdvMinor: tl(400_000),
    oncekiDonemDevredenMinor: 0,
  });
  const exported = await claim({ tur: 'ihracat', donem: '2026-01', dogrudanYuklenilenMinor: tl(180_000) });
  const yearly = {
    tur: 'indirimliOran',
    donem: '2025',
    islemOranTuru: 'indirimli10',
    dogrudanYuklenilenMinor: tl(1_500_000),
    enDusukDevredenMinor: tl(400_000),
  } as const;
  expect(exported.refund).toBe('180000');
  // The export took 180.000, so 220.000 are left for the yearly claim, though its own base would
  // allow more. The warning has to say that the carry-over doesn't suffice for all.
  expect(await claim({ ...yearly, talepAyi: '2026-01' })).toMatchObject({
    refund: '220000',
    warnings: expect.stringContaining('bütün iadelere yetmiyor'),
  });
  // By now 180.000 + 220.000 have used everything, and even a claim for 5 gets 0.
  expect(
    (await claim({ tur: 'hizmetIhracati', donem: '2026-01', dogrudanYuklenilenMinor: tl(5) })).refund,
  ).toBe('0');
  // This claim's refund is covered by the 1.800.000 of VAT calculated on its own sales, so it
  // doesn't need the shared rest. Of the 2.200.000 deductible, 1.800.000 meet that tax and 400.000
  // went to the claims before, which leaves 0.
  expect(
    await claim({
      tur: 'ihracKayitli',
      donem: '2026-01',
      islemOranTuru: 'genel',
      kdvsizAlisMinor: 0,
      hesaplananKdvMinor: tl(1_800_000),
      indirilecekKdvMinor: tl(2_200_000),
    }),
  ).toMatchObject({ refund: '1800000', left: '0' });
  // The later ones took what it had left.
  expect((await owner.call('vergiHesap.getir', { id: exported.id })).outdated).toBeNull();
  const carried = async () =>
    (await owner.call('vergiHesap.oneriler', { companyId, arac: 'kdv', donem: '2026-02' })).oncekiKdv
      ?.devredenMinor;
  expect(await carried()).toBe(0);
  // The same yearly refund, now asked for in March, takes the place of the one from January.
  // January then gives only 180.000 to the export, and 220.000 reach February again.
  await claim({ ...yearly, talepAyi: '2026-03' });
  expect(await carried()).toBe(tl(220_000));
});

test('a yearly refund leaves out what a month of its year deducted, and isn’t told by totals then', async () => {
  const { core, owner, companyId } = await office();
  const file = (periodLabel: string, totals: Record<string, number>) =>
    owner.call('beyanname.kaydet', { companyId, kind: 'kdv1', periodLabel, status: 'verildi', totals });
  const girdi = {
    tur: 'indirimliOran',
    donem: '2024',
    talepAyi: '2025-02',
    islemOranTuru: 'indirimli10',
    islemBedeliMinor: tl(7_000_000),
    dogrudanYuklenilenMinor: tl(1_000_000),
    indirilecekKdvMinor: tl(900_000),
    yilIcindeMahsupMinor: 0,
    genelGiderKdvMinor: 0,
    atikKdvMinor: 0,
  } as const;
  const hesap = { arac: 'kdvIade' as const, girdi };
  const { id } = await owner.call('vergiHesap.kaydet', { companyId, title: 'İade', hesap });
  // Calculates afresh without saving. The saved claim stays as it was first made, which is what
  // lets the outdated texts further down quote it.
  const now = async (aylar: YazilanGirdi<'kdvIade'>['aylar'] = [], yilIcindeMahsupMinor = 0) => {
    const { kalemler } = await owner.call('vergiHesap.kdvIade', {
      companyId,
      girdi: { ...girdi, aylar, yilIcindeMahsupMinor },
    });
    const figure = kalemler.find(({ key }) => key === 'iadeEdilebilirKdv')?.figure;
    return [figure?.value, figure?.status];
  };
  // VAT of 1.000.000 paid, less 10 % of 7.000.000 calculated on the sales, leaves 300.000; 90.800
  // of it are never refunded. That gives 209.200, partial because the months are unknown.
  expect(await now()).toEqual(['209200', 'kismi']);
  const asked = () => savedRefund(core.database.db, companyId, '2025-02').toNumber();
  expect(asked()).toBe(209_200);
  // 600.000 in January are enough for the whole claim. February's 10.000 look like too little, but
  // may be what was left after the refund; as its return doesn't say what it asks back, it can't
  // lower the claim yet.
  await file('2025-01', { devredenMinor: tl(600_000) });
  // Nobody has said what this one asks back.
  const { id: asking, version } = await file('2025-02', { devredenMinor: tl(10_000) });
  expect((await now())[0]).toBe('209200');
  await owner.call('beyanname.sil', { id: asking, version, status: 'arsiv', reason: 'Eksik yazıldı' });
  await file('2025-02', { devredenMinor: tl(10_000), iadeMinor: tl(90_000) });
  // Filed again with 90.000 asked back, February had 10.000 + 90.000 = 100.000 before its refund.
  // This is the least that was left, and the claim is cut to it.
  expect(await now()).toEqual(['100000', 'kismi']);
  for (const month of monthRange('2024-01', '2024-11'))
    if (month !== '2024-08') await file(month, { devredenMinor: tl(500_000), iadeMinor: 0 });
  // In August tax was paid, which means that whatever had been carried until then was used up. How
  // much of the year's VAT arose after August can't be told from yearly totals, so the refund is
  // unknown and counts as 0 where its sum is asked.
  await file('2024-08', { odenecekMinor: tl(5) });
  expect((await now())[0]).toBeNull();
  expect(asked()).toBe(0);
  expect((await owner.call('vergiHesap.getir', { id })).outdated).toContain('Ağustos 2024');
  // A build that told it by the year's totals kept nothing of the months.
  core.database.db.update(taxCalculations).set({ basisJson: '{}' }).where(eq(taxCalculations.id, id)).run();
  expect(await owner.call('vergiHesap.getir', { id })).toMatchObject({
    outdated: expect.stringContaining('209.200,00'),
  });
  // Together the months give 800.000 + 200.000 paid and 600.000 + 100.000 calculated, exactly the
  // yearly totals. That is what makes the result sure; without June it is the same amount but only
  // an estimate.
  const months = [
    { ay: '2024-06', yuklenilenKdvMinor: tl(800_000), hesaplananKdvMinor: tl(600_000) },
    { ay: '2024-10', yuklenilenKdvMinor: tl(200_000), hesaplananKdvMinor: tl(100_000) },
  ];
  // 100.000 since September, less 90.800 that nobody gets back.
  expect(await now(months)).toEqual(['9200', 'kesin']);
  expect(await now(months.slice(1))).toEqual(['9200', 'tahmini']);
  // What was offset stands in no month yet.
  expect((await now(months, tl(50_000)))[0]).toBeNull();
  // Tax was also paid in January 2025, after the year and before the claim. Nothing of the year's
  // VAT outlived that month, so the refund is a known 0 and no longer an unknown.
  await file('2025-01', { odenecekMinor: tl(7) });
  expect((await now(months))[0]).toBe('0');
});

// Both companies lack returns for some calendar months of 2025, and neither lacks a filing. One
// didn't exist before May; the other covers three months with each return. The refund must not ask
// for those months.
test.each([
  ['was founded in May', '2025-05-12', monthRange('2025-05', '2026-03')],
  ['files by the quarter', '2025-01-01', ['2025-Q1', '2025-Q2', '2025-Q3', '2025-Q4', '2026-Q1']],
])(
  'the yearly refund of a company that %s asks for no months without a return',
  async (_, startDate, filed) => {
    const { core, owner } = await office();
    core.setNow('2026-04-20T09:00:00.000Z');
    const { id: companyId } = await owner.call('companies.create', { code: 'YENI', name: 'Yeni' });
    const year = { companyId, year: 2025, interimMonths: 12, startDate, endDate: '2025-12-31' };
    await owner.call('periods.create', year);
    for (const periodLabel of filed) {
      // Labels are compared as text: 2025-05 and 2025-Q4 both sort before 2026, while 2026-03 and
      // 2026-Q1 sort after it. The year thus carries over 600.000 and the returns after it
      // 100.000.
      const totals = { devredenMinor: tl(periodLabel < '2026' ? 600_000 : 100_000), iadeMinor: 0 };
      await owner.call('beyanname.kaydet', {
        companyId,
        kind: 'kdv1',
        periodLabel,
        status: 'verildi',
        totals,
      });
    }
    const { kalemler } = await owner.call('vergiHesap.kdvIade', {
      companyId,
      girdi: {
        tur: 'indirimliOran',
        donem: '2025',
        talepAyi: '2026-03',
        islemOranTuru: 'indirimli10',
        islemBedeliMinor: tl(7_000_000),
        dogrudanYuklenilenMinor: tl(1_000_000),
        genelGiderKdvMinor: 0,
        atikKdvMinor: 0,
        yilIcindeMahsupMinor: 0,
        indirilecekKdvMinor: tl(600_000),
      },
    });
    const refund = kalemler.find(({ key }) => key === 'iadeEdilebilirKdv')?.figure;
    // The claim alone would come to 209.200, from 1.000.000 − 700.000 − 90.800. The returns of
    // 2026 leave only 100.000, which caps it. The status is sure only if no month is regarded as
    // lacking.
    expect([refund?.value, refund?.status]).toEqual(['100000', 'kesin']);
  },
);

test('a yearly refund still fits once its return is filed as it says, and no longer once that leaves too little', async () => {
  const { owner, companyId } = await office();
  const file = (periodLabel: string, devreden: number, iade = 0) => {
    const totals = { devredenMinor: tl(devreden), iadeMinor: tl(iade) };
    return owner.call('beyanname.kaydet', {
      companyId,
      kind: 'kdv1',
      periodLabel,
      status: 'verildi',
      totals,
    });
  };
  // Thirteen months in a row carry 600.000, the year and the January after it, so nothing limits
  // the claim of 209.200 when it is saved.
  for (const month of monthRange('2024-01', '2025-01')) await file(month, 600_000);
  const girdi = {
    tur: 'indirimliOran',
    donem: '2024',
    talepAyi: '2025-02',
    islemOranTuru: 'indirimli10',
    islemBedeliMinor: tl(7_000_000),
    dogrudanYuklenilenMinor: tl(1_000_000),
    indirilecekKdvMinor: tl(600_000),
  } as const;
  const { id } = await owner.call('vergiHesap.kaydet', {
    companyId,
    title: 'İade',
    hesap: { arac: 'kdvIade', girdi },
  });
  const outdated = async () => (await owner.call('vergiHesap.getir', { id })).outdated;
  // 300.000, less 90.800 that nobody gets back.
  const asking = await file('2025-02', 300_000, 209_200);
  expect(await outdated()).toBeNull();
  await owner.call('beyanname.sil', { id: asking.id, version: 1, status: 'arsiv', reason: 'Düzeltildi' });
  // This February leaves 0 and asks 200.000 back. Before its refund there were 200.000, less than
  // the 209.200 that were saved, and the calculation has to give the new amount.
  await file('2025-02', 0, 200_000);
  expect(await outdated()).toContain('bugün 200.000,00');
});

test('VAT that refunds of other kinds took within the year is no part of the yearly refund', async () => {
  const { owner, companyId } = await office();
  // Up to November each month still has 500.000 after its other refunds; December has 500.000
  // before the 350.000 that it asks back and 150.000 after. Taking the amount before would hand
  // the same VAT out twice.
  for (const periodLabel of monthRange('2024-01', '2024-12'))
    await owner.call('beyanname.kaydet', {
      companyId,
      kind: 'kdv1',
      periodLabel,
      status: 'verildi',
      totals: { devredenMinor: tl(periodLabel < '2024-12' ? 500_000 : 150_000), iadeMinor: tl(350_000) },
    });
  // The 20.000 are what this very refund offset within the year. They are put back first and then
  // taken off once: 150.000 + 20.000 − 90.800 − 20.000.
  const { kalemler } = await owner.call('vergiHesap.kdvIade', {
    companyId,
    girdi: {
      tur: 'indirimliOran',
      donem: '2024',
      islemOranTuru: 'indirimli10',
      islemBedeliMinor: tl(7_000_000),
      dogrudanYuklenilenMinor: tl(1_000_000),
      indirilecekKdvMinor: tl(500_000),
      yilIcindeMahsupMinor: tl(20_000),
    },
  });
  // 150.000 in December, less 90.800 that nobody gets back.
  expect(kalemler.find(({ key }) => key === 'iadeEdilebilirKdv')?.figure.value).toBe('59200');
});

// Columns are the amount carried each month, the claim, the refund and a part of the warning. The
// March return asks 200.000 back and April carries nothing. Claims from before find their VAT
// gone: the export of December, and the yearly one of 1.290.800 − 1.000.000 − 90.800 = 200.000.
// The claim of March itself is the one that took it and keeps its 200.000, even if its deductible
// VAT is lowered to 250.000.
test.each([
  [
    'a month’s export',
    200_000,
    { tur: 'ihracat', donem: '2024-12', dogrudanYuklenilenMinor: tl(200_000) },
    '0',
    'Mart 2025',
  ],
  [
    'a year’s reduced rates',
    900_000,
    { tur: 'indirimliOran', donem: '2024', talepAyi: '2025-05', dogrudanYuklenilenMinor: tl(1_290_800) },
    '0',
    'Mart 2025',
  ],
  [
    'the month that asked for it',
    200_000,
    { tur: 'ihracat', donem: '2025-03', dogrudanYuklenilenMinor: tl(200_000) },
    '200000',
    '',
  ],
  [
    'the month that asked for it and is corrected to carry over less',
    300_000,
    {
      tur: 'ihracat',
      donem: '2025-03',
      dogrudanYuklenilenMinor: tl(200_000),
      indirilecekKdvMinor: tl(250_000),
    },
    '200000',
    '',
  ],
] as const)(
  'what a later return took back is no refund of %s',
  async (_, carried, refund, expected, warns) => {
    const { owner, companyId } = await office();
    // The carried amount is level until February 2025, falls by 200.000 in March and is 0 in
    // April. With a start of 300.000 March still leaves 100.000, which April then uses up.
    for (const periodLabel of monthRange('2024-01', '2025-04'))
      await owner.call('beyanname.kaydet', {
        companyId,
        kind: 'kdv1',
        periodLabel,
        status: 'verildi',
        totals: {
          devredenMinor:
            periodLabel === '2025-04' ? 0 : tl(periodLabel < '2025-03' ? carried : carried - 200_000),
          iadeMinor: tl(periodLabel === '2025-03' ? 200_000 : 0),
        },
      });
    // The claim is spread last, so a row may replace the common values. The fourth one does this
    // with its own deductible VAT.
    const { kalemler, uyarilar } = await owner.call('vergiHesap.kdvIade', {
      companyId,
      girdi: {
        islemOranTuru: refund.tur === 'ihracat' ? null : 'indirimli10',
        islemBedeliMinor: tl(10_000_000),
        genelGiderKdvMinor: 0,
        atikKdvMinor: 0,
        kdvsizAlisMinor: 0,
        yilIcindeMahsupMinor: 0,
        indirilecekKdvMinor: tl(carried),
        ...refund,
      },
    });
    expect(kalemler.find(({ key }) => key === 'iadeEdilebilirKdv')?.figure.value).toBe(expected);
    expect(uyarilar.join()).toContain(warns);
  },
);

test('VAT that a saved refund asks back is carried over neither to the next month nor by the return', async () => {
  const { owner, companyId, saveVat } = await office();
  const month = { donem: '2025-11', indirilecekKdvMinor: tl(130_000), oncekiDonemDevredenMinor: 0 };
  // Sales of 300.000 carry 60.000 of VAT. Against 130.000 deductible that leaves 70.000, the
  // amount that the claims below draw on.
  const vat = await saveVat({
    ...month,
    mod: 'donem',
    satislar: [{ oranTuru: 'genel', matrahMinor: tl(300_000) }],
  });
  const claim = (tur: 'ihracat' | 'ihracKayitli', dogrudanYuklenilenMinor: number) =>
    owner.call('vergiHesap.kaydet', {
      companyId,
      title: 'İade',
      hesap: {
        arac: 'kdvIade',
        girdi: {
          tur,
          donem: '2025-11',
          islemOranTuru: 'genel',
          islemBedeliMinor: tl(840_000),
          dogrudanYuklenilenMinor,
          hesaplananKdvMinor: tl(60_000),
          indirilecekKdvMinor: tl(130_000),
        },
      },
    });
  // The second export claim replaces the first, since both are of the same kind and month; adding
  // them would take 80.000 of the 70.000. The third kind claims nothing of the carry-over.
  // December is thus offered 70.000 − 50.000 = 20.000.
  await claim('ihracat', tl(30_000));
  await claim('ihracat', tl(50_000));
  await claim('ihracKayitli', 0);
  const { oncekiKdv } = await owner.call('vergiHesap.oneriler', {
    companyId,
    arac: 'kdv',
    donem: '2025-12',
  });
  expect(oncekiKdv).toMatchObject({
    devredenMinor: tl(20_000),
    kusur: expect.stringContaining('50.000,00 ₺ düşüldü'),
  });
  // Whoever claims his refund each month has whole and current months.
  const { id } = await saveVat({ mod: 'donem', donem: '2025-12', indirilecekKdvMinor: tl(7_000) });
  const december = await owner.call('vergiHesap.getir', { id });
  const carried = december.result?.kalemler.find(({ key }) => key === 'sonrakiDonemeDevreden')?.figure;
  // 20.000 taken over and 7,000 of its own make 27.000. The reduced carry-over is a settled
  // amount, so December is neither partial nor outdated.
  expect([december.outdated, carried?.value, carried?.status]).toEqual([null, '27000', 'kesin']);
  const filed = await owner.call('beyanname.hesaptanTuret', { taxCalculationId: vat.id, status: 'taslak' });
  expect(filed.totals).toMatchObject({ devredenMinor: tl(20_000), iadeMinor: tl(50_000) });
  // A third claim comes after the draft, which still says 50.000. Draft and carried amount keep
  // their values and point out that they are older than the claim; nothing is rewritten silently.
  await claim('ihracat', tl(60_000));
  const [draft] = await owner.call('beyanname.liste', { companyId });
  expect(draft?.outdated).toContain('iade hesabından önce');
  // The same call that archives a return can also give it another status. Here the draft becomes a
  // filed return, and its doubt has to survive that.
  await owner.call('beyanname.sil', { id: filed.id, version: 1, status: 'verildi', reason: REASON });
  const { oncekiKdv: later } = await owner.call('vergiHesap.oneriler', {
    companyId,
    arac: 'kdv',
    donem: '2025-12',
  });
  expect(later).toMatchObject({
    devredenMinor: tl(20_000),
    kusur: expect.stringContaining('iade hesabından önce'),
  });
  // Whoever enters his own amounts knows which refund he asked for.
  const next = await owner.call('beyanname.hesaptanTuret', { taxCalculationId: vat.id, status: 'taslak' });
  const { id: draftId, version, kind, periodLabel } = next;
  const own = { id: draftId, version, companyId, kind, periodLabel, status: 'taslak' } as const;
  const totals = { devredenMinor: tl(25_000), iadeMinor: tl(45_000) };
  // Once the user enters 25.000 and 45.000 himself, the return no longer follows from the
  // calculation, and the later claim is no reason to doubt it.
  expect((await owner.call('beyanname.kaydet', { ...own, totals })).outdated).toBeNull();
});

test('of a month’s refunds only the later one hears of the other', async () => {
  const { owner, companyId } = await office();
  // Saves a claim and returns a function that reads its remark anew, so that each check sees what
  // the claims saved since have changed.
  const claim = async (tur: 'ihracat' | 'hizmetIhracati', lira: number) => {
    const girdi = {
      tur,
      donem: '2025-11',
      islemOranTuru: 'genel',
      islemBedeliMinor: tl(840_000),
      dogrudanYuklenilenMinor: tl(lira),
      hesaplananKdvMinor: tl(60_000),
      indirilecekKdvMinor: tl(130_000),
    } as const;
    const hesap = { arac: 'kdvIade', girdi } as const;
    const { id } = await owner.call('vergiHesap.kaydet', { companyId, title: 'İade', hesap });
    return async () => (await owner.call('vergiHesap.getir', { id })).outdated;
  };
  const first = await claim('ihracat', 30_000);
  const second = await claim('hizmetIhracati', 20_000);
  // 130.000 − 60.000 = 70.000 are available, enough for 30.000 and 20.000 together, so neither
  // disturbs the other.
  expect([await first(), await second()]).toEqual([null, null]);
  // The export is claimed again with 50.000. The service claim had reckoned with 30.000 beside it
  // and has to hear of the new amount. When a service claim is then saved anew, the export that
  // came before it stays silent.
  const again = await claim('ihracat', 50_000);
  expect(await second()).toContain('50.000,00');
  await claim('hizmetIhracati', 10_000);
  expect(await again()).toBeNull();
});

/**
 * Two tests share this claim. Its deductible VAT of 150.000 is the amount that a later return is
 * compared with; a change here changes the texts expected there.
 */
const WITHHELD_REFUND = {
  arac: 'kdvIade',
  girdi: {
    tur: 'tevkifat',
    donem: '2025-11',
    islemBedeliMinor: tl(700_000),
    tevkifEdilenKdvMinor: tl(126_000),
    hesaplananKdvMinor: tl(60_000),
    indirilecekKdvMinor: tl(150_000),
  },
} as const;

test('a refund that was worked out before its return was filed hears that this declares otherwise', async () => {
  const { owner, companyId } = await office();
  const { id } = await owner.call('vergiHesap.kaydet', { companyId, title: 'İade', hesap: WITHHELD_REFUND });
  const filedWith = async (lira: number) => {
    const totals = { hesaplananMinor: tl(60_000), indirilecekMinor: tl(lira) };
    const filed = { companyId, kind: 'kdv1', periodLabel: '2025-11', status: 'verildi', totals } as const;
    await owner.call('beyanname.kaydet', filed);
    return (await owner.call('vergiHesap.getir', { id })).outdated;
  };
  // The first return declares the same 150.000 that the claim was made with and may not disturb
  // it. The second one, with 120.000, replaces it and does.
  expect(await filedWith(150_000)).toBeNull();
  expect(await filedWith(120_000)).toMatch(/150\.000,00 ₺ idi, bugün 120\.000,00 ₺/);
});

test('a return that took over VAT from one that was corrected since is no sure ground for later months', async () => {
  const { core, owner, companyId } = await office();
  // Files a return on the given day and returns the doubt about what is carried into donem, March
  // unless told otherwise. The day matters: whether a return could have known of a correction is
  // judged by which was filed first.
  const file = async (day: string, periodLabel: string, lira: number, donem = '2026-03') => {
    core.setNow(`${day}T09:00:00.000Z`);
    const totals = { devredenMinor: tl(lira) };
    await owner.call('beyanname.kaydet', { companyId, kind: 'kdv1', periodLabel, status: 'verildi', totals });
    const input = { companyId, arac: 'kdv', donem } as const;
    return (await owner.call('vergiHesap.oneriler', input)).oncekiKdv?.kusur;
  };
  await file('2026-02-20', '2026-01', 50_000);
  expect(await file('2026-03-20', '2026-02', 35_000)).toBeNull();
  // February was filed when January carried 50.000. With January lowered to 30.000, the 35.000 of
  // February rest on an amount that no longer exists.
  expect(await file('2026-04-02', '2026-01', 30_000)).toContain('50.000,00 ₺ yerine 30.000,00 ₺');
  // Filed after the correction and lowered by the same 20.000, February is sound again, and March
  // can be filed on it.
  expect(await file('2026-04-03', '2026-02', 15_000)).toBeNull();
  expect(await file('2026-04-20', '2026-03', 10_000, '2026-04')).toBeNull();
  // January changes once more after February and March. The question is now about April, two
  // returns further on, so the doubt has to travel through March and still name February as the
  // return with the old amount.
  expect(await file('2026-05-02', '2026-01', 20_000, '2026-04')).toContain('2026-02 beyannamesi eski tutarı');
});

test('an error in VAT that was carried over goes on as far as tax to pay takes it up, also by calculated returns', async () => {
  const { core, owner, companyId, saveVat } = await office();
  core.setNow('2026-05-20T09:00:00.000Z');
  const doubt = async (donem: string) =>
    (await owner.call('vergiHesap.oneriler', { companyId, arac: 'kdv', donem })).oncekiKdv?.kusur;
  const january = (lira: number) =>
    owner.call('beyanname.kaydet', {
      companyId,
      kind: 'kdv1',
      periodLabel: '2026-01',
      status: 'verildi',
      totals: { devredenMinor: tl(lira) },
    });
  const satislar = [{ oranTuru: 'genel' as const, matrahMinor: tl(50_000) }];
  // Each return says what it took over, also where the one before was noted later.
  for (const girdi of [
    { donem: '2026-02', satislar, oncekiDonemDevredenMinor: tl(1_000) },
    { donem: '2026-03', indirilecekKdvMinor: tl(500) },
  ]) {
    const { id } = await saveVat({ mod: 'donem', ...girdi });
    await owner.call('beyanname.hesaptanTuret', { taxCalculationId: id, status: 'verildi' });
  }
  await january(1_000);
  expect(await doubt('2026-04')).toBeNull();
  await january(10_000);
  // February would use up to 10.000 of carried VAT against its tax. With 10.000 instead of 1.000
  // it pays less, but still hands nothing on, so March and April aren't touched.
  expect([await doubt('2026-03'), await doubt('2026-04')]).toEqual([null, null]);
  await january(10_001);
  const said = expect.stringContaining('1.000,00 ₺ devraldı; o ayın verilen beyannamesi bugün 10.001,00 ₺');
  // One lira more than February's tax can absorb, and the error reaches the later months. Both of
  // them quote the 1.000 taken over and the 10.001 of today.
  expect([await doubt('2026-03'), await doubt('2026-04')]).toEqual([said, said]);
});

test.each(['only calculated', 'calculated without what it took over', 'not recorded'])(
  'a correction is told to the return behind a month that is %s, until that is filed anew',
  async (between) => {
    const { core, owner, companyId, saveVat } = await office();
    // Files a return on a day and gives back two things: the doubt about what April would take
    // over and the remark on the March return, which stands behind the month in question.
    const file = async (day: string, periodLabel: string, lira: number) => {
      core.setNow(`${day}T09:00:00.000Z`);
      const filed = { companyId, kind: 'kdv1', periodLabel, status: 'verildi' } as const;
      await owner.call('beyanname.kaydet', { ...filed, totals: { devredenMinor: tl(lira) } });
      const offer = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kdv', donem: '2026-04' });
      const rows = await owner.call('beyanname.liste', { companyId });
      return [offer.oncekiKdv?.kusur, rows.find((row) => row.periodLabel === '2026-03')?.outdated];
    };
    const february = () => saveVat({ mod: 'donem', donem: '2026-02', indirilecekKdvMinor: tl(5) });
    // startsWith holds only for the second case, since the first begins with “only”. Saved before
    // January exists, this February has taken nothing over; in the first case it is saved after
    // January and takes its 100. In the third no February is ever saved.
    if (between.startsWith('calculated')) await february();
    await file('2026-02-20', '2026-01', 100);
    if (between === 'only calculated') await february();
    expect(await file('2026-04-20', '2026-03', 120)).toEqual([null, null]);
    const [doubt] = await file('2026-05-02', '2026-01', 80);
    // The wording depends on what February knew: 100,00 where it or January is on record with it,
    // “yok” where it had found nothing. All variants have to end at the 80,00 of today.
    expect(doubt).toMatch(/(100,00 ₺|yok) (idi, bugün|yerine) 80,00 ₺/);
    // Only here does an active calculation still hold the old 100. It is made anew before March is
    // filed, so that the new return doesn't inherit its doubt.
    if (between === 'only calculated') await february();
    expect(await file('2026-05-03', '2026-03', 100)).toEqual([null, null]);
  },
);

test('a month whose tax is deferred or whose excess is asked back carries nothing over, though its return leaves that empty', async () => {
  const { owner, companyId } = await office();
  // Deductible VAT exceeds the tax by 120 − 100 = 20 in both rounds, and the return says nothing
  // of a carry-over. Without a refund the 20 can't be placed, and no amount is offered. With 20
  // asked back nothing can remain, so a definite 0 is.
  for (const [iade, carried] of [
    [undefined, undefined],
    [20, 0],
  ] as const) {
    const totals = {
      hesaplananMinor: tl(100),
      indirilecekMinor: tl(120),
      ...(iade && { iadeMinor: tl(iade) }),
    };
    const periodLabel = '2025-12';
    await owner.call('beyanname.kaydet', { companyId, kind: 'kdv1', periodLabel, status: 'verildi', totals });
    const offer = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kdv', donem: '2026-01' });
    expect(offer.oncekiKdv?.devredenMinor).toBe(carried);
  }
});

test('a month hears of the correction of the one before, whoever wrote the carried amount into its field', async () => {
  const { owner, companyId, saveVat } = await office();
  const january = (lira: number) =>
    saveVat({ mod: 'donem', donem: '2026-01', indirilecekKdvMinor: tl(lira), oncekiDonemDevredenMinor: 0 });
  await january(74_000);
  const offer = async (donem: string) =>
    (await owner.call('vergiHesap.oneriler', { companyId, arac: 'kdv', donem })).oncekiKdv;
  expect(await offer('2026-02')).toMatchObject({ devredenMinor: tl(74_000), kusur: null });
  const february = (lira: number) =>
    saveVat({ mod: 'donem', donem: '2026-02', oncekiDonemDevredenMinor: tl(lira) });
  // Both Februaries hold a typed amount. 74.000 equals what January carried and is treated as
  // taken from it; 60.000 differs and is the user's own. Archiving the second leaves the first as
  // the active one for March.
  const [taken, own] = [await february(74_000), await february(60_000)];
  await owner.call('vergiHesap.durum', { id: own.id, version: 1, status: 'arsiv', reason: REASON });
  await january(54_000);
  const outdated = async ({ id }: typeof own) => (await owner.call('vergiHesap.getir', { id })).outdated;
  const said = expect.stringContaining('74.000,00 ₺ idi, bugün 54.000,00 ₺');
  // January falls to 54.000. Only the calculation that had agreed with it hears of that, and the
  // offer for March passes the same doubt on.
  expect([await outdated(taken), await outdated(own)]).toEqual([said, null]);
  expect(await offer('2026-03')).toMatchObject({ kusur: said });
});

test('a carried amount that was typed before its month was saved hears of that month’s correction', async () => {
  const { owner, saveVat } = await office();
  const january = (lira: number) =>
    saveVat({ mod: 'donem', donem: '2026-01', indirilecekKdvMinor: tl(lira), oncekiDonemDevredenMinor: 0 });
  // February is saved first, when no January exists to compare it with. The later January carries
  // exactly 74.000 and so confirms the typed amount. From then on the two belong together, and
  // lowering January to 54.000 outdates February.
  const { id } = await saveVat({ mod: 'donem', donem: '2026-02', oncekiDonemDevredenMinor: tl(74_000) });
  const outdated = async () => (await owner.call('vergiHesap.getir', { id })).outdated;
  await january(74_000);
  expect(await outdated()).toBeNull();
  await january(54_000);
  expect(await outdated()).toContain('74.000,00 ₺ idi, bugün 54.000,00 ₺');
});

test('a saved calculation watches the balances that it took, not the trial balance', async () => {
  const { owner, companyId, run } = await office();
  // Cash is whatever notes leave of 1.000.000, so amounts can move between the accounts while the
  // total stands still. 122 is left out where nothing was moved, and a sale goes to cash on 100
  // and income on 600 alike.
  const books = (notes: number, moved: number, loans: number, capital: number, sale: number) =>
    run(2025, [
      ['100', `${sale}`],
      ['102', `${1_000_000 - notes - moved}`],
      ['121', `${notes}`],
      ...(moved ? [['122', `${moved}`] as const] : []),
      ['300', '', `${loans}`],
      ['500', '', `${capital}`],
      ['600', '', `${sale}`],
    ]);
  await books(200_000, 0, 600_000, 400_000, 0);
  // The two notes of 150.000 and 50.000 add up to the 200.000 on 121. It is this sum, not a single
  // note, that can be matched with the balance.
  const note = { hesap: '121', kalanGun: 90 } as const;
  const hesaplar = [
    {
      arac: 'reeskont' as const,
      girdi: {
        degerlemeTarihi: '2025-12-31',
        satirlar: [
          { ...note, nominalMinor: tl(150_000) },
          { ...note, nominalMinor: tl(50_000) },
        ],
      },
    },
    {
      arac: 'finansman' as const,
      girdi: {
        yil: 2025,
        toplamYabanciKaynakMinor: tl(600_000),
        ozKaynakMinor: tl(400_000),
        finansmanGideriMinor: tl(10_000),
      },
    },
  ];
  for (const hesap of hesaplar)
    await owner.call('vergiHesap.kaydet', { companyId, title: hesap.arac, hesap });
  // The list comes newest first; reversing it restores the order in which the calculations were
  // saved.
  const outdated = async () =>
    (await owner.call('vergiHesap.liste', { companyId })).rows.map((row) => row.outdated).reverse();
  expect(await outdated()).toEqual([null, null]);
  await books(40_000, 160_000, 200_000, 800_000, 0);
  // Notes fall from 200.000 to 40.000 and debts from 600.000 to 200.000, and each calculation
  // names only its own balance.
  expect(await outdated()).toEqual([
    expect.stringContaining('200.000,00 ₺ idi, bugün 40.000,00 ₺'),
    expect.stringContaining('600.000,00 ₺ idi, bugün 200.000,00 ₺'),
  ]);
  await books(200_000, 0, 600_000, 400_000, 100);
  // The old balances are back, with a sale of 100 added. The notes are untouched by it, so their
  // calculation is silent, although the trial balance is a new one.
  expect((await outdated())[0]).toBeNull();
});

test('a calculation with a legal value that was corrected since says what it gives today', async () => {
  const { core, owner, companyId, saveVat } = await office();
  const damga = {
    arac: 'damga',
    girdi: { hesapTarihi: '2026-01-10', kagitKodu: 'MUKAVELE', tutarMinor: tl(1_000_000) },
  } as const;
  const save = (company: string | null) =>
    owner.call('vergiHesap.kaydet', { companyId: company, title: 'Sözleşme', hesap: damga });
  const satislar = [{ oranTuru: 'genel' as const, matrahMinor: tl(1_000) }];
  // The first two are the same stamp tax, with and without a company, which shows that a
  // correction reaches calculations of nobody as well. The third depends on the VAT rate instead.
  const saved = [
    await save(companyId),
    await save(null),
    await saveVat({ mod: 'donem', donem: '2026-01', satislar, oncekiDonemDevredenMinor: tl(30) }),
  ];
  // Finds the stamp tax rate by its size among the values that the result used, rather than by its
  // code. It is 0,00948 here, the only kind of value looked for below 0,01.
  const code = saved[0]?.result?.parametreler.find(({ value }) => Number(value) < 0.01)?.code ?? '';
  core.setNow('2026-01-16T09:00:00.000Z');
  for (const change of [
    { code, value: '0.01' },
    { code: 'KDV_ORANI_GENEL', value: '0.25' },
  ])
    await owner.call('uyum.parametreDuzenle', { ...change, validFrom: '2026-01-05', reason: REASON });
  const outdated = await Promise.all(saved.map(({ id }) => owner.call('vergiHesap.getir', { id })));
  // 1.000.000 at 0,948 % give 9.480 and at 1 % 10.000. The VAT is 200 − 30 = 170 before and 250 −
  // 30 = 220 after. The new values hold from 5 January, which is before each calculation's own
  // date.
  expect(outdated.map((row) => row.outdated)).toEqual([
    expect.stringContaining('9.480,00 ₺ idi, bugün 10.000,00 ₺'),
    expect.stringContaining('9.480,00 ₺ idi, bugün 10.000,00 ₺'),
    expect.stringContaining('170,00 ₺ idi, bugün 220,00 ₺'),
  ]);
});

test('a refund to which an earlier build added the VAT paid for it isn’t outdated by that', async () => {
  const { core, books, owner, companyId } = await office();
  const { id, result } = await owner.call('vergiHesap.kaydet', {
    companyId,
    title: 'İade',
    hesap: WITHHELD_REFUND,
  });
  // Copies the first line of the result under another key and puts it in front, so the stored list
  // has one line more than the calculation itself produced.
  const paid = { ...result?.kalemler[0], key: 'yuklenilenKdv', label: 'Toplam yüklenilen KDV', vurgu: true };
  const resultJson = JSON.stringify({ ...result, kalemler: [paid, ...(result?.kalemler ?? [])] });
  saveWithHistory(taxCalculations, { id, version: 1, resultJson }, books.repo);
  core.setNow('2026-01-16T09:00:00.000Z');
  const change = { code: 'KDV_ORANI_GENEL', value: '0.25', validFrom: '2026-01-05', reason: REASON };
  // A corrected legal value gives the stored result a reason to be compared with today's. The
  // refund is the same in both, so an extra line alone may not be reported as a change.
  await owner.call('uyum.parametreDuzenle', change);
  expect((await owner.call('vergiHesap.getir', { id })).outdated).toBeNull();
});

// Columns are the case, the year, the quarters filed, days that differ from the calendar year, the
// number of quarters paid and the labels that must be named. Each return asks for 300.000, so the
// figure is that times the count. 2024 has no fourth quarter to miss, and a company founded in May
// has no first one.
test.each([
  ['all four', 2025, ['Q1', 'Q2', 'Q3', 'Q4'], {}, 4, []],
  ['the first missing', 2025, ['Q2', 'Q3', 'Q4'], {}, 3, ['2025-Q1']],
  ['the last missing', 2025, ['Q1', 'Q2', 'Q3'], {}, 3, ['2025-Q4']],
  ['a year without a fourth one', 2024, ['Q1', 'Q2', 'Q3'], {}, 3, []],
  ['a company founded in May', 2025, ['Q2', 'Q3', 'Q4'], { startDate: '2025-05-12' }, 3, []],
] as const)(
  'provisional tax paid names the quarter that is missing: %s',
  async (_, year, filed, days, paid, lacks) => {
    const { owner, companyId } = await office();
    // days is spread last and may replace the start of the year, which only the founded company
    // does.
    await owner.call('periods.create', {
      companyId,
      year,
      interimMonths: 12,
      endDate: `${year}-12-31`,
      startDate: `${year}-01-01`,
      ...days,
    });
    for (const quarter of filed)
      await owner.call('beyanname.kaydet', {
        companyId,
        kind: 'gecici',
        periodLabel: `${year}-${quarter}`,
        status: 'verildi',
        totals: { odenecekMinor: tl(300_000) },
      });
    const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: year });
    const figure = alanlar.find(({ key }) => key === 'odenenGeciciVergi')?.figure;
    // Even with all quarters filed the figure is no more than an estimate: a return shows what was
    // owed, not that it was paid. A quarter that lacks makes it partial.
    expect(figure).toMatchObject({ value: `${300_000 * paid}`, status: lacks.length ? 'kismi' : 'tahmini' });
    expect(figure?.note).toContain('ödendiğini gösteren kayıt yok');
    expect(figure?.missing ?? []).toEqual(lacks.map((label) => expect.stringContaining(label)));
  },
);

test('the annual tax takes off only what was paid of the provisional tax', async () => {
  const { owner, companyId } = await office();
  const declared = { companyId, kind: 'gecici', periodLabel: '2025-Q1', status: 'verildi' } as const;
  await owner.call('beyanname.kaydet', { ...declared, totals: { odenecekMinor: tl(300_000) } });
  const { items } = await owner.call('uyum.takvim', { year: 2025, companyId });
  // The calendar writes the quarter as 2025-Ç1, while the return is labelled 2025-Q1. Both mean
  // the same one, and the calendar's item is needed for its id and due date.
  const due = items.find(
    ({ periodLabel, taxType }) => periodLabel === '2025-Ç1' && taxType === 'Geçici vergi',
  );
  const { calendarId = '', dueDate = '' } = due ?? {};
  const plan = { calendarId, companyId, dueDate, amountMinor: tl(200_000), currency: 'TRY' };
  await owner.call('uyum.takvimPlanaEkle', plan);
  const paid = async () => {
    const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
    return alanlar.find(({ key }) => key === 'odenenGeciciVergi')?.figure.value;
  };
  // A planned payment is evidence that the 300.000 haven't been paid yet. The figure drops to 0
  // and rises to 200.000 only when the item is marked as done.
  expect(await paid()).toBe('0');
  const [item] = await owner.call('cashflowItems.list', { companyId });
  const { id = '', version = 0 } = item ?? {};
  await owner.call('cashflowItems.setStatus', { companyId, id, version, status: 'gerceklesti' });
  expect(await paid()).toBe('200000');
  // The remaining 100.000 were paid later and entered by hand, without a link to the calendar.
  // Source and title are all that tie them to the provisional tax, and they complete the 300.000.
  const rest = { companyId, kind: 'odeme', source: 'vergi', title: 'Geçici vergi' } as const;
  const late = await owner.call('cashflowItems.create', {
    ...rest,
    dueDate: '2025-07-25',
    amountMinor: tl(100_000),
  });
  const made = { companyId, id: late.id, version: late.version, status: 'gerceklesti' } as const;
  await owner.call('cashflowItems.setStatus', made);
  expect(await paid()).toBe('300000');
});

// The columns are the debt on 3604, the balance of 193, and the tax that counts as paid, out of
// four returns of 100.000. The last quarter is due after the year, so its debt is no arrears:
// 100.000 owed still give 400.000, while 130.000 hide 30.000 of the third. Without any debt, 193
// tells the rest: 200.000 booked mean that one of the three due quarters is unpaid. A negative
// debt is a payment that was never booked as owed and counts like a booked one.
test.each<[string, owed: number, booked: number, paid: string, account?: string]>([
  ['owe nothing', 0, 300_000, '400000'],
  ['owe the third quarter', 80_000, 300_000, '320000'],
  ['owe the last quarter, which isn’t due yet', 100_000, 400_000, '400000'],
  ['owe the last quarter and a part of the third', 130_000, 400_000, '370000'],
  ['book what is paid, and not the third quarter', 0, 200_000, '300000'],
  ['book what is paid, and nothing was', 0, 0, '100000'],
  ['pay it as a debt that they never booked', -300_000, 0, '400000'],
  ['pay two quarters so', -200_000, 0, '300000'],
  ['don’t tell which debt was paid', -300_000, 0, '400000', 'Ödenecek vergi ve fonlar'],
])('the annual tax takes off what was paid of the provisional tax where the books %s', async (...given) => {
  // The fifth column is optional. Without it the debt account is named for the provisional tax;
  // the last row gives it a general name instead, and the result has to be the same.
  const [, owed, booked, paid, account = 'Geçici vergi'] = given;
  const { owner, companyId, books } = await testAnalyses({ seeded: true });
  for (const quarter of [1, 2, 3, 4])
    await owner.call('beyanname.kaydet', {
      companyId,
      kind: 'gecici',
      periodLabel: `2025-Q${quarter}`,
      status: 'verildi',
      totals: { odenecekMinor: tl(100_000) },
    });
  // Takes a signed balance, positive for debit, and fills one of the two columns. owed is passed
  // with a minus, so a payment without a debt, −300.000, lands on the debit side.
  const row = (accountCode: string, accountName: string, debit: number) => ({
    accountCode,
    accountName,
    debit: `${Math.max(debit, 0)}`,
    credit: `${Math.max(-debit, 0)}`,
  });
  const { id: trialBalanceId } = await owner.call('analizYukleme.elleGiris', {
    companyId,
    periodId: books.period(companyId, 2025).id,
    rows: [
      row('193', 'Peşin ödenen geçici vergi', booked),
      row('3601', 'Ödenecek KDV', -50_000),
      row('3604', account, -owed),
      row('500', 'Sermaye', owed + 50_000 - booked),
      row('102', 'Banka', 1_000),
      row('600', 'Satışlar', -1_000),
    ],
  });
  // These small books raise warnings, and the analysis starts only if they are accepted with a
  // reason.
  const accepted = { acceptWarnings: true, warningReason: 'Deneme verisi' };
  await owner.call('analiz.baslat', { trialBalanceId, jobId: 'analiz', ...accepted });
  const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
  expect(alanlar.find(({ key }) => key === 'odenenGeciciVergi')?.figure.value).toBe(paid);
  const annual = { companyId, kind: 'kurumlar', periodLabel: '2025', status: 'verildi' } as const;
  const totals = { hesaplananMinor: tl(400_000), odenecekMinor: 0 };
  const { outdated } = await owner.call('beyanname.kaydet', { ...annual, totals });
  // The annual return calculates 400.000 and asks for nothing, so it has set off all four
  // quarters. Where fewer were paid, its remark names the difference, for example 400.000 −
  // 370.000 = 30.000; where all were, there must be none.
  expect(outdated?.includes(`${formatTRY(400_000 - Number(paid))} geçici vergiyi de mahsup`) ?? false).toBe(
    paid !== '400000',
  );
});

test('the annual tax takes off no provisional tax whose payment the office still awaits', async () => {
  const { owner, companyId } = await office();
  const declared = { companyId, kind: 'gecici', periodLabel: '2025-Q3', status: 'verildi' } as const;
  const totals = { odenecekMinor: tl(40_000) };
  const { id, version } = await owner.call('beyanname.kaydet', { ...declared, totals });
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId, startedOn: '2025-01-01' });
  await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'Geçici vergi' });
  const { candidates } = await owner.call('ofis.donemIsleri', { from: '2025-11-01', to: '2025-11-30' });
  const [work] = (await owner.call('ofis.takvimdenIsOlustur', { items: candidates })).items;
  const paid = async () => {
    const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
    return alanlar.find(({ key }) => key === 'odenenGeciciVergi')?.figure.value;
  };
  // A filed return without word of its payment counts as paid. This is the starting point from
  // which the office's own records then depart.
  expect(await paid()).toBe('40000');
  const sent = {
    state: 'gonderildi',
    sentOn: '2025-11-14',
    officialRef: 'A1',
    accrualMinor: tl(40_000),
  } as const;
  const filing = { companyId, workItemId: work?.id ?? '', ...sent };
  const awaited = await owner.call('ofis.beyanKaydet', filing);
  // The office notes the declaration as sent, with an accrual of 40.000 and no payment. That
  // outweighs the assumption above, and nothing may be taken off the annual tax.
  expect(await paid()).toBe('0');
  // The office's own list alone tells as much.
  await owner.call('beyanname.sil', { id, version, status: 'arsiv', reason: 'Başka şirketin' });
  const pending = async () => {
    const { summary } = await owner.call('ofis.donemIsleri', { from: '2025-11-01', to: '2025-11-30' });
    return summary.pendingTax.value;
  };
  // The archived return no longer supplies an amount. The work item alone has to keep the tax at 0
  // and still show 40.000 as pending.
  expect([await paid(), await pending()]).toEqual(['0', '40000']);
  const annual = { ...declared, kind: 'kurumlar', periodLabel: '2025' } as const;
  const whole = { hesaplananMinor: tl(100_000), odenecekMinor: tl(100_000) };
  await owner.call('beyanname.kaydet', { ...annual, totals: whole });
  // The annual return asks for all of the 100.000 that it calculates, so it set no provisional tax
  // off. The quarter's 40.000 are no longer awaited from then on.
  expect(await pending()).toBe('0');
  const payment = { paidOn: '2025-11-17', paidMinor: tl(40_000), evidenceRef: 'Dekont' };
  const corrected = { ...filing, id: awaited.id, version: awaited.version, ...payment };
  await owner.call('ofis.beyanKaydet', { ...corrected, state: 'odendi' });
  // The filing is corrected with a date, an amount and a reference for the payment. Only this
  // turns the 40.000 into tax that was paid, although the quarter's return is still archived.
  expect(await paid()).toBe('40000');
});

test('a quarter is offered what the returns before it have calculated, and hears of their correction', async () => {
  const { owner, companyId, fileQuarter } = await office();
  const file = (quarter: number, lira: number) => fileQuarter(quarter, { hesaplananMinor: tl(lira) });
  await file(1, 90_000);
  await file(2, 152_812.5);
  const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'geciciVergi', yil: 2025 });
  // Each return calculates the tax from the start of the year. The 152.812,50 of the second
  // therefore include the 90.000 of the first, and adding the two would take the first quarter off
  // twice.
  expect(alanlar.map(({ figure }) => figure.value)).toEqual(['152812.5']);
  const girdi = {
    yil: 2025,
    donemler: [{ donem: 3, ticariKarMinor: tl(1_000_000) }],
    oncekiHesaplananMinor: tl(152_812.5),
  };
  const hesap = { arac: 'geciciVergi' as const, girdi };
  const { id } = await owner.call('vergiHesap.kaydet', { companyId, title: 'Üçüncü', hesap });
  const outdated = async () => (await owner.call('vergiHesap.getir', { id })).outdated;
  expect(await outdated()).toBeNull();
  await file(2, 192_812.5);
  expect(await outdated()).toContain('152.812,50 ₺ idi, bugün 192.812,50 ₺');
});

test('a quarter’s reduced corporate tax hears of the returns before it, not of its own and later ones', async () => {
  const { owner, companyId, fileQuarter } = await office();
  const file = (quarter: number, lira: number) => fileQuarter(quarter, { odenecekMinor: tl(lira) });
  await file(1, 1_000);
  const girdi: YazilanGirdi<'indirimliKv'> = {
    yil: 2025,
    donem: '2025-Q2',
    senaryo: 'gerceklesen',
    kurumlar: { ticariBilancoKariMinor: tl(18_000), odenenGeciciVergiMinor: tl(1_000) },
    donemKazanci: {},
  };
  const { id } = await owner.call('vergiHesap.kaydet', {
    companyId,
    title: 'İkinci',
    hesap: { arac: 'indirimliKv', girdi },
  });
  const outdated = async () => (await owner.call('vergiHesap.getir', { id })).outdated;
  // The calculation is of the second quarter. What that quarter's own return asks for can't have
  // been paid before it, so 3.500 are no news to it, while a correction of the first quarter is.
  await file(2, 3_500);
  expect(await outdated()).toBeNull();
  await file(1, 1_200);
  expect(await outdated()).toContain('1.000,00 ₺ idi, bugün 1.200,00 ₺');
  // Where nobody typed what was paid, the amount still to pay holds it once more.
  const told = async (odenenGeciciVergiMinor: number) => {
    // Only the amount paid varies, and the result is filtered for the one warning. 0 stands for a
    // field that nobody filled in.
    const kurumlar = { ...girdi.kurumlar, odenenGeciciVergiMinor };
    const { uyarilar } = await owner.call('vergiHesap.indirimliKv', {
      companyId,
      girdi: { ...girdi, kurumlar },
    });
    return uyarilar.filter((text) => text.startsWith('Ödenen geçici vergi yazılmadı'));
  };
  expect(await told(0)).toEqual([expect.stringContaining('1.200,00 ₺')]);
  const asked = { companyId, arac: 'indirimliKv', yil: 2025, ceyrek: 2 } as const;
  const { alanlar } = await owner.call('vergiHesap.oneriler', asked);
  // ceyrek limits the offer to returns before the second quarter: 1.200 of the first, without the
  // 3.500 of the second. Once these are entered, the warning has to stop.
  expect(alanlar.map(({ key, figure }) => [key, figure.value])).toEqual([['odenenGeciciVergi', '1200']]);
  expect(await told(tl(1_200))).toEqual([]);
  // Rent is no business income and bears no provisional tax, so this return may not be asked about
  // any, although the company has filed some.
  const rent = { yil: 2025, kalemler: [{ tur: 'kira' as const, brutMinor: tl(900_000) }] };
  const { uyarilar } = await owner.call('vergiHesap.gelir', { companyId, girdi: rent });
  expect(uyarilar.join()).not.toContain('Ödenen geçici vergi');
});

test('a later quarter is offered what the returns before it have set off of withheld tax', async () => {
  const { owner, companyId, fileQuarter } = await office();
  for (const [quarter, hesaplanan, odenecek] of [
    [1, 7_500, 0],
    [2, 22_500, 5_000],
  ] as const)
    await fileQuarter(quarter, {
      hesaplananMinor: tl(hesaplanan),
      odenecekMinor: tl(odenecek),
    });
  const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'geciciVergi', yil: 2025 });
  // Of the 22.500 calculated for the half-year, 0 were paid with the first return and 5.000 with
  // the second. The other 17.500 must have been covered by withheld tax, and the third quarter
  // needs both amounts to go on from there.
  expect(alanlar.map(({ key, figure }) => [key, figure.value])).toEqual([
    ['oncekiHesaplanan.3', '22500'],
    ['oncekiMahsupEdilenKesinti.3', '17500'],
  ]);
});

test('a quarter with a loss, or no more tax than an earlier one, lacks no amount where its return leaves it empty', async () => {
  const { owner, companyId, fileQuarter } = await office();
  // Each quarter leaves the payable tax empty for another good reason except the first, which pays
  // 33.200. The second calculates 15.000, less than the 46.500 before it; the third has a loss;
  // the fourth covers its 50.000 by deductions. None of them counts as lacking an amount.
  await fileQuarter(1, { hesaplananMinor: tl(46_500), odenecekMinor: tl(33_200) });
  await fileQuarter(2, { matrahMinor: tl(60_000), hesaplananMinor: tl(15_000) });
  await fileQuarter(3, { ticariKarMinor: tl(-260_000) });
  await fileQuarter(4, { hesaplananMinor: tl(50_000), indirilecekMinor: tl(50_000) });
  const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
  // By the year's end 50.000 were calculated and 33.200 paid, so 16.800 are what was withheld.
  // Both remain estimates, but neither is partial.
  expect(alanlar.map(({ key, figure }) => [key, figure.value, figure.status])).toEqual([
    ['odenenGeciciVergi', '33200', 'tahmini'],
    ['tevkifat', '16800', 'tahmini'],
  ]);
});

test('provisional tax paid lacks the quarter whose return has no amount', async () => {
  const { owner, companyId } = await office();
  // The second quarter calculates 200.000 without saying how much of it is payable, and no earlier
  // return explains the gap. Unlike a loss, that is an amount unknown, so the sum stops at 300.000
  // and the note names the quarter.
  for (const [quarter, totals] of [
    [1, { odenecekMinor: tl(300_000) }],
    [2, { hesaplananMinor: tl(200_000) }],
  ] as const)
    await owner.call('beyanname.kaydet', {
      companyId,
      kind: 'gecici',
      periodLabel: `2025-Q${quarter}`,
      status: 'verildi',
      source: 'elle',
      totals,
    });
  const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
  expect(alanlar.find(({ key }) => key === 'odenenGeciciVergi')?.figure).toMatchObject({
    value: '300000',
    status: 'kismi',
    note: expect.stringContaining('2025-Q2'),
  });
});

test('a doubt about a month’s VAT outlives the return that was made of it, until that has amounts of its own', async () => {
  const { core, owner, companyId, saveVat } = await office();
  core.setNow('2026-02-20T09:00:00.000Z');
  const satislar = [{ oranTuru: 'genel' as const, matrahMinor: tl(1_000_000) }];
  // January doesn't say what it took over, and there is no December to ask. The return made of it
  // inherits this uncertainty together with the amounts.
  const { id } = await saveVat({ mod: 'donem', donem: '2026-01', satislar, indirilecekKdvMinor: tl(90_000) });
  const filed = await owner.call('beyanname.hesaptanTuret', { taxCalculationId: id, status: 'verildi' });
  const doubt = async () =>
    (await owner.call('vergiHesap.oneriler', { companyId, arac: 'kdv', donem: '2026-02' })).oncekiKdv?.kusur;
  expect(await doubt()).toContain('bilinmeyen');
  const { version, kind, periodLabel, totals } = filed;
  // The same totals are saved again by hand, under the same id. They are now the user's own
  // statement, which ends the doubt although no number has changed.
  const own = { companyId, id: filed.id, version, kind, periodLabel, totals, status: 'verildi' } as const;
  await owner.call('beyanname.kaydet', own);
  expect(await doubt()).toBeNull();
});

test('a saved calculation opens with its result, and books without a journal are proposed no entries, nor what the law keeps from them', async () => {
  const { books, owner, companyId, saveVat } = await office();
  const company = { code: 'BAK', name: 'Bakkal', companyType: 'SAHIS', bookType: 'isletme' } as const;
  const shop = saveWithHistory(companies, company, books.repo).id;
  const girdi = { mod: 'islem', hesapTarihi: '2025-12-05', tutarMinor: tl(77), oranTuru: 'genel' } as const;
  // One transaction for two sets of books. The company with a balance sheet gets entries of
  // several lines; the shop with a simple book gets a titled block without lines, which tells it
  // that there is nothing to post.
  const [ofCompany, ofShop] = await Promise.all(
    [companyId, shop].map((id) => owner.call('vergiHesap.kdv', { companyId: id, girdi })),
  );
  expect(ofCompany?.journal?.[0]?.lines.length).toBeGreaterThan(1);
  expect(ofShop?.journal).toMatchObject([{ title: 'Kayıt önerisi yok', lines: [] }]);
  const asset = { ad: 'Tezgâh', elleOmur: 5, maliyetMinor: tl(100), iktisapTarihi: '2025-02-03' } as const;
  // Declining depreciation is open only to those who keep a balance sheet. The same asset brings
  // no warning for the company and exactly one for the shop.
  const declining = async (id: string) =>
    owner.call('vergiHesap.amortisman', {
      companyId: id,
      girdi: { yil: 2025, varliklar: [{ ...asset, yontem: 'azalan' }] },
    });
  expect([(await declining(companyId)).uyarilar, (await declining(shop)).uyarilar]).toEqual([
    [],
    [expect.stringContaining('yalnız bilanço esasına göre')],
  ]);
  const { id } = await saveVat(girdi);
  const { degerlendirme } = await owner.call('degerlendirme.getir', {
    code: VERGI_ARAC_RAPOR_KODLARI.kdv,
    params: { kayit: id },
  });
  // The assessment has no level, and its verdict is the summary that the calculator itself gave,
  // as registerSonucOzeti arranges it. Comparing with a separate calculation shows that saving
  // changes nothing in the sentence.
  expect(degerlendirme).toMatchObject({ duzey: null, yargi: ofCompany?.ozet });
});

test('a saved calculation prints as it was saved, with the company’s accounts, for those who reach the company', async () => {
  const { core, books, owner, companyId } = await office();
  const hesap = {
    arac: 'damga',
    girdi: { hesapTarihi: '2026-03-16', kagitKodu: 'MUKAVELE', tutarMinor: tl(1_000_000) },
  } as const;
  const { id } = await owner.call('vergiHesap.kaydet', { companyId, title: 'Sözleşme', hesap });
  const everybodys = await owner.call('vergiHesap.kaydet', { title: 'Taslak', hesap });
  // The preference is saved for the company after both calculations. Prints take the accounts from
  // today's settings and the amounts from the saved result, so the company's document names the
  // marketing account, while the one of nobody keeps the general one.
  await owner.call('muhasebe.tercihKaydet', { companyId, key: 'giderYeri', value: '760' });
  const text = await reportText(owner, 'vergi.damga-vergisi', { kayit: id });
  for (const part of ['%0,948', '9.480,00', 'Pazarlama']) expect(text).toContain(part);
  expect(await reportText(owner, 'vergi.damga-vergisi', { kayit: everybodys.id })).toContain('Genel Yönetim');
  // The id is valid, but of another tool. The definition compares the kind first and refuses in
  // the words of its own report.
  await expect(reportText(owner, 'vergi.kdv', { kayit: id })).rejects.toThrow(
    'Bu kimlikle kayıtlı bir KDV Hesabı bulunamadı.',
  );

  const offered = async (code: string) =>
    (await owner.call('rapor.catalog', {})).find((report) => report.code === code)?.params[0]?.options;
  expect(await offered('vergi.damga-vergisi')).toEqual([
    { value: everybodys.id, label: 'Taslak · 15.01.2026' },
    { value: id, label: 'Sözleşme · ADA · 15.01.2026' },
  ]);
  expect(await offered('vergi.kdv')).toEqual([]);

  // With no path queued the file dialog counts as cancelled, which is an ordinary answer and not
  // an error.
  expect(await owner.call('vergiHesap.pdf', { id })).toEqual({ status: 'iptal' });
  const path = join(testFolder(), 'damga.pdf');
  core.shell.picks.push([path]);
  expect(await owner.call('vergiHesap.pdf', { id })).toMatchObject({ status: 'ok', report: { companyId } });
  // latin1 maps each byte to one character, so the start of the binary file can be matched as
  // text.
  expect(readFileSync(path, 'latin1')).toMatch(/^%PDF/);
  expect(core.shell.asked.files.at(-1)?.defaultPath).toMatch(/ADA Damga Vergisi.* 16\.03\.2026_/);

  // Cuts the stored result off in the middle. Printing must ask for the calculation to be saved
  // again rather than work it out anew in silence.
  saveWithHistory(taxCalculations, { id: everybodys.id, version: 1, resultJson: '{"arac":' }, books.repo);
  await expect(owner.call('vergiHesap.pdf', { id: everybodys.id })).rejects.toThrow(
    'hesabı yeniden kaydedin',
  );
  expect(await owner.call('vergiHesap.liste', { limit: 1, offset: 1 })).toMatchObject({
    total: 2,
    rows: [{ id, periodLabel: '2026-03-16' }],
  });

  const other = books.company('BORA').id;
  const can = books.company('CAN').id;
  // This user reaches only BORA. He sees the calculation that belongs to nobody, whose result is
  // unreadable by now and therefore null, but not the one of the first company, not even by its id
  // through a report.
  const stranger = await core.signedIn('yonetici', { allCompanies: false, companyIds: [other] });
  expect(await stranger.call('vergiHesap.liste', {})).toMatchObject({
    total: 1,
    rows: [{ title: 'Taslak', result: null }],
  });
  await expect(reportText(stranger, 'vergi.damga-vergisi', { kayit: id })).rejects.toMatchObject({
    code: 'YETKI_YOK',
  });
  // Related parties are proposed from the companies that a user may see. His only one is the
  // company in question, so the list is empty and gives no other name away.
  expect(
    (await stranger.call('vergiHesap.oneriler', { companyId: other, arac: 'transferFiyat' }))
      .iliskiliAdaylari,
  ).toEqual([]);
  const change = { id: can, version: 1, status: 'kapali', reason: 'Tasfiye bitti' } as const;
  await owner.call('companies.setStatus', change);
  const relatedIn = async (yil: number) =>
    (await owner.call('vergiHesap.oneriler', { companyId: other, arac: 'transferFiyat', yil }))
      .iliskiliAdaylari?.length;
  // CAN was closed in 2026. It remains a candidate for that year, in which dealings are possible,
  // and drops out for 2027, which leaves one of the two.
  expect([await relatedIn(2026), await relatedIn(2027)]).toEqual([2, 1]);
});

test('a partner’s dollars bear no interest in lira', async () => {
  const { books, owner, companyId } = await office();
  const days = { periodStart: '2025-01-01', periodEnd: '2025-12-31' };
  const { id: batchId } = books.ledger(companyId, 0, { ...days, currency: 'USD' });
  const { muavinler } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'adat' });
  // The ledger isn't proposed at all, since lira interest on a dollar balance would be
  // meaningless. Naming its batch directly has to fail with the currency as the reason, as a
  // stored input could still point to it.
  expect(muavinler).toEqual([]);
  const muavin = { yil: 2025, hesapGrubu: '131', batchId };
  const girdi = { kaynak: 'muavin', muavin, yon: 'ortaklardanAlacak' } as const;
  await expect(owner.call('vergiHesap.adat', { companyId, girdi })).rejects.toThrow('USD cinsindendir');
});

test('adat from a ledger counts only the days on the chosen side', async () => {
  const { books, owner, companyId } = await office();
  const periodId = books.period(companyId, 2025).id;
  const { id } = books.ledger(companyId, 0, { periodId, periodStart: '2025-01-01', periodEnd: '2025-12-31' });
  const entry = (accountCode: string, txDate: string, debit: number, credit: number) => ({
    rowNo: 1,
    accountCode,
    txDate,
    debitMinor: tl(debit),
    creditMinor: tl(credit),
  });
  // The partner owes 100.000 from January; a payment of 200.000 on 1 July turns that into a debt
  // of 100.000 to him. The entries on 120 and 231 belong to other groups and must not enter the
  // calculation for 131.
  insertLedgerEntries(books.db, id, [
    entry('131.01', '2025-01-01', 100_000, 0),
    entry('131.01', '2025-07-01', 0, 200_000),
    entry('120', '2025-01-01', 5, 0),
    entry('231', '2025-01-01', 1_000_000, 0),
  ]);
  const girdi = {
    kaynak: 'muavin',
    muavin: { yil: 2025, hesapGrubu: '131' },
    emsalKaynagi: 'elle',
    yillikFaizOrani: '0.5',
  } as const;
  const owed = await owner.call('vergiHesap.adat', {
    companyId,
    girdi: { ...girdi, yon: 'ortaklardanAlacak' },
  });
  const owing = await owner.call('vergiHesap.adat', { companyId, girdi: { ...girdi, yon: 'ortaklaraBorc' } });
  // Each direction takes its own days of the year at 50 %: 181 days give 100.000 × 0,5 × 181 / 365
  // = 24.794,52 and 184 days 25.205,48. Together that is the 50.000 of a whole year, so no day is
  // lost or counted twice.
  expect([valueIn(owed, 'toplamFaiz'), valueIn(owing, 'toplamFaiz')]).toEqual(['24794.52', '25205.48']);
  expect(owed.uyarilar.join()).toContain('184 gün ters yöndeydi');
  // The central bank changed its rate three times that year; the customers' report takes the last one for all of it.
  const legal = {
    kaynak: 'muavin',
    muavin: { yil: 2025, hesapGrubu: '231' },
    yon: 'ortaklardanAlacak',
  } as const;
  const daily = await owner.call('vergiHesap.adat', { companyId, girdi: legal });
  expect(valueIn(daily, 'toplamFaiz')).toBe('444910.96');
  const asked = { companyId, periodId, year: 2025, accountPrefix: '231', ratePercent: null };
  // The calculator follows each change of the rate, while the report applies one rate to the year:
  // 397.500 on 1.000.000 are 39,75 %. The two differ on purpose, and the report marks its figure
  // as an estimate.
  expect((await owner.call('musteri.adatReport', asked)).report?.totalInterest).toMatchObject({
    value: '397500',
    status: 'tahmini',
  });
  // The rate is one for lira.
  insertLedgerEntries(books.db, id, [
    { ...entry('231.02', '2025-01-01', 500_000, 0), accountName: 'Deniz A.Ş. (10.000 EUR)' },
  ]);
  const ofAll = await owner.call('vergiHesap.adat', { companyId, girdi: legal });
  expect(ofAll.uyarilar.join()).toContain('Dövizli görünen hesap: 231.02');
  const atOwnRate = {
    ...legal,
    emsalKaynagi: 'elle',
    yillikFaizOrani: '0.08',
    emsalDayanagi: 'Kredi',
  } as const;
  expect((await owner.call('vergiHesap.adat', { companyId, girdi: atOwnRate })).uyarilar).toEqual([]);
  // A ledger belongs to a company. Without one the input is refused, with the error tied to the
  // field companyId.
  await expect(
    owner.call('vergiHesap.adat', { girdi: { ...girdi, yon: 'ortaklaraBorc' } }),
  ).rejects.toMatchObject({ details: { issues: [{ path: 'companyId' }] } });
});

test('saved interest on a partner’s debt hears of a repayment that was booked later', async () => {
  const { books, owner, companyId } = await office();
  const periodId = books.period(companyId, 2025).id;
  // Counts the uploads, so that each ledger is created under a number of its own.
  let uploads = 0;
  const load = (...entries: (readonly [txDate: string, debit: number, credit: number])[]) => {
    const days = { periodStart: '2025-01-01', periodEnd: '2025-12-31' };
    const { id } = books.ledger(companyId, uploads++, { periodId, ...days });
    insertLedgerEntries(
      books.db,
      id,
      entries.map(([txDate, debit, credit], at) => ({
        rowNo: at + 1,
        accountCode: '131.01',
        txDate,
        documentNo: `F${at}`,
        debitMinor: tl(debit),
        creditMinor: tl(credit),
      })),
    );
  };
  load(['2025-01-01', 400_000, 0]);
  const girdi = {
    kaynak: 'muavin' as const,
    muavin: { yil: 2025, hesapGrubu: '131' },
    yon: 'ortaklardanAlacak' as const,
    emsalKaynagi: 'elle' as const,
    yillikFaizOrani: '0.5',
  };
  const hesap = { arac: 'adat' as const, girdi };
  const { id } = await owner.call('vergiHesap.kaydet', { companyId, title: 'Ortak', hesap });
  const outdated = async () => (await owner.call('vergiHesap.getir', { id })).outdated;
  expect(await outdated()).toBeNull();
  // The second upload covers the same year again. It repeats the opening debt of 400.000 under the
  // same document number and adds a repayment of 300.000 in April, after which less interest
  // accrues than was saved.
  load(['2025-01-01', 400_000, 0], ['2025-04-01', 0, 300_000]);
  expect(await outdated()).toMatch(/idi, bugün/);
});

test('certificates take the earnings in their order; only the old one lowers the minimum tax', async () => {
  const { books, owner, companyId } = await office();
  const certificate = (
    certificateNo: string,
    issueDate: string,
    lira: number,
    discountRate: string,
    used = 0,
  ) =>
    saveWithHistory(
      incentiveCertificates,
      {
        companyId,
        certificateNo,
        applicationDate: issueDate,
        issueDate,
        investmentMinor: tl(lira),
        contributionRate: '0.3',
        discountRate,
        regime: '9903',
        usedContributionMinor: tl(used),
      },
      books.repo,
    ).id;
  // Certificate A earns 30 % of 10.000.000 = 3.000.000, of which 2.400.000 are used and 600.000
  // left. B earns 6.000.000 and hasn't used any. Their dates put them under different rules for
  // the minimum tax.
  const [old, recent] = [
    certificate('A', '2023-04-03', 10_000_000, '0.7', 2_400_000),
    certificate('B', '2026-02-10', 20_000_000, '0.6'),
  ];
  // B is listed first but has priority 2, and A comes without one. The result has to begin with A
  // all the same, so the order of this list may not decide.
  const girdi: YazilanGirdi<'indirimliKv'> = {
    yil: 2026,
    donem: '2026',
    senaryo: 'projeksiyon',
    kurumlar: { ticariBilancoKariMinor: tl(24_000_000) },
    donemKazanci: { yatirimMinor: tl(9_000_000), digerMinor: tl(15_000_000) },
    belgeler: [{ belgeId: recent, oncelik: 2, yatirimDonemi: true }, { belgeId: old }],
  };
  const calculate = (change: Partial<YazilanGirdi<'indirimliKv'>>, forCompany = companyId) =>
    owner.call('vergiHesap.indirimliKv', {
      companyId: forCompany,
      girdi: { ...girdi, ...change },
    });

  // A yields 25 % × 70 % = 17,5 % and needs 3.428.571,43 of the investment's earnings for its
  // 600.000. B yields 15 % on the remaining 5.571.428,57, which is 835.714,29, and 2.250.000 on
  // the other 15.000.000. In all 3.685.714,29 come off the tax of 6.000.000. The minimum tax is
  // 2.400.000, lowered only by A's 600.000.
  const both = await calculate({});
  expect(['kullanilanKatki', 'odenecekAsgariKv', 'odenecekKv'].map((key) => valueIn(both, key))).toEqual([
    '3685714.29',
    '1800000',
    '2314285.71',
  ]);
  // A is used up. B has given 835.714,29 + 2.250.000 of its 6.000.000 and keeps 2.914.285,71.
  expect(both.indirimliKv?.belgeler).toMatchObject([
    { belgeNo: 'A', yatirimKullanimMinor: tl(600_000), digerKullanimMinor: 0, kalanMinor: 0 },
    { belgeNo: 'B', digerKullanimMinor: tl(2_250_000), kalanMinor: tl(2_914_285.71) },
  ]);
  expect(both.journal?.[0]?.lines[0]).toMatchObject({ account: '691', debit: tl(2_314_285.71) });

  const { id } = await owner.call('vergiHesap.kaydet', {
    companyId,
    title: 'Plan',
    hesap: { arac: 'indirimliKv', girdi },
  });
  expect(await reportText(owner, VERGI_ARAC_RAPOR_KODLARI.indirimliKv, { kayit: id })).toContain(
    'Bu kayıt projeksiyondur',
  );

  // Here the minimum tax decides. 4.000.000 are taxable, so the tax is 1.000.000 and B takes off
  // 600.000, which would leave 400.000. The minimum of 10 % is reckoned on 5.000.000, because the
  // exempt 1.000.000 doesn't lower it, and 500.000 have to be paid.
  const smallBase = await calculate({
    donem: '2026-Q2',
    belgeler: [{ belgeId: recent, yatirimDonemi: true }],
    kurumlar: { ticariBilancoKariMinor: tl(5_000_000), asgaridenDusulemeyenIstisnalarMinor: tl(1_000_000) },
  });
  expect([
    valueIn(smallBase, 'kullanilanKatki'),
    valueIn(smallBase, 'odenecekKv'),
    smallBase.journal,
  ]).toEqual(['600000', '500000', undefined]);

  // The certificate claims one lira more of investment earnings than the 9.000.000 that the period
  // has. No tax is shown then, and the certificate is left out, rather than cutting the claim down
  // unasked.
  const blocked = await calculate({ belgeler: [{ belgeId: recent, yatirimKazanciMinor: tl(9_000_001) }] });
  expect([
    valueIn(blocked, 'odenecekKv'),
    blocked.bilgiler.ortakTavan,
    blocked.indirimliKv?.belgeler[0]?.dahil,
  ]).toEqual([null, 'asildi', false]);
  await expect(calculate({}, books.company('BORA').id)).rejects.toThrow('bu şirkete ait değil');
});

test('a year’s corporate tax is offered what the program’s own records take off it', async () => {
  const { owner, companyId } = await office();
  // 300.000 of research deduction are carried in by hand from the year before. As long as the
  // period isn't finalised it is a draft, and the first check shows that nothing of it is offered.
  const research = await owner.call('argeInd.donemKaydet', {
    companyId,
    deductionKind: 'arge',
    fiscalYear: 2025,
    periodFrom: '2025-01-01',
    periodTo: '2025-12-31',
    profitMinor: tl(900_000),
    carryInManualMinor: tl(300_000),
    priorSpendManualMinor: 0,
  });
  const offered = async (arac: 'kurumlar' | 'indirimliKv') =>
    (await owner.call('vergiHesap.oneriler', { companyId, arac, yil: 2025 })).alanlar.map(
      ({ key, figure }) => `${key} ${figure.value}`,
    );
  expect(await offered('kurumlar')).toEqual([]);

  await owner.call('argeInd.donemKesinlestir', {
    companyId,
    id: research.id,
    version: research.version,
    finalize: true,
  });
  // Two certificates alike but for the day of issue, on either side of August 2024. The bases used
  // are 100.000 and 200.000, so that the amounts show which of the two went into which field.
  for (const issueDate of ['2024-03-01', '2024-09-01']) {
    const { id: certificateId } = await owner.call('tesvik.certificateAdd', {
      companyId,
      certificateNo: issueDate,
      investmentMinor: tl(1_000_000),
      contributionRate: '0.3',
      discountRate: '0.6',
      applicationDate: '2024-02-01',
      issueDate,
    });
    await owner.call('tesvik.spendingAdd', {
      companyId,
      certificateId,
      spentOn: '2024-10-03',
      amountMinor: tl(500_000),
      kind: 'makine',
      tags: ['vergi'],
    });
    await owner.call('tesvik.useAdd', {
      companyId,
      certificateId,
      period: '2025',
      source: 'yatirim',
      taxableBaseMinor: tl(issueDate < '2024-08' ? 100_000 : 200_000),
    });
  }
  // Two filed returns give 14.000. The third is a draft, whose 7.000 must not be added.
  for (const [periodLabel, status] of [
    ['2025-Q1', 'verildi'],
    ['2025-Q2', 'verildi'],
    ['2025-Q3', 'taslak'],
  ] as const)
    await owner.call('beyanname.kaydet', {
      companyId,
      kind: 'gecici',
      periodLabel,
      status,
      source: 'elle',
      totals: { odenecekMinor: tl(7_000) },
    });
  // Carried over from 2024 at 25,49 % more.
  const both = ['asgaridenDusulebilirIstisnalar 376470', 'odenenGeciciVergi 14000'];
  // The tool for reduced tax works the certificates out itself and is offered only the deduction,
  // 300.000 × 1,2549, and the tax paid. The plain corporate tax also gets what the certificates
  // spare: 15 % of 100.000 and of 200.000.
  expect(await offered('indirimliKv')).toEqual(both);
  // 15 points off the rate of 25 %.
  expect(await offered('kurumlar')).toEqual([
    both[0],
    'eskiTesvikIndirimliKvAlinmayanVergi 15000',
    'yeniTesvikAlinmayanVergi 30000',
    both[1],
  ]);
});

// Columns are the deduction, the fiscal year of the first period and the days of both periods.
// Where two periods share 2025, the 1.000 are raised once to 1.254,90; the first takes 900 and the
// second the other 354,90. Where the first belongs to 2024, only the second counts: the 539,30
// that the first left, raised by 25,49 %, give 676,77.
test.each([
  ['1254.9', 2025, '2025-01-01', '2025-06-30', '2025-07-01', '2025-12-31'],
  ['676.77', 2024, '2024-07-01', '2025-06-30', '2025-07-01', '2026-06-30'],
])(
  'calculator and adviser’s file have one research deduction of 2025: %s (from %i on)',
  async (used, first, ...days) => {
    const { owner, companyId } = await office();
    for (const [index, fiscalYear] of [first, 2025].entries()) {
      // The days come as one flat list, two for each period, so the index times 2 finds the pair.
      const [periodFrom = '', periodTo = ''] = days.slice(index * 2);
      const { id, version } = await owner.call('argeInd.donemKaydet', {
        companyId,
        deductionKind: 'arge',
        fiscalYear,
        periodFrom,
        periodTo,
        partialReason: 'Mali yıl değişti',
        profitMinor: tl(900),
        priorSpendManualMinor: 0,
        carryInManualMinor: tl(1_000),
      });
      await owner.call('argeInd.donemKesinlestir', { companyId, id, version, finalize: true });
    }
    const { alanlar } = await owner.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
    expect(alanlar.map(({ figure }) => figure.value)).toEqual([used]);
    const file = { companyId, title: '2025', taxKind: 'KV', year: 2025, phase: 'hazirlik' } as const;
    const { id } = await owner.call('ymm.dosyaKaydet', file);
    const { items } = await owner.call('ymm.dosyaDetay', { companyId, id });
    // Calculator and adviser's file reach the amount by different ways. This ties them together,
    // so that a change of the rule in one place can't go unnoticed in the other.
    expect(items.find(({ kalemId }) => kalemId === 'b2')?.result.amountMinor).toBe(tl(Number(used)));
  },
);

test('legal values that nobody has entered yet are listed by their names', async () => {
  const { owner } = await office();
  // Asks for a day at the start of 2027, for which some values aren't recorded. The first check
  // makes sure that there are such gaps, as otherwise the second would hold without having tested
  // a single one of them.
  const listed = await owner.call('vergiHesap.parametreDurumu', { arac: 'mtv', tarih: '2027-01-01' });
  expect(listed.filter(({ durum }) => durum === 'yok').length).toBeGreaterThan(0);
  expect(listed.filter(({ name }) => !name)).toEqual([]);
});
