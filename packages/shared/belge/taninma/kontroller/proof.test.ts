/*
 * Feeds small tables and printouts to the parsers and compares each outcome as one short text: the
 * net of each main account, or the keys of the questions that the user would be asked. Many tests
 * lay out the same four accounts in different ways and expect the same BOOK, so its figures can't
 * be changed without changing those tables. Answers go back in through the hints, under the key of
 * their question. The figures are chosen so that debits and credits agree unless a test is about a
 * difference.
 */
import { describe, expect, test } from 'vitest';
import type { Row } from '../../../sheets/sheet.ts';
import type { ParseHints, ParseOutcome } from '../outcome.ts';
import { parseRows } from '../parse-rows.ts';
import { parseText } from '../parse-text.ts';

/** What is read of each main account, or what the user is asked. */
function read(sheets: Readonly<Record<string, Row[]>>, hints: ParseHints = {}): string {
  // The hints are spread after the format, so a test can replace it.
  return told(
    parseRows(
      Object.entries(sheets).map(([name, rows]) => ({ name, rows })),
      { format: 'xlsx', ...hints },
    ),
  );
}

function told(outcome: ParseOutcome): string {
  // Questions come before any result: an outcome that has both is told by its questions alone, so
  // an expected book also proves that nothing was asked.
  if (outcome.questions.length) return outcome.questions.map(({ key }) => `${key}?`).join(' ');
  // Sub-accounts fall under the first three characters of their code. A Map keeps the order in
  // which keys first appear, so the expected texts depend on the order of the lines.
  const accounts = Map.groupBy(outcome.result?.lines ?? [], ({ accountCode }) => accountCode.slice(0, 3));
  return [...accounts]
    .map(([code, lines]) => {
      // Debit minus credit: 320 with a credit of 70 gives -70. An account counted twice would show
      // here as a doubled net.
      const net = lines.reduce(
        (sum, line) => sum + line.debitBalance.minus(line.creditBalance).toNumber(),
        0,
      );
      return `${code} ${net}`;
    })
    .join(', ');
}

/**
 * Both sides come to 120: 30 + 90 against 70 + 50.
 */
const BOOK = '100 30, 120 90, 320 -70, 500 -50';

