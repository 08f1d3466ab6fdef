// A small business's month, drawn by lot, and how its owner may write it down. What must come of it is known.
import type { Lot } from '../../../../data/lot.ts';
import type { Row } from '../../../../sheets/sheet.ts';
import type { BookType } from '../../../../sirket/companies/book-types.ts';
import type { BookEntryKind } from '../../entries.ts';

/**
 * What is right is summed from the raw amounts and not read back from the rows, so that no way of
 * writing a sheet can change it. What a sheet adds, such as totals, closed days or a title, stands
 * in `rows` alone.
 */
export interface DrawnList {
  rows: Row[];
  /** What its user says where no column tells it. */
  kind: BookEntryKind | null;
  /**
   * It is "serbest_meslek" for fees and, by lot, for some notebooks; the other lists have
   * "isletme".
   */
  bookType: BookType;
  /** In kuruş. */
  right: { income: number; cost: number; vat: number };
  /** What its user answers of a column: that it is income or a cost, or that it has no say. */
  answers: Readonly<Record<string, Answer>>;
  /** What kind of list it is: faults of one kind have one cause. */
  shape: string;
}

type Answer = 'geliri' | 'gideri' | 'sil';
/**
 * The type asks for at least one name, so that a list from which one is drawn can't be emptied
 * without a compile error.
 */
type Names = readonly [string, ...string[]];
/** In kuruş, a text, or nothing. */
type Value = number | string | null;
/**
 * All columns of a list have the same number of values, since the first one's length decides how
 * many rows are written. Numbers are formatted as money and totalled; texts go into the sheet as
 * they stand, which is why rates and document numbers are texts.
 */
interface Column {
  name: string;
  /** For each row. */
  values: readonly Value[];
  /**
   * A column without it is left out of the answers.
   */
  is?: Answer;
  /** It has no total. */
  isRunning?: true;
}

/**
 * Texts and empty cells count as nothing, so that columns with gaps can be summed as they are:
 * 45000, null and 5000 give 50000.
 */
const sum = (amounts: readonly Value[]): number =>
  amounts.reduce<number>((all, one) => all + (typeof one === 'number' ? one : 0), 0);
/**
 * What one row comes to across the columns. A part that is empty that day adds nothing, so null
 * beside 45000 is 45000.
 */
const added = (columns: readonly Column[], row: number): number =>
  sum(columns.map(({ values }) => values[row] ?? 0));

/**
 * The keys are the names as drawn, before a sheet's headings may be put in capitals or get a space
 * behind them. Of two columns with the same name the later one's answer would stay.
 */
const answersOf = (columns: readonly Column[]): DrawnList['answers'] =>
  Object.fromEntries(columns.flatMap((one) => (one.is ? [[one.name, one.is]] : [])));

/**
 * The comma has to be in place before the thousands are parted, because the pattern counts groups
 * of three digits back from it. 1234567 becomes "12345.67", then "12345,67", then "12.345,67". The
 * sign is put in front of the absolute amount, so -5 is "-0,05".
 */
const written = (kurus: number, thousands: string): string =>
  `${kurus < 0 ? '-' : ''}${(Math.abs(kurus) / 100)
    .toFixed(2)
    .replace('.', ',')
    .replace(/\B(?=(\d{3})+,)/g, thousands)}`;

/**
 * The third way yields a number in lira and not a text, as a real cell of a spreadsheet holds it:
 * 123456 becomes 1234.56.
 */
const AMOUNTS: readonly [(kurus: number) => string | number, ...((kurus: number) => string | number)[]] = [
  (kurus) => written(kurus, '.'),
  (kurus) => written(kurus, ''),
  (kurus) => kurus / 100,
  (kurus) => `${written(kurus, '.')} TL`,
  (kurus) => `₺${written(kurus, '.')}`,
];
/**
 * Month and year are fixed and nothing checks that the day exists, so a list must stay short
 * enough to end within November. The longest one here has 11 rows, beginning on the 2nd.
 */
const DAYS: readonly [(day: number) => string, ...((day: number) => string)[]] = [
  (day) => `${String(day).padStart(2, '0')}.11.2026`,
  (day) => `${day}.11.2026`,
  (day) => `${day}/11/2026`,
  (day) => `2026-11-${String(day).padStart(2, '0')}`,
  (day) => `${day} Kasım 2026`,
];
/**
 * These go into the row without passing through the amount's format, so even "0" stays a text and
 * is not written as "0,00".
 */
const CLOSED: Names = ['KAPALI', 'Kapalı', 'kapalı', 'Tatil', 'İzinli', '-', '', '0'];

/**
 * The plain name stands three times to be drawn more often. Capitals need the Turkish locale,
 * which turns "Gider" into "GİDER" and not "GIDER".
 */
const HEADED: readonly [(name: string) => string, ...((name: string) => string)[]] = [
  (name) => name,
  (name) => name,
  (name) => name,
  (name) => name.toLocaleUpperCase('tr'),
  (name) => `${name} `,
];

