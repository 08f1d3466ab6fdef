/*
 * Feeds small lists to moneyBeside and checks which rows it sets beside the book's money, and when
 * the user is asked again. An entry belongs to a former list only if its side, month and file
 * spell one of that list's `months`, so kind, date and sourceRef in the fixtures must fit those
 * strings. Where months are played in turn, withOthers carries the answers of one into the next,
 * so their order decides the outcome. Amounts are in kuruş; helpers that take lira multiply by
 * 100.
 */
import { expect, test } from 'vitest';
import { type FormerList, moneyBeside, otherListsDoubts, withOthers } from './other-lists.ts';

/**
 * The file's name is cut from sourceRef at ", satır ", so a changed separator would leave the
 * entry in no list.
 */
const cost = (amountMinor: number, file: string) => ({
  kind: 'gider' as const,
  documentNo: null,
  counterparty: null,
  description: 'Maaş',
  entryDate: '2025-01-05',
  amountMinor,
  vatMinor: 0,
  vatRate: '0',
  sourceRef: `${file}, satır 2`,
});

// More than half of a list's money must be left unasked. Once 22.000 is named, the remaining 900
// doubled is below 22.900 and nothing is told; once 900 is named, 22.000 doubled is above it and
// stays.
test.each([
  [22_000, []],
  [900, [22_000]],
])('a question that names most of another list’s money speaks for its rest: %i', (named, told) => {
  const beside = moneyBeside({
    added: [cost(33_000, 'bordro.csv')],
    inBook: [cost(22_000, 'gider.csv'), cost(900, 'gider.csv')],
    isAsked: ({ amountMinor }) => amountMinor === named,
    own: undefined,
    others: [{ id: 'L1', months: ['gider 2025-01 gider.csv'], others: [] }],
  });
  expect(beside.map(({ storedMinor }) => storedMinor)).toEqual(told);
});

// The optional last column is the VAT of what was bought. Rent or a bank's fee is dropped beside a
// cost with VAT, unless both are one thing, as with "Depo kirası". Without VAT, wages are still
// told apart from a rent, but not from premiums. A bare name shows no kind, so it stays.
test.each<[string, string, number[], number?]>([
  ['KİRA ÖDEMESİ HASAN DEMİR', 'Mal alımı', []],
  ['HESAP İŞLETİM ÜCRETİ', 'Mal alımı', []],
  ['KİRA ÖDEMESİ HASAN DEMİR', 'Depo kirası', [12_000_00]],
  ['MEHMET YILMAZ', 'Mal alımı', [12_000_00]],
  ['MAAŞ ÖDEMESİ', 'Dükkan kirası', [], 0],
  ['MAAŞ ÖDEMESİ', 'SGK primi', [12_000_00], 0],
])(
  'beside invoices a bank’s “%s” may be the money of “%s”: %j',
  (description, bought, told, vatMinor = 1_800_00) => {
    const invoice = { ...cost(18_000_00, 'fatura.csv'), description: bought, vatMinor };
    const beside = moneyBeside({
      added: [{ ...cost(12_000_00, 'banka.csv'), description }],
      inBook: [invoice],
      isAsked: () => false,
      own: undefined,
      others: [{ id: 'L1', months: ['gider 2025-01 fatura.csv'], others: [] }],
    });
    expect(beside.map(({ addedMinor }) => addedMinor)).toEqual(told);
  },
);

test.each([
  [1_201_20, 0],
  [12_000_00, 1],
])('a cost of %i kuruş beside others of 26.462,51 is their money in %i questions', (minor, asked) => {
  const beside = moneyBeside({
    added: [cost(26_462_51, 'siparis.csv')],
    inBook: [cost(minor, 'banka.csv')],
    isAsked: () => false,
    own: undefined,
    others: [{ id: 'L1', months: ['gider 2025-01 banka.csv'], others: [] }],
  });
  expect(beside).toHaveLength(asked);
});

const rent = (month: string, day: string, lira: number, file: string) => ({
  ...cost(lira * 100, file),
  kind: 'gelir' as const,
  entryDate: `2025-${month}-${day}`,
});

