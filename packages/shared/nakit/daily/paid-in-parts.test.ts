/*
 * Fixes which bank movements are taken as the money of a debt or of a recorded payment, where
 * sums, days or names differ. paidInParts finds the movements of one debt, paidTogether the debts
 * of one movement, while withoutRecorded and inPartsOfBank set movements against money that was
 * already recorded. Debts hold bigint amounts and movements plain numbers, both in minor units and
 * below zero when money goes out. The tests share nothing but two constants, which they spread
 * into new objects, so a field written after the spread replaces the shared one.
 */
import { expect, test } from 'vitest';
import { src } from '../../money/source-ref.ts';
import { inPartsOfBank, paidInParts, withoutRecorded } from './paid-in-parts.ts';
import { paidTogether } from './paid-together.ts';

/**
 * A debt built from this knows no bank, while a movement gets bank b from the constant below.
 * Tests on loans and letters of credit set bankId to b themselves, so that debt and movement meet
 * at the same bank.
 */
const place = { companyId: 'a', bankId: null, currency: 'EUR' };
/** Of the bank's account, and nobody has explained it. */
const unexplained = {
  ...place,
  id: 'm',
  bankId: 'b',
  bankAccountId: 'h',
  accountLabel: '',
  standsAlone: false,
};

// The allowance depends on the direction. Of 25.000 that were to come, 24.978,50 will do, since a
// bank on the way kept 21,50; of 20.000 that were to go out, 20.035 will do, since sending cost
// 35. Receiving 35 too much has no such reason. The debt has no counterparty, only a title, and
// that is too little for a part such as 9.000.
test.each([
  ['what a bank on the way has left of it', 25_000_00, 24_978_50, 'Gelen SWIFT MULLER GMBH', 1],
  ['with the fee for sending it', -20_000_00, -20_035_00, 'Giden SWIFT MULLER GMBH', 1],
  ['but not more than came to be owed', 25_000_00, 25_035_00, 'Gelen SWIFT MULLER GMBH', 0],
  ['nor a part that names only what the title says', 25_000_00, 9_000_00, 'Gelen SWIFT MULLER GMBH', 0],
])('a debt whose title names its party is paid by %s', (_, owed, amountMinor, text, count) => {
  const debt = {
    ...place,
    date: '2026-01-20',
    amountMinor: BigInt(owed),
    title: 'Müller GmbH',
    isUncounted: false,
  };
  const movement = {
    ...unexplained,
    txDate: '2026-01-12',
    amountMinor,
    text,
  };
  expect(paidInParts([debt], [movement])).toHaveLength(count);
});

// Both rows pay 30.120 for 30.000 on the due day at the debt's own bank. The 120 on top pass as
// commission for the letter of credit, but not for the spot loan.
test.each([
  ['Akreditif', 'AKREDİTİF ÖDEMESİ LC-77', 1],
  ['Spot kredi', 'KREDİ TAHSİLATI', 0],
])('with a payment of %s comes its commission', (title, text, count) => {
  const debt = { ...place, bankId: 'b', date: '2026-01-20', amountMinor: -30_000_00n, isUncounted: false };
  const taken = { ...unexplained, txDate: '2026-01-20', amountMinor: -30_120_00, text };
  expect(paidInParts([{ ...debt, title }], [taken])).toHaveLength(count);
});

// The same 1.150 above the instalment of 270.000 are accepted two days after it was due and
// refused on the day itself, when no interest for delay can have arisen. The 5.000 are below the
// debt and would pass for a part of it if the text didn't tell of a charge.
test.each([
  ['2026-01-22', 271_150_00, 'Kredi taksit tahsilatı', 1],
  ['2026-01-20', 271_150_00, 'Kredi taksit tahsilatı', 0],
  ['2026-01-20', 5_000_00, 'Kredi tahsis ücreti', 0],
])(
  'an instalment is paid late with its interest, and not by a charge: %s %i %s',
  (txDate, paid, text, count) => {
    const loan = { ...place, bankId: 'b', date: '2026-01-20', amountMinor: -270_000_00n, isUncounted: false };
    const taken = { ...unexplained, txDate, amountMinor: -paid, text };
    expect(paidInParts([{ ...loan, title: 'Taksitli ticari kredi' }], [taken])).toHaveLength(count);
  },
);

