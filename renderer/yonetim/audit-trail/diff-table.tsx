/*
 * Draws the two sides of a change as a table of paths with the changed rows highlighted.
 * `differences` has already turned both sides into text, so a nested field is one row with a path
 * such as `a.b`; unchanged fields are listed too.
 */
import { PlainTable } from '#kit/table/plain-table.tsx';
import { differences } from './flatten.ts';

/** What a change did to a record, field by field. */
export function DiffTable({ before, after }: { before: unknown; after: unknown }) {
  // Empty when both sides flatten to nothing, as null and an empty object do. The paths are
  // unique, so they can serve as row keys.
  const fields = differences(before, after);
  if (!fields.length) return <p className="text-muted">Bu kayıtta önce / sonra bilgisi yok.</p>;
  return (
    <div className="grid gap-2">
      <PlainTable
        caption="Değişen alanlar"
        headers={['Alan', 'Önce', 'Sonra']}
        className="max-h-[28rem] overflow-y-auto"
      >
        {fields.map(({ path, before: old, after: current, changed }) => (
          <tr
            key={path}
            data-degisti={changed || undefined}
            className={changed ? 'bg-warning-soft' : undefined}
          >
            <th scope="row" className="break-all align-top font-mono text-xs">
              {path}
            </th>
            <td className="break-words align-top">{old}</td>
            <td className="break-words align-top">{current}</td>
          </tr>
        ))}
      </PlainTable>
      <p className="text-muted text-xs">
        Değişen alanlar vurgulanır. Parola, doğrulama anahtarı ve kurtarma kodları "[gizli]" olarak saklanır.
      </p>
    </div>
  );
}
