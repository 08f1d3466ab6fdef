/*
 * Renders the later wizard steps: the rows with problems, the rows known from earlier files, the
 * totals and the outcome. Each step reads the state made by `useImport` and keeps none of its own,
 * so moving between steps loses nothing. Two values go back into that state, the control total and
 * the reason for a difference, and both feed the decision whether the import may be applied.
 */
import { TextAreaField, TextField } from '#kit/fields/controlled-fields.tsx';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import type { ImportIssue } from '#shared/belge/imports/import-spec.ts';
import { formatInteger } from '#shared/text/display.ts';
import type { Import } from './use-import.ts';

interface Props {
  state: Import;
}

const ISSUE_COLUMNS: readonly DataColumn<ImportIssue>[] = [
  { id: 'rowNo', header: 'Satır', accessorFn: ({ rowNo }) => rowNo, meta: { align: 'right' } },
  { id: 'reason', header: 'Neden', accessorFn: ({ reason }) => reason, meta: { wrap: true } },
  { id: 'fix', header: 'Düzeltme yolu', accessorFn: ({ fix }) => fix, meta: { wrap: true } },
];

/**
 * The row id joins row number and column because one row can have an issue in more than one
 * column; the row number alone would then give two table rows the same id.
 */
function IssueTable({ caption, issues }: { caption: string; issues: readonly ImportIssue[] }) {
  return (
    <DataTable
      caption={caption}
      data={issues}
      columns={ISSUE_COLUMNS}
      getRowId={({ rowNo, column }) => `${rowNo}-${column}`}
      maxHeight="20rem"
      exportable={false}
      emptyState={<EmptyState compact title="Sorunlu satır yok" />}
    />
  );
}

/**
 * Takes the issues of the reading itself, not the merged `issues` of the state, so rows known from
 * history stay out of this table and appear in the next step.
 */
export function RowsStep({ state: { parsed } }: Props) {
  return (
    <div className="grid gap-4">
      <p>
        {formatInteger(parsed?.rows.length ?? 0)} satır okundu,{' '}
        {formatInteger(parsed?.blankRowNos.length ?? 0)} boş satır atlandı.
      </p>
      <IssueTable caption="Hatalı ve tekrar eden satırlar" issues={parsed?.issues ?? []} />
    </div>
  );
}

/**
 * Picks the history duplicates out of the merged issues by their kind. Of the two messages,
 * `fileMessage` also keeps the user from going on, while `otherCompany` just warns.
 */
export function HistoryStep({ state: { history, issues } }: Props) {
  return (
    <div className="grid gap-4">
      {history?.fileMessage && <Notice tone="warning">{history.fileMessage}</Notice>}
      {history?.otherCompany && <Notice tone="warning">{history.otherCompany}</Notice>}
      <IssueTable
        caption="Daha önce aktarılmış satırlar"
        issues={issues.filter(({ kind }) => kind === 'mukerrer-gecmis')}
      />
    </div>
  );
}

export function TotalStep({ state }: Props) {
  const { total, controlTotal, setControlTotal, differenceReason, setDifferenceReason, currency } = state;
  if (total.status === 'tutar-sutunu-yok') return <p>{total.message}</p>;
  // Amounts in minor units, kept as text until `BigInt` reads them. One that is null, such as a
  // total nobody declared, gets no line below.
  const figures = [
    ['Uygulanacak satırların toplamı', total.computedMinor],
    ['Kontrol toplamı', total.declaredMinor],
    ['Fark', total.differenceMinor],
  ] as const;
  return (
    <div className="grid gap-4">
      <TextField
        className="max-w-72"
        numeric
        label="Kaynak belgedeki toplam"
        placeholder="0,00"
        value={controlTotal}
        onChange={setControlTotal}
      />
      <dl className="grid max-w-lg gap-2">
        {figures.map(
          ([label, minor]) =>
            minor !== null && (
              <div key={label} className="flex justify-between gap-4">
                <dt className="text-muted">{label}</dt>
                <dd>
                  <MoneyCell minor={BigInt(minor)} currency={currency.toUpperCase()} />
                </dd>
              </div>
            ),
        )}
      </dl>
      <Notice tone={total.status === 'fark' ? 'warning' : 'info'}>{total.message}</Notice>
      {total.status === 'fark' && (
        <TextAreaField
          label="Farkı kabul etme gerekçesi"
          maxLength={500}
          value={differenceReason}
          onChange={setDifferenceReason}
        />
      )}
    </div>
  );
}

/**
 * The order of the checks follows the course of `apply`: a summary exists once the run is
 * recorded, `unrecorded` holds between writing and recording, and before both the count of rows to
 * come is shown.
 */
export function ApplyStep({ state: { summary, unrecorded, acceptedRows } }: Props) {
  if (summary)
    return (
      <ul className="grid list-disc gap-1 pl-5">
        {summary.sentences.map(eachText((sentence, key) => <li key={key}>{sentence}</li>))}
      </ul>
    );
  if (unrecorded)
    return (
      <Notice tone="warning">
        Satırlar yazıldı, işlem özeti kaydedilemedi. Özeti yeniden kaydedin; satırlar ikinci kez yazılmaz.
      </Notice>
    );
  // Counts the rows left after errors and duplicates: of three rows where the last repeats the
  // second, two are announced.
  return <p>{formatInteger(acceptedRows.length)} satır uygulanacak.</p>;
}