// The debt is 10.000 in each row, so the sum and the text decide. An excess of 791 passes for KDV
// and even 5.900 for Muhtasar, but twice the amount doesn't. A text that names another tax, or an
// instalment under a restructuring, is refused although its sum is near. Where the text says only
// that a tax was collected, the exact sum passes, and so does 9.270,35 for a title without a
// month.
test.each([
  ['its stamp duty', 'KDV Şubat 2026', 10_791_00, 'GİB TAHSİLAT KDV', 1],
  ['the stamp duties of the wages', 'Muhtasar', 15_900_00, 'GİB MUHSGK', 1],
  ['another tax', 'KDV Şubat 2026', 10_791_00, 'GİB TAHSİLAT MTV', 0],
  ['an instalment of one that was restructured', 'KDV Şubat 2026', 9_000_00, 'GİB 7440 SK TAKSİT KDV', 0],
  ['a surcharge far above it', 'KDV Şubat 2026', 20_000_00, 'GİB TAHSİLAT KDV', 0],
  ['less than was estimated, though its name is missing', 'KDV', 9_270_35, 'GİB VERGİ TAHSİLATI', 1],
  ['nothing else, though its name is missing', 'KDV Şubat 2026', 10_000_00, 'GİB VERGİ TAHSİLATI', 1],
])('a tax is paid with %s', (_, title, paid, text, count) => {
  const tax = { ...place, date: '2026-03-30', amountMinor: -10_000_00n, title, isUncounted: false };
  const movement = { ...unexplained, txDate: '2026-03-30', amountMinor: -paid, text };
  expect(paidInParts([tax], [movement])).toHaveLength(count);
});

test('a commission is paid with the tax on it that the bank takes by itself', () => {
  const debt = { ...place, date: '2025-11-20', amountMinor: -150_000_00n, isUncounted: false };
  // The two add up to the debt to the kuruş: 142.857,14 + 7.142,86 = 150.000,00. The second text
  // names just the tax, so it can be tied to the commission only through the first movement and
  // the total.
  const taken = [
    [-142_857_14, 'TEM.MEK. KOMİSYONU'],
    [-7_142_86, 'BSMV'],
  ].map(([amountMinor, text]) => ({
    ...unexplained,
    txDate: '2025-11-20',
    amountMinor: Number(amountMinor),
    text: String(text),
  }));
  const [paid] = paidInParts([{ ...debt, title: 'Mektup komisyonu' }], taken);
  expect(paid?.movements).toHaveLength(2);
});

// With no party to go by, two things must hold together: the sums make up the whole, and the text
// fits the kind of debt. 30.000 + 30.000 is 60.000, while 30.000 + 20.000 leaves 10.000 open and
// is refused; the right total under a text for electricity is refused, too.
test.each([
  ['Kira Ocak', 'KİRA OCAK', 30_000_00, 1],
  ['Kira Ocak', 'KİRA OCAK', 20_000_00, 0],
  ['Kira Ocak', 'ELEKTRİK', 30_000_00, 0],
  ['KDV Aralık 2025', 'VERGİ TAHSİLATI', 30_000_00, 1],
])(
  '%s of 60.000 that names nobody is paid by two sums for %s of 30.000 and %i',
  (title, text, second, count) => {
    const debt = { ...place, date: '2026-01-05', amountMinor: -60_000_00n, title, isUncounted: false };
    const taken = [30_000_00, second].map((minor) => ({
      ...unexplained,
      txDate: '2026-01-05',
      amountMinor: -minor,
      text,
    }));
    expect(paidInParts([debt], taken)).toHaveLength(count);
  },
);

test('a part payment belongs to the invoice that its text names, not to an older one of the same customer', () => {
  const movement = {
    ...unexplained,
    txDate: '2026-01-20',
    amountMinor: 4_000_00,
    text: 'Gelen EFT DEMİR GIDA FTR-1052 KISMİ',
  };
  // The invoices differ only in number and in day, 10 January for 1047 and 11 January for 1052.
  // Either could take the 4.000 as a part of its 10.000.
  const debts = ['1047', '1052'].map((number, index) => ({
    ...place,
    date: `2026-01-1${index}`,
    amountMinor: 10_000_00n,
    counterparty: 'Demir Gıda A.Ş.',
    title: `Fatura FTR-${number}`,
    isUncounted: false,
  }));
  const paid = (text: string) => paidInParts(debts, [{ ...movement, text }]).map(({ debt }) => debt.title);
  // The number in the text outweighs age. Without one the older invoice is paid first, and the
  // digits of a date in the text must not be read as an invoice number.
  expect([paid(movement.text), paid('Gelen EFT DEMİR GIDA 20.01.2026')]).toEqual([
    ['Fatura FTR-1052'],
    ['Fatura FTR-1047'],
  ]);
});

