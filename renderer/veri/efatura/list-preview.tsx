/*
 * Renders the three views by which a user checks how an invoice list was read: the sums with their
 * warnings, the first invoices, and the raw top of the sheet. The first two take the answer of the
 * preview operation, while the raw rows need only the sheet's head and the heading row. So the raw
 * rows can be shown even when the mapping is incomplete and there is no preview. Nothing here
 * holds state.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { columnLetter } from '#shared/sheets/sheet.ts';
import { formatDate } from '#shared/text/dates.ts';
import { EMPTY_VALUE, formatInteger, formatMoneyMinor } from '#shared/text/display.ts';
import { dateRangeOf } from './date-range.ts';

type Preview = OperationOutput<'mutabakat.onizle'>;

/**
 * Rows shown beneath the heading row, enough to compare the headings with their values.
 */
const SAMPLED_BELOW_HEADINGS = 5;

/** What would be saved, to be checked against the portal's own totals. */
export function ListSummary({ preview }: { preview: Preview }) {
  const { rowCount, baseMinor, vatMinor, totalMinor, warnings, skipped, hiddenWarningCount } = preview;
  // The keys are the labels on the screen, and their order is the order of the three columns. A
  // sum may be null, which is shown as not present in every row rather than as zero; with no
  // invoices at all, each sum gets the empty mark.
  const totals = { Matrah: baseMinor, KDV: vatMinor, Toplam: totalMinor };
  // A warning without a row number concerns no single row and stands without the prefix.
  const lines = warnings.map(({ rowNo, message }) => (rowNo ? `${rowNo}. satır: ${message}` : message));
  // Hidden warnings count too: 2 skipped rows, 3 warnings listed and 7 hidden give “2 satır
  // listeye alınmadı · 10 uyarı”. With nothing skipped the first entry is false and is filtered
  // out before joining.
  const summary = [
    skipped > 0 && `${formatInteger(skipped)} satır listeye alınmadı`,
    `${formatInteger(warnings.length + hiddenWarningCount)} uyarı`,
  ];
  return (
    <>
      <div className="grid gap-2 rounded-md border bg-sunken px-3 py-2">
        <p className="font-medium">
          {rowCount
            ? `${formatInteger(rowCount)} fatura okundu · ${dateRangeOf(preview)}`
            : 'Fatura okunamadı'}
        </p>
        <dl className="grid grid-cols-3 gap-3 text-sm">
          {Object.entries(totals).map(([label, minor]) => (
            <div key={label}>
              <dt className="text-muted">{label}</dt>
              <dd className="tabular-nums">
                {!rowCount ? EMPTY_VALUE : minor === null ? 'Her satırda yok' : formatMoneyMinor(minor)}
              </dd>
            </div>
          ))}
        </dl>
      </div>
      {lines.length > 0 && (
        <Notice tone="warning" collapsible summary={summary.filter(Boolean).join(' · ')}>
          <BulletList items={lines} emptyText="" />
          {hiddenWarningCount > 0 && (
            <p className="mt-1">… ve {formatInteger(hiddenWarningCount)} uyarı daha.</p>
          )}
        </Notice>
      )}
    </>
  );
}

export function ListRows({ preview: { satirlar, rowCount } }: { preview: Preview }) {
  if (!satirlar.length) return null;
  // The preview may carry fewer rows than were read: 20 rows out of 120 are titled “İlk 20
  // fatura”.
  const title = rowCount > satirlar.length ? `İlk ${satirlar.length} fatura` : 'Okunan faturalar';
  return (
    <section className="grid gap-2 border-t pt-4">
      <h3 className="font-semibold">{title}</h3>
      <PlainTable
        caption={title}
        headers={['Tarih', 'Fatura no', 'Karşı taraf', 'Toplam']}
        className="[&_th:last-child]:text-right"
      >
        {satirlar.map(({ rowNo, tarih, belgeNo, karsiUnvan, karsiVkn, toplamMinor, iade }) => (
          <tr key={rowNo}>
            <td className="tabular-nums">{formatDate(tarih)}</td>
            <td>
              {belgeNo ?? EMPTY_VALUE}
              {iade && <div className="text-muted text-xs">İade</div>}
            </td>
            <td>
              {karsiUnvan ?? EMPTY_VALUE}
              <div className="text-muted text-xs tabular-nums">{karsiVkn}</div>
            </td>
            <td>
              <MoneyCell minor={toplamMinor} />
            </td>
          </tr>
        ))}
      </PlainTable>
    </section>
  );
}

/** The top of the sheet as it stands in the file. */
export function SampleRows({ head, headerRow }: { head: readonly string[][]; headerRow: number }) {
  // `headerRow` counts from 0. With the headings in the sheet's second row it is 1, so `slice(0,
  // 7)` keeps one row above, the headings and five rows beneath. The first column shows `index +
  // 1`, the row number as a spreadsheet has it.
  const rows = head
    .slice(0, headerRow + 1 + SAMPLED_BELOW_HEADINGS)
    .map((cells, index) => ({ cells, index }));
  // Measured over the whole head and not just the visible rows, so the columns stay put when
  // another heading row is chosen. Shorter rows are filled up with empty cells.
  const width = Math.max(0, ...head.map(({ length }) => length));
  const letters = Array.from({ length: width }, (_, index) => columnLetter(index));
  return (
    <PlainTable caption="Dosyanın ilk satırları" headers={['Satır', ...letters]}>
      {rows.map(({ cells, index }) => (
        <tr key={index} className={index === headerRow ? 'bg-accent-soft font-medium' : undefined}>
          <th scope="row" className="text-muted tabular-nums">
            {index + 1}
          </th>
          {letters.map((letter, column) => (
            <td key={letter} className="max-w-48 truncate" title={cells[column]}>
              {cells[column]}
            </td>
          ))}
        </tr>
      ))}
    </PlainTable>
  );
}
