// One side of a row as an entry of the book.
import { D, type Decimal, HUNDRED, ONE, toMoney, ZERO } from '../../../../money/decimal.ts';
import { decimalToMinor } from '../../../../money/minor.ts';
import { type Cell, cellText } from '../../../../sheets/sheet.ts';
import type { NumberCell } from '../../../../text/number-cell.ts';
import { BOOK_ENTRY_KIND_DEFS, type BookEntryKind, SPENDING_KINDS } from '../../entries.ts';
import { costCategoryOf, DOCUMENT_SYNONYMS, readRate, synonymLookup } from '../headings/cells.ts';
import { BOOK_IMPORT_COLUMN_LABELS, type BookImportColumn } from '../headings/columns.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import { cellIn, isFilledAt, readAmount } from '../list/amounts.ts';
import { isVatWithin } from '../list/book-list.ts';
import type { Collection } from '../owed/collection.ts';
import type { Bill } from '../vat/bill-taxes.ts';
import { type BilledAmounts, billedAmounts } from '../vat/billed.ts';
import { dayOfRow, inPeriod, NO_AMOUNT, NO_KIND, Unreadable } from './readable.ts';
import type { RowMeaning } from './row-meaning.ts';
import type { ListRow, RowSide } from './row-sides.ts';

/**
 * Turns one side of a row into an entry with its amounts in kuruş. entryOf settles the day and the
 * texts first, since amountsIn hands them to the check of the bill; the cost category comes after
 * it, as it needs the VAT, and the collection last, as it needs the kind and the day. Cells are
 * read as lira, go through the bill as kuruş and come back as lira, so that rates and signs are
 * worked out in one unit. A cell that can't be read throws Unreadable and no entry is made.
 */
const OWED: Collection = { collected: false, collectedOn: null };

/** A fee that nobody has paid yet is of the month for which the list asks it. */
export const collectionIn = ({ list, row }: ListRow): Collection =>
  list.days.monthOwed(row) ? OWED : list.readCollection(row);

/** Rates are whole percents; the kuruş of the amounts would make others of them. */
function impliedRate(vat: Decimal | null, amount: Decimal): Decimal {
  // Without this an amount of zero would be divided by.
  if (!vat || amount.isZero()) return ZERO;
  // 20.00 on 99.99 is 0.20002, which becomes 0.20.
  const rate = vat.div(amount).toDecimalPlaces(2);
  // A VAT of the other sign than its amount, or larger than it, gives no believable rate. Two
  // minuses give a plus, so a return printed with minus signs keeps its rate.
  return rate.isNegative() || rate.gt(1) ? ZERO : rate;
}

/**
 * Whatever decimalToMinor throws becomes a message for this row, in billIn as well as in
 * amountsIn.
 */
export function minorOf(amount: Decimal): number {
  try {
    return decimalToMinor(amount);
  } catch {
    throw new Unreadable('Tutar çok büyük.');
  }
}

/** Only a fee counts when it is paid. */
function collectionOf(of: ListRow, kind: BookEntryKind, entryDate: string): Collection {
  if (kind !== 'gelir') return { collected: true, collectedOn: null };
  const { today, bookType, naceCode, livesOfDues } = of.list;
  const { collected, collectedOn } = collectionIn(of);
  // A payment that is still to come leaves the fee owed. Days are compared as text, which works
  // because the year comes first.
  if (collectedOn !== null && collectedOn > today) return OWED;
  const isOfFees = bookType === 'serbest_meslek';
  // So does a landlord's rent of December that comes in January (GVK md. 72).
  const countsWhenPaid = isOfFees || (!naceCode && !livesOfDues);
  // Fees are compared by the day, rents by the year: a November rent paid in December keeps no
  // date of its own, a December rent paid in January does.
  const partOf = (day: string) => (isOfFees ? day : day.slice(0, 4));
  const isLater = countsWhenPaid && collectedOn !== null && partOf(collectedOn) > partOf(entryDate);
  // A null day beside collected means that the entry's own day stands.
  return { collected, collectedOn: isLater ? collectedOn : null };
}

/** What its columns say of a bill. */
function billIn(
  { list: { totals }, row }: ListRow,
  bill: Bill,
  {
    amount,
    vat,
    rate,
    isVatUntold,
    withheld,
  }: {
    amount: Decimal;
    vat: Decimal;
    /**
     * Null where the VAT was typed, even if the row also has a rate.
     */
    rate: Decimal | null;
    /**
     * True if neither a VAT nor a rate was written; the VAT passed along is then a zero that
     * nobody typed. A written rate of zero counts as told.
     */
    isVatUntold: boolean;
    withheld: readonly (Decimal | null)[];
  },
): BilledAmounts {
  const billed = billedAmounts(
    {
      amountMinor: minorOf(amount),
      vatMinor: minorOf(vat),
      totalMinor: totals.totalOf(row),
      withheldMinor: withheld.map((one) => minorOf(one ?? ZERO)),
      passedOnMinor: totals.passedOnOf(row),
      isBase: totals.areBases,
      rate: rate?.toNumber(),
      isVatUntold,
    },
    bill,
  );
  // What else its total has in it may stand in a column that wasn't read.
  return billed.asListed?.openMinor && totals.hasOthers(row) ? { ...billed, asListed: undefined } : billed;
}

