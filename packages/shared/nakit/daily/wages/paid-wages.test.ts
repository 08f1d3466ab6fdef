/*
 * Runs paidWages on small invented plans and account movements and checks which movements are
 * given to which planned item, and how an order is divided between items. Two fixtures, one for
 * planned wages and one for movements, supply the data; each case varies only dates, amounts,
 * texts or settlement. Amounts are minor units: positive bigints in a plan, negative numbers where
 * money left. Results follow the order of PlannedWages, settled items first and then the largest,
 * so many expectations depend on order.
 */
import { expect, test } from 'vitest';
import { isPlannedWithoutAdvance, paidWages } from './paid-wages.ts';
import { namesWages } from './wage-names.ts';

// “Ücret” also means a fee, so freight, a notary or commissions in the title must rule it out as
// wages.
test.each([
  ['Ücretler', true],
  ['Aralık avans ve ücretler', true],
  ['Haftalık ücretler', true],
  ['Ücret ödemesi', true],
  ['Nakliye ücretleri', false],
  ['Noter ücreti', false],
  ['Ücretler ve komisyonlar', false],
])('“%s” are wages: %s', (title, areWages) => {
  expect(namesWages(title)).toBe(areWages);
});

/**
 * A day in `settledOn` also sets the status, so the two cannot disagree. Cases that need another
 * title spread over this one.
 */
const wages = (id: string, dueDate: string, amountMinor: bigint, settledOn: string | null) => ({
  id,
  companyId: 'a',
  kind: 'odeme' as const,
  source: 'manuel' as const,
  title: 'Maaşlar',
  counterparty: null,
  dueDate,
  payDay: dueDate,
  amountMinor,
  currency: 'TRY',
  probability: 'kesin' as const,
  status: settledOn ? ('gerceklesti' as const) : ('bekliyor' as const),
  settledOn,
  linkedTable: null,
  linkedId: null,
  updatedAt: '',
});
/**
 * The day serves as id, so movements of one case need different days: settle() removes by id and
 * would take both. The default text names wages, which puts the movement into `left`.
 */
const move = (txDate: string, amountMinor: number, text = 'PERSONEL MAAŞ') => ({
  id: txDate,
  companyId: 'a',
  bankId: 'b',
  bankAccountId: 'h',
  accountLabel: '',
  txDate,
  amountMinor,
  text,
});

// Of 415,000 planned, 295,000 on the due day leaves 120,000, just the advance, so both count. Of
// 300,000 only 5,000 is lacking, and adding 120,000 would lead further away. The wage month opens
// on 2025-12-31, 30 days before the due day, so 2025-12-19 is too old. The recorded 240,000 equals
// no movement: there the title “Avans” has to keep the advance out.
test.each([
  ['of the month', '2026-01-20', 'MAAŞ AVANS ÖDEMESİ', 415_000n, 2],
  ['beside a plan of what is left', '2026-01-20', 'MAAŞ AVANS ÖDEMESİ', 300_000n, 1],
  ['of the month before', '2025-12-19', 'MAAŞ AVANS ÖDEMESİ', 415_000n, 1],
  ['for a journey', '2026-01-20', 'PERSONEL YOL AVANSI', 415_000n, 1],
  ['with a record of its own', '2026-01-20', 'MAAŞ AVANS ÖDEMESİ', 415_000n, 1, 'Avans'],
  ['with a record of all', '2026-01-20', 'MAAŞ AVANS ÖDEMESİ', 415_000n, 1, 'Avans', 240_000n],
])('wages and an advance %s', (_, txDate, text, planned, count, title = '', recorded = 120_000n) => {
  const moves = [move(txDate, -120_000, text), move('2026-01-30', -295_000)];
  const advance = { ...wages('2', txDate, recorded, null), title };
  const items = [wages('1', '2026-01-30', planned, '2026-02-03'), ...(title ? [advance] : [])];
  const [paid] = paidWages(
    items,
    () => moves,
    () => false,
  );
  expect(paid?.movements).toHaveLength(count);
});

