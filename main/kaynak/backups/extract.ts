/*
 * Takes one restorable file out of an archive and puts it into a work folder that the caller makes
 * and removes. ZIP files are read entry by entry, so only what is needed is written; the other
 * formats are unpacked whole by 7-Zip and then searched. Both ways choose by the same rule and
 * return every candidate's name along with the chosen path, from which the warning about the
 * others is made. A missing candidate ends in a refusal.
 */
import { mkdir, readdir } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { hataKodu } from '#shared/errors/system-errors.ts';
import { refusal } from '#shared/errors/zv-error.ts';
import { openArchive } from '#workers/parse/zip-archive.ts';
import { ToolInstallError } from '../araclar/install-error.ts';
import type { ToolEnvironment } from '../tools.ts';
import { logFileNames, ZIP_MOST_ENTRIES } from './inspect.ts';

/**
 * An entry of exactly this size, 4,294,967,296 bytes, still passes.
 */
const ZIP_MAX_ENTRY_BYTES = 4 * 2 ** 30;
const UNOPENED =
  'ZIP arşivi açılamadı; bozuk ya da parola korumalı olabilir. Arşivi açıp .bak dosyasını doğrudan seçin.';

/** Backups, or data files where there is no backup. */
function restorable<File extends { name: string }>(files: readonly File[]): File[] {
  const ending = (end: RegExp) => files.filter(({ name }) => end.test(name));
  const backups = ending(/\.(?:bak|yed)$/i);
  // Data files count only when there is no backup at all: firma.mdf and firma.bak together give
  // just firma.bak.
  return backups.length ? backups : ending(/\.mdf$/i);
}

interface Extracted {
  path: string;
  /** The names of all that could be restored; the first is the one taken. */
  names: string[];
}

async function fromZip(path: string, workDir: string, signal?: AbortSignal): Promise<Extracted> {
  // The archive stays open until the finally block, because the entries are still read from it
  // while they are saved.
  const archive = await openArchive(path, ZIP_MOST_ENTRIES);
  if (!archive) throw refusal(UNOPENED);
  try {
    const found = restorable(archive.entries);
    const [first] = found;
    if (!first) throw refusal('ZIP arşivinin içinde .bak dosyası bulunamadı.');
    const end = extname(first.name).toLowerCase();
    // The entry's stated size is compared before anything is written to the disk.
    if (first.size > ZIP_MAX_ENTRY_BYTES)
      throw refusal(`Arşivdeki ${end} 4 GB’tan büyük; arşivi açıp ${end} dosyasını doğrudan seçin.`);
    // The fixed name keeps folders and odd characters of the entry's name off the disk:
    // Veri/FIRMA.MDF is saved as yedek.mdf. Its ending is kept, since the restore chooses its way
    // by it.
    const target = join(workDir, `yedek${end}`);
    const save = (entry: typeof first, path: string) =>
      entry.saveTo(path, signal).catch((error) => {
        // The disk's own failures, such as a full one, have their own sentences.
        throw hataKodu(error)?.startsWith('E') ? error : refusal(UNOPENED);
      });
    await save(first, target);
    // Log names are built from the entry's full name, so the log has to lie in the same folder of
    // the archive. For a backup the list is empty and no entry matches.
    const logs = end === '.mdf' ? logFileNames(first.name).map((name) => name.toLowerCase()) : [];
    const log = archive.entries.find(({ name }) => logs.includes(name.toLowerCase()));
    // This name pairs with yedek.mdf, so `logFileBeside` finds the log after the extraction.
    if (log) await save(log, join(workDir, 'yedek.ldf'));
    return { path: target, names: found.map(({ name }) => name) };
  } finally {
    archive.close();
  }
}

async function with7zip(
  tools: ToolEnvironment,
  path: string,
  format: string,
  workDir: string,
): Promise<Extracted> {
  if (!tools.find7zip())
    throw refusal(
      `${format.toUpperCase()} arşivi açmak için 7-Zip gerekir ve bu bilgisayarda bulunamadı. Arşivi açıp içindeki .bak dosyasını seçin veya 7-Zip kurun.`,
    );
  // A folder of its own, so that the listing below holds nothing but what came out of the archive.
  const folder = join(workDir, 'acilan');
  await mkdir(folder);
  await tools.extractWith7zip(path, folder).catch((error) => {
    throw error instanceof ToolInstallError ? refusal(error.message) : error;
  });
  const files = await readdir(folder, { withFileTypes: true });
  // Folders are left out, even one whose name ends in .bak. The listing doesn't go down into them.
  const names = restorable(files.filter((file) => file.isFile())).map(({ name }) => name);
  if (!names[0]) throw refusal('Arşivin içinde .bak dosyası bulunamadı.');
  return { path: join(folder, names[0]), names };
}

/** Takes an archive's first backup out into the work folder, or its first data file with the log beside it. */
export async function extractArchive(
  tools: ToolEnvironment,
  archive: string,
  format: 'zip' | 'rar' | '7z',
  workDir: string,
  signal?: AbortSignal,
): Promise<{ path: string; warnings: string[] }> {
  const { path, names } = await (format === 'zip'
    ? fromZip(archive, workDir, signal)
    : with7zip(tools, archive, format, workDir));
  const several = `Arşivde ${names.length} yedek var; yalnız ${names[0]} geri yüklendi. Diğerleri için arşivi açıp .bak dosyalarını ayrı ayrı seçin.`;
  return { path, warnings: names.length > 1 ? [several] : [] };
}
