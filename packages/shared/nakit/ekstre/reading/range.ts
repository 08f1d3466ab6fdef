import { readDate } from '../../../sheets/list-cells.ts';
import { foldText } from '../../../text/folding.ts';

const DATE = /\d{1,4}[./-]\d{1,2}[./-]\d{1,4}/g;
const TIME = /\d{1,2}:\d{2}(?::\d{2})?/g;
/** Nothing but this parts the days of a range: "01.11.2026 - 30.11.2026". */
const BETWEEN = /^(?:ile|ve|to|(?:bitis|son) tarihi?)?$/;
const LAST_DAY = /\b(?:bitis tarihi|son tarih|donem sonu)\b/;

/** The range for which a list was asked, as the lines above its movements state it; some name only its last day. */
export function statedRange(
  titles: readonly (readonly string[])[],
  { periodStart, periodEnd }: { periodStart: string; periodEnd: string },
): { openingDate: string | null; closingDate: string | null } {
  for (const cells of titles) {
    const text = cells.join(' ').replace(TIME, '');
    const found = [...text.matchAll(DATE)].flatMap((match) => {
      const date = readDate(match[0]);
      return date ? { date, start: match.index, end: match.index + match[0].length } : [];
    });
    for (const [index, { date, start }] of found.entries()) {
      const before = found[index - 1];
      const isRange = before && BETWEEN.test(foldText(text.slice(before.end, start)).trim());
      const [first = '', last = ''] = isRange ? [before.date, date].sort() : ['', ''];
      if (isRange && first <= periodStart && last >= periodEnd)
        return { openingDate: first, closingDate: last };
    }
    const [only, another] = found;
    if (only && !another && only.date >= periodEnd && LAST_DAY.test(foldText(text)))
      return { openingDate: null, closingDate: only.date };
  }
  return { openingDate: null, closingDate: null };
}
