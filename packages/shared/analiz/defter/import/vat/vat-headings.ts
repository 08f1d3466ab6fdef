// Which VAT a column holds, its heading may shorten, or leave to what stands before it.
import { type Decimal, HUNDRED, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { isVatInLira, isVatOf, VAT_RATES } from '../../../../sheets/vat-rates.ts';
import { formatInteger, formatMoneyMinor } from '../../../../text/display.ts';
import { SALES_KINDS } from '../../entries.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { CATEGORY_SYNONYMS, kindNamed, numberIn, readRate, synonymLookup } from '../headings/cells.ts';
import type { BookImportMapping } from '../headings/columns.ts';
import { BOOK_IMPORT_DETECTION, datedHeadingsOf, layoutOf, matchColumn } from '../headings/layout.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { nounOf, VAT_REMARK } from '../kinds/vat-remarks.ts';
import { namesOfSome } from '../remarks/remark.ts';
import { TELLS_TAX, vatIn, withRatedKinds } from './rated-kinds.ts';
import { withTaxProven } from './tax-column.ts';

const OWN_NAMES: readonly (readonly [RegExp, string])[] = [
  [/\bK\.?\s?D\.?\s?V\b\.?(?:\s?['’]?\s?s[iıİ](?!\p{L}))?/iu, 'KDV'],
  [/^(?:[iİ][cç][iı]ndek[iı]|dah[iı]l olan)\s+(?=KDV)/i, ''],
  [/^hes(?:ap)?(?:\.\s*|\s+)(?=KDV)/i, 'Hesaplanan '],
  [/^[iİı]nd(?:\.\s*|\s+)(?=KDV)/i, 'İndirilecek '],
];
const spelt = (heading: Cell): Cell =>
  typeof heading === 'string' && /k\.?\s?d\.?\s?v/i.test(heading)
    ? OWN_NAMES.reduce((text, [pattern, name]) => text.replace(pattern, name), heading)
    : heading;

const RATE_WRITTEN = '((?:%|y[üÜ]zde)\\s?\\d{1,2}|\\d{1,2}\\s?%)';
const VAT_WRITTEN = `\\bKDV(?:\\s?['’]?\\s?s[iıİ])?(?:\\s*[(,]?\\s*oran[iı]\\s*:?)?`;
const PLACE_WRITTEN = '(d[aâ]h[iİ]l|har[iİ][cç]|[iİ][cç][iİ]nde|l[iı])(?!\\p{L})';
const BETWEEN = `[\\s(),:’']*`;
/** "KDV %20 dahil", "%20 KDV hariç", "KDV dahil, %20". */
const RATES_TOLD = [
  [RATE_WRITTEN, VAT_WRITTEN, PLACE_WRITTEN],
  [VAT_WRITTEN, RATE_WRITTEN, PLACE_WRITTEN],
  [VAT_WRITTEN, PLACE_WRITTEN, RATE_WRITTEN],
].map((parts) => new RegExp(parts.join(BETWEEN), 'iu'));

/** The rate that a heading tells beside whether its amounts hold the VAT, and the heading without it. */
export function rateToldIn(cell: Cell): { percent: number; isWithin: boolean; bare: string } | null {
  if (typeof cell !== 'string' || !/kdv/i.test(cell)) return null;
  const pattern = RATES_TOLD.find((one) => one.test(cell));
  const [told = '', ...parts] = pattern?.exec(cell) ?? [];
  const percent = VAT_RATES.find((rate) => parts.some((part) => part.replace(/\D/g, '') === String(rate)));
  const isWithin = !/har[iİ][cç]/i.test(told);
  const bare = cell.replace(told, `KDV ${isWithin ? 'dahil' : 'hariç'}`);
  return percent === undefined ? null : { percent, isWithin, bare };
}

const PLAIN_BASE = /^(?:tutar|bedel|ucret)i? kdv haric$/;
const isOfSales = (heading: Cell): boolean | null => {
  const kind = kindNamed(heading);
  return kind && SALES_KINDS.includes(kind);
};

const isTakenOff = (heading: Cell): boolean => {
  const text = normalizeImportText(heading);
  return /^komisyon/.test(text) || isOrdinaryCost(text) || synonymLookup(CATEGORY_SYNONYMS, text) !== null;
};

const RATE_BESIDE = /%\s*(\d{1,2})\b|\b(\d{1,2})\s*%/;

/** The "KDV" after "Matrah %1", and the one after "Matrah %20", is that rate's. */
export function withVatsOfRates(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const vatsIn = (row: Row) =>
    Array.from(row).flatMap((heading, column) => {
      const [, before, after] = RATE_BESIDE.exec(cellText(row[column - 1])) ?? [];
      const percent = Number(before ?? after);
      return VAT_RATES.includes(percent) && normalizeImportText(heading) === 'kdv'
        ? [{ column, percent }]
        : [];
    });
  const headerRow = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row) => vatsIn(row).length > 1);
  const headings = Array.from(rows[headerRow] ?? []);
  if (!headings.length) return sheet;
  const named = vatsIn(headings).reduce<Row>(
    (row, { column, percent }) => row.with(column, `KDV %${percent}`),
    headings,
  );
  return { ...sheet, rows: rows.with(headerRow, named) };
}

const TOLD_IN_ROWS = [
  [/\bkdv ?(?:dahil|li)\b/, 'KDV dahil'],
  [/\bkdv ?(?:haric|siz)\b/, 'KDV hariç'],
] as const;

/** "Günlük tıraş (KDV dahil)": what each row with a rate says of its amount is said of the column. */
export function withVatToldInRows(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const { amount, expenseAmount, vat, vatRate } = layoutOf(headings, headerRow).mapping;
  if (headerRow < 0 || vatRate === undefined || vat !== undefined) return sheet;
  const rated = rows
    .slice(headerRow + 1)
    .filter((row) => readRate(row[vatRate] ?? null).value?.gt(ZERO) && !row.some(namesTotal));
  const named = [amount, expenseAmount].reduce<Row>((given, column) => {
    const own = rated.filter((row) => column !== undefined && !numberIn(row, column).isZero());
    const [, told] =
      TOLD_IN_ROWS.find(([pattern]) =>
        own.every((row) => row.some((cell) => pattern.test(normalizeImportText(cell)))),
      ) ?? [];
    const heading = cellText(headings[column ?? -1]);
    return column === undefined || !own.length || !told || VAT_REMARK.test(heading)
      ? given
      : given.with(column, `${heading} (${told})`);
  }, headings);
  return { ...sheet, rows: rows.with(headerRow, named) };
}

interface ToldRate {
  column: number;
  bare: string;
}

/** "Giren (KDV %1 dahil)" and "Çıkan (KDV %1 dahil)": a cash book's two sides, which no word calls sales or purchases. */
function cashSidesOf<One extends ToldRate>(headings: Row, told: readonly One[]): [One, One] | null {
  if (told.length !== 2) return null;
  const bare = told.reduce<Row>((given, one) => given.with(one.column, one.bare), headings);
  const { amount, expenseAmount } = layoutOf(bare, 0).mapping;
  const received = told.find(({ column }) => column === amount);
  const spent = told.find(({ column }) => column === expenseAmount);
  if (!received || !spent) return null;
  const isNamed = isOfSales(nounOf(received.bare)) && isOfSales(nounOf(spent.bare)) === false;
  return isNamed ? null : [received, spent];
}

/**
 * What one heading tells of the rate, "Tutar (KDV %20 dahil)", becomes a column of rates. Several such headings are the sales of
 * each rate, which have readers of their own: there the rate stands last.
 */
export const withRatesSpelt = (sheet: SheetData): SheetData => speltRates(sheet, withRatedKinds);

/** The same for a list of which the columns' sides leave none that names an amount: "İşçilik (KDV %20 hariç)" and "Parça (KDV %20 hariç)". */
export const withRatesAlone = (sheet: SheetData): SheetData => speltRates(sheet, () => null);

function speltRates(sheet: SheetData, partKinds: typeof withRatedKinds): SheetData {
  const { rows } = sheet;
  const headerRow = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row) => row.filter(cellText).length > 1 && row.some(rateToldIn));
  const headings = Array.from(rows[headerRow] ?? []);
  const told = headings.flatMap((heading, column) => {
    const rate = rateToldIn(heading);
    return rate ? [{ column, ...rate }] : [];
  });
  const [only, another] = told;
  if (!only) return sheet;
  const spelt = (nameOf: (one: (typeof told)[number]) => string): SheetData => ({
    ...sheet,
    rows: rows.with(
      headerRow,
      told.reduce<Row>((given, one) => given.with(one.column, nameOf(one)), headings),
    ),
  });
  const isTaxTold = headings.some(
    (heading, column) => column !== only.column && TELLS_TAX.test(normalizeImportText(heading)),
  );
  const ofCash = cashSidesOf(headings, told);
  if (ofCash)
    return withColumns(
      spelt(({ bare }) => bare),
      headerRow,
      ofCash.map((one, at) => ({
        heading: at ? 'Gider KDV' : 'Gelir KDV',
        cellOf: (row) => vatIn(one)(row).toNumber(),
      })),
    );
  const ofKinds = partKinds(sheet, headerRow, told);
  if (ofKinds) return ofKinds;
  if (another || isTaxTold)
    return spelt(({ bare, percent }) =>
      PLAIN_BASE.test(normalizeImportText(bare))
        ? `Matrah %${percent}`
        : bare.replace(/KDV (?:dahil|hariç)/, `$& %${percent}`),
    );
  // What is taken off an amount has no VAT of that rate, either.
  const areCostsBeside = headings.some(
    (heading, column) =>
      column !== only.column && isTakenOff(heading) && holdsAmounts(rows.slice(headerRow + 1), column),
  );
  const isSold = isOfSales(only.bare) ?? (areCostsBeside || null);
  const isBeside =
    isSold !== null &&
    ((isSold && areCostsBeside) || headings.some((heading) => isOfSales(heading) === !isSold));
  // A rate would be that of both.
  const added = isBeside
    ? { heading: isSold ? 'Satış KDV' : 'Gider KDV', cellOf: (row: Row) => vatIn(only)(row).toNumber() }
    : {
        heading: 'KDV Oranı',
        cellOf: (row: Row) => (numberIn(row, only.column).isZero() ? null : only.percent),
      };
  // Of a single piece it is told for all of them.
  const nameOf = ({ bare }: (typeof told)[number]) =>
    only.isWithin && /\bbirim\b/i.test(bare) ? bare.replace(VAT_REMARK, '') : bare;
  return withColumns(spelt(nameOf), headerRow, [added]);
}

