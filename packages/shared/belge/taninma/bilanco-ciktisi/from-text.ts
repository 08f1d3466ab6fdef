import { foldChars } from '../../../text/folding.ts';
import { parseAmount } from '../../../text/number-cell.ts';
import { currentColumnOf } from '../kalemler/current-column.ts';
import { type PrintedItem, type PrintoutReading, readItems } from './reading.ts';

const TITLE = /isletme\s*bilancosu|aktif\s*\(\s*varliklar/;

/** "1-100 Kasa 1.234,56": group, account, name and amount, behind it perhaps that of another period. */
const ITEM_RE = /\d{1,2}-(\d{3})(\D+?)(\(?-?\d[\d.]*,\d{0,2}\)?)(?:[ \t]+(\(?-?\d[\d.]*,\d{0,2}\)?))?/g;

/** Whether the items have the amounts of two periods. */
export const hasTwoColumns = (text: string): boolean =>
  [...text.matchAll(ITEM_RE)].filter(([, , , , second]) => second).length > 1;

function itemsOf(text: string, column: 1 | 2 | null): PrintedItem[] {
  const isSecond = (column ?? currentColumnOf(foldChars(text).split('\n'))) === 2;
  return [...text.matchAll(ITEM_RE)].flatMap(([, code = '', name = '', first, second]) => {
    const amount = parseAmount(isSecond ? (second ?? first) : first);
    return amount && name.trim() ? [{ code, name, amount }] : [];
  });
}

export const bilancoCiktisiMi = (text: string): boolean => TITLE.test(foldChars(text));

/** Without a column the headings tell which of two is read. */
export const parseBilancoCiktisi = (text: string, column: 1 | 2 | null = null): PrintoutReading | null =>
  bilancoCiktisiMi(text) ? readItems(itemsOf(text, column)) : null;
