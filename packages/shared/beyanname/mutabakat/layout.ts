import { columnCurrencies, liraDoubt, namedCurrency } from '../../kur/heading-currency.ts';
import { withJoinedHeadings } from '../../sheets/joined-headings.ts';
import { withJoinedNumbers } from '../../sheets/joined-numbers.ts';
import { normalizeImportText as foldTurkish, readDate, readNumber } from '../../sheets/list-cells.ts';
import { namesTotal } from '../../sheets/list-total.ts';
import { isReturnPaper } from '../../sheets/paper-names.ts';
import { isOfOneRate, withRateSums } from '../../sheets/rate-columns.ts';
import { answerIn } from '../../sheets/row-state.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../sheets/sheet.ts';
import { VAT_RATES } from '../../sheets/vat-rates.ts';
import { isVoid } from '../../sheets/void-rows.ts';
import {
  BOS_ESLEME,
  MUTABAKAT_BASLIK_ESANLAMLILARI,
  MUTABAKAT_LIMITLERI,
  MUTABAKAT_SUTUN_ADLARI,
  MUTABAKAT_SUTUNLARI,
  MUTABAKAT_ZORUNLU_SUTUNLAR,
  type MutabakatEslemesi,
  type MutabakatSutunu,
  OTHER_HEADINGS,
  PAYABLE,
  WHOLE_HEADINGS,
} from './columns.ts';
import { partyColumns } from './party-columns.ts';
import { HIGHEST_VAT, isCurrency, isForeignCurrency, vatRateOf } from './read-invoice.ts';

/** Kuruş that VAT loses where it was rounded for each item. */
const TOLERANCE = 1;

/** "Toplam (KDV hariç)" and "toplam KDV matrahı" are no VAT, though "toplam KDV" is the longest part of them. */
const TELLS_OF_VAT = /( haric| dahil|^matrah)$/;

/** What tells of an amount's VAT, then the longest first; equals keep the order of their columns. */
const SYNONYMS = MUTABAKAT_SUTUNLARI.flatMap((key) =>
  MUTABAKAT_BASLIK_ESANLAMLILARI[key].map((synonym) => ({ key, synonym })),
).sort(
  (a, b) =>
    Number(TELLS_OF_VAT.test(b.synonym)) - Number(TELLS_OF_VAT.test(a.synonym)) ||
    b.synonym.length - a.synonym.length,
);

/** "KDV'siz tutar" and "KDVli toplam" as the others write it. */
const withWholeWords = (text: string) =>
  text
    .replace(/\bkdv ?li (?=matrah)/, '')
    .replace(/\bkdv ?siz\b/, 'kdv haric')
    .replace(/\bkdv ?li\b/, 'kdv dahil')
    .replace(/\bvergisiz\b/, 'vergi haric')
    .replace(/\bvergili\b/, 'vergi dahil');

/** "İstisna Edilen KDV", "Tecil Edilen KDV" */
const UNCHARGED = /istisna|muaf|tecil/;

/** A heading that is a synonym contains no longer one, so the longest within it decides in every case. */
export function classifyMutabakatHeader(heading: Cell): MutabakatSutunu | null {
  const text = withWholeWords(foldTurkish(heading));
  if (OTHER_HEADINGS.test(text) || isOfOneRate(heading)) return null;
  if (Object.hasOwn(WHOLE_HEADINGS, text)) return WHOLE_HEADINGS[text] ?? null;
  // "Kurum" is no rate.
  const holds = (synonym: string) => (synonym === 'kur' ? /\bkuru?\b/.test(text) : text.includes(synonym));
  const key = SYNONYMS.find(({ synonym }) => holds(synonym))?.key ?? null;
  return key === 'kdv' && UNCHARGED.test(text) ? null : key;
}

export const isInvoiceNumber = (heading: Cell): boolean => classifyMutabakatHeader(heading) === 'belgeNo';

/** Nothing that is to be paid is without its VAT. */
const isPayable = (heading: Cell) => foldTurkish(heading).includes(PAYABLE);

const AMOUNTS = ['matrah', 'kdv', 'toplam'] as const;
type AmountColumns = Readonly<Record<(typeof AMOUNTS)[number], number | null>>;
const COMPARED_ROWS = 200;
const MOST_WAYS = 200;

