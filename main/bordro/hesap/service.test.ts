/*
 * Runs the payroll operations on a seeded test core: calculations go in through bordro.kaydet, and
 * the answers, the saved list, the printed reports and the reading of picked staff lists are
 * compared with expected figures. Each test builds its own core, owner and company with setUp.
 * Names ending in Minor hold kuruş, so 5_000_000 is 50.000,00 ₺. Many expected tax bases are 85 %
 * of the gross wage, or 92,5 % for a pensioner. Later steps look back on what was saved before, so
 * the order of saves and of core.setNow is part of a case, and pickLines must come before the list
 * is read.
 */
import { expect, test } from 'vitest';
import { payrollReportOf } from '#shared/bordro/reports.ts';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { BORDRO_YILLIK_REPORT_CODE } from '#shared/rapor/codes.ts';
import { selectJournalEntries } from '#shared/vergi/yevmiye/choices.ts';
import type { JournalEntryProposal } from '#shared/vergi/yevmiye/proposal.ts';
import { testCore } from '../../testing/test-core.ts';
import { pickLines } from '../../testing/test-picked-file.ts';
import { reportText } from '../../testing/test-reports.ts';

type Calculation = OperationInput<'bordro.kaydet'>['calculation'];

/**
 * The month that several tests share. Its figures recur below: 4_020_753 net, and an employer's
 * cost of 60.875,00 ₺ after the discount.
 */
const MONTH = { period: '2026-01', grossMinor: 5_000_000, treasuryDiscount: 'genel' } as const;
/**
 * Without an age or a tax base, on purpose: the report says that the age is lacking, and the
 * severance test adds the base itself.
 */
const LEAVER = { dressedGrossMinor: 10_000_000, hireDate: '2016-08-01', exitDate: '2026-08-13' };
/**
 * Bora's 3_303_000 leaves 85 %, that is 2_807_550, as net pay. With Ayşe's 4_020_753 this gives
 * the payroll's headline of 6_828_303.
 */
const STAFF = {
  period: '2026-01',
  rows: [
    { name: 'Ayşe', grossMinor: 5_000_000 },
    { name: 'Bora', grossMinor: 3_303_000 },
  ],
};

/**
 * Gives a signed-in owner, one company and a shortcut for saving. save falls back to that company
 * only when the argument is left out; an explicit null saves a calculation without a company.
 */
async function setUp() {
  const core = await testCore({ seeded: true });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const save = (calculation: Calculation, company: string | null = companyId) =>
    owner.call('bordro.kaydet', { companyId: company, calculation, title: 'Deneme' });
  return { core, owner, companyId, save };
}

/**
 * Writes each entry as one line, debits positive and credits negative, so a balanced entry adds up
 * to zero. The selections pick among the alternatives that a proposal offers.
 */
const linesOf = (journal: JournalEntryProposal[], selections = {}) =>
  selectJournalEntries(journal, selections).map(({ lines }) =>
    lines.map(({ account, debit, credit }) => `${account} ${debit ?? -(credit ?? 0)}`).join(', '),
  );

test('a month answers with its entries and the ledger rows that it used; without a base after January it is an estimate', async () => {
  const { owner } = await setUp();
  const { journal, parameters } = await owner.call('bordro.brutNet', MONTH);
  // The three entries are the accrual, the discount and the payment. The discount is 2 % of
  // 5_000_000, or 100_000, so the 1_937_500 owed on account 361 falls to 1_837_500, and the bank
  // pays 6_087_500.
  expect(linesOf(journal)).toEqual([
    '770 6187500, 335 -4020753, 360 -229247, 361 -1937500',
    '361 100000, 602 -100000',
    '335 4020753, 360 229247, 361 1837500, 102 -6087500',
  ]);
  // A set with the single member 'string' proves that no parameter came without its id.
  expect(new Set(parameters.map(({ parameterId }) => typeof parameterId))).toEqual(new Set(['string']));
  const statusIn = async (cumulativeBaseMinor: number | null) =>
    (await owner.call('bordro.brutNet', { ...MONTH, period: '2026-10', cumulativeBaseMinor })).net.status;
  // null means that the base isn't known and makes the month an estimate; 0 is a known base and
  // makes it final. The two must not be treated alike.
  expect([await statusIn(null), await statusIn(0)]).toEqual(['tahmini', 'kesin']);
  const wanted = { period: '2026-10', targetNetMinor: 5_000_000 };
  // The search for a gross wage has the same gap, and the estimate must reach the gross wage, the
  // net wage and the employer's cost alike.
  expect(await owner.call('bordro.netBrut', wanted)).toMatchObject({
    gross: { status: 'tahmini' },
    achievedNet: { status: 'tahmini' },
    payroll: { employerCost: { status: 'tahmini' } },
  });
});

test('severance may be booked against its provision', async () => {
  const { owner } = await setUp();
  const leaver = await owner.call('bordro.kidemIhbar', { ...LEAVER, cumulativeBaseMinor: 70_000_000 });
  // Only the severance part moves to account 472. The notice pay stays on 770: 10_000_000 / 30 ×
  // 56 days is 18_666_667. Both debits together make 92_659_137, the headline of the same leaver
  // in the table below.
  expect(linesOf(leaver.journal, { kidemYontemi: '472' })[0]).toBe(
    '472 73992470, 770 18666667, 335 -86915854, 360 -5743283',
  );
});

