/*
 * Checks which unpaid taxes are raised when the bank statement of the month in which they were
 * paid is absent, loaded without the payment, or loaded with it. Each test starts a seeded core,
 * creates a company, records its returns and loads statement lines, while the clock is moved along
 * to the day in question. Most of them then run the scan and read the open alerts of the kind
 * vade; the one about taxes marked as paid asks the calendar and the office instead. The scan has
 * to come after the returns and the statements, as it judges the one by the other.
 */
import { expect, test } from 'vitest';
import { systemContext } from '../../db/history/save.ts';
import { listUnresolvedAlerts } from '../../testing/open-alerts.ts';
import { testCore } from '../../testing/test-core.ts';
import { statementsOf } from '../../testing/test-statements.ts';
import { scanTaxCalendarAlerts } from './alerts.ts';

const TODAY = '2027-03-10';
/**
 * MONTHS, FILED, VAT and WITHHELD belong together by position. Index 1 is the return of November
 * 2026, filed on 2026-12-21 and paid on 28.12.2026, so its payment stands in December's statement.
 * A month that is added to one list has to be added to the others at the same place.
 */
const MONTHS = ['2026-10', '2026-11', '2026-12', '2027-01'];
const FILED = ['2026-11-20', '2026-12-21', '2027-01-20', '2027-02-19'];
/**
 * The amounts here are lira, with a minus for money that leaves the account. 8000 and 3000 have to
 * equal the 8_000 and 3_000 that the returns are recorded with below.
 */
const VAT = ['30.11.2026', '28.12.2026', '28.01.2027', '01.03.2027'].map((day) => `${day};KDV ÖDEMESİ;-8000`);
const WITHHELD = ['26.11.2026', '28.12.2026', '26.01.2027', '26.02.2027'].map(
  (day) => `${day};MUHTASAR ÖDEMESİ;-3000`,
);
const without = (lines: readonly string[]) => lines.filter((line) => !line.startsWith('28.12.'));