/** "KDV (Dahil)" may be the amount with its VAT, or the VAT that is in it: then it is a rate's share of that. */
const VAT_WITHIN = /^(?:kdv (?:dahil|icinde)|(?:dahil|icinde) kdv)(?: tutari?)?$/;
function withVatWithinNamed(headings: Row, below: readonly Row[]): Row {
  const isWithin = (column: number) => {
    const taxed = below.filter((row) => !numberIn(row, column).isZero());
    return (
      taxed.length > 0 &&
      headings.some(
        (_, whole) =>
          whole !== column &&
          taxed.every((row) => {
            const [tax, price] = [numberIn(row, column), numberIn(row, whole)];
            return price.abs().gt(tax.abs()) && isVatInLira(tax, price.minus(tax), VAT_RATES);
          }),
      )
    );
  };
  return headings.map((heading, column) =>
    VAT_WITHIN.test(normalizeImportText(heading)) && isWithin(column) ? 'KDV' : heading,
  );
}

const PLAIN = /^(?:toplam )?kdv(?: (?:tutari?|toplami?))?$/;
const HIGHEST_SHARE = Math.max(...VAT_RATES) / 100;
const ROUNDED = 0.02;

/** Spells "Hes. KDV" and "Satış KDV'si", and names a column "KDV" by the sales or costs before it where the list has both. */
export function withVatHeadings(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  if (headerRow < 0) return sheet;
  const below = rows.slice(headerRow + 1);
  const named = withVatWithinNamed(withTaxProven(Array.from(rows[headerRow] ?? []), below), below);
  const headings = withInvoiceNames(named.map(spelt));
  return { ...sheet, rows: rows.with(headerRow, withSidesNamed(headings, below)) };
}

