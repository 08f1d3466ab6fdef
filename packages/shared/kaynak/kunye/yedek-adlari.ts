// A backup's name tells its firm folder, its year and when it was taken.
import { isValidIsoDate } from '../../dates/iso-date.ts';
import { foldName } from '../company-code.ts';
import type { AdayDosya } from '../klasor/dosya-ozeti.ts';
import { isBookYear } from '../klasor/yol-yili.ts';

/** A firm's name may hold underscores and years of its own: what follows it is matched from the end. */
const BAK =
  /^(?<firma>.+)_(?<yil>\d{4})_(?<y>\d{4})[-_.]?(?<m>\d\d?)[-_.]?(?<d>\d\d?)[-_. ]+(?<saat>\d\d?)[-_.]?(?<dakika>\d\d?)(?:[-_.]?\d\d)?\.bak$/i;
/**
 * Here the day comes first, while a .bak name has the year first. "OZ_YAPI_2024_31122025 (2).yed"
 * gives firm OZ_YAPI, book year 2024, date 2025-12-31 and number 2.
 */
const YED =
  /^(?<firma>.+)_(?<yil>\d{4})_(?<d>\d\d?)[-_.]?(?<m>\d\d?)[-_.]?(?<y>\d{4})(?:[-_ ]+\(?(?<no>\d+)\)?)?\.yed$/i;

export interface YedekAdi {
  firmaAdi: string;
  /**
   * The book year that was backed up; tarih is the day of the backup and often lies in a later
   * year.
   */
  yil: number;
  tarih: string;
  /** The order within the day. */
  sira: number;
  tur: 'bak' | 'yed';
}

export function yedekAdiCoz(name: string): YedekAdi | null {
  const {
    firma,
    yil,
    y,
    m = '',
    d = '',
    saat,
    dakika,
    no = 0,
  } = (BAK.exec(name) ?? YED.exec(name))?.groups ?? {};
  const tarih = `${y}-${m.padStart(2, '0')}-${d.padStart(2, '0')}`;
  // A name that fits neither pattern has no groups, so firma is undefined and the answer is null.
  if (!firma || !isBookYear(Number(yil)) || !isValidIsoDate(tarih)) return null;
  // 14:30 becomes 1430, so a later time is a greater number. A .yed name has no time and counts by
  // its running number, or 0 without one.
  const sira = saat ? Number(saat) * 100 + Number(dakika) : Number(no);
  return { firmaAdi: firma, yil: Number(yil), tarih, sira, tur: saat ? 'bak' : 'yed' };
}

const NEDENLER = {
  'ad-semasi-yok': 'Dosya adı “FİRMA_YIL_tarih” biçimine uymuyor',
  'firma-klasoru-yok': 'Addaki firmanın klasörü bulunamadı',
  'birden-cok-klasor': 'Addaki firma birden çok klasöre uyuyor',
};
type Neden = keyof typeof NEDENLER;

type YedekDosyasi = Pick<AdayDosya, 'id' | 'ad' | 'boyutBayt'>;
export type YedekAdayi = YedekDosyasi & Pick<YedekAdi, 'tur' | 'tarih' | 'sira'>;

export interface YedekEslesmesi {
  /** By firm folder and year: the newest backup, and how many there are. */
  firmaYillari: Map<string, Map<number, YedekAdayi>>;
  /**
   * Counts older backups as well, not just the one kept in firmaYillari.
   */
  yedekSayilari: Map<string, Map<number, number>>;
  toplam: number;
  eslesen: number;
  eslesmeyen: number;
  nedenler: { neden: Neden; aciklama: string; sayi: number }[];
}

export function yedekleriEslestir(
  files: readonly YedekDosyasi[],
  folders: readonly string[],
): YedekEslesmesi {
  // The set removes repeated names, so two folders under one key are really spelled differently.
  // Such a key is ambiguous, and its backups are rejected instead of going to either folder. Names
  // that fold to nothing are left out, so the empty key used for an unreadable file name finds no
  // folder.
  const foldersOfKey = Map.groupBy(new Set(folders.filter(foldName)), foldName);
  const firmaYillari: YedekEslesmesi['firmaYillari'] = new Map();
  const yedekSayilari: YedekEslesmesi['yedekSayilari'] = new Map();
  const rejected: Neden[] = [];
  for (const { id, ad, boyutBayt } of files) {
    const name = yedekAdiCoz(ad);
    const [folder, other] = foldersOfKey.get(foldName(name?.firmaAdi ?? '')) ?? [];
    if (!name) rejected.push('ad-semasi-yok');
    else if (!folder) rejected.push('firma-klasoru-yok');
    else if (other) rejected.push('birden-cok-klasor');
    else {
      const { yil, tur, tarih, sira } = name;
      const years = firmaYillari.get(folder) ?? new Map<number, YedekAdayi>();
      const counts = yedekSayilari.get(folder) ?? new Map<number, number>();
      const kept = years.get(yil);
      // The later date wins, and sira decides only within one day. On a full tie the file that
      // came first stays.
      if (!kept || (tarih.localeCompare(kept.tarih) || sira - kept.sira) > 0)
        years.set(yil, { id, ad, boyutBayt, tur, tarih, sira });
      firmaYillari.set(folder, years);
      yedekSayilari.set(folder, counts.set(yil, (counts.get(yil) ?? 0) + 1));
    }
  }
  return {
    firmaYillari,
    yedekSayilari,
    toplam: files.length,
    eslesen: files.length - rejected.length,
    eslesmeyen: rejected.length,
    nedenler: [...Map.groupBy(rejected, (neden) => neden)].map(([neden, { length }]) => ({
      neden,
      aciklama: NEDENLER[neden],
      sayi: length,
    })),
  };
}
