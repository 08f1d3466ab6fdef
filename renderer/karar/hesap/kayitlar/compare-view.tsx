/*
 * Shows saved calculations side by side, one column for each record the query returns. The caller
 * hands over the ids; the query answers with the records, the input rows and the result rows, and
 * this view only lays them out. Inputs come first as ready texts, then results, which pass through
 * `figureDisplay` for their format and currency. Nothing is computed here, and closing is left to
 * the caller through `onClose`.
 */
import { X } from 'lucide-react';
import { Figure } from '#kit/figures/figure.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { HESAP_KIND_LABELS } from '#shared/karar/hesap/kinds.ts';
import { formatDate } from '#shared/text/dates.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { CardSection, Notice } from '../../form/fields.tsx';
import { figureDisplay } from '../sonuc/result-view.tsx';

export function CompareView({ ids, onClose }: { ids: string[]; onClose(): void }) {
  // With fewer than two ids the query isn't sent, as there is nothing to compare.
  const { data, error } = useApiQuery('hesap.karsilastir', { ids }, { enabled: ids.length >= 2 });
  // Tested before the data, so an error takes the place of the table even if an earlier answer is
  // at hand.
  if (error) return <Notice tone="danger">Karşılaştırma yapılamadı: {error.message}</Notice>;
  if (!data) return <Notice>Karşılaştırma hazırlanıyor…</Notice>;
  // One `kind` serves the whole comparison, which fits the rule in `withAdded` that a list holds a
  // single kind.
  const { kind, records, inputRows, rows } = data;
  return (
    <CardSection
      className="grid-cols-1"
      title={`Karşılaştırma · ${HESAP_KIND_LABELS[kind]}`}
      description="Kayıt anındaki girdiler ve sonuçlar yan yana; değerler yeniden hesaplanmaz."
      actions={
        <Button size="sm" variant="ghost" onClick={onClose}>
          <X /> Kapat
        </Button>
      }
    >
      <div className="overflow-x-auto">
        <table className="w-full min-w-[560px] text-right text-sm [&_td]:px-3 [&_td]:py-2 [&_th]:px-3 [&_th]:py-2 [&_tr]:border-b">
          <thead className="bg-sunken">
            <tr>
              <th scope="col" className="text-left font-medium">
                Gösterge
              </th>
              {records.map(({ id, title, createdAt }) => (
                <th key={id} scope="col" className="font-medium">
                  {title}
                  <span className="block font-normal text-muted text-xs">{formatDate(createdAt)}</span>
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {[...inputRows.entries()].map(([position, { label, values }]) => (
              <tr key={position}>
                <th scope="row" className="text-left font-normal text-muted">
                  {label}
                </th>
                {records.map(({ id }, column) => (
                  <td key={id}>{values[column] ?? EMPTY_VALUE}</td>
                ))}
              </tr>
            ))}
            {[...rows.entries()].map(([position, { label, format, values, currencies }]) => (
              <tr key={position}>
                <th scope="row" className="text-left font-normal">
                  {label}
                </th>
                {records.map(({ id }, column) => {
                  // `values` and `currencies` run parallel to `records`, so the column index ties
                  // a cell to its calculation: the second record takes values[1] and
                  // currencies[1]. A record without a value gets the empty sign, keeping later
                  // columns in place.
                  const value = values[column];
                  return (
                    <td key={id}>
                      {value ? (
                        <Figure
                          value={value}
                          {...figureDisplay({ format, currency: currencies[column] ?? null })}
                        />
                      ) : (
                        <span className="text-muted">{EMPTY_VALUE}</span>
                      )}
                    </td>
                  );
                })}
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </CardSection>
  );
}
