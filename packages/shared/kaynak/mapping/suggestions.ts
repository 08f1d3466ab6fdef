// Which of a database's tables and columns most likely play each part. The user has the last word.
import { z } from 'zod';
import {
  nameKey,
  patternsFor,
  ROLE_FIELDS,
  type SuggestedField,
  TABLE_NAME_PATTERNS,
  typeBonus,
} from './patterns.ts';
import type { Candidates, TableRole } from './profile.ts';

/**
 * A null rowEstimate means unknown: suggestTables sorts it like 0 but takes the penalty for an
 * empty table only at exactly 0.
 */
export const discoveredTableSchema = z.object({
  schema: z.string(),
  table: z.string(),
  rowEstimate: z.number().nullable(),
  columns: z.array(z.object({ name: z.string(), dataType: z.string(), nullable: z.boolean() })),
});
export type DiscoveredTable = z.output<typeof discoveredTableSchema>;

export const tableSuggestionSchema = discoveredTableSchema
  .omit({ columns: true })
  .extend({ score: z.int(), reasons: z.array(z.string()) });
export type TableSuggestion = z.output<typeof tableSuggestionSchema>;

const SUGGESTION_LIMIT = 5;
/** From here on a column counts as found. */
const LIKELY = 60;
const FIELD_BONUS = 12;
/**
 * Larger than one FIELD_BONUS, so an empty table with a single fitting column and no name match
 * ends at 12 - 15 = -3. It is still listed, only far down.
 */
const EMPTY_PENALTY = 15;

function matchScore(key: string, pattern: string): number {
  if (key === pattern) return 100;
  if (key.startsWith(pattern) || key.endsWith(pattern)) return 60;
  // Patterns under four characters, such as "kod" or "yil", count only at the start or end of a
  // key; inside longer words they would turn up by chance.
  return pattern.length >= 4 && key.includes(pattern) ? 40 : 0;
}

/**
 * Takes the best single match and doesn't add matches up. The winning pattern is returned too, so
 * that suggestTables can name it as a reason.
 */
export function patternScore(
  key: string,
  patterns: readonly string[],
): { score: number; pattern: string | null } {
  let best = { score: 0, pattern: null as string | null };
  for (const [index, pattern] of patterns.entries()) {
    const match = matchScore(key, pattern);
    // A miss has to stay 0; without the guard the bonus for position alone would give it up to 10
    // points.
    const score = match && match + Math.max(0, 10 - index);
    if (score > best.score) best = { score, pattern };
  }
  return best;
}

/**
 * Keyed by the table object, so the keys go when the table does. They are matched to the columns
 * by index, so a table's columns must not change after the first lookup.
 */
const columnKeys = new WeakMap<DiscoveredTable, string[]>();

/** Every role asks for the same keys again. */
function keysOf(table: DiscoveredTable): string[] {
  const keys = columnKeys.get(table) ?? table.columns.map(({ name }) => nameKey(name));
  columnKeys.set(table, keys);
  return keys;
}

export function suggestColumn(
  table: DiscoveredTable,
  field: SuggestedField,
  candidates: Candidates = {},
  skip: ReadonlySet<string> = new Set(),
) {
  const [patterns, keys] = [patternsFor(field, candidates), keysOf(table)];
  const [best, ...others] = table.columns
    .flatMap(({ name, dataType }, index) => {
      const { score } = patternScore(keys[index] ?? '', patterns);
      // A column whose name doesn't match is dropped before the type bonus, so a fitting type
      // alone proposes nothing.
      return score && !skip.has(name) ? { name, score: score + typeBonus(field, dataType) } : [];
    })
    .sort((a, b) => b.score - a.score || a.name.localeCompare(b.name, 'tr'));
  // The best column is returned however weak it is; callers compare score with LIKELY themselves.
  return {
    field,
    column: best?.name ?? null,
    score: best?.score ?? 0,
    alternatives: others.slice(0, 3).map(({ name }) => name),
  };
}

/** A column serves one field, the earliest that wants it. */
export function suggestFields<Field extends SuggestedField>(
  table: DiscoveredTable | undefined,
  fields: readonly Field[],
): Partial<Record<Field, string>> {
  const found: Partial<Record<Field, string>> = {};
  const used = new Set<string>();
  for (const field of fields) {
    const best = table && suggestColumn(table, field, {}, used);
    // A match inside the name reaches at most 40 + 10 + 8 = 58 and is left out, while one at the
    // start or end has 60 at least. A column passed over here isn't marked as used, so a later
    // field may still take it.
    if (!best?.column || best.score < LIKELY) continue;
    found[field] = best.column;
    used.add(best.column);
  }
  return found;
}

export function suggestTables(
  tables: readonly DiscoveredTable[],
  role: TableRole,
  candidates: Candidates,
): TableSuggestion[] {
  const own = (candidates.tables?.[role] ?? []).map(nameKey).filter(Boolean);
  const patterns = [...own, ...TABLE_NAME_PATTERNS[role]];
  return tables
    .flatMap((found) => {
      const { schema, table, rowEstimate } = found;
      const { score: byName, pattern } = patternScore(nameKey(table), patterns);
      // No skip set is passed, so the fields are judged independently of each other.
      const fields = ROLE_FIELDS[role].filter(
        (field) => suggestColumn(found, field, candidates).score >= LIKELY,
      ).length;
      // A table FISLER scores 100 for lines, being eleventh in the list; four of the five expected
      // columns make it 148, and 133 if it is empty.
      const score = byName + fields * FIELD_BONUS;
      if (!score) return [];
      const empty = rowEstimate === 0;
      // Where a reason doesn't apply, its expression gives null, 0 or false, and the filter keeps
      // just the strings.
      const reasons = [
        pattern && `${own.includes(pattern) ? 'Profil adayı' : 'Ad kalıbı'} "${pattern}" ile eşleşiyor.`,
        fields && `${fields} beklenen sütun bulundu.`,
        empty && 'Tablo boş görünüyor.',
      ].filter((reason) => typeof reason === 'string');
      return { schema, table, rowEstimate, reasons, score: empty ? score - EMPTY_PENALTY : score };
    })
    .sort(
      (a, b) =>
        b.score - a.score ||
        (b.rowEstimate ?? 0) - (a.rowEstimate ?? 0) ||
        a.table.localeCompare(b.table, 'tr'),
    )
    .slice(0, SUGGESTION_LIMIT);
}

export function suggestAll(
  tables: readonly DiscoveredTable[],
  candidates: Candidates,
): Record<TableRole, TableSuggestion[]> {
  // Roles are judged separately, so one table can be proposed for several of them.
  const of = (role: TableRole) => suggestTables(tables, role, candidates);
  return {
    accounts: of('accounts'),
    lines: of('lines'),
    header: of('header'),
    customers: of('customers'),
    customerMoves: of('customerMoves'),
    period: of('period'),
    company: of('company'),
  };
}
