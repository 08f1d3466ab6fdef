/*
 * Checks how two lists of bookkeeping entries are held against each other when both may tell the
 * same money, such as a bank statement and a cash book, an invoice list or a payroll. Rows are
 * written as short tuples, turned into full entries by `list`, and handed to the functions under
 * test as the new rows and the entries already in the book. Expectations are mostly counts of
 * matched entries, so a sum, a date or a word in a fixture often decides a case. Several tests
 * swap the two lists, because the answer must not depend on which was imported first. The fixtures
 * are shared constants, and the helpers build fresh entries without changing them.
 */
import { expect, test } from 'vitest';
import type { BookEntryKind } from '../../entries.ts';
import { costEntry, RULES_OF_2026 } from '../payroll/testing/wage-costs.ts';
import { keptOfCards } from './card-payouts.ts';
import type { ListedEntry } from './listed-entries.ts';
import { keptOfMeals } from './meal-cards.ts';
import { namesTogether } from './named-entries.ts';
import { paidByLists, rentsPaidLaterDoubt, twoListsDoubts } from './two-lists.ts';

/**
 * The day is month and day only, as in `11-05`; `list` puts 2025 before it. Sums are in lira, not
 * kuruş, and the last element replaces whichever fields of the finished entry a case needs to
 * differ.
 */
type Told = [
  day: string,
  party: string | null,
  description: string,
  lira: number,
  more?: Partial<ListedEntry>,
];
/**
 * Without `more` an entry has no document number and no tax, which makes it a row of a list
 * without papers. Row numbers start at 2, so the first entry of list `k` has the source `k, satır
 * 2`. `more` is spread last and therefore wins over the defaults, even over the date and the
 * source. Two calls with one name repeat the same sources.
 */
const list = (name: string, kind: BookEntryKind, ...rows: Told[]): ListedEntry[] =>
  rows.map(([day, counterparty, description, lira, more], at) => ({
    entryDate: `2025-${day}`,
    documentNo: null,
    documentType: 'diger',
    kind,
    counterparty,
    description,
    amountMinor: lira * 100,
    vatMinor: 0,
    vatRate: '0',
    vatWithheldMinor: 0,
    withholdingMinor: 0,
    sourceRef: `${name}, satır ${at + 2}`,
    ...more,
  }));
/**
 * Tax and withholding are given in lira, like the sums in `Told`, and become kuruş here. The
 * number is what sets an invoiced entry apart from a plain cash or bank row.
 */
const invoice = (documentNo: string, vat = 0, withheld = 0): Partial<ListedEntry> => ({
  documentNo,
  vatMinor: vat * 100,
  withholdingMinor: withheld * 100,
});

/**
 * With its tax the till comes to 1,000 + 200 = 1,200, which is the sum that the cards’ takings
 * must have to be doubted.
 */
const TILL = list('z', 'emtia_satis', ['11-05', null, 'Emtia satışı', 1000, invoice('Z1', 200)]);
/**
 * The tax here is withheld, not added: the farmer gets 67,500 − 675 = 66,825. Payments in the
 * tests below have to reach that net sum.
 */
const WHEAT = list('m', 'emtia_alis', ['10-06', 'Ahmet Yıldız', 'Buğday', 67_500, invoice('M1', 0, 675)]);
/**
 * 50,000 and 10,000 tax make the 60,000 that the order and the cash book show.
 */
const CUPBOARD = list('f', 'emtia_satis', ['10-25', 'Ayşe Ak', 'Dolap', 50_000, invoice('Y1', 10_000)]);
/**
 * Paid with its tax this is 6,600. Payments of 6,600 below differ from one another only in words
 * and date, so those alone decide.
 */
const PENS = list('f', 'emtia_alis', ['11-03', 'Toptan Kalem', 'Kalem', 6000, invoice('F1', 600)]);

