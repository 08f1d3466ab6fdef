import { useKeptEntries } from '#kit/form/kept-entries.ts';
import type { DraftSelection } from './selection.ts';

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

export type TypedPlace = Pick<DraftSelection, 'periodId' | 'scale'>;

interface TypedBalances {
  rows: readonly TypedRow[];
  /** For what they are typed, and in which unit; null while there are none. */
  place: TypedPlace | null;
}

const nothingTyped = (): TypedBalances => ({ rows: blankRows(0), place: null });

/** The accounts of a trial balance that is being typed by hand. */
export const useTypedBalances = () =>
  useKeptEntries('veri.elle-mizan', nothingTyped, { toSave: 'elle girilen mizan' });