/** 19,80 lira of a till's VAT may have been written as 20. */
const WHOLE_LIRA = 0.5;

/** Whether a column of VAT holds its rates: they are no share of anything in their rows. */
export function holdsRates(rows: readonly Row[], column: number, rounded?: number): boolean {
  const taxed = rows.flatMap((row) => {
    const cell = row[column] ?? null;
    const { value: rate } = readRate(cell);
    return !cellText(cell) || rate?.isZero() || row.some(namesTotal)
      ? []
      : [{ row, rate, tax: readNumber(cell).value }];
  });
  const isRate = ({ rate }: (typeof taxed)[number]) =>
    rate !== null && VAT_RATES.some((one) => rate.times(HUNDRED).eq(one));
  const isShare = ({ row, tax }: (typeof taxed)[number]) =>
    tax !== null &&
    row.some((cell, at) => {
      const { value } = at === column || readDate(cell) ? { value: null } : readNumber(cell);
      const isVatIn = (base: Decimal) => isVatInLira(tax, base, VAT_RATES, rounded);
      return value?.gt(tax) && (isVatIn(value) || isVatIn(value.minus(tax)));
    });
  return taxed.length > 0 && taxed.every(isRate) && taxed.filter(isShare).length * 2 < taxed.length;
}

/** "KDV" over 20, 10 and 1 beside thousands is the rate, not 20 lira of VAT. */
export function withVatRatesNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = rows[headerRow] ?? [];
  const fields = headings.map((heading) => matchColumn(normalizeImportText(heading), true));
  const column = fields.indexOf('vat');
  const isOnly = column >= 0 && fields.lastIndexOf('vat') === column && !fields.includes('vatRate');
  return !isOnly || !holdsRates(rows.slice(headerRow + 1), column, WHOLE_LIRA)
    ? sheet
    : { ...sheet, rows: rows.with(headerRow, headings.with(column, 'KDV Oranı')) };
}

