/*
 * Looks through the cached table lists of a company's SQL sources for names that suggest a role in
 * a book, and returns them as candidates with a message for the user. No table is opened, so each
 * candidate is marked as still to be verified.
 */
import { type BookTableRole, PROFILE_ROLES, roleOf } from '#shared/analiz/defter/program-tables.ts';
import type { defterProgramKesfi } from '#shared/contracts/analiz/defter.ts';
import type { ResultOf } from '#shared/contracts/define.ts';
import type { Db } from '../../db/connection.ts';
import { listDataSources } from '../../db/stores/kaynak/data-sources.ts';
import { listTablesCache } from '../../db/stores/kaynak/source-tables.ts';

const NO_SOURCE =
  'Bu şirket için muhasebe programı bağlantısı yok. İşletme ve serbest meslek kayıtları için Defter-Beyan Sistemi dışa aktarımını (Excel / CSV) kullanın.';
const NO_TABLE =
  'Bu kurulumda işletme defteri tabloları bulunamadı; DBS dışa aktarımı kullanın. Kaynaklar ekranında keşfi yeniledikten sonra yeniden deneyebilirsiniz.';
const foundTables = (count: number) =>
  `${count} aday tablo bulundu. Adlar doğrulanmadığı için kayıtlar otomatik okunmaz; tabloları Kaynaklar ekranında inceleyin, kayıtları şimdilik Defter-Beyan Sistemi dışa aktarımıyla alın.`;

/** Tables of the company's accounting programs that may hold its book. Their names are a guess: nothing reads them. */
export function discoverBookTables(db: Db, companyId: string): ResultOf<typeof defterProgramKesfi> {
  // Sources of other kinds are dropped here, so a company that has only those is told that it has
  // no connection.
  const sources = listDataSources(db, { companyId }).filter(({ kind }) => kind === 'sql');
  const candidates = sources.flatMap(({ id }) =>
    listTablesCache(db, id).flatMap(({ schemaName, tableName }) => {
      // A table whose name tells no role is left out, and so doesn't count in the message either.
      const role = roleOf(tableName);
      return role ? [candidate(id, schemaName, tableName, role)] : [];
    }),
  );
  // The profiles' tables come from a fixed list and are returned even where no source was found;
  // their arrays are copied, so a caller can't change the shared list.
  return {
    sources,
    candidates,
    profileCandidates: PROFILE_ROLES.flatMap(({ profile, isletme, serbestMeslek }) => [
      { profile, role: 'isletme' as const, tables: [...isletme] },
      { profile, role: 'serbestMeslek' as const, tables: [...serbestMeslek] },
    ]),
    message: messageFor(sources.length, candidates.length),
  };
}

const candidate = (dataSourceId: string, schema: string, table: string, role: BookTableRole) => ({
  dataSourceId,
  schema,
  table,
  role,
  verified: 'dogrulanmali' as const,
});

/**
 * The missing source is told first, since without one there can be no candidates: 0 sources give
 * the first text, 2 sources without a match the second, and 2 with 3 matches "3 aday tablo
 * bulundu".
 */
function messageFor(sources: number, candidates: number): string {
  if (!sources) return NO_SOURCE;
  return candidates ? foundTables(candidates) : NO_TABLE;
}
