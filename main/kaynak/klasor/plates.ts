// A folder of tax plates, read into a table that waits for the user's confirmation.
import { createHash, randomUUID } from 'node:crypto';
import { basename, extname } from 'node:path';
import { levhaDegerlendirmesi } from '#shared/belge/levha/klasor.ts';
import { levhaSatiri, levhaTablosu } from '#shared/belge/levha/tablo.ts';
import type { ResultOf } from '#shared/contracts/define.ts';
import type { zirveKlsLevhaKlasoruOku } from '#shared/contracts/kaynak/klasor.ts';
import { ZIRVE_SINIRLAR } from '#shared/kaynak/klasor/limits.ts';
import { compareText } from '#shared/text/folding.ts';
import { companiesOfUser, type LevhaKalemi, levhaOturumlari } from '../../belge/levha/plate-tables.ts';
import { LEVHA_UZANTILARI, prepareLevhaFile } from '../../belge/levha/read-plate.ts';
import type { HandlerContext } from '../../router/context.ts';
import { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { walk } from './folders.ts';
import { auditFolderRead, firmsOf, type Tarama } from './scans.ts';

/**
 * The picked folder is level 0, so files in c/2/3 are found and those in c/2/3/4 are not.
 */
const DEEPEST = 3;
const SESSION_LIFE_MS = 2 * 60 * 60 * 1000;
const UNREADABLE =
  'Dosya okunamadı. Dosyanın bozuk olmadığını ve başka bir programda açık olmadığını denetleyin.';

export interface ReadPlates {
  oturum: string;
  kalemler: Map<string, LevhaKalemi>;
  sinirAsildi: boolean;
}

/**
 * Entries that are not plain files or have another extension are skipped and do not count towards
 * the limit.
 */
async function levhaDosyalariniListele(folder: string) {
  const paths: string[] = [];
  let sinirAsildi = false;
  for await (const { path, isFile } of walk(folder, DEEPEST)) {
    if (!isFile || !LEVHA_UZANTILARI.includes(extname(path).slice(1).toLowerCase())) continue;
    // True only when a further plate turns up after the list is full: with a limit of 3, three
    // files are complete and a fourth sets the flag and is left out.
    sinirAsildi = paths.length === ZIRVE_SINIRLAR.value.maxLevhaDosyasi;
    if (sinirAsildi) break;
    paths.push(path);
  }
  // The walk yields a folder's files in the order the disk gives them; sorting makes the L numbers
  // follow the paths.
  return { paths: paths.sort(compareText), sinirAsildi };
}

/** The bytes stay on disk; their digest tells at the confirmation whether the file is still the one that was read. */
async function plateAt(path: string, { logger }: HandlerContext): Promise<LevhaKalemi> {
  const place = { path, tampon: new Uint8Array() };
  try {
    const { fileName, text, ocrUsed, notes, failure, buffer } = await prepareLevhaFile(path, {
      worker: new ParseWorkerClient(logger),
    });
    return {
      ...place,
      fileName,
      text,
      ocrUsed,
      notes,
      failure,
      sha256: createHash('sha256').update(buffer).digest('hex'),
    };
  } catch (error) {
    logger.warn('Levha dosyası okuma', error);
    // A file that fails still gets a row, so one bad plate does not end the run. It carries no
    // digest, as there were no bytes to take it from.
    return { ...place, fileName: basename(path), text: '', ocrUsed: false, notes: [], failure: UNREADABLE };
  }
}

/**
 * Returns null when no folder is picked; no job is run and no session is opened then.
 */
export async function readPlateFolder(
  runtime: KaynakRuntime,
  jobId: string,
  ctx: HandlerContext,
): Promise<ReadPlates | null> {
  const folder = await runtime.pickFolder('Vergi levhası dosyalarının bulunduğu klasörü seçin');
  if (!folder) return null;
  const { paths, sinirAsildi } = await levhaDosyalariniListele(folder);
  const userId = ctx.requireUser().id;
  const kalemler = new Map<string, LevhaKalemi>();
  await runtime.jobs.run(jobId, userId, async ({ signal, progress }) => {
    for (const [index, path] of paths.entries()) {
      // Cancelling leaves the loop without an error of its own, and the plates read so far stay in
      // kalemler.
      if (signal.aborted) return;
      // The share counts finished plates: with four files the steps report 0, 0.25, 0.5 and 0.75.
      progress(`${index + 1} / ${paths.length} levha okunuyor`, index / paths.length);
      kalemler.set(`L${index + 1}`, await plateAt(path, ctx));
    }
  });
  const [oturum, olusturulma] = [randomUUID(), ctx.nowDate.getTime()];
  // The sessions are shared through the router. Old ones are cleared only here, when another
  // folder has been read; the new one has age 0 and so survives the sweep.
  const sessions = levhaOturumlari(runtime.router).set(oturum, { userId, olusturulma, kalemler });
  for (const [key, session] of sessions)
    if (olusturulma - session.olusturulma > SESSION_LIFE_MS) sessions.delete(key);
  return { oturum, kalemler, sinirAsildi };
}

/**
 * A cancelled pick still gets a full table, built from empty lists, so the caller receives the
 * same shape either way. Without a scan the plates are matched against companies alone.
 */
export function plateFolderTable(
  read: ReadPlates | null,
  scan: Tarama | null,
  ctx: HandlerContext,
): ResultOf<typeof zirveKlsLevhaKlasoruOku> {
  const companies = read ? companiesOfUser(ctx) : [];
  const firms = read && scan ? firmsOf(scan) : [];
  const rows = [...(read?.kalemler ?? [])].map(([key, plate]) =>
    levhaSatiri(key, plate, companies, ctx.nowDate, firms),
  );
  const table = levhaTablosu(rows, companies, firms);
  const sayilar = { ...table.sayilar, sinirAsildi: read?.sinirAsildi ?? false };
  if (!read)
    return {
      ...table,
      status: 'iptal',
      oturum: null,
      sayilar,
      degerlendirme: { duzey: 'eksik', yargi: 'Klasör seçilmedi.', dikkat: [], yolGosterme: [] },
    };
  // Reached only when a folder was read; a cancelled pick leaves no audit entry.
  auditFolderRead(ctx, 0, { ...sayilar, hicbirSeyYazilmadi: true });
  return {
    ...table,
    status: 'ok',
    oturum: read.oturum,
    sayilar,
    degerlendirme: levhaDegerlendirmesi(table, read.sinirAsildi),
  };
}
