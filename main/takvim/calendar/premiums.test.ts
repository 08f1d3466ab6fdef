/*
 * Checks which months' social security premiums are held to be unpaid, part paid, late or paid
 * twice. Payments come from the cash flow, from bank statements or from a ledger, while filed
 * `muhtasar` returns tell of tax and wages. The results are read either from the alerts that
 * `scanTaxCalendarAlerts` stores or from the rows and `overpaid` messages of `uyum.takvim`. The
 * payments must be loaded before a scan or a calendar call. Months are recognised by matching the
 * Turkish texts, so a change of wording there breaks these tests.
 */
import { expect, test } from 'vitest';
import { systemContext } from '../../db/history/save.ts';
import { listUnresolvedAlerts } from '../../testing/open-alerts.ts';
import { testCore } from '../../testing/test-core.ts';
import { importLedger } from '../../testing/test-customers.ts';
import { statementsOf } from '../../testing/test-statements.ts';
import { scanTaxCalendarAlerts } from './alerts.ts';

const TODAY = '2027-03-10';
/**
 * The default payment days, by the same index as `MONTHS`: September's premium on 30 October,
 * January's on 1 March. The returns further down also use them as filing dates.
 */
const DUE = ['2026-10-30', '2026-11-30', '2026-12-31', '2027-02-01', '2027-03-01'];
const MONTHS = ['2026-09', '2026-10', '2026-11', '2026-12', '2027-01'];
const BOTH = [12_000, 8_000];

// The columns are the sums paid per month, what is told, the tax withheld per month, the wages on
// each return, another payment day for November's premium, and the title of a tax paid in January.
// A trailing “?” marks the milder severity. Against a usual 30,000, a payment of 14,000 is told as
// partial, but 21,000 is not. Nor is 14,000 when the withheld tax falls by half too, from 5,000 to
// 2,500. A later 16,300 completes it, and one payment of 61,000 covers two months.
test.each<
  [
    string,
    number[][],
    string[],
    withheld?: number[],
    wages?: number,
    novemberPaidOn?: string,
    december?: string,
  ]