describe('parents count once, however codes are written', () => {
  // Parents stand among their sub-accounts: 30 over 30, 90 over 40 and 50, -70 over -70. Summing
  // every row would give debits of 240 and credits of 190 instead of 120 each.
  const rows = (codes: readonly string[]): Row[] => {
    const amounts = [30, 30, 90, 40, 50, -70, -70, -50];
    return amounts.map((amount, index) => [codes[index], 'Hesap', Math.max(amount, 0), Math.max(-amount, 0)]);
  };
  const total = [null, 'GENEL TOPLAM', 120, 120];
  const headings = ['Hesap Kodu', 'Hesap Adı', 'Borç Bakiyesi', 'Alacak Bakiyesi'];
  // In the last case parent and sub-accounts bear the very same code, so its form can't tell them
  // apart and the amounts must.
  test.each([
    ['100', '100,01', '120', '120,01', '120,02', '320', '320,01', '500'],
    ['100.00', '100.01', '120.00', '120.01', '120.02', '320.00', '320.01', '500.00'],
    ['10000000', '10001000', '12000000', '12001000', '12002000', '32000000', '32001000', '50000000'],
    ['100', '100', '120', '120', '120', '320', '320', '500'],
  ])('%s, %s', (...codes) => {
    expect(read({ Mizan: [headings, ...rows(codes), total] })).toBe(BOOK);
    // Without the total row there is no printed figure to choose by, and the parents must still be
    // left out.
    expect(read({ Mizan: [headings, ...rows(codes)] })).toBe(BOOK);
  });

  test.each([
    ['100.00', '100.01'],
    ['100 00', '100 01'],
    ['100', '100,01'],
  ])(
    'an account and its only sub-account, with a total that might be twice their sum: %s, %s',
    (...codes) => {
      // The total of 240 fits two readings: the four accounts summed without signs, 30 + 90 + 70 +
      // 50, or the debit rows with each account counted twice, 30 + 30 + 90 + 90. The expected
      // book is the first.
      const nets = [30, 90, -70, -50];
      const own = nets.map((net, index) =>
        codes.map(
          (code): Row => [code.replace('100', ['100', '120', '320', '500'][index] ?? ''), 'Hesap', net],
        ),
      );
      // Amounts lose their sign here, and the letter beside them carries the side: B for a debit,
      // A for a credit.
      const withSide = own
        .flat()
        .map(([code, name, net]): Row => [code, name, Math.abs(Number(net)), Number(net) > 0 ? 'B' : 'A']);
      const headed = ['Hesap Kodu', 'Hesap Adı', 'Bakiye', 'B/A'];
      expect(read({ Mizan: [headed, ...withSide, [null, 'TOPLAM', 240, null]] })).toBe(BOOK);
      // Each account is followed by a total of its own that repeats the amounts of its first row.
      // These rows must not be added to the book either.
      const summed = own.flatMap((lines) => {
        const sides = lines.map(
          ([code, name, net]): Row => [code, name, Math.max(Number(net), 0), Math.max(-Number(net), 0)],
        );
        return [...sides, [null, 'Hesap TOPLAMI', ...(sides[0] ?? []).slice(2)]];
      });
      expect(read({ Mizan: [headings, ...summed, total] })).toBe(BOOK);
    },
  );

  // Equal amounts alone don't make one row the parent of the other: 100.01 and 100.02 with 3 each
  // are two accounts that make 6.
  test('equal sub-accounts of one form are accounts of their own', () => {
    const codes = ['100.01', '100.02', '120.01', '120.02', '320.01', '320.02', '500.01', '500.02'];
    const equal = [3, 3, 4, 4, -5, -5, -2, -2].map(
      (amount, index): Row => [codes[index], 'Hesap', Math.max(amount, 0), Math.max(-amount, 0)],
    );
    expect(read({ Mizan: [headings, ...equal] })).toBe('100 6, 120 8, 320 -10, 500 -4');
  });
});

describe('the figures tell the closing balance, not the headings', () => {
  // Opening plus debit minus credit gives the book: 10 + 60 - 40 = 30, 40 + 80 - 30 = 90, 0 + 20 -
  // 90 = -70, and -50 without movement.
  const accounts: readonly (readonly [code: string, opening: number, debit: number, credit: number])[] = [
    ['100', 10, 60, 40],
    ['120', 40, 80, 30],
    ['320', 0, 20, 90],
    ['500', -50, 0, 0],
  ];
  const table = (
    headings: Row,
    amountsOf: (opening: number, debit: number, credit: number) => Row,
  ): Row[] => [
    ['Hesap Kodu', 'Hesap Adı', ...headings],
    ...accounts.map(([code, ...amounts]): Row => [code, 'Hesap', ...amountsOf(...amounts)]),
  ];
  // Splits a signed net into a debit and a credit column, one of which is zero.
  const pair = (net: number) => [Math.max(net, 0), Math.max(-net, 0)];
  // Opening and closing may change places, signs may be missing and credits may be printed with a
  // minus. The user is asked for the column where no closing balance is printed, or where neither
  // heading tells which of two amounts is meant.
  test.each<[Row, (opening: number, debit: number, credit: number) => Row, string]>([
    [['Önceki Bakiye', 'Borç', 'Alacak', 'Son Bakiye'], (o, d, c) => [o, d, c, o + d - c], BOOK],
    [['Son Durum', 'Borç', 'Alacak', 'İlk Durum'], (o, d, c) => [o + d - c, d, c, o], BOOK],
    [
      [
        'Dönem Başı Borç',
        'Dönem Başı Alacak',
        'Dönem İçi Borç',
        'Dönem İçi Alacak',
        'Dönem Sonu Borç',
        'Dönem Sonu Alacak',
      ],
      (o, d, c) => [...pair(o), d, c, ...pair(o + d - c)],
      BOOK,
    ],
    [['31.12.2025 Bakiyesi'], (o, d, c) => [o + d - c], BOOK],
    [['Bakiye'], (o, d, c) => [Math.abs(o + d - c)], BOOK],
    [['Devir', 'Borç', 'Alacak', 'Kalan'], (o, d, c) => [Math.abs(o), d, c, Math.abs(o + d - c)], BOOK],
    // Each account moved on one side only, and the opening entry stands in no column.
    [
      ['Borç', 'Alacak', 'Borç Bakiye', 'Alacak Bakiye'],
      (o, d, c) => [Math.max(d - c, 0), Math.max(c - d, 0), ...pair(o + d - c)],
      BOOK,
    ],
    [['Döviz Borç', 'Döviz Alacak', 'TL Borç', 'TL Alacak'], (o, d, c) => [d, c, ...pair(o + d - c)], BOOK],
    ...[
      ['Dvz.Borç', 'Dvz.Alacak', 'Borç', 'Alacak'],
      ['$ Borç', '$ Alacak', '₺ Borç', '₺ Alacak'],
    ].map((headings): [Row, (opening: number, debit: number, credit: number) => Row, string] => [
      headings,
      (o, d, c) => [...pair((o + d - c) / 40), ...pair(o + d - c)],
      BOOK,
    ]),
    [['Devir', 'Borç', 'Alacak', 'Bakiye'], (o, d, c) => [o, d, -c, o + d - c], BOOK],
    [['Eski Durum', 'Borç', 'Alacak'], (o, d, c) => [o * 1000, d * 1000, c * 1000], 'sutun?'],
    [['Önceki Dönem', 'Cari Dönem'], (o, d, c) => [o * 3, o + d - c], BOOK],
    [['Birinci Tutar', 'İkinci Tutar'], (o, d, c) => [o * 3, o + d - c], 'sutun?'],
  ])('%j', (headings, amountsOf, expected) => {
    expect(read({ Mizan: table(headings, amountsOf) })).toBe(expected);
  });
});