/** How many rows have their base and their VAT as their total. */
function provenRows(rows: readonly Row[], { matrah, kdv, toplam }: AmountColumns): number {
  if (matrah === null || kdv === null || toplam === null) return 0;
  return rows.filter((row) => {
    const [base, vat, total] = [matrah, kdv, toplam].map((column) => readNumber(row[column]).value);
    return base && vat && total && !total.isZero() && base.plus(vat).minus(total).abs().lt(TOLERANCE);
  }).length;
}

/** The base as a way of reading has it: a column of its own, or what a total holds beside its VAT. */
const baseIn = (row: Row, { matrah, kdv, toplam }: AmountColumns): number | null => {
  if (matrah !== null) return sizeIn(row, matrah);
  return kdv === null || toplam === null ? null : sizeIn(row, toplam) - sizeIn(row, kdv);
};

/** How many rows have a total above their base that part of their VAT may make of it: the rest was withheld. */
const owedRows = (rows: readonly Row[], { matrah, kdv, toplam }: AmountColumns): number =>
  matrah === null || kdv === null || toplam === null
    ? 0
    : rows.filter((row) => {
        const more = sizeIn(row, toplam) - sizeIn(row, matrah);
        return more > TOLERANCE && more < sizeIn(row, kdv) + TOLERANCE;
      }).length;

/** How many rows have a legal rate of their base as VAT. */
const taxedRows = (rows: readonly Row[], way: AmountColumns): number =>
  rows.filter((row) => {
    const [vat, base] = [way.kdv === null ? 0 : sizeIn(row, way.kdv), baseIn(row, way)];
    return vat > 0 && base !== null && isAtRate(vat, base);
  }).length;

/** Whether other taxes are in what is called the VAT, or a part of the base stands elsewhere. */
const isOvertaxed = (rows: readonly Row[], way: AmountColumns): boolean =>
  rows.some((row) => {
    const [vat, base] = [way.kdv === null ? 0 : sizeIn(row, way.kdv), baseIn(row, way)];
    return base !== null && vat > base * HIGHEST_VAT + TOLERANCE;
  });

/** "Toplam" may be without VAT. */
const WITH_VAT = /genel|dahil|odenecek/;
const doubtOf = (heading: string, key: (typeof AMOUNTS)[number]) =>
  4 * liraDoubt(heading) +
  (key === 'toplam' && !/genel|dahil|odenecek|fatura/.test(foldTurkish(heading)) ? 2 : 0) +
  // "Yüklenilen KDV" beside "KDV"
  (key !== 'toplam' && !MUTABAKAT_BASLIK_ESANLAMLILARI[key].includes(foldTurkish(heading)) ? 0.5 : 0);

/** "Kümülatif Toplam" holds what another column has come to since the first row. */
function isRunning(rows: readonly Row[], column: number, width: number): boolean {
  const filled = rows.slice(0, COMPARED_ROWS).filter((row) => sizeIn(row, column) && !row.some(namesTotal));
  const steps = filled.slice(1).map((row, at) => sizeIn(row, column) - sizeIn(filled[at] ?? [], column));
  return (
    steps.length > 0 &&
    steps.every((step) => step > 0) &&
    Array.from({ length: width }, (_, at) => at).some(
      (other) =>
        other !== column &&
        steps.every((step, at) => Math.abs(step - sizeIn(filled[at + 1] ?? [], other)) < TOLERANCE / 10),
    )
  );
}

/** "KDV Dahil mi?" is answered, not reckoned. */
const holdsAnswers = (rows: readonly Row[], column: number): boolean => {
  const cells = rows.slice(0, COMPARED_ROWS).flatMap((row) => cellText(row[column]) || []);
  return cells.length > 0 && cells.every((cell) => /\p{L}/u.test(cell) && answerIn(cell) !== null);
};

