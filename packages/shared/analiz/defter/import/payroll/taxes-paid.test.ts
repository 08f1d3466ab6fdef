/*
 * Checks which payments taxesPaidOf takes for a payroll's withheld taxes, and how it splits them
 * into duties on returns, the tax of net rents and the rest. The rows build a payment as a sum of
 * known parts, pass it with wages, other costs and the rules, and compare what comes back. The
 * rules are keyed by the wages' month, mostly October for a payment in November, so the dates and
 * the keys have to move together. One test goes through paidByLists instead, for sums that prove
 * nothing by themselves.
 */
import { expect, test } from 'vitest';
import { paidByLists } from '../book/two-lists.ts';
import { type DutyRules, taxesPaidOf } from './taxes-paid.ts';
import { costEntry, RULES_OF_2026 as rules } from './testing/wage-costs.ts';

const cost = (entryDate: string, description: string, amountMinor: number, withholdingMinor = 0) => ({
  ...costEntry(entryDate, description, amountMinor),
  withholdingMinor,
});
const gross = [
  cost('2026-10-31', 'Nuri Taş · Brüt ücret', 52_000_50, 5_228_68),
  cost('2026-10-31', 'Lale Kaya · Brüt ücret', 40_250_00, 2_164_00),
];
/**
 * The employer's share is in these costs: 52.000,50 become 63.310,61, and dutyOfWages divides by
 * one plus a share of the rules to find the wage again. The text has to keep “işveren”, or they
 * would count as gross wages.
 */
const whole = gross.map((wage) => ({
  ...wage,
  description: 'Brüt ücret ve işveren payı',
  amountMinor: Math.round(wage.amountMinor * 1.2175),
}));
const least = [cost('2026-10-31', 'Can Ok · Brüt ücret', 33_030_00)];
/**
 * With isWageRaised the least wage may be half as much again, 49.545,00 for 33.030,00. This wage
 * lies below that, so it may have no stamp duty.
 */
const raised = [cost('2026-10-31', 'Can Ok · Brüt ücret', 41_290_00)];
/**
 * Tax was withheld here, so the range of the stamp duty counts: 1.170,71 less 218,03 and 939,70
 * leaves 12,98, which fits in it.
 */
const above = [cost('2026-10-31', 'Can Ok · Brüt ücret', 43_000_00, 218_03)];
/** Their payroll tells both taxes in one. */
const staff = [
  cost('2026-10-31', 'Özlem Kaya · Brüt ücret', 58_000_00, 2_161_44),
  ...['Derya Ak', 'Filiz Su', 'Hatice Bal'].map((name) =>
    cost('2026-10-31', `${name} · Brüt ücret`, 42_000_00),
  ),
];
/**
 * The cost is the sum of the staff's wages, 58.000,00 and three times 42.000,00. As the stamp duty
 * is told to be nothing, 3.362,64 less 2.161,44 leaves 1.201,20 for the duty on the return.
 */
const columns = [{ costMinor: 184_000_00, stampMinor: 0, premiumMinor: null, unrelievedMinor: 0 }];
/**
 * A quarter of a net rent is its tax, 4.500,00 here; a fifth of the fee below is 900,00. With
 * 939,70 they make 6.339,70, which counts as of wages because more than the rent's tax was
 * withheld.
 */
const rent = cost('2026-10-05', 'DÜKKAN KİRASI', 18_000_00);
const untaxedFee = cost('2026-10-10', 'MUSTAFA DEMİR SMMM ÜCRET', 4_500_00);