// The nesting is accounts, then their statements, then strings, of which the first is the day of
// loading and the rest are lines. slice(2) leaves out index 0, which the statement of 2026-12-04
// has, and index 1, December's payment, which none has. In the third case the first account shows
// interest in December but no VAT payment, so one alert is a plain kritik, while the other still
// names the gap of Vadesiz 2. Where January and February are absent as well, nothing is asked.
test.each<[string, statements: string[][][], told: string[]]>([
  [
    'one account, whose December is missing',
    [
      [
        ['2026-12-04', ...[VAT, WITHHELD].flatMap(([first = '']) => first)],
        [TODAY, ...[VAT, WITHHELD].flatMap((lines) => lines.slice(2))],
      ],
    ],
    ['uyari Vadesiz 1: Aralık 2026', 'uyari Vadesiz 1: Aralık 2026'],
  ],
  [
    'two accounts, of which one’s December is missing',
    [
      [[TODAY, ...VAT]],
      [
        ['2026-12-04', ...WITHHELD.slice(0, 1)],
        [TODAY, ...WITHHELD.slice(2)],
      ],
    ],
    ['uyari Vadesiz 2: Aralık 2026'],
  ],
  [
    'two accounts, of which the other’s December is missing',
    [
      [[TODAY, ...without(VAT), '15.12.2026;FAİZ;10']],
      [
        ['2026-12-04', ...WITHHELD.slice(0, 1)],
        [TODAY, ...WITHHELD.slice(2)],
      ],
    ],
    ['kritik', 'uyari Vadesiz 2: Aralık 2026'],
  ],
  [
    'an account of which only a month now and then is loaded',
    [
      [
        ['2026-12-04', VAT[0] ?? '', WITHHELD[0] ?? ''],
        ['2027-03-05', VAT[3] ?? ''],
      ],
    ],
    [],
  ],
])('November’s taxes are asked about with the missing statement: %s', async (_, accounts, told) => {
  const core = await testCore({ now: '2026-11-10T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  for (const [at, statements] of accounts.entries())
    await statementsOf(core, owner, companyId, statements, `Vadesiz ${at + 1}`);
  core.setNow(`${TODAY}T09:00:00.000Z`);
  for (const [kind, lira] of [
    ['kdv1', 8_000],
    ['muhtasar', 3_000],
  ] as const)
    for (const [at, periodLabel] of MONTHS.entries())
      await owner.call('beyanname.kaydet', {
        companyId,
        kind,
        periodLabel,
        status: 'verildi',
        filedAt: FILED[at] ?? '',
        totals: { odenecekMinor: lira * 100 },
      });
  const repo = systemContext(core.database.db, `${TODAY}T09:00:00.000Z`);
  scanTaxCalendarAlerts(repo, TODAY);
  const alerts = listUnresolvedAlerts(repo.db, ['vade']).flatMap(({ title, severity, body }) => {
    if (!/vergisi (?:ödenmemiş|ödendi mi)/.test(title)) return [];
    // The first group is the account's name, the second the month whose statement isn't loaded.
    // Without that sentence in the body, only the severity is left of the alert.
    const missing = body?.match(/“(.+)” hesabının (.+) ekstresi yüklenmemiş/);
    return missing ? `${severity} ${missing[1]}: ${missing[2]}` : severity;
  });
  // Sorting makes the order in which the alerts are listed irrelevant, so told has to be written
  // in sorted order, kritik before uyari.
  expect(alerts.sort()).toEqual(told);
});

test.each(['2026-10-30', '2026-12-05'])(
  'of a tax that was paid in part its rest alone is told, and not the next month’s, whose statement isn’t loaded: on %s',
  async (today) => {
    const core = await testCore({ now: '2026-10-02T09:00:00.000Z', seeded: true });
    const owner = await core.signedIn('sahip');
    const card = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
    const { id: companyId } = await owner.call('companies.create', card);
    // 17.164,05 is the withheld tax of 16.224,35 with 939,70 of stamp duty, and 49.000 is a part
    // of the VAT of 98.233,61. So one of August's two taxes is settled and the other has a rest.
    const paid = ['28.09.2026;VERGİ TAHSİLATI;-49000', '28.09.2026;VERGİ TAHSİLATI;-17164,05'];
    await statementsOf(core, owner, companyId, [['2026-10-02', ...paid, '30.09.2026;ÜCRET;-12']], 'Vadesiz');
    core.setNow(`${today}T09:00:00.000Z`);
    // The last two digits are hundredths: 98_233_61 is 98.233,61 lira. September's VAT must stay
    // silent on both days, as the statement ends on 30.09.2026, before that return was filed.
    for (const [kind, periodLabel, filedAt, odenecekMinor] of [
      ['kdv1', '2026-08', '2026-09-24', 98_233_61],
      ['muhtasar', '2026-08', '2026-09-24', 16_224_35],
      ['kdv1', '2026-09', '2026-10-23', 102_443_90],
    ] as const) {
      const filed = { companyId, kind, periodLabel, status: 'verildi', filedAt } as const;
      await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor } });
    }
    const repo = systemContext(core.database.db, `${today}T09:00:00.000Z`);
    scanTaxCalendarAlerts(repo, today);
    const told = listUnresolvedAlerts(repo.db, ['vade']).filter(({ title }) => /vergisi/.test(title));
    expect(told.map(({ title }) => title)).toEqual([expect.stringMatching(/Ağustos 2026 dönemi — vergisi/)]);
  },
);

test.each([
  ['shows neither', [], true],
  [
    'shows both, one with its stamp duty',
    ['28.12.2026;VERGİ TAHSİLATI;-8000,40', '28.12.2026;VERGİ TAHSİLATI;-3939,70'],
    false,
  ],
])('taxes that somebody marks as paid stay so, and their loaded statement %s', async (_, lines, isUnseen) => {
  const core = await testCore({ now: '2026-12-02T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId, startedOn: '2026-12-01' });
  await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'Muhtasar' });
  const { candidates } = await owner.call('ofis.donemIsleri', { companyId });
  await owner.call('ofis.takvimdenIsOlustur', { items: candidates.slice(0, 1) });
  core.setNow('2027-01-05T09:00:00.000Z');
  const month = { companyId, periodLabel: '2026-11', status: 'verildi', filedAt: '2026-12-21' } as const;
  await owner.call('beyanname.kaydet', { ...month, kind: 'kdv1', totals: { odenecekMinor: 8_000_40 } });
  await owner.call('beyanname.kaydet', { ...month, kind: 'muhtasar', totals: { odenecekMinor: 3_000_00 } });
  // The lines of 01.12. and 31.12. span the month, so December is loaded even where no payment is
  // among its lines.
  await statementsOf(
    core,
    owner,
    companyId,
    [['2027-01-05', '01.12.2026;FAİZ;10', ...lines, '31.12.2026;ÜCRET;-12']],
    'Vadesiz',
  );
  const vat = async () => {
    const { items } = await owner.call('uyum.takvim', { companyId, year: 2026, month: 12, taxType: 'KDV' });
    return items[0];
  };
  const work = async () => (await owner.call('ofis.donemIsleri', { companyId })).items[0];
  const plan = { companyId, dueDate: '2026-12-28', amountMinor: 8_000_40, currency: 'TRY' } as const;
  const { calendarId = '' } = (await vat()) ?? {};
  const item = await owner.call('uyum.takvimPlanaEkle', { ...plan, calendarId });
  await owner.call('cashflowItems.setStatus', { ...item, status: 'gerceklesti', settledOn: plan.dueDate });
  // The accrual of 3.939,70 is the 3.000,00 of the return and 939,70 of stamp duty, as in the
  // statement's second payment.
  await owner.call('ofis.beyanKaydet', {
    companyId,
    workItemId: (await work())?.id ?? '',
    state: 'odendi',
    sentOn: '2026-12-21',
    officialRef: '17',
    accrualMinor: 3_939_70,
    paidOn: '2026-12-28',
    paidMinor: 3_939_70,
    evidenceRef: 'Dekont',
  });
  expect(await vat()).toMatchObject({ unplannedMinor: 0, plans: [{ isUnseenInBank: isUnseen }] });
  const told = await work();
  expect(told).toMatchObject({ isSettled: true });
  const inBank = told?.issues.filter(({ code }) => code === 'odeme_ekstrede_yok');
  // toMatchObject compares the length of arrays, so [] demands that there is no such issue at all.
  expect(inBank).toMatchObject(isUnseen ? [{ severity: 'bilgi' }] : []);
});