// By amount alone 40,000 would pass as a part of 54,582. The larger wages are given only in
// `known`, not among the items to be paid.
test('an advance on the month’s wages is no part of a leaver’s severance', () => {
  const severance = { ...wages('2', '2026-01-28', 54_582n, '2026-01-28'), title: 'Kıdem tazminatı' };
  const found = paidWages(
    [severance],
    () => [move('2026-01-16', -40_000, 'MAAŞ AVANSI')],
    () => false,
    [severance, wages('1', '2026-01-30', 442_000n, null)],
  );
  expect(found).toEqual([]);
});

// For wages due on 2026-01-05 the wage month opens on 2025-12-06, and a payment that is merely
// near counts only more than 20 days after that: 2025-12-31 does, 2025-12-24 does not. The exact
// 260 may come earlier, on 2025-12-22.
test.each([
  ['before the end of the year', [move('2025-12-05', -250), move('2025-12-31', -255)], 1],
  ['each week', [move('2025-12-22', -250), move('2025-12-29', -255)], 0],
  ['late, of the month before', [move('2025-12-24', -255)], 0],
  ['as a bonus', [move('2025-12-31', -255, 'PERSONEL MAAŞ İKRAMİYE')], 0],
  ['under another name', [move('2025-12-31', -255, 'PERSONEL ÖDEMESİ')], 1],
  ['by an order that names nobody', [move('2025-12-31', -260, 'TOPLU ÖDEME')], 1],
  ['by no order of another sum', [move('2025-12-31', -255, 'TOPLU ÖDEME')], 0],
  ['two weeks before', [move('2025-12-22', -260)], 1],
])('salaries that were paid %s', (_, moves, count) => {
  // Settlement changes how far near() looks ahead, not where it starts, so early payments must be
  // found either way.
  for (const settledOn of [null, '2026-01-05'])
    expect(
      paidWages(
        [wages('1', '2026-01-05', 260n, settledOn)],
        () => moves,
        () => false,
      ),
    ).toHaveLength(count);
});

// While the first month is open and unpaid, 255 on 2026-01-28 could belong to either month, so
// nobody gets it. Once that month is settled, 60 in advance and 200 early make the 260 of the
// second.
test.each([
  ['paid late', '2026-01-28', [move('2026-01-28', -255)], ['1']],
  ['not paid yet', null, [move('2026-01-28', -255)], []],
  [
    'paid, and the next ones early, less an advance',
    '2026-01-05',
    [move('2026-01-05', -255), move('2026-01-16', -60, 'MAAŞ AVANSI'), move('2026-01-30', -200)],
    ['1', '2', '2'],
  ],
])('salaries of the month before that were %s', (_, settledOn, moves, paid) => {
  const found = paidWages(
    [wages('1', '2026-01-05', 260n, settledOn), wages('2', '2026-02-05', 260n, null)],
    () => moves,
    () => false,
  );
  expect(found.flatMap(({ item, movements }) => movements.map(() => item.id))).toEqual(paid);
});

// The window of open wages reaches 20 days on, and 940 + 75 would fit 1,000; only the text keeps
// the later payment out.
test.each(['KIDEM TAZMİNATI ALİ ÖZ', 'MAAŞ AVANSI'])('%s days after the wages is no part of them', (text) => {
  const [paid] = paidWages(
    [wages('1', '2026-01-05', 1000n, null)],
    () => [move('2026-01-05', -940), move('2026-01-16', -75, text)],
    () => false,
  );
  expect(paid?.movements).toHaveLength(1);
});