// Withheld are 7.392,68 of income tax and 198,78 of stamp duty.
test.each<[string, number, string, Partial<DutyRules>?, typeof gross?, typeof rent?]>([
  ['VERGİ TAHSİLATI', 7_591_46, 'wages 0 0'],
  ['GİB TAHSİLAT', 8_531_16, 'wages 93970 0'],
  ['MUHTASAR ÖDEMESİ', 8_531_16, 'wages 93970 0', {}, whole],
  ['MUHTASAR ÖDEMESİ', 13_031_16, 'wages 93970 450000'],
  ['VERGİ TAHSİLATI 0003', 7_392_68, 'wages 0 0'],
  ['VERGİ TAHSİLATI 1047 DAMGA VERGİSİ', 198_78, 'wages 0 0'],
  ['1048 5035 S.K.DAMGA VERGİSİ', 939_70, 'else 93970 0'],
  ['DAMGA VERGİSİ', 1_730_70, 'else 173070 0'],
  // Of the least wage no tax is withheld.
  ['MUHTASAR ÖDEMESİ', 5_439_70, 'else 93970 450000', {}, least],
  ['MUHSGK ÖDEMESİ', 6_339_70, 'wages 93970 450000', {}, least, untaxedFee],
  ['MUHTASAR ÖDEMESİ', 5_650_00, 'else 115000 450000', { areReturnsRaised: true }, least],
  // The year's own duty isn't known yet.
  ['VERGİ TAHSİLATI', 8_721_46, 'wages 113000 0', { areReturnsRaised: true }],
  ['MUHTASAR BEYANNAMESİ DAMGA VERGİSİ', 1_130_00, 'else 113000 0', { areReturnsRaised: true }],
  ['VERGİ TAHSİLATI', 1_130_00, '', { areReturnsRaised: true }],
  // Nor is its least wage: whoever earns it has none withheld.
  ['MUHSGK', 939_70, 'else 93970 0', { areReturnsRaised: true, isWageRaised: true }, raised],
  ['MUHSGK', 1_176_50, 'else 117650 0', { areReturnsRaised: true, isWageRaised: true }, raised],
  ['MUHSGK', 1_170_71, 'wages 93970 0', { areReturnsRaised: true, isWageRaised: true }, above],
  ['MUHSGK', 5_680_00, 'else 118000 450000', { areReturnsRaised: true }, least],
  ['MUHSGK', 3_362_64, 'wages 120120 0', { areReturnsRaised: true, isWageRaised: true, columns }, staff],
  // With the VAT that the book owes, and the duties on both returns.
  ['VERGİ ÖDEMESİ', 39_305_39, 'wages 173070 0', { vatOwedMinor: 29_983_23 }],
  ['KDV VE MUHSGK', 36_214_05, 'wages 173070 450000', { vatOwedMinor: 29_983_35 }, least],
  ['GİB TAHSİLAT', 30_774_23, '', { vatOwedMinor: 29_983_23 }],
  ['VERGİ TAHSİLATI', 7_600_00, ''],
  ['KDV ÖDEMESİ', 7_591_46, ''],
])(
  '“%s” of %i kuruş pays “%s” of a payroll',
  (title, minor, expected, law = {}, payroll = gross, fee = rent) => {
    const payment = cost('2026-11-26', title, minor);
    // A row without a fee of its own has the rent in both places, and the set keeps it once.
    // Otherwise its tax would be 9.000,00 and 13.031,16 would not fit.
    const paid = taxesPaidOf([payment], payroll, [...new Set([rent, fee])], {
      '2026-10': { ...rules, ...law },
    }).get(payment);
    expect(paid ? [paid.isOfWages ? 'wages' : 'else', paid.dutyMinor, paid.rentTaxMinor].join(' ') : '').toBe(
      expected,
    );
  },
);

// On the 26th no day is late yet, so 8.552,20 proves nothing then; 8.560,00 is 28,84 too much,
// which two days don't bring.
test.each([
  // 8.531,16 with two days' surcharge of 21,04, or a month's of 315,66.
  ['2026-11-28', 8_552_20, 939_70],
  ['2026-12-26', 8_846_82, 939_70],
  ['2026-11-26', 8_552_20, undefined],
  ['2026-11-28', 8_560_00, undefined],
])('what was paid on %s with a surcharge is known by the days since it was due', (day, minor, duty) => {
  const payment = cost(day, 'VERGİ TAHSİLATI', minor);
  const law = { ...rules, monthlySurcharge: 0.037 };
  // November needs a payroll as well: while the month before a payment has no wages, the one
  // before that is skipped.
  const payroll = [...gross, ...gross.map((wage) => ({ ...wage, entryDate: '2026-11-30' }))];
  const paid = taxesPaidOf([payment], payroll, [], { '2026-10': law, '2026-11': law }).get(payment);
  expect(paid?.dutyMinor).toBe(duty);
});

// Two returns have two duties: 15.182,92 and twice 939,70 make 17.062,32. With a single duty
// 16.122,62 fits no span, as two payrolls don't fill a quarter.
test.each([
  // Withheld are 7.591,46 each month.
  [17_062_32, 1879_40],
  [15_182_92, 0],
  [16_122_62, undefined],
])('of two months’ withheld tax in one payment of %i kuruş %s are duties on returns', (minor, duty) => {
  const payment = cost('2026-11-26', 'MUHSGK 09-10/2026', minor);
  const payroll = [...gross, ...gross.map((wage) => ({ ...wage, entryDate: '2026-09-30' }))];
  const paid = taxesPaidOf([payment], payroll, [], { '2026-09': rules, '2026-10': rules }).get(payment);
  expect(paid?.dutyMinor).toBe(duty);
});