/** Of columns for the same amount those that add up in most rows; of equals the surest by their headings. */
function amountColumns(row: Row, below: readonly Row[]): AmountColumns {
  const runsOn = (column: number) => isRunning(below, column, row.length);
  const columnsFor = (key: MutabakatSutunu): (number | null)[] => {
    const named = row.flatMap((heading, column) =>
      classifyMutabakatHeader(heading) === key && !holdsAnswers(below, column) ? [column] : [],
    );
    const filled = named.filter((column) => below.some((cells) => cellText(cells[column])));
    // In a short list the only one may look so by chance.
    const columns =
      filled.length > 1 ? filled.filter((column) => !runsOn(column)) : filled.length ? filled : named;
    // Only the amount payable, which is what the books hold, goes before every other total.
    const payable = columns.filter((column) => foldTurkish(row[column]).startsWith(PAYABLE));
    const chosen = payable.length ? payable : columns;
    return chosen.length ? chosen : [null];
  };
  // Beside the amount payable, "Toplam Tutar" may be what is taxed; only the amounts themselves can tell.
  const totals = columnsFor('toplam');
  const others = row.flatMap((heading, column) =>
    classifyMutabakatHeader(heading) === 'toplam' && !holdsAnswers(below, column) && !runsOn(column)
      ? [column]
      : [],
  );
  const mayBeBase = others.filter((column) => !isPayable(row[column]));
  const bases = columnsFor('matrah');
  const ways = (bases.includes(null) ? [...bases, ...mayBeBase] : bases)
    .flatMap((matrah) =>
      columnsFor('kdv').flatMap((kdv) => totals.map((toplam) => ({ matrah, kdv, toplam }))),
    )
    .filter(({ matrah, toplam }) => matrah === null || matrah !== toplam)
    .slice(0, MOST_WAYS);
  // Sums have no day of their own.
  const days = row.flatMap((heading, column) =>
    classifyMutabakatHeader(heading) === 'tarih' ? [column] : [],
  );
  const sample = below
    .slice(0, COMPARED_ROWS)
    .filter((cells) => days.some((column) => cellText(cells[column])) && !cells.some(namesTotal));
  // "Net" and "Toplam" may each be with VAT or without.
  const swapped = ways.flatMap((way) => {
    const other = { ...way, matrah: way.toplam, toplam: way.matrah };
    const isBase = way.toplam === null || !isPayable(row[way.toplam]);
    return isBase && provenRows(sample, other) * 2 > sample.length ? [other] : [];
  });
  ways.push(...swapped);
  const [first, another] = ways;
  if (first && !another) return first;
  const doubts = (way: AmountColumns) =>
    AMOUNTS.reduce((sum, key) => sum + (way[key] === null ? 0 : doubtOf(cellText(row[way[key]]), key)), 0);
  const judged = ways.map((way) => ({
    way,
    isOver: isOvertaxed(sample, way),
    proven: provenRows(sample, way),
    taxed: taxedRows(sample, way),
    owed: owedRows(sample, way),
    doubt: doubts(way),
  }));
  const [best] = judged.sort(
    (a, b) =>
      Number(a.isOver) - Number(b.isOver) ||
      b.proven - a.proven ||
      b.taxed - a.taxed ||
      b.owed - a.owed ||
      a.doubt - b.doubt,
  );
  if (!best) return BOS_ESLEME;
  // It told which column is the total; in other rows it may lack a discount, while total less VAT is always the base.
  const isBesideTotal = best.way.matrah !== null && totals.includes(best.way.matrah);
  const kdv = wholeVat(best.way, columnsFor('kdv'), sample);
  const { matrah } = best.way;
  const isBase = (column: number) => kdv !== null && areBases(sample, column, (cells) => sizeIn(cells, kdv));
  // "Brüt" and "Toplam" beside the VAT: nothing is with it where one of them is what it is reckoned of.
  const base = best.proven || matrah !== null ? undefined : mayBeBase.find(isBase);
  // 18 % of an amount before its discount may be 20 % of what the total has left of it.
  const ofRest = (column: number) => {
    const way = { matrah: null, kdv, toplam: column };
    return column !== base && taxedRows(sample, way) * 2 > sample.length;
  };
  const whole = base === undefined ? undefined : totals.find((column) => column !== null && ofRest(column));
  if (whole) return { matrah: null, kdv, toplam: whole };
  if (base !== undefined) {
    // Another tax may be in the total, too.
    const isTotal = (column: number | null) =>
      column !== null &&
      kdv !== null &&
      sample.every((cells) => sizeIn(cells, column) > sizeIn(cells, base) + sizeIn(cells, kdv) - TOLERANCE);
    return { matrah: base, kdv, toplam: totals.find(isTotal) ?? null };
  }
  const isProven = matrah !== null && isBase(matrah);
  const chosen = { ...best.way, kdv, matrah: isBesideTotal && !isProven ? null : matrah };
  return withBaseBeside(chosen, others, mayBeBase, sample);
}

