// A day's takings in several columns that have their VAT in them: one rate beside them is that of all.
import { cellText, type SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { datedTable } from '../headings/equations.ts';
import { detectBookImportLayout, holdsVat, layoutOf, matchColumn } from '../headings/layout.ts';
import { sumOf } from '../headings/relations.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { nounOf, VAT_REMARK } from '../kinds/vat-remarks.ts';
import { HOLDS_MEASURES, PAID_BY } from '../kinds/words.ts';
import { COUNTED, isSold } from './own-vats.ts';

interface Taken {
  column: number;
  noun: string;
  isWay: boolean;
  isWithVat: boolean;
}

/** Names or adds what they come to, as a list with a total has it: "Nakit (KDV dahil)", "Kart (KDV dahil)" and "KDV oranı". */
export function withTaxedTakingsSummed(sheet: SheetData): SheetData {
  const { headerRow, headings, texts, below, day } = datedTable(sheet);
  const { amount, vat, vatRate, expenseAmount } = layoutOf(headings, headerRow).mapping;
  const isKnown = [amount, vat, expenseAmount].some((column) => column !== undefined);
  const money = headings.flatMap((heading, column): Taken[] => {
    const noun = nounOf(heading);
    const isMoney =
      texts[column] &&
      column !== vatRate &&
      !matchColumn(noun, true) &&
      ![COUNTED, HOLDS_MEASURES].some((other) => other.test(noun)) &&
      holdsAmounts(below, column);
    return isMoney ? [{ column, noun, isWay: PAID_BY.test(noun), isWithVat: holdsVat(heading) }] : [];
  });
  const haveRates = money.some(({ column }) => texts[column]?.includes('%'));
  // A job, an order or what was paid of it is told otherwise.
  const isOfDays = texts.every(
    (text, column) => !text || [day, vatRate].includes(column) || money.some((one) => one.column === column),
  );
  if (headerRow < 0 || isKnown || haveRates || !isOfDays) return sheet;
  // What was paid for something has its VAT in it.
  const isTaxed = ({ isWay, isWithVat }: Taken) => isWithVat || (isWay && vatRate !== undefined);
  const isUnread =
    vatRate !== undefined &&
    !detectBookImportLayout(sheet.rows) &&
    money.every(({ noun }) => isSold(noun) === null);
  const isTaken = (one: Taken) =>
    one.isWay ? isTaxed(one) : isSold(one.noun) !== false && (isUnread || one.isWithVat);
  const taken = money.filter(isTaken);
  const others = money.filter((one) => !isTaken(one));
  const whole = taken.find(({ column }) =>
    below.every((row) => sumOf(row, columnsOf(taken)).eq(numberIn(row, column).times(2))),
  );
  const parts = taken.filter((one) => one !== whole);
  if (parts.length < 2 || others.some(({ noun }) => isSold(noun) !== false)) return sheet;
  const name = others.length ? 'Hasılat' : parts.some(isTaxed) ? 'Toplam' : 'Tutar';
  const heading = parts.some(isTaxed) ? `${name} (KDV dahil)` : name;
  const named = headings.map((own, column) => {
    if (column === whole?.column) return heading;
    const part = parts.find((one) => one.column === column);
    return part ? (part.isWay ? cellText(own).replace(VAT_REMARK, ' ').trim() : '') : own;
  });
  const told = { ...sheet, rows: sheet.rows.with(headerRow, named) };
  return whole
    ? told
    : withColumns(told, headerRow, [{ heading, cellOf: (row) => sumOf(row, columnsOf(parts)).toNumber() }]);
}

const columnsOf = (some: readonly Taken[]): number[] => some.map(({ column }) => column);