// The amounts add up to zero with either sign, so their balance can't show the reversal; assets in
// credit and equity and sales in debit do.
test('a list with its signs reversed is read by the usual sides of its accounts', () => {
  const accounts = ['100', '102', '120', '320', '500', '600'].map(
    (code, index): Row => [code, 'Hesap', [-3, -4, -5, 2, 4, 6][index]],
  );
  expect(read({ Mizan: [['Hesap Kodu', 'Hesap Adı', 'Bakiye'], ...accounts] })).toBe(
    '100 3, 102 4, 120 5, 320 -2, 500 -4, 600 -6',
  );
});

/**
 * Items have labels and no codes, so the expected account numbers must come from the names.
 */
const statement = (headings: Row, ...amounts: readonly number[][]): Row[] => [
  headings,
  ...['Kasa', 'Alıcılar', 'Satıcılar', 'Sermaye'].map(
    (label, index): Row => [label, ...(amounts[index] ?? [])],
  ),
];

test('a statement has one column of amounts, or the user names it', () => {
  // Both columns balance, A at 60 and B at 120, so the figures can't decide. The answer 2/2 takes
  // the second.
  const rows = statement([null, 'A', 'B'], [20, 30], [40, 90], [15, 70], [45, 50]);
  expect(read({ Bilanço: rows })).toBe('sutun?');
  expect(read({ Bilanço: rows }, { answers: { sutun: '2/2' } })).toBe(BOOK);
});

// The current amounts stand first in each row. Dates or the words for current and previous settle
// that; the same word twice doesn't.
test.each([
  ['31.12.2025 31.12.2024', BOOK],
  ['Cari Önceki', BOOK],
  ['Tutar Tutar', 'sutun?'],
])('a printout with two amounts for each item, below %s', (headings, expected) => {
  const items = [
    '1. Kasa 30,00 20,00',
    '1. Alıcılar 90,00 40,00',
    '1. Satıcılar 70,00 15,00',
    '1. Sermaye 50,00 45,00',
  ];
  const [cash = '', receivables = '', payables = '', capital = ''] = items;
  const text = [
    'ÖRNEK TİCARET ANONİM ŞİRKETİ AYRINTILI BİLANÇO'.padEnd(200),
    headings,
    'I. DÖNEN VARLIKLAR 120,00 60,00',
    cash,
    receivables,
    'III. KISA VADELİ YABANCI KAYNAKLAR 70,00 15,00',
    payables,
    'V. ÖZ KAYNAKLAR 50,00 45,00',
    capital,
  ].join('\n');
  expect(told(parseText(text, {}))).toBe(expected);
});

