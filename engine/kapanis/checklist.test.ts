/*
 * Checks the checklist for closing a period on small trial balances: the status of each closing
 * item, its impact and message, and which items turn into findings. linesOf makes lines from an
 * object of balances, checklist runs the whole list on them for the full year 2025, and itemOf
 * picks one item. Most combinations stand in one table. Tests in which turnovers matter set the
 * debit and credit totals on the lines themselves, since a balance alone doesn't tell of them. One
 * test looks at how currencies are recognised in account names.
 */
import { expect, test } from 'vitest';
import { foreignCurrencyCodesInLines } from '#shared/analiz/accounts/account-currencies.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { trialBalance } from '#shared/analiz/tablolar/testing/trial-balance.ts';
import type { ClosingCode, ClosingStatus } from '#shared/kapanis/closing-checklist.ts';
import { D } from '#shared/money/decimal.ts';
import { DEFAULT_LEGAL_PARAMETERS } from '#shared/parametre/seeds/index.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import { kapanisBulgulari } from '../bulgu/of-views.ts';
import { kapanisKontrolListesi } from './checklist.ts';
import type { ChecklistInput } from './records.ts';

/** A key is an account's code, followed by its name where that matters. */
type Balances = Record<string, number>;

/**
 * Splits the key at its spaces after the trial balance was built, so "102.02 USD" becomes the code
 * 102.02 with the name USD. Amounts below zero are credit balances. As the balances are keys of an
 * object, a code can stand twice only with different names, and plain numbers such as 600 are
 * listed in ascending order before other keys, whatever the order in which they were written.
 */
const linesOf = (balances: Balances): ParsedMizanLine[] =>
  trialBalance(balances).map((line) => {
    const [accountCode = '', ...name] = line.accountCode.split(' ');
    return { ...line, accountCode, accountName: name.join(' ') };
  });

/**
 * The defaults hold no opening balances, exchange rates or legal parameters, so amounts that
 * depend on a rate come out as unknown. The input is spread last and may bring its own lines;
 * these replace the ones made from the balances, which is why such tests pass an empty object
 * first.
 */
const checklist = (balances: Balances, input: Partial<ChecklistInput> = {}) =>
  kapanisKontrolListesi({
    lines: linesOf(balances),
    period: { year: 2025, months: 12, endDate: '2025-12-31', closesYear: true },
    openingLines: null,
    fxRates: [],
    parameters: [],
    ...input,
  });

/**
 * Gives undefined when the list has no such item. The optional access in the tests then makes the
 * comparison fail instead of throwing.
 */
const itemOf = (code: ClosingCode, balances: Balances, input?: Partial<ChecklistInput>) =>
  checklist(balances, input).items.find((item) => item.code === code);

// Account 335 ends at zero with 900 on both sides, so its turnover is the one sign that there were
// wages. The severance item must then be reported as missing. A check that looked at balances
// alone would not see any staff.
test('wages that were paid in full still tell of staff', () => {
  const [line] = linesOf({ 335: 0 });
  const lines = line ? [{ ...line, debitTotal: D(900), creditTotal: D(900) }] : [];
  expect(checklist({}, { lines }).items.find(({ code }) => code === 'KIDEM')?.status).toBe('yapilmamis');
});

// The year opens with 300 on 371, which the credit of 300 clears. Of the debit of 550, the
// remaining 250 is therefore this period's own offset. Comparing the balances alone, 250 now and
// 300 before, would look as if nothing had been booked.
test('a quarter’s tax is offset on 371 after last year’s, though that was more', () => {
  const lines = linesOf({ 371: 250 }).map((line) => ({ ...line, debitTotal: D(550), creditTotal: D(300) }));
  const { items } = checklist({}, { ...HALF_YEAR, ...opening({ 371: 300 }), lines });
  expect(items.find(({ code }) => code === 'GECICI_VERGI')?.status).toBe('yapilmis');
});