/** The days and columns as a sheet, with what people add to theirs. */
function sheetOf(lot: Lot, columns: readonly Column[], days = 0, closable = false): Row[] {
  // The way of writing amounts is drawn once for the whole sheet, as one owner writes them all
  // alike. The first way is likelier than the others, since it also takes part in the second draw.
  const amountOf = lot.once(2) ? AMOUNTS[0] : lot.of(AMOUNTS);
  const dayOf = lot.once(2) ? DAYS[0] : lot.of(DAYS);
  const cellOf = (value: Value) => (typeof value === 'number' ? amountOf(value) : value);
  // Every caller gives at least one column; the rows of the others are read by the same index, and
  // a missing value becomes an empty cell.
  const count = columns[0]?.values.length ?? 0;
  const rows: Row[] = Array.from({ length: count }, (_, row) => [
    dayOf(2 + row + days),
    ...columns.map(({ values }) => cellOf(values[row] ?? null)),
  ]);
  // The closed day comes after the first row and before the last: with 5 rows the index is 1 to 4.
  // -1 means that there is none, which the subtotal below asks for as well.
  const closed = closable && lot.once(4) ? 1 + lot.below(count - 1) : -1;
  if (closed > 0) {
    const word = lot.of(CLOSED);
    const isEach = lot.once(3);
    // The closed day bears the date after the last row's, so that no date stands twice although it
    // is put between earlier ones: 5 rows run from the 2nd to the 6th, and this one gets the 7th.
    // Its word fills each column or only the first.
    rows.splice(closed, 0, [dayOf(2 + count), ...columns.map((_, at) => (at === 0 || isEach ? word : ''))]);
  }
  const isAmount = ({ values }: Column) => values.some((value) => typeof value === 'number');
  // Totals are summed from the columns' values and not from the rows, so neither a closed day nor
  // a subtotal is counted in. Columns of texts and running balances stay blank, because adding
  // those up would mean nothing.
  const totalOf = (name: string, until: number) => [
    name,
    ...columns.map((one) =>
      isAmount(one) && !one.isRunning ? amountOf(sum(one.values.slice(0, until))) : '',
    ),
  ];
  // For a list with an odd count the first part is the shorter one: 7 rows have their subtotal
  // after 3.
  const half = Math.floor(count / 2);
  // Only without a closed day does the index in the rows match that in the values, so the two
  // exclude each other. A subtotal of a single row is left out too, which takes lists of fewer
  // than 4 rows out of the draw.
  if (closed < 0 && half > 1 && lot.once(8))
    rows.splice(half, 0, totalOf(lot.of(['Ara Toplam', 'Ara toplam', 'HAFTA TOPLAMI']), half));
  // This total is that of all rows, also where a subtotal stands above it. Its name may be empty,
  // and then only the amounts tell what the row is.
  if (lot.once(3)) rows.push(totalOf(lot.of(['Toplam', 'TOPLAM', 'Genel Toplam', '']), count));
  const nameOf = lot.of(HEADED);
  // The title goes in front only now, after all rows were placed by their index. The headings are
  // therefore in the first row or, below the title and an empty row, in the third.
  const title: Row[] = lot.once(6) ? [['KASIM 2026 HASILAT LİSTESİ'], []] : [];
  return [...title, [nameOf('Tarih'), ...columns.map(({ name }) => nameOf(name))], ...rows];
}

/** A day's odd sum. */
const amount = (lot: Lot, least: number, most: number): number =>
  lot.once(8) ? Math.round((least + lot.below(most - least)) / 1000) * 1000 : least + lot.below(most - least);
/**
 * Each row draws an amount of its own, from the least to just below the most. Where it is rounded
 * to full 1000 kuruş it may reach the most itself: 899700 becomes 900000.
 */
const amounts = (lot: Lot, rows: number, least: number, most: number): number[] =>
  Array.from({ length: rows }, () => amount(lot, least, most));
/** Most days have none of some. */
const sparse = (lot: Lot, values: readonly number[], times: number): Value[] =>
  values.map((value) => (lot.once(times) ? null : value));

const TOTALS: Names = [
  ...(['Toplam', 'Toplam Satış', 'Ciro', 'Günlük Ciro', 'Toplam Ciro', 'Hasılat', 'Toplam Hasılat'] as const),
  ...(['Satış', 'Günlük Satış', 'Z Toplamı', 'Genel Toplam', 'Satış Toplamı', 'Gün Toplamı'] as const),
];
/** By which a day's sales are parted, each with what its column may be called. */
const PARTED: readonly [readonly Names[], ...(readonly Names[])[]] = [
  [
    ['Nakit', 'Nakit Satış', 'Peşin', 'Nakit Hasılat', 'Nakit Tahsilat'],
    ['Kart', 'Kredi Kartı', 'POS', 'Kartlı Satış', 'Kartla', 'POS Satışı', 'Kartlı Tahsilat'],
  ],
  [
    ['Nakit', 'Nakit Satış', 'Peşin Satış'],
    ['Kart', 'Kredi Kartı', 'POS', 'Kartlı Satış'],
    ['Veresiye', 'Veresiye Satış', 'Açık Hesap', 'Yemek Kartı', 'Yemek Kartı Satışı', 'Havale'],
  ],
  [
    ['Paket Servis', 'Paket', 'Gel Al', 'Online Sipariş', 'Yemeksepeti', 'Paket Satışı'],
    ['Masa', 'Salon', 'Masa Satışı', 'Salon Satışı'],
  ],
  [
    ['Sigara', 'Sigara Satışı', 'Tekel', 'Sigara Cirosu'],
    ['Market', 'Gıda Satışı', 'Manav', 'Diğer Satışlar'],
  ],
  [
    ['Lastik', 'Parça', 'Yedek Parça', 'Ürün'],
    ['İşçilik', 'Servis', 'Hizmet'],
  ],
  [
    ['Gündüz', 'Sabah', '1. Vardiya'],
    ['Gece', 'Akşam', '2. Vardiya'],
  ],
];
const COSTS: Names = ['Gider', 'Masraf', 'Giderler', 'Masraflar', 'Günlük Gider', 'Toplam Gider'];
/**
 * The order matters: of two such costs the first is drawn from the first three names and the
 * second from the next three, so that they can't be the same.
 */
const NAMED_COSTS: Names = ['Kira', 'Elektrik', 'Mal Alışı', 'Yakıt', 'Personel Yemeği', 'Temizlik', 'Kargo'];
const REST: Names = ['Kalan', 'Kasa', 'Net', 'Fark', 'Elde Kalan', 'Net Kasa'];
const REMARKS: Names = ['Açıklama', 'Not'];

/**
 * The same takings may be shown as a total, as their parts, or as both. What is right comes from
 * the total in each case, whether or not the sheet shows it, so the layout changes only what the
 * reader has to find out.
 */