/** What its columns come to; lists print returns with a minus or without. */
function amountsIn(
  of: ListRow,
  { mapping }: RowSide,
  { kind, isReturned }: RowMeaning,
  bill: Pick<Bill, 'day' | 'named'>,
) {
  // An empty cell may give null and is left to the caller; an error ends the row, with the
  // column's label before it.
  const number = (field: BookImportColumn, read: (cell: Cell) => NumberCell): Decimal | null => {
    const { value, error } = read(cellIn(of.row, mapping, field));
    if (error) throw new Unreadable(`${BOOK_IMPORT_COLUMN_LABELS[field]}: ${error}`);
    return value;
  };
  // The VAT cell is empty but the row has a total, so the VAT may be found in that.
  const isInTotal = !isFilledAt(of.row, mapping.vat) && of.list.totals.totalOf(of.row) !== null;
  // A row with only a total goes on with zero, for the bill to work out; without a total it has no
  // amount. A written zero is an amount.
  const listed = number('amount', readAmount) ?? (isInTotal ? ZERO : null);
  if (!listed) throw new Unreadable(NO_AMOUNT);
  if (!kind) throw new Unreadable(NO_KIND);
  const rate = number('vatRate', readRate);
  const typed = number('vat', readAmount);
  const ofRate = typed === null && isInTotal && !isVatWithin(of.list, kind) ? rate : null;
  // In this order: the typed VAT, the rate times the amount (0.20 of 1000 is 200), or zero where
  // the total has to tell it. Null means that there is nothing to check as a bill, and the VAT is
  // worked out below.
  const vat = typed ?? ofRate?.times(listed) ?? (isInTotal && !rate ? ZERO : null);
  const withheld = [number('vatWithheld', readAmount), number('withholding', readAmount)] as const;
  const ofKind = { ...bill, kind, naceCode: of.list.naceCode };
  const billed =
    vat &&
    billIn(of, ofKind, { amount: listed, vat, rate: ofRate, isVatUntold: typed === null && !rate, withheld });
  const inLira = (some: number) => D(some).div(HUNDRED);
  const [amount, typedVat] = billed ? [inLira(billed.amountMinor), inLira(billed.vatMinor)] : [listed, vat];
  // Implied from the amounts after the bill has set them, not from those listed.
  const vatRate = rate ?? impliedRate(typedVat, amount);
  // Only a return printed without a minus is turned; one that is negative already would become
  // income or cost again.
  const isTurned = isReturned && amount.gt(ZERO);
  // The amount alone decides the sign for all the figures, so they turn together: a return of 100
  // with a VAT of 20 gives -10000 and -2000.
  const minor = (value: Decimal) => minorOf(isTurned ? ZERO.minus(value) : value);
  const isWithin = typedVat === null && isVatWithin(of.list, kind);
  // 1200 at 0.20 leaves 1000. The VAT is then the rest, 200, and not the base times the rate, so
  // that both add up to what was listed whatever the rounding.
  const base = isWithin ? toMoney(amount.div(ONE.plus(vatRate))) : amount;
  return {
    kind,
    amountMinor: minor(base),
    vatRate: vatRate.toFixed(6),
    vatMinor: minor(typedVat ?? (isWithin ? amount.minus(base) : amount.times(vatRate))),
    vatWithheldMinor: minor(withheld[0] ?? ZERO),
    withholdingMinor: minor(withheld[1] ?? ZERO),
    ...(billed?.asListed && { asListed: billed.asListed }),
    ...(billed?.besides && {
      besides: {
        ...billed.besides,
        amountMinor: minor(inLira(billed.besides.amountMinor)),
        vatMinor: minor(inLira(billed.besides.vatMinor)),
      },
    }),
  };
}

export function entryOf(of: ListRow, side: RowSide, meaning: RowMeaning): ImportedEntry {
  const { list, row } = of;
  const textIn = (field: BookImportColumn) => cellText(cellIn(row, side.mapping, field));
  // Dues are of the day on which they were paid, whichever month they are for.
  const paidOn = list.livesOfDues && meaning.kind === 'gelir' ? collectionIn(of).collectedOn : null;
  // Dues without a day of payment fall back to the row's own day.
  const entryDate = paidOn ? inPeriod(paidOn, of.period) : dayOfRow(of, side.mapping);
  const category = textIn('expenseCategory');
  // An empty text counts as missing, so the list's own party is tried before null.
  const counterparty = textIn('counterparty') || (meaning.kind && list.partyOf(row, meaning.kind)) || null;
  const named = [counterparty, textIn('description'), category].join(' ');
  // The kind is taken from here because amountsIn has refused a row without one.
  const { kind, ...amounts } = amountsIn(of, side, meaning, { day: entryDate, named });
  const costCategory = costCategoryOf({
    description: category || textIn('description'),
    counterparty,
    vatMinor: amounts.vatMinor,
  });
  // Row numbers start at one: disallowedReader takes one off to find the row again.
  return {
    rowNo: of.at + 1,
    entryDate,
    documentNo: textIn('documentNo') || null,
    documentType: synonymLookup(DOCUMENT_SYNONYMS, cellIn(row, side.mapping, 'documentType')) ?? 'diger',
    kind,
    expenseCategory: kind === 'gider' ? (costCategory ?? (list.paysStaff ? 'personel' : null)) : null,
    counterparty,
    description:
      textIn('description') ||
      counterparty ||
      // "Gider Türü" may be all that tells what was paid for.
      (SPENDING_KINDS.includes(kind) && (category || list.beside?.heading)) ||
      BOOK_ENTRY_KIND_DEFS[kind].label,
    ...amounts,
    ...collectionOf(of, kind, entryDate),
  };
}