const OF_BILL = /^(?:fatura|belge|evrak) (?:no|numara|tarih)/;
const OF_FEE = /\b(?:brut|ucret|makbuz|kira)/;
const SUBTOTAL = /^(?:mal hizmet toplam tutari|ara toplam)$/;
const LESS = /\b(?:iskonto|indirim|haric|matrah|vergisiz)/;

/**
 * The only tax of invoices is their VAT; of a fee's receipt it may be what was withheld. Without a discount their subtotal is
 * what the VAT is a share of.
 */
function withInvoiceNames(headings: Row): Row {
  const texts = headings.map(normalizeImportText);
  const fields = new Set(texts.map((text) => matchColumn(text, true)));
  if (!texts.some((text) => OF_BILL.test(text)) || texts.some((text) => OF_FEE.test(text))) return headings;
  const hasBase = fields.has('amount') || texts.some((text) => LESS.test(text));
  const hasTax = fields.has('vat') || fields.has('withholding');
  return headings.map((heading, column) => {
    const text = texts[column] ?? '';
    if (!hasTax && text === 'vergi') return 'KDV';
    return !hasBase && SUBTOTAL.test(text) ? 'Matrah' : heading;
  });
}

function withSidesNamed(headings: Row, below: readonly Row[]): Row {
  const plain = headings.flatMap((heading, column) =>
    PLAIN.test(normalizeImportText(heading)) ? [column] : [],
  );
  const kinds = headings.flatMap((heading, column) => {
    const noun = nounOf(heading);
    const kind = kindNamed(noun) ?? (synonymLookup(CATEGORY_SYNONYMS, noun) && 'gider');
    return kind ? [{ column, isIncome: SALES_KINDS.includes(kind) }] : [];
  });
  const [first = -1] = plain;
  // A single one behind both sides may be that of either.
  const isOfOne =
    new Set(kinds.map(({ isIncome }) => isIncome)).size > 1 &&
    new Set(kinds.flatMap(({ column, isIncome }) => (column < first ? [isIncome] : []))).size === 1;
  // What was sold at each rate has a reader of its own.
  if ((plain.length < 2 && !isOfOne) || headings.some((heading) => cellText(heading).includes('%')))
    return headings;
  const dated = below.filter((row) => !row.some(namesTotal));
  const sides = plain.map((vat, at) => {
    const before = kinds.filter(({ column }) => column > (plain[at - 1] ?? -1) && column < vat);
    const isIncome = before.at(-1)?.isIncome;
    const own = before.filter((one) => one.isIncome === isIncome);
    const isShare = dated.every((row) => {
      const whole = own.reduce((sum, { column }) => sum.plus(numberIn(row, column).abs()), ZERO);
      return numberIn(row, vat).abs().lte(whole.times(HIGHEST_SHARE).plus(ROUNDED));
    });
    return own.length && isShare ? { vat, name: isIncome ? 'Gelir KDV' : 'Gider KDV' } : null;
  });
  return sides.includes(null)
    ? headings
    : sides.reduce((named, side) => (side ? named.with(side.vat, side.name) : named), headings);
}

