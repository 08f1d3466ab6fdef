/*
 * Shows one declaration record in a side sheet: its key facts, notes and a table of amounts. An
 * estimate adds the state and note of its fields, while another record adds the detail lines it
 * was stored with.
 */
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { NoteList } from '#kit/form/note-list.tsx';
import { SideSheet } from '#kit/form/side-sheet.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { DECLARATION_TOTAL_FIELDS } from '#shared/beyanname/records/totals.ts';
import type { Declaration } from '#shared/contracts/beyanname/beyanname.ts';
import { formatDate } from '#shared/text/dates.ts';

/** All of a record's amounts; of an estimate also how each came about. */
export function RecordSheet({ record, onClose }: { record: Declaration; onClose(): void }) {
  const {
    kind,
    kindLabel,
    periodText,
    statusText,
    sourceText,
    sourceLabel,
    filedAt,
    totals,
    turetme,
    lines,
    outdated,
    note,
  } = record;
  // Keeps a field that has an amount or a derivation state. An estimate's missing amount thus
  // stays visible as a row with a null figure and its state, while a plain record's blank fields
  // are left out.
  const fields = DECLARATION_TOTAL_FIELDS[kind].filter(
    ({ key }) => key in totals || turetme?.alanDurumlari[key],
  );
  // Absent facts are falsy and drop out before joining, so no stray separators appear. For an
  // estimate the source label is left out.
  const facts = [statusText, filedAt && formatDate(filedAt), sourceText, !turetme && sourceLabel];
  // The outdated warning has its own list because it needs the warning tone; derivation notes come
  // before the user's note in the second one.
  return (
    <SideSheet
      open
      onOpenChange={onClose}
      title={`${kindLabel} ${periodText}`}
      description={facts.filter(Boolean).join(' · ')}
    >
      <div className="grid gap-3">
        <NoteList notes={outdated ? [outdated] : []} tone="warning" />
        <NoteList notes={[...(turetme?.notlar ?? []), ...(note ? [note] : [])]} />
        <PlainTable
          caption="Beyanname tutarları"
          headers={['Kalem', 'Tutar']}
          className="[&_th:last-child]:text-right"
        >
          {fields.map(({ key, label }) => (
            <tr key={key}>
              <th scope="row">
                {label}
                <div className="text-muted text-xs">{turetme?.alanNotlari[key]}</div>
              </th>
              <td className="whitespace-nowrap">
                <MoneyCell minor={totals[key] ?? null} status={turetme?.alanDurumlari[key]} />
              </td>
            </tr>
          ))}
          {(turetme ? [] : lines).map(({ code, description, amountMinor }) => (
            <tr key={code} className="text-muted">
              <th scope="row">{description}</th>
              <td>
                <MoneyCell minor={amountMinor} />
              </td>
            </tr>
          ))}
        </PlainTable>
      </div>
    </SideSheet>
  );
}
