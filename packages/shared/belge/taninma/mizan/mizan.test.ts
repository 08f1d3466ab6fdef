/*
 * Feeds small tables of cells through the whole parser and compares the resulting lines as short
 * texts, then tests the choice of leaf accounts on parsed lines and on bare codes. The figures are
 * part of each case: debits equal credits, or turnovers lead to balances, where the parser is to
 * find out what a column or a parent row means. Changing one amount alone can therefore change
 * what a case proves. Row numbers in the expectations count from 1 and include the heading.
 */
import { describe, expect, test } from 'vitest';
import type { ParsedMizan, ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { D } from '../../../money/decimal.ts';
import type { Row } from '../../../sheets/sheet.ts';
import { applyLeafSelection, isParentOf, yaprakHesaplariSec } from './leaf-selection.ts';
import { MizanFormatError, parseMizanMatrix } from './parse-matrix.ts';

/**
 * Wraps the rows as the only sheet, so a row's number is its index in `rows` plus 1.
 */
const read = (rows: Row[], name = 'Mizan') => parseMizanMatrix([{ name, rows }], { detectProgram: true });

/** "100 Kasa 900/400 500/0": turnovers, then balances. */
const textOf = (line: ParsedMizanLine) =>
  `${line.accountCode} ${line.accountName} ${line.debitTotal}/${line.creditTotal} ${line.debitBalance}/${line.creditBalance}`;
const textsOf = ({ lines }: ParsedMizan) => lines.map(textOf);

// The debits of 100 and the two deepest accounts, 50 + 100 + 200, equal the credit of 350. Rows
// 120 and 120.01 both repeat the 300 of their sub-accounts.
test('an account whose code stands in several columns keeps its sub-accounts', () => {
  const rows = [
    ['Ana Hesap', 'Alt Hesap', 'Detay Hesap', 'Hesap Adı', 'Borç Bakiye', 'Alacak Bakiye'],
    ['100', null, null, 'Kasa', 50, null],
    ['120', null, null, 'Alıcılar', 300, null],
    ['120', '01', null, 'Yurt içi', 300, null],
    ['120', '01', '001', 'Deniz', 100, null],
    ['120', '01', '002', 'Orman', 200, null],
    ['500', null, null, 'Sermaye', null, 350],
  ];
  // The code parts of the three columns are joined with dots, and the parents stay among the
  // lines.
  expect(
    read(rows).lines.map(({ accountCode, accountName }) => [accountCode, accountName].join(' ')),
  ).toEqual([
    '100 Kasa',
    '120 Alıcılar',
    '120.01 Yurt içi',
    '120.01.001 Deniz',
    '120.01.002 Orman',
    '500 Sermaye',
  ]);
});

// 120 and 120.02 both hold 50, which looks like a parent and its only sub-account. The debits 200
// + 50 + 50 equal the credits 70 + 230 only if both count; with one of them they come to 250
// against 300.
test('an account is no repetition of an equal one below it where debits only equal credits with both', () => {
  const { lines, countingQuestions } = read([
    ['Hesap Kodu', 'Hesap Adı', 'Borç Bakiye', 'Alacak Bakiye'],
    ['102', 'Bankalar', 200, null],
    ['120', 'Alıcılar', 50, null],
    ['120.02', 'Yurt dışı alıcılar', 50, null],
    ['320', 'Satıcılar', null, 70],
    ['500', 'Sermaye', null, 230],
  ]);
  // All five lines stay, and since the figures settle the matter the user is asked nothing.
  expect([lines.length, countingQuestions]).toEqual([5, []]);
});

// The part after the dot has three digits like a main account. The sub-accounts sum to their
// parent, 100 + 90 + 60 = 250, and the main accounts balance at 600 on each side.
test('a sub-account numbered as a main account, “320.101”, stays one of its own', () => {
  const codes = ['100', '102', '320', '320.101', '320.103', '320.108', '500'];
  // Positive amounts are debits, negative ones credits; the rows below put them in their own
  // columns.
  const amounts = [100, 500, -250, -100, -90, -60, -350];
  const rows = codes.map((code, at) => {
    const amount = amounts[at] ?? 0;
    return [code, `Hesap ${code}`, amount > 0 ? amount : null, amount < 0 ? -amount : null];
  });
  const { lines } = read([['Hesap Kodu', 'Hesap Adı', 'Borç Bakiye', 'Alacak Bakiye'], ...rows]);
  expect(lines.map(({ accountCode }) => accountCode)).toEqual(codes);
});

// The endings KRA, KRB and KRC belong to the codes because the names have a column of their own.
// Four debits of 100 meet one credit of 400, so all five accounts count.
test('letters in the codes of sub-accounts are no names where those have a column', () => {
  const codes = ['100', '120.KRA', '120.KRB', '120.KRC', '500'];
  const rows = codes.map((code, at) => [code, `Hesap ${at}`, at < 4 ? 100 : null, at < 4 ? null : 400]);
  const { lines, countingQuestions } = read([
    ['Hesap Kodu', 'Hesap Adı', 'Borç Bakiye', 'Alacak Bakiye'],
    ...rows,
  ]);
  expect(lines.map(({ accountCode }) => accountCode)).toEqual(codes);
  expect(countingQuestions).toEqual([]);
});

// For each main account the opening balance plus the turnovers gives the net closing balance: 100
// has 600 + 900 - 1050 = 450, and 120 has 300 - 100 + 700 - 600 = 300, printed as 400 and 100.
test.each([
  ['with sub-accounts', 1],
  ['alone', 0],
])('main accounts %s that sum the balances of both sides keep their turnovers', (_, withSubAccounts) => {
  const { lines } = read([
    [
      'Hesap Kodu',
      'Hesap Adı',
      'Devir Borç',
      'Devir Alacak',
      'Borç',
      'Alacak',
      'Borç Bakiye',
      'Alacak Bakiye',
    ],
    ['100', 'Kasa', 600, null, 900, 1050, 450, null],
    ['120', 'Alıcılar', 300, 100, 700, 600, 400, 100],
    ...(withSubAccounts
      ? [
          ['120.01', 'Deniz', 300, null, 700, 600, 400, null],
          ['120.02', 'Orman', null, 100, null, null, null, 100],
        ]
      : []),
    ['391', 'Hesaplanan KDV', null, null, 80, 80, null, null],
    ['500', 'Sermaye', null, 800, 550, null, null, 250],
    ['600', 'Satışlar', null, null, null, 500, null, 500],
  ]);
  // With its sub-accounts, 400 debit in one and 100 credit in the other, 120 keeps both sides.
  // Alone it is netted to 300/0. The turnovers are the same either way.
  expect(lines.map(textOf)).toEqual([
    '100 Kasa 900/1050 450/0',
    withSubAccounts ? '120 Alıcılar 700/600 400/100' : '120 Alıcılar 700/600 300/0',
    ...(withSubAccounts ? ['120.01 Deniz 700/600 400/0', '120.02 Orman 0/0 0/100'] : []),
    '391 Hesaplanan KDV 80/80 0/0',
    '500 Sermaye 550/0 0/250',
    '600 Satışlar 0/500 0/500',
  ]);
});

test('balances that are headed as the turnovers before them are none', () => {
  // The second pair is the net of the first in both rows, 900 - 400 = 500 and 200 - 700 = -500,
  // which marks it as the balances although the headings are equal.
  const rows = [
    ['Hesap Kodu', 'Hesap Adı', 'Borç', 'Alacak', 'Borç', 'Alacak'],
    ['100', 'Kasa', 900, 400, 500, null],
    ['500', 'Sermaye', 200, 700, null, 500],
  ];
  expect(textsOf(read(rows))).toEqual(['100 Kasa 900/400 500/0', '500 Sermaye 200/700 0/500']);
  // Those of a month alone don't lead to the balances, so the user names these.
  const ofMonth = [
    rows[0] ?? [],
    ['100', 'Kasa', 300, 400, 500, null],
    ['500', 'Sermaye', 100, null, null, 500],
  ];
  // The month's 300 - 400 is -100, not 500, so the figures give no hint. The answer names columns
  // counted from 1: 5 and 6 are the second pair, after code, name and the first pair.
  const options = { detectProgram: true, answers: { sutun: '5,6' } };
  expect(textsOf(parseMizanMatrix([{ name: 'Mizan', rows: ofMonth }], options))).toEqual([
    '100 Kasa 300/400 500/0',
    '500 Sermaye 100/0 0/500',
  ]);
});

describe('headings', () => {
  // Debits of 400 less credits of 1900 leave a credit balance of 1500, so most layouts below must
  // lead to the same line.
  const cells = { kod: '320', ad: 'Satıcılar', b: '400,00', a: '1.900,00', bb: '', ab: '1.500,00' };

  // Each case holds a title, the heading rows, one account row and the expected line. Where the
  // opening balance stands beside the turnovers it is added: 5000 + 1900 - 400 = 6500 credit.
  // Under "Toplam" headings it is contained already, so 1900 - 400 = 1500 stands and the opening
  // 1000 isn't added again. In the signed case brackets mean a minus: -100 + 400 - 1900 = -1600.
  // Without turnover columns the line shows 0/0 for them.
  test.each<[string, Row[], Row, string]>([
    [
      'balances before turnovers',
      [['HESAP KODU', 'HESAP ADI', 'BORÇ BAKİYE', 'ALACAK BAKİYE', 'BORÇ', 'ALACAK']],
      [cells.kod, cells.ad, cells.bb, cells.ab, cells.b, cells.a],
      '320 Satıcılar 400/1900 0/1500',
    ],
    [
      'credit before debit, the code last',
      [['Alacak Toplamı', 'Borç Toplamı', 'Alacak Kalanı', 'Borç Kalanı', 'Açıklama', 'Hesap No']],
      [cells.a, cells.b, cells.ab, cells.bb, cells.ad, cells.kod],
      '320 Satıcılar 400/1900 0/1500',
    ],
    [
      'turnovers only',
      [['Hesap Kodu', 'Hesap Adı', 'Borç', 'Alacak']],
      [cells.kod, cells.ad, cells.b, cells.a],
      '320 Satıcılar 400/1900 0/1500',
    ],
    [
      'one balance without a sign beside the turnovers',
      [['Hesap Kodu', 'Hesap Adı', 'Borç', 'Alacak', 'Bakiye']],
      [cells.kod, cells.ad, cells.b, cells.a, cells.ab],
      '320 Satıcılar 400/1900 0/1500',
    ],
    [
      'one signed balance that holds the opening balance',
      [['Hesap Kodu', 'Hesap Adı', 'Devir', 'Borç', 'Alacak', 'Bakiye']],
      [cells.kod, cells.ad, '-100,00', cells.b, cells.a, '(1.600,00)'],
      '320 Satıcılar 400/1900 0/1600',
    ],
    [
      'one balance with its side in a column of its own',
      [['Hesap Kodu', 'Hesap Adı', 'Bakiye', 'B/A']],
      [cells.kod, cells.ad, cells.ab, 'A'],
      '320 Satıcılar 0/0 0/1500',
    ],
    ...['1.500,00 (A)', '1.500,00 Alacak', '(A) 1.500,00', '1,500.00 CR'].map(
      (balance): [string, Row[], Row, string] => [
        `one balance with its side: ${balance}`,
        [['Hesap Kodu', 'Hesap Adı', 'Bakiye']],
        [cells.kod, cells.ad, balance],
        '320 Satıcılar 0/0 0/1500',
      ],
    ),
    ...[
      ['H E S A P  K O D U', 'H E S A P  A D I', 'B O R Ç', 'A L A C A K'],
      ['HesapKodu', 'HesapAdi', 'Borc', 'Alacak'],
    ].map((headings): [string, Row[], Row, string] => [
      `headings written otherwise: ${headings[0]}`,
      [headings],
      [cells.kod, cells.ad, cells.b, cells.a],
      '320 Satıcılar 400/1900 0/1500',
    ]),
    [
      'no balances, the opening balance beside the turnovers',
      [['Hesap Kodu', 'Hesap Adı', 'Devir Borç', 'Devir Alacak', 'Dönem Borç', 'Dönem Alacak']],
      [cells.kod, cells.ad, '', '5.000,00', cells.b, cells.a],
      '320 Satıcılar 400/1900 0/6500',
    ],
    [
      'no balances, the opening balance among the turnovers',
      [['Hesap Kodu', 'Hesap Adı', 'Devir Borç', 'Devir Alacak', 'Toplam Borç', 'Toplam Alacak']],
      [cells.kod, cells.ad, '', '1.000,00', cells.b, cells.a],
      '320 Satıcılar 400/1900 0/1500',
    ],
    [
      'no balances, a month beside the totals',
      [
        [
          'Hesap Kodu',
          'Hesap Adı',
          'Önceki Dönem Borç',
          'Dönem Borç',
          'Dönem Alacak',
          'Toplam Borç',
          'Toplam Alacak',
        ],
      ],
      [cells.kod, cells.ad, '300,00', '100,00', '70,00', cells.b, cells.a],
      '320 Satıcılar 400/1900 0/1500',
    ],
    [
      'the previous year and another currency beside them, told by the row above',
      [
        [null, null, '2024', null, 'Döviz', null, '2025', null],
        ['Hesap Kodu', 'Hesap Adı', 'Borç', 'Alacak', 'Borç', 'Alacak', 'Borç', 'Alacak'],
      ],
      [cells.kod, cells.ad, 7, 90, 1, 20, cells.b, cells.a],
      '320 Satıcılar 400/1900 0/1500',
    ],
    [
      'the previous year before this one',
      [
        [
          'Hesap Kodu',
          'Hesap Adı',
          '31.12.2024 Alacak Bakiye',
          '31.12.2025 Borç Bakiye',
          '31.12.2025 Alacak Bakiye',
        ],
      ],
      [cells.kod, cells.ad, 90, null, cells.ab],
      '320 Satıcılar 0/0 0/1500',
    ],
    [
      'one heading over the balances of both sides',
      [['Hesap Kodu', 'Hesap Adı', 'Bakiye', null]],
      [cells.kod, cells.ad, 0, cells.ab],
      '320 Satıcılar 0/0 0/1500',
    ],
    [
      'one heading over a balance and its side',
      [['Hesap Kodu', 'Hesap Adı', 'Bakiye', null]],
      [cells.kod, cells.ad, cells.ab, '(A)'],
      '320 Satıcılar 0/0 0/1500',
    ],
    [
      'merged over two rows, the amounts in the second of the merged columns',
      [
        ['Hesap Kodu', 'Hesap Adı', 'Tutar', null, null, null, 'Bakiye', null, null],
        [null, null, 'Borç', null, 'Alacak', null, 'Borç', 'Alacak', null],
      ],
      [cells.kod, cells.ad, null, 400, null, 1900, null, null, 1500],
      '320 Satıcılar 400/1900 0/1500',
    ],
    [
      'merged headings repeated in every cell',
      [
        ['Hesap Kodu', 'Hesap Adı', 'Bakiye', 'Bakiye', 'Hareket', 'Hareket'],
        ['Hesap Kodu', 'Hesap Adı', 'Borç', 'Alacak', 'Borç', 'Alacak'],
      ],
      [cells.kod, cells.ad, 0, 1500, 400, 1900],
      '320 Satıcılar 400/1900 0/1500',
    ],
    [
      'code and name in one cell',
      [['Hesap', 'Borç', 'Alacak']],
      ['320 - Satıcılar', cells.b, cells.a],
      '320 Satıcılar 400/1900 0/1500',
    ],
  ])('%s', (_, headings, row, expected) => {
    // The title row on top keeps the heading off row 1, so every layout must also be found below
    // other text.
    expect(textsOf(read([['ÖRNEK A.Ş. MİZAN'], ...headings, row]))).toEqual([expected]);
  });

  // The debits stand one column to the right of their heading, under the blank cell of the merge.
  // The heading of the second page must neither become an account nor lose that shift. The
  // balances come from the turnovers: 500 - 70 = 430 and 30 - 460 = -430.
  test('repeated on each page above amounts in the second of the merged columns', () => {
    const headings = ['Hesap Kodu', 'Hesap Adı', 'Borç', null, 'Alacak'];
    const rows = [headings, ['100', 'Kasa', null, 500, 70], headings, ['320', 'Satıcılar', null, 30, 460]];
    expect(textsOf(read(rows))).toEqual(['100 Kasa 500/70 430/0', '320 Satıcılar 30/460 0/430']);
  });

  // The least that makes a heading: a code column and one of debits or debit balances.
  const heading = ['Hesap Kodu', 'Borç Bakiyesi'];

  test('are sought in the first 15 rows of each sheet', () => {
    // Puts `count` empty rows above the heading, which then stands in row `count` + 1.
    const below = (count: number) => [...Array.from({ length: count }, () => []), heading, ['100', 5]];
    expect(read(below(14)).headerRowNo).toBe(15);
    // With 15 empty rows the heading is in row 16, just outside the search, and the file is
    // refused.
    expect(() => read(below(15))).toThrow(MizanFormatError);
    // The cover sheet mentions a trial balance but has no heading, so the search must go on to the
    // next sheet.
    const second = parseMizanMatrix(
      [
        { name: 'Kapak', rows: [['Mizan raporu']] },
        { name: 'Zirve Müşavir', rows: below(0) },
      ],
      { detectProgram: true },
    );
    // The name of the program appears only in the sheet's name here, so it must be recognised from
    // there.
    expect(second).toMatchObject({ sheetName: 'Zirve Müşavir', kaynakProgram: 'Zirve' });
    // Two spaces follow the code because the sheet has no column for names and the name is empty.
    expect(textsOf(second)).toEqual(['100  0/0 5/0']);
  });
});

// Whether the minus is mere notation depends on the whole column, so one account alone can't show
// the difference.
test('a minus before every credit balance is dropped, that of a single one kept', () => {
  const credits = (...amounts: number[]) =>
    read([
      ['Hesap Kodu', 'Borç Bakiye', 'Alacak Bakiye'],
      ...amounts.map((amount) => ['320', 0, amount]),
    ]).totalCreditBalance.toNumber();
  // Both credits carry a minus, so it is only a way of writing: 5 + 7 = 12.
  expect(credits(-5, -7)).toBe(12);
  // One minus among unsigned credits is a real one: -5 + 7 = 2. The amount also stays in the
  // credit column; moved to the debit side it would leave a total of 7.
  expect(credits(-5, 7)).toBe(2);
});

test('rows that are no accounts are listed, amounts that cannot be read are never guessed', () => {
  // One row for each kind: class, group, parent without amounts, account with a numeric code cell,
  // empty row, repeated heading, unreadable amount, grand total and a subtotal whose label begins
  // with a code.
  const mizan = read([
    ['Hesap Kodu', 'Hesap Adı', 'Borç', 'Alacak'],
    ['1', 'DÖNEN VARLIKLAR', '900,00', '0,00'],
    ['10', 'HAZIR DEĞERLER', '900,00', '0,00'],
    ['100', 'KASA', null, null],
    [100.01, 'Merkez Kasa', 900, 0],
    [],
    ['Hesap Kodu', 'Hesap Adı', 'Borç', 'Alacak'],
    ['102', 'BANKALAR', '12x', '0,00'],
    [null, 'GENEL TOPLAM', '900,00', '0,00'],
    ['100 KASA TOPLAMI', null, '900,00', '0,00'],
  ]);
  expect(textsOf(mizan)).toEqual(['100.01 Merkez Kasa 900/0 900/0']);
  expect(mizan.lines[0]?.rowNo).toBe(5);
  // The empty row 6 isn't listed at all, and row 8 is missing because it is reported as an error
  // instead.
  expect(mizan.skippedRows.map(({ rowNo }) => rowNo)).toEqual([2, 3, 4, 7, 9, 10]);
  // "12x" is not cut down to 12: the account leaves the lines, and the message quotes the cell.
  expect(mizan.parseErrors).toEqual([
    { rowNo: 8, message: '"102" hesabı, Borç: Sayı olarak okunamadı: "12x"' },
  ]);
  // Only the 900 of 100.01 is summed; the printed totals and the unreadable account add nothing.
  expect(mizan.totalDebit).toEqual(D(900));
});

describe('sub-accounts', () => {
  // A separator makes a parent at any length, so 1 is above 1.2. Without one the parent needs
  // three digits and the child must be digits throughout, which rules out 10 above 100 and 120
  // above 120A. A code is never its own parent, and an empty one is nobody's.
  test.each([
    ['100', '100.01', true],
    ['100', '100 01', true],
    ['100', '10001', true],
    ['1', '1.2', true],
    ['10', '100', false],
    ['120', '120A', false],
    ['100', '100', false],
    ['', '100', false],
  ])('%s is the parent of %s: %s', (parent, child, expected) => {
    expect(isParentOf(parent, child)).toBe(expected);
  });

  const mizan = (...balances: [code: string, balance: number][]) =>
    read([['Hesap Kodu', 'Borç Bakiyesi'], ...balances]);

  test('parents are left out when they repeat their sub-accounts, to one lira', () => {
    // 100 differs from 1000 + 500 by exactly 1, which the tolerance still allows. 320.01 has no
    // parent in the list and simply stays.
    const { mizan: leaves, selection } = applyLeafSelection(
      mizan(['100', 1501], ['100.01', 1000], ['100.02', 500], ['102', 2000], ['320.01', -7]),
    );
    // The lines that remain are numbered anew from 1; 100.01 stood in row 3 of the sheet.
    expect(leaves.lines.map(({ rowNo, accountCode }) => `${rowNo} ${accountCode}`)).toEqual([
      '1 100.01',
      '2 100.02',
      '3 102',
      '4 320.01',
    ]);
    // 1000 + 500 + 2000. The -7 isn't subtracted, since a negative amount in a single balance
    // column goes to the credit side.
    expect(leaves.totalDebitBalance).toEqual(D(3500));
    expect(selection).toMatchObject({ hiyerarsikMi: true, atlananSayisi: 1 });
    expect(selection.aciklama).toContain('1 üst düzey');

    // One lira more and the difference of 2 exceeds the tolerance. The only parent tested fails, 1
    // of 1, so all three lines are kept and the note says why.
    const odd = yaprakHesaplariSec(mizan(['100', 1502], ['100.01', 1000], ['100.02', 500]).lines);
    expect(odd).toMatchObject({ hiyerarsikMi: false, atlananSayisi: 0 });
    expect(odd.secilen).toHaveLength(3);
    expect(odd.aciklama).toContain('1/1 üst hesabın');
  });

  // The share of failing parents may reach a tenth but not exceed it: 1 of 10 is allowed, 2 of 10
  // is not.
  test.each([
    [1, true],
    [2, false],
  ])('of ten parents %i may differ: %s', (wrong, expected) => {
    // Each parent from 120 to 129 has one sub-account of 5; the first `wrong` parents hold 90
    // instead of 5.
    const balances = Array.from({ length: 10 }, (_, index): [string, number][] => [
      [`${120 + index}`, index < wrong ? 90 : 5],
      [`${120 + index}.01`, 5],
    ]);
    expect(yaprakHesaplariSec(mizan(...balances.flat()).lines).hiyerarsikMi).toBe(expected);
  });
});
