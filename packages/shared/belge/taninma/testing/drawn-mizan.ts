// Trial balances drawn by lot, as accounting programs might print them, and the faults that real files have.
import type { Lot } from '../../../data/lot.ts';
import type { Cell, Row } from '../../../sheets/sheet.ts';

export interface DrawnMizan {
  /**
   * Titles, headings and body in the order in which a sheet would hold them.
   */
  rows: Row[];
  /** Balance of each main account in kuruş, those without one left out. */
  right: Readonly<Record<string, number>>;
}

/**
 * Listed by ascending code, which is also the order of printing. Every code in MOVES and OPENINGS
 * must stand here: for an unknown one no account is found, only the other half is booked, and the
 * balance no longer comes to zero.
 */
const MAIN_ACCOUNTS: readonly (readonly [code: string, name: string])[] = [
  ['100', 'KASA'],
  ['102', 'BANKALAR'],
  ['103', 'VERİLEN ÇEKLER VE ÖDEME EMİRLERİ (-)'],
  ['120', 'ALICILAR'],
  ['153', 'TİCARİ MALLAR'],
  ['191', 'İNDİRİLECEK KDV'],
  ['253', 'TESİS, MAKİNE VE CİHAZLAR'],
  ['257', 'BİRİKMİŞ AMORTİSMANLAR (-)'],
  ['300', 'BANKA KREDİLERİ'],
  ['320', 'SATICILAR'],
  ['360', 'ÖDENECEK VERGİ VE FONLAR'],
  ['391', 'HESAPLANAN KDV'],
  ['500', 'SERMAYE'],
  ['570', 'GEÇMİŞ YILLAR KÂRLARI'],
  ['600', 'YURTİÇİ SATIŞLAR'],
  ['610', 'SATIŞTAN İADELER (-)'],
  ['621', 'SATILAN TİCARİ MALLAR MALİYETİ (-)'],
  ['632', 'GENEL YÖNETİM GİDERLERİ (-)'],
  ['642', 'FAİZ GELİRLERİ'],
];
/** From which account to which money usually goes. */
const MOVES: readonly (readonly [debit: string, credit: string])[] = [
  ...(['120 600', '120 391', '102 120', '153 320', '191 320', '320 102', '621 153', '632 102'] as const),
  ...(['610 120', '102 642', '100 102', '391 191', '632 257', '102 300', '391 360', '320 103'] as const),
].map((move) => [move.slice(0, 3), move.slice(4)]);
/**
 * Debit first, then credit, as in MOVES; each code must have three characters for the slices to
 * fit.
 */
const OPENINGS: typeof MOVES = ['102 500', '253 500', '153 570', '120 300', '100 320', '253 257'].map(
  (move) => [move.slice(0, 3), move.slice(4)],
);

/**
 * Amounts are in kuruş and include whatever was booked on the accounts below.
 */
interface Account {
  /** "120", "01", "003". */
  parts: readonly string[];
  name: string;
  /**
   * Signed: a debit opening is positive, a credit opening negative.
   */
  opening: number;
  /**
   * Turnover without the opening; like the credit beside it, it is kept as a positive sum.
   */
  debit: number;
  credit: number;
}