test('lists that tell other money are asked about again once they have a further sum in common', () => {
  // All rows stand on the month's last day, which makes it a table by month: the bank's rents of
  // the 5th then match by sum alone, though they are more than three days away.
  const table = (month: string, day: string) =>
    [18_000, 16_500].map((lira) => rent(month, day, lira, 'tablo.csv'));
  const other = (month: string): FormerList => ({
    id: 'T',
    months: [`gelir 2025-${month} tablo.csv`],
    others: [],
  });
  let own: FormerList = { id: 'B', months: [], others: [] };
  // January confirms the list and stores 18.000 as alike, so February is silent. March brings
  // 16.500 as a new sum and only that is asked about; by April both are known.
  const asked = [
    { month: '01', end: '31', came: [18_000] },
    { month: '02', end: '28', came: [18_000] },
    { month: '03', end: '31', came: [18_000, 16_500] },
    { month: '04', end: '30', came: [18_000, 16_500] },
  ].map(({ month, end, came }) => {
    const beside = moneyBeside({
      added: came.map((lira) => rent(month, '05', lira, 'banka.csv')),
      inBook: table(month, end),
      isAsked: () => false,
      own,
      others: [other(month)],
    });
    // Without this each month would be asked about as if it were the first.
    own = { ...own, others: withOthers(own.others, beside) };
    return beside.map(({ alike, addedMinor }) => [alike.length, addedMinor / 100]);
  });
  // Another flat's rent of 18.000 may be as much.
  expect(asked).toEqual([[[0, 18_000]], [], [[1, 16_500]], []]);
});

test('charges beside a shop’s orders and the invoices for them are asked about each month, and who keeps the VAT is told', () => {
  const charge = (month: string, name: string, lira: number, vat = 0) => ({
    ...cost(lira * 100, vat ? 'fatura.csv' : 'siparis.csv'),
    entryDate: `2025-${month}-${vat ? 28 : 5}`,
    description: name,
    vatMinor: vat * 100,
  });
  // January's commissions come to 600 and its cargo to 120, which are the first two invoices with
  // their VAT: 500 + 100 and 100 + 20. February's commissions come to 720, a sum not yet known, so
  // the whole 840 is asked about again.
  const ordersOf = (month: string, commission: number) => [
    charge(month, 'Ali Ak · Komisyon', commission),
    charge(month, 'Ece Su · Komisyon', 240),
    charge(month, 'Ali Ak · Kargo', 60),
    charge(month, 'Ece Su · Kargo', 60),
  ];
  // What the platform charges for its advertisements stands beside no order.
  const invoicesOf = (month: string, commission: number) => [
    charge(month, 'Gider', (commission + 240) / 1.2, (commission + 240) / 6),
    charge(month, 'Gider', 100, 20),
    charge(month, 'Gider', 450, 90),
  ];
  const ask = (side: 'orders' | 'invoices') => {
    let own: FormerList = { id: 'own', months: [], others: [] };
    return ['01', '02'].map((month, at) => {
      const lists = [ordersOf(month, 360 + at * 120), invoicesOf(month, 360 + at * 120)];
      // The first list is what the book has already, so the orders' side needs the two swapped.
      const [inBook = [], added = []] = side === 'orders' ? lists.reverse() : lists;
      const months = [`gider 2025-${month} ${side === 'orders' ? 'fatura' : 'siparis'}.csv`];
      const others = [{ id: 'other', months, others: [] }];
      const beside = moneyBeside({ added, inBook, isAsked: () => false, own, others });
      own = { ...own, others: withOthers(own.others, beside) };
      return otherListsDoubts(beside).map(({ text, rows }) => [text.split('\n').at(-1), rows.length]);
    });
  };
  const cancel = [expect.stringMatching(/KDV yalnız bu dosyada var.*“Komisyon”, “Kargo”.*iptal edin/), 0];
  expect(ask('invoices')).toEqual([[cancel], [cancel]]);
  const leave = [expect.stringMatching(/KDV yalnız defterdekilerde var\. Öyleyse bu kayıtları almayın/), 4];
  expect(ask('orders')).toEqual([[leave], [leave]]);
});