test('what came for one collection in parts isn’t lost to a newer one that no statement shows yet', () => {
  const movement = {
    ...unexplained,
    text: 'Gelen EFT DEMİR GIDA',
  };
  // Together 125,50 + 188,25 = 313,75, which is exactly the collection of 21 January and 57,25
  // less than that of 20 January.
  const movements = [
    { ...movement, id: '1', txDate: '2026-01-15', amountMinor: 125_50 },
    { ...movement, id: '2', txDate: '2026-01-16', amountMinor: 188_25 },
  ];
  const collected = (date: string, amountMinor: bigint) => ({
    ...place,
    date,
    amountMinor,
    bankAccountId: null,
    writtenAt: date,
    withPapers: false,
    counterparty: 'Demir Gıda A.Ş.',
    source: src('kayit', date, 'Tahsilat'),
  });
  const moved = [collected('2026-01-20', 371_00n), collected('2026-01-21', 313_75n)];
  const days = { companyId: 'a', bankAccountId: 'h', periodStart: '2026-01-12', periodEnd: '2026-01-16' };
  const found = inPartsOfBank(moved, () => movements, [{ ...days, closingDate: null }], []);
  // The collection of 371,00 keeps its own day, which lies after the statement's end on 16
  // January. If it were served first because it is older, it would swallow both movements as
  // parts, and the one that they pay in full would be left without money.
  expect(found.map(({ date, amountMinor }) => [date, Number(amountMinor)])).toEqual([
    ['2026-01-20', 371_00],
    ['2026-01-15', 125_50],
    ['2026-01-16', 188_25],
  ]);
});

// Both collections are of 12.000, and the one of Ege Cam even has the movement's own day. It must
// not take the movement all the same: in one row it was settled with papers, in the other the text
// names someone else. Demir Gıda, noted five days later, is moved back to 15 January and onto
// account h.
test.each([
  ['what a cheque settled', true],
  ['what another customer paid', false],
])('%s leaves the bank’s movement to its payer, who was noted days later', (_, byCheque) => {
  const movements = [
    { ...unexplained, txDate: '2026-01-15', amountMinor: 12_000_00, text: 'EFT DEMİR GIDA' },
  ];
  const collected = (date: string, counterparty: string, withPapers: boolean) => ({
    ...place,
    date,
    counterparty,
    withPapers,
    amountMinor: 12_000_00n,
    bankAccountId: null,
    writtenAt: date,
    source: src('kayit', date, 'Tahsilat'),
  });
  const moved = [
    collected('2026-01-15', 'Ege Cam', byCheque),
    collected('2026-01-20', 'Demir Gıda A.Ş.', false),
  ];
  const found = inPartsOfBank(moved, () => movements, [], []);
  expect(found.map(({ date, bankAccountId }) => [date, bankAccountId])).toEqual([
    ['2026-01-15', null],
    ['2026-01-15', 'h'],
  ]);
});