/** The accounts of a year that was booked by lot, each with those above it. */
function booksOf(lot: Lot): Account[] {
  const accounts: Account[] = [];
  // For each main code the accounts that take bookings themselves; all others only sum up.
  const leaves = new Map<string, Account[]>();
  // Parents are added before their children, and later steps keep that order for the printed
  // lines.
  const add = (parts: string[], name: string): Account => {
    const account = { parts, name, opening: 0, debit: 0, credit: 0 };
    accounts.push(account);
    return account;
  };
  for (const [code, name] of MAIN_ACCOUNTS) {
    const main = add([code], name);
    const own: Account[] = [];
    // The limit is drawn again before each pass, so a further group gets less likely each time and
    // there are three at most.
    for (let sub = 1; sub <= lot.below(4); sub++) {
      const group = add([code, `0${sub}`], `${name} ${sub}`);
      const below = lot.below(4);
      for (let at = 1; at <= below; at++)
        own.push(add([code, `0${sub}`, `00${at}`], `${lot.of(['ÇELİK YAPI', 'DEMİR GIDA'])} ${at}`));
      // A group without accounts below it takes bookings itself. One that has them must not, or
      // its sum would differ from theirs.
      if (!below) own.push(group);
    }
    leaves.set(code, own.length ? own : [main]);
  }
  // Books each amount twice, as debit and as credit, so the leaves together always come to zero.
  // The callback decides whether it lands in the opening or in the turnover.
  const book = (moves: typeof MOVES, count: number, write: (account: Account, amount: number) => void) => {
    for (let at = 0; at < count; at++) {
      // Either whole hundreds from 100 to 90,000 lira, or any amount from 1 kuruş to 900,000 lira;
      // never zero.
      const amount = lot.once(6) ? (lot.below(900) + 1) * 10_000 : lot.below(90_000_000) + 1;
      const [debit, credit] = moves[at % moves.length] ?? ['102', '500'];
      for (const [code, signed] of [
        [debit, amount],
        [credit, -amount],
      ] as const) {
        const own = leaves.get(code) ?? [];
        const leaf = own[lot.below(own.length)];
        // The leaf and all accounts above it, found by comparing leading parts: a booking on
        // 120.01.003 also reaches 120.01 and 120.
        const above = accounts.filter(({ parts }) =>
          parts.every((part, level) => part === leaf?.parts[level]),
        );
        for (const account of above) write(account, signed);
      }
    }
  };
  // At least eight bookings for six pairs, so every opening occurs.
  book(OPENINGS, 8 + lot.below(8), (account, amount) => {
    account.opening += amount;
  });
  // At least sixteen, one for each pair in MOVES, so no kind of movement is left out.
  book(MOVES, 16 + lot.below(60), (account, amount) => {
    if (amount > 0) account.debit += amount;
    else account.credit -= amount;
  });
  return accounts;
}

/**
 * Ways to write an account code. The plain dotted form comes first because drawMizan favours it by
 * position. The last three fill absent levels with zeros: 120 becomes 120.00.000, so its depth no
 * longer shows in the length.
 */
const CODES: readonly [(parts: readonly string[]) => Cell, ...((parts: readonly string[]) => Cell)[]] = [
  (parts) => parts.join('.'),
  (parts) => parts.join('-'),
  (parts) => parts.join(' '),
  (parts) => parts.join('/'),
  (parts) => parts.join(','),
  (parts) => parts.join('_'),
  (parts) => parts.join(' . '),
  (parts) => parts.join(''),
  (parts) => Number(parts.join('')),
  (parts) => `${parts.join('.')}.`,
  (parts) => `${'   '.repeat(parts.length - 1)}${parts.join('.')}`,
  (parts) => `TR01.${parts.join('.')}`,
  (parts) => `${parts[0]}.${parts[1] ?? '00'}.${parts[2] ?? '000'}`,
  (parts) => `${parts[0]}${parts[1] ?? '00'}${parts[2] ?? '000'}`,
  (parts) => `${parts[0]} ${parts[1] ?? '00'} ${parts[2] ?? '000'}`,
];

/** In kuruş, or a text as it stands. */
type Value = (account: Account, at: number) => number | string;
interface Column {
  /**
   * Different wordings for the same column; the lists of a pair run parallel, so one index gives
   * matching headings.
   */
  headings: readonly [string, ...string[]];
  /** Of a heading in two rows. */
  group: string;
  /**
   * Stands in the lower row when the headings take two.
   */
  side?: 'Borç' | 'Alacak';
  value: Value;
  /**
   * Set for columns of text, which totals leave empty.
   */
  isAmount?: false;
}

/**
 * Positive for a debit balance, negative for a credit balance.
 */
const closing = ({ opening, debit, credit }: Account) => opening + debit - credit;
/**
 * Gives the balance only if it lies on the asked side, otherwise 0: a net of -500 is 0 in debit
 * and 500 in credit.
 */
const side =
  (sign: 1 | -1, net: (account: Account) => number): Value =>
  (account) =>
    Math.max(sign * net(account), 0);

/**
 * Builds a debit column and its credit twin, whose headings are derived from the debit ones.
 */
function pair(
  group: string,
  headings: readonly [string, ...string[]],
  debit: Value,
  credit: Value,
): Column[] {
  // The last step swaps only a B that stands alone: "B.Bakiye" becomes "A.Bakiye", while the B in
  // "Bakiye" stays.
  const other = (text: string) =>
    text.replace('Borç', 'Alacak').replace('BORÇ', 'ALACAK').replace('Debit', 'Credit').replace(/\bB\b/, 'A');
  const [first, ...others] = headings;
  return [
    { headings, group, side: 'Borç', value: debit },
    { headings: [other(first), ...others.map(other)], group, side: 'Alacak', value: credit },
  ];
}