// Each row holds a calculation, the period derived from it, its headline and a piece of the
// printed text. A period may be a month, a year or a day, as the kind demands. For rest days:
// 2_250_000 / 30 is 75_000 a day, and four days at one and a half make 450_000. With interest, 180
// days at 24 % of a 365-day year add 53_260, which gives 503_260.
test.each<[Calculation, string, number, string]>([
  [{ kind: 'brut_net', input: MONTH }, '2026-01', 4_020_753, 'Net ücret 40.207,53 ₺'],
  [
    { kind: 'net_brut', input: { period: '2026-01', targetNetMinor: 2_807_550 } },
    '2026-01',
    3_303_000,
    'Bulunan brüt ücret 33.030,00 ₺',
  ],
  [
    { kind: 'yillik', input: { year: 2026, grossMinor: 3_303_000 } },
    '2026',
    33_690_600,
    'Aralık 2026 33.030,00',
  ],
  [{ kind: 'toplu', input: STAFF }, '2026-01', 6_828_303, 'Toplam 83.030,00 ₺ 12.454,50 ₺'],
  [{ kind: 'kidem_ihbar', input: LEAVER }, '2026-08-13', 92_659_137, 'Hesaplanmadı (yaş girilmedi)'],
  [
    { kind: 'tesvik', input: { period: '2026-06', earningsMinor: 6_000_000 } },
    '2026-06',
    120_000,
    '4857 md. 30 7.184,03 ₺ 7.723,43 ₺',
  ],
  [
    { kind: 'iscilik', input: { asOf: '2026-10-17', monthlyGrossMinor: 2_250_000, weeklyRestDays: 4 } },
    '2026-10-17',
    450_000,
    'onaylanmamış (doğrulanmalı)',
  ],
  [
    {
      kind: 'iscilik',
      input: {
        asOf: '2026-10-17',
        monthlyGrossMinor: 2_250_000,
        weeklyRestDays: 4,
        interest: { kind: 'yasal', startDate: '2026-01-01', endDate: '2026-06-30' },
      },
    },
    '2026-10-17',
    503_260,
    'Anapara 4.500,00 ₺ Faiz başlangıcı 01.01.2026',
  ],
])(
  'a calculation is saved, found again and printed: %#',
  async (calculation, period, headlineMinor, printed) => {
    // Saves, reads back by id and prints. The spread of the calculation in the expectation also
    // demands that kind and input return as they went in.
    const { owner, save } = await setUp();
    const { id } = await save(calculation);
    expect(await owner.call('bordro.kayit', { id })).toMatchObject({
      ...calculation,
      period,
      headlineMinor,
      companyName: 'Ada',
    });
    // The report code is taken from the kind, so each kind is printed by its own report, and each
    // must show proposed entries and the parameters used.
    const text = await reportText(owner, payrollReportOf(calculation.kind).code, { hesap: id });
    for (const part of [printed, 'Önerilen muhasebe kaydı', 'Kullanılan yasal parametreler'])
      expect(text).toContain(part);
  },
);

test('what can’t be computed isn’t saved, and a company’s records stay with those who may see it', async () => {
  const { core, owner, save } = await setUp();
  // The core holds no minimum wage for 2027, so the calculation ends in errors and saveCalculation
  // refuses it. The message names the code that is lacking.
  await expect(save({ kind: 'brut_net', input: { ...MONTH, period: '2027-01' } })).rejects.toThrow(
    'kaydedilemez. ASGARI_UCRET_BRUT',
  );
  await expect(save({ kind: 'kidem_ihbar', input: { ...LEAVER, exitDate: '2027-01-01' } })).rejects.toThrow(
    'Kıdem ve ihbar tazminatı hesaplanamadı',
  );
  await expect(save({ kind: 'toplu', input: STAFF }, null)).rejects.toThrow('bir şirkete bağlı kaydedilir');
  // Same input, once with the company and once without. The checks below depend on this difference
  // alone.
  const [owned, free] = [
    await save({ kind: 'brut_net', input: MONTH }),
    await save({ kind: 'brut_net', input: MONTH }, null),
  ];
  // The yearly report is bound to its kind and turns down a gross-to-net record, though the owner
  // may see it.
  await expect(reportText(owner, BORDRO_YILLIK_REPORT_CODE, { hesap: owned.id })).rejects.toThrow(
    'yalnız Yıllık bordro hesapları',
  );

  // A user without access to the company, yet with the rights to read, edit and export. What is
  // refused below is therefore not for want of the right to read.
  const outsider = await core.signedIn('finans', {
    allCompanies: false,
    permissions: ['read', 'edit', 'export'],
  });
  // The list leaves out the other company's record silently, while asking for it by id, as the
  // report does, is an error.
  expect((await outsider.call('bordro.liste', {})).map(({ id }) => id)).toEqual([free.id]);
  await expect(
    reportText(outsider, payrollReportOf('brut_net').code, { hesap: owned.id }),
  ).rejects.toMatchObject({ code: 'YETKI_YOK' });
  const archiving = { id: free.id, version: 1, reason: 'Yanlış dönem' };
  // The rights to read, edit and export don't suffice for archiving, even for a record that this
  // user can see. The refused attempt leaves the version at 1, so the owner can send the same
  // request next.
  await expect(outsider.call('bordro.arsivle', archiving)).rejects.toMatchObject({ code: 'YETKI_YOK' });
  await owner.call('bordro.arsivle', archiving);
  expect((await owner.call('bordro.liste', { status: 'aktif' })).map(({ id }) => id)).toEqual([owned.id]);
});

test('a saved month tells with which base the next one begins, unless that was an estimate', async () => {
  const { save } = await setUp();
  const bases = async (calculation: Calculation) => (await save(calculation)).monthEndBasesMinor;
  // Three months at 85 % of 6_000_000 make the base of 15_300_000 with which April begins. April
  // adds 5_100_000, which gives 20_400_000.
  const april = { period: '2026-04', grossMinor: 6_000_000, cumulativeBaseMinor: 15_300_000 };
  const rows = [april, { grossMinor: 6_000_000 }, {}].map((row, at) => ({ ...row, name: `Kişi ${at}` }));
  expect(await bases({ kind: 'brut_net', input: april })).toEqual([20_400_000]);
  // One entry per row, in the order of the rows. The second row lacks a base and the third lacks a
  // wage too, so neither can tell the next month anything certain.
  expect(await bases({ kind: 'toplu', input: { period: '2026-04', rows } })).toEqual([
    20_400_000,
    null,
    null,
  ]);
  // Of who retired amid the month, the next one keeps either row; a namesake with a whole month is another person.
  const wage = { name: 'Ada', grossMinor: 3_000_000, cumulativeBaseMinor: 0 };
  // The pensioner's row adds 92,5 % of 3_000_000, or 2_775_000, and the ordinary one 85 %, or
  // 2_550_000. With 15 and 15 days they are one person's month, and both rows get the sum of
  // 5_325_000. With 30 and 15 days they can't be, and each keeps its own.
  const january = (days: number) =>
    bases({
      kind: 'toplu',
      input: {
        period: '2026-01',
        rows: [
          { ...wage, days, sgdp: true },
          { ...wage, days: 15 },
        ],
      },
    });
  expect([await january(15), await january(30)]).toEqual([
    [5_325_000, 5_325_000],
    [2_775_000, 2_550_000],
  ]);
  const bonus = { ...april, grossMinor: 20_000_000, extraPaymentsMinor: 10_000_000 };
  // Wage and bonus make 30_000_000, and the premium ceiling is 29_727_000. The 273_000 above it is
  // left for the next months.
  expect((await save({ kind: 'brut_net', input: bonus })).leftOverExtrasMinor).toEqual([273_000]);
  // A yearly calculation holds no single month to go on from, so the list is empty rather than
  // filled with null.
  expect(await bases({ kind: 'yillik', input: { year: 2026, grossMinor: 6_000_000 } })).toEqual([]);
});