>([
  ['every month', [[30_000], [30_000], [30_000], [30_000], [30_000]], []],
  ['but for December', [[30_000], [30_000], [30_000], [], [30_000]], ['Aralık 2026']],
  ['in December for one of two places', [BOTH, BOTH, BOTH, [12_000], BOTH], ['Aralık 2026 yalnız 12.000,00']],
  ['in one month of the season', [[], [], [30_000], [], []], []],
  ['for December together with January’s', [[30_000], [30_000], [30_000], [], [61_000]], []],
  // Taxes were still paid since.
  ['until November', [[30_000], [30_000], [30_000], [], []], ['Aralık 2026']],
  ['until the staff left', [[30_000], [30_000], [30_000], [], []], [], [5_000, 5_000, 5_000, 0, 0]],
  [
    'until all but one at the minimum wage left',
    [[30_000], [30_000], [30_000], [], []],
    ['Aralık 2026?'],
    [5_000, 5_000, 5_000, 0, 0],
    33_030,
  ],
  [
    'until only a rent bore tax',
    [[30_000], [30_000], [30_000], [], []],
    ['Aralık 2026?'],
    [5_000, 5_000, 5_000, 3_000, 3_000],
  ],
  // Nothing is withheld of the minimum wage.
  ['until November', [[30_000], [30_000], [30_000], [], []], ['Aralık 2026?'], [0, 0, 0, 0, 0]],
  ['but for December', [[30_000], [30_000], [30_000], [], [30_000]], ['Aralık 2026'], [0, 0, 0, 0, 0]],
  // Each return tells of the same wages.
  ['until October', [[30_000], [30_000], [], [], []], ['Kasım 2026'], [5_000, 5_000, 5_000, 5_000, 5_000]],
  ['until October', [[], [30_000], [], [], []], ['Kasım 2026?'], [5_000, 5_000, 5_000, 5_000, 5_000]],
  [
    'for December together with November’s',
    [[30_000], [30_000], [61_000], [], [30_000]],
    [],
    [],
    0,
    '2027-01-04',
  ],
  [
    'but for December, whose tax was paid as “MUHSGK Aralık”',
    [[30_000], [30_000], [30_000], [], [30_000]],
    ['Aralık 2026'],
    [5_000, 5_000, 5_000, 5_000, 5_000],
    0,
    '',
    'MUHSGK Aralık',
  ],
  [
    'in December by half, with the same staff',
    [[30_000], [30_000], [30_000], [14_000], [30_000]],
    ['Aralık 2026 yalnız 14.000,00?'],
    [5_000, 5_000, 5_000, 5_000, 5_000],
  ],
  [
    'in November and December by half, with the same staff',
    [[30_000], [30_000], [14_000], [14_000], [30_000]],
    ['Kasım 2026 yalnız 14.000,00?', 'Aralık 2026 yalnız 14.000,00?'],
    [5_000, 5_000, 5_000, 5_000, 5_000],
  ],
  [
    'in December by half, with less staff',
    [[30_000], [30_000], [30_000], [14_000], [30_000]],
    [],
    [5_000, 5_000, 5_000, 2_500, 5_000],
  ],
  // No return tells of the staff.
  [
    'in December by half',
    [[30_000], [30_000], [30_000], [14_000], [30_000]],
    ['Aralık 2026 yalnız 14.000,00?'],
  ],
  ['in December by half and the rest later', [[30_000], [30_000], [30_000], [14_000], [30_000, 16_300]], []],
  ['in December less by some days', [[30_000], [30_000], [30_000], [21_000], [30_000]], []],
])('premiums of the staff that were paid %s', async (...row) => {
  // Without `withheld` no return is filed at all, which differs from a row of zeros: those file
  // returns that withhold nothing. An empty `late` means the usual day.
  const [, paid, told, withheld = [], wages = 0, late = '', december] = row;
  const core = await testCore({ now: `${TODAY}T09:00:00.000Z`, seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  // Creates the payment as planned and then marks it as settled on its due date, since creating it
  // does not yet say that it was paid.
  const pay = async (title: string, dueDate: string, lira: number) => {
    const fields = { companyId, kind: 'odeme', source: 'vergi', title, dueDate } as const;
    const payment = await owner.call('cashflowItems.create', { ...fields, amountMinor: lira * 100 });
    await owner.call('cashflowItems.setStatus', { ...payment, status: 'gerceklesti', settledOn: dueDate });
  };
  // Index 2 is November, the one month whose day a row can move. Paid on 4 January, its 61,000
  // comes after December has ended and can stand for two months. An empty list pays nothing for
  // its month.
  for (const [month, amounts] of paid.entries())
    for (const lira of amounts) await pay('SGK primi', (month === 2 && late) || (DUE[month] ?? ''), lira);
  // A tax is paid on 1 March in each row, so the payments on record go on even where the premiums
  // stop in November.
  await pay('Ocak KDV', '2027-03-01', 5_000);
  if (december) await pay(december, '2027-01-26', 5_000);
  for (const [month, lira] of withheld.entries()) {
    const filed = {
      companyId,
      kind: 'muhtasar',
      periodLabel: MONTHS[month] ?? '',
      status: 'verildi',
    } as const;
    await owner.call('beyanname.kaydet', {
      ...filed,
      filedAt: DUE[month],
      totals: { odenecekMinor: lira * 100, matrahMinor: wages * 100 },
    });
  }
  // The scan stores its alerts in the database, from which they are then read. Its context has the
  // same day as the core's clock.
  const repo = systemContext(core.database.db, `${TODAY}T09:00:00.000Z`);
  scanTaxCalendarAlerts(repo, TODAY);
  const alerts = listUnresolvedAlerts(repo.db, ['vade']).filter(({ title }) =>
    /prim(i|inin .*) ödenme(miş|di)/.test(title),
  );
  // Takes the month before “dönemi” and, for a part payment, “yalnız” with its sum, giving for
  // example “Aralık 2026 yalnız 12.000,00”. The final `\d` keeps punctuation after the sum out.
  const toldOf = (body: string) => body.match(/\p{L}+ 202\d(?= dönemi)|yalnız [\d.,]+\d/gu)?.join(' ');
  const asks = (severity: string) => (severity === 'uyari' ? '?' : '');
  expect(alerts.map(({ body, severity }) => `${toldOf(body ?? '')}${asks(severity)}`)).toEqual(told);
});

// Each movement is of 15,000. On 2 November it is taken for September's premium and leaves
// October's open, unless 30,500 follows on 31 December, enough for October's and November's
// together. With payments on 2 November and 31 December around it, one on 9 December is October's,
// paid late. A bank fee or a BAĞ-KUR premium settles nothing, even with 10/2026 in its text.
test.each<[string, boolean, others?: string[], loadedOn?: string]>([
  [
    '09.12.2026;SGK PRİM TAHSİLATI',
    true,
    ['02.11.2026;SGK PRİM TAHSİLATI;-15000', '31.12.2026;SGK PRİM TAHSİLATI;-15000'],
    '2027-01-08',
  ],
  ['27.11.2026;SGK PRİM TAHSİLATI 10/2026', true],
  ['30.11.2026;SGK PRİM TAHSİLATI', true],
  ['02.11.2026;SGK PRİM TAHSİLATI', false],
  // November's and October's in one sum.
  ['02.11.2026;SGK PRİM TAHSİLATI', true, ['31.12.2026;SGK PRİM TAHSİLATI;-30500'], '2027-01-08'],
  ['27.11.2026;SGK PRİM TAHSİLAT MASRAFI 10/2026', false],
  ['27.11.2026;BAĞ-KUR PRİM TAHSİLATI 10/2026', false],
])('October’s premium beside the movement “%s” is settled: %s', async (movement, isSettled, ...beside) => {
  // The default interest line of 30 November makes the statement reach October's due day even when
  // the movement itself is earlier.
  const [others = ['30.11.2026;FAİZ;10'], loadedOn = '2026-12-03'] = beside;
  const core = await testCore({ now: '2026-11-10T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  // The tasks of a period are offered for a client with a recorded obligation, so both are saved
  // before the candidates are read.
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId, startedOn: '2026-10-01' });
  await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'SGK primi' });
  const { candidates } = await owner.call('ofis.donemIsleri', { companyId });
  // October's premium is due on 30 November, and its candidate alone becomes a task. That is why a
  // single `isSettled` is expected at the end.
  const due = candidates.filter(({ dueDate }) => dueDate === '2026-11-30');
  await owner.call('ofis.takvimdenIsOlustur', {
    items: due.map(({ calendarId }) => ({ clientId, calendarId })),
  });
  // The statement is loaded after the task was created, so the task has to pick up the payment
  // later.
  await statementsOf(core, owner, companyId, [[loadedOn, `${movement};-15000`, ...others]]);
  const { items } = await owner.call('ofis.donemIsleri', { companyId, from: '2026-10-01' });
  expect(items.map((item) => item.isSettled)).toEqual([isSettled]);
});

