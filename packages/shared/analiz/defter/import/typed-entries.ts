// What a user has typed comes again with his client's list, often some days apart and in other words. The sum tells it, where
// no other entry near it has the same.
import { daysBetween } from '../../../dates/iso-date.ts';
import { monthOf } from '../../../dates/months.ts';
import { normalizeImportText } from '../../../sheets/list-cells.ts';
import { formatDateTR } from '../../../text/dates.ts';
import { formatMoneyMinor } from '../../../text/display.ts';
import { mayBeOneFirm, partyKey, sharesWord } from '../../../text/party-key.ts';
import { type BookEntrySource, SALES_KINDS } from '../entries.ts';
import { namesIn } from '../ordinary-words.ts';
import { CATEGORY_SYNONYMS, synonymLookup } from './cells.ts';
import { contentOf, numberOf, type RecordedDocument, type RepeatedDocument } from './duplicates.ts';

export interface StoredEntry extends RecordedDocument {
  source: BookEntrySource;
  expenseCategory: string | null;
}

/** A row of a list, and what the book has of it. */
export interface Again<Row> {
  row: Row;
  stored: RecordedDocument;
}

/** A sum that comes again within these days is a habit: equal takings, fuel, the fees of a practice. */
const HABIT_DAYS = 14;
const MONTH_DAYS = 31;
/** Round sums are equal by chance. */
const ROUND_MINOR = 100_00;
const ROUND_DAYS = 7;

const isRound = ({ amountMinor }: RecordedDocument): boolean => amountMinor % ROUND_MINOR === 0;
const apart = (one: RecordedDocument, other: RecordedDocument): number =>
  Math.abs(daysBetween(one.entryDate, other.entryDate) ?? Infinity);

/** Its amount, and what was paid of it. */
const sumsOf = ({ kind, amountMinor, vatMinor, withholdingMinor = 0 }: RecordedDocument): string[] =>
  [...new Set([amountMinor, amountMinor + vatMinor - withholdingMinor])].map(
    (sum) => `${SALES_KINDS.includes(kind)} ${sum}`,
  );

function bySum<Row extends RecordedDocument>(rows: Iterable<Row>) {
  const found = Map.groupBy(
    [...rows].flatMap((row) => sumsOf(row).map((sum) => ({ row, sum }))),
    ({ sum }) => sum,
  );
  return (like: RecordedDocument): Row[] => [
    ...new Set(sumsOf(like).flatMap((sum) => found.get(sum)?.map(({ row }) => row) ?? [])),
  ];
}

/** Two numbers are two invoices, unless one is the end of the other. */
function areTwoInvoices(one: RecordedDocument, other: RecordedDocument): boolean {
  const [a, b] = [numberOf(one), numberOf(other)];
  return a !== '' && b !== '' && !a.endsWith(b) && !b.endsWith(a);
}

const categoryOf = ({ expenseCategory, description }: RecordedDocument & Partial<StoredEntry>) =>
  expenseCategory ?? synonymLookup(CATEGORY_SYNONYMS, description) ?? 'diger';
const isOneKind = (one: RecordedDocument, other: RecordedDocument): boolean =>
  categoryOf(one) !== 'diger' && categoryOf(one) === categoryOf(other);

/** "Moda kirası" and "Kadıköy kirası", "Ali maaş" and "Veli maaş". */
function areTwoOfOneKind(one: RecordedDocument, other: RecordedDocument): boolean {
  const [names, others] = [one, other].map(({ description }) => namesIn(normalizeImportText(description)));
  return (
    names !== undefined &&
    others !== undefined &&
    names.length > 0 &&
    others.length > 0 &&
    !names.some((name) => others.includes(name)) &&
    isOneKind(one, other)
  );
}

type Evidence = 'same' | 'perhaps' | null;

