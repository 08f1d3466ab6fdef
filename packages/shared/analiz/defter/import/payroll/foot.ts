// What a payroll prints below its workers: the employer's shares, what is to be paid to whom, all of it added up once more. Nobody
// works there: each amount is a part or a sum of what stands above, and may tell what no column has.
import { decimalToMinor } from '../../../../money/minor.ts';
import { readNumber } from '../../../../sheets/list-cells.ts';
import { isTotalLabel, namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { rowsOfFurtherLists } from './further-lists.ts';
import { COST, EMPLOYERS, GROSS_WAGE, INCOME_TAX, NET_WAGE, OF_EMPLOYER, PERSON, spelt } from './words.ts';

export interface ToldBelow {
  /** As it stands there, and in the words that all payrolls have in common. */
  label: string;
  text: string;
  minor: number;
}

const TOLD_OF_ALL =
  /^(?:toplam|genel|odenecek|kesilen|yasal)\b|\b(?:brut\w*|net|muhtasar|prim\w*|s[gs]k\w*|vergi\w*|kesinti\w*|odenecek|odemesi|tahakkuk\w*|istisna\w*|tesvik\w*|indirim\w*|hazine\w*|deste(?:k|gi)\w*|katkisi)\b/;
const TELLS_OF_WAGES = [COST, EMPLOYERS, OF_EMPLOYER, GROSS_WAGE, NET_WAGE, INCOME_TAX, TOLD_OF_ALL];

const isWorded = (text: string): boolean => TELLS_OF_WAGES.some((one) => one.test(text));
const isText = (cell: unknown): boolean => /\p{L}/u.test(cellText(cell)) && !readNumber(cellText(cell)).value;

/** The rows below a payroll's headings that name an amount of all its workers, or stand under headings of their own, with what they tell. */
export function toldBelow(rows: readonly Row[], headerRow: number): ReadonlyMap<Row, readonly ToldBelow[]> {
  const headings = Array.from(rows[headerRow] ?? [], spelt);
  const people = [...headings.keys()].filter((column) => PERSON.test(headings[column] ?? ''));
  const found = new Map<Row, readonly ToldBelow[]>();
  let own: Row | null = null;
  let wasOfWorkers = false;
  const further = rowsOfFurtherLists(rows, headerRow);
  let width = 0;
  let isClosed = false;
  for (const row of rows.slice(headerRow + 1)) {
    if (further.has(row)) {
      own = null;
      found.set(row, []);
      continue;
    }
    const texts = row.flatMap((cell, column) => (isText(cell) ? [{ column, text: spelt(cell) }] : []));
    const amounts = row.flatMap((cell, column) => {
      const { value } = readNumber(cell ?? null);
      return value && !isText(cell) ? [{ column, minor: decimalToMinor(value) }] : [];
    });
    if (!amounts.length) {
      // Of another list of workers, or of sums.
      const isOfWorkers = texts.some(({ text }) => PERSON.test(text) && !isWorded(text));
      const areHeadings = texts.length > 1 && texts.filter(({ text }) => isWorded(text)).length > 1;
      // Below a group of columns stand their own headings.
      const isBelowWorkers = wasOfWorkers;
      wasOfWorkers = isOfWorkers;
      if (isOfWorkers || isBelowWorkers) own = null;
      else if (areHeadings) own = row;
      if (own && areHeadings) found.set(row, []);
      continue;
    }
    wasOfWorkers = false;
    if (own && texts.some(({ column, text }) => people.includes(column) && !isWorded(text))) own = null;
    if (own) {
      const names = own;
      found.set(
        row,
        amounts.map(({ column, minor }) => ({
          label: cellText(names[column]),
          text: spelt(names[column]),
          minor,
        })),
      );
      continue;
    }
    // Whom a row names tells a worker's.
    const last = Math.max(...people);
    const named = texts.length > 1 && people.length ? texts.filter(({ column }) => column <= last) : texts;
    const isSum = row.some(isTotalLabel) || (row.some(namesTotal) && amounts.length > 1);
    // Below the sum of all workers nobody has a single amount, whatever it is called.
    const isToldAlone = isClosed && amounts.length === 1 && width > 2;
    width = Math.max(width, amounts.length);
    isClosed = isSum && amounts.length > 1;
    if (isSum || !named.length || !(isToldAlone || named.every(({ text }) => isWorded(text)))) continue;
    isClosed = true;
    found.set(
      row,
      amounts.map(({ column, minor }) => {
        const named = texts.findLast((one) => one.column < column);
        return { label: cellText(row[named?.column ?? -1]), text: named?.text ?? '', minor };
      }),
    );
  }
  return found;
}