// The sums are chosen so that one combination fits each row: 57.329,03 + 57.670,97 = 115.000,00
// without the 9.483,25 of the same party, and 40.000,05 + 25.432,05 = 65.432,10 for the two that
// name nobody. The 80.000 fit exactly but came on 20 January, six days after the money was noted.
test.each([
  ['parts, beside a smaller sum of the same party', 115_000_00n, {}, ['2', '3']],
  ['a movement that tells its number alone', 135_000_00n, { title: '101360' }, ['4']],
  ['two that name nobody and are its amount to the kuruş', 65_432_10n, {}, ['5', '6']],
  ['nothing that came after it was noted', 80_000_00n, {}, []],
])('settled money is found in %s', (_, amountMinor, told, ids) => {
  const lines = [
    ['2026-01-07', 9_483_25, 'Gelen EFT DEMİR GIDA'],
    ['2026-01-08', 57_329_03, 'Gelen EFT DEMİR GIDA'],
    ['2026-01-09', 57_670_97, 'Gelen EFT DEMİR GIDA'],
    ['2026-01-09', 135_000_00, 'ÇEK TAHSİLATI 101360'],
    ['2026-01-08', 40_000_05, 'Gelen EFT'],
    ['2026-01-09', 25_432_05, 'Gelen EFT'],
    ['2026-01-20', 80_000_00, 'Gelen EFT DEMİR GIDA'],
  ] as const;
  const movements = lines.map(([txDate, amountMinor, text], index) => ({
    ...unexplained,
    id: String(index + 1),
    txDate,
    amountMinor,
    text,
  }));
  const date = '2026-01-14';
  // The empty title stands before the spread, so that a row can replace it; the days stand after
  // it and are the same in each row.
  const money = { ...place, counterparty: 'Demir Gıda A.Ş.', title: '', ...told, date, settledOn: date };
  const [found] = paidInParts([{ ...money, amountMinor, isUncounted: false }], movements);
  // Only a find that makes up the full amount is compared by its ids. An empty list therefore
  // means that no whole sum was found, not that no movement was matched at all.
  const isWhole = found?.movements.reduce((sum, one) => sum + one.amountMinor, 0) === Number(amountMinor);
  expect(isWhole ? found?.movements.map(({ id }) => id) : []).toEqual(ids);
});

test('a movement belongs to the loan that it repaid with its interest, and to the record whose kind or party it names', () => {
  const movement = {
    ...unexplained,
    txDate: '2026-01-14',
  };
  // The repayment of 3.653.842,20 is 153.842,20 above the second loan, which its interest
  // explains. By amount alone it could also be a part of the first loan, and that is the wrong
  // answer which the test guards against.
  const loans = [4_250_000_00n, 3_500_000_00n].map((owed) => ({
    ...place,
    bankId: 'b',
    bearsInterest: true,
    date: '2026-01-15',
    amountMinor: -owed,
    title: 'Spot kredi',
    isUncounted: false,
  }));
  const repaid = { ...movement, amountMinor: -3_653_842_20, text: 'SPOT KREDİ KAPAMA' };
  expect(paidInParts(loans, [repaid]).map(({ debt }) => debt.amountMinor)).toEqual([-3_500_000_00n]);
  const money = {
    ...place,
    bankAccountId: null,
    writtenAt: '',
    withPapers: false,
    amountMinor: -100_000_00n,
  };
  // The invoice has the movement's own day and the DBS record is a day older, so nearness in time
  // would choose the invoice. The text names the kind of the other record, and that decides.
  const recorded = [
    { ...money, date: '2026-01-14', counterparty: 'Ege Cam Ltd.', source: src('kayit', 'fatura', '') },
    { ...money, date: '2026-01-13', bankId: 'b', title: 'DBS', source: src('kayit', 'dbs', '') },
  ];
  const taken = { ...movement, amountMinor: -100_000_00, text: 'DBS FATURA ÖDEMESİ' };
  expect([...withoutRecorded([taken], recorded).found.keys()]).toEqual(['dbs']);
  const cheque = { ...money, date: '2026-01-14', source: src('kayit', 'çek', '', { table: 'cheques' }) };
  // A cheque may clear days before it is noted, here six. The last text holds the letters of ÇEK
  // as well, but within the word for a withdrawal, so a plain search for those letters would give
  // it the cheque's record.
  const found = ['TAKAS ÇEKİ', 'SENET TAHSİLİ', 'ATM ÇEKİM ALİ ER'].map(
    (text) => withoutRecorded([{ ...taken, txDate: '2026-01-08', text }], [cheque]).found.size,
  );
  expect(found).toEqual([1, 1, 0]);
});

// The repayment comes 130 days before the loans are due, so no nearness of days helps and the text
// must single out one loan. A loan number does, and so does a kind that only one loan has. The
// words for a spot loan fit both SP-11 and SP-12, and then none is chosen rather than the first.
test.each([
  ['SPOT KREDİ ANAPARA KISMİ TAHSİLAT SP-11', ['SP-11']],
  ['İHRACAT KREDİSİ ANAPARA TAHSİLATI', ['IH-2']],
  ['SPOT KREDİ ANAPARA TAHSİLATI', []],
  ['KREDİ TAKSİT TAHSİLATI', []],
])(
  'a part that is repaid months early belongs to the loan that it names and to no other: %s',
  (text, numbers) => {
    const loan = {
      ...place,
      bankId: 'b',
      date: '2026-06-20',
      plannedOn: '2026-01-02',
      amountMinor: -4_000_000_00n,
    };
    const loans = [
      { ...loan, title: 'Spot kredi', loanNo: 'SP-11', isUncounted: false },
      { ...loan, title: 'Spot kredi', loanNo: 'SP-12', isUncounted: false },
      { ...loan, title: 'İhracat kredisi', loanNo: 'IH-2', isUncounted: false },
    ];
    const repaid = { ...unexplained, txDate: '2026-02-10', amountMinor: -1_000_000_00, text };
    expect(paidInParts(loans, [repaid]).map(({ debt }) => debt.loanNo)).toEqual(numbers);
  },
);

