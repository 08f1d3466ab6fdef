import type { BookEntryKind } from '#shared/defter/entries.ts';
import type { BookImportMapping } from '#shared/defter/import/columns.ts';

/** How a picked list is to be read. */
export interface Choices {
  sheetIndex: number;
  /** From 0. */
  headerRow: number;
  mapping: BookImportMapping;
  defaultKind: BookEntryKind | '';
}