// In the cash book case the question must name a total of 60.000,00, so the other 90,000 of sales
// may not be counted in. The equal bill of 10-03 comes before the invoice of 11-03 and cannot be
// its payment. The two wheat receipts have the same farmer and the same sum, but their own numbers
// M1 and M2 make them two purchases.
test.each<[string, ListedEntry[], ListedEntry[], string[]]>([
  [
    'the cards’ takings, then the till',
    list('k', 'gelir', ['11-05', null, 'Satış Tutarı', 1200]),
    TILL,
    ['Satış'],
  ],
  ['larger takings', list('k', 'gelir', ['11-06', null, 'Satış', 1300]), TILL, []],
  ['interest', list('k', 'gelir', ['11-05', null, 'Banka faizi', 100]), TILL, []],
  [
    'an order',
    list('s', 'emtia_satis', ['10-02', 'Ayşe Ak', 'Dolap', 60_000]),
    CUPBOARD,
    ['“Dolap (Ayşe Ak)”'],
  ],
  [
    'one of many customers in a cash book',
    list('k', 'gelir', ['10-25', null, 'Ayşe Ak dolap', 60_000], ['10-26', null, 'Satış', 90_000]),
    CUPBOARD,
    ['toplam 60.000,00'],
  ],
  [
    'a purchase paid later',
    list('k', 'gider', ['11-20', null, 'Toptan Kalem mal parası', 6600]),
    PENS,
    ['mal'],
  ],
  ['as much for something else', list('k', 'gider', ['11-20', null, 'Boya', 6600]), PENS, []],
  ['last month’s equal bill', list('k', 'gider', ['10-03', null, 'Toptan Kalem', 6600]), PENS, []],
  [
    'a further receipt',
    WHEAT,
    list('n', 'emtia_alis', ['10-20', 'Ahmet Yıldız', 'Arpa', 67_500, invoice('M2')]),
    [],
  ],
])('of two lists that may tell one sale or purchase, %s asks once', (_, inBook, added, told) => {
  // The comparison also fixes the number of questions: an empty `told` demands that nothing is
  // asked, and one text demands a single question.
  expect(twoListsDoubts(inBook, added)).toEqual(told.map((text) => expect.stringContaining(text)));
});

// The bank paid on 10-03 while the sheet dates its costs at the end of the month, so an equal day
// cannot be required. A rent of 13,000 against the sheet’s 14,000 must stay unasked although the
// word is the same.
test.each([
  ['KİRA', 14_000, 1],
  ['ENERJİSA ELEKTRİK', 3217.4, 1],
  ['KİRA', 13_000, 0],
])('a month’s sheet with its costs in columns asks about the bank’s “%s” of %i: %i', (words, lira, asked) => {
  // The shared row number marks the three costs as columns of one sheet row; `list` alone would
  // give them separate sources and nothing that joins them.
  const ofRow = { rowNo: 2 };
  const sheet = list(
    'özet',
    'gider',
    ['10-31', null, 'Mal Alımı', 190_400, ofRow],
    ['10-31', null, 'Kira', 14_000, ofRow],
    ['10-31', null, 'Elektrik', 3217.4, ofRow],
  );
  expect(twoListsDoubts(list('banka', 'gider', ['10-03', null, words, lira]), sheet)).toHaveLength(asked);
});

// The two parts come to 30,000 + 36,825 = 66,825, the wheat less its withheld 675, so both rows
// are told again. The 9,000 has the farmer’s name but not his sum, and the name alone is not
// enough.
test.each<[string, Told[], number]>([
  [
    'what he got in parts',
    [
      ['10-20', null, 'Ahmet Yıldız', 30_000],
      ['10-22', null, 'Ahmet Yıldız', 36_825],
    ],
    2,
  ],
  ['other wheat of his', [['10-20', null, 'Ahmet Yıldız', 9000]], 0],
])('beside a farmer’s wheat %s is told again by %i rows', (_, paid, told) => {
  expect(paidByLists(list('k', 'gider', ...paid), WHEAT).rows.size).toBe(told);
});

// Sum, tenant and dates are equal in both cases, so the month named in the bank’s words decides:
// Aralık is December, the month of the listed rent, and Ocak is January, whose rent is another
// one.
test.each([
  ['ARALIK KİRASI', 1],
  ['OCAK KİRASI', 0],
])('December’s rent of a list by month is asked about where January’s bank has “%s”', (words, asked) => {
  const rents = list('k', 'gelir', ['12-31', 'Ahmet Yılmaz', 'Aralık kirası', 18_000]);
  // The date in `more` replaces the one built from `01-05`, since `list` would put this payment in
  // January 2025, before the rent it pays.
  const paid: Told = ['01-05', null, `GELEN FAST AHMET YILMAZ ${words}`, 18_000, { entryDate: '2026-01-05' }];
  expect(rentsPaidLaterDoubt(rents, list('b', 'gelir', paid))).toHaveLength(asked);
});