function drawTakings(lot: Lot): DrawnList {
  const count = 3 + lot.below(6);
  // The group is compared by identity and by its place in `PARTED` further down, for the names of
  // work and parts and for the shape. Moving a group there means changing both.
  const parting = lot.of(PARTED);
  // The first part is empty less often than the others. All of them may be empty on one day, whose
  // total is then 0.
  const parts: Column[] = parting.map((names, at) => ({
    name: lot.of(names),
    values: sparse(lot, amounts(lot, count, 20_000, 900_000), at ? 12 : 30),
    is: 'geliri',
  }));
  // Summed after the gaps were drawn, so that total and parts agree in every row.
  const totals = parts[0]?.values.map((_, row) => added(parts, row)) ?? [];
  const total: Column = { name: lot.of(TOTALS), values: totals, is: 'geliri' };
  // Repeated words make a layout likelier: "all" and "some" have two chances of six each.
  const layout = lot.of(['total', 'all', 'all', 'some', 'some', 'parts']);
  // Alone beside a turnover "Yedek Parça" is what was bought.
  const named = parting === PARTED[4] ? parts.map((one) => ({ ...one, name: `${one.name} Satışı` })) : parts;
  // Beside the total the parts would count the same money twice, so their answer turns from income
  // to having no say. With "some" one part is missing, and those left no longer add up to the
  // total. Both steps make copies; `parts` keeps its answers for the layout that shows nothing
  // else.
  const shown = (layout === 'some' ? named.toSpliced(lot.below(parts.length), 1) : parts).map((one) => ({
    ...one,
    is: 'sil' as const,
  }));
  const isLast = lot.once(2);
  const takings =
    layout === 'total'
      ? [total]
      : layout === 'parts'
        ? parts
        : isLast
          ? [...shown, total]
          : [total, ...shown];

  const spent = lot.of(['none', 'none', 'one', 'one', 'named']);
  // Costs have gaps, more of them where there are two named columns than where there is one for
  // all.
  const costs: Column[] =
    spent === 'none'
      ? []
      : spent === 'one'
        ? [{ name: lot.of(COSTS), values: sparse(lot, amounts(lot, count, 5000, 90_000), 5), is: 'gideri' }]
        : Array.from({ length: 2 }, (_, at) => ({
            name: NAMED_COSTS[(lot.below(3) + at * 3) % NAMED_COSTS.length] ?? '',
            values: sparse(lot, amounts(lot, count, 5000, 90_000), 3),
            is: 'gideri',
          }));
  // This may fall below zero on a poor day: takings of 20000 with costs of 90000 leave -70000,
  // written with a minus.
  const left = totals.map((value, row) => value - added(costs, row));
  // Without costs the rest would only repeat the total, so it is drawn just where something was
  // spent.
  const result = costs.length ? lot.of(['none', 'none', 'rest', 'till']) : 'none';
  const cash = { name: '', values: totals };
  // Each day opens with the same sum, and the closing till is that plus what the day left: 300000
  // taken and 40000 spent make 310000. Neither is income, so both columns have no say.
  const opening = 50_000;
  const till = lot.of([
    ['Açılış', 'Kapanış'],
    ['Açılış Kasası', 'Kapanış Kasası'],
    ['Devir', 'Kasa'],
    ['Kasa Başı', 'Kasa Sonu'],
  ]);
  const columns =
    result === 'rest'
      ? [...takings, ...costs, { name: lot.of(REST), values: left, is: 'sil' as const }]
      : result === 'till'
        ? [
            { name: till[0] ?? '', values: cash.values.map(() => opening), is: 'sil' as const },
            ...takings,
            ...costs,
            { name: till[1] ?? '', values: left.map((value) => value + opening), is: 'sil' as const },
          ]
        : [...takings, ...costs];
  // Remarks are texts or empty, so they get no total, and no question about them has an answer.
  const remark = lot.once(6)
    ? [
        {
          name: lot.of(REMARKS),
          values: totals.map(() => (lot.once(3) ? lot.of(['yağmur', 'bayram', 'maç günü']) : null)),
        },
      ]
    : [];
  // The kind is left open only where costs stand beside the takings, because then the list has two
  // kinds of money. Otherwise its user says that it is sales.
  return {
    rows: sheetOf(lot, [...columns, ...remark], 0, true),
    kind: costs.length && lot.once(2) ? null : 'emtia_satis',
    bookType: 'isletme',
    right: { income: sum(totals), cost: sum(costs.flatMap(({ values }) => values)), vat: 0 },
    answers: answersOf(columns),
    shape: `takings ${layout} ${parts.length > 2 ? 'ways3' : ['ways', '', 'place', 'department', 'work', 'shift'][PARTED.indexOf(parting)]} costs:${spent} ${result}`,
  };
}

const RATES = [1, 10, 20] as const;
const NUMBERS: Names = ['Fatura No', 'Belge No', 'Fiş No'];
const BASES: Names = ['Matrah', 'Tutar', 'KDV Hariç Tutar', 'Net Tutar', 'KDV Matrahı'];
const WHOLES: Names = [
  'Toplam',
  'Genel Toplam',
  'KDV Dahil Tutar',
  'Fatura Toplamı',
  'Ödenecek Tutar',
  'Toplam Tutar',
];
const FIRMS: Names = ['Toros Gıda', 'Ekin Süt Ltd. Şti.', 'Kaya İnşaat A.Ş.', 'Fatma Gül', 'Bora Ticaret'];