test('a saved payroll says so once the month before, from which its tax bases came, was saved anew', async () => {
  const { core, owner, companyId, save } = await setUp();
  const month = (
    period: string,
    grossMinor: number,
    cumulativeBaseMinor: number | null = null,
    name = 'Ada',
  ) => save({ kind: 'toplu', input: { period, rows: [{ name, grossMinor, cumulativeBaseMinor }] } });
  // The chain of the test: January ends with 5_100_000, February starts there and ends with
  // 10_200_000, and March starts with that.
  const [base = null] = (await month('2026-01', 6_000_000)).monthEndBasesMinor;
  // The other workplace has a payroll of its own.
  await month('2026-01', 5_000_000, null, 'Bora');
  const february = await month('2026-02', 6_000_000, base);
  const march = await month('2026-03', 6_000_000, february.monthEndBasesMinor[0]);
  // Finds one record in the company's list and returns its text; without an argument it asks about
  // February.
  const told = async ({ id } = february) =>
    (await owner.call('bordro.liste', { companyId })).find((saved) => saved.id === id)?.outdated;
  expect(await told()).toBeNull();
  // The clock moves on, so that the next saves are plainly newer than the payrolls that they
  // replace.
  core.setNow('2026-03-16T09:00:00.000Z');
  await month('2026-01', 7_000_000);
  await month('2026-01', 5_000_000, null, 'Bora');
  // January's base is now 85 % of 7_000_000, or 5_950_000. Bora's payroll was saved again as well,
  // but its amounts are the same and he isn't part of February, so only Ada is named.
  expect(await told()).toContain('Ada kümülatif matrahı 51.000,00 ₺ idi, bugün 59.500,00 ₺');
  // The months after it rest on it in turn.
  expect(await told(march)).toContain(
    'Ada kümülatif matrahı 102.000,00 ₺ idi, bugün 110.500,00 ₺. Önce Şubat',
  );
});

test('a month that began without a tax base hears of the month before once that is saved', async () => {
  const { core, owner, companyId, save } = await setUp();
  // Gives everybody on the list the same wage and the same starting base.
  const month = (period: string, cumulativeBaseMinor: number | null, names = ['Ada']) =>
    save({
      kind: 'toplu',
      input: { period, rows: names.map((name) => ({ name, grossMinor: 6_000_000, cumulativeBaseMinor })) },
    });
  // Bora is new in February.
  const { id } = await month('2026-02', 0, ['Ada', 'Bora']);
  core.setNow('2026-03-16T09:00:00.000Z');
  // Saved after February, so February couldn't know of it. December is saved too, but belongs to
  // another year and must not make January outdated.
  await month('2026-01', null);
  await month('2025-12', 0);
  // Only February may carry a text. It names Ada, whose January now ends with 51.000,00 ₺, and not
  // Bora, who has no January.
  const outdated = (await owner.call('bordro.liste', { companyId })).map((row) => [row.id, row.outdated]);
  expect(outdated.filter(([, why]) => why)).toEqual([
    [id, expect.stringMatching(/: Ada kümülatif matrahı kayıtlarda yok idi, bugün 51\.000,00 ₺\. Ocak/)],
  ]);
});

test('a corrected month says so when it still begins with the base of a replaced payroll, and namesakes elsewhere stay apart', async () => {
  const { core, owner, companyId, save } = await setUp();
  let day = 1;
  // Each save falls on a day of its own, so it is clear which payroll is the newest. The counter
  // goes into a one-digit day and allows nine saves.
  const month = (period: string, names: string[], grossMinor: number, base: number | null = null) => {
    core.setNow(`2026-03-0${day++}T09:00:00.000Z`);
    const rows = names.map((name) => ({ name, grossMinor, cumulativeBaseMinor: base }));
    return save({ kind: 'toplu', input: { period, rows } });
  };
  const [base = null] = (await month('2026-01', ['Ayşe Işık', 'Bora', 'Cem'], 6_000_000)).monthEndBasesMinor;
  // Another staff with one name in common. It is newer than the first January payroll, but must
  // not be taken for its correction.
  await month('2026-01', ['Ayşe Işık', 'Deniz', 'Ece'], 5_000_000);
  const february = () => month('2026-02', ['AYŞE IŞIK'], 7_000_000, base);
  expect((await february()).outdated).toBeNull();
  await month('2026-01', ['Ayşe Işık', 'Bora', 'Cem'], 7_000_000);
  // This February was saved after January's correction, yet still begins with the old base. Being
  // newer than the correction doesn't make it right.
  expect((await february()).outdated).toContain('51.000,00 ₺ idi, bugün 59.500,00 ₺');
  // The replaced January payroll and the two Februaries. The staff of Deniz and Ece and the newest
  // January have nothing to tell.
  expect((await owner.call('bordro.liste', { companyId })).filter(({ outdated }) => outdated)).toHaveLength(
    3,
  );
});

