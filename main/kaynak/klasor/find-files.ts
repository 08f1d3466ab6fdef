// The database files and backups under a root, found within fixed limits.
import { createHash } from 'node:crypto';
import { stat } from 'node:fs/promises';
import { basename, dirname, extname } from 'node:path';
import { ZvError } from '#shared/errors/zv-error.ts';
import { type AdayDosya, DOSYA_TURLERI } from '#shared/kaynak/klasor/dosya-ozeti.ts';
import { ZIRVE_SINIRLAR } from '#shared/kaynak/klasor/limits.ts';
import { compareText } from '#shared/text/folding.ts';
import type { JobHandle } from '../../runtime/threads/job-registry.ts';
import { filesIn, relativePath, stopIfCancelled, type WalkedEntry, walk } from './folders.ts';

export const REPORT_EVERY = 500;

/**
 * The first 24 hex digits of the digest; the same text gives the same id on each scan, which lets
 * the cache find its entries again. Changing the length or the input orphans what was cached.
 */
export const dosyaKimligi = (text: string): string =>
  createHash('sha256').update(text).digest('hex').slice(0, 24);

/**
 * The case of the extension does not matter: genel.MDF counts as mdf.
 */
const dosyaTuruOf = (name: string) => DOSYA_TURLERI.find((tur) => extname(name).toLowerCase() === `.${tur}`);
const statOf = (path: string) => stat(path).catch(() => null);

/**
 * For genel.mdf this tries genel.ldf, then genel_log.ldf, then genel_Log.ldf, and the first that
 * exists wins. Both spellings are needed where file names are case-sensitive.
 */
async function logBeside(path: string): Promise<string | null> {
  const stem = path.slice(0, -extname(path).length);
  for (const ending of ['.ldf', '_log.ldf', '_Log.ldf'])
    if (await statOf(stem + ending)) return stem + ending;
  return null;
}

/**
 * Only a plain file with a known extension costs a stat call. A file that vanished or can't be
 * examined since the walk saw it is dropped as null, without ending the scan.
 */
async function candidateOf(
  { path, name, isFile }: WalkedEntry,
  yol: string,
  identity = yol,
): Promise<AdayDosya | null> {
  const tur = isFile && dosyaTuruOf(name);
  const file = tur && (await statOf(path));
  if (!tur || !file) return null;
  const companionPath = tur === 'mdf' ? await logBeside(path) : null;
  return {
    id: dosyaKimligi(identity),
    path,
    yol,
    ad: name,
    tur,
    boyutBayt: file.size,
    degisimMs: Math.round(file.mtimeMs),
    companionPath,
  };
}

export interface KlasorGezisi {
  dosyalar: AdayDosya[];
  gezilenGirdi: number;
  sinirAsildi: boolean;
  sinirNedeni: string | null;
  taramaSureMs: number;
}

export async function klasoruTara(
  root: string,
  { signal, progress }: JobHandle,
  limits = ZIRVE_SINIRLAR.value,
): Promise<KlasorGezisi> {
  const folder = await statOf(root);
  if (!folder) throw new ZvError('DOGRULAMA', 'Seçilen klasör bulunamadı ya da okunamıyor.');
  if (!folder.isDirectory()) throw new ZvError('DOGRULAMA', 'Seçilen yol bir klasör değil.');
  const started = performance.now();
  const dosyalar: AdayDosya[] = [];
  let gezilenGirdi = 0;

  // Returns the reason for stopping early, or null when the walk reached its end. What was
  // collected before a limit is kept.
  async function collect(): Promise<string | null> {
    for await (const entry of walk(root, limits.maxDerinlik)) {
      stopIfCancelled(signal);
      // Time is checked only at every 500th entry, so a limit passed at entry 501 is noticed at
      // entry 1000.
      if (++gezilenGirdi % REPORT_EVERY === 0) {
        if (performance.now() - started > limits.maxTaramaSureMs) return 'Tarama süre sınırına ulaştı.';
        progress(`${gezilenGirdi} girdi gezildi, ${dosyalar.length} aday dosya bulundu`, null);
      }
      if (gezilenGirdi > limits.maxGezilenGirdi)
        return `Tarama ${limits.maxGezilenGirdi} girdilik sınıra ulaştı.`;
      const file = await candidateOf(entry, relativePath(root, entry.path));
      // The limit stops the scan only when one more candidate turns up; a folder with exactly that
      // many is complete.
      if (file && dosyalar.length >= limits.maxAdayDosya)
        return `Aday dosya sayısı ${limits.maxAdayDosya} sınırına ulaştı.`;
      if (file) dosyalar.push(file);
    }
    return null;
  }

  const sinirNedeni = await collect();
  dosyalar.sort((a, b) => compareText(a.yol, b.yol));
  return {
    dosyalar,
    gezilenGirdi,
    sinirAsildi: sinirNedeni !== null,
    sinirNedeni,
    taramaSureMs: Math.round(performance.now() - started),
  };
}

export async function yedekKlasorunuTara(
  folders: readonly string[],
  signal: AbortSignal,
): Promise<AdayDosya[]> {
  const backups: AdayDosya[] = [];
  for (const entry of await filesIn(folders)) {
    stopIfCancelled(signal);
    if (backups.length >= ZIRVE_SINIRLAR.value.maxAdayDosya) break;
    // yol shows no parent folder, so the identity adds its name: a file of the same name in
    // folders A and B shares one yol but gets two ids.
    const file = await candidateOf(
      entry,
      `Yedek/${entry.name}`,
      `yedek/${basename(dirname(entry.path))}/${entry.name}`,
    );
    // Database files are left out here; only the other known types count as backups.
    if (file && file.tur !== 'mdf') backups.push(file);
  }
  return backups.sort((a, b) => compareText(a.ad, b.ad));
}