// Electricity of 2,346 belongs to September only, as October has 2,535. That makes the payment of
// 11-26 nearly two months late for the one bill with its sum, and it is left alone. A sum that is
// 10 lira off or a cargo payment of the same sum does not match either.
test.each<[string, Told[], string[]]>([
  [
    'paid the next month',
    [
      ['10-06', null, 'ELEKTRİK FATURASI', 2346],
      ['10-06', null, 'SU FATURASI', 234],
      ['10-07', null, 'MUHASEBE ÜCRETİ', 3000],
    ],
    ['ELEKTRİK FATURASI', 'SU FATURASI', 'MUHASEBE ÜCRETİ'],
  ],
  ['of another sum', [['10-06', null, 'ELEKTRİK FATURASI', 2356]], []],
  ['for something else', [['10-06', null, 'KARGO', 2346]], []],
  ['long after it', [['11-26', null, 'ELEKTRİK FATURASI', 2346]], []],
])('a bill of a month’s list is told again by what was %s', (_, paid, told) => {
  const bills = (day: string, electricity: number): Told[] => [
    [day, null, 'Elektrik', electricity],
    [day, null, 'Su', 234],
    [day, null, 'Muhasebe ücreti', 3000],
  ];
  const listed = [
    ...list('eylul', 'gider', ...bills('09-30', 2346)),
    ...list('ekim', 'gider', ...bills('10-31', 2535)),
  ];
  const { rows } = paidByLists(list('banka', 'gider', ...paid), listed);
  // The matched rows are the bank’s own entries, so their descriptions are compared. Both sides
  // are sorted because the order within the result is not part of the promise.
  expect(Array.from(rows, ({ description }) => description).sort()).toEqual(told.sort());
});

// A round sum is weak evidence, so the words must agree as well. An accountant’s title answers for
// the accounting fee, but the word `ücreti` shared with a haulage payment does not. Fuel is the
// exception to sharing a word: both rows say `yakıt` and still count as two.
test.each<[string, string, number, number]>([
  ['Muhasebe ücreti', 'MUHASEBE ÜCRETİ', 2400, 1],
  ['Muhasebe ücreti', 'SMMM AYŞE KAYA', 2400, 1],
  ['Kale Gıda', 'KALE GIDA EFT', 3000, 1],
  ['İnternet', 'TURKCELL İNTERNET FATURASI', 620, 1],
  ['Muhasebe ücreti', 'NAKLİYE ÜCRETİ', 2400, 0],
  ['Kırtasiye', 'TEMİZLİK MALZEMESİ', 500, 0],
  ['Yakıt', 'SHELL YAKIT', 1000, 0],
])('last month’s “%s” and “%s” of a round sum are one where both are called so', (bill, paid, lira, told) => {
  const bills = list('kasim', 'gider', ['11-07', null, 'Kahve', 4411], ['11-30', null, bill, lira]);
  expect(paidByLists(list('banka', 'gider', ['12-10', null, paid, lira]), bills).rows.size).toBe(told);
});

// The receipt is 4,500 plus 900 tax, yet the payment is 4,500, so the match is made on the sum
// before tax. Such a match needs more than the sum: a person’s receipt may be an accounting fee
// even without the title, while a company’s or a fuel seller’s is not taken for one.
test.each([
  ['Mustafa Demir SMMM', 'MUHASEBE ÜCRETİ', 4500, 1],
  ['Mustafa Demir', 'MUHASEBE ÜCRETİ', 4500, 1],
  ['Mimar Ece Taş', 'ECE TAŞ PROJE BEDELİ', 4500, 1],
  ['Mustafa Demir SMMM', 'MUHASEBE ÜCRETİ', 4600, 0],
  ['Mustafa Demir SMMM', 'KİRA', 4500, 0],
  ['Shell Petrol', 'SHELL YAKIT', 4500, 0],
  ['Demir Danışmanlık A.Ş.', 'MUHASEBE ÜCRETİ', 4500, 0],
])('of the receipt of “%s” without its tax “%s” of %i pays %i', (party, paid, lira, told) => {
  const receipts = list('gelen', 'gider', ['10-28', party, party, 4500, invoice('M1', 900)]);
  expect(paidByLists(list('banka', 'gider', ['11-05', null, paid, lira]), receipts).rows.size).toBe(told);
});

// Things of one day are added up per member or flat: 300 + 550 = 850 for Can Su and 900 + 521 =
// 1,421 for flat 2. Can Su’s 900 equals a flat’s dues but not his own total, and Ece Ak has only
// 300, so a sum found under someone else proves nothing.
test.each([
  ['CAN SU AİDAT VE BAĞIŞ', 850, 1],
  ['FAST CAN SU', 850, 1],
  ['DAİRE 2 AİDAT VE YAKIT', 1421, 1],
  ['FAST CAN SU', 900, 0],
  ['FAST ECE AK', 850, 0],
])(
  'of what a member or a flat has for two things of a day, whichever list comes first, “%s” of %i tells %i',
  (paid, lira, told) => {
    const receipts = list(
      'makbuz',
      'gelir',
      ['12-02', 'Ali Kaya', 'Aidat', 300],
      ['12-04', 'Can Su', 'Aidat', 300],
      ['12-04', 'Can Su', 'Bağış', 550],
      ['12-05', 'Ece Ak', 'Aidat', 300],
      ['12-05', null, 'Aidat · Daire 1', 900],
      ['12-05', null, 'Yakıt · Daire 1', 411],
      ['12-05', null, 'Aidat · Daire 2', 900],
      ['12-05', null, 'Yakıt · Daire 2', 521],
    );
    const bank = list(
      'banka',
      'gelir',
      ['12-04', null, paid, lira],
      ['12-25', null, 'BELEDİYE SPOR YARDIMI', 5500],
    );
    // The one bank row is counted in both directions: among `rows` when the bank is new, and among
    // `stored` when it is already in the book.
    expect(paidByLists(bank, receipts, true).rows.size).toBe(told);
    expect(paidByLists(receipts, bank, true).stored.size).toBe(told);
  },
);