const OTHER_VAT =
  /%|\b(?:dahil|haric|oran\w*|matrah\w*|tevkif\w*|kesinti\w*|kesilen|iade\w*|devr\w*|devir\w*|odenecek|fark\w*|stopaj)\b/;

/** Columns that are called VAT, and are a rate's share of entries for which none was read. */
export function unreadVats(
  rows: readonly Row[],
  headerRow: number,
  mapping: BookImportMapping,
  entries: readonly ImportedEntry[],
): { heading: string; amountMinor: number }[] {
  const ofRows = Map.groupBy(entries, ({ rowNo }) => rowNo);
  const read = [mapping.vat, mapping.expenseVat];
  return Array.from(rows[headerRow] ?? []).flatMap((heading, column) => {
    const text = normalizeImportText(heading);
    if (!/\bkdv/.test(text) || OTHER_VAT.test(text) || read.includes(column)) return [];
    const taxes = [...ofRows].flatMap(([rowNo, own]) => {
      const taxMinor = numberIn(rows[rowNo - 1] ?? [], column)
        .times(100)
        .toNumber();
      return taxMinor > 0 ? [{ taxMinor, own }] : [];
    });
    const areUnread = taxes.every(({ taxMinor, own }) =>
      own.some(
        ({ amountMinor, vatMinor }) =>
          !vatMinor && [amountMinor, amountMinor - taxMinor].some((base) => isVatOf(taxMinor, base)),
      ),
    );
    return taxes.length && areUnread
      ? [{ heading: cellText(heading), amountMinor: taxes.reduce((sum, { taxMinor }) => sum + taxMinor, 0) }]
      : [];
  });
}

const ROUNDED_MINOR = 100;

/** Sentences for what can't be right, whatever the headings say: more VAT than any rate gives, and VAT that no entry has. */
export function vatDoubts(
  rows: readonly Row[],
  { vat = -1, expenseVat = -1 }: BookImportMapping,
  entries: readonly ImportedEntry[],
): string[] {
  const tooHigh = entries.filter(
    ({ amountMinor, vatMinor }) => Math.abs(vatMinor) > Math.abs(amountMinor) * HIGHEST_SHARE + ROUNDED_MINOR,
  );
  const lost = [...Map.groupBy(entries, ({ rowNo }) => rowNo)].flatMap(([rowNo, own]) => {
    const row = rows[rowNo - 1] ?? [];
    const taxMinor = numberIn(row, vat).plus(numberIn(row, expenseVat)).times(100).toNumber();
    return taxMinor && own.every(({ vatMinor, besides }) => !vatMinor && !besides)
      ? [{ rowNo, taxMinor }]
      : [];
  });
  const of = (some: readonly { rowNo: number }[]) =>
    `${formatInteger(some.length)} satırda (ilki ${formatInteger(some[0]?.rowNo ?? 0)}. satır)`;
  const rates = [vat, expenseVat].filter((column) =>
    holdsRates(
      entries.flatMap(({ rowNo }) => [rows[rowNo - 1] ?? []]),
      column,
    ),
  );
  return [
    ...(rates.length
      ? [
          'KDV tutarı olarak okunan sütunda KDV oranları görünüyor: KDV birkaç lira sayıldı. Öyleyse başlığını “KDV Oranı” yapın ya da tutarını yazıp dosyayı yeniden seçin.',
        ]
      : []),
    ...(tooHigh.length
      ? [
          `${of(tooHigh)} KDV, tutarın en yüksek KDV oranıyla bile tutacağından fazla: ${namesOfSome(tooHigh)}. İçinde başka bir vergi de varsa (elektrik tüketim, özel iletişim) dosyada yerine faturadaki KDV’yi yazıp yeniden seçin. Yoksa KDV ya da tutar için başka bir sütun okunmuş olabilir: sütunlarını denetleyin.`,
        ]
      : []),
    ...(lost.length
      ? [
          `${of(lost)} KDV var, ama kaydına geçmedi (toplam ${formatMoneyMinor(lost.reduce((sum, { taxMinor }) => sum + taxMinor, 0))}). Satışların ve alışların KDV’sini ayrı sütunlara yazıp dosyayı yeniden seçin.`,
        ]
      : []),
  ];
}