/** What two entries of one sum are, as far as they tell it themselves. */
function evidenceOf(row: RecordedDocument, stored: StoredEntry): Evidence {
  const [one, other] = [row.counterparty ?? '', stored.counterparty ?? ''];
  const areNamed = partyKey(one) !== '' && partyKey(other) !== '';
  const isOneFirm = areNamed && mayBeOneFirm(one, other);
  if (areNamed && !isOneFirm && !sharesWord(one, other)) return null;
  if (areTwoInvoices(row, stored) || areTwoOfOneKind(row, stored)) return null;
  const isOneMonth = monthOf(row.entryDate) === monthOf(stored.entryDate);
  const days = apart(row, stored);
  if (days > (isRound(row) ? ROUND_DAYS : HABIT_DAYS)) return isOneMonth && !isRound(row) ? 'perhaps' : null;
  if (isOneFirm || (!areNamed && (!isRound(row) || (days === 0 && isOneKind(row, stored)))))
    // January's rent may be paid late, and what the list parts as VAT isn't in the book.
    return isOneMonth && row.vatMinor <= stored.vatMinor ? 'same' : 'perhaps';
  return !isRound(row) || isOneKind(row, stored) ? 'perhaps' : null;
}

/** The typed entries that no row is known to repeat. */
function untoldOf(inBook: readonly StoredEntry[], known: ReadonlySet<RecordedDocument>): Set<StoredEntry> {
  const open = new Set(inBook);
  const alike = bySum(inBook);
  for (const row of known) {
    const own = alike(row).filter((entry) => open.has(entry));
    const same =
      own.find((entry) => contentOf(entry) === contentOf(row)) ??
      own.find((entry) => numberOf(entry) !== '' && numberOf(entry) === numberOf(row)) ??
      own.find((entry) => entry.entryDate === row.entryDate);
    if (same) open.delete(same);
  }
  return new Set([...open].filter(({ source }) => source === 'elle'));
}

/** The rows that record what was typed, and those that may; `known` are the rows that the book has as they are. */
export function findTyped<Row extends RecordedDocument>(
  rows: readonly Row[],
  inBook: readonly StoredEntry[],
  known: ReadonlySet<RecordedDocument>,
): Record<'same' | 'perhaps', Again<Row>[]> {
  const untold = untoldOf(inBook, known);
  const found: Record<'same' | 'perhaps', Again<Row>[]> = { same: [], perhaps: [] };
  if (!untold.size) return found;
  const [typed, listed, written] = [bySum(untold), bySum(rows), bySum(inBook)];
  const isHabit = (row: Row, stored: StoredEntry) => {
    const within = apart(row, stored) > HABIT_DAYS ? MONTH_DAYS : HABIT_DAYS;
    return [...listed(row), ...written(row)].some((other) => {
      const days = [apart(other, row), apart(other, stored)];
      return !days.includes(0) && Math.min(...days) <= within;
    });
  };
  const pairs = rows
    .filter((row) => !known.has(row))
    .flatMap((row) =>
      typed(row).flatMap((stored) => {
        const evidence = evidenceOf(row, stored);
        const days = apart(row, stored);
        return evidence && (days === 0 || !isHabit(row, stored)) ? [{ row, stored, evidence, days }] : [];
      }),
    )
    .sort((a, b) => Number(b.evidence === 'same') - Number(a.evidence === 'same') || a.days - b.days);
  const paired = new Set<RecordedDocument>();
  for (const { row, stored, evidence } of pairs) {
    if (paired.has(row) || paired.has(stored)) continue;
    paired.add(row).add(stored);
    found[evidence].push({ row, stored });
  }
  return found;
}

/** Named by both, since their days and words differ. */
export function typedBefore<Row extends RecordedDocument>({
  row,
  stored,
}: Again<Row>): RepeatedDocument<Row> {
  const tell = ({ entryDate, description }: RecordedDocument) => `${formatDateTR(entryDate)} ${description}`;
  const documentNo = `${tell(row)} · ${formatMoneyMinor(row.amountMinor)} (defterde ${tell(stored)})`;
  return { documentNo, rows: [row], existing: true, known: [row], stored: [] };
}