// Two names must agree, so “Ali” alone is not enough, and 3,900 is below 40% of 54,582. A text
// that tells of rent is no pay, and a title in the plural, “maaşları”, is not searched for a
// person.
test.each([
  ['EFT ALİ KAYA', -53_900, 1],
  ['EFT ALİ DEMİR', -53_900, 0],
  ['EFT ALİ KAYA', -3_900, 0],
  ['EFT ALİ KAYA KİRA', -53_900, 0],
  ['EFT EGE CAM FABRİKA ELEKTRİK', -53_900, 0, 'Ege Cam fabrika maaşları'],
])('a leaver’s severance and “%s” of %i', (text, amount, count, title = 'Kıdem tazminatı Ali Kaya') => {
  const found = paidWages(
    [{ ...wages('1', '2026-01-28', 54_582n, null), title }],
    () => [move('2026-01-28', amount, text)],
    () => false,
  );
  expect(found).toHaveLength(count);
});

// Both items fit the movement equally well; the earlier due month goes first.
test('who pays a month late has paid the wages of the month before', () => {
  const found = paidWages(
    [wages('1', '2025-12-05', 260n, '2026-01-05'), wages('2', '2026-01-05', 260n, '2026-02-05')],
    () => [move('2026-01-05', -255)],
    () => false,
  );
  expect(found.map(({ item }) => item.id)).toEqual(['1']);
});

// 258 is nearer to 260 than 255 is, but for the first item it is late, and lateness is compared
// before the difference.
test('wages that are noted when the next are paid were paid on their own day', () => {
  const found = paidWages(
    [wages('1', '2026-01-05', 260n, '2026-02-05'), wages('2', '2026-02-05', 260n, '2026-02-06')],
    () => [move('2026-01-05', -255), move('2026-02-05', -258)],
    () => false,
  );
  expect(Object.fromEntries(found.map(({ item, movements }) => [item.id, movements[0].txDate]))).toEqual({
    1: '2026-01-05',
    2: '2026-02-05',
  });
});

// 251 is nearer to the open 250, yet a payment on the day of settlement that is not late comes
// first. In the second case this also outranks the earlier month.
test.each([
  ['2026-01-05', '2026-01-05'],
  ['2026-01-31', '2026-02-02'],
])(
  'what was paid on the day on which wages were settled leaves others open that were due on %s',
  (open, day) => {
    const found = paidWages(
      [wages('1', open, 250n, null), wages('2', day, 260n, day)],
      () => [move(day, -251)],
      () => false,
    );
    expect(found.map(({ item }) => item.id)).toEqual(['2']);
  },
);

// 60 + 140 is just 200, but 140 left within 20 days of 2025-11-19, where the wage month opens, so
// the advance belonged to those wages.
test('an advance is of the fortnight’s wages that came next', () => {
  const found = paidWages(
    [wages('1', '2025-12-19', 200n, null)],
    () => [move('2025-11-26', -60, 'MAAŞ AVANSI'), move('2025-12-05', -140)],
    () => false,
  );
  expect(found).toEqual([]);
});

// 442 + 54 - 40 = 456. The severance gets 54 of the order, and the wages the other 402 with the
// advance of 40.
test('one order pays wages with a leaver’s severance, less what was advanced', () => {
  const found = paidWages(
    [wages('1', '2026-01-30', 442n, '2026-01-30'), wages('2', '2026-01-30', 54n, '2026-01-30')],
    () => [move('2026-01-16', -40, 'MAAŞ AVANSI'), move('2026-01-30', -456)],
    () => false,
  );
  const sums = found.map(({ movements }) => movements.reduce((sum, { amountMinor }) => sum - amountMinor, 0));
  expect(sums).toEqual([442, 54]);
});

test('of two payments of wages each takes the movement of its amount', () => {
  const items = [wages('1', '2026-02-10', 42_686n, null), wages('2', '2026-02-08', 67_000n, '2026-02-16')];
  const moves = [move('2026-02-16', -67_000), move('2026-02-17', -42_686)];
  const paid = paidWages(
    items,
    () => moves,
    () => false,
  );
  // The settled item comes first although it is the second in the input.
  expect(paid.map(({ item, movements }) => [item.id, ...movements.map(({ id }) => id)])).toEqual([
    ['2', '2026-02-16'],
    ['1', '2026-02-17'],
  ]);
  // Of two banks: the next payment is none of them, though it is as much.
  const ofTwoBanks = paidWages(
    [wages('3', '2026-02-10', 100n, '2026-02-10'), wages('4', '2026-02-11', 40n, null)],
    () => [move('2026-02-10', -60), move('2026-02-11', -40)],
    () => false,
  );
  expect(ofTwoBanks.map(({ item, movements }) => [item.id, movements.length])).toEqual([['3', 2]]);
});

