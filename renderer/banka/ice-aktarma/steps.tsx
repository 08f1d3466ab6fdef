/*
 * Holds the building blocks that the import wizards put into their settings and preview steps. The
 * fields and boxes read their values from the session's input and write back through its choose,
 * chooseSheet, setAsOf and include functions, keeping no state here. The default currency is the
 * exception: its value belongs to the wizard that shows it. Because the preview is requested with
 * that same input, a change made in one of these parts reaches the next preview.
 */
import type { ReactNode } from 'react';
import { SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { ColumnField, HeaderRowField, SheetField } from '#kit/fields/sheet-fields.tsx';
import { NAMED_CURRENCIES } from '#kit/form/currency-options.ts';
import { Notice } from '#kit/form/notice.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { Checkbox } from '#kit/primitives/choice.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import { isMapped } from '#shared/banka/liste/mapping.ts';
import type { ProductImportPreview } from '#shared/contracts/banka/imports.ts';
import type { ListImport } from './choices.ts';

export const FieldGrid = ({ children }: { children: ReactNode }) => (
  <div className="grid grid-cols-[repeat(auto-fill,minmax(12rem,1fr))] items-start gap-4">{children}</div>
);

export function MappingStep({ list, children }: { list: ListImport; children?: ReactNode }) {
  // Before a file is picked there is no session, and the empty lists let the step draw without
  // sheets or column fields.
  const { sheets = [], fields = [] } = list.session ?? {};
  const { sheet, mapping } = list.input;
  // The session knows sheets by name, the field by position. If the name isn't found the index is
  // -1, and the sample rows below fall back to an empty list.
  const index = sheets.findIndex(({ name }) => name === sheet);
  const head = sheets[index]?.preview ?? [];
  // A header of -1 means that the sheet has no heading row.
  const header = mapping.header ?? -1;
  // Changes one entry and keeps the others. A cleared field is stored as -1 rather than removed:
  // clearing amount turns { date: 1, amount: 3 } into { date: 1, amount: -1 }.
  const map = (field: string, place: number | null) =>
    list.choose({ mapping: { ...mapping, [field]: place ?? -1 } });
  // A new sheet goes through chooseSheet and not through choose; a position outside the list keeps
  // the present sheet.
  return (
    <FieldGrid>
      <SheetField
        sheets={sheets.map(({ name }, index) => ({ index, name }))}
        value={index}
        onChange={(chosen) => list.chooseSheet(sheets[chosen]?.name ?? sheet)}
      />
      <HeaderRowField
        head={head}
        value={header}
        onChange={(row) => map('header', row)}
        noneLabel="Başlık yok"
      />
      {children}
      {fields.map(({ key, label, required }) => (
        <ColumnField
          key={key}
          {...{ label, required, head }}
          headerRow={header}
          value={isMapped(mapping, key) ? (mapping[key] ?? null) : null}
          onChange={(column) => map(key, column)}
        />
      ))}
    </FieldGrid>
  );
}

export const AsOfField = ({ list, label }: { list: ListImport; label: string }) => (
  <TextField required type="date" label={label} value={list.input.asOf} onChange={list.setAsOf} />
);

export const DefaultCurrencyField = (field: {
  value: string;
  onChange(value: string): void;
  hint: string;
}) => (
  <SelectField {...field} label="Varsayılan para birimi" emptyLabel="Seçilmedi" options={NAMED_CURRENCIES} />
);

/** A name that has its bank stays in sight, so that a slip can be mended. */
export function BankAssignments({
  list,
  preview,
}: {
  list: ListImport;
  preview: Pick<ProductImportPreview, 'unmatchedBanks' | 'banks'>;
}) {
  const assigned = list.input.bankAssignments;
  // Joins names already assigned with those still unmatched, and the Set drops repeats: assigned A
  // with unmatched A and B gives A and B. Sorting keeps the fields from changing places when a
  // name moves from one group to the other.
  const names = [...new Set([...Object.keys(assigned), ...preview.unmatchedBanks])].sort();
  // Builds a new object instead of changing the session's. Going back to the empty choice removes
  // the name: { A: 'b1' } with A cleared becomes {}.
  const assign = (name: string, bankId: string) =>
    list.choose({
      bankAssignments: Object.fromEntries(
        Object.entries({ ...assigned, [name]: bankId }).filter(([, id]) => id),
      ),
    });
  if (!names.length) return null;
  return (
    <>
      <Notice tone="warning">
        Dosyadaki bazı banka adları kayıtlı bankalarla eşleşmedi. Banka tahmin edilmez; her ad için kayıtlı
        bir banka seçin veya ilgili satırları çıkarın.
      </Notice>
      <FieldGrid>
        {names.map((name) => (
          <SelectField
            key={name}
            label={`Dosyadaki ad: ${name}`}
            emptyLabel="Banka seçin"
            options={preview.banks.map((bank) => ({ value: bank.id, label: bank.name }))}
            value={assigned[name] ?? ''}
            onChange={(bankId) => assign(name, bankId)}
          />
        ))}
      </FieldGrid>
    </>
  );
}

/**
 * Gives a list of notices, so no texts means that nothing is drawn.
 */
export const Warnings = ({
  texts,
  tone = 'warning',
}: {
  texts: readonly string[];
  tone?: 'warning' | 'danger';
}) =>
  texts.map(
    eachText((text, key) => (
      <Notice key={key} tone={tone}>
        {text}
      </Notice>
    )),
  );

interface TableProps<Line> {
  list: ListImport;
  lines: readonly Line[];
  columns: readonly DataColumn<Line>[];
}

/** The lines of a file, each with the box that takes it out of the import. */
export function LineTable<Line extends { key: string; sourceRow: number; problems: readonly string[] }>({
  list,
  lines,
  columns,
}: TableProps<Line>) {
  const place: DataColumn<Line> = {
    id: 'satir',
    header: 'Satır',
    // A tick means that the line is imported, while the session stores the opposite, the keys
    // taken out. Any state other than true takes the line out.
    cell: ({ key, sourceRow }) => (
      <span className="flex items-center gap-2 tabular-nums">
        <Checkbox
          aria-label={`${sourceRow}. satırı yükle`}
          checked={!list.input.excluded.includes(key)}
          onCheckedChange={(state) => list.include(key, state === true)}
        />
        {sourceRow}
      </span>
    ),
  };
  const problems: DataColumn<Line> = {
    id: 'sorun',
    header: 'Sorun',
    // Gives the table the same joined text that the cell draws, so the column's value and its
    // display agree.
    accessorFn: (line) => line.problems.join(' '),
    cell: (line) => <div className="min-w-40 text-danger">{line.problems.join(' ')}</div>,
    meta: { wrap: true, givesWay: false },
  };
  // The problem column is added only if at least one line has a problem. Rows are identified by
  // key and not by position, so a row keeps its identity when a new preview changes the order.
  return (
    <DataTable
      caption="Dosyadan okunan satırlar"
      data={lines}
      columns={[place, ...columns, ...(lines.some((line) => line.problems.length) ? [problems] : [])]}
      getRowId={({ key }) => key}
      exportable={false}
      maxHeight={300}
    />
  );
}
