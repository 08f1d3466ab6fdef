// On a day's page the text beside “Hal alışı” and “Diğer gider” tells for what the other cost was: “Hal alışı” says it itself.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { BOOK_ENTRY_KIND_DEFS, SPENDING_KINDS } from '../../entries.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { withPlaces } from '../doubts.ts';
import { ownNameOf } from '../headings/said-columns.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import { isAdded, isIncome } from '../kinds/kind-column.ts';
import { nounOf } from '../kinds/vat-remarks.ts';
import { NAMED_COST, OWN_PRICE } from '../kinds/words.ts';
import { type BookList, isOfCosts } from '../list/book-list.ts';
import { SAYS_WHAT } from '../list/told-by-cells.ts';
import { tellsPlace } from '../list/whose-text.ts';
import { partsOf } from '../rows/parted-entries.ts';
import type { CountedList } from './counted-list.ts';
import { entryMoneyOf } from './entry-money.ts';

/** "Gider", "Diğer gider", "Masraflar" */
const LEAVES_OPEN =
  /^(?:(?:diger|genel|cesitli|muhtelif|gunluk) )?(?:gider|masraf|harcama|odeme)(?:i|ler|lar|leri|lari)?$|^diger$/;

const saysWhat = (cost: string): boolean =>
  !LEAVES_OPEN.test(cost) && (NAMED_COST.test(cost) || isOrdinaryCost(cost));

/**
 * Whether the text beside a fee and what the job cost tells the job alone: "Ziyaret" beside "Ücret", or any beside "Yol gideri",
 * which says itself what was paid.
 */
export function tellsJob({ headings, mapping, kinds }: BookList): boolean {
  const { description = -1, amount = -1, expenseAmount = -1 } = mapping;
  const text = headings[description] ?? null;
  const [fees = [], costs = []] = [amount, expenseAmount].map((column, side) => {
    const own = kinds.filter((one) => !isAdded(one) && isIncome(one) === !side);
    return (own.length ? own.map(({ heading }) => heading) : [headings[column] ?? null]).map((heading) =>
      nounOf(ownNameOf(heading)),
    );
  });
  const headed = normalizeImportText(text);
  if (isOfCosts(text)) return false;
  const isHeadedByJob = /^(?:yapilan|verilen)\b/.test(headed) || !SAYS_WHAT.test(headed);
  return (
    tellsPlace(text) || costs.every(saysWhat) || (isHeadedByJob && fees.every((fee) => OWN_PRICE.test(fee)))
  );
}

/** A row's costs, each by what it is told to be for. */
function toldApart(list: BookList, entry: ImportedEntry): ImportedEntry[] {
  const { description, kind } = entry;
  if (!SPENDING_KINDS.includes(kind) || description === BOOK_ENTRY_KIND_DEFS[kind].label) return [entry];
  const parts = withPlaces(partsOf(list, entry));
  const columnOf = (part: ImportedEntry) => part.description.slice(`${description} · `.length);
  const open = parts.filter((part) => LEAVES_OPEN.test(normalizeImportText(columnOf(part))));
  return parts.length > 1 && open.length === 1
    ? parts.map((part) => ({ ...part, description: open.includes(part) ? description : columnOf(part) }))
    : [entry];
}

/** The list as its entries are judged: who leaves one cost of a day out keeps the others. */
export function judgedApart(counted: CountedList): CountedList {
  const { list, names, returned, told } = counted;
  const entries = counted.entries.flatMap((entry) =>
    told.maybePayments.has(entry) || told.inGross.has(entry) ? entry : toldApart(list, entry),
  );
  return entries.length === counted.entries.length
    ? counted
    : { ...counted, entries, money: entryMoneyOf(list, entries, names, returned) };
}
