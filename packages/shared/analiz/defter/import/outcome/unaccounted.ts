// Whatever the readers made of a list: each column of money, as its user has it, is in the entries, follows from what is, or
// names itself as what doesn't count. The rest was lost.
import {
  convertedInto,
  currencyOfHeading,
  FOREIGN,
  headingWithoutCurrency,
  namedCurrency,
} from '../../../../kur/heading-currency.ts';
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, isEmptyRow, type Row } from '../../../../sheets/sheet.ts';
import { SALES_KINDS } from '../../entries.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { uncountedBy } from '../../uncounted.ts';
import { matchColumn } from '../headings/layout.ts';
import { MAYBE_WITHIN } from '../headings/read-names.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import { holdsAmounts, holdsWholeMeasures, isGivenAway } from '../kinds/measures.ts';
import { HOLDS_MEASURES } from '../kinds/words.ts';
import { PAID_WITH_OLDER_VAT } from '../owed/later-payments.ts';
import { WITHIN_WAGE } from '../payroll/names.ts';
import { otherTaxesIn, outlaysReader } from '../rows/row-totals.ts';
import { callersTaxOf } from '../vat/bill-taxes.ts';
import { COUNTS_FOR_NOTHING } from '../vat/bill-totals.ts';

export type Amounts = readonly number[];

/** What no money is, or what tells of other times and of what is left or has come of an amount. */
export const NO_MONEY =
  /%(?! ?\d)|\btarih|\btoplam|^(?:yil|ay|donem|(?:ilk )?gun|hafta(?: basi)?|baslangic|saat|sira|seri)$|\b(?:no|numara\w*|sira|kod\w*|vkn|tckn|tc|tel\w*|gsm|iban|id|barkod\w*|ade[td]\w*|sayi\w*|miktar\w*|stok|km|kilometre|kg|gram|litre|lt|m2|oran\w*|terminal|kur|kuru|fiyat\w*(?! fark)|limit\w*|hedef\w*|butce\w*|plan\w*|tahmin\w*|beklenen|ortalama|onceki|gecen (?:yil|ay)|eski|kumulatif|birikimli|birikmis|bakiye\w*|kalan|kaldi|borc\w*|alacak\w*|devir|devreden|geciken|puan|iskonto\w*|indirim\w*)\b/;
/** What was paid of an amount, or how. */
const PAID =
  /^(?!(?:ek|diger)\b).*\b(?:odenen|odeme|tahsil\w*|nakit|kart\w*|pos|havale|eft|banka\w*|kasa\w*|pesin\w*|kapora\w*|avans\w*|veresiye|elden|yatan|gecen)\b/;
/** What is left of an amount. */
const REST =
  /^(?:gunluk |aylik )?(?:net(?: (?:tutar|ucret|maas|odenen|hakedis)i?)?|kar|kazanc|fark|sonuc|elde kalan|ele gecen|(?:satici |magaza )?hakedis)$/;
/** What an amount was lowered by, or is without it. */
const LOWERS = /\b(?:iskonto\w*|indirim\w*|iade\w*|komisyon\w*|kesinti\w*|tesvik\w*|net|para ustu)\b/;
/** 213 of them came, or 5.000 came of them. */
const GUESTS = /^(?:musteri|misafir|ziyaretci)$/;
const isRound = (minor: number) => minor % 5_00 === 0;
const NO_AMOUNTS: readonly unknown[] = ['date', 'documentNo', 'vatRate', 'collectedOn'];
const LEAST_MINOR = 100_00;
const ROUNDED_MINOR = 2;

const sum = (amounts: Amounts) => amounts.reduce((all, one) => all + one, 0);

/** All amounts that a row's entries make, with their taxes and without. */
export function amountsOf(entries: readonly ImportedEntry[]): ReadonlySet<number> {
  const sides = [true, false].map((isSale) =>
    entries.filter(({ kind }) => SALES_KINDS.includes(kind) === isSale),
  );
  const ways = [...entries.map((entry) => [entry]), ...sides, entries].map((some) => {
    const of = (field: 'amountMinor' | 'vatMinor' | 'vatWithheldMinor' | 'withholdingMinor') =>
      sum(some.map((entry) => entry[field]));
    const [amount, vat, vatWithheld, withheld] = [
      of('amountMinor'),
      of('vatMinor'),
      of('vatWithheldMinor'),
      of('withholdingMinor'),
    ];
    // Its list may have no more of a telephone's bill than the VAT and what it comes to.
    const others = otherTaxesIn(some) || sum(some.map(callersTaxOf));
    const ofList = some.map(({ asListed, amountMinor }) => asListed?.amountMinor ?? amountMinor);
    const ofTotals = some.map(
      ({ asListed, ...own }) => asListed?.totalMinor ?? own.amountMinor + own.vatMinor,
    );
    // A bill's other taxes may have a column, too.
    const listed = some.some(({ asListed }) => asListed)
      ? [sum(ofList), sum(ofTotals), sum(ofTotals) - sum(ofList), sum(ofTotals) - sum(ofList) - vat]
      : [];
    return [
      amount + vat + others,
      vat + others,
      amount,
      vat,
      vatWithheld,
      withheld,
      vat - vatWithheld,
      amount + vat,
      amount - withheld,
      amount + vat - vatWithheld,
      amount + vat - withheld,
      amount + vat - vatWithheld - withheld,
      ...listed,
    ];
  });
  const [received, spent] = [ways.at(-3) ?? [], ways.at(-2) ?? []];
  const left = received.map((amount, way) => amount - (spent[way] ?? 0));
  return new Set([...ways.flat(), ...left].map(Math.abs));
}

