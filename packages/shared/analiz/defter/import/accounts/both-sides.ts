// Where a list has one column of amounts and no word for their kind, its user tells it for all rows at once. Receipts and
// costs below one another are told apart by their descriptions alone.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText } from '../../../../sheets/sheet.ts';
import { type ExpenseCategory, SALES_KINDS, SPENDING_KINDS } from '../../entries.ts';
import { isOrdinaryCost, namesDues } from '../../ordinary-words.ts';
import { CATEGORY_SYNONYMS, kindNamed, synonymLookup } from '../headings/cells.ts';
import type { ImportedEntry } from '../imported-rows.ts';

const EARNED = /\b(?:satis|hasilat|ciro|gelir)(?:i|lar|lari|ler|leri|imiz)?$/;
const SPENT = /\b(?:alis|alim|gider|masraf|maliyet)(?:i|lar|lari|ler|leri)?$/;
/** Nobody's customers pay for them. */
const COSTS: readonly (ExpenseCategory | null)[] = ['personel', 'sgk', 'enerji_iletisim'];

/** Whoever keeps a book of a business has paid them, whatever stands beside them. */
const WAGES = /\bmaas(?:i|lar|lari)?\b/;

/** On which side a text says that its money was; null where it leaves that open. */
export function sideTold(text: Cell, livesOfDues: boolean): 'received' | 'spent' | null {
  const folded = normalizeImportText(text);
  const kind = kindNamed(text);
  const isEarned = EARNED.test(folded) || (livesOfDues && namesDues(folded));
  if (isEarned && kind && SALES_KINDS.includes(kind)) return 'received';
  const category = synonymLookup(CATEGORY_SYNONYMS, folded);
  const isCost =
    (COSTS.includes(category) || (livesOfDues && category === 'bakim_onarim')) && isOrdinaryCost(folded);
  return isCost || (SPENT.test(folded) && kind && SPENDING_KINDS.includes(kind)) ? 'spent' : null;
}

/** Entries of one kind that say they are of the other side, beside others that say they are of this one. */
export function entriesOfOtherSide(
  entries: readonly ImportedEntry[],
  categoryOf: (entry: ImportedEntry) => Cell,
  livesOfDues: boolean,
): ImportedEntry[] {
  const told = entries.map((entry) => {
    const category = cellText(categoryOf(entry));
    const ofCategory = sideTold(category, livesOfDues);
    return ofCategory
      ? { entry: { ...entry, description: category }, side: ofCategory }
      : { entry, side: sideTold(entry.description, livesOfDues) };
  });
  const isOwn = ({ entry, side }: (typeof told)[number]) =>
    side !== null && (side === 'received' ? SALES_KINDS : SPENDING_KINDS).includes(entry.kind);
  const others = told.flatMap((one) => (one.side && !isOwn(one) ? [one.entry] : []));
  if (told.some(isOwn)) return others;
  return entries.filter(
    ({ kind, description }) => SALES_KINDS.includes(kind) && WAGES.test(normalizeImportText(description)),
  );
}