// The fourth argument holds those entries of the book that come from the same list as the new
// rows. With it the equal rent four days away is a month of its own; without it the same two rows
// look like one payment told twice.
test('December’s rent that came in January is another than January’s in the next file of its list', () => {
  const january = list('ocak', 'gelir', ['01-11', 'Oya Su', 'Oya Su · Kira', 17_000]);
  const december = list('aralik', 'gelir', ['01-07', 'Oya Su', 'Kira', 17_000]);
  expect(paidByLists(december, january, false, new Set(january)).rows.size).toBe(0);
  expect(paidByLists(december, january).rows.size).toBe(1);
});

/**
 * One payment has only the tenant’s name and the other also names rent and month, so both ways of
 * writing are covered.
 */
const PAID_RENTS: Told[] = [
  ['01-02', null, 'GELEN FAST AHMET YILMAZ', 18_000],
  ['01-05', null, 'GELEN FAST SELİN DEMİR KİRA OCAK', 16_500],
];
/**
 * The two wages are equal, so sums cannot tell the workers apart. The tea is there to show that an
 * unrelated row stays out of the count.
 */
const WAGES: Told[] = [
  ['02-05', null, 'Ali maaş', 28_000],
  ['02-05', null, 'Ece maaş', 28_000],
  ['02-06', null, 'Çay', 90],
];
const ELECTRICITY: Told = ['01-05', null, 'Elektrik', 712.4];
const RENT: Told = ['01-05', 'Ali Er', 'Kira', 22_000];
/**
 * 02-08 is over a month after `RENT`, so the payment may be a late January rent or the one for
 * February. Only its words can settle that.
 */
const rentPaid = (words: string): Told => ['02-08', null, `GELEN FAST ${words}`, 22_000];
const wagesOf = (...days: string[]): Told[] => days.map((day) => [`01-${day}`, null, 'Ali yevmiye', 1500]);