const opened = pair(
  'Devir',
  ['Devir Borç', 'Açılış Borç', 'Yılbaşı Borç', 'Önceki Dönem Borç', 'Devreden B'],
  side(1, ({ opening }) => opening),
  side(-1, ({ opening }) => opening),
);
const moved = pair(
  'Hareket',
  ['Borç', 'BORÇ', 'Dönem Borç', 'Borç Hareket', 'Borç Tutarı', 'Debit', 'B'],
  ({ debit }) => debit,
  ({ credit }) => credit,
);
/**
 * The opening is counted into its own side. An opening of -300 with 500 debit and 100 credit gives
 * 500 and 400, whose difference is the closing balance of 100.
 */
const totalled = pair(
  'Toplam',
  ['Toplam Borç', 'Borç', 'Borç TL', 'Debit', 'B'],
  ({ opening, debit }) => debit + Math.max(opening, 0),
  ({ opening, credit }) => credit + Math.max(-opening, 0),
);
const balances = pair(
  'Bakiye',
  ['Borç Bakiye', 'Bakiye Borç', 'Borç Kalanı', 'Dönem Sonu Borç', 'Net Borç', 'B.Bakiye', 'Bakiye (B)'],
  side(1, closing),
  side(-1, closing),
);
/**
 * Figures that must not be taken for the current ones, though they stand in front of them.
 */
const lastYear = pair(
  'Önceki Yıl',
  ['2024 Borç', 'Geçen Yıl Borç', 'Önceki Yıl Borç'],
  side(1, ({ opening }) => Math.round(opening * 0.9)),
  side(-1, ({ opening }) => Math.round(opening * 0.9)),
);
const net: Column = {
  headings: ['Bakiye', 'Kalan', 'Net Tutar', 'Son Durum', 'Yıl Sonu Bakiyesi', 'Balance', '31.12.2025'],
  group: 'Bakiye',
  value: closing,
};
const openingNet: Column = {
  headings: ['Devir', 'Açılış', 'Önceki Bakiye', 'Dönem Başı', '01.01.2025'],
  group: 'Devir',
  value: ({ opening }) => opening,
};
/**
 * The amount has lost its sign here, so only the letter in the next column tells the side; a zero
 * balance has no letter.
 */
const sized: Column[] = [
  { ...net, value: (account) => Math.abs(closing(account)) },
  {
    headings: ['B/A', 'Tip', 'Yön'],
    group: '',
    isAmount: false,
    value: (account) => (closing(account) > 0 ? 'B' : closing(account) < 0 ? 'A' : ''),
  },
];

/**
 * Every layout must let the closing balance be worked out, be it directly, as debit less credit,
 * or from size and letter. Without that the expected result could not be reached.
 */
const AMOUNTS: readonly [readonly Column[], ...(readonly Column[])[]] = [
  [...totalled, ...balances],
  totalled,
  balances,
  [...balances, ...totalled],
  [...totalled, net],
  [...totalled, ...sized],
  [net],
  sized,
  [openingNet, ...moved, net],
  [...opened, ...moved, ...balances],
  [...opened, ...moved, ...totalled, ...balances],
  [...lastYear, ...balances],
];

/**
 * The result stays in hundredths because cells are divided by LIRA later: 4,000 kuruş become 100
 * and are printed as 1.
 */
const dollars = (kurus: number) => Math.round(kurus / 40);
const text = (heading: string, value: Value): Column[] => [
  { headings: [heading], group: '', isAmount: false, value },
];
/**
 * Columns that do not belong to the balance and must not disturb its reading. Numbers such as the
 * tax number are made text here, so that they are not formatted as amounts.
 */
const FURTHER: readonly [readonly Column[], ...(readonly Column[])[]] = [
  text('Seviye', ({ parts }) => String(parts.length)),
  text('Döviz', () => 'TL'),
  text('Tipi', () => 'Alt hesap'),
  text('Fiş Adedi', (_, at) => String((at * 7) % 31)),
  text('Son İşlem Tarihi', (_, at) => `${10 + (at % 19)}.0${1 + (at % 9)}.2025`),
  text('Vergi No', (_, at) => String(4_810_000_000 + at * 7919)),
  text('Pay %', (_, at) => `%${(at * 13) % 100}`),
  text('', () => ''),
  [{ headings: ['USD Karşılığı', 'Dvz.Bakiye'], group: '', value: (account) => dollars(closing(account)) }],
  [{ headings: ['Bütçe'], group: '', value: (account) => Math.round(closing(account) * 1.125) }],
  pair(
    'Döviz',
    ['Dvz.Borç', '$ Borç', 'USD Borç'],
    side(1, (account) => dollars(closing(account))),
    side(-1, (account) => dollars(closing(account))),
  ),
];

