import type { BookEntryKind } from '#shared/analiz/defter/entries.ts';
import type { BookImportMapping } from '#shared/analiz/defter/import/headings/columns.ts';

/** How a picked list is to be read. */
export interface Choices {
  sheetIndex: number;
  /** From 0. */
  headerRow: number;
  mapping: BookImportMapping;
  defaultKind: BookEntryKind | '';
}