test('of several sheets the one of the period is read; without dates the user names it', () => {
  const sheet = (factor: number): Row[] => [
    ['Hesap Kodu', 'Hesap Adı', 'Borç', 'Alacak'],
    ['100', 'Kasa', 5 * factor, 0],
    ['500', 'Sermaye', 0, 5 * factor],
  ];
  const years = { 2024: sheet(1), 2025: sheet(2) };
  // A given period selects its own sheet, here the smaller 2024 one. Without it the later year is
  // read, and month names alone lead to a question.
  expect(read(years, { period: { startDate: '2024-01-01', endDate: '2024-12-31' } })).toBe('100 5, 500 -5');
  expect(read(years)).toBe('100 10, 500 -10');
  expect(read({ Ocak: sheet(1), Şubat: sheet(2) })).toBe('sayfa?');
  expect(read({ Ocak: sheet(1), Şubat: sheet(2) }, { answers: { sayfa: 'Şubat' } })).toBe('100 10, 500 -10');
});

test('lines that miss the own total of the file are a question with both figures', () => {
  const rows = [
    ['Hesap Kodu', 'Hesap Adı', 'Borç', 'Alacak'],
    ['100', 'Kasa', 900, 0],
    ['500', 'Sermaye', 0, 900],
    [null, 'TOPLAM', 1500, 1500],
  ];
  const { questions } = parseRows(rows, { format: 'xlsx' });
  expect(questions[0]?.text).toContain('toplamı 1.500,00 ₺, okunan 900,00 ₺');
  // The value of the option holds both figures, "1500.00 900.00". Sending it back under the key
  // accepts the lines as read, and no question is left.
  const answers = { toplam: questions[0]?.options[0]?.value };
  expect(parseRows(rows, { format: 'xlsx', answers }).questions).toEqual([]);
});

const BALANCE_HEADINGS = ['Hesap Kodu', 'Hesap Adı', 'Borç Bakiyesi', 'Alacak Bakiyesi'];
/**
 * Five accounts that balance at 120, shared by the tests below that vary their codes, sheets and
 * headings.
 */
const CODED: readonly Row[] = [
  ['100', 'Kasa', 30, 0],
  ['120', 'Alıcılar', 90, 0],
  ['320', 'Satıcılar', 0, 70],
  ['500', 'Sermaye', 0, 40],
  ['540', 'Yasal Yedekler', 0, 10],
];
const CODED_BOOK = '100 30, 120 90, 320 -70, 500 -40, 540 -10';

test('accounts are known by the codes of the chart of accounts, or the user vouches for others', () => {
  const coded = (headings: Row, codesOf: (code: string) => Row) =>
    read({
      Mizan: [
        [...headings, ...BALANCE_HEADINGS.slice(1)],
        ...CODED.map(([code, ...rest]) => [...codesOf(String(code)), ...rest]),
      ],
    });
  // The main account may be the middle part of a longer code, or stand in a second code column
  // beside a foreign one. With 91000 alone in place of 100 there is nothing to recognise, so the
  // user is asked.
  expect(coded(['Hesap Kodu'], (code) => [`01.${code}.01`])).toBe(CODED_BOOK);
  expect(coded(['Grup Hesap Kodu', 'Yerel Hesap Kodu'], (code) => [`9${code}0`, code])).toBe(CODED_BOOK);
  expect(coded(['Hesap Kodu'], (code) => [`9${code}0`])).toBe('hesap-plani?');
});

// The first sheet holds 120 of debits alone and the second 120 of credits, so neither balances
// until they are joined.
test('one list that was cut into sheets is read whole', () => {
  const sheets = {
    'Sayfa 1': [BALANCE_HEADINGS, ...CODED.slice(0, 2)],
    'Sayfa 2': [BALANCE_HEADINGS, ...CODED.slice(2)],
  };
  expect(read(sheets)).toBe(CODED_BOOK);
});

