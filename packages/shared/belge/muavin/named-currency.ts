// In which currency the amounts of a list may be that names one.
import { cellText, type Row } from '../../sheets/sheet.ts';
import { foldText } from '../../text/folding.ts';
import { AMOUNT_FIELDS } from './layout.ts';
import type { RowRules } from './rows.ts';

/** Where a currency is named and no column says that its amounts are lira, they may be in either. */
export function holdsLiraUnproven(headings: Row, { mapping, currency = 'TRY' }: RowRules): boolean {
  if (currency !== 'TRY') return false;
  const amounts = AMOUNT_FIELDS.map((field) => mapping[field]);
  return !headings.some((heading, column) => {
    const words = foldText(cellText(heading));
    return amounts.includes(column)
      ? /\b(tl|try|lira|yerel)\b/.test(words)
      : /\b(doviz\w*|dvz|usd|eur|gbp)\b/.test(words) && /tutar|borc|alacak|bedel|meblag/.test(words);
  });
}
