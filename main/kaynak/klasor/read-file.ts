// A database file is read through a temporary copy, which is dropped whatever happens.

import type { ResultOf } from '#shared/contracts/define.ts';
import type { zirveKlsSgkOku } from '#shared/contracts/kaynak/klasor.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { calisanlarOf } from '#shared/kaynak/klasor/calisanlar.ts';
import { type AdayDosya, bos, type DosyaOzeti } from '#shared/kaynak/klasor/dosya-ozeti.ts';
import { ZIRVE_SINIRLAR } from '#shared/kaynak/klasor/limits.ts';
import { type KatalogPlani, katalogPlanla, type TableName } from '#shared/kaynak/klasor/plan.ts';
import {
  buildCountQuery,
  buildZirveBordroQuery,
  buildZirveKartQuery,
  buildZirveYilQuery,
  cellOf,
  kartSatirlari,
} from '#shared/kaynak/klasor/queries.ts';
import { numberOf, QUERY_IDS, type ReadStep, type SqlTaskResult } from '#shared/kaynak/sql/task.ts';
import { formatInteger } from '#shared/text/display.ts';
import type { JobHandle } from '../../runtime/threads/job-registry.ts';
import { discardCopy, localAdminTarget, localSpec } from '../backups/copies.ts';
import { inspectBackupFile } from '../backups/inspect.ts';
import { restorableFormat, restoreLocalCopy } from '../backups/restore.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { kopyaKatalogu } from '../sql/discovery.ts';
import { runRead, sqlError } from '../sql/read.ts';

/**
 * Adds to the job's signal and progress what a restore needs to name its copy.
 */
export interface CopyWork extends JobHandle {
  runtime: KaynakRuntime;
  /** Goes into the copy's name. */
  label: string;
  now: string;
}

/** Refuses a file that can't be restored. */
export async function inspectCandidate({ path, companionPath }: AdayDosya) {
  // A companion found by the inspection goes before the one the scan had noted, which serves as
  // the fallback.
  const { format, companion } = await inspectBackupFile(path);
  return {
    restorable: restorableFormat(format),
    request: { filePath: path, format, companionPath: companion ?? companionPath },
  };
}

/**
 * Runs the steps on the copy and gives their rows by step id.
 */
type KopyadaOku = (steps: ReadStep[]) => Promise<SqlTaskResult['results']>;

/**
 * Restores the file, plans from its catalogue which tables to read, and lends both to use. The
 * copy lives exactly as long as that call, so kopyadaOku must not be kept for later.
 */
async function withTemporaryCopy<Result>(
  { runtime, label, now, signal, progress: onProgress }: CopyWork,
  file: AdayDosya,
  use: (plan: KatalogPlani, kopyadaOku: KopyadaOku) => Promise<Result>,
): Promise<Result> {
  const { request } = await inspectCandidate(file);
  // Inspecting and restoring stand outside the try: when they fail there is no name to drop, and
  // their errors pass on unchanged, which lets dosyaOku recognise a file error by its path.
  const { databaseName } = await restoreLocalCopy(runtime, {
    ...request,
    label,
    stamp: now,
    signal,
    onProgress,
  });
  try {
    const [read, spec] = [{ runtime, signal, onProgress }, localSpec(databaseName)];
    const { katalog, yasakSutunSayisi } = await kopyaKatalogu(read, spec, now);
    // The await matters: returning the bare promise would run the finally block, and drop the
    // copy, while use was still reading. An empty list of steps gives an empty result without a
    // query.
    return await use(katalogPlanla(katalog, yasakSutunSayisi), async (steps) =>
      steps.length ? (await runRead(read, spec, steps)).results : {},
    );
  } catch (error) {
    throw sqlError(error);
  } finally {
    // Also runs after a cancellation, and before the error or the result reaches the caller.
    await discardCopy(runtime, localAdminTarget(runtime), databaseName);
  }
}

/**
 * Vouchers decide first, so a file with a year's books is 'yil' however many cards it has.
 * Otherwise two or more cards make a list of firms, one makes 'genel' and none makes 'belirsiz'.
 */
function roleOf({ yil }: KatalogPlani, cards: number): DosyaOzeti['rol'] {
  if (yil) return 'yil';
  if (cards > 1) return 'kayit_listesi';
  return cards ? 'genel' : 'belirsiz';
}

async function summarise(file: AdayDosya, plan: KatalogPlani, kopyadaOku: KopyadaOku): Promise<DosyaOzeti> {
  const limit = ZIRVE_SINIRLAR.value.maxKartSatiri;
  // The index keeps the ids apart when several tables hold cards, and the same steps are used
  // below to collect the rows in order.
  const cardSteps = plan.kartlar.map((card, index) => ({
    id: `${QUERY_IDS.zirveKart}:${index}`,
    sql: buildZirveKartQuery(card),
    params: { limit },
    maxRows: limit,
    label: 'Firma kartı okunuyor',
  }));
  // Tables the plan didn't find drop out here, so a query is built just for those that exist.
  const tables: TableName[] = [plan.yil?.accounts, plan.bordro, ...plan.defterTablolari].flatMap(
    (table) => table ?? [],
  );
  // The id comes from the table's place in the list, found by object identity; callers must pass
  // the plan's own object, not a copy of it.
  const countId = (table: TableName) => `${QUERY_IDS.zirveSayim}:${tables.indexOf(table)}`;
  const results = await kopyadaOku([
    ...cardSteps,
    ...(plan.yil
      ? [
          {
            id: QUERY_IDS.zirveYil,
            sql: buildZirveYilQuery(plan.yil.lines),
            maxRows: 1,
            label: 'Fişler sayılıyor',
          },
        ]
      : []),
    ...tables.map((table) => ({ id: countId(table), sql: buildCountQuery(table), maxRows: 1 })),
  ]);
  // A missing table gives null and not 0, which keeps "no such table" apart from "no rows".
  const rowsOf = (table: TableName | null) => table && numberOf(results[countId(table)]?.[0]?.n);
  const kartlar = kartSatirlari(cardSteps.flatMap(({ id }) => results[id] ?? []));
  const year = results[QUERY_IDS.zirveYil]?.[0];
  // Starts from the blank summary and overwrites what was read. The role goes by the cards
  // obtained, not by the number of card tables, and a payroll table without rows counts as no
  // payroll.
  return {
    ...bos(file, 'okundu', null),
    rol: roleOf(plan, kartlar.length),
    tabloSayisi: plan.tabloSayisi,
    kartlar,
    yil: plan.yil && {
      fisSatiri: numberOf(year?.n),
      ilkTarih: cellOf(year, 'ilk'),
      sonTarih: cellOf(year, 'son'),
      hesapSayisi: rowsOf(plan.yil.accounts),
    },
    defterTablolari: plan.defterTablolari.map((book) => ({
      table: book.table,
      rol: book.rol,
      satir: rowsOf(book),
    })),
    bordro: { var: Boolean(rowsOf(plan.bordro)) },
    yasakSutunSayisi: plan.yasakSutunSayisi,
  };
}