test('the statement of another company doesn’t make one asked whose own is still to come', async () => {
  const core = await testCore({ now: '2027-02-25T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  for (const [code, loadedOn, day] of [
    ['Ada', '2027-03-04', '28.01.2027'],
    ['Bora', '2027-04-04', '01.03.2027'],
  ] as const) {
    const card = { code, name: code, companyType: 'LTD' } as const;
    const { id: companyId } = await owner.call('companies.create', card);
    for (const periodLabel of ['2026-12', '2027-01'])
      await owner.call('beyanname.kaydet', {
        companyId,
        kind: 'kdv1',
        periodLabel,
        status: 'verildi',
        filedAt: periodLabel === '2026-12' ? '2027-01-25' : '2027-02-25',
        totals: { odenecekMinor: 8_000_00 },
      });
    const month = day.slice(3);
    // Ada's lines run from 28.01. to 28.02.2027 and Bora's from 01.03. to 31.03.2027, so only
    // Bora's account reaches into March.
    const lines = [
      `${day};KDV ÖDEMESİ;-8000`,
      `${month === '01.2027' ? '28.02.2027' : '31.03.2027'};FAİZ;10`,
    ];
    await statementsOf(core, owner, companyId, [[loadedOn, ...lines]], code);
  }
  const asked = (today: string) => {
    const repo = systemContext(core.database.db, `${today}T09:00:00.000Z`);
    scanTaxCalendarAlerts(repo, today);
    return listUnresolvedAlerts(repo.db, ['vade']).flatMap(
      ({ title }) => title.match(/^Ada: KDV .*Ocak 2027.*öden(di mi|memiş)/)?.[1] ?? [],
    );
  };
  // On 5 April Bora's March is loaded and Ada's isn't, which must not lead to a question about
  // Ada. By 10 May it is asked, and still as a question, not as a tax called unpaid.
  expect([asked('2027-04-05'), asked('2027-05-10')]).toEqual([[], ['di mi']]);
});

test.each([
  ['nothing', 0, true],
  ['something', 4_000_00, false],
])('a client who had %s of VAT to pay is asked about a refund of it', async (_, vatMinor, asked) => {
  const core = await testCore({ now: '2027-01-05T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  await owner.call('ofis.mukellefKaydet', { companyId, startedOn: '2026-09-01' });
  for (const [kind, odenecekMinor] of [
    ['kdv1', vatMinor],
    ['muhtasar', 19_888_04],
  ] as const) {
    const filed = {
      companyId,
      kind,
      periodLabel: '2026-10',
      status: 'verildi',
      filedAt: '2026-11-23',
    } as const;
    await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor } });
  }
  await statementsOf(core, owner, companyId, [['2027-01-05', '01.10.2026;FAİZ;10', '31.12.2026;FAİZ;10']]);
  const repo = systemContext(core.database.db, '2027-01-12T09:00:00.000Z');
  scanTaxCalendarAlerts(repo, '2027-01-12');
  const question = listUnresolvedAlerts(repo.db, ['vade']).find(({ title }) =>
    /Muhtasar.*vergisi ödendi mi/.test(title),
  );
  // Without a matching alert the value is undefined, which is neither true nor false. So the case
  // with VAT to pay also proves that the question itself is raised.
  expect(question?.body?.includes('KDV iadesinden mahsup')).toBe(asked);
});