const LIRA = 100;
/**
 * Groups the digits without their sign and puts the minus back in front: -123456789 with "." and
 * "," gives "-1.234.567,89".
 */
const grouped = (kurus: number, thousands: string, decimals: string) => {
  const [whole = '', rest = ''] = (Math.abs(kurus) / LIRA).toFixed(2).split('.');
  return `${kurus < 0 ? '-' : ''}${whole.replace(/\B(?=(\d{3})+$)/g, thousands)}${decimals}${rest}`;
};
/**
 * The first form is a plain number and is favoured like the first of CODES. The others differ in
 * how they show zero, separators and negative amounts, such as a trailing minus or brackets.
 */
const AMOUNT_CELLS: readonly [(kurus: number) => Cell, ...((kurus: number) => Cell)[]] = [
  (kurus) => kurus / LIRA,
  (kurus) => (kurus ? kurus / LIRA : null),
  (kurus) => kurus / LIRA || '-',
  (kurus) => grouped(kurus, '.', ','),
  (kurus) => grouped(kurus, ',', '.'),
  (kurus) => grouped(kurus, ' ', ','),
  (kurus) => grouped(Math.abs(kurus), '.', ',') + (kurus < 0 ? '-' : ''),
  (kurus) => (kurus < 0 ? `(${grouped(-kurus, '.', ',')})` : grouped(kurus, '.', ',')),
];

/** One layout with one year's books; what must come out stands beside it. */
export function drawMizan(lot: Lot): DrawnMizan {
  const books = booksOf(lot);
  const levels = 1 + lot.below(3);
  // Cutting off deep levels loses no money, since each account already holds the sums of those
  // below.
  let shown = books.filter(({ parts }) => parts.length <= levels);
  // Judged by what is shown, not by the books: with one level, 120 is a leaf even if it has
  // groups.
  const isLeaf = ({ parts }: Account) =>
    !shown.some(
      ({ parts: other }) => other.length > parts.length && parts.every((part, at) => part === other[at]),
    );
  // Main accounts with shown groups vanish here, so their balance can only be found by adding up
  // the leaves.
  if (lot.once(8)) shown = shown.filter(isLeaf);
  const parentsLast = lot.once(12);
  const mains = [...Map.groupBy(shown, ({ parts }) => parts[0] ?? '').values()];
  // Reversal happens within a main account, so 120 follows its own groups while the main accounts
  // keep their order.
  const ordered = mains.flatMap((own) => (parentsLast ? own.toReversed() : own));

  const further = lot.once(2) ? lot.of(FURTHER) : [];
  const amounts = lot.of(AMOUNTS);
  const columns = lot.once(2) ? [...further, ...amounts] : [...amounts, ...further];
  const codeOf = lot.once(2) ? lot.of(CODES) : lot.of([CODES[0]]);
  const cellOf = lot.once(2) ? lot.of(AMOUNT_CELLS) : lot.of([AMOUNT_CELLS[0]]);
  const nameFirst = lot.once(8);
  // Headings, lines and totals all pass through here, so code and name change places everywhere at
  // once.
  const row = (code: Cell, name: Cell, rest: Row): Row => [
    ...(nameFirst ? [name, code] : [code, name]),
    ...rest,
  ];

  // One draw for all columns keeps debit and credit in the same wording. Seven is the longest
  // list; shorter ones wrap around.
  const wording = lot.below(7);
  const stacked = lot.once(4) && amounts.length > 3;
  const headingOf = ({ headings }: Column) => headings[wording % headings.length] ?? null;
  const names = [lot.of(['Hesap Kodu', 'HESAP KODU', 'Kod', 'Hesap', 'Hs. Kodu', 'Muh. Kodu']), 'Hesap Adı'];
  // In two rows the group name is repeated above each of its columns; a column without a group
  // shows its own heading there.
  const headings: Row[] = stacked
    ? [
        row(
          names[0],
          names[1],
          columns.map((own) => own.group || headingOf(own)),
        ),
        row(
          null,
          null,
          columns.map((own) => own.side ?? null),
        ),
      ]
    : [row(names[0], names[1], columns.map(headingOf))];

  const cells = (account: Account, at: number): Row =>
    columns.map((own) => {
      const value = own.value(account, at);
      return typeof value === 'number' ? cellOf(value) : value;
    });
  const lines = ordered.map((account, at) => row(codeOf(account.parts), account.name, cells(account, at)));
  // Totals add up leaves only, as parents would count the same money again.
  const leaves = ordered.filter(isLeaf);
  // Each side is summed by itself: leaves of 500 and -200 give 500 debit and 200 credit, not a net
  // 300.
  const totalOf = (of: readonly Account[]): Row =>
    columns.map((own) =>
      own.isAmount === false
        ? null
        : cellOf(of.reduce((sum, account, at) => sum + Number(own.value(account, at)), 0)),
    );

  const body: Row[] = [];
  const hasSubtotals = lot.once(10);
  const pageRows = lot.once(6) ? 25 : 0;
  for (const [at, line] of lines.entries()) {
    // The first page is skipped, as its headings already stand above; 0 rows means no pages.
    if (pageRows && at && at % pageRows === 0) {
      const before = ordered.slice(0, at).filter(isLeaf);
      if (lot.once(2)) body.push(row(null, 'Nakli Yekûn', totalOf(before)));
      body.push(...headings);
    }
    body.push(line);
    const own = ordered[at];
    const main = own?.parts[0];
    // True on the last line of a main account, also at the very end, where no next line exists.
    if (hasSubtotals && own && ordered[at + 1]?.parts[0] !== main) {
      const above = ordered.filter(({ parts }) => parts[0] === main);
      // Missing when only leaves are shown and this account has groups; then no subtotal is
      // printed.
      const whole = above.find(({ parts }) => parts.length === 1);
      if (whole) body.push(row(null, `${whole.name} TOPLAMI`, totalOf([whole])));
    }
  }
  // An empty text still prints a total row without a label, whereas null prints none.
  const total = lot.of(['GENEL TOPLAM', 'TOPLAM', 'Yekûn', '', null, null]);
  if (total !== null) body.push(row(null, total, totalOf(leaves)));
  const titles: Row[] = lot.once(4)
    ? []
    : [['ÖRNEK TİCARET A.Ş.'], ['GENEL MİZAN (01.01.2025 - 31.12.2025)'], []];
  // Taken from the full books, so neither the drawn depth nor the layout changes what is expected.
  const right: Record<string, number> = {};
  for (const account of books) {
    const [main = ''] = account.parts;
    if (account.parts.length === 1 && closing(account)) right[main] = closing(account);
  }
  return { rows: [...titles, ...headings, ...body], right };
}