const isNear = (one: number, other: number) => Math.abs(Math.abs(one) - Math.abs(other)) <= ROUNDED_MINOR;

/** Whether a column follows from one that is accounted for, alone or with another: as its part, its rest, its balance. */
export function follows(own: Amounts, known: readonly Amounts[], all: readonly Amounts[]): boolean {
  const makes = (result: (row: number) => number, whole: Amounts) =>
    whole.every((value, row) => isNear(value, result(row)));
  const at = all.indexOf(own);
  // Ways of payment, or a cost's parts.
  const isPartOf = (whole: Amounts) =>
    all.some((_, first) => {
      const sums = own.map(() => 0);
      return (
        first <= at &&
        all.slice(first).some((part, length) => {
          for (const [row, value] of part.entries()) sums[row] = (sums[row] ?? 0) + value;
          return first + length >= at && length > 0 && makes((row) => sums[row] ?? 0, whole);
        })
      );
    });
  let running = 0;
  // A rent that stays as it is balances nothing.
  const mayBeBalance = own.some((value) => value !== own[0]);
  return known.some((whole) => {
    running = 0;
    return (
      whole !== own &&
      (own.every((value, row) => {
        running += whole[row] ?? 0;
        return value === running;
      }) ||
        isPartOf(whole) ||
        all.some(
          (other) =>
            other !== own &&
            other !== whole &&
            // A part and the rest, a price and how many there were.
            (makes((row) => (own[row] ?? 0) + (other[row] ?? 0), whole) ||
              makes((row) => ((own[row] ?? 0) * (other[row] ?? 0)) / 100, whole) ||
              (known.includes(other) &&
                (makes((row) => (whole[row] ?? 0) + (other[row] ?? 0), own) ||
                  makes((row) => (whole[row] ?? 0) - (other[row] ?? 0), own) ||
                  (mayBeBalance &&
                    own.every(
                      (value, row) =>
                        row === 0 || value - (own[row - 1] ?? 0) === (whole[row] ?? 0) - (other[row] ?? 0),
                    ))))),
        ))
    );
  });
}

/** Out of the till and into the bank. */
function isMoved(row: Row): boolean {
  const amounts = row.flatMap((cell) => readNumber(cell).value?.toNumber() || []);
  return amounts.length > 1 && new Set(amounts).size === 1;
}

const hasAmounts = (row: Row): boolean =>
  row.some((cell = null) => readNumber(cell).value && !readDate(cell));

interface ReadList {
  /** As its user has it; what the readers did to it may be wrong. */
  given: readonly Row[];
  rows: readonly Row[];
  headerRow: number;
  entries: readonly ImportedEntry[];
  /** Rows that were left out for a reason. */
  leftRows: ReadonlySet<number>;
}

