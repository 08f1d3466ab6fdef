/*
 * Lists the firms and years of a backup, with a count of vouchers and lines for each year if
 * wanted. The identity entry and the entry names together yield the firms; then, firm by firm,
 * each year is summed up and the firm's details are read, one after another on the one open
 * archive. What is missing becomes a warning in the result, so a single incomplete year doesn't
 * stop the rest. The two message helpers also serve the reading of a single year.
 */
import {
  type GmsFirmaDetayi,
  type GmsFirmasi,
  type GmsYili,
  type GmsYilOzeti,
  gmsFirmaDetayiOku,
  gmsYedekKunyesiOku,
  gmsYilOzeti,
} from '#shared/kaynak/gms/identity.ts';
import { GMS_KUNYE_DOSYASI, GMS_TABLOLARI } from '#shared/kaynak/gms/layout.ts';
import { xmlKayitSayisi } from '#shared/kaynak/gms/xml-rows.ts';
import type { ReportStep } from '../tasks.ts';
import { type GmsArsivi, tableText, voucherTables, withGmsArchive } from './archive.ts';

export interface GmsFirmaOkumasi {
  firma: GmsFirmasi;
  detay: GmsFirmaDetayi | null;
  yillar: { yil: GmsYili; ozet: GmsYilOzeti | null }[];
}

export interface GmsYedekOkumasi {
  yedekTarihi: string | null;
  veritabaniSurumu: string | null;
  firmalar: GmsFirmaOkumasi[];
  uyarilar: string[];
}

const firmDetail = async (arsiv: GmsArsivi, { veritabani }: GmsFirmasi) =>
  gmsFirmaDetayiOku((await tableText(arsiv, veritabani, null, GMS_TABLOLARI.firmaDetay)) ?? '');

/**
 * The headers are held as one text, but the lines are only counted piece by piece, so a large line
 * table is never held whole. Null means that a voucher table is missing.
 */
async function yearSummary(arsiv: GmsArsivi, year: GmsYili) {
  const tables = await voucherTables(arsiv, year);
  if (!tables) return null;
  let lineCount = 0;
  for await (const piece of tables.lines) lineCount += xmlKayitSayisi(piece);
  return gmsYilOzeti(tables.headers, lineCount);
}

/**
 * At most 30 names are shown, to keep the message short; a year without tables shows `yok`.
 */
export const tablesSeen = (arsiv: GmsArsivi, { veritabani, yil }: GmsYili): string =>
  `Görülen tablolar: ${[...arsiv.tablolar(veritabani, yil).keys()].slice(0, 30).join(', ') || 'yok'}.`;

export const missingVoucherTables = (arsiv: GmsArsivi, year: GmsYili): string =>
  `${year.yil} yılının fiş tabloları (${GMS_TABLOLARI.fisBaslik}, ${GMS_TABLOLARI.fisSatir}) yedekte bulunamadı. ${tablesSeen(arsiv, year)}`;

/** The firms and years of a backup; without `yilOzetleri` no voucher table is unpacked. */
export const gmsYedegiOku = (
  { path, yilOzetleri = true }: { path: string; yilOzetleri?: boolean },
  report: ReportStep,
): Promise<GmsYedekOkumasi> =>
  withGmsArchive(path, async (arsiv) => {
    const identity = await arsiv.metin(GMS_KUNYE_DOSYASI);
    // Called even when the identity entry is null, since the entry names are passed along for that
    // case.
    const kunye = gmsYedekKunyesiOku(identity, arsiv.adlar);
    const uyarilar: string[] = [];
    if (identity === null)
      uyarilar.push(
        'Yedek künyesi (YedekBilgiV2.xml) bulunamadı; firma ve yıllar dosya adlarından çıkarıldı.',
      );
    if (!kunye.firmalar.length) uyarilar.push('Yedekte firma kaydı bulunamadı.');
    // Counted over all firms, so progress runs on from one firm to the next. Without years it is
    // 0, but then nothing is ever divided by it.
    const total = kunye.firmalar.flatMap(({ yillar }) => yillar).length;
    const firmalar: GmsFirmaOkumasi[] = [];
    let done = 0;
    for (const firma of kunye.firmalar) {
      const yillar: GmsFirmaOkumasi['yillar'] = [];
      for (const yil of firma.yillar) {
        // The counter rises after its use: four years report 0, 0.25, 0.5 and 0.75.
        if (yilOzetleri) report(`${yil.yil} yılı fiş sayıları okunuyor`, done++ / total);
        const ozet = yilOzetleri ? await yearSummary(arsiv, yil) : null;
        // Without summaries every `ozet` is null by choice, which must not be reported as missing
        // tables.
        if (yilOzetleri && !ozet)
          uyarilar.push(`${firma.ad ?? firma.key}: ${missingVoucherTables(arsiv, yil)}`);
        yillar.push({ yil, ozet });
      }
      firmalar.push({ firma, detay: await firmDetail(arsiv, firma), yillar });
    }
    return { yedekTarihi: kunye.tarih, veritabaniSurumu: kunye.veritabaniSurumu, firmalar, uyarilar };
  });