test('what a customer paid for two months brings no other customer’s money of the same amount', () => {
  const money = { ...place, bankAccountId: null, writtenAt: '', withPapers: false, date: '2026-01-14' };
  const noted = (id: string, counterparty: string, amountMinor: bigint) => ({
    ...money,
    counterparty,
    amountMinor,
    source: src('kayit', id, ''),
  });
  // The movement of 24.000 equals the record of Can Aydın, but also the two of Mehmet Demir,
  // 12.000 + 12.000. The name, though cut off, must outweigh the simpler match of one record to
  // one movement.
  const recorded = [
    noted('a', 'Can Aydın', 24_000_00n),
    noted('b', 'Mehmet Demir', 12_000_00n),
    noted('c', 'Mehmet Demir', 12_000_00n),
  ];
  // The bank has cut off the name.
  const movement = { ...unexplained, txDate: '2026-01-12', amountMinor: 24_000_00, text: 'FAST MEHMET DEM' };
  const came = inPartsOfBank(recorded, () => [movement], [], []);
  expect(came.map(({ bankAccountId }) => bankAccountId)).toEqual([null, 'h', 'h']);
});

test('a month’s rent that many owe is no sum of two parties’ debts', () => {
  const debt = { ...place, date: '2026-03-05', amountMinor: 12_000_00n, isUncounted: false };
  // Four debts of 12.000 each, two for either party. For a movement of 24.000 that names only the
  // months, the pair of Murat, the pair of Deniz and one debt of each would all add up.
  const debts = ['Murat Öztürk', 'Deniz Demir'].flatMap((counterparty) =>
    ['Şubat', 'Mart'].map((month) => ({ ...debt, counterparty, title: `${month} 2026 ofis kirası` })),
  );
  const movement = { ...unexplained, txDate: '2026-03-09', amountMinor: 24_000_00 };
  const found = paidTogether(debts, [
    { ...movement, id: 'first', text: 'GELEN EFT ŞUBAT MART KİRASI' },
    { ...movement, id: 'named', text: 'GELEN EFT MURAT ÖZTÜRK ŞUBAT MART KİRASI' },
  ]);
  const paid = found.map((one) => [one.movement.id, ...one.debts.map(({ counterparty }) => counterparty)]);
  // The movement with a name is served first although it is passed in second. Once it has taken
  // Murat's two debts, those of Deniz are the only pair left, and the movement without a name can
  // be settled, too.
  expect(paid).toEqual([
    ['named', 'Murat Öztürk', 'Murat Öztürk'],
    ['first', 'Deniz Demir', 'Deniz Demir'],
  ]);
});

// The debts add up to 6.000. An order of 5.000 leaves out the one of 1.000 and its text tells of
// two items, while no choice of these debts makes 4.500. The last two rows have the full sum and
// still pay nothing: one text is for wages, the other doesn't speak of a collective order.
test.each([
  ['TOPLU ÖDEME TALİMATI', -6_000_00, 3],
  ['TOPLU ÖDEME 2 ADET', -5_000_00, 2],
  ['TOPLU ÖDEME', -4_500_00, 0],
  ['TOPLU MAAŞ ÖDEMESİ', -6_000_00, 0],
  ['GİDEN EFT', -6_000_00, 0],
])('one order pays all of several parties’ debts, or all but one: %s %i', (text, amountMinor, count) => {
  const debts = [1_000_00n, 2_000_00n, 3_000_00n].map((owed, index) => ({
    ...place,
    counterparty: ['Konya Un', 'Rize Çay', 'Ege Zeytin'][index] ?? '',
    title: '',
    date: '2026-01-08',
    amountMinor: -owed,
    isUncounted: false,
  }));
  const movement = { ...unexplained, txDate: '2026-01-08', amountMinor, text };
  expect(paidTogether(debts, [movement]).flatMap((one) => one.debts)).toHaveLength(count);
});

