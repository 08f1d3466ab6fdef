// Which file holds which year of a firm: by its place, by its content, or by a backup's name.
import { localDateIso } from '../../dates/iso-date.ts';
import { BILGI_BEKLENIYOR } from '../../text/display.ts';
import { katla } from '../catalogue.ts';
import type { AdayDosya } from '../klasor/dosya-ozeti.ts';
import type { FirmaYili, TaramaFirmasi } from '../klasor/firmalar.ts';
import { ZIRVE_BORDRO_TABLO_SOZCUKLERI } from '../klasor/plan.ts';
import { yolYili } from '../klasor/yol-yili.ts';
import type { YilSatiri } from './satir.ts';
import { type YedekEslesmesi, yedekAdiCoz } from './yedek-adlari.ts';

export interface KlasorDosyalari {
  /** The scan's files by id. */
  dosyalar: ReadonlyMap<string, AdayDosya>;
  /** What was read out of them, by the same id. */
  icerikler: ReadonlyMap<string, FirmaYili>;
  /** Read, and found to hold nothing of its year or less than another file. */
  geridekiler: ReadonlySet<string>;
  yedekler: YedekEslesmesi;
}

export interface FirmaYeri {
  firma: TaramaFirmasi | null;
  klasorYolu: string | null;
  klasorAdi: string | null;
}

/** What follows the folder in a file's path; null for a file outside it. */
export function pathWithin(folder: string, yol: string): string | null {
  if (!folder) return yol;
  const inside =
    yol[folder.length] === '/' && yol.slice(0, folder.length).toLowerCase() === folder.toLowerCase();
  return inside ? yol.slice(folder.length + 1) : null;
}

/** A year's payroll may be larger than its books. */
const isPayrolls = ({ ad }: AdayDosya) =>
  ZIRVE_BORDRO_TABLO_SOZCUKLERI.value.some((word) => katla(ad).includes(word));

function klasorYillari(
  { dosyalar, icerikler, geridekiler }: KlasorDosyalari,
  folder: string,
): Map<number, AdayDosya> {
  const years = new Map<number, AdayDosya>();
  for (const file of dosyalar.values()) {
    const rest = pathWithin(folder, file.yol);
    const year = rest && (yedekAdiCoz(file.ad)?.yil ?? yolYili(rest) ?? icerikler.get(file.id)?.yil);
    if (!year) continue;
    const kept = years.get(year);
    if (
      !kept ||
      (Number(geridekiler.has(kept.id)) - Number(geridekiler.has(file.id)) ||
        Number(isPayrolls(kept)) - Number(isPayrolls(file)) ||
        Number(file.tur === 'mdf') - Number(kept.tur === 'mdf') ||
        file.boyutBayt - kept.boyutBayt) > 0
    )
      years.set(year, file);
  }
  return years;
}

const yearRow = (yil: number, dosyaId: string, kaynakDosya: string, content?: FirmaYili): YilSatiri => ({
  yil,
  dosyaId,
  kaynakDosya,
  fisSatiri: content?.fisSatiri ?? null,
  ilkTarih: content?.ilkTarih ?? null,
  sonTarih: content?.sonTarih ?? null,
  eklendi: false,
  yilKaynagi: content ? 'icerik' : 'yol',
});

export function yillariKur(files: KlasorDosyalari, { firma, klasorYolu, klasorAdi }: FirmaYeri): YilSatiri[] {
  const { dosyalar, icerikler, yedekler } = files;
  const contents = firma?.yillar ?? [];
  const rows = new Map<number, YilSatiri>();
  for (const [yil, { id, ad }] of klasorYolu === null ? [] : klasorYillari(files, klasorYolu))
    rows.set(yil, yearRow(yil, id, ad, icerikler.get(id)));
  for (const content of contents) {
    const { yil, dosyaId } = content;
    if (yil !== null && !rows.has(yil))
      rows.set(yil, yearRow(yil, dosyaId, dosyalar.get(dosyaId)?.ad ?? BILGI_BEKLENIYOR, content));
  }
  for (const [yil, backup] of yedekler.firmaYillari.get(klasorAdi ?? '') ?? []) {
    const row = rows.get(yil);
    const file = row && dosyalar.get(row.dosyaId);
    // On the day of its last change the data file itself may hold more than the backup.
    if (row && !(file?.tur === 'mdf' && backup.tarih > localDateIso(new Date(file.degisimMs)))) continue;
    const yedekSayisi = yedekler.yedekSayilari.get(klasorAdi ?? '')?.get(yil) ?? 1;
    rows.set(yil, { ...yearRow(yil, backup.id, backup.ad), yedekten: true, yedekSayisi });
  }
  return [...rows.values()].sort((a, b) => b.yil - a.yil);
}