// The card payments are days added up less 2 percent: 1,500 + 2,000 = 3,500 gives 3,430, 1,250
// gives 1,225 and 2,750 gives 2,695. The two wages of 28,075.50 and 33,569.26 make the single
// payment of 61,644.76. A late rent counts if its month is named, as `OCAK` or `1. AY`, but not
// where Ocak is the tenant’s own first name. Equal daily wages on following days are separate
// work.
test.each<[string, BookEntryKind, Told[], Told[], number]>([
  [
    'a landlord’s months and his bank',
    'gelir',
    [
      ['01-31', 'Ahmet Yılmaz', '1 Ahmet Yılmaz · Ocak kirası', 18_000],
      ['01-31', 'Selin Demir', 'Kira', 16_500],
    ],
    PAID_RENTS,
    2,
  ],
  ['rents of the next month', 'gelir', [['02-28', 'Ahmet Yılmaz', 'Kira', 18_000]], PAID_RENTS, 0],
  ['another tenant’s equal rent', 'gelir', [['01-31', 'Murat Tan', 'Kira', 16_500]], PAID_RENTS, 0],
  [
    'a month’s wages and their payment',
    'gider',
    [
      ['01-31', null, 'Ali Kaya', 28_000],
      ['01-31', null, 'Ece Su', 28_000],
    ],
    WAGES,
    2,
  ],
  [
    'the dues of flats by number and by name',
    'gelir',
    [
      ['01-05', null, 'Daire 1 aidat', 1500],
      ['01-06', null, 'Daire 2 aidat', 1500],
    ],
    [
      ['01-05', null, 'GELEN FAST ALİ KAYA', 1500],
      ['01-06', null, 'GELEN FAST ECE SU', 1500],
    ],
    2,
  ],
  [
    'patients and what the bank left of their cards’ payments',
    'gelir',
    [
      ['01-05', 'Ali Kaya', 'Muayene', 1500],
      ['01-05', 'Ece Su', 'Muayene', 2000],
      ['01-06', 'Can Er', 'Kontrol', 1250],
      ['01-07', 'Nur Er', 'Kontrol', 2750],
    ],
    [
      ['01-06', null, 'ÜYE İŞYERİ', 3430],
      ['01-07', null, 'ÜYE İŞYERİ', 1225],
      ['01-08', null, 'ÜYE İŞYERİ', 2695],
    ],
    3,
  ],
  ['a rent and its payment that names its month', 'gelir', [RENT], [rentPaid('ALİ ER OCAK KİRASI')], 1],
  [
    'a flat of a table and its late payment',
    'gelir',
    [['01-31', null, 'Daire 1', 22_000]],
    [rentPaid('ALİ ER 1. AY KİRASI')],
    1,
  ],
  ['the next month’s rent', 'gelir', [RENT], [rentPaid('ALİ ER KİRA')], 0],
  [
    'the next rent of a tenant called so',
    'gelir',
    [['01-05', 'Ocak Er', 'Kira', 22_000]],
    [rentPaid('OCAK ER KİRA')],
    0,
  ],
  [
    'a cost and its payment of that day',
    'gider',
    [ELECTRICITY],
    [['01-05', null, 'TOROSLAR EDAŞ', 712.4]],
    1,
  ],
  [
    'a month’s fee and its payment of that day',
    'gider',
    [
      ['01-05', null, 'Muhasebe', 2000],
      ['02-05', null, 'Muhasebe', 2000],
    ],
    [['02-05', null, 'MUHASEBE ÜCRETİ', 2000]],
    1,
  ],
  [
    'a cost and as much to the kuruş days later',
    'gider',
    [ELECTRICITY],
    [['01-09', null, 'METRO', 712.4]],
    1,
  ],
  [
    'what a table has of a month’s tax and premium, and their payments at the end of the next one',
    'gider',
    [
      ['01-31', null, 'Muhtasar', 8276.5],
      ['01-31', null, 'SGK primi', 45_229.5],
    ],
    [
      ['02-26', null, 'MUHSGK ÖDEMESİ', 8276.5],
      ['02-28', null, 'SGK PRİM ÖDEMESİ', 45_229.5],
    ],
    2,
  ],
  [
    'the wages that their owner has written for each worker, and their one payment in the next month',
    'gider',
    [
      ['01-31', 'Mert Sünger', 'Maaş', 28_075.5],
      ['01-31', 'Can Hortum', 'Maaş', 33_569.26],
    ],
    [['02-05', null, 'MAAŞ ÖDEMESİ', 61_644.76]],
    1,
  ],
  [
    'a rent by its place and by whom it was paid to',
    'gider',
    [['01-02', null, 'Bağdat Caddesi Kirası', 22_000]],
    [['01-02', null, 'LEVENT UZ OCAK KİRASI', 22_000]],
    1,
  ],
  ['the next days’ wages', 'gider', wagesOf('05', '06', '07'), wagesOf('08', '09', '10'), 0],
])('of two lists without papers %s are told as one, whichever comes first', (_, kind, one, other, told) => {
  // Both lists are of one kind and have no document numbers, so neither has a paper to settle
  // which entry is the original.
  const lists = [list('a', kind, ...one), list('b', kind, ...other)] as const;
  const asked = ([rows = [], inBook = []]: readonly (typeof lists)[number][]) => {
    const paid = paidByLists(rows, inBook);
    // A match is reported on one side, so the sizes are added: a single pair gives 1, whichever
    // list was passed first.
    return paid.rows.size + paid.stored.size;
  };
  expect([asked(lists), asked(lists.toReversed())]).toEqual([told, told]);
});

// An odd sum such as 1,711.20 may match under unlike names, and so may 7,500 a few days apart. The
// small round 500 may not, even on the same day. Equal wages of two named workers are two
// payments.
test.each<[string, string, string, string, number, number]>([
  ['11-21', 'Ortak alan elektriği', '11-22', 'CK ENERJİ FATURA', 1711.2, 1],
  ['11-15', 'Boya badana', '11-19', 'EFT USTA KEMAL', 7500, 1],
  ['11-15', 'Taksi durağı aidatı', '11-10', 'DURAK AİDATI', 1200, 1],
  ['11-15', 'Temizlik görevlisi', '11-19', 'TEMİZLİK GÖREVLİSİ ÜCRETİ', 6000, 1],
  ['11-14', 'Çay şeker', '11-14', 'KIRTASİYE', 500, 0],
  ['11-14', 'Kırtasiye', '11-14', 'TEMİZLİK MALZEMESİ', 500, 0],
  ['11-05', 'Ali Kaya maaş', '11-06', 'MAAŞ ECE SU', 22_104.67, 0],
])(
  'a cost that two lists have with one sum is asked about whatever they call it, until both are kept: %s %s, %s %s',
  (day, name, paidOn, paid, lira, asked) => {
    // `replace` changes only the first `11`, which is the month at the start, so the same cost can
    // be written for October too.
    const own = (month: string) => list(`k${month}`, 'gider', [day.replace('11', month), null, name, lira]);
    const bank = (month: string) =>
      list(
        `b${month}`,
        'gider',
        [paidOn.replace('11', month), null, paid, lira],
        [`${month}-28`, null, 'HESAP İŞLETİM ÜCRETİ', 45],
      );
    expect(paidByLists(bank('11'), own('11')).rows.size).toBe(asked);
    expect(paidByLists(own('11'), bank('11')).rows.size).toBe(asked);
    // October’s statement has the payment first and the bank’s fee second. If both October entries
    // of the cost were kept side by side, November’s pair is taken as two costs and nothing is
    // asked. With `slice(1)` only the fee was kept, which says nothing about this cost, and the
    // question comes again.
    const before = bank('10');
    const askedAgain = (kept: ListedEntry[]) =>
      paidByLists(bank('11'), [...own('10'), ...own('11'), ...kept], false, new Set(kept)).rows.size;
    expect([askedAgain(before), askedAgain(before.slice(1))]).toEqual([0, asked]);
  },
);