/** Invoices that were issued or received. */
function drawInvoices(lot: Lot): DrawnList {
  const count = 3 + lot.below(6);
  const isSold = lot.once(2);
  const rates = Array.from({ length: count }, () => lot.of([...RATES] as [number, ...number[]]));
  const bases = amounts(lot, count, 50_000, 2_000_000);
  // VAT is rounded to full kuruş in each row, as on each invoice: 10% of 123455 is 12346. What is
  // right adds up these rounded amounts and may differ from the rate applied to the sum.
  const vats = bases.map((base, row) => Math.round((base * (rates[row] ?? 0)) / 100));
  const wholes = bases.map((base, row) => base + (vats[row] ?? 0));
  const base: Column = { name: lot.of(BASES), values: bases };
  const vat: Column = { name: lot.of(['KDV', 'KDV Tutarı', 'K.D.V.', 'Toplam KDV']), values: vats };
  // The rates are texts on purpose. As numbers they would be taken for kuruş, 20 written as
  // "0,20", and added up in the total.
  const rate: Column = {
    name: lot.of(['KDV %', 'KDV Oranı', 'Oran']),
    values: rates.map((one) => lot.once(1) && `${one}`) as Value[],
  };
  const whole: Column = { name: lot.of(WHOLES), values: wholes };
  // In each layout base and VAT can be worked out from what is shown. "base whole" has the VAT
  // only as a difference: 100000 and 120000 leave 20000.
  const layout = lot.of([
    'base vat whole',
    'base rate vat whole',
    'base vat',
    'vat whole',
    'base rate',
    'base whole',
  ]);
  // Only what says so has the VAT in it where no base stands beside it.
  const wholeAlone = {
    ...whole,
    name: lot.of(['KDV Dahil Tutar', 'Toplam (KDV Dahil)', 'Genel Toplam', 'Fatura Toplamı']),
  };
  // The columns stand in the order of the words in the layout's name. The shape relies on this
  // when it names the emptied column by the same index. With a rate alone, the base gets a name
  // that says it is without VAT.
  const figures = {
    'base vat whole': [base, vat, whole],
    'base rate vat whole': [base, rate, vat, whole],
    'base vat': [base, vat],
    'vat whole': [vat, wholeAlone],
    'base rate': [{ ...base, name: lot.of(['Matrah', 'KDV Hariç Tutar', 'KDV Matrahı']) }, rate],
    'base whole': [base, whole],
  }[layout] ?? [base];
  // One cell was left empty that the row's others determine.
  const emptied = layout.split(' ').length > 2 && lot.once(4) ? lot.below(figures.length) : -1;
  const gap = lot.below(count);
  // The gap is made in a copy, so what is right still counts the full amount. A total row, though,
  // adds only the cells that are left.
  const holed = figures.map((one, at) =>
    at === emptied ? { ...one, values: one.values.with(gap, null) } : one,
  );
  const number = lot.below(900);
  const isPaid = lot.once(4);
  // An invoice is paid in full or by a third, so that what remains is 0 or about two thirds of it.
  const paid = wholes.map((one) => (lot.once(2) ? one : Math.round(one / 3)));
  // None of these columns has an answer: the reader has to make them out by their names and sums,
  // and payments must not count as further money.
  const columns: Column[] = [
    { name: lot.of(NUMBERS), values: bases.map((_, row) => `AB${1000 + number + row}`) },
    {
      name: isSold ? lot.of(['Müşteri', 'Alıcı', 'Cari']) : lot.of(['Satıcı', 'Firma', 'Cari', 'Tedarikçi']),
      values: bases.map(() => lot.of(FIRMS)),
    },
    ...holed,
    ...(isPaid
      ? [
          { name: lot.of(['Ödenen', 'Tahsil Edilen', 'Ödeme']), values: paid },
          {
            name: lot.of(['Kalan', 'Bakiye', 'Kalan Borç']),
            values: wholes.map((one, row) => one - (paid[row] ?? 0)),
          },
        ]
      : []),
  ];
  // Income and cost are those without VAT, whichever amounts the sheet shows. The VAT is summed in
  // one field for both directions.
  return {
    rows: sheetOf(lot, columns),
    kind: isSold ? 'emtia_satis' : lot.of(['gider', 'emtia_alis']),
    bookType: 'isletme',
    right: { income: isSold ? sum(bases) : 0, cost: isSold ? 0 : sum(bases), vat: sum(vats) },
    answers: answersOf(columns),
    shape: `invoices ${layout}${emptied >= 0 ? ` gap:${layout.split(' ')[emptied]}` : ''}${isPaid ? ' paid' : ''}`,
  };
}

/**
 * Each entry pairs the names of a total with those that its part may have beside it; they are
 * drawn together, since not every part can be told beside every total.
 */
const COSTS_PARTED: readonly [readonly [Names, Names], ...(readonly [Names, Names])[]] = [
  [
    ['Toplam Alış', 'Toplam'],
    ['Sigara Alışı', 'Veresiye Alış', 'Kartla Ödenen'],
  ],
  // Beside "Alış" that of cigarettes may be another.
  [['Alış'], ['Veresiye Alış', 'Kartla Ödenen']],
  [
    ['Toplam Gider', 'Gider', 'Toplam Masraf'],
    ['KDV’li Gider', 'Kartla Ödenen', 'Faturalı', 'Nakit Ödenen'],
  ],
];

/** What was spent, with a part of it beside the total. */
function drawCosts(lot: Lot): DrawnList {
  const count = 3 + lot.below(6);
  const part = amounts(lot, count, 20_000, 300_000);
  // At least 10000 is added to the part, so that the total is larger in every row and the two
  // columns can't be mistaken for equals.
  const totals = part.map((one) => one + amount(lot, 10_000, 400_000));
  const [wholes, some] = lot.of(COSTS_PARTED);
  const columns: Column[] = [
    { name: lot.of(wholes), values: totals, is: 'gideri' },
    { name: lot.of(some), values: part },
  ];
  // Only the total is a cost, because the part is already in it. The columns may be swapped, so
  // their order doesn't tell which is which.
  return {
    rows: sheetOf(lot, lot.once(3) ? columns.toReversed() : columns, 0, true),
    kind: lot.of(['gider', 'emtia_alis']),
    bookType: 'isletme',
    right: { income: 0, cost: sum(totals), vat: 0 },
    answers: answersOf(columns),
    shape: 'costs with a part',
  };
}

