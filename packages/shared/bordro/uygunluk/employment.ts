import { NEVER, type Span } from '../../dates/span.ts';
import { listeMetni } from '../../rapor/degerlendirme/items.ts';

/**
 * From when to when somebody is employed. Staff has no status for having left: who has an exit date counts for the days
 * before, archived or not, and who was archived without one counts nowhere.
 */
export const employmentSpan = ({
  status,
  hireDate,
  exitDate,
}: {
  status: 'aktif' | 'arsiv';
  hireDate: string | null;
  exitDate: string | null;
}): Span => (status === 'arsiv' && !exitDate ? NEVER : { from: hireDate, to: exitDate });

const CODES_SHOWN = 5;

/** Of whom a list says that they were hired again, to a user who may not archive their old records. */
export const returnedNote = (codes: readonly string[]): string =>
  `${listeMetni(codes, CODES_SHOWN)} yeniden işe girmiş, ama eklenmedi: önceki kaydı arşive alınmalı. Silme yetkisi olan biri listeyi yeniden aktarsın.`;
