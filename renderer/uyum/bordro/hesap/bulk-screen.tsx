/*
 * Works out one month's payroll for a list of employees, typed into a grid or read from a file,
 * and shows totals and a table. The form's rows become the input, `compute` sends it and joins
 * each result with the row it was asked for, and the table shows both side by side. Reading a file
 * replaces the list and keeps the file's own notes next to it. Row keys tie those notes to the
 * grid, while row indexes tie results to the input, so the two mustn't be mixed up.
 */
import { FileUpIcon } from 'lucide-react';
import { useState } from 'react';
import { NoteList } from '#kit/form/note-list.tsx';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { EXEMPT_WORK_LABELS, TREASURY_LABELS } from '#shared/bordro/kinds.ts';
import { FULL_MONTH } from '#shared/bordro/ucret/liste/earnings/part-of-month.ts';
import {
  BULK_TOTAL_LABELS,
  type BulkDto,
  bulkNotes,
  PAYROLL_FIELD_LABELS,
} from '#shared/bordro/ucret/results.ts';
import type { CalculationOf, StaffRow } from '#shared/contracts/bordro/inputs.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { call } from '../../../app/api/call.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { useAppContext } from '../../../app/context/app-context.ts';
import { CalculatorPage } from '../cerceve/calculator-page.tsx';
import { PeriodField } from '../cerceve/fields.tsx';
import { Totals } from '../cerceve/result-card.tsx';
import { useCalculator } from '../cerceve/use-calculator.ts';
import {
  BULK_FORM,
  gridRowOf,
  inMonth,
  leftFromOpened,
  leftOverNotes,
  withoutExemption,
} from '../formlar/wages.ts';
import { PAYROLL_TOOLS } from '../tools.ts';
import { StaffGrid } from './staff-grid.tsx';

/**
 * The order counts: it is the order of the columns, and `COLUMNS` lets those after the third give
 * way. Moving a field into the first three makes it one that doesn't.
 */
const LISTED = [
  'grossTotal',
  'net',
  'employerCost',
  'payableTax',
  'sgkEmployee',
  'unemploymentEmployee',
  'payableStamp',
  'disabilityDeduction',
  'cumulativeAfter',
] as const;

/**
 * `asked` may be undefined because it is looked up by index, so the columns that read it check it
 * first.
 */
const column = columnsOf<BulkDto['rows'][number] & { asked: StaffRow | undefined }>();
const givesWay = { givesWay: true };
/**
 * A row has three outcomes: no `result` means it was skipped, a result with `ok` false that it
 * failed, any other that it was computed. Blank premium days are shown as `FULL_MONTH`, so the
 * table states the number that an empty field stands for.
 */
const COLUMNS = [
  column.text('Personel', ({ name }) => name, { alwaysShown: true, maxWidth: '12rem' }),
  column.status(
    { computed: 'Hesaplandı', skipped: 'Atlandı', failed: 'Hesaplanamadı' },
    ({ result }) => (result ? (result.ok ? 'computed' : 'failed') : 'skipped'),
    'Durum',
    { computed: 'success', failed: 'danger' },
  ),
  ...LISTED.map((field, index) =>
    column.figure(PAYROLL_FIELD_LABELS[field], ({ result }) => result?.[field], { givesWay: index > 2 }),
  ),
  // With them the exported table can be read again as the next month's list.
  column.money('Ek ödemeler', ({ asked }) => asked?.extraPaymentsMinor, givesWay),
  column.count('Prim günü', ({ asked }) => asked && (asked.days || FULL_MONTH), givesWay),
  column.text('Hazine indirimi', ({ asked }) => asked && TREASURY_LABELS[asked.treasuryDiscount], givesWay),
  column.count('Engellilik derecesi', ({ asked }) => asked?.disabilityDegree, givesWay),
  column.text('SGDP', ({ asked }) => asked && (asked.sgdp ? 'Evet' : 'Hayır'), givesWay),
  column.text('Vergiden istisna', ({ asked }) => asked && EXEMPT_WORK_LABELS[asked.exemptWork], givesWay),
];

async function compute({ input }: CalculationOf<'toplu'>) {
  const result = await call('bordro.toplu', input);
  // The answer's rows carry an index into the rows that were sent, so `input.rows` must be the
  // very list of the call and not the grid as it is now. The spread comes first, so that the rows
  // and notes built here take the place of the answer's own.
  return {
    ...result,
    rows: result.rows.map((row) => ({ ...row, asked: input.rows[row.index] })),
    errors: bulkNotes(result, 'errors'),
    warnings: bulkNotes(result, 'warnings'),
  };
}