/** What a platform or a bank keeps of each order. */
function drawOrders(lot: Lot): DrawnList {
  const count = 3 + lot.below(6);
  const prices = amounts(lot, count, 10_000, 200_000);
  const commissions = prices.map((one) => Math.round(one * 0.15));
  const freights = prices.map(() => 3500);
  const hasFreight = lot.once(2);
  // What is handed over is the price less all that was kept: 100000 less 15000 commission and 3500
  // freight is 81500. At the least price of 10000 there are still 5000 left.
  const paid = prices.map(
    (one, row) => one - (commissions[row] ?? 0) - (hasFreight ? (freights[row] ?? 0) : 0),
  );
  // A failed order always brings the column of states with it, since nothing else would say
  // plainly why its price doesn't count.
  const failed = lot.once(4) ? lot.below(count) : -1;
  const states = prices.map((_, row) => (row === failed ? lot.of(['Başarısız', 'İptal']) : 'Başarılı'));
  // A failed order keeps its price in the sheet, but its commission, freight and payout are 0. The
  // sums of what is right go through here too and so leave that price out.
  const ifDone = (values: readonly number[]) => values.map((one, row) => (row === failed ? 0 : one));
  const columns: Column[] = [
    { name: lot.of(['Sipariş No', 'İşlem No']), values: prices.map((_, row) => `T${8811 + row * 7}`) },
    {
      name: lot.of(['Sipariş Tutarı', 'İşlem Tutarı', 'Satış Tutarı', 'Tutar', 'Brüt Tutar']),
      values: prices,
    },
    {
      name: lot.of([
        'Komisyon',
        'Komisyon Tutarı',
        'Komisyon (KDV dahil)',
        'Hizmet Bedeli',
        'Platform Komisyonu',
      ]),
      values: ifDone(commissions),
    },
    ...(hasFreight
      ? [
          {
            name: lot.of(['Kurye Hizmet Bedeli', 'Kargo', 'Kargo Ücreti', 'Kurye Bedeli']),
            values: ifDone(freights),
          },
        ]
      : []),
    {
      name: lot.of(['Net Tutar', 'Hakediş', 'Restorana Ödenecek', 'Ödenecek', 'Hesaba Geçen']),
      values: ifDone(paid),
    },
    ...(failed >= 0 || lot.once(2) ? [{ name: 'Durum', values: states }] : []),
  ];
  const done = (values: readonly number[]) => sum(ifDone(values));
  return {
    rows: sheetOf(lot, columns),
    kind: 'emtia_satis',
    bookType: 'isletme',
    right: { income: done(prices), cost: done(commissions) + (hasFreight ? done(freights) : 0), vat: 0 },
    answers: answersOf(columns),
    shape: `orders${hasFreight ? ' freight' : ''}${failed >= 0 ? ' failed' : ''}`,
  };
}

/** What a shop's tenant withholds of the rent, and a flat beside it. */
function drawRents(lot: Lot): DrawnList {
  // Both rents are round, so that the fifth withheld is a whole number of kuruş: 2500000 gives
  // 500000.
  const gross = 2_500_000 + lot.below(10) * 100_000;
  const flat = 1_450_000 + lot.below(10) * 50_000;
  const months = ['Eylül 2026', 'Ekim 2026', 'Kasım 2026'];
  const hasFlat = lot.once(2);
  const shop = lot.of(['Dükkan', 'Dükkan kira geliri', 'Dükkan kirası', 'İşyeri kirası']);
  const columns: Column[] = [
    {
      name: hasFlat ? `${shop} ${lot.of(['(brüt)', 'brüt'])}` : lot.of(['Brüt Kira', 'Brüt', 'Kira (brüt)']),
      values: months.map(() => gross),
    },
    { name: 'Stopaj', values: months.map(() => gross / 5) },
    { name: lot.of(['Net', 'Ele geçen', 'Net Kira']), values: months.map(() => gross - gross / 5) },
    ...(hasFlat
      ? [
          {
            name: lot.of(['Daire', 'Daire 5', 'Daire kirası', 'Daire 5 kira geliri', 'Ev kirası']),
            values: months.map(() => flat),
          },
        ]
      : []),
  ];
  const [, ...rows] = [[], ...sheetOf(lot, columns)];
  // The headings are searched for because a title may stand above them. The dot takes the place of
  // the "i", which capitals turn into "İ".
  const headings = rows.findIndex((row) => /^tar.h/i.test(String(row[0])));
  // The income is the gross rent, with the flat's if there is one: what the tenant withholds is
  // part of the income and no cost.
  return {
    rows: rows.flatMap((row, at) => {
      if (at < headings) return [row];
      if (at === headings) return [['Ay', ...row.slice(1)]];
      // The three months follow the headings directly, as a list of 3 rows gets no subtotal and
      // this one allows no closed day. A row behind them is the total, which has no month and
      // keeps its own first cell.
      const month = months[at - headings - 1];
      return [month ? [month, ...row.slice(1)] : row];
    }),
    kind: 'gelir',
    bookType: 'isletme',
    right: { income: 3 * (gross + (hasFlat ? flat : 0)), cost: 0, vat: 0 },
    answers: answersOf(columns),
    shape: `rents${hasFlat ? ' flat' : ''}`,
  };
}