test('a staff list without tax bases goes on with the saved ones, also for whoever had no pay in between', async () => {
  const { core, owner, companyId, save } = await setUp();
  const wage = { grossMinor: 15_000_000 };
  const month = (
    period: string,
    rows: { name: string; grossMinor?: number; cumulativeBaseMinor?: number }[],
  ) =>
    save({
      kind: 'toplu',
      input: { period, rows: rows.map((row) => ({ ...row, treasuryDiscount: 'genel' })) },
    });
  const names = ['Ada', 'Bora', 'Cem', 'Ece'];
  // Builds a picked file from the four standing names and whoever is added, with the heading on
  // the first line.
  const lines = (...others: string[]) => [
    'Ad Soyad;Brüt Ücret',
    ...[...names, ...others].map((name) => `${name};150000`),
  ];
  await month(
    '2026-01',
    [...names, 'Ayşe Işık', 'Ayla Koç'].map((name) => ({ name, ...wage })),
  );
  // 85 % of 15_000_000, what one month at this wage adds to the base.
  const base = 12_750_000;
  // Bora is on unpaid leave; Cem isn't even on the list. Ayla Koç has left.
  await month('2026-02', [
    { name: 'Ada', ...wage, cumulativeBaseMinor: base },
    { name: 'Bora', cumulativeBaseMinor: base },
    { name: 'Ece', ...wage },
    { name: 'Ayşe Işık', ...wage },
  ]);
  // The picked file stays for the two reads that follow, of which only the period differs.
  pickLines(core, lines('Ayla Tan'));
  // Everybody begins anew in January.
  expect(await owner.call('bordro.topluDosyaOku', { period: '2026-01', companyId })).toMatchObject({
    warnings: [],
  });
  // Ada had two months and Bora one, since his February without pay added nothing. Cem's base
  // comes from January, the last payroll that has him. Ayla Tan is unknown in this year and starts
  // with 0.
  const list = await owner.call('bordro.topluDosyaOku', { period: '2026-03', companyId });
  // Ece's February was an estimate.
  expect(list.status === 'ok' && list.rows.map((row) => row.cumulativeBaseMinor)).toEqual([
    2 * base,
    base,
    base,
    null,
    0,
  ]);
  // People are grouped by the payroll from which their base came, and whoever starts with 0 is
  // named too, so that the user can check both.
  expect(list.status === 'ok' && list.warnings).toEqual([
    expect.stringMatching(/^Ada, Bora: kümülatif matrah, kayıtlı Şubat 2026/),
    expect.stringMatching(/^Cem: kümülatif matrah, kayıtlı Ocak 2026/),
    expect.stringMatching(/^Ayla Tan: yılın kayıtlı bordrolarında yok/),
  ]);
  // She may be Ayşe Işık, who has married.
  pickLines(core, lines('Ayşe Su'));
  const married = await owner.call('bordro.topluDosyaOku', { period: '2026-03', companyId });
  // Ayşe Işık was still on February's payroll and is absent from this list. Whether Ayşe Su is the
  // same person can't be told, so the base stays null instead of 0. Ayla Koç was gone by February
  // already, and so Ayla Tan counted as new.
  expect(married.status === 'ok' && married.rows.at(-1)?.cumulativeBaseMinor).toBeNull();
  // She was hired again, as a pensioner for instance.
  pickLines(core, [
    'Ad Soyad;İşe Giriş;Brüt Ücret',
    ...names.map((name) => `${name};01.02.2020;150000`),
    'Ayla Koç;02.03.2026;150000',
  ]);
  const hired = await owner.call('bordro.topluDosyaOku', { period: '2026-03', companyId });
  // The start date of March doesn't wipe out January: the same employer goes on with the base of
  // 12_750_000 that she had reached this year.
  expect(hired.status === 'ok' && hired.rows.at(-1)?.cumulativeBaseMinor).toBe(base);
});

// The person in question stands last in each list, where rows.at(-1) finds him. Cem was paid in
// January only and returns with 5_100_000, with or without a new start date; Ece was never there
// and begins with 0.
test.each([
  ['comes back', ['Ada;', 'Cem;'], 5_100_000],
  ['is new', ['Ada;', 'Ece;'], 0],
  ['is hired again with others', ['Ada;', 'Bora;02.03.2026', 'Efe;02.03.2026', 'Cem;02.03.2026'], 5_100_000],
])('in a small office, the tax base of whoever %s is known', async (_, people, base) => {
  const { core, owner, companyId, save } = await setUp();
  const month = (period: string, ...names: string[]) =>
    save({ kind: 'toplu', input: { period, rows: names.map((name) => ({ name, grossMinor: 6_000_000 })) } });
  await month('2026-01', 'Ada', 'Cem');
  await month('2026-02', 'Ada');
  // Each person carries his own start date after the semicolon, possibly an empty one, and the
  // wage is added here for everybody.
  pickLines(core, ['Ad Soyad;İşe Giriş;Brüt Ücret', ...people.map((person) => `${person};60000`)]);
  const list = await owner.call('bordro.topluDosyaOku', { period: '2026-03', companyId });
  expect(list.status === 'ok' && list.rows.at(-1)?.cumulativeBaseMinor).toBe(base);
});

test('whoever came with a company that was closed amid the year is named with the tax base that he had there', async () => {
  const { core, owner, companyId, save } = await setUp();
  core.setNow('2026-03-02T09:00:00.000Z');
  // The second company's name serves as the mark by which warned picks out the warnings about it.
  const taken = await owner.call('companies.create', { code: 'BOR', name: 'Bora' });
  const month = (period: string, name: string, cumulativeBaseMinor: number | null, company = companyId) =>
    save(
      { kind: 'toplu', input: { period, rows: [{ name, grossMinor: 6_000_000, cumulativeBaseMinor }] } },
      company,
    );
  await month('2026-01', 'Ada', null);
  // Cem's February there begins with 5_100_000 and adds as much again, so he leaves that company
  // with 10_200_000.
  await month('2026-02', 'Cem', 5_100_000, taken.id);
  const warned = async (period: string) => {
    pickLines(core, ['Ad Soyad;İşe Giriş;Brüt Ücret', 'Ada;01.02.2020;60000', 'Cem;16.02.2026;30000']);
    const list = await owner.call('bordro.topluDosyaOku', { period, companyId });
    return (list.status === 'ok' && list.warnings.filter((warning) => warning.includes('Bora'))) || [];
  };
  // A sister that goes on is another employer.
  expect(await warned('2026-02')).toEqual([]);
  const { id, version } = taken;
  const closing = { status: 'kapali', reason: 'Birleşti', lastDay: '2026-02-15' } as const;
  // The last day is the 15th and Cem's start date on the list is the 16th. From now on his
  // 102.000,00 ₺ are named, while Ada, who was never there, isn't mentioned.
  await owner.call('companies.setStatus', { id, version, ...closing });
  expect(await warned('2026-02')).toEqual([expect.stringMatching(/^Cem \(102\.000,00 ₺\): .*23\/18/)]);
  await month('2026-02', 'Cem', 10_200_000);
  // Once his own February payroll here holds the base, nothing has to be fetched from the closed
  // company any more.
  expect(await warned('2026-03')).toEqual([]);
});

