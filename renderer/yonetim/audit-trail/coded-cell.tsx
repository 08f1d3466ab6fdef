import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { hasTableLabel, tableLabel } from '#shared/data/table-labels.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';

/** The kind of record behind a table's name; one without a name for users keeps its code folded away. */
export function KodluHucre({ table }: { table: string | null }) {
  if (!table) return EMPTY_VALUE;
  if (hasTableLabel(table)) return tableLabel(table);
  return (
    <span className="flex items-center gap-2">
      Diğer kayıt
      <Ayrinti baslik="Kod">
        <code>{table}</code>
      </Ayrinti>
    </span>
  );
}