// Nine sales run from 5,000 to 5,400 in steps of 50. Among so many similar sums an equal 5,000 may
// be chance, while beside a single sale it is worth asking. The day is built with one digit, so a
// case can have at most nine sales.
test.each([
  [1, 1],
  [9, 0],
])('a round sum that came to the bank is known among %i sales of the month: %i', (sales, asked) => {
  const own = Array.from(
    { length: sales },
    (_, at): Told => [`11-0${at + 1}`, null, 'Hasılat', 5000 + at * 50],
  );
  const bank = list('b', 'gelir', ['11-02', null, 'NAKİT YATAN', 5000]);
  expect(paidByLists(bank, list('k', 'gelir', ...own)).rows.size).toBe(asked);
});

// The session costs 3,000 + 300 = 3,300. A payment of 3,217.50 leaves 82.50, expected as 8,250
// kuruş. A payment of 3,000 is also lower, but being round it is not read as a card payment less
// commission.
test.each<[string, Told[], number]>([
  ['less its commission', [['11-05', null, 'POS NET YATAN', 3217.5]], 8250],
  ['whole', [['11-05', null, 'POS', 3300]], 0],
  ['a round sum', [['11-05', null, 'POS', 3000]], 0],
])('what a bank kept of a card’s payment that came %s is told', (_, paid, kept) => {
  const fees = list('s', 'gelir', ['11-04', 'Ali Er', 'Seans', 3000, invoice('1', 300)]);
  const bank = list('b', 'gelir', ...paid);
  // Once the bank’s list has the 82.50 as a cost of its own, nothing is left to tell, and the
  // result must be 0 in every case.
  const commission = list('b', 'gider', ['11-05', null, 'POS KOMİSYONU', 82.5]);
  expect([keptOfCards(bank, fees), keptOfCards(fees, bank)]).toEqual([kept, kept]);
  expect(keptOfCards([...bank, ...commission], fees)).toBe(0);
});

// The four meals make 9,250; less 8,695 that leaves 555, exactly 6 percent. The first two make
// 5,100, and 4,794 leaves 306, again 6 percent. A payment of 8,700 would leave 550, which is no
// such even share, and gives 0.
test.each<[string, Told[], number]>([
  ['for a month', [['10-25', null, 'YEMEK KARTI ÖDEMESİ', 8695]], 555],
  ['for some days', [['10-04', null, 'MULTINET ODEME', 4794]], 306],
  ['whole', [['10-04', null, 'MULTINET ODEME', 5100]], 0],
  ['of other meals', [['10-25', null, 'YEMEK KARTI ÖDEMESİ', 8700]], 0],
])('what a meal card’s firm kept of a payment %s is told without its bill', (_, paid, kept) => {
  const meals = [2000, 3100, 2250, 1900].map((lira, at) => ({
    day: `2025-10-0${at + 2}`,
    amountMinor: lira * 100,
    meal: 'yemek karti',
  }));
  const bank = list('b', 'gelir', ...paid);
  expect(keptOfMeals(bank, [], meals)).toBe(kept * 100);
  // The firm’s bill silences the result although its 462 is not the 555 that was kept: its
  // presence is enough, and the sums need not agree.
  expect(keptOfMeals(bank, list('f', 'gider', ['10-31', 'Multinet A.Ş.', 'Hizmet', 462]), meals)).toBe(0);
});

// The numbers 1 and 2 start again in both files, so they are running numbers and not invoice
// numbers. Taken for an invoice, the rent of 11-05 could seem to be paid by the bank’s equal
// 12,100 a month later.
test('files of one name that each begin with their first number hold no invoices', () => {
  const filesOf = (...months: string[]) =>
    months.flatMap((month) => [
      ...list('k', 'gelir', [`${month}-03`, null, 'Aidatlar', 18_000, { documentNo: '1', createdAt: month }]),
      ...list('k', 'gider', [`${month}-05`, null, 'Kira', 12_100, { documentNo: '2', createdAt: month }]),
    ]);
  const bank = list('b', 'gider', ['12-05', null, 'GİDEN EFT KİRA', 12_100]);
  expect(paidByLists(bank, filesOf('10', '11')).rows.size).toBe(0);
});