test.each([
  [0, 'belirlenemedi'],
  [30, 'yapilmis'],
])('insurance that was paid ahead, of which %i became a cost in the year, is “%s”', (spent, status) => {
  // The 120 paid for insurance is the debit of 180, and the part that became a cost is its credit,
  // so 30 spent leaves a balance of 90. With no credit the whole 120 is still there, and nothing
  // shows that it was spread over the year. Account 100 keeps its balance of 50 as 120 less 70.
  const lines = linesOf({ '180 Sigorta': 120 - spent, 100: 50 }).map((line) => ({
    ...line,
    debitTotal: D(120),
    creditTotal: line.accountCode === '180' ? D(spent) : D(70),
  }));
  const { items } = checklist({}, { lines });
  expect(items.find(({ code }) => code === 'DONEM_AYIRICI')?.status).toBe(status);
});

// The number after the balances is what left the stock, booked as the credit of the accounts that
// begin with 15. What decides is where the cost stands and not just how much it is: 5000 on 740
// can account for the restaurant's food, but the trader's 9000 on 770 doesn't stand for goods
// sold. Costs of production on 710 and 720 leave it open, as part of the output may be unsold.
test.each<[name: string, Balances, issued: number, status: ClosingStatus]>([
  ['a restaurant’s food', { 153: 240, 740: 5000 }, 2460, 'yapilmis'],
  ['a fitter’s little of much material', { 150: 5000, '740.01': 900, '740.02': 300 }, 300, 'yapilmis'],
  ['what a kiosk used, by kind', { 153: 240, 790: 2500 }, 2460, 'yapilmis'],
  ['what a workshop made, sold or not', { 150: 240, 710: 2460, 720: 900 }, 2460, 'belirlenemedi'],
  ['a repairer’s parts, of which some went back', { 153: 5000, 740: 900 }, 300, 'yapilmamis'],
  ['a trader’s goods', { 153: 5000, 770: 9000 }, 2460, 'yapilmamis'],
])('%s is a cost once it was booked as one', (_name, balances, issued, status) => {
  const lines = linesOf({ ...SALES, ...balances }).map((line) => {
    const credit = line.accountCode.startsWith('15') ? D(issued) : line.creditBalance;
    // The debit is chosen so that debit less credit still equals the balance. Stock of 240 from
    // which 2460 was issued needs a debit of 2700, and sales of 1000 get a debit of 0. Changing
    // just the credit would give lines that contradict their own balances.
    return {
      ...line,
      debitTotal: line.debitBalance.plus(credit).minus(line.creditBalance),
      creditTotal: credit,
    };
  });
  const { items } = checklist({}, { ...HALF_YEAR, lines });
  expect(items.find(({ code }) => code === 'STOK_SMM')?.status).toBe(status);
});

/**
 * The tests above use these three constants too. That works because their callbacks run after the
 * whole module was loaded, but the table below reads them while loading, so they must stay above
 * it.
 */
const HALF_YEAR = { period: { year: 2025, months: 6, endDate: '2025-06-30', closesYear: false } };
const opening = (balances: Balances) => ({ openingLines: linesOf(balances) });
/**
 * Sales decide whether many items apply at all: stock of 100 alone needs no cost of sales, but
 * together with these sales its absence is reported.
 */
const SALES = { 600: -1000 };

