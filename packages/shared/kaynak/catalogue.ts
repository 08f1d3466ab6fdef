// The tables of a restored copy, as far as the program may name them.
import { foldChars } from '../text/folding.ts';

export interface CatalogueTable {
  schema: string;
  table: string;
  rowEstimate: number | null;
  /** Without the sensitive ones. */
  columns: readonly string[];
}

/** Names are compared without letter case, Turkish letters, blanks and underscores. */
export const katla = (name: string): string => foldChars(name).replace(/[ _]/g, '');

const SENSITIVE_COLUMN = /sifre|parola|passw|pwd|kullanici|username|login/;

/** Passwords and user names: no query may name their columns. */
export const isSensitiveColumn = (name: string): boolean => SENSITIVE_COLUMN.test(katla(name));