// Party, day and description are the same throughout, so neither name nor date narrows the search
// among 6,000 payments and 6,000 invoices. With 1 lira of tax an invoice equals the next larger
// payment, which gives thousands of real candidates as well. The limit is wide, to catch work that
// grows out of hand and not a slow machine.
test('thousands of one customer’s payments and invoices are held against each other at once', () => {
  const rows = (count: number, more: (at: number) => Partial<ListedEntry>) =>
    list(
      'l',
      'gelir',
      ...Array.from({ length: count }, (_, at): Told => ['05-05', 'Ada', 'Mal', at + 1, more(at)]),
    );
  const money = rows(6000, () => ({}));
  const invoices = rows(6000, (at) => invoice(`F${at * 7}`, 1));
  const before = performance.now();
  twoListsDoubts(money, invoices);
  expect(performance.now() - before).toBeLessThan(10_000);
});

// Nine payments of 100 to 108 add up to 936. The coupon is the earliest by date and still comes
// last, so the names are not ordered by day. Of ten firms eight are written out, and the other two
// are summed up as 2 × 100 = 200.
test('many payments of one name are told together, and of many names the first', () => {
  const paid = (name: string, count: number) =>
    Array.from({ length: count }, (_, at): Told => [`01-${10 + at}`, null, name, 100 + at]);
  const cards = list('b', 'gelir', ...paid('POS ÖDEMESİ', 9), ['01-05', null, 'KUPON', 70]);
  expect(namesTogether(cards)).toBe(
    '“POS ÖDEMESİ” 9 kez (10.01.2025 – 18.01.2025, toplam 936,00 ₺), “KUPON” (05.01.2025, 70,00 ₺)',
  );
  const firms = [...'ABCDEFGHIJ'].flatMap((letter) => paid(`${letter.repeat(4)} GIDA`, 1));
  expect(namesTogether(list('b', 'gider', ...firms))).toMatch(
    /HHHH GIDA” .* ve 2 kayıt daha \(toplam 200,00 ₺\)$/,
  );
});

// The payroll is 48,263 + 40,874 = 89,137 and the bank paid 92,195, which is 3,058 more. That
// surplus is accepted only beside a rent whose withheld tax can explain it. With 9,560 of tax it
// grows to 7,058, too much for this rent. The result is all or nothing: even the wages that name
// their workers are not known then.
test.each([
  ['the tax of a rent that only the bank tells', 18_000, 5_560, 4],
  ['more than that', 18_000, 9_560, 0],
  ['a tax of nothing else', 0, 5_560, 0],
])('all that was paid of a payroll is known beside %s', (_, rent, tax, known) => {
  const payroll = list(
    'b',
    'gider',
    ['11-30', 'Tülin Sezgin', 'Brüt ücret ve işveren payı', 48_263],
    ['11-30', 'Emrah Dal', 'Brüt ücret ve işveren payı', 40_874],
  );
  const bank = list(
    'h',
    'gider',
    ...(rent ? [['11-03', null, 'DÜKKAN KİRASI NURİ ASLAN', rent] satisfies Told] : []),
    ['11-26', null, 'SGK PRİM TAHSİLATI', 26_471],
    ['11-26', null, 'MUHTASAR VERGİ TAHSİLATI', tax],
    ['11-28', null, 'TÜLİN SEZGİN MAAŞ', 32_089],
    ['11-28', null, 'EMRAH DAL MAAŞ', 28_075],
  );
  expect(paidByLists(bank, payroll).ofPayroll.size).toBe(known);
});

// The payments are 14,091 + 450 = 14,541, and 45,000 less that is the 30,459 of the last case. A
// line that holds the whole cost therefore covers them, while a line with wages alone leaves them
// as costs of their own.
test.each([
  ['Personel maliyeti', 45_000, 2],
  ['Maaş ve SGK', 45_000, 2],
  // The gross wage and the net one have no employer's premiums in them.
  ['Maaşlar', 36_364, 0],
  ['Maaşlar', 30_459, 0],
])(
  'a month’s payroll in one line, “%s” %i, has %i payments of premiums and taxes in it',
  (name, lira, known) => {
    const costs = list('giderler', 'gider', ['10-31', null, name, lira], ['10-05', null, 'Kira', 20_000]);
    const bank = list(
      'banka',
      'gider',
      ['11-26', null, 'SGK PRİM ÖDEMESİ', 14_091],
      ['11-26', null, 'MUHTASAR ÖDEMESİ', 450],
    );
    expect(paidByLists(bank, costs).ofPayroll.size).toBe(known);
  },
);

