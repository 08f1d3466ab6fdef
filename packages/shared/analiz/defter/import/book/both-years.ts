// What the books of two years count twice at their turn: money of December whose document is January's, and a document that both
// years' lists have.
import { addDays, daysBetween } from '../../../../dates/iso-date.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { formatDateTR } from '../../../../text/dates.ts';
import { formatMoneyMinor } from '../../../../text/display.ts';
import { firmWords } from '../../../../text/party-key.ts';
import { SALES_KINDS } from '../../entries.ts';
import { calledOf, findRepeatedOfList, LONG_NUMBER, numberOf, type RecordedDocument } from './duplicates.ts';
import { isOfNextYear, RENT_OF_NEXT_YEAR, rentsPaidAhead } from './rents-ahead.ts';
import { sumsOwed } from './sums-owed.ts';
import { FEE_PAID_BEFORE } from './two-lists.ts';

/** Whoever pays first gets his document within weeks. */
const DAYS_UNTIL_DOCUMENT = 20;
const MOST_NAMED = 5;

interface Both<Entry> {
  before: Entry;
  after: Entry;
}

interface OwedDocument extends RecordedDocument {
  /** Whether a fee was paid when its receipt was written. */
  collected: boolean;
}

const isSales = ({ kind }: RecordedDocument): boolean => SALES_KINDS.includes(kind);

/** By what is to be paid of them: an invoice has an entry for each of its rates. */
function documentsBySum<Entry extends OwedDocument>(entries: readonly Entry[]) {
  const taxed = entries.filter(({ vatMinor, collected }) => vatMinor > 0 && collected);
  const documents = Map.groupBy(taxed, (entry) =>
    [entry.entryDate, isSales(entry), entry.counterparty, numberOf(entry) || entry.description].join(' '),
  );
  return Map.groupBy(
    [...documents.values()].flatMap((rates) => {
      const [first] = rates;
      const { wholeMinor, paidOutMinor } = sumsOwed(rates);
      const owed = new Set([wholeMinor, paidOutMinor]);
      return first ? Array.from(owed, (minor) => ({ first, rates, key: `${isSales(first)} ${minor}` })) : [];
    }),
    ({ key }) => key,
  );
}

const SHORTEST = 4;
const MOST_OF_NAME = 2;

/** "BAUHAUS İSTANBUL" has paid "Bauhaus Yapı Market", but of a person the whole name has to be there. */
function isNamedBy(money: RecordedDocument, { counterparty = null }: RecordedDocument): boolean {
  const party = firmWords(counterparty);
  const words = normalizeImportText(`${money.counterparty ?? ''} ${money.description}`).split(' ');
  const [first = ''] = party;
  return (
    party.length > 0 &&
    (party.every((word) => words.includes(word)) ||
      (party.length > MOST_OF_NAME && first.length >= SHORTEST && words.includes(first)))
  );
}

interface PaidBefore<Entry> extends Both<Entry> {
  /** All that the document has. */
  rates: readonly Entry[];
}

/** The money that names whom a document of the next weeks names, and comes to it, unless an earlier one was as much. */
export function paidBeforeDocument<Entry extends OwedDocument>(
  written: readonly Entry[],
  added: readonly Entry[],
): PaidBefore<Entry>[] {
  const [documents, earlier] = [documentsBySum(added), documentsBySum(written)];
  const taken = new Set<Entry>();
  return written.flatMap((money) => {
    if (money.vatMinor || money.withholdingMinor || money.amountMinor <= 0) return [];
    const key = `${isSales(money)} ${money.amountMinor}`;
    const document = documents
      .get(key)
      ?.find(
        ({ first }) =>
          !taken.has(first) &&
          first.entryDate > money.entryDate &&
          first.entryDate <= addDays(money.entryDate, DAYS_UNTIL_DOCUMENT) &&
          isNamedBy(money, first),
      );
    const isOfEarlier = earlier
      .get(key)
      ?.some(({ first }) => first.entryDate <= money.entryDate && isNamedBy(money, first));
    if (!document || isOfEarlier) return [];
    taken.add(document.first);
    return [{ before: money, after: document.first, rates: document.rates }];
  });
}

/** Numbers that a provider has for his customer come each month. */
const DAYS_OF_ONE = 25;

/** An invoice of December may come again in January's list, with the day on which it arrived. */
export const numberedAgain = <Row extends RecordedDocument, Stored extends RecordedDocument>(
  rows: readonly Row[],
  ofOtherYears: readonly Stored[],
): { row: Row; stored: RecordedDocument }[] =>
  findRepeatedOfList(rows.filter(numberOf), ofOtherYears).flatMap(({ known, stored }) =>
    known.flatMap((row, at) => {
      const other = stored[at] ?? stored[0];
      const days = other ? Math.abs(daysBetween(row.entryDate, other.entryDate) ?? 0) : 0;
      return other && (LONG_NUMBER.test(numberOf(row)) || days < DAYS_OF_ONE) ? { row, stored: other } : [];
    }),
  );

const tell = (entry: RecordedDocument): string =>
  `${formatDateTR(entry.entryDate)} ${calledOf(entry)} (${formatMoneyMinor(entry.amountMinor)})`;

function noteOf(pairs: readonly Both<RecordedDocument>[], what: string, answer: string): string[] {
  const names = pairs.slice(0, MOST_NAMED).map(({ before, after }) => `${tell(before)} ile ${tell(after)}`);
  return pairs.length
    ? [
        `${what} iki yılın defterinde de sayılmış görünüyor: ${names.join('; ')}${pairs.length > MOST_NAMED ? `; ve ${pairs.length - MOST_NAMED} kayıt daha` : ''}. ${answer}`,
      ]
    : [];
}

/** What to say of a year's summary, by the entries next to its first or last day on both sides. */
export function bothYearsNote<Entry extends OwedDocument>(
  before: readonly Entry[],
  after: readonly Entry[],
  livesOfFees: boolean,
): string[] {
  if (!before.length || !after.length) return [];
  const again = numberedAgain(after, before).map(({ row, stored }) => ({ before: stored, after: row }));
  const paid = paidBeforeDocument(before, after);
  const isFee = ({ before: money }: Both<Entry>) => livesOfFees && isSales(money);
  return [
    ...noteOf(
      again,
      'Aynı numaralı belge',
      'Belge kendi tarihinin yılında bir kez sayılır: ötekini o yılın Kayıtlar sekmesinde iptal edin.',
    ),
    ...noteOf(
      paid.filter((pair) => !isFee(pair)),
      'Aynı para',
      'Belgesi sonraki yılın olan gelir ve gider o yılındır: ikisi aynıysa önceki yılın kaydını Kayıtlar sekmesinde iptal edin.',
    ),
    ...noteOf(paid.filter(isFee), 'Aynı ücret', FEE_PAID_BEFORE),
    ...noteOf(
      rentsPaidAhead(after, before)
        .filter(isOfNextYear)
        .map(({ rent, money }) => ({ before: money, after: rent })),
      'Aynı kira',
      RENT_OF_NEXT_YEAR,
    ),
  ];
}
