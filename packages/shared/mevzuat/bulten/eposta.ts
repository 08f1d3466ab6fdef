/*
 * Writes the subject and plain-text body of the letter that goes out with a bulletin, using totals
 * and analyses that the caller supplies. Without analyses the body only says that the bulletin is
 * empty; otherwise it gives the totals, a line for each listed issue and a count of those left
 * over. Either way the legal note closes it. The limit on listed issues is a parameter because
 * bultenTaslakAdresi calls again with ever smaller limits until the address fits.
 */
import { defined } from '../../money/defined.ts';
import { formatDateTR } from '../../text/dates.ts';
import { MEVZUAT_HUKUKI_NOT } from '../../text/disclaimers.ts';

export interface BultenSayilari {
  gazete: number;
  kart: number;
  /** Paragraphs that fit no known pattern. */
  elle: number;
  yeni: number;
  incelendi: number;
  notAlindi: number;
  ilgisiz: number;
  gorev: number;
}

export interface BultenVerisi {
  etiket: string;
  sayilar: BultenSayilari;
  analizler: readonly {
    bultenTarihi: string;
    gazeteSayisi: string | null;
    kartSayisi: number;
    elleSayisi: number;
  }[];
}

export const BULTEN = defined(
  { govdeGazeteSiniri: 12 },
  'Program yöntemi: on iki satır bir bakışta okunur; tamamı bülten dosyasındadır.',
  '2026-01-01',
);

/** The letter that goes with the bulletin's file; it lists at most so many issues. */
export function bultenEpostaMetni(
  { etiket, sayilar, analizler }: BultenVerisi,
  enCokSayi: number = BULTEN.value.govdeGazeteSiniri,
): { konu: string; govde: string } {
  const konu = `Mevzuat Bülteni · ${etiket}`;
  if (!analizler.length)
    return {
      konu,
      govde: [
        `${etiket} ayı için incelenmiş Resmî Gazete sayısı yok; bülten boş.`,
        '',
        MEVZUAT_HUKUKI_NOT,
      ].join('\n'),
    };
  // These totals don't come from the list below, so they stay the same however short it is cut.
  const { gazete, kart, elle, gorev } = sayilar;
  const issues = analizler.slice(0, enCokSayi).map(({ bultenTarihi, gazeteSayisi, ...counts }) => {
    const number = gazeteSayisi ? `${gazeteSayisi} sayılı ` : '';
    const byHand = counts.elleSayisi > 0 ? `, ${counts.elleSayisi} tanesi elle incelenecek` : '';
    return `- ${formatDateTR(bultenTarihi)} · ${number}Resmî Gazete: ${counts.kartSayisi} kart${byHand}`;
  });
  // With 15 analyses and a limit of 12, left is 3 and a closing line tells so; at 0 that line is
  // dropped.
  const left = analizler.length - issues.length;
  return {
    konu,
    govde: [
      'Merhaba,',
      '',
      `${etiket} ayında ${gazete} Resmî Gazete analizi tamamlandı; toplam ${kart} değişiklik kartı çıkarıldı (${elle} tanesi elle incelenecek, ${gorev} tanesi görev olarak işaretli).`,
      '',
      'İncelenen sayılar:',
      ...issues,
      ...(left ? ['', `… ve ${left} sayı daha (tamamı bülten dosyasında).`] : []),
      '',
      'Bültenin tam metni (künye, kartlar ve notlar) programdan kaydedilen bülten dosyasındadır; dosyayı bu e-postaya siz ekleyin.',
      '',
      MEVZUAT_HUKUKI_NOT,
    ].join('\n'),
  };
}