test('whoever went to another site amid the month is named beside the payroll of the first, namesakes and corrections are not', async () => {
  const { core, owner, companyId } = await setUp();
  // Reads a list and then saves its rows as a payroll, so each call is compared with those before
  // it. The order of the three calls is thus the test itself.
  const warned = async (...people: string[]) => {
    pickLines(core, ['Ad Soyad;Gün;Brüt Tutar', ...people]);
    const list = await owner.call('bordro.topluDosyaOku', { period: '2026-01', companyId });
    const { rows, warnings } = list.status === 'ok' ? list : { rows: [], warnings: [] };
    const calculation = { kind: 'toplu', input: { period: '2026-01', rows } } as const;
    await owner.call('bordro.kaydet', { companyId, calculation, title: 'Güney' });
    return warnings.filter((warning) => warning.includes('başka bir bordrosunda'));
  };
  expect(await warned('Ada;30;60000', 'Cem;18;54000', 'Eda;30;60000')).toEqual([]);
  // The same three people with another wage for one of them: a correction of the first payroll,
  // not a second site.
  expect(await warned('Ada;30;65000', 'Cem;18;54000', 'Eda;30;60000')).toEqual([]);
  // Cem's 18 and 12 days fit into one month, so he may have moved. Ada has 30 days in both, which
  // one person can't have, and passes for a namesake. Cem is named once, though two saved payrolls
  // hold him.
  expect(await warned('Ada;30;60000', 'Cem;12;36000', 'Gül;30;60000', 'Oya;30;60000')).toEqual([
    expect.stringMatching(/^Cem \(“Güney”, 18 gün\): /),
  ]);
});

test('whoever retires amid a month goes on with the tax base of the month before, and the next month with his', async () => {
  const { core, owner, companyId, save } = await setUp();
  const wage = { name: 'Ada', grossMinor: 6_000_000 };
  await save({ kind: 'toplu', input: { period: '2026-01', rows: [wage] } });
  const read = async (period: string, ...wages: string[]) => {
    pickLines(core, ['Ad Soyad;Gün;Belge Türü;Brüt Ücret', ...wages.map((one) => `Ada;${one}`)]);
    const list = await owner.call('bordro.topluDosyaOku', { period, companyId });
    return list.status === 'ok' ? list.rows : [];
  };
  // One person in two rows, first as an ordinary employee and then as a pensioner. Both start with
  // January's 5_100_000, not the second with the end of the first.
  const rows = await read('2026-02', '15;01;30000', '15;02;30000');
  await save({ kind: 'toplu', input: { period: '2026-02', rows } });
  // February adds 25.500 for the first half and 27.750 for the second. With January's 51.000 this
  // makes 104.250,00 ₺, with which the single row of March begins.
  expect([...rows, ...(await read('2026-03', '30;02;60000'))].map((row) => row.cumulativeBaseMinor)).toEqual([
    5_100_000, 5_100_000, 10_425_000,
  ]);
});

test('the last payroll tells whether a part of a month stands in a list with an agreed wage or its share', async () => {
  const { core, owner, companyId, save } = await setUp();
  // Can Ak's wage for a whole month is 67.500. It is the measure for what the next list says about
  // his 20 days.
  const rows = [
    { name: 'Ada Er', grossMinor: 6_000_000 },
    { name: 'Can Ak', grossMinor: 6_750_000 },
  ];
  await save({ kind: 'toplu', input: { period: '2026-02', rows } });
  const grossOf = async (listed: string) => {
    pickLines(core, ['Ad Soyad;Gün;Brüt Ücret', 'Ada Er;30;60.000', `Can Ak;20;${listed}`]);
    const list = await owner.call('bordro.topluDosyaOku', { period: '2026-03', companyId });
    return list.status === 'ok' && list.rows[1]?.grossMinor;
  };
  // 67.500 equals the saved wage and is cut to 20/30, while 45.000 already is that share and
  // stays. Taking the second for a monthly wage would give 30.000.
  expect([await grossOf('67.500'), await grossOf('45.000')]).toEqual([4_500_000, 4_500_000]);
});

test('a staff list that another client’s name stands above says whose it is', async () => {
  const { core, owner, companyId } = await setUp();
  await owner.call('companies.create', { code: 'CIN', name: 'Çınar Mobilya Ltd. Şti.' });
  // The name is in capitals and shorter than the saved one, and it stands above the heading line,
  // which must still be found. The list is read nonetheless; the name only brings a warning.
  pickLines(core, ['ÇINAR MOBİLYA LTD.', 'Ad Soyad;Brüt Ücret', 'Ayşe Er;60000']);
  expect(await owner.call('bordro.topluDosyaOku', { period: '2026-01', companyId })).toMatchObject({
    warnings: [expect.stringContaining('bu Çınar Mobilya Ltd. Şti. şirketi')],
  });
});

test('a list of net wages alone says where their gross ones are found', async () => {
  const { core, owner, companyId } = await setUp();
  pickLines(core, ['Ad Soyad;Net Maaş', 'Ada;45000']);
  // Not awaited here: the promise goes to expect, which waits for its rejection.
  const reading = owner.call('bordro.topluDosyaOku', { period: '2026-01', companyId });
  await expect(reading).rejects.toThrow('Brüt-Net Hesaplama');
});