test('a heading merged over an empty column and that of the amounts', () => {
  // The debits stand one column to the right of their heading, below an empty cell. Taking the
  // heading literally would find no debits at all.
  const rows = CODED.map(([code, name, debit, credit]): Row => [code, name, null, debit, credit]);
  const headings = ['Hesap Kodu', 'Hesap Adı', 'Borç Bakiyesi', null, 'Alacak Bakiyesi'];
  expect(read({ Mizan: [headings, ...rows] })).toBe(CODED_BOOK);
});

test('a balance sheet with account codes prints both sides with a plus, and sums each', () => {
  // The assets make 30 + 90 + 5 - 5 = 120, as do the liabilities, 70 + 50. The minus on 129 is a
  // real one and stays, while the plus on 320 and 500 turns into a credit. Debits summed line by
  // line would be 125, which is not the printed total.
  const amounts = [30, 90, 5, -5, 70, 50];
  const items = ['100', '120', '128', '129', '320', '500'].map(
    (code, index): Row => [code, 'Kalem', amounts[index]],
  );
  const rows = [['Kod', 'Kalem', 'Tutar'], ...items, [null, 'PASİF TOPLAMI', 120]];
  const book = '100 30, 120 90, 128 5, 129 -5, 320 -70, 500 -50';
  expect(read({ Bilanço: rows })).toBe(book);

  // Puts the liabilities to the right of the first two assets; the last two rows have nothing on
  // that side.
  const beside = items.slice(0, 4).map((item, index): Row => [...item, ...(items[index + 4] ?? [])]);
  const headings = ['HESAP KODU', 'AKTİF', 'TUTAR', 'HESAP KODU', 'PASİF', 'TUTAR'];
  expect(read({ Bilanço: [headings, ...beside, [null, 'TOPLAM', 120, null, 'TOPLAM', 120]] })).toBe(book);
});

test('trial balances of several periods in one list are a question; branches add up', () => {
  const others = [70, 10, -50, -20, -10];
  const lists = [
    ...CODED.map((row): Row => [...row, 'A']),
    ...CODED.map(([code, name], index): Row => {
      const net = others[index] ?? 0;
      return [code, name, Math.max(net, 0), Math.max(-net, 0), 'B'];
    }),
  ];
  const sum = '100 100, 120 100, 320 -120, 500 -60, 540 -20';
  // The same rows are a question below a period heading and are summed below a branch heading: 30
  // + 70 = 100 for account 100. A list that is repeated under its own headings is asked about too.
  expect(read({ Mizan: [[...BALANCE_HEADINGS, 'Dönem'], ...lists] })).toBe('listeler?');
  expect(read({ Mizan: [BALANCE_HEADINGS, ...CODED, BALANCE_HEADINGS, ...CODED] })).toBe('listeler?');
  expect(read({ Mizan: [[...BALANCE_HEADINGS, 'Şube'], ...lists] })).toBe(sum);
});

test('a filter above the headings names no columns', () => {
  // The filter row uses the words of real headings, so taking the first row that looks like
  // headings would give the wrong columns.
  const filter = ['Hesap Kodu', '100', '999', 'Borç Bakiyesi Verenler'];
  expect(read({ Mizan: [filter, [], BALANCE_HEADINGS, ...CODED] })).toBe(CODED_BOOK);
});

const CODES = ['100', '102', '120', '320', '500'];
const unheaded = (...amounts: number[][]): Row[] =>
  amounts.map((own, index) => [CODES[index], `Hesap ${index}`, ...own]);