test('while a return’s duty isn’t known another tax is no payment of a payroll that is paid already', () => {
  // The first leaves a rest of 1.130,00, which might be a raised duty, but the second fits to the
  // kuruş in the same month. A rest gives way to such a payment, whichever comes first.
  const payments = [cost('2026-11-17', 'GİB TAHSİLAT', 8_721_46), cost('2026-11-26', 'MUHTASAR', 7_591_46)];
  const paid = taxesPaidOf(payments, gross, [], { '2026-10': { ...rules, areReturnsRaised: true } });
  expect(Array.from(paid.keys(), ({ description }) => description)).toEqual(['MUHTASAR']);
});

test.each([
  ['another’s tax', least, 3_200_00, 0],
  // "MUHSGK" names the premiums' return as well.
  [
    'its premium',
    least.map((wage) => ({ ...wage, description: 'Brüt ücret ve işveren payı', amountMinor: 40_214_03 })),
    12_138_53,
    1,
  ],
  ['its tax', gross, 3_200_00, 1],
])('a payment whose sum proves nothing is %s', (_, payroll, minor, known) => {
  const payment = cost('2026-11-26', 'MUHSGK', minor);
  expect(paidByLists([payment], payroll, false, new Set(), { '2026-10': rules }).ofPayroll.size).toBe(known);
});

const fee = (month: string) => cost(`2026-${month}-28`, 'SMMM Mustafa Demir', 4_500_00, 900_00);
/**
 * Both sums that the rows use have 684,70 of stamp duty: 89.525,70 is what was paid of 90.210,40.
 * stampsOf tries either reading, as an entry doesn't tell which it is.
 */
const severance = (minor: number) => cost('2026-10-16', 'TOLGA ER KIDEM TAZMİNATI', minor);
const grossRent = (month: string) => cost(`2026-${month}-02`, 'Dükkan kirası', 25_000_00, 5_000_00);
const netRent = (month: string, minor = 20_000_00) =>
  cost(`2026-${month}-02`, `ALİ AK KİRA ${month}/2026`, minor);
type Costs = readonly ReturnType<typeof cost>[];

// Beside the wages' 7.591,46 and the return's duty.
test.each<[string, number, number, Costs, Costs?]>([
  ['this and the next month’s fee', 900_00, 0, [fee('10'), fee('11')]],
  [
    'typed rents, and the net one of a bank',
    5_000_00,
    0,
    [netRent('11')],
    [grossRent('10'), grossRent('11')],
  ],
  ['a rent that a list has as it was typed', 5_000_00, 0, [grossRent('10')], [grossRent('10')]],
  ['a fee and a landlord’s first rent', 5_900_00, 5_000_00, [fee('10'), fee('11'), netRent('11')]],
  ['a fee that the bank tells without its tax', 900_00, 0, [untaxedFee]],
  ['such a fee and a rent', 5_900_00, 5_000_00, [untaxedFee, netRent('10')]],
  ['a rent beside an accountant’s company', 5_000_00, 5_000_00, [untaxedFee, netRent('10')]],
  ['severance that the bank has paid', 684_70, 0, [severance(89_525_70)]],
  ['severance in its payroll, and a rent', 5_684_70, 5_000_00, [severance(90_210_40), netRent('10')]],
  ['two rents', 8_000_00, 8_000_00, [netRent('10'), netRent('10', 12_000_00)]],
  ['a rent beside that of a company', 5_000_00, 5_000_00, [netRent('10'), netRent('10', 12_000_00)]],
])('a payment has the taxes of %s once', (_, minor, ofRents, listed, typed = []) => {
  const payment = cost('2026-11-26', 'MUHSGK ÖDEMESİ', 8_531_16 + minor);
  // Typed costs come in by the rules and listed ones as others, so that taxesBeside can drop a
  // typed rent with the month, amount and tax of a listed one. Counted twice, its 5.000,00 would
  // be 10.000,00 and not fit.
  const duties = { '2026-10': { ...rules, typed } };
  // What was withheld from fees and severance goes into neither figure: of 5.900,00 for a fee and
  // a rent, rentTaxMinor has 5.000,00 and the duty stays 939,70.
  expect(taxesPaidOf([payment], gross, listed, duties).get(payment)).toMatchObject({
    dutyMinor: 939_70,
    rentTaxMinor: ofRents,
  });
});
