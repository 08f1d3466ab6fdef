// A building's chart has who paid for which month, its cash book has the same money on the day it came.
import { monthOf } from '../../../../dates/months.ts';
import { sumMinor } from '../../../../money/minor.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { formatInteger, formatMoneyMinor } from '../../../../text/display.ts';
import { SALES_KINDS } from '../../entries.ts';
import { isOfMonthColumn } from '../days/month-ends.ts';
import { type Doubt, whetherToTake } from '../doubts.ts';
import { areDues, haveOnePayer } from '../owed/payer-of-dues.ts';
import type { RecordedDocument } from './duplicates.ts';

/** One of several may be a debt of the year before. */
const FEWEST_ALIKE = 2;
const MOST_NAMED = 5;

const isCharted = ({ description }: RecordedDocument): boolean => isOfMonthColumn(description);
const isOfPayer = (entry: RecordedDocument): boolean =>
  areDues(entry) || /\bkira(?:si|lari)?\b/.test(normalizeImportText(entry.description));
const placeOf = ({ entryDate, amountMinor }: RecordedDocument): string =>
  `${monthOf(entryDate)} ${amountMinor}`;

/** What to ask before dues and rents are added that the book has from the other of the two. */
export function chartedTwiceDoubt(
  added: readonly RecordedDocument[],
  inBook: readonly RecordedDocument[],
): Doubt[] {
  const isReceived = ({ kind }: RecordedDocument) => SALES_KINDS.includes(kind);
  const stored = Map.groupBy(inBook.filter(isReceived), placeOf);
  const again = added.filter(isReceived).filter((entry) => {
    const others = stored.get(placeOf(entry)) ?? [];
    const at = others.findIndex(
      (other) =>
        isCharted(entry) !== isCharted(other) &&
        isOfPayer(isCharted(entry) ? other : entry) &&
        haveOnePayer(entry, other) === true,
    );
    return others.splice(at, at < 0 ? 0 : 1).length > 0;
  });
  // Who has a single tenant is paid one rent a month.
  const paid = (added.some(isCharted) ? inBook : added).filter(
    (entry) => isReceived(entry) && !isCharted(entry) && isOfPayer(entry),
  );
  if (again.length < Math.min(FEWEST_ALIKE, paid.length) || !again.length) return [];
  const names = again.slice(0, MOST_NAMED).map(({ description }) => `“${description}”`);
  return whetherToTake(
    again,
    () =>
      `${formatInteger(again.length)} aidat ya da kira aynı ay, kişi ve tutarla defterde var (toplam ${formatMoneyMinor(sumMinor(again.map(({ amountMinor }) => amountMinor)))}): ${names.join(', ')}${again.length > MOST_NAMED ? ', …' : ''}. Çizelge ile kasa ya da banka dökümündeki aynı para olabilir, iki kez sayılır.`,
  );
}