/** The impact is an amount, "?" when it is unknown, "~" before an estimate, and null when there is none. */
const CASES: [ClosingCode, Balances, ClosingStatus, impact: string | null, Partial<ChecklistInput>?][] = [
  ['AMORTISMAN', { 250: 900, 258: 100 }, 'uygulanmaz', null],
  ['AMORTISMAN', { 253: 900, 796: 90 }, 'yapilmis', '90'],
  ['AMORTISMAN', { 253: 900 }, 'yapilmamis', '?'],
  ['AMORTISMAN', { 253: 900, 257: -300 }, 'belirlenemedi', null],
  ['AMORTISMAN', { 253: 900, 257: -300 }, 'yapilmis', '~100', opening({ 257: -200 })],
  ['AMORTISMAN', { 253: 900, 257: -300 }, 'yapilmamis', '?', opening({ 257: -300 })],
  ['AMORTISMAN', { 253: 900, 257: -300 }, 'belirlenemedi', null, opening({ 257: -400 })],
  ['AMORTISMAN', { 253: 300, 257: -300 }, 'uygulanmaz', null, opening({ 257: -300 })],
  ['KIDEM', { 472: -50, 335: -10 }, 'yapilmis', '50'],
  ['KIDEM', { 372: 0, 361: -10 }, 'yapilmamis', '?'],
  ['KIDEM', { 372: 5, 791: 0 }, 'belirlenemedi', null],
  ['KIDEM', { 361: -10 }, 'belirlenemedi', '?', { lacksOpening: true }],
  ['REESKONT', {}, 'belirlenemedi', null, { lacksOpening: true }],
  ['STOK_SMM', { 153: 100, 590: -100 }, 'belirlenemedi', null],
  ['STOK_SMM', { 153: 100, 590: -100, 770: 9 }, 'uygulanmaz', null],
  ['REESKONT', { 100: 9, 647: -5, 657: 8 }, 'uygulanmaz', null],
  ['REESKONT', { 647: -5, 657: 8 }, 'belirlenemedi', null],
  ['REESKONT', { 121: 100, 122: -8 }, 'yapilmis', null],
  ['REESKONT', { 121: 100, 122: -8, 647: -5, 657: 8 }, 'yapilmis', '3'],
  ['REESKONT', { 221: 100 }, 'yapilmamis', '?'],
  ['REESKONT', { 121: 100, 122: -8 }, 'yapilmamis', '?', opening({ 122: -8 })],
  ['REESKONT', { 121: 100, 122: -8, 647: -8, 657: 8 }, 'yapilmis', '0', opening({ 122: -8 })],
  ['KUR_DEGERLEME', { 102: 100, '253 Makine (EUR)': 50, ...SALES }, 'uygulanmaz', null],
  ['KUR_DEGERLEME', { 102: 100, 601: -100 }, 'belirlenemedi', null],
  ['KUR_DEGERLEME', { 102: 100, '320.02 Milano · Yurt dışı satıcılar': -100 }, 'belirlenemedi', null],
  ['KUR_DEGERLEME', { '100.02 Döviz kasası': 100, ...SALES }, 'yapilmamis', '?'],
  ['KUR_DEGERLEME', { '102.02 USD': 100 }, 'belirlenemedi', '?'],
  ['KUR_DEGERLEME', { '102.02 USD': 100, 646: -5 }, 'belirlenemedi', '?'],
  ['KUR_DEGERLEME', { '300.02 EUR kredi': -100, 660: 5 }, 'belirlenemedi', '?'],
  [
    'KUR_DEGERLEME',
    { '102.02 USD': 100, '646.01 Tahsilat': -2, '646.02 KUR DEĞERLEME': -5 },
    'yapilmis',
    '5',
  ],
  ['STOK_SMM', { 153: 100 }, 'uygulanmaz', null],
  ['STOK_SMM', { ...SALES, 621: 700 }, 'yapilmis', '700'],
  ['STOK_SMM', { ...SALES, 621: 700, 152: 90, 153: -50 }, 'belirlenemedi', null],
  ['STOK_SMM', { ...SALES, 153: 100 }, 'yapilmamis', '?'],
  ['STOK_SMM', { ...SALES, 159: 100 }, 'belirlenemedi', null],
  ['YANSITMA', { 770: 0 }, 'uygulanmaz', null],
  ['YANSITMA', { 770: 1000, 771: -1000 }, 'yapilmis', null],
  ['YANSITMA', { 770: 1000, 771: -1100, 794: 500, 798: -400 }, 'yapilmamis', '200'],
  ['DONEM_AYIRICI', {}, 'belirlenemedi', null],
  ['DONEM_AYIRICI', { 280: 60 }, 'yapilmis', null, HALF_YEAR],
  ['DONEM_AYIRICI', { 280: 60, 380: -5, 480: -30 }, 'yapilmamis', '~60'],
  ['GECICI_VERGI', { 371: 40 }, 'yapilmis', '40'],
  ['GECICI_VERGI', { 370: -70 }, 'uygulanmaz', null],
  ['GECICI_VERGI', { 193: 90 }, 'belirlenemedi', null],
  ['GECICI_VERGI', { 193: 90, 370: -70 }, 'belirlenemedi', null, HALF_YEAR],
  ['GECICI_VERGI', { 193: 90, 370: -70 }, 'yapilmamis', '70'],
  ['GECICI_VERGI', { 170: 9, '193.05 Hakediş stopajı': 90, 370: -70 }, 'uygulanmaz', null],
  ['GECICI_VERGI', { 371: 250, ...SALES }, 'yapilmamis', '?'],
  ['GECICI_VERGI', { 193: 250, ...SALES }, 'yapilmamis', '?'],
  ['GECICI_VERGI', { 371: 250, ...SALES }, 'yapilmis', '250', HALF_YEAR],
  ['GECICI_VERGI', { 193: 90, 371: 250 }, 'belirlenemedi', null, { ...HALF_YEAR, ...opening({ 371: 250 }) }],
  ['GECICI_VERGI', { 371: 250 }, 'uygulanmaz', null, { ...HALF_YEAR, ...opening({ 193: 250 }) }],
  ['GECICI_VERGI', { 100: 1000, ...SALES }, 'yapilmamis', '~250', { parameters: DEFAULT_LEGAL_PARAMETERS }],
  [
    'GECICI_VERGI',
    { 100: 1000, 950: 300, ...SALES },
    'yapilmamis',
    '~250',
    { parameters: DEFAULT_LEGAL_PARAMETERS, ...opening({ 950: 300 }) },
  ],
  ['GECICI_VERGI', { 600: 0, 590: -1000 }, 'yapilmamis', '?'],
  ['GECICI_VERGI', { 590: -1000 }, 'belirlenemedi', '?'],
  ['GECICI_VERGI', { ...SALES, 691: 250, '360.05 Kurumlar vergisi': -250 }, 'uygulanmaz', null],
  ['GECICI_VERGI', { 193: 60, 370: -250, 371: 50, 590: -750 }, 'yapilmamis', '60'],
  ['GECICI_VERGI', { 193: 60, 370: -250, 371: 250, 590: -750 }, 'yapilmis', '250'],
  [
    'GECICI_VERGI',
    { 370: -100, 371: 100, 590: -900 },
    'belirlenemedi',
    '~150',
    { parameters: DEFAULT_LEGAL_PARAMETERS },
  ],
  ['GECICI_VERGI', { 193: 250, 580: 1000, ...SALES }, 'belirlenemedi', null],
  ['GECICI_VERGI', { 193: 250, 580: 950, '770.99 Trafik cezaları': 100, ...SALES }, 'yapilmamis', '?'],
  ['GECICI_VERGI', { 193: 250, 770: 1000, ...SALES }, 'belirlenemedi', null],
  ['GECICI_VERGI', { 193: 250, 640: -1000 }, 'belirlenemedi', null],
  ['GECICI_VERGI', { 193: 250, ...SALES }, 'belirlenemedi', null, { reliefs: D(1000) }],
  ['GECICI_VERGI', { 193: 250, ...SALES }, 'belirlenemedi', null, { companyType: 'SAHIS' }],
  ['GECICI_VERGI', { 193: 250, 600: 0, 590: -1000 }, 'yapilmamis', '?'],
  ['GECICI_VERGI', { 193: 250, 100: 750, 600: 0, 690: -1000 }, 'yapilmamis', '?'],
  ['GECICI_VERGI', { 193: 250, 600: 0, 691: 0, 590: -1000 }, 'belirlenemedi', null],
  ['GECICI_VERGI', { 193: 250, 590: -1000 }, 'belirlenemedi', null],
  ['GECICI_VERGI', { 193: 250, 600: 0, 591: 1000 }, 'belirlenemedi', null],
  ['ORTAK_CARI', { 331: -500, ...SALES }, 'uygulanmaz', null],
  ['ORTAK_CARI', { '331.01': -500, '331.02': 200, ...SALES }, 'yapilmamis', '?'],
  ['ORTAK_CARI', { '136.01 Ortak Ahmet Yılmaz': 500, ...SALES }, 'yapilmamis', '?'],
  ['ORTAK_CARI', { 133: 500, ...SALES }, 'belirlenemedi', null],
  ['ORTAK_CARI', { '136.01 Grup şirketi Bora': 500, ...SALES }, 'belirlenemedi', null],
  [
    'ORTAK_CARI',
    { 131: 500, 133: 500, '642 Ortaklardan adat faizi': -400, ...SALES },
    'belirlenemedi',
    '400',
  ],
  ['ORTAK_CARI', { 131: 200 }, 'belirlenemedi', '?'],
  ['ORTAK_CARI', { 131: 200 }, 'uygulanmaz', null, { companyType: 'SAHIS' }],
  ['ORTAK_CARI', { 131: 200, '642.01 Mevduat faizi': -9 }, 'belirlenemedi', '?'],
  ['ORTAK_CARI', { 131: 200, '642.02 ORTAKLARDAN ALINAN FAİZ': -9 }, 'yapilmis', '9'],
];

