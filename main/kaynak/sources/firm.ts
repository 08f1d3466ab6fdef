// An accounting program may hold several firms with one tax number: branches, or a firm that got a new code.
// They are one company here. Each has a source of its own, and a period holds the books of one of them.
import type { AccountingProgram } from '#shared/kaynak/programs.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { dataSources } from '../../db/schema/index.ts';
import { getActiveJournalImport } from '../../db/stores/belge/journal-imports.ts';
import type { DataSourceRow } from '../../db/stores/kaynak/data-sources.ts';
import { getGelirGiderYillik } from '../../db/stores/kaynak/gelir-gider.ts';
import { latestSyncedBalanceStatus } from '../../db/stores/kaynak/source-syncs.ts';
import { optionsOf } from './source.ts';

/** As much as the form of a source takes. */
const MOST_NAME_LENGTH = 120;

export interface ProgramFirm {
  /** How the program tells its firms apart; none where that can't be seen. */
  anahtar: string;
  ad: string;
}

const isOf = (source: DataSourceRow, { anahtar }: ProgramFirm) =>
  optionsOf(source).firma?.anahtar === anahtar;

/** Of sources that come from the same place. One from before firms were noted may be anyone's. */
export const sourceOfFirm = (
  sources: readonly DataSourceRow[],
  firma: ProgramFirm | null,
): DataSourceRow | undefined =>
  firma
    ? (sources.find((source) => isOf(source, firma)) ?? sources.find((source) => !optionsOf(source).firma))
    : sources[0];

/** The source of a company's second firm has the firm behind its name. */
export const sourceNameFor = (name: string, firma: ProgramFirm | null, others: readonly DataSourceRow[]) =>
  firma && others.length ? `${name} · ${firma.ad}`.slice(0, MOST_NAME_LENGTH) : name;

interface Place {
  companyId: string;
  periodId: string;
  program: AccountingProgram;
}

/** Why the firm's books can't be written: the period holds another firm's, which would be lost. */
export function otherFirmsBooks(
  db: Db,
  { companyId, periodId, program }: Place,
  firma: ProgramFirm | null | undefined,
): string | null {
  if (!firma) return null;
  const held = [
    getActiveJournalImport(db, companyId, periodId),
    getGelirGiderYillik(db, companyId, periodId),
  ];
  for (const { dataSourceId } of held.filter((books) => books !== undefined)) {
    const source = dataSourceId ? findById({ db }, dataSources, dataSourceId) : undefined;
    const other = source && optionsOf(source).firma;
    if (!other || source.program !== program || source.status === 'arsiv' || isOf(source, firma)) continue;
    // A rejected draft or a withdrawn analysis leaves the period free.
    if (latestSyncedBalanceStatus(db, source.id, periodId) === 'reddedildi') continue;
    return `Dönemde aynı vergi numaralı başka bir firmanın (${other.ad}) kayıtları duruyor; bu firmanınki yazılmadı. Onların yerine bunları almak için önce Veri > Kaynaklar ekranında “${source.name}” kaynağını arşivleyin.`;
  }
  return null;
}
