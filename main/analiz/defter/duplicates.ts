import { findDuplicateDocuments, type NumberedDocument } from '#shared/analiz/defter/import/duplicates.ts';
import type { DuplicateDocumentNote } from '#shared/contracts/analiz/defter.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { normalizeImportText } from '#shared/sheets/list-cells.ts';
import type { Db } from '../../db/connection.ts';
import { listBookDocuments } from '../../db/stores/analiz/books.ts';

const NAMED_IN_MESSAGE = 5;

const keyOf = ({ kind, documentNo }: Pick<NumberedDocument, 'kind' | 'documentNo'>) =>
  `${kind} ${normalizeImportText(documentNo)}`;

/** The document numbers that the rows repeat among themselves, then those that the period already has. */
export function duplicateNotes(
  db: Db,
  companyId: string,
  periodId: string,
  rows: readonly NumberedDocument[],
): DuplicateDocumentNote[] {
  const repeated = findDuplicateDocuments(rows);
  const noted = new Set(repeated.map(keyOf));
  // Folded like the rows' own: "a-17" was typed, "A-17" comes in a file.
  const stored = new Set(
    rows.some(({ documentNo }) => documentNo) ? listBookDocuments(db, companyId, periodId).map(keyOf) : [],
  );
  const existing = rows.flatMap((row) => {
    const key = keyOf(row);
    if (!row.documentNo || noted.has(key) || !stored.has(key)) return [];
    noted.add(key);
    return [{ documentNo: row.documentNo, rowNos: [row.rowNo], existing: true }];
  });
  return [
    ...repeated.map(({ documentNo, rowNos }) => ({ documentNo, rowNos, existing: false })),
    ...existing,
  ];
}

/** Asks the user to confirm; the window repeats the call with his consent. */
export function duplicateError(duplicates: readonly DuplicateDocumentNote[]): ZvError {
  const numbers = duplicates.slice(0, NAMED_IN_MESSAGE).map(({ documentNo }) => documentNo);
  const more = duplicates.length > NAMED_IN_MESSAGE ? ', …' : '';
  return new ZvError(
    'DOGRULAMA',
    `Aynı belge numarasıyla birden çok kayıt var (${numbers.join(', ')}${more}). Kayıtları kontrol edin; yine de eklemek için tekrarlı kayıtları onaylayın.`,
    { duplicates, requiresConfirmation: true },
  );
}