// Turned into objects so that the title can name the fields, and so that a case without further
// input simply leaves it undefined.
test.each(
  CASES.map(([code, balances, status, impact, input]) => ({ code, balances, status, impact, input })),
)('$code of $balances is $status', ({ code, balances, status, impact, input }) => {
  const item = itemOf(code, balances, input);
  const found = item?.impact;
  // Brings the impact into the notation of the table. An item without one stays null, and an
  // impact whose value is unknown becomes "?", so the two can't be confused. A value of zero is
  // shown as "0", as with discounts of 8 on both sides. The sign "~" marks an estimate:
  // accumulated depreciation that grew from 200 to 300 gives "~100".
  const shown = found && `${found.status === 'tahmini' ? '~' : ''}${found.value ?? '?'}`;
  // Status and impact are compared together, so a failing case shows both at once.
  expect([item?.status, shown]).toEqual([status, impact]);
});

// The notes receivable have their discount on 122, while the notes payable of 1.250,50 have none
// on 322. The message may therefore speak of the debts alone. The text is compared in full,
// including the Turkish number format, and for an interim period the same sentence must be kept
// and one more added.
test('a finding names only the missing side, and an interim period adds its reservation', () => {
  const balances = { 121: 100, 122: -8, 321: -1250.5 };
  const finding = 'borç senetleri 1.250,50 ₺ için reeskont (322 / 422) yok.';
  expect(itemOf('REESKONT', balances)?.message).toBe(finding);
  expect(itemOf('REESKONT', balances, HALF_YEAR)?.message).toBe(
    `${finding} Ara dönemde bu kayıt yıl sonuna bırakılmış olabilir.`,
  );
});

