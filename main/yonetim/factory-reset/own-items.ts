import { readdirSync } from 'node:fs';
import { join } from 'node:path';

export const BELIRTEC_DOSYASI = 'fabrika-sifirla.belirtec';
export const DEVAM_DOSYASI = 'fabrika-sifirla.devam';
/** In the window folder: what was downloaded for the next version belongs to the program, not to its data. */
export const GUNCELLEME_KLASORU = 'Guncelleme';

/** The database file and its journal companions. */
export const VERITABANI_AILESI: ReadonlySet<string> = new Set(
  ['', '-wal', '-shm', '-journal'].map((suffix) => `zevra.sqlite${suffix}`),
);

/**
 * All that the program keeps at the top of its data folder, in lower case. Only this is backed up and deleted by a
 * factory reset: whoever keeps something new there adds it.
 */
export const TANINAN_VERI_OGELERI: ReadonlySet<string> = new Set([
  ...VERITABANI_AILESI,
  BELIRTEC_DOSYASI,
  DEVAM_DOSYASI,
  'dosyalar',
  'yedekler',
  'log',
  // Only with a data folder from the command line.
  'pencere',
  'parametre-paketleri',
  'zirve-klasor',
  // The copies of accounting programs' databases hold companies' books.
  'sqlkopya',
  'araclar',
  'smoke-cikti',
]);

/** Whether a reset may delete the entry at the top of the data folder. */
export const izinliMi = (name: string): boolean => TANINAN_VERI_OGELERI.has(name.toLowerCase());

/** What somebody else put into the data folder; a reset leaves it. */
export function taninmayanOgeleriBul(dataDir: string): string[] {
  return namesIn(dataDir)
    .filter((name) => !izinliMi(name))
    .map((name) => join(dataDir, name));
}

function namesIn(folder: string): string[] {
  try {
    return readdirSync(folder);
  } catch {
    return [];
  }
}
