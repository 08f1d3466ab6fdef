import { type Dirent, existsSync, lstatSync, readdirSync, rmSync, statSync } from 'node:fs';
import { copyFile, lstat, mkdir, readdir, rm, writeFile } from 'node:fs/promises';
import { dirname, join, relative, sep } from 'node:path';
import { fileStamp } from '#shared/dates/iso-date.ts';
import { openDatabase, runQuickCheck } from '../../db/connection.ts';
import { removePath } from '../../files/held-files.ts';
import type { DataPaths } from '../../runtime/data-paths.ts';
import { ayniYolMu, gercekYoluCoz, icindeMi } from './folders.ts';
import { BELIRTEC_DOSYASI, DEVAM_DOSYASI, izinliMi, VERITABANI_AILESI } from './own-items.ts';
import { okubeni, YEDEK_OKUBENI, YEDEK_VERI_ADI } from './read-me.ts';

const DATABASE = 'zevra.sqlite';

export interface TamYedekGirdisi {
  paths: DataPaths;
  /** The folder to make. */
  hedef: string;
  /** Writes the open database into a file; without it the database file is copied as it lies. */
  veritabaniAnlik?(file: string): Promise<void>;
  simdi: Date;
  surum: string;
}

export interface TamYedek {
  hedef: string;
  dosyaSayisi: number;
  boyutBayt: number;
  /** Links that were not followed. */
  atlanan: string[];
}

interface Kaynak {
  kaynak: string;
  /** From the data folder on. */
  goreli: string;
  boyut: number;
}

/** No backup, so no reset; the message is for the user. */
export class SifirlamaYedegiHatasi extends Error {
  override name = 'SifirlamaYedegiHatasi';
}

/** A new folder, named by the time, in the one that the user chose. */
export const yedekHedefiBelirle = (folder: string, time: Date): string =>
  join(folder, `zevra-sifirlama-yedegi-${fileStamp(time)}`);

/** Whether the reset, which empties both folders, leaves the backup alone. */
export function yedekHedefiDisardaMi(
  hedef: string,
  { dataDir, windowDir }: Pick<DataPaths, 'dataDir' | 'windowDir'>,
): boolean {
  const target = gercekYoluCoz(hedef);
  return [dataDir, windowDir]
    .map(gercekYoluCoz)
    .every((root) => !icindeMi(target, root) && !icindeMi(root, target));
}

/** Copies the program's data as plain files, to be put back by hand. It ends complete or leaves nothing behind. */
export async function tamYedekAl(input: TamYedekGirdisi): Promise<TamYedek> {
  const { hedef, paths } = input;
  if (!yedekHedefiDisardaMi(hedef, paths))
    throw new SifirlamaYedegiHatasi(
      'Yedek klasörü programın veri klasörünün içinde ya da onu kapsıyor; sıfırlama veri klasörünü sileceği için yedek mutlaka dışarıda olmalıdır. Başka bir klasör seçin.',
    );
  if (existsSync(hedef))
    throw new SifirlamaYedegiHatasi(
      `Yedek klasörü zaten var (${hedef}); mevcut bir yedeğin üzerine yazılmaz.`,
    );
  let made: string | undefined;
  // Whoever closes the program meanwhile would leave half of his data unencrypted behind.
  const takeAway = () => {
    if (made) rmSync(made, { recursive: true, force: true });
  };
  process.once('exit', takeAway);
  try {
    made = await mkdir(join(hedef, YEDEK_VERI_ADI), { recursive: true });
    return await copyData(input);
  } catch (error) {
    if (made) await rm(made, { recursive: true, force: true }).catch(() => {});
    throw error instanceof SifirlamaYedegiHatasi
      ? error
      : new SifirlamaYedegiHatasi(`Yedek alınamadı: ${reasonOf(error)}`);
  } finally {
    process.off('exit', takeAway);
  }
}

function reasonOf(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  switch ('code' in error && error.code) {
    case 'ENOSPC':
      return 'Hedef sürücüde yeterli boş yer yok.';
    case 'EACCES':
    case 'EPERM':
      return 'Hedef klasöre yazma izni yok.';
    default:
      return error.message;
  }
}