/**
 * Whole numbers are passed over because an account code may be a number too. Amounts written as
 * text are not found either.
 */
const amountsIn = (row: Row): number[] =>
  row.flatMap((cell, at) => (typeof cell === 'number' && !Number.isInteger(cell) ? [at] : []));
const filled = (rows: readonly Row[]): number[] =>
  rows.flatMap((row, at) => (amountsIn(row).length ? [at] : []));

/** What happens to files: a reader may mend it, ask or refuse, but never take it over without a word. */
export const FAULTS: Readonly<Record<string, (rows: readonly Row[], lot: Lot) => Row[]>> = {
  'a row is lost': (rows, lot) => without(rows, lot, 1),
  'ten rows are lost': (rows, lot) => without(rows, lot, 10),
  'a row comes twice': (rows, lot) => {
    const at = pick(filled(rows), lot);
    // The copy lands directly before its original.
    return rows.toSpliced(at, 0, rows[at] ?? []);
  },
  'an amount is changed': (rows, lot) => withCell(rows, lot, (amount) => amount + 900),
  'an amount can’t be read': (rows, lot) => withCell(rows, lot, () => '########'),
  'an amount is missing': (rows, lot) => withCell(rows, lot, () => null),
  'the end is cut off': (rows) => rows.slice(0, Math.floor(rows.length * 0.7)),
  'the income accounts are missing': (rows) =>
    rows.filter((row) => !row.some((cell) => /^6\d\d(\D|$)/.test(String(cell ?? '')))),
};

const pick = (places: readonly number[], lot: Lot): number => places[lot.below(places.length)] ?? 0;
/**
 * Leaving out the last candidates keeps the cut from running past the end, and the last row with
 * amounts, often the grand total, survives.
 */
const without = (rows: readonly Row[], lot: Lot, count: number): Row[] =>
  rows.toSpliced(pick(filled(rows).slice(0, -count), lot), count);
function withCell(rows: readonly Row[], lot: Lot, change: (amount: number) => Cell): Row[] {
  const at = pick(filled(rows), lot);
  const row = rows[at] ?? [];
  const column = pick(amountsIn(row), lot);
  // Both calls copy, so the drawn rows stay as they were for other faults.
  return rows.with(at, row.with(column, change(Number(row[column]))));
}
