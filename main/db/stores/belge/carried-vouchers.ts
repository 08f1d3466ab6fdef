// An uploaded ledger tells its opening and closing vouchers only by their wording.
import { or, sql } from 'drizzle-orm';
import { ledgerEntries } from '../../schema/index.ts';

/** SQLite folds no Turkish letter, so each pattern names both cases. A "kredi kapanışı" is an ordinary entry. */
export const KAPANIS = [
  '[Kk][Aa][Pp][Aa][Nn][Iıi][ŞşSs]',
  '*[Kk][Aa][Pp][Aa][Nn][Iıi][ŞşSs] [Ff][İiI][ŞşSs]*',
  '*[Kk][Aa][Pp][Aa][Nn][Iıi][ŞşSs] [Kk][Aa][Yy]*',
];
export const DEVIR_ACILIS = [
  '*[Aa][ÇçCc][Iıi][Ll][Iıi][ŞşSs]*',
  '*[Dd][Ee][Vv][İiI][Rr]*',
  '*[Dd][Ee][Vv][Rr][Ee][Dd][Ee][Nn]*',
];

export const says = (patterns: readonly string[]) =>
  or(...patterns.map((pattern) => sql`coalesce(${ledgerEntries.description}, '') GLOB ${pattern}`));