test('two orders that were noted with one day paid what was due on a day each', () => {
  // Each amount is twice the one before, so no two choices of debts have the same sum: 3.000 can
  // only be the first two and 12.000 only the last two. All were noted on 14 January; it is
  // dueDate that splits them into the groups of 8 and 12 January.
  const debts = [1_000_00n, 2_000_00n, 4_000_00n, 8_000_00n].map((owed, index) => ({
    ...place,
    counterparty: ['Konya Un', 'Rize Çay', 'Ege Zeytin', 'Van Balık'][index] ?? '',
    title: '',
    date: '2026-01-14',
    settledOn: '2026-01-14',
    dueDate: index < 2 ? '2026-01-08' : '2026-01-12',
    amountMinor: -owed,
    isUncounted: false,
  }));
  const movement = { ...unexplained, text: 'TOPLU EFT' };
  const found = paidTogether(debts, [
    { ...movement, id: 'first', txDate: '2026-01-08', amountMinor: -3_000_00 },
    { ...movement, id: 'second', txDate: '2026-01-12', amountMinor: -12_000_00 },
  ]);
  expect(found.map((one) => one.debts.length)).toEqual([2, 2]);
});

// The sum of 18.000 is 9.000 + 9.000 in both rows, and the second debt was noted four days after
// the money came. Only the shared customer makes the pair believable.
test.each([
  ['of one customer', ['Can Aydın', 'Can Aydın'], 2],
  ['of two', ['Can Aydın', 'Ali Koç'], 0],
])('a sum that names nobody brought what was noted that day for two months %s', (_, parties, count) => {
  const debts = parties.map((counterparty, index) => {
    const date = ['2026-02-13', '2026-02-17'][index] ?? '';
    return {
      ...place,
      counterparty,
      date,
      settledOn: date,
      title: '',
      amountMinor: 9_000_00n,
      isUncounted: false,
    };
  });
  const movement = { ...unexplained, txDate: '2026-02-13', amountMinor: 18_000_00, text: 'GELEN EFT 569243' };
  expect(paidTogether(debts, [movement]).flatMap((one) => one.debts)).toHaveLength(count);
});

// The last column is what still stands after the statement's end on 9 January. Zero means that the
// record was moved to the movement's day in full, with no rest left over even where 98.000 were
// paid for 110.000. Otherwise the whole 110.000 stay on their day: a sum such as 60.000 is too far
// off, and a date that differs from the day of writing was chosen on purpose and isn't moved.
test.each([
  ['less the VAT that was withheld', {}, -98_000_00, 'Giden EFT DEMİR GIDA', 0],
  ['with a charge', {}, -105_000_00, 'Giden EFT DEMİR GIDA', 0],
  ['to a name that the bank has cut off', {}, -98_000_00, 'Giden EFT DEMİR GID', 0],
  ['whole, as a rent that names nobody', {}, -110_000_00, 'DÜZENLİ ÖDEME OCAK KİRA', 0],
  ['to another of the same amount', {}, -110_000_00, 'Giden EFT AYŞE KAYA', -110_000_00],
  ['for a rent of the same amount', { title: 'Fatura 118' }, -110_000_00, 'OCAK KİRA', -110_000_00],
  ['in another sum', {}, -60_000_00, 'Giden EFT DEMİR GIDA', -110_000_00],
  ['before a day that was chosen', { date: '2026-01-11' }, -98_000_00, 'Giden EFT DEMİR GIDA', -110_000_00],
  [
    'with the commission of its letter of credit',
    { bankId: 'b', title: 'Akreditif', counterparty: null },
    -110_075_00,
    'AKREDİTİF VESAİK ÖDEMESİ',
    0,
  ],
])('what is noted on Monday was paid the week before %s', (_, told, amountMinor, text, lacking) => {
  const money = {
    ...place,
    counterparty: 'Demir Gıda Pazarlama A.Ş.',
    bankAccountId: null,
    date: '2026-01-12',
    writtenAt: '2026-01-12T06:00:00.000Z',
    withPapers: false,
    amountMinor: -110_000_00n,
    source: src('kayit', 'k', 'Ödeme'),
    ...told,
  };
  const movement = { ...unexplained, txDate: '2026-01-08', amountMinor, text };
  const days = { companyId: 'a', bankAccountId: 'h', periodStart: '2026-01-05', periodEnd: '2026-01-09' };
  const found = inPartsOfBank([money], () => [movement], [{ ...days, closingDate: null }], []);
  const later = found.filter((one) => one.date > '2026-01-09');
  expect(later.reduce((sum, one) => sum + Number(one.amountMinor), 0)).toBe(lacking);
});

