import type { AccountingProgram } from '../../kaynak/programs.ts';
import { normalizeImportText } from '../../sheets/list-cells.ts';

export type BookTableRole = 'isletme' | 'serbestMeslek' | 'belirsiz';

interface ProfileRoles {
  profile: AccountingProgram;
  /** Names of the tables that hold each kind of book. */
  isletme: readonly string[];
  serbestMeslek: readonly string[];
}

export const PROFILE_ROLES: readonly ProfileRoles[] = [
  {
    profile: 'genel_sql',
    isletme: ['ISLETME_DEFTERI', 'GELIR_GIDER_DEFTERI'],
    serbestMeslek: ['SERBEST_MESLEK_DEFTERI', 'KAZANC_DEFTERI'],
  },
];

/** Beginnings of folded table names; the first that fits decides. */
export const BOOK_PROGRAM_TABLE_PATTERNS: readonly (readonly [prefix: string, role: BookTableRole])[] = [
  ['smk', 'serbestMeslek'],
  ['serbest', 'serbestMeslek'],
  ['isletme', 'isletme'],
  ['isl', 'isletme'],
  ['gelirgider', 'belirsiz'],
  ['defterbeyan', 'belirsiz'],
];

const foldedName = (name: string) => normalizeImportText(name).replaceAll(' ', '');

/** What kind of book a table may hold, judged by its name alone. */
export function roleOf(tableName: string): BookTableRole | null {
  const name = foldedName(tableName);
  const isNamed = (names: readonly string[]) => names.some((one) => foldedName(one) === name);
  for (const { isletme, serbestMeslek } of PROFILE_ROLES) {
    if (isNamed(isletme)) return 'isletme';
    if (isNamed(serbestMeslek)) return 'serbestMeslek';
  }
  return BOOK_PROGRAM_TABLE_PATTERNS.find(([prefix]) => name.startsWith(prefix))?.[1] ?? null;
}
