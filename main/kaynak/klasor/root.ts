// Users pick any folder of an installation; the scan starts where the firms are.
import { basename, dirname, join, resolve } from 'node:path';
import { arsivDamgasi, isKunyeDosyasi } from '#shared/kaynak/kunye/kunye.ts';
import { girdileriOku, type Listing, VERI_KLASORU, veriKlasoruAdi } from './folders.ts';

/**
 * Levels counted with the picked folder itself: 3 covers it, its subfolders and theirs.
 */
const ASAGI_DERINLIK = 3;
/**
 * Limits the subfolders met in one search, so that picking a whole drive doesn't list it for
 * minutes.
 */
const ASAGI_GIRDI_SINIRI = 3000;
const KUNYE_DERINLIGI = 3;
const YUKARI_DERINLIK = 3;

/**
 * Where the scan starts (kok), what was picked (secilen) and how one led to the other. programKoku
 * is null if no program folder was recognised, and not is the note for the user.
 */
export interface KokCozumu {
  kok: string;
  secilen: string;
  programKoku: string | null;
  tur: 'oldugu-gibi' | 'asagi-program' | 'yukari-firma' | 'yukari-program';
  not: string | null;
}

const NOTES = {
  firm: 'Seçtiğiniz klasör tek bir firma klasörü; yalnız bu firma listelenir. Tüm firmaları görmek için üstteki “zirvedata” ya da program klasörünü seçin.',
  backups:
    'Seçtiğiniz klasör yedek klasörü; firmalar yedek içindeki firma tanıtım arşivinden (SirketBilgileri_….zip) listelenir.',
  programBelow:
    'Seçtiğiniz klasörün içinde Zirve program klasörü bulundu ve onun firma klasörleri kök olarak kullanıldı.',
  firmAbove:
    'Seçtiğiniz klasör bir firma klasörünün içindeydi (yıl ya da alt klasör); bağlı olduğu firma klasörü kök olarak kullanıldı ve firmanın tüm yılları listelendi.',
  programAbove:
    'Seçtiğiniz klasör firma klasörü değil, program klasörünün bir alt klasörüydü; üstteki Zirve program klasörü kök olarak kullanıldı ve tüm firmalar listelendi.',
};

/**
 * A folder that couldn't be listed is null here and counts as having no information file.
 */
const kunyeDosyasiVar = (listing: Listing | null) => listing?.dosyalar.some(isKunyeDosyasi);
const yedekArsiviVar = ({ dosyalar }: Listing) => dosyalar.some(arsivDamgasi);
/**
 * Gives the parent of a data folder, whose name is compared without regard to case, and null for
 * other folders.
 */
const programAbove = (data: string) => (basename(data).toLowerCase() === VERI_KLASORU ? dirname(data) : null);

/** The firm's folder in which a data file lies; none where no information file tells it. */
export async function firmFolderOf(path: string): Promise<string | null> {
  let folder = dirname(path);
  // Looks in the file's folder and up to three above it, but stops at the data folder, which
  // belongs to no single firm. For zirvedata/ALFA/2025/2025.MDF it tries 2025, then ALFA, and
  // gives ALFA.
  for (let step = 0; step <= YUKARI_DERINLIK && !programAbove(folder); step++) {
    if (kunyeDosyasiVar(await girdileriOku(folder))) return basename(folder);
    folder = dirname(folder);
  }
  return null;
}

/** Level by level, until too many folders have been seen. */
async function findBelow(
  start: string,
  levels: number,
  fits: (listing: Listing | null) => unknown,
): Promise<string | null> {
  // The loop also visits what is pushed while it runs, which makes the search breadth-first: the
  // match nearest the start wins.
  const queue = [{ folder: start, level: 0 }];
  let seen = 0;
  for (const { folder, level } of queue) {
    const listing = await girdileriOku(folder);
    seen += listing?.dizinler.length ?? 0;
    // Stands before the test, so a folder whose own subfolders exceed the limit ends the search
    // even if it would fit.
    if (seen > ASAGI_GIRDI_SINIRI) return null;
    if (fits(listing)) return folder;
    if (level + 1 < levels)
      for (const name of listing?.dizinler ?? [])
        queue.push({ folder: join(folder, name), level: level + 1 });
  }
  return null;
}

/**
 * Settles the root by trying the picked folder itself, then those below, then those above. The
 * order counts: the search upwards would otherwise replace a good choice with a wider one.
 */
export async function cozKok(picked: string): Promise<KokCozumu> {
  const secilen = resolve(picked);
  const asPicked = (programKoku: string | null = null, not: string | null = null): KokCozumu => ({
    kok: secilen,
    secilen,
    programKoku,
    tur: 'oldugu-gibi',
    not,
  });
  const listing = await girdileriOku(secilen);
  // A folder that can't be listed is kept as picked, since nothing can be told about its
  // surroundings.
  if (!listing) return asPicked();
  if (veriKlasoruAdi(listing)) return asPicked(secilen);
  if (programAbove(secilen)) return asPicked(dirname(secilen));
  // The program folder is known only if the firm's folder lies directly in the data folder.
  if (kunyeDosyasiVar(listing)) return asPicked(programAbove(dirname(secilen)), NOTES.firm);
  if (yedekArsiviVar(listing)) return asPicked(dirname(secilen), NOTES.backups);
  const program = await findBelow(secilen, ASAGI_DERINLIK, veriKlasoruAdi);
  if (program)
    return { kok: program, secilen, programKoku: program, tur: 'asagi-program', not: NOTES.programBelow };
  // Firm folders further down, without a program folder, make the pick a good root as it is, so
  // nothing above is tried.
  if (await findBelow(secilen, KUNYE_DERINLIGI, kunyeDosyasiVar)) return asPicked();
  // Climbs at most three folders and leaves out the root of the drive. In each, a firm is looked
  // for before a program, so picking ALFA/2025 lists ALFA alone.
  for (
    let kok = dirname(secilen), step = 0;
    step < YUKARI_DERINLIK && kok !== dirname(kok);
    kok = dirname(kok), step++
  ) {
    const above = await girdileriOku(kok);
    if (kunyeDosyasiVar(above))
      return {
        kok,
        secilen,
        programKoku: programAbove(dirname(kok)),
        tur: 'yukari-firma',
        not: NOTES.firmAbove,
      };
    if (veriKlasoruAdi(above))
      return { kok, secilen, programKoku: kok, tur: 'yukari-program', not: NOTES.programAbove };
  }
  return asPicked();
}
