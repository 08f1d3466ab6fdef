/*
 * Draws the two middle steps of the ledger import: matching sheet columns to ledger fields, and
 * showing the first lines read with that matching. Neither step keeps state of its own.
 * MappingStep gets the layout from its parent and hands back a whole new one on each change, so
 * the parent's copy is the only one. PreviewStep only displays the result it is given.
 */
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { ColumnField, HeaderRowField, SheetField } from '#kit/fields/sheet-fields.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import {
  detectLedgerLayout,
  LEDGER_FIELD_LABELS,
  LEDGER_FIELDS,
  type LedgerField,
} from '#shared/belge/muavin/layout.ts';
import type { LedgerParseRequest, LedgerUpload } from '#shared/contracts/musteri/ledgers.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { columnLetter } from '#shared/sheets/sheet.ts';
import { formatInteger } from '#shared/text/display.ts';
import { labelOptions } from '#shared/text/options.ts';
import { joinFacts } from '../common/actions.tsx';

/**
 * The part of the parse request that the mapping step edits; being picked from the request type,
 * it can be spread straight into a request.
 */
export type LedgerLayout = Pick<LedgerParseRequest, 'sheetIndex' | 'headerRow' | 'mapping' | 'amountSide'>;

const SIDE_OPTIONS = labelOptions({ borc: 'Borç', alacak: 'Alacak' });
const SAMPLE_LENGTH = 4;

export function MappingStep({
  upload,
  currency,
  layout,
  onChange,
}: {
  upload: LedgerUpload;
  currency: string;
  layout: LedgerLayout;
  onChange(layout: LedgerLayout): void;
}) {
  const { sheetIndex, headerRow, mapping, amountSide } = layout;
  // A sheet index with no sheet behind it gives an empty head, so the step still renders, just
  // without sample rows or letters.
  const head = upload.sheets[sheetIndex]?.head ?? [];
  // Takes the rows right below the header: with headerRow 2 the slice is 3 to 7, which gives rows
  // 3, 4, 5 and 6. The index is attached before slicing, so each key is the row's position in the
  // sheet and not in the sample.
  const samples = head
    .map((cells, index) => ({ cells, index }))
    .slice(headerRow + 1, headerRow + 1 + SAMPLE_LENGTH);
  // The header row sets the width of the sample table; cells further right than its last cell are
  // not drawn.
  const letters = (head[headerRow] ?? []).map((_, index) => columnLetter(index));
  // Column numbers from one sheet mean nothing in another, so the header row and mapping are
  // detected afresh. If nothing is found, they fall back to row 0 and no mapping. Only amountSide
  // is carried over.
  function chooseSheet(index: number): void {
    const found = detectLedgerLayout(upload.sheets[index]?.head ?? [], currency);
    onChange({
      amountSide,
      sheetIndex: index,
      headerRow: found?.headerRow ?? 0,
      mapping: found?.mapping ?? {},
    });
  }
  function map(field: LedgerField, chosen: number | null): void {
    // The field's old entry is taken out first, so choosing null removes the key altogether
    // instead of storing null. The side selector below relies on this, because it appears only
    // while mapping.amount is not undefined.
    const { [field]: _cleared, ...others } = mapping;
    onChange({ ...layout, mapping: chosen === null ? others : { ...others, [field]: chosen } });
  }

  return (
    <div className="grid min-w-0 gap-4">
      <div className="grid grid-cols-[repeat(auto-fill,minmax(11rem,1fr))] gap-3">
        <SheetField sheets={upload.sheets} value={sheetIndex} onChange={chooseSheet} />
        <HeaderRowField
          head={head}
          value={headerRow}
          onChange={(row) => onChange({ ...layout, headerRow: row })}
        />
        {LEDGER_FIELDS.map((field) => (
          <ColumnField
            key={field}
            label={LEDGER_FIELD_LABELS[field]}
            required={field === 'date'}
            head={head}
            headerRow={headerRow}
            value={mapping[field] ?? null}
            onChange={(chosen) => map(field, chosen)}
          />
        ))}
        {mapping.amount !== undefined && (
          <SelectField
            label="Artı tutarın yönü"
            hint="Eksi tutar öbür yöne yazılır."
            options={SIDE_OPTIONS}
            value={amountSide}
            onChange={(side) => onChange({ ...layout, amountSide: side === 'alacak' ? 'alacak' : 'borc' })}
          />
        )}
      </div>
      <PlainTable
        caption="Örnek satırlar"
        headers={letters.map((letter, index) => joinFacts(letter, head[headerRow]?.[index]))}
      >
        {samples.map(({ cells, index }) => (
          <tr key={index}>
            {letters.map((letter, at) => (
              <td key={letter} className="whitespace-nowrap">
                {cells[at]}
              </td>
            ))}
          </tr>
        ))}
      </PlainTable>
    </div>
  );
}

export type LedgerPreview = OperationOutput<'musteri.ledgerPreview'>;

/**
 * The counterparty cell prefers counterpartyCode and falls back to accountCode when that is null
 * or undefined. Rows are identified by rowNo, which must therefore be unique among the first
 * lines.
 */
export function PreviewStep({ preview, currency }: { preview: LedgerPreview; currency: string }) {
  // Built inside the component because the currency comes from the prop and not from the row.
  const column = columnsOf<LedgerPreview['firstLines'][number]>(() => currency);
  return (
    <div className="grid min-w-0 gap-3">
      <p>{`${formatInteger(preview.lineCount)} satır okundu, ${formatInteger(preview.skippedCount)} satır atlandı. İlk satırlar:`}</p>
      <DataTable
        data={preview.firstLines}
        getRowId={({ rowNo }) => String(rowNo)}
        caption="Okunan ilk satırlar"
        exportable={false}
        columns={[
          column.date('Tarih', ({ txDate }) => txDate),
          column.text('Cari', ({ counterpartyCode, accountCode, counterpartyName }) =>
            joinFacts(counterpartyCode ?? accountCode, counterpartyName),
          ),
          column.text('Belge no', ({ documentNo }) => documentNo),
          column.money('Borç', ({ debitMinor }) => debitMinor),
          column.money('Alacak', ({ creditMinor }) => creditMinor),
        ]}
      />
    </div>
  );
}