// Turnovers of 12 and 12 prove the first list, and a credit of 11 disproves the second. In the
// third both columns come to zero by themselves, so they are two sets of balances and the user
// must choose.
test.each<[string, Row[], string]>([
  [
    'turnovers that agree',
    unheaded([9, 4], [1, 0], [0, 0], [2, 6], [0, 2]),
    '100 5, 102 1, 120 0, 320 -4, 500 -2',
  ],
  ['turnovers that don’t', unheaded([9, 4], [1, 0], [0, 0], [2, 6], [0, 1]), 'no trial balance'],
  ['the balances of two years', unheaded([9, 4], [1, 3], [0, 0], [-8, -6], [-2, -1]), 'sutun?'],
  ['signed balances', unheaded([9], [1], [0], [-8], [-2]), '100 9, 102 1, 120 0, 320 -8, 500 -2'],
])('accounts without any heading are a trial balance where the figures say so: %s', (_, rows, expected) => {
  // The kind is tested first, since a table that isn't taken for a trial balance has no book to
  // compare.
  const isMizan = parseRows(rows, { format: 'xlsx' }).detectedKind === 'MIZAN';
  expect(isMizan ? read({ Sayfa1: rows }) : 'no trial balance').toBe(expected);
});

test('a scanned account out of order or with another one’s name is asked about', () => {
  const scanned = (code: string, name: string) =>
    parseRows(
      [
        ['Hesap Kodu', 'Hesap Adı', 'Borç', 'Alacak'],
        ['100', 'Kasa', 9, 0],
        ['120', 'Alıcılar', 1, 0],
        [code, name, 0, 8],
        ['500', 'Sermaye', 0, 2],
      ],
      { ocr: true },
    ).questions.map(({ text }) => text);
  // The amounts balance at 10 in all three cases, so they raise no question. 820 breaks the order
  // between 120 and 500; 329 is in order but bears the name that belongs to 320.
  expect(scanned('320', 'Satıcılar')).toEqual([]);
  expect(scanned('820', 'Satış borçları')).toEqual([expect.stringContaining('820 Satış borçları')]);
  expect(scanned('329', 'Satıcılar')).toEqual([expect.stringContaining('329 Satıcılar')]);
});

test('the months of an income statement: their total is read, without one the user may add them up', () => {
  const months = ['Ocak', 'Şubat', 'Mart'];
  const items: [string, number[]][] = [
    ['1. Yurt İçi Satışlar', [900, 400, 700]],
    ['2. Satılan Ticari Mallar Maliyeti (-)', [-300, -200, -100]],
    ['1. Genel Yönetim Giderleri (-)', [-50, -70, -90]],
    ['1. Faiz Gelirleri', [10, 20, 0]],
  ];
  const salesOf = (hasTotal: boolean, answers = {}) => {
    // Reduce has no start value, which works because each item has three months.
    const total = (amounts: number[]) => (hasTotal ? [amounts.reduce((sum, amount) => sum + amount)] : []);
    const rows: Row[] = [
      ['GELİR TABLOSU'],
      [null, ...months, ...(hasTotal ? ['Toplam'] : [])],
      ...items.map(([label, amounts]): Row => [label, ...amounts, ...total(amounts)]),
    ];
    const { result, questions } = parseRows(rows, { answers });
    const sales = result?.lines.find(({ accountCode }) => accountCode === '600');
    // The first option of a question is returned before any sales figure, so one function shows
    // both outcomes.
    return questions[0]?.options[0]?.value ?? sales?.creditBalance.toNumber();
  };
  // Sales are 900 + 400 + 700 = 2000, whether read from the total column or added up once the user
  // has chosen toplam/3.
  expect([salesOf(true), salesOf(false), salesOf(false, { sutun: 'toplam/3' })]).toEqual([
    2000,
    'toplam/3',
    2000,
  ]);
});

test('accounts that go on beside the first ones are one list; those of another year are not', () => {
  const headings = ['Hesap Kodu', 'Hesap Adı', 'Borç', 'Alacak'];
  const beside = (other: Row): string =>
    read({
      Mizan: [
        [...headings, null, ...headings],
        ['100', 'Kasa', 900, 0, null, ...other],
      ],
    });
  // Account 500 on the right completes the 900 on the left. A second account 100 is another list,
  // and 900 + 700 = 1600 must not appear; whatever else comes out is left open.
  expect(beside(['500', 'Sermaye', 0, 900])).toBe('100 900, 500 -900');
  expect(beside(['100', 'Kasa', 700, 0])).not.toContain('1600');
});