const isAtRate = (vat: number, base: number) =>
  VAT_RATES.some((rate) => Math.abs((base * rate) / 100 - vat) < TOLERANCE / 10);

/** What is paid in the end has the VAT in it, less what was withheld. */
const PAID = /toplam|tahsil|oden|genel|\bnet\b/;

/** "Brüt" beside "Net" and the VAT: each row has the sum of both there. */
function grossBeside(row: Row, below: readonly Row[], kdv: number, net: number): number {
  const sample = below
    .slice(0, COMPARED_ROWS)
    .filter((cells) => sizeIn(cells, kdv) && !cells.some(namesTotal));
  const isSum = (cells: Row, at: number) =>
    Math.abs(sizeIn(cells, at) - sizeIn(cells, net) - sizeIn(cells, kdv)) < TOLERANCE / 10;
  return sample.length
    ? row.findIndex((heading, at) => cellText(heading) && sample.every((cells) => isSum(cells, at)))
    : -1;
}

/** Beside its VAT "Tutar" may be the base as well as the total: of which of them the VAT has a legal rate tells it. */
function withBaseByRate(row: Row, below: readonly Row[], amounts: AmountColumns): AmountColumns {
  const { matrah, kdv, toplam } = amounts;
  const heading = toplam === null ? '' : foldTurkish(row[toplam]);
  const gross =
    matrah === null && kdv !== null && toplam !== null ? grossBeside(row, below, kdv, toplam) : -1;
  if (gross >= 0) return { matrah: toplam, kdv, toplam: gross };
  if (matrah !== null || kdv === null || toplam === null || WITH_VAT.test(heading) || PAID.test(heading))
    return amounts;
  const taxed = below.slice(0, COMPARED_ROWS).flatMap((cells) => {
    const [vat, total] = [kdv, toplam].map((column) => readNumber(cells[column]).value?.abs().toNumber());
    return vat && total ? [{ vat, total }] : [];
  });
  // Of small amounts VAT may have a legal rate of both.
  const told = taxed.flatMap(({ vat, total }) => {
    const [ofBase, ofTotal] = [isAtRate(vat, total), isAtRate(vat, total - vat)];
    return ofBase === ofTotal ? [] : [ofBase];
  });
  const areBases = told.length * 2 > taxed.length && told.every(Boolean);
  return areBases ? { ...amounts, matrah: toplam, toplam: null } : amounts;
}

/** Trades have names of their own for what they sell: the VAT beside it tells the base. */
function withBaseOfVat(row: Row, below: readonly Row[], amounts: AmountColumns): AmountColumns {
  const { matrah, kdv, toplam } = amounts;
  if (matrah !== null || kdv === null || toplam !== null) return amounts;
  const sample = below.slice(0, COMPARED_ROWS).filter((cells) => !cells.some(namesTotal));
  const column = row.findIndex(
    (heading, at) => at !== kdv && cellText(heading) && areBases(sample, at, (cells) => sizeIn(cells, kdv)),
  );
  return column < 0 ? amounts : { ...amounts, matrah: column };
}

const sizeIn = (row: Row, column: number) => readNumber(row[column]).value?.abs().toNumber() ?? 0;

/** What a seller declares is the VAT less what the buyer pays of it, which adds up to the total, too. */
function wholeVat({ matrah, kdv }: AmountColumns, columns: readonly (number | null)[], rows: readonly Row[]) {
  if (kdv === null) return kdv;
  // "Toplam Vergi" may hold other taxes, too.
  const isVat = (row: Row, column: number) =>
    matrah === null || sizeIn(row, column) <= sizeIn(row, matrah) * HIGHEST_VAT + TOLERANCE;
  const isWhole = (column: number | null) => {
    if (column === null || column === kdv) return false;
    const withheld = rows.filter((row) => Math.abs(sizeIn(row, column) - sizeIn(row, kdv)) >= TOLERANCE / 10);
    return (
      withheld.length > 0 &&
      withheld.every((row) => {
        const rest = sizeIn(row, column) - sizeIn(row, kdv);
        return (
          rest > 0 &&
          isVat(row, column) &&
          row.some((_, at) => at !== column && Math.abs(sizeIn(row, at) - rest) < TOLERANCE / 10)
        );
      })
    );
  };
  return columns.find(isWhole) ?? kdv;
}