test('a platform’s weekly commissions are known by their sum among its invoices, whatever else it bills', () => {
  const charge = (day: string, lira: number, vatMinor: number, file: string) => ({
    ...cost(Math.round(lira * 100), file),
    entryDate: `2025-02-${day}`,
    description: vatMinor ? 'Pazar A.Ş.' : 'Komisyon',
    vatMinor,
  });
  // Each order equals one invoice with its VAT, but all are below the 1.000 lira from which single
  // rows are matched, so only their total of 583,92 can show it.
  const orders = [180.18, 204.3, 199.44].map((lira) => charge('05', lira, 0, 'siparis.csv'));
  const invoices = [150.15, 170.25, 166.2, 250].map((lira, week) =>
    charge(`0${week + 5}`, lira, Math.round(lira * 20), 'fatura.csv'),
  );
  const ask = (added: typeof orders, inBook: typeof orders, file: string) =>
    moneyBeside({
      added,
      inBook,
      // The pair is confirmed without any alike sums, so a question can come only from a sum found
      // now.
      isAsked: () => false,
      own: { id: 'own', months: [], others: [{ list: 'other', side: 'gider' }] },
      others: [{ id: 'other', months: [`gider 2025-02 ${file}.csv`], others: [] }],
    }).map(({ commonMinor }) => commonMinor);
  expect(ask(invoices, orders, 'siparis')).toEqual([583_92]);
  expect(ask(orders, invoices, 'fatura')).toEqual([583_92]);
  // Round sums come to the same by chance.
  const bought = [100, 200, 300, 900].map((lira) => charge('05', lira, 1, 'fatura.csv'));
  // 100, 200 and 300 make 600 before VAT, but a part with rows left out counts only if its sum
  // isn't in whole lira. With VAT it is 600,03, further off than rounding allows.
  expect(
    ask(bought, [charge('07', 600, 0, 'siparis.csv'), charge('08', 700, 0, 'siparis.csv')], 'siparis'),
  ).toEqual([]);
});

test.each([
  ['kept', 0],
  ['cancelled', 1],
])('who has %s the payouts beside September’s sales is asked about October’s %i times', (_, asked) => {
  const sales = (month: string) => rent(month, '05', 10_000, `satis-${month}.csv`);
  const payouts = (month: string) => rent(month, '20', 14_500, 'odeme.csv');
  // September's sales must be in the book, since the last month shared by both lists is sought
  // among those still there. If its payouts are gone, the confirmation no longer holds and
  // October's 10.000 and 14.500 are compared afresh.
  const beside = moneyBeside({
    added: [sales('10')],
    inBook: [sales('09'), payouts('10'), ...(asked ? [] : [payouts('09')])],
    isAsked: () => false,
    own: { id: 'S', months: ['gelir 2025-09 satis-09.csv'], others: [{ list: 'P', side: 'gelir' }] },
    others: [{ id: 'P', months: ['gelir 2025-09 odeme.csv', 'gelir 2025-10 odeme.csv'], others: [] }],
  });
  expect(beside).toHaveLength(asked);
});

// 300, 400 and 500 make the sale of 1.200, but as a round sum of some rows it is no proof. Nothing
// is common, and all five rows are told, 1.800 beside 5.800.
test('all that customers brought of their debts is asked about, though some of it comes to one sale by chance', () => {
  const beside = moneyBeside({
    added: [300, 400, 500, 250, 350].map((lira, at) => rent('02', `${at + 10}`, lira, 'veresiye.csv')),
    inBook: [2000, 900, 1200, 1700].map((lira, at) => rent('02', `0${at + 2}`, lira, 'satis.csv')),
    isAsked: () => false,
    own: undefined,
    others: [{ id: 'S', months: ['gelir 2025-02 satis.csv'], others: [] }],
  });
  expect(beside.map(({ added, commonMinor }) => [added.length, commonMinor])).toEqual([[5, 0]]);
});
