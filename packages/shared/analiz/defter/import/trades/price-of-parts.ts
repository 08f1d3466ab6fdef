// "İşçilik;Malzeme;Tahsil edilen": what a customer paid comes to both, so that both were sold to him, whatever they are called.
import type { Row, SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { sumOf } from '../headings/relations.ts';
import { isSaidOf, placedIn, withColumnsSaid } from '../headings/said-columns.ts';
import { isLeft, OWN_REST } from '../headings/side-words.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { choicesOf } from '../vat/charges-in-total.ts';
import { areOfJobs, headedTable, isBoughtOf, isOther, isPaidName, OWED, SELLER } from './price-paid.ts';

const MOST_COLUMNS = 6;
/** What was laid out for a client, passed on to a seller, taxes, rents and change have readers of their own, and so has a price. */
const NO_PART =
  /\b(?:gider|masraf|maliyet|harc|kdv|vergi|stopaj|tevkifat|para ustu|kira|aidat|depozito|toplam|iskonto|indirim|komisyon|aktar)|^tutar/;
/** What somebody owed before was sold to him then. */
const OWED_BEFORE = /\b(?:onceki|eski|gecen|dunden|devir|devr\w+|borc\w*|bakiye)\b/;
const isNoPart = (text: string): boolean =>
  isLeft(text) || [NO_PART, OWN_REST, OWED_BEFORE].some((name) => name.test(text));
const LEAST_PAID = 0.9;

type Table = ReturnType<typeof headedTable>;

/** Which of the columns make what was paid and is still owed, or none where one of them does. */
function partsOf({ below }: Table, others: readonly number[], paid: number, owed: number): number[] {
  const settled = (row: Row) => numberIn(row, paid).plus(numberIn(row, owed));
  const isClosed = (parts: readonly number[]) => (row: Row) => sumOf(row, parts).eq(settled(row));
  const isWithin = (parts: readonly number[]) =>
    below.every((row) => settled(row).lte(sumOf(row, parts))) &&
    // What lacks less was rounded down: that is what was agreed.
    !below.some((row) => !isClosed(parts)(row) && settled(row).gt(sumOf(row, parts).times(LEAST_PAID)));
  const isMade = (parts: readonly number[]) => {
    const closed = below.filter(isClosed(parts));
    const isOfSeveral = closed.some((row) => parts.filter((one) => numberIn(row, one).gt(0)).length > 1);
    return owed < 0
      ? closed.length * 3 >= below.length && isWithin(parts) && (parts.length === 1 || isOfSeveral)
      : closed.length === below.length && (parts.length === 1 || isOfSeveral);
  };
  const made = choicesOf(others).find((some) => some.length > 0 && isMade(some));
  return made && made.length > 1 ? made : [];
}

/** Adds up the parts of a price where no column has it. */
export function withPriceOfParts(sheet: SheetData): SheetData {
  const table = headedTable(sheet);
  const { headerRow, headings, texts, below, day } = table;
  if (isSaidOf(sheet) || isOther(table)) return sheet;
  const textOf = (column: number) => texts[column] ?? '';
  const money = [...texts.keys()].filter(
    (column) => column !== day && textOf(column) && holdsAmounts(below, column),
  );
  const [owed = -1, anotherOwed] = money.filter((column) => OWED.test(textOf(column)));
  const [paid = -1, anotherPaid] = money.filter((one) => one !== owed && isPaidName(textOf(one)));
  const others = money.filter((column) => ![owed, paid].includes(column));
  const isOpen =
    paid < 0 ||
    [anotherOwed, anotherPaid].some((column) => column !== undefined) ||
    others.some((column) => isNoPart(textOf(column)));
  if (isOpen || others.length > MOST_COLUMNS || !areOfJobs(table, money)) return sheet;
  const parts = partsOf(table, others, paid, owed);
  const side = texts.some((text) => SELLER.test(text)) ? ('gider' as const) : ('gelir' as const);
  // A firm's “Ödenen” may be either.
  const isTold = side === 'gider' || !isBoughtOf(texts) || /^(?:tahsil|alin)/.test(textOf(paid));
  if (!parts.length || !isTold) return sheet;
  // What came of it is known by no other word beside its price.
  const known = side === 'gelir' ? 'Tahsil edilen' : 'Ödenen';
  const named = headings.map((heading, column) => (column === paid ? known : heading));
  return withColumnsSaid(
    { ...sheet, rows: sheet.rows.with(headerRow, named) },
    placedIn(sheet.rows, [
      ...parts.map((column) => ({ column, side })),
      ...[owed, side === 'gider' ? paid : -1].flatMap((column) =>
        column < 0 ? [] : [{ column, side: 'sayilmaz' as const }],
      ),
    ]),
  );
}