// The balances also leave depreciation, reflection and the provision for severance pay open. For
// the half year the list of findings must be exactly the cost of sales; for the full year it is
// enough that depreciation is among them, since other findings stand beside it.
test('of the entries that an interim period leaves to the end of the year only the cost of sales is a finding', () => {
  const balances = { ...SALES, 153: 100, 253: 900, 770: 400, 335: -10 };
  const found = (input?: Partial<ChecklistInput>) =>
    kapanisBulgulari(figuresToDto({ items: checklist(balances, input).items })).items.map(
      ({ anahtar }) => anahtar,
    );
  expect(found(HALF_YEAR)).toEqual(['kapanis:STOK_SMM']);
  expect(found()).toContain('kapanis:AMORTISMAN');
});

test("a partner's interest is estimated for the months of the period, and a repaid loan is no reason to skip it", () => {
  const rate = {
    code: 'TCMB_AVANS_FAIZ_YILLIK',
    value: '0,40',
    validFrom: '2025-01-01',
    basis: '',
    status: 'ONAYLI',
  } as const;
  // 1000 × 0,40 × 6 ÷ 12 = 200. The rate is written with a decimal comma, which must be
  // understood, and the impact has to name both its sources: the account and the parameter.
  expect(
    itemOf('ORTAK_CARI', { 131: 1000, ...SALES }, { ...HALF_YEAR, parameters: [rate] })?.impact,
  ).toMatchObject({
    value: D(200),
    status: 'tahmini',
    sources: [{ id: '131' }, { id: rate.code }],
  });
  // The loan was given and repaid within the year, so 131 ends at zero with 900 on both sides.
  // Interest may still be due for the time between, hence the item stays undetermined and isn't
  // dismissed as not applicable.
  const repaid = linesOf({ 131: 0 }).map((line) => ({ ...line, debitTotal: D(900), creditTotal: D(900) }));
  expect(itemOf('ORTAK_CARI', {}, { lines: repaid })?.status).toBe('belirlenemedi');
});

/**
 * A ledger with one loan. Its amount is in kuruş, so 140.000.000 is the 1.400.000 lira that the
 * tests put on 131; if the two differed, the ledger would no longer explain the balance. A date
 * before the start of the year means that the loan was owed all year.
 */
