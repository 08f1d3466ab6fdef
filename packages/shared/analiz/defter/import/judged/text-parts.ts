// On a day's page the text beside “Hal alışı” and “Diğer gider” tells for what the other cost was: “Hal alışı” says it itself.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { BOOK_ENTRY_KIND_DEFS, SPENDING_KINDS } from '../../entries.ts';
import { withPlaces } from '../doubts.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import type { BookList } from '../list/book-list.ts';
import { partsOf } from '../rows/parted-entries.ts';
import type { CountedList } from './counted-list.ts';
import { entryMoneyOf } from './entry-money.ts';

/** "Gider", "Diğer gider", "Masraflar" */
const LEAVES_OPEN =
  /^(?:(?:diger|genel|cesitli|muhtelif|gunluk) )?(?:gider|masraf|harcama|odeme)(?:i|ler|lar|leri|lari)?$|^diger$/;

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