/** Fees, what was spent on them, and what is left or still owed. */
function drawFees(lot: Lot): DrawnList {
  const count = 3 + lot.below(6);
  const fees = amounts(lot, count, 100_000, 900_000);
  // Between one and four tenths of the fee, so something is always left.
  const spent = fees.map((one) => Math.round((one * (1 + lot.below(4))) / 10));
  // The same figures mean two things. With a fee of 500000 and 200000 beside it, a cost leaves the
  // whole fee as income and 200000 as cost; a payment makes just the 200000 received income, and
  // the rest is still owed.
  const isCost = lot.once(2);
  const columns: Column[] = [
    {
      name: lot.of(['Hasta', 'Müvekkil', 'Danışan']),
      values: fees.map(() => lot.of(['Ayşe Y.', 'Hakan E.', 'Can S.'])),
    },
    { name: lot.of(['Ücret', 'Tedavi Ücreti', 'Tutar']), values: fees },
    isCost
      ? { name: lot.of(['Lab gideri', 'Malzeme gideri', 'Lab Masrafı', 'Bilirkişi gideri']), values: spent }
      : { name: lot.of(['Ödenen', 'Alınan', 'Tahsil Edilen']), values: spent },
    {
      name: isCost ? lot.of(['Kalan', 'Net']) : 'Kalan',
      values: fees.map((one, row) => one - (spent[row] ?? 0)),
    },
  ];
  return {
    rows: sheetOf(lot, columns),
    kind: 'gelir',
    bookType: 'serbest_meslek',
    right: { income: isCost ? sum(fees) : sum(spent), cost: isCost ? sum(spent) : 0, vat: 0 },
    answers: answersOf(columns),
    shape: `fees ${isCost ? 'cost' : 'paid'}`,
  };
}

/** What a shop owes its suppliers. */
function drawDebts(lot: Lot): DrawnList {
  const count = 3 + lot.below(6);
  const bills = amounts(lot, count, 100_000, 900_000);
  // One to nine tenths of the bill are paid, so each row still owes something. The cost is the
  // whole bill all the same, whatever was paid of it.
  const paid = bills.map((one) => Math.round((one * (1 + lot.below(9))) / 10));
  const columns: Column[] = [
    { name: lot.of(['Firma', 'Toptancı', 'Satıcı', 'Tedarikçi']), values: bills.map(() => lot.of(FIRMS)) },
    { name: lot.of(['Fatura Tutarı', 'Tutar', 'Fatura']), values: bills },
    { name: lot.of(['Ödenen', 'Ödeme', 'Ödediğim']), values: paid },
    {
      name: lot.of(['Kalan', 'Kalan Borç', 'Borç']),
      values: bills.map((one, row) => one - (paid[row] ?? 0)),
    },
  ];
  return {
    rows: sheetOf(lot, columns),
    kind: lot.of(['gider', 'emtia_alis']),
    bookType: 'isletme',
    right: { income: 0, cost: sum(bills), vat: 0 },
    answers: answersOf(columns),
    shape: 'debts',
  };
}

/** A day's takings, and what was paid with its name, beside each other. */
function drawTwoSides(lot: Lot): DrawnList {
  const count = 3 + lot.below(6);
  const taken = amounts(lot, count, 100_000, 900_000);
  const spent = sparse(lot, amounts(lot, count, 5000, 200_000), 4);
  // A name stands only where an amount does, so a day without costs has both cells empty.
  const names = spent.map((one) =>
    one === null ? null : lot.of(['Süt', 'Kira', 'Elektrik', 'Ekmek', 'Poşet', 'Çay']),
  );
  const columns: Column[] = [
    { name: lot.of(['Hasılat', 'Satış', 'Ciro', 'Günlük Satış']), values: taken },
    { name: lot.of(['Gider', 'Masraf', 'Gider Adı', 'Ödeme', 'Açıklama']), values: names },
    { name: lot.of(['Tutar', 'Tutarı', 'Gider Tutarı']), values: spent },
  ];
  // The names beside the amounts belong to the costs and not to the day's takings, so the date is
  // all that the two sides share. No single kind fits both, which leaves it open.
  return {
    rows: sheetOf(lot, columns, 0, true),
    kind: null,
    bookType: 'isletme',
    right: { income: sum(taken), cost: sum(spent), vat: 0 },
    answers: answersOf(columns),
    shape: `two sides ${columns[1]?.name}`,
  };
}

/** What came and went, each with a remark, and what was left of all. */
function drawCashBook(lot: Lot): DrawnList {
  const count = 4 + lot.below(8);
  // 2 is money that went out, 0 and 1 money that came in, so about a third goes out. The first row
  // always comes in; where no later one goes out, that column stays empty and the cost is 0.
  const sides = Array.from({ length: count }, (_, row) => (row === 0 ? 0 : lot.below(3)));
  const moved = amounts(lot, count, 20_000, 900_000);
  const came = moved.map((one, row) => (sides[row] === 2 ? null : one));
  const went = moved.map((one, row) => (sides[row] === 2 ? one : null));
  let balance = 250_000;
  // Each balance builds on the one before, so the rows have to be gone through once and in order.
  // From 250000, 100000 received and then 30000 spent give 350000 and 320000.
  const balances = moved.map((one, row) => {
    balance += sides[row] === 2 ? -one : one;
    return balance;
  });
  // The two headings are drawn as a pair, so that words which belong together stand beside each
  // other.
  const [received, spent] = lot.of([
    ['Gelir', 'Gider'],
    ['Giren', 'Çıkan'],
    ['Tahsilat', 'Ödeme'],
    ['Hasılat', 'Masraf'],
    ['Alınan Para', 'Verilen Para'],
  ] as [[string, string], ...[string, string][]]);
  const columns: Column[] = [
    {
      name: lot.of(['Açıklama', 'İzahat']),
      values: sides.map((side) => (side === 2 ? lot.of(['Kira', 'Elektrik', 'Mazot', 'Ekmek']) : 'Satış')),
    },
    { name: received, values: came, is: 'geliri' },
    { name: spent, values: went, is: 'gideri' },
    ...(lot.once(2)
      ? [{ name: lot.of(['Bakiye', 'Kalan', 'Kasa']), values: balances, isRunning: true as const }]
      : []),
  ];
  return {
    rows: sheetOf(lot, columns),
    kind: null,
    bookType: 'isletme',
    right: { income: sum(came), cost: sum(went), vat: 0 },
    answers: answersOf(columns),
    shape: `cash book ${received}${columns.length > 3 ? ' balance' : ''}`,
  };
}

