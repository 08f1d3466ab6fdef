/*
 * Shows one evaluated month: parameter warnings, a table with the proposed incentive for each
 * employee, quota notes and the legal parameters used. Opening a row stores that employee's id;
 * the dialog finds the employee again in the result and shows errors, alerts and the comparison of
 * options. Nothing is fetched or edited here, as all of it is drawn from the result passed in.
 */
import { useState } from 'react';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { UsedParameters } from '#kit/figures/parameter-uses.tsx';
import { NoteList } from '#kit/form/note-list.tsx';
import { WideDialog } from '#kit/form/wide-dialog.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { OUTCOME_LABELS } from '#shared/bordro/uygunluk/labels.ts';
import type { SgkEmployeeResult, SgkMonthResult } from '#shared/contracts/bordro/sgk-aylik.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { employeeLabel } from './labels.tsx';

/**
 * Indexed directly by an option's outcome, with no fallback, so a new outcome needs its tone here
 * as well.
 */
const OUTCOME_TONES = {
  uygun: 'success',
  'uygun-degil': 'neutral',
  'bilgi-eksik': 'warning',
  'resmi-teyit-bekliyor': 'info',
} as const;

const column = columnsOf<SgkEmployeeResult>();
/**
 * The last column shows the first error if there is one and the reason for the choice otherwise;
 * the dialog lists all the errors.
 */
const COLUMNS = [
  column.text('Çalışan', employeeLabel, { alwaysShown: true, maxWidth: '12rem' }),
  column.text('Önerilen teşvik', ({ chosenName }) => chosenName, { wrap: true }),
  column.figure('Toplam destek', ({ totalSupport }) => totalSupport),
  column.text('Açıklama', ({ errors, chosenReason }) => errors[0] ?? chosenReason, { wrap: true }),
];

/**
 * Draws one row per option and prints only its first reason. A missing number of remaining months
 * shows the empty mark, while 0 is printed as 0.
 */
function OptionsTable({ options }: Pick<SgkEmployeeResult, 'options'>) {
  return (
    <PlainTable
      caption="Teşvik karşılaştırması"
      headers={['Teşvik', 'Sonuç', 'Tek başına', 'Toplam destek', 'Kalan ay', 'Neden']}
    >
      {options.map(
        ({ key, bildirgeKodu, name, kanun, outcome, support, total, remainingMonths, reasons }) => (
          <tr key={key} data-sgk-secenek={key}>
            <th scope="row">
              {bildirgeKodu && <code className="mr-1.5 text-xs">{bildirgeKodu}</code>}
              {name}
              <span className="block text-muted text-xs">{kanun}</span>
            </th>
            <td>
              <StatusBadge tone={OUTCOME_TONES[outcome]} label={OUTCOME_LABELS[outcome]} />
            </td>
            <td className="text-right">
              <MoneyCell figure={support} />
            </td>
            <td className="text-right">
              <MoneyCell figure={total} />
            </td>
            <td className="text-right tabular-nums">{remainingMonths ?? EMPTY_VALUE}</td>
            <td className="text-muted text-xs">{reasons[0]}</td>
          </tr>
        ),
      )}
    </PlainTable>
  );
}

export function MonthResult({
  period,
  employees,
  quotas,
  parameterNote,
  parameters,
  unverified,
}: SgkMonthResult) {
  // Holds the id rather than the row, so an open dialog follows a newer result and disappears if
  // the employee is no longer in it.
  const [openedId, setOpenedId] = useState<string | null>(null);
  const opened = employees.find(({ employeeId }) => employeeId === openedId);
  // `unverified && …` yields false when nothing is unconfirmed, and the parameter note may be
  // absent too; the `typeof` filter below lets only strings through to the list.
  const warnings = [parameterNote, unverified && 'Kullanılan parametrelerden en az biri henüz onaylanmamış.'];
  // Quota notes pass through a Set, so two quotas with the same text print it once. The comparison
  // table is left out for an employee without options, but errors and warnings still show.
  return (
    <section aria-label="Ayın sonucu" className="grid grid-cols-1 gap-4">
      <NoteList tone="warning" notes={warnings.filter((note) => typeof note === 'string')} />
      <DataTable
        caption="Önerilen teşvikler"
        storageKey="uyum.sgk-aylik"
        exportScope={formatMonth(period)}
        data={employees}
        columns={COLUMNS}
        getRowId={({ employeeId }) => employeeId}
        onRowOpen={({ employeeId }) => setOpenedId(employeeId)}
        toolbar={<p className="text-muted text-sm">Bütün teşviklerin karşılaştırması için çalışanı açın.</p>}
      />
      <NoteList notes={[...new Set(quotas.map(({ note }) => note))]} />
      <Ayrinti baslik="Kullanılan yasal parametreler">
        <UsedParameters used={parameters} />
      </Ayrinti>
      {opened && (
        <WideDialog
          dirty={false}
          open
          width={1040}
          onOpenChange={() => setOpenedId(null)}
          title={employeeLabel(opened)}
          description={opened.chosenReason}
        >
          <NoteList tone="danger" notes={opened.errors} />
          <NoteList
            tone="warning"
            notes={[...opened.alerts.map(({ message }) => message), ...opened.warnings]}
          />
          {opened.options.length > 0 && <OptionsTable options={opened.options} />}
        </WideDialog>
      )}
    </section>
  );
}