/** Whether VAT is a legal rate of a column in so many rows, and in all what several rates may make of it. */
const areBases = (rows: readonly Row[], base: number, vatOf: (row: Row) => number, share = 0.5): boolean => {
  const taxed = rows.filter((row) => sizeIn(row, base) && vatOf(row));
  const isPossible = (row: Row) =>
    vatOf(row) > 0 && vatOf(row) < sizeIn(row, base) * HIGHEST_VAT + TOLERANCE / 10;
  const isTaxed = (row: Row) => {
    const [vat, taxable] = [vatOf(row), sizeIn(row, base)];
    // What the buyer pays of it stands beside it.
    const isWithheld = () => row.some((_, at) => at !== base && isAtRate(vat + sizeIn(row, at), taxable));
    return isAtRate(vat, taxable) || isWithheld();
  };
  return (
    taxed.some((row) => isAtRate(vatOf(row), sizeIn(row, base))) &&
    taxed.every(isPossible) &&
    taxed.filter(isTaxed).length > taxed.length * share
  );
};

/** Two totals that lie a possible VAT apart in each row are hardly anything else. */
const FEWEST_OF_ONE_RATE = 0.1;

/** Where no column has the VAT, a legal rate between two amounts tells which is with it. */
function withBaseBeside(
  amounts: AmountColumns,
  totals: readonly number[],
  bases: readonly number[],
  rows: readonly Row[],
): AmountColumns {
  if (amounts.kdv !== null) return amounts;
  for (const toplam of totals)
    for (const matrah of amounts.matrah === null ? bases : [amounts.matrah])
      if (areBases(rows, matrah, (row) => sizeIn(row, toplam) - sizeIn(row, matrah), FEWEST_OF_ONE_RATE))
        return { matrah, kdv: null, toplam };
  return amounts;
}

const MAYBE_AMOUNT = /tutar|toplam|matrah|bedel|kdv|vergi/;
const NO_AMOUNT = /oran|kur|cins|birim|\bno\b|tarih/;

const isForeign = (heading: Cell) => ![null, 'TRY'].includes(namedCurrency(cellText(heading)));

/** The foreign currency that the headings of all amounts name, where no column tells it. */
export function currencyOfAmounts(headings: Row, mapping: MutabakatEslemesi): string | null {
  const names = AMOUNTS.flatMap((key) => (mapping[key] === null ? [] : [headings[mapping[key]]]));
  return mapping.paraBirimi === null && names.length && names.every(isForeign)
    ? namedCurrency(cellText(names[0]))
    : null;
}

/** Beside amounts in lira those in another currency are none of the same invoice. */
function inOneCurrency(row: Row, amounts: AmountColumns): AmountColumns {
  const isOther = (key: keyof AmountColumns) => amounts[key] !== null && isForeign(row[amounts[key]]);
  const left = Object.fromEntries(
    AMOUNTS.map((key) => [key, isOther(key) ? null : amounts[key]]),
  ) as AmountColumns;
  return left.matrah === null && left.toplam === null ? amounts : left;
}

/** Amounts in lira aren't converted once more: their headings say so, or a foreign amount beside them and its rate. */
function areInLira(row: Row, below: readonly Row[], amounts: AmountColumns): boolean {
  const columns = row.flatMap((heading, column) => {
    const text = foldTurkish(heading);
    const isNamed = MAYBE_AMOUNT.test(text) && !NO_AMOUNT.test(text);
    return isNamed || AMOUNTS.some((key) => amounts[key] === column) ? [column] : [];
  });
  const currencies = columnCurrencies(row, columns, below);
  return AMOUNTS.every((key) => amounts[key] === null || currencies.get(amounts[key]) === 'TRY');
}