const owedFrom = (txDate: string): ChecklistInput['partnerYear'] => ({
  startDate: '2025-01-01',
  endDate: '2025-12-31',
  movements: [{ accountCode: '131', accountName: 'Ortak', txDate, debitMinor: 140_000_000, creditMinor: 0 }],
});

// Interest counts by the name of its account: income from a partner does, but that from
// subsidiaries or bank deposits leaves the item open. The amount is measured against what the loan
// should have borne. For a loan owed all year that is about 622.875, so 600.000 is enough and
// 10.000 is not; for one given on 20 December it is about 18.296, and 10.000 will do. Without a
// ledger, a low amount is a doubt and not a missing entry.
test.each<[income: Balances, lentOn: string | null, ClosingStatus]>([
  [{ '642.02 Ortaklardan adat faizi': -600_000 }, null, 'yapilmis'],
  [{ '642.02 Ortaklardan adat faizi': -600_000 }, '2024-12-31', 'yapilmis'],
  [{ '642.02 Faiz gelirleri - ortaktan': -600_000 }, null, 'yapilmis'],
  [{ '642.02 Şirket ortağı finansman geliri': -600_000 }, null, 'yapilmis'],
  [{ '642.02 Bağlı ortaklıklardan faiz': -5000 }, null, 'belirlenemedi'],
  [{ '642.02 Ortaklardan adat faizi': -10_000 }, null, 'belirlenemedi'],
  [{ '642.02 Ortaklardan adat faizi': -10_000 }, '2024-12-31', 'yapilmamis'],
  [{ '642.02 Ortaklardan adat faizi': -10_000 }, '2025-12-20', 'yapilmis'],
  [{ '642.01 Mevduat faizi': -5000 }, '2024-12-31', 'belirlenemedi'],
])('interest of %j on 1.400.000 that a partner owes since %s is %s', (income, lentOn, status) => {
  const item = itemOf(
    'ORTAK_CARI',
    { 131: 1_400_000, ...SALES, ...income },
    { parameters: DEFAULT_LEGAL_PARAMETERS, partnerYear: lentOn ? owedFrom(lentOn) : null },
  );
  expect(item?.status).toBe(status);
  // The message must name what a full year would have borne, a sum between 620.000 and 630.000,
  // and after it the amount that was booked, so that a reader can compare the two.
  if (status !== 'yapilmis') expect(item?.message).toMatch(/62\d\.\d{3},\d\d.*(10|5)\.000,00/);
});

test('what was lent in December bears interest from that day on', () => {
  const balances = { 131: 1_400_000, ...SALES };
  const parameters = DEFAULT_LEGAL_PARAMETERS;
  const impactOf = (partnerYear: ChecklistInput['partnerYear']) =>
    itemOf('ORTAK_CARI', balances, { parameters, partnerYear })?.impact?.value?.toString();
  // 1.400.000 × 12 days × 39,75 % ÷ 365; a ledger that doesn't explain the balance tells no days.
  expect(impactOf(owedFrom('2025-12-20'))).toBe('18295.89');
  // With no movements the ledger can't account for the 1.400.000, so the balance is taken as owed
  // for the whole year. The result is more than 39,75 % of the balance, which would be 556.500,
  // because a higher rate held for part of the year.
  expect(impactOf({ startDate: '2025-01-01', endDate: '2025-12-31', movements: [] })).toBe('622875.34');
});

// The amounts are added without their signs, 100 + 30 + 7 = 137. Setting the debts off against the
// cash would give 63 and hide how much has to be valued.
test('what is held and owed in foreign currency adds up, long-term debts too', () => {
  const held = { '102.02 USD': 100, '300.02 EUR kredi': -30, '400.02 EUR kredi': -7 };
  expect(itemOf('KUR_DEGERLEME', held)?.evidence.value).toEqual(D(137));
});

// Exports on 601 hint at foreign currency, but neither name of the cash account tells of one.
// Where 102 stands alone, a more detailed trial balance could answer the question; where 102.01 is
// already there, asking for it would not help.
test('sub-accounts are asked for only where the trial balance has none', () => {
  const advice = (cash: string) =>
    itemOf('KUR_DEGERLEME', { [cash]: 100, 601: -100 })?.recommendation?.includes('mizanı yükleyin');
  expect([advice('102'), advice('102.01 Ziraat')]).toEqual([true, false]);
});

