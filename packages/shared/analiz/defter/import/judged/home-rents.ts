// A landlord's name doesn't tell whether the shop or its owner's home is rented from him. A shop has one rent a month: who pays two
// is asked about them, once, and so is he whose trade needs no place at all.
import { addMonths, monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import type { BookType } from '../../../../sirket/companies/book-types.ts';
import { isOfBusinessPlace, isRentOfPlace } from '../../landlords-costs.ts';
import { HOW_PAID, namesIn } from '../../ordinary-words.ts';
import type { ListedEntry } from '../book/listed-entries.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import type { BookList } from '../list/book-list.ts';
import { WITHHELD_SHARES } from '../withheld/withheld-tax.ts';

/** By their NACE codes who works at his customers', on the road, at markets or through others' shops on the internet. */
const NEEDS_NO_PLACE = /^(?:43|49[34]|532|478|479|812|813)/;

/** The self-employed deduct the whole rent of the home in which they work (GVK md. 68/1). */
export const needsNoPlace = (naceCode: string | null | undefined, bookType: BookType): boolean =>
  bookType !== 'serbest_meslek' && NEEDS_NO_PLACE.test(naceCode?.replace(/\D/g, '') ?? '');

interface Rent {
  month: string;
  names: string[];
  amountMinor: number;
  isOfShop: boolean;
  isOfOtherList: boolean;
  /** When the book got it; nothing yet of the list that is read. */
  writtenAt: string | null;
}

type Paid = Pick<
  ImportedEntry,
  'entryDate' | 'description' | 'counterparty' | 'amountMinor' | 'withholdingMinor'
>;

export const isPlacesRent = ({ description }: Pick<Paid, 'description'>): boolean =>
  isRentOfPlace(normalizeImportText(description));

/** Whom it was paid to, as far as its words tell. */
const namesOf = ({ description, counterparty }: Pick<Paid, 'description' | 'counterparty'>): string[] =>
  namesIn(normalizeImportText(`${description} ${counterparty ?? ''}`)).filter((word) => !HOW_PAID.test(word));

/** "Kira", "Ekim kirası": next month only its sum tells it from the shop's. */
export const isNamelessRent = (paid: Pick<Paid, 'description' | 'counterparty'>): boolean =>
  isPlacesRent(paid) && !namesOf(paid).length;

function rentOf(paid: Paid, writtenAt: string | null, isOfOtherList: boolean): Rent {
  return {
    month: monthOf(paid.entryDate),
    names: namesOf(paid),
    amountMinor: paid.amountMinor,
    isOfShop: paid.withholdingMinor > 0 || isOfBusinessPlace(paid.description),
    isOfOtherList,
    writtenAt,
  };
}

/** A bank has what is left of a rent once its tax was withheld. */
const isOneSum = (one: number, other: number): boolean =>
  one === other ||
  WITHHELD_SHARES.some(
    (share) => Math.round(Math.max(one, other) * (1 - Number(share))) === Math.min(one, other),
  );

function isOneRent(one: Rent, other: Rent): boolean {
  const [short, long] = one.names.length < other.names.length ? [one, other] : [other, one];
  if (short.names.length) {
    if (short.names.every((name) => long.names.includes(name))) return true;
    // Two landlords may ask for the same.
    if (one.isOfOtherList === other.isOfOtherList) return false;
  }
  return isOneSum(one.amountMinor, other.amountMinor);
}

/** Of what an owner's account paid, the rents that may be those of his home. */
export function homeRentsIn(
  { rents = [], ofSameList, refused = [], naceCode, bookType }: BookList,
  paid: readonly ImportedEntry[],
): ImportedEntry[] {
  const own = paid.filter(isPlacesRent).map((entry) => ({ entry, rent: rentOf(entry, null, false) }));
  const booked = rents.map((entry: ListedEntry) =>
    rentOf(entry, entry.createdAt ?? '', !ofSameList?.has(entry)),
  );
  const all = [...booked, ...own.map(({ rent }) => rent)];
  const hasAnother = (rent: Rent) =>
    needsNoPlace(naceCode, bookType) ||
    all.some(
      (other) =>
        other !== rent &&
        !isOneRent(other, rent) &&
        (rent.writtenAt === null || (other.writtenAt !== null && other.writtenAt <= rent.writtenAt)) &&
        // A list of costs may come after the bank's.
        (other.month === rent.month || (other.isOfOtherList && addMonths(other.month, 1) === rent.month)),
    );
  const wasAsked = refused.some((one) => one.kind === 'gider' && !one.isPayment && isPlacesRent(one));
  const isKnown = (rent: Rent) =>
    booked.some(
      (other) =>
        isOneRent(other, rent) && (other.isOfShop || other.isOfOtherList || wasAsked || hasAnother(other)),
    );
  return own.flatMap(({ entry, rent }) =>
    !rent.isOfShop && hasAnother(rent) && !isKnown(rent) ? entry : [],
  );
}
