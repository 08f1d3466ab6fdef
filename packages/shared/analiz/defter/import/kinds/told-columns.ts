// What a list's user has told of its columns holds against all that their figures prove.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { type BookEntryKind, SALES_KINDS } from '../../entries.ts';
import { CATEGORY_SYNONYMS, kindNamed, synonymLookup } from '../headings/cells.ts';
import { ownNameOf, sideSaid } from '../headings/said-columns.ts';
import { isAdded, isPlain, type KindColumn } from './kind-column.ts';
import { RETURNED } from './words.ts';

const isOn = (kind: BookEntryKind | null, side: 'gelir' | 'gider'): boolean =>
  kind !== null && SALES_KINDS.includes(kind) === (side === 'gelir');

/** "İade" lowers the other sales, and where nothing was sold the other purchases. */
function isReturnAmong(name: string, side: 'gelir' | 'gider', sides: readonly (string | null)[]): boolean {
  if (!RETURNED.test(normalizeImportText(name)) || sides.filter((one) => one === side).length < 2)
    return false;
  const named = kindNamed(name);
  return named ? isOn(named, side) : side === 'gelir' || !sides.includes('gelir');
}

export function withColumnsTold(headings: Row, found: readonly KindColumn[]): readonly KindColumn[] {
  const sides = headings.map(sideSaid);
  const told = headings.flatMap((cell = null, column): KindColumn[] => {
    const side = sideSaid(cell);
    if (!side) return [];
    const name = ownNameOf(cell);
    const named = kindNamed(name);
    const kind = isOn(named, side) ? named : side;
    const category = side === 'gider' ? synonymLookup(CATEGORY_SYNONYMS, name) : null;
    const isReturned = isReturnAmong(name, side, sides) && { isReturned: true as const };
    return [{ column, heading: cellText(cell), kind, category, ...isReturned }];
  });
  // What was added of them would count once more.
  const others = found.filter((one) => !isAdded(one) && told.every(({ column }) => column !== one.column));
  return told.length ? [...others, ...told].sort((a, b) => a.column - b.column) : found;
}

/** Its user has told no more than the side: what its rows are, the list's kind tells. */
export function isSideTold(one: KindColumn): boolean {
  const heading = ownNameOf(one.heading);
  return (
    one.kind !== null &&
    one.kind === sideSaid(one.heading) &&
    (kindNamed(heading) === null || isPlain({ ...one, heading }))
  );
}
