import { namesYear, yearsNamed } from './firms/database-names.ts';
import type { AccessMode, AccountingProgram } from './programs.ts';

interface Source {
  name: string;
  program: AccountingProgram;
  accessMode: AccessMode;
  status: string;
  database: string | null;
}

export const isReadyZirveCopy = ({ program, accessMode, status, database }: Source): boolean =>
  program === 'zirve' && accessMode !== 'canli' && status === 'hazir' && Boolean(database);

/** A copy holds one year, of which only the source's name tells: first those that name it, then those that name none. */
export function zirveKopyaKaynaklari<Copy extends Source>(sources: readonly Copy[], year: number): Copy[] {
  const copies = sources.filter(isReadyZirveCopy);
  return [
    ...copies.filter(({ name }) => namesYear(name, year)),
    ...copies.filter(({ name }) => !yearsNamed(name).length),
  ];
}