test('wages that are all lower than the last payroll’s gross ones may be net', async () => {
  const { core, owner, companyId, save } = await setUp();
  // These gross wages pay out as 40.000 and 35.000 net in January, the very figures that the first
  // list below gives.
  const rows = [
    { name: 'Ada Er', grossMinor: 4_970_972 },
    { name: 'Can Ak', grossMinor: 4_271_582 },
  ];
  await save({ kind: 'toplu', input: { period: '2026-01', rows } });
  const isDoubted = async (heading: string, ...wages: string[]) => {
    pickLines(core, [`Ad Soyad;${heading}`, `Ada Er;${wages[0]}`, `Can Ak;${wages[1]}`]);
    const list = await owner.call('bordro.topluDosyaOku', { period: '2026-02', companyId });
    return list.status === 'ok' && list.warnings.some((text) => text.includes('net ücretse'));
  };
  // In the second list 42.000 is below the saved 42.715,82 too, but too near to it to look like a
  // net wage, and no doubt is raised. In the third the heading itself says gross, which settles
  // the question.
  expect([
    await isDoubted('Maaş', '40.000', '35.000'),
    await isDoubted('Maaş', '40.000', '42.000'),
    await isDoubted('Brüt Maaş', '40.000', '35.000'),
  ]).toEqual([true, false, false]);
});

test('a plain list of the next month goes on with what the saved payroll knows of its people', async () => {
  const { core, owner, companyId, save } = await setUp();
  // Everybody had the same discount in December. That is why the new person on the first list gets
  // it as well.
  const wage = { grossMinor: 6_000_000, treasuryDiscount: 'imalat' } as const;
  const rows = [
    { name: 'Ada Er', ...wage },
    { name: 'Can Ak', ...wage, sgdp: true },
    { name: 'Gül Su', ...wage, disabilityDegree: 2 },
  ];
  await save({ kind: 'toplu', input: { period: '2025-12', rows } });
  // Puts one more column beside name and wage and returns the three traits per row. Cells that
  // aren't given stay empty, so a test can fill in the first row alone.
  const read = async (heading: string, ...cells: string[]) => {
    const names = ['ADA ER', 'Can Ak', 'Gül Su', 'Yeni Kişi'];
    const lines = names.map((name, at) => `${name};60.000;${cells[at] ?? ''}`);
    pickLines(core, [`Ad Soyad;Brüt Ücret;${heading}`, ...lines]);
    const list = await owner.call('bordro.topluDosyaOku', { period: '2026-01', companyId });
    if (list.status !== 'ok') return null;
    const traits = list.rows.map((row) => [row.treasuryDiscount, row.sgdp, row.disabilityDegree]);
    return { traits, warnings: list.warnings };
  };
  // A column of branches says nothing about the traits, so each is taken from December, and the
  // warnings tell whose and which. "ADA ER" in capitals still finds Ada Er.
  expect(await read('Şube')).toEqual({
    traits: [
      ['imalat', false, 0],
      ['imalat', true, 0],
      ['imalat', false, 2],
      ['imalat', false, 0],
    ],
    warnings: [
      'ADA ER, Yeni Kişi: Hazine indirimi listede yok, kayıtlı Aralık 2025 bordrosundan alındı; değiştiyse düzeltin.',
      expect.stringMatching(/^Can Ak: SGDP, Hazine/),
      expect.stringMatching(/^Gül Su: engellilik/),
    ],
  });
  // One colleague's discount isn't that of a workplace.
  pickLines(core, ['Ad Soyad;Brüt Ücret', 'Ada Er;60000', 'Efe Taş;60000', 'Nil Kar;60000']);
  // Of the three only Ada was in December's payroll. She keeps her discount, and the two unknown
  // ones get the general one.
  const others = await owner.call('bordro.topluDosyaOku', { period: '2026-01', companyId });
  expect(others.status === 'ok' && others.rows.map((row) => row.treasuryDiscount)).toEqual([
    'imalat',
    'genel',
    'genel',
  ]);
  // What a list tells holds, whatever was saved.
  expect((await read('Emekli', 'Hayır', 'Hayır', 'Hayır', 'Hayır'))?.traits[1]).toEqual(['imalat', false, 0]);
  expect((await read('SGK Statüsü', '1', '2', '1', '1'))?.traits[1]).toEqual(['imalat', true, 0]);
  expect((await read('Engel Derecesi', '1', '0', '0', '0'))?.traits[2]).toEqual(['imalat', false, 0]);
  // A column for income tax is enough to keep the saved degree away from Gül's row, although only
  // Ada's cell is filled.
  expect((await read('Gelir Vergisi', '3.438,67'))?.traits[2]).toEqual(['imalat', false, 0]);
  // Who is known isn't taken for a cost below the list, though only the others were raised.
  pickLines(core, [
    'Ad Soyad;Brüt Ücret;Zam Oranı;Zamlı Ücret;Zam Tarihi',
    ...['Ada Er', 'Can Ak'].map((name) => `${name};60000;%10;66000;01.01.2026`),
    'Gül Su;60000;;;',
  ]);
  // Gül has no raise on a list where the others have one. December knows her at the same 60.000,
  // so she gets no remark of her own.
  const raised = await owner.call('bordro.topluDosyaOku', { period: '2026-01', companyId });
  expect(raised.status === 'ok' && raised.warnings.filter((text) => text.includes('Gül Su: liste'))).toEqual(
    [],
  );
  // 60.000 less 7,5 % a month, of which the list's base holds two.
  await save({ kind: 'toplu', input: { period: '2026-01', rows } });
  pickLines(core, ['Ad Soyad;Brüt Ücret;Küm. Matrah', 'Ada Er;60000;102000', 'Can Ak;60000;111000']);
  // The list gives bases that include February, while a row wants the one before it. For Ada that
  // is 102.000 − 51.000, for Can 111.000 − 55.500, and both agree with the saved January.
  const february = await owner.call('bordro.topluDosyaOku', { period: '2026-02', companyId });
  expect(february.status === 'ok' && february.rows.map((row) => row.cumulativeBaseMinor)).toEqual([
    5_100_000, 5_550_000,
  ]);
});

