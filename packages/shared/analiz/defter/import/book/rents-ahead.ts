// A tenant who pays the next month's rent on the last days of a month: the bank's money stands in the book, and the next list of
// rents has the same rent.
import { addDays } from '../../../../dates/iso-date.ts';
import { addMonths, monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { formatDateTR } from '../../../../text/dates.ts';
import { formatInteger, formatMoneyMinor } from '../../../../text/display.ts';
import { SALES_KINDS } from '../../entries.ts';
import { namesDues } from '../../ordinary-words.ts';
import { type Doubt, whetherToTake } from '../doubts.ts';
import { haveOnePayer } from '../owed/payer-of-dues.ts';
import { calledOf, type RecordedDocument } from './duplicates.ts';

export interface PaidAhead<Entry> {
  rent: Entry;
  money: Entry;
}

const DAYS_AHEAD = 15;
const fileOf = ({ sourceRef }: RecordedDocument): string => sourceRef?.split(', satır ')[0] ?? '';
const isRent = ({ description }: RecordedDocument): boolean =>
  /\bkira/.test(normalizeImportText(description));
const isOwed = (entry: RecordedDocument): boolean =>
  isRent(entry) || namesDues(normalizeImportText(entry.description));

/**
 * The rents and dues that another list's money has paid ahead. Whoever's own month stands in the book, too, has paid it
 * otherwise: what came beside it late in that month is the next one's.
 */
export function rentsPaidAhead<Entry extends RecordedDocument>(
  rents: readonly Entry[],
  inBook: readonly Entry[],
): PaidAhead<Entry>[] {
  const isIncome = ({ kind, vatMinor, amountMinor }: Entry) =>
    SALES_KINDS.includes(kind) && !vatMinor && amountMinor > 0;
  const bySum = Map.groupBy(inBook.filter(isIncome), ({ amountMinor }) => amountMinor);
  const taken = new Set<Entry>();
  return rents
    .filter((rent) => isIncome(rent) && isOwed(rent))
    .flatMap((rent) => {
      const before = addMonths(monthOf(rent.entryDate), -1);
      const ofPayer = (bySum.get(rent.amountMinor) ?? []).filter(
        (entry) => monthOf(entry.entryDate) === before && haveOnePayer(rent, entry) === true,
      );
      const money = ofPayer.find(
        (entry) =>
          !taken.has(entry) &&
          fileOf(entry) !== fileOf(rent) &&
          entry.entryDate >= addDays(rent.entryDate, -DAYS_AHEAD) &&
          ofPayer.some((own) => own !== entry && fileOf(own) !== fileOf(entry) && isOwed(own)),
      );
      if (!money) return [];
      taken.add(money);
      return [{ rent, money }];
    });
}

/** Whether rents were paid before the year that they are for: they are earned in that one (GVK md. 72), dues when they come. */
export const isOfNextYear = ({ rent, money }: PaidAhead<RecordedDocument>): boolean =>
  isRent(rent) && rent.entryDate.slice(0, 4) !== money.entryDate.slice(0, 4);

export const RENT_OF_NEXT_YEAR =
  'Peşin alınan kira ilgili olduğu yılın geliridir (GVK md. 72): aynı paraysa önceki yılın defterindeki kaydı Kayıtlar sekmesinde iptal edin.';

const tell = (entry: RecordedDocument): string =>
  `“${calledOf(entry)}” (${formatDateTR(entry.entryDate)}, ${formatMoneyMinor(entry.amountMinor)})`;

export function rentsAheadDoubts<Entry extends RecordedDocument>(
  pairs: readonly PaidAhead<Entry>[],
): Doubt[] {
  const textOf = (some: readonly PaidAhead<Entry>[]) =>
    `${formatInteger(some.length)} kaydın parası önceki ayın sonunda gelmiş ve defterde sayılmış görünüyor: ${some.map(({ rent, money }) => `${tell(rent)}, defterde ${tell(money)}`).join('; ')}. Aynı para iki kez sayılır.`;
  const [ofYear, ofTurn] = [pairs.filter((pair) => !isOfNextYear(pair)), pairs.filter(isOfNextYear)];
  return [
    ...whetherToTake(
      ofYear.map(({ rent }) => rent),
      () => textOf(ofYear),
    ),
    ...(ofTurn.length ? [{ text: `${textOf(ofTurn)} ${RENT_OF_NEXT_YEAR}`, rows: [], parts: [] }] : []),
  ];
}
