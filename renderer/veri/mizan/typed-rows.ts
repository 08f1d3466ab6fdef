import { useKeptEntries } from '#kit/form/kept-entries.ts';

export const FIELDS = ['accountCode', 'accountName', 'debit', 'credit'] as const;
export type Field = (typeof FIELDS)[number];
export type TypedRow = Readonly<Record<Field, string>> & { key: number };

const BLANK_ROWS = 8;

export const blankRow = (key: number): TypedRow => ({
  key,
  accountCode: '',
  accountName: '',
  debit: '',
  credit: '',
});

export const blankRows = (from: number): TypedRow[] =>
  Array.from({ length: BLANK_ROWS }, (_, index) => blankRow(from + index));

/** An amount without an account counts, too: it must not get lost unsaid. */
export const isFilled = (row: TypedRow) => FIELDS.some((field) => row[field].trim());

/** The accounts of a trial balance that is being typed by hand. */
export const useTypedRows = () => useKeptEntries<readonly TypedRow[]>('veri.elle-mizan', () => blankRows(0));