/**
 * Equal payments for September, October, December and January. The one of 31 December, which would
 * be November's, is left out.
 */
const PREMIUMS = ['30.10.2026', '30.11.2026', '01.02.2027', '01.03.2027'].map(
  (day) => `${day};SGK PRİM TAHSİLATI;-28650,40`,
);

// Each statement is its loading day followed by its lines. A missing premium is told only if the
// statements show that it was not paid: a later payment of 29,100 or 30,300, somewhat more than
// the usual 28,650.40, counts as November's. Where 31 December lies in a gap between two
// statements, or instalments for 11/2026 are found, the user is asked instead of told.
test.each<[string, string[][], told: number, asked?: string]>([
  ['alone', [[TODAY, ...PREMIUMS]], 1],
  ['beside the owner’s own premium', [[TODAY, ...PREMIUMS, '31.12.2026;BAĞ-KUR PRİM TAHSİLATI;-9000']], 1],
  ['and that month’s a week late', [[TODAY, ...PREMIUMS, '08.01.2027;SGK PRİM TAHSİLATI;-29100']], 0],
  ['and that month’s two months late', [[TODAY, ...PREMIUMS, '12.02.2027;SGK PRİM TAHSİLATI;-30300']], 0],
  [
    'and that month’s two weeks late, before December’s day is loaded',
    [
      [
        '2027-02-04',
        ...PREMIUMS.slice(0, 2),
        '15.01.2027;SGK PRİM TAHSİLATI;-29180,43',
        '29.01.2027;FAİZ;10',
      ],
    ],
    0,
  ],
  [
    'without the statement of its days',
    [
      ['2026-12-04', ...PREMIUMS.slice(0, 2), '02.12.2026;FAİZ;10'],
      [TODAY, '03.01.2027;FAİZ;10', ...PREMIUMS.slice(2)],
    ],
    0,
    '31.12.2026 gününü içeren ekstresi yüklenmemiş',
  ],
  [
    'without December’s statement',
    [
      ['2026-12-04', ...PREMIUMS.slice(0, 2)],
      [TODAY, '04.01.2027;FAİZ;10', ...PREMIUMS.slice(2)],
    ],
    0,
    'Aralık 2026 ekstresi yüklenmemiş',
  ],
  [
    'and that month’s in instalments',
    [
      [
        TODAY,
        ...PREMIUMS,
        ...['20.01.2027', '19.02.2027'].map((day, at) => `${day};SGK TAKSİT ${at + 1}/4 11/2026;-7500`),
      ],
    ],
    0,
    'taksitle ödeniyor',
  ],
])('premiums but for November’s that the bank shows %s', async (_, statements, told, asked) => {
  const core = await testCore({ now: '2026-11-10T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  await statementsOf(core, owner, companyId, statements);
  const repo = systemContext(core.database.db, `${TODAY}T09:00:00.000Z`);
  scanTaxCalendarAlerts(repo, TODAY);
  const alerts = listUnresolvedAlerts(repo.db, ['vade']).filter(({ title }) =>
    /Kasım 2026.*primi/.test(title),
  );
  expect(alerts.filter(({ title }) => title.includes('ödenmemiş'))).toHaveLength(told);
  // Collects the reason given in each alert that asks whether the premium was paid. A body with
  // neither known reason puts `undefined` in the list, which makes the comparison fail instead of
  // passing unnoticed.
  const missing = alerts.flatMap(({ title, body }) =>
    title.endsWith('primi ödendi mi?')
      ? body?.match(/(?<=hesabının ).*yüklenmemiş|taksitle ödeniyor/)?.[0]
      : [],
  );
  expect(missing).toEqual(asked ? [asked] : []);
});

// The second 28,650.40 on 4 January is one too many. Two halves of 14,325.20 make up one premium
// and are not. In the last case `PREMIUMS` occurs twice, so each of the five months has two equal
// payments, and a pair is no sign of paying double.
test.each<[string, string[], told: number]>([
  ['twice', ['31.12.2026;SGK PRİM TAHSİLATI;-28650,40', '04.01.2027;SGK PRİM TAHSİLATI;-28650,40'], 1],
  ['in halves', ['28.12.2026;SGK PRİM TAHSİLATI;-14325,20', '31.12.2026;SGK PRİM TAHSİLATI;-14325,20'], 0],
  [
    'as each month for two places',
    [...PREMIUMS, ...['31.12.2026', '31.12.2026'].map((day) => `${day};SGK PRİM TAHSİLATI;-28650,40`)],
    0,
  ],
])('November’s premium that was paid %s', async (_, movements, told) => {
  const core = await testCore({ now: '2026-11-10T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  await statementsOf(core, owner, companyId, [[TODAY, ...PREMIUMS, ...movements]]);
  const { overpaid } = await owner.call('uyum.takvim', { companyId, year: 2026 });
  expect(overpaid).toHaveLength(told);
});

/** Before the next month's return is filed, and some days before that month's own last one. */
const TWO_WEEKS_LATE = ['17.11.2026', '15.12.2026', '15.01.2027', '16.02.2027', '16.03.2027', '15.04.2027'];
/**
 * Here a payment lies nearer to the next premium's due day than to its own: 27 November is 25 days
 * after 2 November, when September's was due, but three days before October's is. Taking the
 * nearest due day would shift the months by one.
 */
const FOUR_WEEKS_LATE = ['27.11.2026', '25.12.2026', '25.01.2027', '26.02.2027', '26.03.2027', '26.04.2027'];
/**
 * The sums go by the same index as the days, from September's premium to February's. They differ
 * from month to month and jump from 16,714.81 to 21,263.84 with January's, so equal sums cannot be
 * relied on to find a month's payment.
 */
const WITH_SURCHARGE = ['16397,85', '16530,66', '16480,25', '16714,81', '21263,84', '21297,14'];

// `unpaid` is an index into the days: 3 is December's premium, 5 is February's, and −1 matches
// none, so that nothing is left out.
test.each<[string, string[], unpaid: number, told: string[]]>([
  ['February’s by two weeks', TWO_WEEKS_LATE, 5, ['Şubat 2027']],
  ['February’s by four weeks', FOUR_WEEKS_LATE, 5, ['Şubat 2027']],
  ['December’s by two weeks', TWO_WEEKS_LATE, 3, ['Aralık 2026']],
  ['December’s by four weeks', FOUR_WEEKS_LATE, 3, ['Aralık 2026']],
  ['none by two weeks', TWO_WEEKS_LATE, -1, []],
  ['none by four weeks', FOUR_WEEKS_LATE, -1, []],
])('of premiums that are always paid late the unpaid one is told: %s', async (_, days, unpaid, told) => {
  // The scan runs three days after the statement was loaded.
  const today = '2027-05-08';
  const core = await testCore({ now: '2027-05-05T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  const taxes = ['2026-10', '2026-11', '2026-12', '2027-01', '2027-02', '2027-03', '2027-04'];
  // `taxes` holds the months of filing. Putting 2026-09 in front shifts the list by one, so the
  // return filed in October 2026 is September's.
  for (const [at, month] of taxes.entries())
    await owner.call('beyanname.kaydet', {
      companyId,
      kind: 'muhtasar',
      periodLabel: ['2026-09', ...taxes][at] ?? '',
      status: 'verildi',
      filedAt: `${month}-19`,
      totals: { odenecekMinor: 412_010 + at },
    });
  // The sums run from 4,120.10 to 4,120.16 and equal those of the returns above, where `at` adds
  // one kuruş each time. Each tax payment so fits one return alone.
  const paid = taxes.map(
    (month, at) => `26.${month.slice(5)}.${month.slice(0, 4)};MUHTASAR ÖDEMESİ;-4120,1${at}`,
  );
  // The unpaid one is skipped by its index and not removed beforehand, which keeps the later days
  // beside their own sums.
  const premiums = days.flatMap((day, at) =>
    at === unpaid ? [] : `${day};SGK PRİM TAHSİLATI;-${WITH_SURCHARGE[at]}`,
  );
  // The interest lines of 1 October and 30 April stretch the statement over the whole time, so a
  // missing premium cannot be put down to missing days.
  await statementsOf(core, owner, companyId, [
    ['2027-05-05', '01.10.2026;FAİZ;10', ...paid, ...premiums, '30.04.2027;FAİZ;10'],
  ]);
  const repo = systemContext(core.database.db, `${today}T09:00:00.000Z`);
  scanTaxCalendarAlerts(repo, today);
  const alerts = listUnresolvedAlerts(repo.db, ['vade']).filter(({ title }) => /primi ödenmemiş/.test(title));
  const monthOf = ({ title }: { title: string }) => title.match(/\p{L}+ 202\d(?= dönemi)/u)?.[0];
  expect(alerts.map(monthOf)).toEqual(told);
  // The calendar's rows say the same.
  const years = await Promise.all([2026, 2027].map((year) => owner.call('uyum.takvim', { companyId, year })));
  // Dates are compared as text: “2026-11-02” is greater than “2026-11”, so the premium due on 2
  // November is the first one included. A row without a known sum counts as open too, since only
  // an exact zero drops it.
  const open = years
    .flatMap(({ items }) => items)
    .filter(({ title, dueDate, unplannedMinor, isRepeat }) => {
      return (
        /^SGK/.test(title) && dueDate > '2026-11' && dueDate < today && !isRepeat && unplannedMinor !== 0
      );
    });
  // March's premium was due on 30 April and has no payment, so the calendar shows it as open. On 8
  // May no alert tells of it yet, as `told` above does not name it.
  expect(open.map(monthOf)).toEqual([...told, 'Mart 2027']);
});

/** The statements begin in September, when August's premium was due. */
test.each<[string, string[], told: string[]]>([
  ['August’s was forgotten', ['02.11.2026', '30.11.2026', '31.12.2026'], ['uyari Ağustos 2026']],
  [
    'August’s was late and September’s forgotten',
    ['14.10.2026', '30.11.2026', '31.12.2026'],
    ['kritik Eylül 2026'],
  ],
  ['August’s and October’s were late', ['16.10.2026', '02.11.2026', '16.12.2026', '31.12.2026'], []],
  ['each was some days early', ['25.09.2026', '26.10.2026', '25.11.2026', '25.12.2026'], []],
])('of the first premiums on record %s', async (_, days, told) => {
  const core = await testCore({ now: '2027-01-05T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  // Each return is filed on the 23rd of the following month, August's on 23 September. Their tax
  // is zero, so the statement needs no tax payments.
  for (const month of ['08', '09', '10', '11'])
    await owner.call('beyanname.kaydet', {
      companyId,
      kind: 'muhtasar',
      periodLabel: `2026-${month}`,
      status: 'verildi',
      filedAt: `2026-${String(Number(month) + 1).padStart(2, '0')}-23`,
      totals: { odenecekMinor: 0 },
    });
  // The sums rise by 210 each time, 44,313 then 44,523, so the payments cannot be told apart by a
  // fixed amount.
  const premiums = days.map((day, at) => `${day};SGK TAHSİLATI;-${44_313 + 210 * at}`);
  // Interest on 1 September and 31 December frames the payments. The statement therefore covers
  // the end of September, when August's premium was due, though no premium may appear there.
  await statementsOf(core, owner, companyId, [
    ['2027-01-05', '01.09.2026;FAİZ;10', ...premiums, '31.12.2026;FAİZ;10'],
  ]);
  const repo = systemContext(core.database.db, '2027-01-20T09:00:00.000Z');
  scanTaxCalendarAlerts(repo, '2027-01-20');
  const alerts = listUnresolvedAlerts(repo.db, ['vade']).filter(({ title }) => /primi öden/.test(title));
  // The severity is compared as well: a forgotten first premium on record gives a mere `uyari`,
  // while one missing after August's was paid is `kritik`.
  expect(
    alerts.map(({ severity, title }) => `${severity} ${title.match(/\p{L}+ 202\d(?= dönemi)/u)?.[0]}`),
  ).toEqual(told);
});

// A title naming both dues is not enough; the sum must exceed the tax. 3,121 + 20,482 makes 23,603
// and settles the premium too, whereas 3,121 is used up by the tax and leaves the premiums of all
// four months open.
test.each([
  ['MUHSGK', 20_482, ['Kasım 2026']],
  ['Vergi ve SGK', 20_482, ['Kasım 2026']],
  ['Muhtasar ve SGK primi', 20_482, ['Kasım 2026']],
  // That is what the return is called: its tax alone pays no premium.
  ['Muhtasar ve SGK', 0, ['Eylül 2026', 'Ekim 2026', 'Kasım 2026', 'Aralık 2026']],
])('“%s” of a tax of 3.121 and %i more pays the month’s premium, too', async (title, premium, open) => {
  const core = await testCore({ now: `${TODAY}T09:00:00.000Z`, seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  const names = ['Eylül', 'Ekim', 'Kasım', 'Aralık'];
  for (const [at, dueDate] of ['2026-10-26', '2026-11-26', '2026-12-28', '2027-01-26'].entries()) {
    const periodLabel = MONTHS[at] ?? '';
    const totals = { odenecekMinor: 3_121_00 };
    const filedAt = `${dueDate.slice(0, 7)}-19`;
    const filed = { companyId, kind: 'muhtasar', periodLabel, status: 'verildi', filedAt, totals } as const;
    await owner.call('beyanname.kaydet', filed);
    // November's return is saved but nothing is paid for it, so its premium is open in each row.
    if (at === 2) continue;
    const fields = { companyId, kind: 'odeme', source: 'vergi', dueDate } as const;
    const amountMinor = (3_121 + premium) * 100;
    const payment = { ...fields, title: `${title} ${names[at]}`, amountMinor };
    const item = await owner.call('cashflowItems.create', payment);
    await owner.call('cashflowItems.setStatus', { ...item, status: 'gerceklesti', settledOn: dueDate });
  }
  const years = await Promise.all([2026, 2027].map((year) => owner.call('uyum.takvim', { companyId, year })));
  // The window runs from the premium due on 2 November, September's, to December's on 1 February,
  // which gives exactly the four months of `names`.
  const unpaid = years
    .flatMap(({ items }) => items)
    .filter(({ dueDate, isRepeat }) => dueDate > '2026-11' && dueDate < '2027-02-02' && !isRepeat)
    .flatMap((item) => (/^SGK/.test(item.title) && item.unplannedMinor !== 0 ? item.title : []));
  expect(unpaid.map((one) => one.match(/\p{L}+ 202\d(?= dönemi)/u)?.[0])).toEqual(open);
});

/** December's and January's premiums are due on the first of the month after the next one. */
const ON_LAST_DAYS = ['02.11.2026', '30.11.2026', '31.12.2026', '01.02.2027', '01.03.2027', '31.03.2027'];
/**
 * The same six payments, each booked on the last day of its month. Those of 2 and 30 November then
 * share one day, as do those of 1 and 31 March, while January has none.
 */
const AT_MONTHS_END = ['30.11.2026', '30.11.2026', '31.12.2026', '28.02.2027', '31.03.2027', '31.03.2027'];

// Two payments on one day must count for two months, and the month without one must not be told.
// Starting the ledger with just one of November's two is no gap either. Where the bank has no
// payment on 31 December, November's premium is told although the ledger shows it as paid. A bank
// statement that ends on 1 March does not contradict the ledger's payment of 31 March.
test.each<[string, ledger: string[], bank: string[], told: string[]]>([
  ['alone, but for one', ON_LAST_DAYS.filter((day) => day !== '31.12.2026'), [], ['Kasım 2026']],
  ['alone, on the last day of each month', AT_MONTHS_END, [], []],
  ['alone, since a month in which two were due', AT_MONTHS_END.slice(1), [], []],
  [
    'though the bank lacks one',
    ON_LAST_DAYS,
    ON_LAST_DAYS.filter((day) => day !== '31.12.2026'),
    ['Kasım 2026'],
  ],
  ['on the last day of each month, and the bank until March', AT_MONTHS_END, ON_LAST_DAYS.slice(0, 5), []],
])('premiums that the ledger shows as paid: %s', async (_, days, ofBank, told) => {
  const core = await testCore({ now: '2027-04-10T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  // Index 0 is the added 1 October, whose sum goes to 770.01 instead of 361.01. The ledger so
  // begins in October without a payment of a premium that was owed.
  const lines = ['01.10.2026', ...days].flatMap((day, at) => [
    `${day};${at ? '361.01' : '770.01'};SGK ödemesi;42180,50;`,
    `${day};102.01;SGK ödemesi;;42180,50`,
  ]);
  await importLedger(core, companyId, ['Tarih;Hesap Kodu;Açıklama;Borç;Alacak', ...lines]);
  const movements = ofBank.map((day) => `${day};SGK PRİM TAHSİLATI;-42180,50`);
  // Rows without bank lines load no statement, which leaves the ledger as the sole source.
  if (ofBank.length) await statementsOf(core, owner, companyId, [['2027-04-10', ...movements]]);
  const { overpaid } = await owner.call('uyum.takvim', { companyId });
  // The messages in `overpaid` are reduced to the month they name, here the one whose premium
  // lacks a payment.
  expect(overpaid.map((one) => one.match(/\p{L}+ 202\d(?= dönemi)/u)?.[0])).toEqual(told);
});

test('a first premium that is owed on two accounts is paid once', async () => {
  const core = await testCore({ now: '2027-02-04T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  // October's to December's periods with the day each premium was paid. December's falls on 1
  // February, three days before the core's date.
  const lines = ['2026-10', '2026-11', '2026-12'].map((periodLabel, at) => ({
    periodLabel,
    filedAt: ['2026-11-23', '2026-12-23', '2027-01-23'][at] ?? '',
    day: ['30.11.2026', '31.12.2026', '01.02.2027'][at],
  }));
  for (const { periodLabel, filedAt } of lines) {
    const filed = { companyId, kind: 'muhtasar', periodLabel, filedAt, status: 'verildi' } as const;
    await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor: 2_400_00 } });
  }
  // Each payment debits two accounts and credits the bank once: 44,590.52 + 3,963.60 = 48,554.12.
  // The capital entry of 5 October starts the ledger before the first premium and gives the bank
  // the money for the payments.
  await importLedger(core, companyId, [
    'Tarih;Hesap Kodu;Açıklama;Borç;Alacak',
    '05.10.2026;102.01;Sermaye;900000;',
    '05.10.2026;500.01;Sermaye;;900000',
    ...lines.flatMap(({ day }) => [
      `${day};361.01;SGK ödemesi;44590,52;`,
      `${day};361.02;SGK ödemesi;3963,60;`,
      `${day};102.01;SGK ödemesi;;48554,12`,
    ]),
  ]);
  const repo = systemContext(core.database.db, '2027-02-05T09:00:00.000Z');
  scanTaxCalendarAlerts(repo, '2027-02-05');
  // No premium alert may remain. Taking 361.01 and 361.02 for separate premiums could make the
  // smaller 3,963.60 look like a part payment.
  expect(listUnresolvedAlerts(repo.db, ['vade']).filter(({ title }) => /prim(i|inin) /.test(title))).toEqual(
    [],
  );
});
