import { columnLetter } from '#shared/sheets/sheet.ts';
import { SelectField } from './controlled-fields.tsx';

/** The first rows of a sheet as texts, among them its headings. */
type Head = readonly (readonly string[])[];

/** A long heading is cut instead of widening its field. */
const WITHIN_CELL = 'min-w-0 grid-cols-1';

interface Choice<Value> {
  /** Counted from 0. */
  value: Value;
  onChange(value: Value): void;
}

export function SheetField({
  sheets,
  value,
  onChange,
}: Choice<number> & { sheets: readonly { index: number; name: string }[] }) {
  return (
    <SelectField
      className={WITHIN_CELL}
      label="Sayfa"
      value={String(value)}
      options={sheets.map(({ index, name }) => ({ value: String(index), label: name }))}
      onChange={(index) => onChange(index ? Number(index) : -1)}
    />
  );
}

/** `noneLabel` offers -1, for a table without headings. */
export function HeaderRowField({
  head,
  value,
  onChange,
  noneLabel,
}: Choice<number> & { head: Head; noneLabel?: string }) {
  return (
    <SelectField
      className={WITHIN_CELL}
      label="Başlık satırı"
      emptyLabel={noneLabel}
      value={value < 0 ? '' : String(value)}
      options={head.map((row, index) => ({
        value: String(index),
        label: [`${index + 1}. satır`, row.find(Boolean)].filter(Boolean).join(' · '),
      }))}
      onChange={(index) => onChange(Number(index))}
    />
  );
}

interface ColumnProps extends Choice<number | null> {
  label: string;
  required?: boolean;
  head: Head;
  headerRow: number;
}

/** Which column of a sheet fills a field, if any. */
export function ColumnField({ head, headerRow, value, onChange, ...row }: ColumnProps) {
  const width = Math.max(0, ...head.map(({ length }) => length));
  return (
    <SelectField
      className={WITHIN_CELL}
      {...row}
      emptyLabel="Sütun yok"
      value={String(value ?? '')}
      options={Array.from({ length: width }, (_, index) => ({
        value: String(index),
        label: [columnLetter(index), head[headerRow]?.[index]].filter(Boolean).join(' · '),
      }))}
      onChange={(column) => onChange(column ? Number(column) : null)}
    />
  );
}
