import { NEVER, type Span } from '../../dates/span.ts';
import { listeMetni } from '../../rapor/degerlendirme/items.ts';
import { normalizeForSearch } from '../../text/folding.ts';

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

interface Employment {
  code: string;
  displayName: string | null;
  birthDate: string | null;
  hireDate: string | null;
  exitDate: string | null;
}

/**
 * Whether both records are one person's, the first of an earlier time: who comes back or moves to another workplace has
 * a new record under the same code. A code may also have gone to somebody else, as far as name and birth tell.
 */
export function isEarlierTimeOf(now: Employment, earlier: Employment): boolean {
  const agree = (a: string | null, b: string | null) =>
    !a || !b || normalizeForSearch(a) === normalizeForSearch(b);
  return (
    earlier.code === now.code &&
    (earlier.hireDate ?? '') < (now.hireDate ?? '') &&
    earlier.exitDate !== null &&
    earlier.exitDate <= (now.hireDate ?? '') &&
    agree(earlier.displayName, now.displayName) &&
    agree(earlier.birthDate, now.birthDate)
  );
}

const CODES_SHOWN = 5;

/** Of whom a list says that they were hired again, to a user who may not archive their old records. */
export const returnedNote = (codes: readonly string[]): string =>
  `${listeMetni(codes, CODES_SHOWN)} yeniden işe girmiş, ama eklenmedi: önceki kaydı arşive alınmalı. Silme yetkisi olan biri listeyi yeniden aktarsın.`;