/** No right to read it, held by another program, or gone since the scan: the next scan tries again. */
export const ACILAMADI =
  'Dosya açılamadı. Okuma izninizi ve dosyanın başka bir programda açık olup olmadığını denetleyip klasörü yeniden tarayın.';
/**
 * File system errors in Node carry the path they failed on. An error about another path, such as
 * the companion's, is not put down to this file.
 */
const isOfFile = (error: unknown, { path }: AdayDosya) =>
  error instanceof Error && 'path' in error && error.path === path;

/** Raises when the fault is not the file's: its summary would be cached, and the file never tried again. */
export async function dosyaOku(work: CopyWork, file: AdayDosya): Promise<DosyaOzeti> {
  // Checked first, since a file this large would be copied in vain. The summary 'atlandi' also
  // takes it out of the queue for later passes.
  if (file.boyutBayt > ZIRVE_SINIRLAR.value.maxDosyaBayt)
    return bos(file, 'atlandi', 'Dosya çok büyük (10 GB üstü); LocalDB bu boyutta veri tabanı açamaz.');
  try {
    return await withTemporaryCopy(work, file, (plan, kopyadaOku) => summarise(file, plan, kopyadaOku));
  } catch (error) {
    // Comes before the next check, which would raise it: a file system error is no ZvError.
    if (isOfFile(error, file)) return bos(file, 'okunamadi', ACILAMADI);
    // Raised are a cancellation, an unexpected error and a ZvError that names a tool, as
    // requireLocalDb's does. Object() turns missing details into an empty object, on which "in"
    // can be used.
    if (work.signal.aborted || !(error instanceof ZvError) || 'tool' in Object(error.details)) throw error;
    return bos(file, 'okunamadi', error.message);
  }
}

const NO_EXIT_DATES =
  'Bordro tablosunda işten çıkış tarihi sütunu bulunamadı; ayrılmış olanlar da çalışıyor görünür. Aktarmadan önce çıkış tarihlerini tamamlayın.';

/**
 * Reads the employees of one file. Unlike dosyaOku it turns no error into a result, so a failed
 * restore or query reaches the caller.
 */
export const bordroOku = (work: CopyWork, file: AdayDosya): Promise<ResultOf<typeof zirveKlsSgkOku>> =>
  withTemporaryCopy(work, file, async ({ bordro, bordroNeden }, kopyadaOku) => {
    // The empty answer, from which both results below start.
    const nothing = {
      tablo: null,
      sutunlar: [],
      satirlar: [],
      kesildi: false,
      uyarilar: [],
      kimlikNumarasiOkunmadi: true as const,
    };
    if (!bordro) return { ...nothing, durum: 'bulunamadi', mesaj: bordroNeden ?? '' };
    const most = ZIRVE_SINIRLAR.value.maxCalisanSatiri;
    const id = `${QUERY_IDS.zirveBordro}:0`;
    // One row more than the limit is asked for, to learn whether there are more. With a limit of
    // 100, getting 101 rows means the list was cut and the last is left out.
    const { [id]: rows = [] } = await kopyadaOku([
      {
        id,
        sql: buildZirveBordroQuery(bordro),
        params: { limit: most + 1 },
        maxRows: most + 1,
        label: 'Bordro satırları okunuyor',
      },
    ]);
    const { satirlar, uyarilar } = calisanlarOf(rows.slice(0, most));
    const { code, name, surname, birthDate, hireDate, exitDate, disabled } = bordro;
    const kesildi = rows.length > most;
    // The warning on missing exit dates appears if there are employees to whom it could apply and
    // the table has no such column.
    return {
      ...nothing,
      durum: satirlar.length ? 'okundu' : 'bos',
      mesaj: satirlar.length
        ? `${formatInteger(satirlar.length)} çalışan okundu; kimlik numaraları okunmadı.`
        : 'Bordro tablosunda alınabilecek çalışan yok.',
      tablo: `${bordro.schema}.${bordro.table}`,
      sutunlar: [code, name, surname, birthDate, hireDate, exitDate, disabled].flatMap(
        (column) => column ?? [],
      ),
      satirlar,
      kesildi,
      uyarilar: [
        ...(kesildi ? [`Yalnız ilk ${most} satır okundu.`] : []),
        ...(exitDate || !satirlar.length ? [] : [NO_EXIT_DATES]),
        ...uyarilar,
      ],
    };
  });