test('what is noted for its own day is the nearest sum of that day, not a smaller one that its party got before', () => {
  const date = '2026-01-08';
  const debt = { ...place, counterparty: 'Demir Gıda A.Ş.', title: '', date, settledOn: date };
  // Both movements name the party and both are below the 100.000. The 85.000 of the day itself are
  // nearer in sum and in time; adding the earlier 30.000 would make 115.000, more than was paid.
  const movements = [
    ['2026-01-05', -30_000_00],
    [date, -85_000_00],
  ].map(([txDate, amountMinor]) => ({
    ...unexplained,
    txDate: String(txDate),
    amountMinor: Number(amountMinor),
    text: 'Giden EFT DEMİR GIDA',
  }));
  const [found] = paidInParts([{ ...debt, amountMinor: -100_000_00n, isUncounted: false }], movements);
  expect(found?.movements.map(({ txDate }) => txDate)).toEqual([date]);
});

test('a round sum that names nobody is only likely to be the money of what was noted days later', () => {
  const money = {
    ...place,
    counterparty: 'Demir Gıda A.Ş.',
    bankAccountId: null,
    date: '2026-01-12',
    writtenAt: '2026-01-12T06:00:00.000Z',
    withPapers: false,
    amountMinor: -110_000_00n,
    source: src('kayit', 'k', 'Ödeme'),
  };
  const notedOn = (text: string) => {
    const movement = { ...unexplained, txDate: '2026-01-08', amountMinor: -110_000_00, text };
    return inPartsOfBank([money], () => [movement], [], []).map((found) => found.notedOn);
  };
  // Both texts lead to the movement, but the one without a name leaves notedOn filled with the
  // record's own day, which marks the find as no more than likely. A text that names the party
  // leaves it undefined.
  expect(['EFT', 'Giden EFT DEMİR GIDA'].map(notedOn)).toEqual([['2026-01-12'], [undefined]]);
});

// The record is of 60.000. A cheque may cost 240 more when the text bears its number, but a charge
// of 150 with the same number isn't the cheque. An instalment may come as 20.000 + 40.000, whereas
// 48.000 alone is 12.000 short and belongs to another one.
test.each([
  ['an own cheque with its costs', 'cheques', '0012345', ['ÇEK ÖDEMESİ 0012345', -60_240_00], null, true],
  ['no cheque by its charge', 'cheques', '0012345', ['ÇEK MASRAFI 0012345', -150_00], null, false],
  [
    'an instalment in two parts',
    'payments',
    'Taksitli kredi',
    ['KREDİ TAKSİT', -20_000_00],
    -40_000_00,
    true,
  ],
  ['no instalment by another one', 'payments', 'Taksitli kredi', ['KREDİ TAKSİT', -48_000_00], null, false],
])('a bank paid %s before it was noted', (_, table, title, [text, amountMinor], another, isPaid) => {
  const movement = (id: string, minor: number) => ({
    ...unexplained,
    currency: 'TRY',
    id,
    txDate: '2026-01-12',
    amountMinor: minor,
    text: String(text),
  });
  const money = {
    ...place,
    currency: 'TRY',
    bankId: 'b',
    bankAccountId: null,
    date: '2026-01-14',
    writtenAt: '2026-01-14T09:00:00.000Z',
    amountMinor: -60_000_00n,
    withPapers: false,
    title,
    source: src('kayit', '1', title, { table }),
  };
  const movements = [movement('1', Number(amountMinor)), ...(another ? [movement('2', another)] : [])];
  const found = inPartsOfBank([money], () => movements, [], []);
  // The bank's day, 12 January, stands in place of the record's 14 January only where the payment
  // was recognised, so the dates alone tell the two outcomes apart.
  expect(found.every(({ date }) => date === '2026-01-12')).toBe(isPaid);
});