/**
 * Keeps the form and the imported file's notes as separate state; the warnings about opened rows
 * are worked out anew from `rows` and `period` at each render, so they vanish once the rows are
 * put right.
 */
export function BulkPayrollPage() {
  const form = useCalculator(BULK_FORM, compute);
  const { company } = useAppContext();
  const { period, rows } = form.values;
  // The notes of a file go with its rows: when the last of them leaves the grid.
  const [file, setFile] = useState<{
    /**
     * Text about where the list was read from, shown above the file's warnings.
     */
    readFrom: string;
    warnings: readonly string[];
    /**
     * Keys of the rows that came from the file. One of them still in the grid is enough to keep
     * the notes; rows added by hand have other keys and don't count.
     */
    keys: ReadonlySet<number>;
    /**
     * The month the file was read for. When the form moves to another month, a note says that the
     * list was made for this one.
     */
    period: string;
  }>();
  // The chosen month goes along with the request, because the list read from a file depends on it:
  // those who didn't work in that month are left out.
  const read = useApiMutation('bordro.topluDosyaOku', {
    onError: notifyError,
    onSuccess(answer, asked) {
      // A cancelled choice is not an error: it returns before anything is replaced, so the grid
      // and the notes of an earlier file stay.
      if (answer.status === 'iptal') return notifyInfo('Dosya seçilmedi; liste değişmedi.');
      // Converted once and used for both the form and the key set. A second `gridRowOf` would hand
      // out new keys, and the notes would match no row.
      const imported = answer.rows.map(gridRowOf);
      form.restart({ period, rows: imported });
      const { readFrom, warnings } = answer;
      // `asked` is what the request was made with; spreading it records the period asked for, even
      // if the form has moved on meanwhile.
      setFile({ readFrom, warnings, keys: new Set(imported.map(({ key }) => key)), ...asked });
      const skipped = answer.skippedRows ? `, ${answer.skippedRows} satır atlandı` : '';
      notifySuccess(
        `${answer.fileName} okundu: ${formatInteger(imported.length)} personel satırı forma yüklendi${skipped}.`,
      );
    },
  });
  // Changing the month passes each row through `inMonth` with the old period as well as the new,
  // and sets both rows and period in one step, so that no render pairs one month's rows with
  // another's. The file's notes also show while the grid is empty; a file that gave no rows could
  // otherwise not explain why.
  return (
    <CalculatorPage
      stacked
      tool={PAYROLL_TOOLS.bulk}
      explainer="Bir ayın bordrosunu bütün personel için birden hesaplar. Listeyi yazın ya da bir Excel veya CSV dosyasından okuyun. Brütü boş olan satır hesaba katılmaz."
      calculator={form}
      result={(answer) => (
        <>
          <Totals labels={BULK_TOTAL_LABELS} totals={answer.totals} />
          <DataTable
            caption="Personel bordrosu"
            storageKey="uyum.bordro-toplu"
            exportScope={formatMonth(answer.period)}
            data={answer.rows}
            columns={COLUMNS}
            getRowId={({ index }) => String(index)}
          />
        </>
      )}
    >
      <PeriodField
        value={period}
        onChange={(next) => form.set({ period: next, rows: rows.map((row) => inMonth(row, period, next)) })}
      />
      <StaffGrid
        rows={rows}
        errors={form.errors}
        hasExempt={company?.companyType === 'APARTMAN' || company?.companyType === 'DIGER'}
        onChange={(next) => form.set({ rows: next })}
        actions={
          <ActionButton
            type="button"
            variant="outline"
            size="sm"
            permission="import"
            module="uyum"
            disabled={read.isPending}
            onClick={() => read.mutate({ period, companyId: company?.id })}
          >
            <FileUpIcon />
            Dosyadan oku
          </ActionButton>
        }
      />
      <p className="col-span-full text-muted text-xs">
        Prim günü tam aydan az olanlarda brüt ücrete o günlerde hak edilen tutarı yazın.
      </p>
      <div className="col-span-full empty:hidden">
        <NoteList
          tone="warning"
          notes={[...leftFromOpened(rows, period), ...leftOverNotes(rows, period), ...withoutExemption(rows)]}
        />
      </div>
      {file && (!rows.length || rows.some(({ key }) => file.keys.has(key))) && (
        <div className="col-span-full grid gap-2">
          <p className="text-muted text-xs">{file.readFrom}</p>
          <NoteList
            tone="warning"
            notes={[
              ...(file.period === period
                ? []
                : [
                    `Liste ${formatMonth(file.period)} için okundu: o ay çalışmayanlar alınmadı. Başka bir ayın bordrosu için dosyayı yeniden okuyun.`,
                  ]),
              ...file.warnings,
            ]}
          />
        </div>
      )}
    </CalculatorPage>
  );
}