/** A till's daily report: what was sold with its VAT, and how it was paid. */
function drawTill(lot: Lot): DrawnList {
  const count = 3 + lot.below(6);
  const rate = lot.of([1, 10, 20] as [number, ...number[]]);
  const bases = amounts(lot, count, 100_000, 900_000);
  const vats = bases.map((base) => Math.round((base * rate) / 100));
  const wholes = bases.map((base, row) => base + (vats[row] ?? 0));
  // One to eight tenths are paid in cash and the card column has the remainder, so that both
  // always add up to the amount with VAT.
  const cash = wholes.map((one) => Math.round((one * (1 + lot.below(8))) / 10));
  // The beginning and the end of these words decide which columns are shown, so a new layout has
  // to keep to them: "whole vat" has no second total, since it doesn't end with "vat whole".
  const layout = lot.of(['whole vat', 'base vat whole', 'whole vat paid', 'base vat paid']);
  const columns: Column[] = [
    { name: lot.of(['Z No', 'Z Rapor No']), values: bases.map((_, row) => String(211 + row)) },
    ...(layout.startsWith('base')
      ? [{ name: 'Matrah', values: bases }]
      : [{ name: lot.of(['Ciro', 'Satış Tutarı', 'Günlük Toplam', 'Toplam']), values: wholes }]),
    { name: lot.of(['KDV', 'KDV Tutarı', 'Toplam KDV']), values: vats },
    ...(layout.endsWith('vat whole')
      ? [{ name: lot.of(['Toplam', 'Genel Toplam', 'KDV Dahil Toplam']), values: wholes }]
      : []),
    ...(layout.endsWith('paid')
      ? [
          { name: 'Nakit', values: cash },
          {
            name: lot.of(['Kredi Kartı', 'Kart', 'POS']),
            values: wholes.map((one, row) => one - (cash[row] ?? 0)),
          },
        ]
      : []),
  ];
  // How it was paid is no further income. The income is without VAT even where only the whole is
  // shown: 110000 with 10000 VAT count as 100000.
  return {
    rows: sheetOf(lot, columns, 0, true),
    kind: 'emtia_satis',
    bookType: 'isletme',
    right: { income: sum(bases), cost: 0, vat: sum(vats) },
    answers: answersOf(columns),
    shape: `till ${layout}`,
  };
}

/** Whatever somebody calls the columns of his notebook: by whom, where or what he was paid. */
const TAKEN_BY_NAME: readonly [readonly Names[], ...(readonly Names[])[]] = [
  [
    ['Nakit', 'Kasa', 'Peşin'],
    ['Kart', 'POS', 'Kredi Kartı'],
  ],
  [
    ['Ahmet', 'Koltuk 1', '1. Koltuk', 'Selin'],
    ['Murat', 'Koltuk 2', '2. Koltuk', 'Derya'],
  ],
  [
    ['Merkez', 'Çarşı Şubesi', 'Kasa 1'],
    ['Şube', 'Sahil Şubesi', 'Kasa 2'],
  ],
  [
    ['Gündüz', 'Sabah', 'Gündüz vardiyası'],
    ['Gece', 'Akşam', 'Gece vardiyası'],
  ],
  [
    ['Sigara', 'Ekmek', 'Bakliyat'],
    ['İçecek', 'Gazete', 'Dondurma'],
    ['Diğer', 'Oyuncak', 'Kırtasiye'],
  ],
  [
    ['Yemeksepeti', 'Getir', 'BiTaksi'],
    ['Trendyol Yemek', 'Migros Yemek', 'Uber'],
  ],
];
const ALL_TAKEN: Names = ['Tahsilat', 'Toplam tahsilat', 'Ciro', 'Günlük tahsilat', 'Hasılat'];
/**
 * Each of these says by itself that money went out, unlike the plain costs below, which only name
 * what it was for.
 */
const WENT: Names = [
  ...(['Giden', 'Harcanan', 'Verilen', 'Çıkan', 'Ödenen', 'Gider', 'Masraf', 'Harcama', 'Ödemeler'] as const),
  ...([
    'Kasadan çıkan',
    'Giden para',
    'Harcanan para',
    'Ödediğim',
    'Günlük masraf',
    'Dükkan gideri',
  ] as const),
];
const PLAIN_COSTS: Names = [
  ...([
    'Yakıt',
    'Usta payı',
    'Mutfak',
    'Kargo',
    'Manav',
    'Kasap',
    'Şoför yevmiyesi',
    'Çırak',
    'Malzeme',
  ] as const),
  ...(['Elektrik', 'Toptancı', 'Alışveriş', 'Personel', 'Lab ödemesi', 'Kira', 'Mal alımı'] as const),
];
const OWN_REST: Names = ['Kalan', 'Bana kalan', 'Dükkana kalan', 'Elde kalan', 'Net', 'Kazanç', 'Kâr'];