test('whom a list names with the surname first, disabled in no degree or without his days of part-time work, the last payroll knows', async () => {
  const { core, owner, companyId, save } = await setUp();
  const treasuryDiscount = 'genel' as const;
  // Each row has one trait that the list can't tell in full: the pensioner's status, the degree of
  // disability, and the 15 days.
  const rows = [
    { name: 'Ada Er', grossMinor: 6_000_000, treasuryDiscount, sgdp: true },
    { name: 'Gül Su', grossMinor: 6_000_000, treasuryDiscount, disabilityDegree: 2 },
    { name: 'Can Ak', grossMinor: 1_300_275, treasuryDiscount, days: 15 },
  ];
  await save({ kind: 'toplu', input: { period: '2025-12', rows } });
  // The list has no column for days. Can Ak's 16.515 is half the minimum wage of 33.030, as his
  // saved wage was half of December's.
  pickLines(core, [
    'Soyadı Adı;Brüt Ücret;Engelli',
    'ER ADA;60000;Hayır',
    'SU GÜL;60000;Evet',
    'AK CAN;16515;Hayır',
  ]);
  const list = await owner.call('bordro.topluDosyaOku', { period: '2026-01', companyId });
  // The rows take over the names as the payroll has them, while the warnings use the spelling of
  // the list, where the user must find the people. "Evet" without a degree is filled up with the
  // saved 2.
  expect(list).toMatchObject({
    rows: [
      { name: 'Ada Er', sgdp: true, days: null },
      { name: 'Gül Su', disabilityDegree: 2, days: null },
      { name: 'Can Ak', days: 15 },
    ],
    warnings: [
      expect.stringMatching(/^AK CAN \(15 gün\)/),
      expect.stringMatching(/^ER ADA: SGDP/),
      expect.stringMatching(/^SU GÜL: engellilik/),
    ],
  });
  // Beside her, whoever has her name the other way round is somebody else.
  pickLines(core, ['Ad Soyad;Brüt Ücret', 'Ada Er;60000', 'Er Ada;60000']);
  const both = await owner.call('bordro.topluDosyaOku', { period: '2026-01', companyId });
  expect(both.status === 'ok' && both.rows.map(({ sgdp }) => sgdp)).toEqual([true, false]);
});

test('a staff list of January hears what December’s premium ceiling left of a bonus', async () => {
  const { core, owner, companyId, save } = await setUp();
  // Wage and bonus make 230.000. December's ceiling lies at 195.041,40, so 34.958,60 ₺ is left
  // over.
  const rows = [{ name: 'Ada Er', grossMinor: 15_000_000, extraPaymentsMinor: 8_000_000 }];
  await save({ kind: 'toplu', input: { period: '2025-12', rows } });
  pickLines(core, ['Ad Soyad;Brüt Ücret', 'ADA ER;150000', 'Can Ak;45000']);
  const told = async (period: string) => {
    const list = await owner.call('bordro.topluDosyaOku', { period, companyId });
    return list.status === 'ok' && list.warnings.filter((text) => text.includes('üst sınırına sığmayan'));
  };
  expect(await told('2026-01')).toEqual([expect.stringContaining('(ADA ER 34.958,60 ₺)')]);
  // The same December isn't mentioned to a list of February; Can Ak, who had no bonus, isn't
  // mentioned in January either.
  expect(await told('2026-02')).toEqual([]);
});

test('January hears that December’s bonus above the premium ceiling was corrected', async () => {
  const { core, owner, companyId, save } = await setUp();
  const month = (period: string, extraPaymentsMinor: number, carriedExtrasMinor: number | null = null) =>
    save({
      kind: 'toplu',
      input: {
        period,
        rows: [{ name: 'Ada', grossMinor: 15_000_000, extraPaymentsMinor, carriedExtrasMinor }],
      },
    });
  // January takes over exactly what December left, so at first the two fit together.
  const [left = null] = (await month('2025-12', 8_000_000)).leftOverExtrasMinor;
  const { id } = await month('2026-01', 0, left);
  core.setNow('2026-02-16T09:00:00.000Z');
  // With a bonus of 60.000 the sum is 210.000, and 14.958,60 ₺ remains above the ceiling. January
  // still holds the earlier amount and must say so.
  await month('2025-12', 6_000_000);
  const january = (await owner.call('bordro.liste', { companyId })).find((saved) => saved.id === id);
  expect(january?.outdated).toContain('Ada devreden ek ödemesi 34.958,60 ₺ idi, bugün 14.958,60 ₺');
});

test.each([
  ['a staff list', true, true],
  ['one person', false, true],
  ['one person of no company', false, false],
])(
  'what the premium ceiling leaves of a bonus ends two months after it was paid, for %s',
  async (_, isStaff, hasCompany) => {
    const { companyId, save } = await setUp();
    // Carried from call to call: what one month leaves goes into the next. The months must
    // therefore be saved one after another.
    let left = 0;
    const leftAfter = async (period: string, extraPaymentsMinor = 0) => {
      const person = { grossMinor: 29_000_000, extraPaymentsMinor, carriedExtrasMinor: left };
      const saved = await save(
        isStaff
          ? { kind: 'toplu', input: { period, rows: [{ name: 'Ada', ...person }] } }
          : { kind: 'brut_net', input: { period, ...person } },
        hasCompany ? companyId : null,
      );
      left = saved.leftOverExtrasMinor[0] ?? 0;
      return left;
    };
    // The ceiling of 297.270 has room for 7.270 a month.
    expect([await leftAfter('2026-01', 5_000_000), await leftAfter('2026-02')]).toEqual([
      4_273_000, 3_546_000,
    ]);
    // January's rest ends with March. March's own bonus fills the room first and leaves 1_000_000
    // − 727_000, or 273_000, which April takes up entirely.
    expect([await leftAfter('2026-03', 1_000_000), await leftAfter('2026-04')]).toEqual([273_000, 0]);
  },
);