// The shared source makes the three lines one payroll row of 33,030 + 7,184 + 660 = 40,874. The
// wage of 28,075 is recognised by its worker although 12,799 is still open, and it is looked for
// in `rows` because the payroll is not yet paid in full.
test('the only worker’s wage is a payment beside his payroll, whose employer’s shares nobody has paid yet', () => {
  const ofRow = { sourceRef: 'b, satır 2' };
  const payroll = list(
    'b',
    'gider',
    ['11-30', 'Ali Kaya', 'Maaş gideri', 33_030, ofRow],
    ['11-30', 'Ali Kaya', 'SGK İşveren', 7_184, ofRow],
    ['11-30', 'Ali Kaya', 'İşsizlik İşveren', 660, ofRow],
  );
  const bank = list('h', 'gider', ['11-28', null, 'MAAŞ ÖDEMESİ ALİ KAYA', 28_075]);
  expect(paidByLists(bank, payroll).rows.size).toBe(1);
});

// Ali’s cost is 40,214, and the apprentice adds 9,909 with no employer’s line, together 50,123.
// The payments make 50,122, so a difference of one lira from rounding must not break the match.
test('an apprentice, for whom no premium is paid, is on the payroll like the others', () => {
  const ofRow = (row: number) => ({ sourceRef: `bordro, satır ${row}` });
  const payroll = list(
    'bordro',
    'gider',
    ['10-31', 'Ali Can', 'Maaş gideri', 33_030, ofRow(2)],
    ['10-31', 'Ali Can', 'SGK işveren payı gideri', 7_184, ofRow(2)],
    ['10-31', 'Efe Kaya', 'Maaş gideri', 9_909, ofRow(3)],
  );
  const bank = list(
    'banka',
    'gider',
    ['11-05', null, 'ALİ CAN MAAŞ', 28_075],
    ['11-05', null, 'EFE KAYA MAAŞ', 9_909],
    ['11-30', null, 'SGK TAHSİLATI', 12_138],
  );
  expect(paidByLists(bank, payroll).ofPayroll.size).toBe(3);
});

// 30 November 2025 is a Sunday, so the payment moves to Monday, 1 December, and still belongs to
// October’s payroll. By 5 December that reason is gone.
test('a premium whose last day was a Sunday is that of its payroll in the next month, too', () => {
  const payroll = list('b', 'gider', ['10-31', 'Ali Kaya', 'Brüt ücret ve işveren payı', 40_214]);
  const paidOn = (day: string) =>
    paidByLists(list('h', 'gider', [day, null, 'SGK TAHSİLATI', 10_868]), payroll).rows.size;
  expect([paidOn('12-01'), paidOn('12-05')]).toEqual([1, 0]);
});

// Sums given to `costEntry` are already in kuruş, so `40_214_03` is 40,214.03. The rules are keyed
// by the payroll’s month, November, and not by December, when the premium is paid.
test('what a payroll proves to be its premium has no tax in it, whatever another list has paid', () => {
  const payroll = costEntry('2026-11-30', 'Brüt ücret ve işveren payı', 40_214_03);
  // Less the duty on a return it is as much.
  const tax = costEntry('2026-11-26', 'Muhtasar', 11_198_83);
  const premium = costEntry('2026-12-28', 'SGK PRİM ÖDEMESİ', 12_138_53);
  const paid = paidByLists([premium], [payroll, tax], false, new Set(), { '2026-11': RULES_OF_2026 });
  expect([paid.ofPayroll.size, paid.taxes.size]).toEqual([1, 0]);
});

// Both calls mark the older entries as kept from the same list, so only the last argument differs:
// the rows of the new statement that the book already has. The March rent found again ties the two
// statements together, and the equal 4,001 of the next month is a new tax. With no row found
// again, it is matched to February’s.
test('a statement that comes again with more days goes on from the month before: its next tax is none of another list', () => {
  const ofHalf = list(
    'banka',
    'gider',
    ['02-26', null, 'MUHTASAR OCAK', 4001],
    ['03-05', null, 'KİRA', 11_200],
  );
  const known = ofHalf.slice(1);
  const rows = list(
    'banka',
    'gider',
    ['03-02', null, 'EFT MASRAFI', 9],
    ['03-26', null, 'MUHTASAR ŞUBAT', 4001],
  );
  const paidBeside = (again: readonly ListedEntry[]) =>
    paidByLists(rows, ofHalf, false, new Set(ofHalf), {}, again).rows.size;
  expect([paidBeside(known), paidBeside([])]).toEqual([0, 1]);
});