/** A notebook's day page: what was taken in whatever parts, what went out, and perhaps what they come to. */
function drawNotebook(lot: Lot): DrawnList {
  const count = 3 + lot.below(6);
  const parts: Column[] = lot.of(TAKEN_BY_NAME).map((names) => ({
    name: lot.of(names),
    values: sparse(lot, amounts(lot, count, 100_000, 900_000), 20),
    is: 'geliri',
  }));
  const totals = parts[0]?.values.map((_, row) => added(parts, row)) ?? [];
  const layout = lot.of(['parts', 'all', 'total']);
  // Alone "Toplam" may as well be that of bills.
  const total: Column = {
    name: layout === 'all' && lot.once(2) ? lot.of(['Toplam', 'Günlük toplam']) : lot.of(ALL_TAKEN),
    values: totals,
    is: 'geliri',
  };
  // Copies for the layout that has the total as well: there the parts have no say, while `parts`
  // itself stays income for the layout without one.
  const within = parts.map((one) => ({ ...one, is: 'sil' as const }));
  const takings =
    layout === 'parts'
      ? parts
      : layout === 'total'
        ? [total]
        : lot.once(2)
          ? [total, ...within]
          : [...within, total];
  // Without a total or a word for it nobody can tell what was spent.
  const isPlain = layout !== 'parts' && lot.once(2);
  const spent: Column = {
    name: lot.of(isPlain ? PLAIN_COSTS : WENT),
    values: sparse(lot, amounts(lot, count, 5000, 90_000), 4),
    is: 'gideri',
  };
  // A day without costs keeps its whole total as the rest; with small takings and higher costs it
  // may be below zero.
  const rest: Column = {
    name: lot.of(OWN_REST),
    values: totals.map((value, row) => value - sum([spent.values[row] ?? 0])),
    is: 'sil',
  };
  const columns = [...takings, spent, ...(lot.once(3) ? [rest] : [])];
  // The kind may be left open in any layout, and either book may be kept, so the sums must come
  // out right without help from these two.
  return {
    rows: sheetOf(lot, columns, 0, true),
    kind: lot.once(2) ? null : 'gelir',
    bookType: lot.of(['isletme', 'serbest_meslek']),
    right: { income: sum(totals), cost: sum(spent.values), vat: 0 },
    answers: answersOf(columns),
    shape: `notebook ${layout} ${isPlain ? 'named' : 'went'}${columns.includes(rest) ? ' rest' : ''}`,
  };
}

/** What a customer paid for each job, and what it cost. */
function drawJobs(lot: Lot): DrawnList {
  const count = 3 + lot.below(6);
  const paid = amounts(lot, count, 100_000, 900_000);
  // At most six tenths of what was paid, so that each job leaves something.
  const costs = paid.map((one) => Math.round((one * (1 + lot.below(6))) / 10));
  const columns: Column[] = [
    {
      name: lot.of(['Yapılan iş', 'İş', 'Açıklama']),
      values: paid.map(() => lot.of(['Fren', 'Debriyaj', 'Bakım', 'Dolgu'])),
    },
    {
      name: lot.of(['Müşteriden alınan', 'Alınan', 'Alınan para', 'Müşteri ödedi', 'Aldığım', 'Tahsilat']),
      values: paid,
      is: 'geliri',
    },
    {
      name: lot.of(['Parça maliyeti', 'Masraf', 'Gider', 'Verilen', 'Harcanan', 'Malzeme masrafı']),
      values: costs,
      is: 'gideri',
    },
    ...(lot.once(2)
      ? [
          {
            name: lot.of(OWN_REST),
            values: paid.map((one, row) => one - (costs[row] ?? 0)),
            is: 'sil' as const,
          },
        ]
      : []),
  ];
  return {
    rows: sheetOf(lot, columns),
    kind: lot.once(2) ? null : 'gelir',
    bookType: 'isletme',
    right: { income: sum(paid), cost: sum(costs), vat: 0 },
    answers: answersOf(columns),
    shape: `jobs${columns.length > 3 ? ' rest' : ''}`,
  };
}

/** What an app or a platform hands on: less its commission, and with tips or a bonus. */
function drawPayouts(lot: Lot): DrawnList {
  const count = 3 + lot.below(6);
  const gross = amounts(lot, count, 100_000, 900_000);
  const kept = gross.map((one) => Math.round(one * 0.15));
  const more = sparse(lot, amounts(lot, count, 1000, 9000), 4);
  // The payout takes off the commission and adds the extra: 200000 less 30000 and with a tip of
  // 5000 is 175000. It has no say, because the columns before it already tell all of that money.
  const columns: Column[] = [
    {
      name: lot.of(['Brüt Kazanç', 'Kazanç', 'Satış Tutarı', 'Yolculuk Ücreti', 'Sipariş Tutarı']),
      values: gross,
      is: 'geliri',
    },
    { name: lot.of(['Komisyon', 'Hizmet Bedeli', 'Platform Komisyonu']), values: kept, is: 'gideri' },
    { name: lot.of(['Bahşiş', 'Teşvik primi', 'Bonus', 'Teslimat geliri']), values: more, is: 'geliri' },
    {
      name: lot.of(['Ödenen Tutar', 'Ele geçen', 'Ödenecek', 'Hesaba Geçen', 'Net Ödeme', 'Hakediş']),
      values: gross.map((one, row) => one - (kept[row] ?? 0) + sum([more[row] ?? 0])),
      is: 'sil',
    },
  ];
  // The income is the gross amount with the extras and not what was handed over; the commission
  // counts as a cost of its own.
  return {
    rows: sheetOf(lot, columns),
    kind: 'gelir',
    bookType: 'isletme',
    right: { income: sum(gross) + sum(more), cost: sum(kept), vat: 0 },
    answers: answersOf(columns),
    shape: 'payouts',
  };
}

/**
 * A list that stands here more than once is drawn more often: takings have 4 chances of 20,
 * notebooks 3. Adding, removing or moving an entry changes which list a seed leads to, also for
 * the seeds that the test names one by one.
 */
const DRAWN: readonly [(lot: Lot) => DrawnList, ...((lot: Lot) => DrawnList)[]] = [
  drawTakings,
  drawTakings,
  drawTakings,
  drawTakings,
  drawInvoices,
  drawInvoices,
  drawCosts,
  drawOrders,
  drawRents,
  drawFees,
  drawDebts,
  drawTwoSides,
  drawCashBook,
  drawCashBook,
  drawTill,
  drawNotebook,
  drawNotebook,
  drawNotebook,
  drawJobs,
  drawPayouts,
];

/**
 * The same lot picks the kind of list and then draws all that is in it. One more draw, or another
 * order of them, gives a seed a different list from there on.
 */
export const drawList = (lot: Lot): DrawnList => lot.of(DRAWN)(lot);
