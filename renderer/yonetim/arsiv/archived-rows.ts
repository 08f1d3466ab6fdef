import type { FilterValues } from '#kit/page/filter-bar.tsx';
import type { ArchivedCompanyRow, ArchivedPeriodRow } from '#shared/contracts/yonetim/arsiv.ts';
import { formatInteger } from '#shared/text/display.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';

export type ArchivedRow = ArchivedCompanyRow | ArchivedPeriodRow;

const NAMED_KINDS = 3;

/** Keeps the rows that the address asks for; `fieldsOf` names what the search looks through. */
export function filterArchived<Row extends ArchivedRow>(
  rows: readonly Row[],
  { ara, durum }: FilterValues,
  fieldsOf: (row: Row) => readonly (string | null)[],
): Row[] {
  const sought = typeof ara === 'string' ? normalizeForSearch(ara) : '';
  return rows.filter(
    (row) =>
      (durum === 'bos' ? row.deletable : durum === 'dolu' ? !row.deletable : true) &&
      normalizeForSearch(fieldsOf(row).join(' ')).includes(sought),
  );
}

/** "15 kayıt: Mizan: 12, Analiz: 3". */
export function linkedSummary({ recordCount, tables }: Pick<ArchivedRow, 'recordCount' | 'tables'>): string {
  if (!recordCount) return 'Bağlı kayıt yok';
  const byLabel = new Map<string, number>();
  for (const { label, count } of tables) byLabel.set(label, (byLabel.get(label) ?? 0) + count);
  const kinds = [...byLabel].sort(([, a], [, b]) => b - a);
  const named = kinds.slice(0, NAMED_KINDS).map(([label, count]) => `${label}: ${formatInteger(count)}`);
  const further = kinds.length - named.length;
  return `${formatInteger(recordCount)} kayıt: ${named.join(', ')}${further > 0 ? ` (+${formatInteger(further)} kayıt türü daha)` : ''}`;
}

/** Why the record can't be deleted for good; null for an empty one. */
export const deleteRefusal = ({ deletable, notDeletableReason }: ArchivedRow): string | null =>
  deletable ? null : (notDeletableReason ?? 'Bağlı kayıt var; kalıcı silinemez, arşivde kalır.');

/** Parts the ticked rows into those that will be deleted and those that stay. */
export function planPermanentDelete<Row extends ArchivedRow>(selected: readonly Row[]) {
  return {
    deletable: selected.filter(({ deletable }) => deletable),
    blocked: selected.flatMap((row) => {
      const reason = deleteRefusal(row);
      return reason === null ? [] : [{ row, reason }];
    }),
  };
}
