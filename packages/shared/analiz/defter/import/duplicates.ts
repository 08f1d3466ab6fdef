import { normalizeImportText } from '../../../sheets/list-cells.ts';
import type { BookEntryKind } from '../entries.ts';

export interface NumberedDocument {
  rowNo: number;
  documentNo: string | null;
  kind: BookEntryKind;
}

export interface RepeatedDocument {
  kind: BookEntryKind;
  /** As the first row writes it. */
  documentNo: string;
  rowNos: number[];
}

/** Document numbers that several rows of a kind carry, however they write them. */
export function findDuplicateDocuments(rows: readonly NumberedDocument[]): RepeatedDocument[] {
  const groups = new Map<string, RepeatedDocument>();
  for (const { rowNo, documentNo, kind } of rows) {
    const folded = normalizeImportText(documentNo);
    if (!documentNo || !folded) continue;
    const key = `${kind} ${folded}`;
    const group = groups.get(key);
    if (group) group.rowNos.push(rowNo);
    else groups.set(key, { kind, documentNo, rowNos: [rowNo] });
  }
  return [...groups.values()].filter(({ rowNos }) => rowNos.length > 1);
}
