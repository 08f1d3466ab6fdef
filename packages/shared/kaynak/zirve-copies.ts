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

const yearsIn = (name: string): string[] => name.match(/(?<!\d)20\d\d(?!\d)/g) ?? [];

/** A copy holds one year, of which only the source's name tells: first those that name it, then those that name none. */
export function zirveKopyaKaynaklari<Copy extends Source>(sources: readonly Copy[], year: number): Copy[] {
  const copies = sources.filter(isReadyZirveCopy);
  return [
    ...copies.filter(({ name }) => yearsIn(name).includes(String(year))),
    ...copies.filter(({ name }) => !yearsIn(name).length),
  ];
}