/** Of columns for the same thing one that is filled: the invoice's own, then one that is called nothing else. */
function likeliest(
  row: Row,
  below: readonly Row[],
  key: MutabakatSutunu,
  columns: readonly number[],
): number | null {
  if (columns.length < 2) return columns[0] ?? null;
  const filled = columns.map((column) => below.filter((cells) => cellText(cells[column])).length);
  const most = Math.max(...filled);
  const rank = (column: number) => {
    const heading = foldTurkish(row[column]);
    const isWhole = MUTABAKAT_BASLIK_ESANLAMLILARI[key].includes(heading);
    // "1300" beside "Reddedildi"
    const isCode = key === 'durum' && !below.some((cells) => /\p{L}/u.test(cellText(cells[column])));
    return (isCode ? 4 : 0) + (/\bfatura/.test(heading) ? 0 : 2) + (isWhole ? 0 : 1);
  };
  const [best = null] = columns
    .filter((_, at) => (filled[at] ?? 0) * 2 >= most)
    .sort((a, b) => rank(a) - rank(b) || a - b);
  return best;
}

/** The only column of days, whatever its heading: "Fat. Trh." */
function onlyDays(row: Row, below: readonly Row[]): number | null {
  const filled = below.slice(0, COMPARED_ROWS).filter((cells) => cells.some(cellText));
  const columns = row.flatMap((heading, column) => {
    const days = filled.filter((cells) => typeof cells[column] === 'string' && readDate(cells[column]));
    return /^\D+$/.test(cellText(heading)) && days.length * 2 > filled.length ? [column] : [];
  });
  return columns.length === 1 ? (columns[0] ?? null) : null;
}

/** What a row names when it is read as headings; the rows below it choose among several columns for one amount. */
export function mappingOfHeadings(
  row: Row,
  below: readonly Row[] = [],
  ownTaxNo: string | null = null,
): MutabakatEslemesi {
  const named = withBaseByRate(row, below, amountColumns(row, below));
  const amounts = inOneCurrency(row, withBaseOfVat(row, below, named));
  const columnsOf = (key: MutabakatSutunu) =>
    row.flatMap((heading, column) => (classifyMutabakatHeader(heading) === key ? [column] : []));
  const parties = { karsiVkn: columnsOf('karsiVkn'), karsiUnvan: columnsOf('karsiUnvan') };
  const chosen = { ...amounts, ...partyColumns(row, below, parties, ownTaxNo) };
  const mapping = { ...BOS_ESLEME, ...chosen };
  for (const key of MUTABAKAT_SUTUNLARI)
    if (!(key in chosen)) mapping[key] = likeliest(row, below, key, columnsOf(key));
  mapping.tarih ??= onlyDays(row, below);
  // "Para Üstü"
  const isMoney = (column: number) =>
    below.some((cells) => cellText(cells[column])) &&
    below.every((cells) => !cellText(cells[column]) || readNumber(cells[column]).value);
  if (mapping.paraBirimi !== null && isMoney(mapping.paraBirimi)) mapping.paraBirimi = null;
  return areInLira(row, below, amounts) ? { ...mapping, paraBirimi: null, kur: null } : mapping;
}

const isSatisfied = (mapping: MutabakatEslemesi, key: MutabakatSutunu) =>
  mapping[key] !== null || (key === 'toplam' && mapping.matrah !== null);

const missingKeys = (mapping: MutabakatEslemesi) =>
  MUTABAKAT_ZORUNLU_SUTUNLAR.filter((key) => !isSatisfied(mapping, key));

export interface MutabakatLayout {
  /** From 0. */
  headerRow: number;
  mapping: MutabakatEslemesi;
  matchedCount: number;
}

/** The row of headings: of those that name a date and an amount the one that names the most, the upper of equals. */
export function detectMutabakatLayout(
  rows: readonly Row[],
  ownTaxNo: string | null = null,
): MutabakatLayout | null {
  let best: MutabakatLayout | null = null;
  for (const [headerRow, row] of rows.slice(0, MUTABAKAT_LIMITLERI.headerSearchRows.value).entries()) {
    const mapping = mappingOfHeadings(
      row,
      rows.slice(headerRow + 1, headerRow + 1 + COMPARED_ROWS),
      ownTaxNo,
    );
    const matchedCount = Object.values(mapping).filter((column) => column !== null).length;
    if (!missingKeys(mapping).length && matchedCount > (best?.matchedCount ?? 0))
      best = { headerRow, mapping, matchedCount };
  }
  if (!best) return null;
  const { headerRow, mapping } = best;
  const below = rows.slice(headerRow + 1);
  const headings = rows[headerRow] ?? [];
  const withVat = withRate(mapping, headings, below.slice(0, COMPARED_ROWS));
  return { ...best, mapping: withCurrency(withMarks(withVat, below), headings, below) };
}