// Where the sum is not exact, the largest item takes the difference: 774 less a bonus of 120
// leaves 654. The 20 by which 670 exceeds 650 are too few to explain 61, which must be less than
// twice the excess, so that item stays unpaid.
test.each([
  ['with a leaver’s severance', [654n, 61n], [-633, -82], [654, 61]],
  ['with a bonus, where they were estimated', [650n, 120n], [-774], [654, 120]],
  ['of two branches', [400n, 250n], [-654], [404, 250]],
  ['of one branch, and the next day’s of the other', [350n, 300n], [-352, -299], [352, 299]],
  ['of one branch, and the next day’s of the larger one', [300n, 350n], [-299, -352], [352, 299]],
  ['alone, and somewhat more', [650n, 61n], [-670], [670]],
  ['of all but one worker', [1000n], [-940, -75], [1015]],
])('one order pays wages %s', (_, planned, paid, shares) => {
  const items = planned.map((amount, at) => wages(String(at), '2025-12-05', amount, '2025-12-06'));
  const found = paidWages(
    items,
    () => paid.map((amount, at) => move(`2025-12-0${at + 4}`, amount)),
    () => false,
  );
  const sum = (amounts: readonly number[]) => amounts.reduce((total, amount) => total - amount, 0);
  expect(found.map(({ movements }) => sum(movements.map(({ amountMinor }) => amountMinor)))).toEqual(shares);
});

test('wages of each week take its own payment', () => {
  const weeks = ['2025-12-05', '2025-12-12', '2025-12-19'];
  const found = paidWages(
    weeks.map((day) => wages(day, day, 1000n, null)),
    () => [move('2025-12-05', -1015), move('2025-12-12', -987), move('2025-12-19', -1008)],
    () => false,
  );
  // Equal amounts are ordered by the latest due day, hence the reversed weeks.
  expect(found.map(({ item, movements }) => [item.id, ...movements.map(({ id }) => id)])).toEqual(
    weeks.toReversed().map((day) => [day, day]),
  );
});

// The month before is tried with the same plan: 302,000 already covers 300,000 without the
// advance, while 415,000 needs it.
test.each([
  ['what is left after it', 300_000n, 110_000, true],
  ['all of them', 415_000n, 110_000, false],
  ['what is left, and nobody had one before', 300_000n, 0, false],
])('wages beside an advance are planned as %s', (_, planned, advanced, isNet) => {
  const before = [move('2025-12-19', -advanced, 'MAAŞ AVANS ÖDEMESİ'), move('2025-12-31', -302_000)];
  // A movement of zero would still bear the text of an advance.
  const moves = before.filter(({ amountMinor }) => amountMinor);
  expect(isPlannedWithoutAdvance(wages('1', '2026-01-30', planned, null), moves)).toBe(isNet);
});

// 80,000 + 70,000 make the planned 150,000; with 60,000 the sum fails, and no part of it is taken.
test.each([
  ['that add up to it', 'Avanslar', -70_000, 2],
  ['of another sum', 'Avanslar', -60_000, undefined],
  ['beside one planned for a journey', 'Yol avansı', -70_000, undefined],
])('planned advances and two %s', (_, title, second, count) => {
  const moves = [move('2026-01-15', -80_000, 'AHMET KAYA AVANS'), move('2026-01-16', second, 'ALİ ÖZ AVANS')];
  const [paid] = paidWages(
    [{ ...wages('1', '2026-01-15', 150_000n, '2026-01-16'), title }],
    () => moves,
    () => false,
  );
  expect(paid?.movements.length).toBe(count);
});