// Each name gets a sub-account of its own with a balance of 1, so names can't overwrite one
// another. The result is sorted and free of duplicates: the first four names give three codes, as
// "Banka (USD)" and "ABD Doları" are the same currency.
test('currencies are recognised as whole words in the names of accounts that have a balance', () => {
  const named = (...names: string[]) =>
    foreignCurrencyCodesInLines(
      linesOf(Object.fromEntries(names.map((name, index) => [`102.${index} ${name}`, 1]))),
    );
  expect(named('Banka (USD)', 'AVRO HESABI', 'İNGİLİZ STERLİNİ', 'ABD Doları')).toEqual([
    'EUR',
    'GBP',
    'USD',
  ]);
  // The longer name must win, or the word for dollar would add USD.
  expect(named('Kanada Doları')).toEqual(['CAD']);
  // A currency inside a longer word doesn't count, and "Cad." is the usual short form of the word
  // for street, not the Canadian dollar.
  expect(named('Eurotek A.Ş.', 'Bağdat Cad. Şubesi', 'Doğan Grubu')).toEqual([]);
  expect(foreignCurrencyCodesInLines(linesOf({ '102 USD': 0 }))).toEqual([]);
  expect(named('Garanti Pound', 'Garanti Sterling')).toEqual(['GBP']);
  // Digits and underscores must end a word here. The word boundary of a regular expression treats
  // them as letters and would miss both AKBANK_USD and 6299123EUR.
  expect(named('AKBANK_USD', '6299123EUR', 'Kuveyt Türk SAR')).toEqual(['EUR', 'SAR', 'USD']);
  // Uses a supplier account, where the name is often that of a firm. A currency word that belongs
  // to a firm's name must not count, but one in brackets or before a word for account must, even
  // if the firm's name holds another currency.
  const owed = (name: string) => foreignCurrencyCodesInLines(linesOf({ [`320.01 ${name}`]: -1 }));
  expect(['Euro Cam San. ve Tic. Ltd. Şti.', 'Dolar Tic. A.Ş.', 'Euro Cam', 'Sek Süt'].flatMap(owed)).toEqual(
    [],
  );
  expect(owed('Euro Satıcılar')).toEqual(['EUR']);
  expect(['Dolar Tic. A.Ş. (EUR)', 'Smith Ltd. Euro Hesabı', 'Çelik Dolar', '$'].flatMap(owed)).toEqual([
    'EUR',
    'EUR',
    'USD',
    'USD',
  ]);
});

// The empty trial balance leaves two items in doubt, and the two balances here settle them. Notes
// of 5 without a discount then add one missing entry beside those doubts, and the level becomes
// "dikkat". The four counts in the headline add up to the nine items, and openItems names the
// missing entry but not the doubts.
test('one missing entry outweighs any doubts, and only a list without either is good', () => {
  const settled = { 472: -5, 180: 5 };
  expect(checklist(settled).quality.level).toBe('iyi');
  expect(checklist({}).quality.level).toBe('belirsiz');
  expect(checklist({ 121: 5 }).quality).toEqual({
    level: 'dikkat',
    headline: '9 maddeden 0 yapılmış, 1 yapılmamış görünüyor, 2 belirlenemedi, 6 uygulanmaz.',
    openItems: ['Senet reeskontu'],
  });
});

test('a closed year is told by its movements', () => {
  // Imitates an account after the closing entries: 1000 went through both sides and the balance is
  // zero. The type assertion is needed because reading an index may give undefined.
  const closed = (accountCode: string) => ({
    ...(linesOf({ [accountCode]: 1 })[0] as ParsedMizanLine),
    debitBalance: D(0),
    debitTotal: D(1000),
    creditTotal: D(1000),
  });
  // All balances are zero, so the cost of sales on 621 and the reflection of 770 by 771 can be
  // seen in the turnovers alone. By balances, both items would look as if they didn't apply.
  const lines = ['600', '621', '770', '771'].map(closed);
  const { items } = checklist({}, { lines });
  expect(
    items.filter(({ code }) => code === 'STOK_SMM' || code === 'YANSITMA').map(({ status }) => status),
  ).toEqual(['yapilmis', 'yapilmis']);
});
