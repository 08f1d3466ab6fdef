import { readdirSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { isAbsolute, join, resolve } from 'node:path';
import { computeDataPaths, type DataPaths } from '../../runtime/data-paths.ts';
import { BULUT_ORTAM_DEGISKENLERI } from './cloud-folder.ts';
import { ayniYolMu, gercekYoluCoz, icindeMi, surucuKokuMu } from './folders.ts';
import { BELIRTEC_DOSYASI, DEVAM_DOSYASI } from './own-items.ts';

/** What a start knows of its folders; a reset proves by it that they are the program's own. */
export interface SifirlamaOrtami {
  paths: DataPaths;
  appDataDir: string;
  /** The data folder that the command line names. */
  override?: string;
  korunanYollar: readonly string[];
}

/** The folders may not be emptied; the message is for the user. */
export class SifirlamaYoluHatasi extends Error {
  override name = 'SifirlamaYoluHatasi';
}

const USER_FOLDERS = ['Documents', 'Desktop', 'Downloads', 'Pictures', 'Music', 'Videos'];
const SYSTEM_VARIABLES = [
  'USERPROFILE',
  'APPDATA',
  'LOCALAPPDATA',
  'ProgramData',
  'ProgramFiles',
  'ProgramFiles(x86)',
  'SystemRoot',
  'windir',
  'PUBLIC',
  'HOME',
];
/** Left by the reset itself and by file browsers: they tell nothing of whose folder it is. */
const ISARET_DOSYALARI = new Set([BELIRTEC_DOSYASI, DEVAM_DOSYASI, 'desktop.ini', 'thumbs.db', '.ds_store']);
const VERI_DUZENI_OGELERI = new Set(['zevra.sqlite', 'dosyalar', 'log', 'yedekler']);

/** Folders that no reset may empty, nor any folder around them. */
export function korunanYollariTopla(more: readonly string[] = []): string[] {
  const home = homedir();
  const candidates = [
    home,
    ...USER_FOLDERS.map((name) => join(home, name)),
    ...BULUT_ORTAM_DEGISKENLERI.map((name) => process.env[name]),
    tmpdir(),
    ...SYSTEM_VARIABLES.map((name) => process.env[name]),
    ...more,
  ];
  return candidates.flatMap((path) => (path?.trim() && isAbsolute(path) ? [resolve(path)] : []));
}

/** A data folder from the command line may be anybody's: it has to show the program's layout. */
export function taninanVeriKlasoruMu(dataDir: string): boolean {
  try {
    const names = readdirSync(dataDir)
      .map((name) => name.toLowerCase())
      .filter((name) => !ISARET_DOSYALARI.has(name));
    return !names.length || names.some((name) => VERI_DUZENI_OGELERI.has(name));
  } catch (error) {
    return error instanceof Error && 'code' in error && error.code === 'ENOENT';
  }
}

function refuse(reason: string, consequence = 'hiçbir şey silinmedi'): never {
  throw new SifirlamaYoluHatasi(`${reason}; ${consequence}.`);
}

/** Raises a `SifirlamaYoluHatasi` unless both folders are the program's own. */
export function silinecekKokleriDogrula(
  { dataDir, windowDir }: Pick<DataPaths, 'dataDir' | 'windowDir'>,
  { appDataDir, override, korunanYollar }: SifirlamaOrtami,
): void {
  const roots = [
    { ad: 'veri klasörü', yol: dataDir },
    { ad: 'pencere klasörü', yol: windowDir },
  ];
  for (const { ad, yol } of roots) {
    if (!yol.trim()) refuse(`Sıfırlanacak ${ad} yolu boş`);
    if (!isAbsolute(yol)) refuse(`Sıfırlanacak ${ad} yolu mutlak bir yol değil (${yol})`);
    if (surucuKokuMu(resolve(yol))) refuse(`Sıfırlanacak ${ad} bir sürücü kökü (${yol})`);
  }
  if (!isAbsolute(appDataDir)) refuse('Uygulama veri klasörü (AppData) yolu bilinmiyor');
  const expected = computeDataPaths(appDataDir, override);
  if (!ayniYolMu(dataDir, expected.dataDir) || !ayniYolMu(windowDir, expected.windowDir))
    refuse(`Silinecek klasörler programın veri klasörü düzeniyle aynı değil (beklenen: ${expected.dataDir})`);

  const guarded = [...korunanYollar, appDataDir].flatMap((path) => [path, gercekYoluCoz(path)]);
  for (const { ad, yol } of roots)
    for (const aday of new Set([resolve(yol), gercekYoluCoz(yol)])) {
      if (surucuKokuMu(aday)) refuse(`Sıfırlanacak ${ad} bir sürücü kökünü gösteriyor (${aday})`);
      const korunanYol = guarded.find((path) => icindeMi(path, aday));
      if (korunanYol)
        refuse(
          `Sıfırlanacak ${ad} (${aday}), korunan bir klasörü (${korunanYol}) kapsıyor ya da kendisi o klasör`,
        );
    }
  if (icindeMi(dataDir, windowDir)) refuse('Pencere klasörü veri klasörünü kapsıyor');
  if (!taninanVeriKlasoruMu(dataDir))
    refuse(
      `${dataDir} klasöründe Zevra veri düzeni (zevra.sqlite, Dosyalar, log ya da Yedekler) bulunmuyor`,
      'başka dosyalar silinmesin diye hiçbir şey silinmedi',
    );
}
