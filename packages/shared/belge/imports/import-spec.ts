import type { Cell } from '../../sheets/sheet.ts';

/** A field that an import fills from a column of the file. */
export interface ImportColumnSpec {
  /** "ad.2" goes on with "ad", where a file has one field in two columns: it is read into the same value. */
  key: string;
  label: string;
  /** Further headings under which files carry the field. */
  synonyms: readonly string[];
  kind: 'money' | 'date' | 'currency' | 'integer' | 'text';
  /** Every row must have a value. */
  required: boolean;
  /** Takes part in telling whether two rows are the same. */
  identity: boolean;
  /** What to fill in, as the object of a sentence: "fatura numarasını". */
  hint?: string;
  /** The money field whose currency it tells, where that field's own column doesn't. */
  currencyOf?: string;
}

/** What one kind of import brings in. */
export interface ImportSpec {
  /** Its runs are stored under it, and so are the identities of their rows. */
  kind: string;
  columns: readonly ImportColumnSpec[];
  /** In which its money is; lira where it isn't named. */
  currency?: string;
  /** What a row's fields mean together, where one of them alone would mislead. */
  settle?(typed: ParsedImportRow['typed']): ParsedImportRow['typed'];
  /** Why a row whose fields can all be read would still be refused; none when it wouldn't. */
  refusal?(typed: ParsedImportRow['typed']): string | undefined;
  /** The money field whose sum is compared with the total of the source document. */
  totalColumn?: string;
}

export type ImportCells = readonly Cell[];

/** Each field's column in the file, counted from 0; null for none. */
export type ImportMapping = Readonly<Record<string, number | null>>;

export interface ImportIssue {
  rowNo: number;
  kind: 'hatali' | 'mukerrer-dosya' | 'mukerrer-gecmis';
  /** The field that can't be read. */
  column: string | null;
  reason: string;
  fix: string;
}

export interface ParsedImportRow {
  /** As the user sees it in the file. */
  rowNo: number;
  raw: Readonly<Record<string, string>>;
  /** Money as whole kuruş, dates as year-month-day. */
  typed: Readonly<Record<string, string>>;
  identity: string;
}

export interface ParsedImport {
  rows: readonly ParsedImportRow[];
  issues: readonly ImportIssue[];
  blankRowNos: readonly number[];
}

/** Makes an import's columns by key, name, kind and further names; the import decides which it can't do without. */
export const columnsWith =
  (
    flagsOf: (
      column: Pick<ImportColumnSpec, 'key' | 'kind'>,
    ) => Pick<ImportColumnSpec, 'required' | 'identity'>,
  ) =>
  (key: string, label: string, kind: ImportColumnSpec['kind'], ...synonyms: string[]): ImportColumnSpec => ({
    key,
    label,
    kind,
    synonyms,
    ...flagsOf({ key, kind }),
  });
