/*
 * Shows what the import would take from the file before anything is added. The component gets a
 * finished query from its parent and goes through error, loading and result in that order. The
 * result runs from the summary sentence and totals by kind over warnings, assumptions and skipped
 * rows to the entries themselves. Apart from the retry it changes nothing.
 */
import type { UseQueryResult } from '@tanstack/react-query';
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { BOOK_ENTRY_KIND_DEFS } from '#shared/analiz/defter/entries.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { formatDate } from '#shared/text/dates.ts';
import { EMPTY_VALUE, formatInteger } from '#shared/text/display.ts';
import { LoadingContent } from '../../frame/analysis-page.tsx';

type Preview = OperationOutput<'defter.onizle'>;

export function PreviewStep({ preview: { data, error, refetch } }: { preview: UseQueryResult<Preview> }) {
  // Checked before data because a query can hold an error together with the data of an earlier
  // success; an outdated preview would otherwise be shown as if it were current. The promise of
  // refetch is dropped, as its outcome comes back through the query.
  if (error) return <QueryErrorNotice error={error} what="Önizleme" onRetry={() => void refetch()} />;
  if (!data) return <LoadingContent />;
  // The counts are taken from the reply and not from the lengths of the lists, because entries may
  // hold just the first part. With an entryCount of 1200 and 100 entries, the heading says 1200
  // and the last line says that the first 100 are shown.
  const { totals, uncounted, entries, entryCount, skipped, skippedCount, warnings, assumptions } = data;
  // The line of uncounted items is a row of the totals table, so it appears just when there are
  // totals. An entry's key joins row number, kind, description and amount, because the row number
  // alone would clash if one sheet row gave two entries. Totals reach MoneyCell as amount but
  // entries as minor; the two props aren't interchangeable. The nth-child classes align the
  // headings of the number columns with their right-aligned cells.
  return (
    <div className="grid gap-4">
      <p className="font-medium">
        {formatInteger(entryCount)} kayıt okunabildi
        {skippedCount > 0 && `; ${formatInteger(skippedCount)} satır atlanacak`}.
        {data.isCounted && ' Listenin parası defterde var ya da almadınız: eklenecek kayıt kalmadı.'}
      </p>
      {totals.length > 0 && (
        <PlainTable
          caption="Türlerine göre toplam"
          className="[&_th:nth-child(n+2)]:text-right"
          headers={['Tür', 'Kayıt', 'Tutar', 'KDV']}
        >
          {totals.map(({ kind, count, amount, vat, names }) => (
            <tr key={kind}>
              <td>
                {BOOK_ENTRY_KIND_DEFS[kind].label}
                <p className="text-muted">{names}</p>
              </td>
              <td className="text-right tabular-nums">{formatInteger(count)}</td>
              <td>
                <MoneyCell amount={amount} />
              </td>
              <td>
                <MoneyCell amount={vat} />
              </td>
            </tr>
          ))}
          {uncounted && (
            <tr>
              <td colSpan={4}>
                Sayılmayan
                <p className="text-muted">{uncounted}</p>
              </td>
            </tr>
          )}
        </PlainTable>
      )}
      {warnings.length > 0 && (
        <Notice tone="warning">
          <BulletList items={warnings} emptyText="" />
        </Notice>
      )}
      {assumptions.length > 0 && (
        <Notice>
          <BulletList items={assumptions} emptyText="" />
        </Notice>
      )}
      {skippedCount > 0 && (
        <Ayrinti baslik={`Atlanan satırlar (${skippedCount})`}>
          <ul className="grid gap-1 text-sm">
            {skipped.map(({ rowNo, reason }) => (
              <li key={`${rowNo} ${reason}`}>
                {rowNo}. satır: {reason}
              </li>
            ))}
          </ul>
        </Ayrinti>
      )}
      {entries.length > 0 && (
        <PlainTable
          caption="Okunan kayıtlar"
          className="[&_th:nth-child(n+6)]:text-right"
          headers={['Satır', 'Tarih', 'Tür', 'Belge no', 'Açıklama', 'Tutar', 'KDV']}
        >
          {entries.map((entry) => (
            <tr key={[entry.rowNo, entry.kind, entry.description, entry.amountMinor].join()}>
              <td className="text-muted tabular-nums">{entry.rowNo}</td>
              <td className="whitespace-nowrap">{formatDate(entry.entryDate)}</td>
              <td className="whitespace-nowrap">{BOOK_ENTRY_KIND_DEFS[entry.kind].label}</td>
              <td>{entry.documentNo ?? EMPTY_VALUE}</td>
              <td>{entry.description}</td>
              <td>
                <MoneyCell minor={entry.amountMinor} />
              </td>
              <td>
                <MoneyCell minor={entry.vatMinor} />
              </td>
            </tr>
          ))}
        </PlainTable>
      )}
      {entryCount > entries.length && (
        <p className="text-muted text-sm">İlk {entries.length} kayıt gösteriliyor.</p>
      )}
    </div>
  );
}
