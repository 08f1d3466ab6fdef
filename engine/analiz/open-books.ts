// What an analysis says of books that went on changing after they were read.
import type { OpenBooks } from '#shared/analiz/snapshot/amounts.ts';
import type { HeldBooks } from '#shared/belge/taninma/outcome.ts';
import { formatDate } from '#shared/text/dates.ts';
import type { PeriodStatements } from './statements.ts';

export const openBooks = (held: HeldBooks | undefined): OpenBooks =>
  held?.until
    ? {
        length: `Kayıtlar ${formatDate(held.until)} gününe kadar gidiyor; son ay bitmediği hâlde tam sayıldı.`,
      }
    : {};

export const withOpenBooks = (statements: PeriodStatements, open: OpenBooks): PeriodStatements =>
  Object.keys(open).length ? { ...statements, snapshot: { ...statements.snapshot, open } } : statements;