/** The columns of money of which nobody can say where they went. */
export function unaccountedColumns({
  given,
  rows,
  headerRow,
  entries,
  leftRows,
}: ReadList): { heading: string; amountMinor: number }[] {
  const ofRows = Map.groupBy(entries, ({ rowNo }) => rowNo);
  // A list that was arranged anew has no other rows, or other words in them where it has as many months as costs.
  const isAsGiven =
    given.length === rows.length &&
    given.some((row, at) => row.some((cell) => /\p{L}/u.test(cellText(cell)) && rows[at]?.includes(cell)));
  const list = isAsGiven ? given : rows;
  const live = list.flatMap((row, at) => {
    const read = rows[at] ?? [];
    const own = ofRows.get(at + 1) ?? [];
    const isLeft =
      at <= headerRow ||
      leftRows.has(at + 1) ||
      isEmptyRow(read) ||
      [...row, ...read].some(namesTotal) ||
      // On a closed day a word stands where its amounts were.
      (!own.length && (isMoved(row) || !hasAmounts(read)));
    return isLeft ? [] : [{ row, own, made: [...amountsOf(own)] }];
  });
  const below = live.map(({ row }) => row);
  const most = live.map(({ made }) => Math.max(...made) + ROUNDED_MINOR);
  const years = new Set(entries.map(({ entryDate }) => entryDate.slice(0, 4)));
  const outlays = below.map(outlaysReader(rows[headerRow] ?? []));
  const columns = (list[headerRow] ?? []).flatMap((cell, column) => {
    const heading = cellText(cell);
    const isDay = rows.slice(headerRow + 1).some((row) => readDate(row[column] ?? null));
    if (!heading || isDay || !holdsAmounts(below, column)) return [];
    const amounts = below.map((row) =>
      Math.round((readNumber(row[column] ?? null).value?.toNumber() ?? 0) * 100),
    );
    const text = headingWithoutCurrency(heading);
    const isPaid = [text, normalizeImportText(rows[headerRow]?.[column])].some((name) => PAID.test(name));
    const isRead = amounts.every((value, row) => {
      const besides = outlays[row] ?? 0;
      return !value || live[row]?.made.some((one) => isNear(one, value) || isNear(one, value - besides));
    });
    return amounts.some(Boolean) ? [{ column, heading, text, amounts, isRead, isPaid }] : [];
  });
  const texts = Array.from(list[headerRow] ?? [], normalizeImportText);
  const all = columns.map(({ amounts }) => amounts);
  const isWithin = (amounts: Amounts) =>
    amounts.every((value, row) => !live[row]?.own.length || Math.abs(value) <= (most[row] ?? 0));
  // What came by card is no part of the cash that was read.
  const isOneWayRead = columns.some(
    (way) =>
      way.isPaid &&
      way.isRead &&
      !columns.some(
        (whole) =>
          !whole.isPaid &&
          whole.isRead &&
          way.amounts.every((value, row) => Math.abs(value) <= Math.abs(whole.amounts[row] ?? 0)),
      ),
  );
  // "Ödeme" in a row of its own is that of a customer, unless the row says that electricity was paid.
  const isSpentAlone = (amounts: Amounts) =>
    live.some(
      ({ row, own }, at) =>
        !own.length && amounts[at] && row.some((cell) => isOrdinaryCost(normalizeImportText(cell))),
    );
  const isTold = ({ column, heading, text, amounts, isRead, isPaid }: (typeof columns)[number]) => {
    const year = /\b20\d\d\b/.exec(text)?.[0];
    // A reader that has proven a price or a measure calls it so.
    const names = [text, normalizeImportText(rows[headerRow]?.[column])];
    return (
      isRead ||
      [WITHIN_WAGE, MAYBE_WITHIN, PAID_WITH_OLDER_VAT].some(
        (within) => rows[headerRow]?.[column] === within,
      ) ||
      (year !== undefined && !years.has(year)) ||
      (currencyOfHeading(heading) ?? 'TRY') !== 'TRY' ||
      (namedCurrency(heading) === FOREIGN && convertedInto(list[headerRow] ?? [], column, below) !== null) ||
      names.some((name) => [NO_MONEY, HOLDS_MEASURES, COUNTS_FOR_NOTHING].some((one) => one.test(name))) ||
      holdsWholeMeasures(rows.slice(headerRow + 1), column, text) ||
      (GUESTS.test(text) && amounts.every((value) => value % 100 === 0) && !amounts.every(isRound)) ||
      names.some((name) => uncountedBy(name) !== null || isGivenAway(name, texts)) ||
      NO_AMOUNTS.includes(matchColumn(text, false)) ||
      (((isPaid && !isOneWayRead && !isSpentAlone(amounts)) || REST.test(text)) && isWithin(amounts)) ||
      // All of it came, though in other months.
      (isPaid && sum(amounts) === sum((sides[0] ?? []).flat())) ||
      amounts.every((value) => value % 100 === 0 && Math.abs(value) < LEAST_MINOR)
    );
  };
  const sidesBy = (amountOf: (entry: ImportedEntry) => number) =>
    [true, false].map((isSale) =>
      live.map(({ own }) =>
        sum(own.flatMap((entry) => (SALES_KINDS.includes(entry.kind) === isSale ? amountOf(entry) : []))),
      ),
    );
  const sides = sidesBy(({ amountMinor }) => amountMinor);
  // Columns that hold their VAT add up to it.
  const taxed = sidesBy(({ amountMinor, vatMinor }) => amountMinor + vatMinor);
  let open = columns.filter((one) => !isTold(one));
  for (;;) {
    const known = [
      ...columns.flatMap((one) => (open.includes(one) ? [] : [one.amounts])),
      ...sides,
      ...taxed,
    ].filter((amounts) => amounts.some(Boolean));
    const left = open.filter((one) => !follows(one.amounts, known, all) && !isLowered(one, columns, known));
    if (left.length === open.length)
      return left.map(({ heading, amounts }) => ({ heading, amountMinor: sum(amounts) }));
    open = left;
  }
}

interface NamedAmounts {
  text: string;
  amounts: Amounts;
}

/** "Tutar", "İskonto" and "Net", or a wage's gross, its employer's shares and what the state pays of them. */
function isLowered(own: NamedAmounts, all: readonly NamedAmounts[], known: readonly Amounts[]): boolean {
  const others = all.filter((other) => other !== own);
  return others.some((less) =>
    [null, ...others].some(
      (more) =>
        more !== less &&
        [own, less, more].some((one) => one && LOWERS.test(one.text)) &&
        known.some((rest) =>
          rest.every((value, row) =>
            [own, less].some((_, turned) => {
              const [whole, part] = turned ? [less, own] : [own, less];
              return isNear(
                value,
                (whole.amounts[row] ?? 0) + (more?.amounts[row] ?? 0) - (part.amounts[row] ?? 0),
              );
            }),
          ),
        ),
    ),
  );
}
