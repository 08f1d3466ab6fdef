// What the books of two years count twice at their turn: money of December whose document is January's, and a document that both
// years' lists have.
import { addDays } from '../../../../dates/iso-date.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { formatDateTR } from '../../../../text/dates.ts';
import { formatMoneyMinor } from '../../../../text/display.ts';
import { firmWords } from '../../../../text/party-key.ts';
import { SALES_KINDS } from '../../entries.ts';
import { calledOf, findRepeatedOfList, keptOf, numberOf, type RecordedDocument } from './duplicates.ts';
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
const owedOf = (document: RecordedDocument): number[] => {
  const whole = document.amountMinor + document.vatMinor;
  return [whole, whole - keptOf(document)];
};

/** The money of one year's last days that names whom the next year's documents name, and comes to one of them. */
function paidBeforeTurn<Entry extends OwedDocument>(
  before: readonly Entry[],
  after: readonly Entry[],
): Both<Entry>[] {
  const documents = after.filter(({ vatMinor, collected }) => vatMinor > 0 && collected);
  const taken = new Set<Entry>();
  return before.flatMap((money) => {
    if (money.vatMinor || money.withholdingMinor || money.amountMinor <= 0) return [];
    const words = normalizeImportText(`${money.counterparty ?? ''} ${money.description}`).split(' ');
    const isPaid = (document: Entry) => {
      const party = firmWords(document.counterparty ?? null);
      return (
        isSales(document) === isSales(money) &&
        party.length > 0 &&
        party.every((word) => words.includes(word)) &&
        owedOf(document).includes(money.amountMinor)
      );
    };
    const document = documents.find(
      (one) =>
        !taken.has(one) && one.entryDate <= addDays(money.entryDate, DAYS_UNTIL_DOCUMENT) && isPaid(one),
    );
    // What the same year has billed him as well may be what he paid.
    if (!document || before.some((one) => one.vatMinor > 0 && isPaid(one))) return [];
    taken.add(document);
    return [{ before: money, after: document }];
  });
}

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
  const again = findRepeatedOfList(after.filter(numberOf), before).flatMap(({ known, stored }) =>
    known[0] && stored[0] ? [{ before: stored[0], after: known[0] }] : [],
  );
  const paid = paidBeforeTurn(before, after);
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
  ];
}
