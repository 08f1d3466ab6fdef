import { NEVER, type Span } from '../../dates/span.ts';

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