/** "KDV Oranı", "KDV %", "Oran" */
export const isVatRate = (heading: Cell): boolean =>
  /^(kdv )?(oran|%)|\bkdv.*(oran|%$)/.test(foldTurkish(heading));

/** Beside a base without its VAT the rate tells it. */
function withRate(mapping: MutabakatEslemesi, headings: Row, below: readonly Row[]): MutabakatEslemesi {
  const isWithVat = /dahil/.test(foldTurkish(headings[mapping.toplam ?? -1]));
  if (mapping.kdv !== null || (mapping.matrah === null && !isWithVat)) return mapping;
  const isRate = (cell: Cell) => [0, ...VAT_RATES, null].includes(vatRateOf(cell));
  const column = headings.findIndex(
    (heading, at) =>
      isVatRate(heading) && below.some((row) => vatRateOf(row[at])) && below.every((row) => isRate(row[at])),
  );
  return column < 0 ? mapping : { ...mapping, kdv: column };
}

/** A column of currencies tells in which the amounts are, whatever its heading: they'd pass for lira. */
function withCurrency(mapping: MutabakatEslemesi, headings: Row, below: readonly Row[]): MutabakatEslemesi {
  if (mapping.paraBirimi !== null || areInLira(headings, below.slice(0, COMPARED_ROWS), mapping))
    return mapping;
  const column = headings.findIndex(
    (_, at) => below.every((row) => isCurrency(row[at])) && below.some((row) => isForeignCurrency(row[at])),
  );
  return column < 0 ? mapping : { ...mapping, paraBirimi: column };
}

/** Returns and cancelled invoices tell the column that marks them, whatever its heading. */
function withMarks(mapping: MutabakatEslemesi, below: readonly Row[]): MutabakatEslemesi {
  const used = Object.values(mapping);
  const columnOf = (isMark: (cell: string) => boolean): number | null => {
    for (const row of below) {
      const column = row.findIndex(
        (cell, at) => typeof cell === 'string' && !used.includes(at) && isMark(cell),
      );
      if (column >= 0) return column;
    }
    return null;
  };
  return {
    ...mapping,
    tip: mapping.tip ?? columnOf(isReturnPaper),
    durum: mapping.durum ?? (mapping.iptal === null ? columnOf(isVoid) : null),
  };
}

const named = (key: MutabakatSutunu) => `"${MUTABAKAT_SUTUN_ADLARI[key]}"`;

/** What keeps a mapping from being read. */
export function validateMutabakatMapping(mapping: MutabakatEslemesi): string[] {
  const messages = missingKeys(mapping).map(
    (key) => `${key === 'toplam' ? `${named(key)} veya ${named('matrah')}` : named(key)} sütununu seçin.`,
  );
  const taken = new Map<number, MutabakatSutunu>();
  for (const key of MUTABAKAT_SUTUNLARI) {
    const column = mapping[key];
    if (column === null) continue;
    const former = taken.get(column);
    if (former) messages.push(`${named(former)} ve ${named(key)} aynı sütuna eşlendi.`);
    taken.set(column, key);
  }
  return messages;
}

const LONG_KDV = /katma de[ğg]er vergisi|\bk\. ?d\. ?v\b\.?/giu;

/** "Katma Değer Vergisi" and "K.D.V." among the headings as all others write it. */
const withShortNames = (sheet: SheetData): SheetData => ({
  ...sheet,
  rows: sheet.rows.map((row, at) =>
    at < MUTABAKAT_LIMITLERI.headerSearchRows.value
      ? Array.from(row, (cell) => (typeof cell === 'string' ? cell.replace(LONG_KDV, 'KDV') : cell))
      : row,
  ),
});

/** What a sheet's own rows part or write over two columns, in one: its headings, its VAT rates and its numbers. */
export const invoiceSheet = (sheet: SheetData): SheetData =>
  withJoinedNumbers(
    withJoinedHeadings(withRateSums(withShortNames(sheet)), {
      fieldOf: classifyMutabakatHeader,
      // "Tutarlar" above "KDV" tells nothing more.
      nameOf: (group, own) => {
        const field = classifyMutabakatHeader(own);
        return field && field !== 'toplam' ? own : `${group} ${own}`;
      },
      detect: (rows) => detectMutabakatLayout(rows),
    }),
    isInvoiceNumber,
  );