test('a payroll that was corrected says so, until the correction is archived', async () => {
  const { core, owner, companyId, save } = await setUp();
  const month = (names: string[], grossMinor: number, cumulativeBaseMinor: number | null = null) => {
    const rows = names.map((name) => ({ name, grossMinor, cumulativeBaseMinor }));
    return save({ kind: 'toplu', input: { period: '2026-01', rows } });
  };
  // The payroll that the loop tries to replace. The second one, with a nameless row, stands for
  // another staff of the same month.
  await month(['Ada', 'Bora', 'Cem'], 6_000_000);
  await month(['Deniz', ''], 5_000_000);
  core.setNow('2026-02-16T09:00:00.000Z');
  const told = async () =>
    (await owner.call('bordro.liste', { companyId, status: 'aktif' })).map(({ outdated }) => outdated);
  // With the base of 5_100_000, the end of the first payroll, the new one continues it and doesn't
  // replace it. Without a base, two of its three people are enough for a correction and one isn't.
  // Nameless rows don't count as the same person.
  for (const [names, words, base] of [
    [['Cem', 'ADA', 'Bora'], null, 5_100_000],
    [['Cem', 'ADA'], 'Ocak 2026 için daha yeni bir bordrosu kayıtlı (16.02.2026'],
    [['Bora'], null],
    [['', 'Ece'], null],
  ] as const) {
    const { id, version } = await month([...names], 7_000_000, base);
    // The oldest payroll comes last in the list, so only the third place may carry a text.
    expect(await told()).toEqual([null, null, words && expect.stringContaining(words)]);
    // Takes the attempt out again, so that the next round starts from the first two payrolls
    // alone.
    await owner.call('bordro.arsivle', { id, version, reason: 'Yanlış ücret' });
  }
  expect(await told()).toEqual([null, null]);
  await month(['Ada', 'Bora', 'Cem'], 7_000_000);
  const old = (await owner.call('bordro.liste', { companyId, status: 'aktif' })).find(
    ({ outdated }) => outdated,
  );
  await owner.call('bordro.arsivle', { id: old?.id ?? '', version: 1, reason: 'Düzeltildi' });
  const archived = await owner.call('bordro.liste', { companyId, status: 'arsiv' });
  // The replaced record would still have a newer one beside it, but listCalculations asks only
  // about active rows.
  expect(archived.find(({ id }) => id === old?.id)).toMatchObject({ outdated: null });
});

test('a month hears that the correction on which it rests was archived', async () => {
  const { core, owner, companyId, save } = await setUp();
  const month = (period: string, grossMinor: number, cumulativeBaseMinor: number | null = null) =>
    save({ kind: 'toplu', input: { period, rows: [{ name: 'Ada', grossMinor, cumulativeBaseMinor }] } });
  await month('2026-01', 6_000_000);
  core.setNow('2026-02-16T09:00:00.000Z');
  const wrong = await month('2026-01', 7_000_000);
  // February begins with 5_950_000, the end of the payroll that is about to be archived.
  const { id } = await month('2026-02', 6_000_000, wrong.monthEndBasesMinor[0]);
  core.setNow('2026-03-16T09:00:00.000Z');
  // With the newer January archived, the older one counts again, and its end of 5_100_000 is what
  // February is measured by.
  await owner.call('bordro.arsivle', { id: wrong.id, version: wrong.version, reason: 'Yanlış ücret' });
  const february = (await owner.call('bordro.liste', { companyId })).find((saved) => saved.id === id);
  expect(february?.outdated).toContain('Ada kümülatif matrahı 59.500,00 ₺ idi, bugün 51.000,00 ₺');
});

// The first rate changes the net wage, which is the headline. The second leaves it as it is and
// changes only the employer's cost, so a comparison of headlines alone would miss it.
test.each([
  ['SGK_ISCI_ORANI', '40.207,53 ₺ idi, bugün'],
  ['ISSIZLIK_ISVEREN_ORANI', 'işveren maliyeti 60.875,00 ₺ idi, bugün'],
])('a saved calculation says so once %s behind it was corrected', async (code, words) => {
  const { core, owner, companyId, save } = await setUp();
  const { id: hesap } = await save({ kind: 'brut_net', input: MONTH });
  // Asks both places that tell the user, the list and the printed report, since each calls
  // outdatedCalculations for itself.
  const told = async () => [
    (await owner.call('bordro.liste', { companyId }))[0]?.outdated ?? '',
    await reportText(owner, payrollReportOf('brut_net').code, { hesap }),
  ];
  for (const text of await told()) expect(text).not.toContain('artık kayıtlara uymuyor');
  // The change must be later than the save: only values updated after createdAt make a record
  // worth computing again.
  core.setNow('2026-01-16T09:00:00.000Z');
  const change = { code, value: '0.15', validFrom: '2026-01-01' };
  await owner.call('uyum.parametreDuzenle', { ...change, reason: 'Yanlış oran girilmişti' });
  for (const text of await told()) expect(text).toContain(words);
});

test('the status names what the user must enter, and a year shows each value for the days on which it held', async () => {
  const { core, owner } = await setUp();
  // Collects the codes whose status is 'yok', across the groups.
  const lacking = async () =>
    (await owner.call('bordro.parametreDurumu', {})).groups.flatMap(({ items }) =>
      items.flatMap(({ code, status }) => (status === 'yok' ? code : [])),
    );
  // The support for tourism begins in May and ends with the year.
  expect(await lacking()).toEqual([]);
  // In the new year the minimum wage has to be entered, while a support that ended with the old
  // year isn't asked for.
  core.setNow('2027-01-04T09:00:00.000Z');
  const missing = await lacking();
  expect(missing).toContain('ASGARI_UCRET_BRUT');
  expect(missing).not.toContain('SGK_TURIZM_DESTEGI_GUNLUK');
  // The employer's rate changed within 2024, so it appears twice, and the second span is cut at
  // the end of the year asked for.
  const { rows, wageTariff, minimumWage } = await owner.call('bordro.gecmisParametreler', { year: 2024 });
  expect(rows.find(({ code }) => code === 'SGK_ISVEREN_ORANI')?.versions).toMatchObject([
    { value: '0.205', effectiveFrom: '2024-01-01', effectiveTo: '2024-08-31' },
    { value: '0.2075', effectiveFrom: '2024-09-01', effectiveTo: '2024-12-31' },
  ]);
  // The tariff is that of 2024, whereas the minimum wages aren't limited to that year and begin
  // with the newest.
  expect([wageTariff.brackets[2]?.upper, minimumWage[0]?.from]).toEqual(['870000', '2026-01-01']);
});