async function copyData(input: TamYedekGirdisi): Promise<TamYedek> {
  const { hedef, veritabaniAnlik } = input;
  const copyDir = join(hedef, YEDEK_VERI_ADI);
  const atlanan: string[] = [];
  const sources = kaynaklariTopla(input, atlanan);
  for (const { kaynak, goreli } of sources) {
    const copy = join(copyDir, goreli);
    await mkdir(dirname(copy), { recursive: true });
    await copyFile(kaynak, copy);
  }
  let dosyaSayisi = sources.length;
  let boyutBayt = sources.reduce((sum, { boyut }) => sum + boyut, 0);
  const database = join(copyDir, DATABASE);
  if (veritabaniAnlik) {
    await veritabaniAnlik(database);
    const { size } = statSync(database);
    if (!size) throw new SifirlamaYedegiHatasi('Veri tabanı anlık görüntüsü boş yazıldı.');
    dosyaSayisi++;
    boyutBayt += size;
  }
  for (const source of sources) checkCopy(source, copyDir);
  if (existsSync(`${database}-wal`)) dosyaSayisi -= takeInJournal(database);
  else if (existsSync(database)) await checkDatabase(database);
  await writeFile(join(hedef, YEDEK_OKUBENI), okubeni(input, dosyaSayisi, atlanan));
  return { hedef, dosyaSayisi, boyutBayt, atlanan };
}

/**
 * A program that was killed leaves its last work in the journal. Whoever puts the backup back deletes the journals that he
 * finds, so the copy has none; that of a damaged file stays beside it. Tells how many files went.
 */
function takeInJournal(database: string): number {
  const journals = () => ['-wal', '-shm'].filter((suffix) => existsSync(database + suffix)).length;
  const copied = journals();
  try {
    openDatabase(database).close();
  } catch {
    // Copied as it lay.
  }
  return copied - journals();
}

async function checkDatabase(file: string): Promise<void> {
  try {
    veritabaniQuickCheck(file);
  } catch (error) {
    throw new SifirlamaYedegiHatasi(`Yedeklenen veri tabanı doğrulanamadı: ${reasonOf(error)}`);
  }
  // Reading makes them, and only a writing connection takes them away.
  for (const suffix of ['-wal', '-shm']) await removePath(file + suffix);
}

export function veritabaniQuickCheck(file: string): void {
  const { db, close } = openDatabase(file, { readonly: true });
  try {
    const [problem] = runQuickCheck(db);
    if (problem) throw new Error(`Veri tabanı kopyası bütünlük denetiminden geçmedi (${problem}).`);
  } finally {
    close();
  }
}

function checkCopy({ goreli, boyut }: Kaynak, copyDir: string): void {
  const copy = statSync(join(copyDir, goreli), { throwIfNoEntry: false });
  const mayGrow = goreli.split(sep)[0]?.toLowerCase() === 'log';
  if (!copy || copy.size < boyut || (copy.size > boyut && !mayGrow))
    throw new SifirlamaYedegiHatasi(`Yedek doğrulanamadı: ${goreli} eksik ya da boyutu farklı yazıldı.`);
}

/** The files to copy: the program's own items of the data folder. Links go to the list of those left out. */
export function kaynaklariTopla(
  { paths: { dataDir, windowDir }, veritabaniAnlik }: Pick<TamYedekGirdisi, 'paths' | 'veritabaniAnlik'>,
  atlanan: string[],
): Kaynak[] {
  if (!existsSync(dataDir)) return [];
  const isWanted = (name: string) => {
    const known = name.toLowerCase();
    if (known === BELIRTEC_DOSYASI || known === DEVAM_DOSYASI) return false;
    return izinliMi(known) && !(veritabaniAnlik && VERITABANI_AILESI.has(known));
  };
  const sources: Kaynak[] = [];
  const take = (entry: Dirent) => {
    const path = join(entry.parentPath, entry.name);
    if (entry.isSymbolicLink()) atlanan.push(path);
    else if (!entry.isDirectory())
      sources.push({ kaynak: path, goreli: relative(dataDir, path), boyut: lstatSync(path).size });
    else if (!ayniYolMu(path, windowDir)) for (const inner of entriesOf(path)) take(inner);
  };
  for (const entry of entriesOf(dataDir)) if (isWanted(entry.name)) take(entry);
  return sources;
}

const entriesOf = (folder: string) => readdirSync(folder, { withFileTypes: true });

/** How many files lie below the folder and how large they are; what can't be read is passed over. */
export async function klasorOlcusu(folder: string): Promise<Pick<TamYedek, 'dosyaSayisi' | 'boyutBayt'>> {
  const measure = { dosyaSayisi: 0, boyutBayt: 0 };
  const pending = [folder];
  for (let dir = pending.pop(); dir !== undefined; dir = pending.pop())
    for (const entry of await readdir(dir, { withFileTypes: true }).catch(() => [])) {
      const path = join(dir, entry.name);
      if (entry.isSymbolicLink()) continue;
      if (entry.isDirectory()) pending.push(path);
      else {
        measure.dosyaSayisi++;
        measure.boyutBayt += await lstat(path).then(
          ({ size }) => size,
          () => 0,
        );
      }
    }
  return measure;
}
