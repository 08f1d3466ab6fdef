/*
 * Words the verdict on a folder scan from its counts and the firms found. It goes from the
 * emptiest case to the fullest: no candidate file, none read yet, and then the full report with
 * its cautions and next steps.
 */
import { counted, type Verdict } from '../../belge/verdict.ts';
import type { TaramaFirmasi } from './firmalar.ts';

interface ScanFacts {
  adayDosya: number;
  okunan: number;
  /** With the skipped ones. */
  okunamayan: number;
  bekleyen: number;
  /**
   * The firms found so far; the counts of unnamed, location-matched and dated firms are taken from
   * this list.
   */
  firmalar: readonly TaramaFirmasi[];
  yasakSutunSayisi: number;
  sinirAsildi: boolean;
}

export const SINIR_UYARISI =
  'Tarama dosya ya da süre sınırına ulaştığı için durdu; klasörün tamamı gezilmemiş olabilir.';

export function zirveDegerlendirmesi(facts: ScanFacts): Verdict {
  const { adayDosya, okunan, okunamayan, bekleyen, firmalar, yasakSutunSayisi } = facts;
  if (!adayDosya)
    return {
      duzey: 'eksik',
      yargi: 'Seçilen klasörde .mdf, .bak veya .yed dosyası bulunamadı; firma listesi çıkarılamadı.',
      dikkat: [
        'Klasör yanlış seçilmiş olabilir; yalnız bu üç dosya türü aranır, diğer dosyalar hiç açılmaz.',
      ],
      yolGosterme: ['Zirve veri klasörünü (içinde firma klasörleri olan klasörü) yeniden seçin.'],
    };
  // Candidates exist here, but a firm list needs file contents, so the advice is to start reading.
  if (!okunan)
    return {
      duzey: 'eksik',
      yargi: `${adayDosya} aday dosya bulundu, henüz hiçbirinin içeriği okunmadı; firma listesi boş.`,
      dikkat: ['Firma adı ve vergi numarası klasör adından değil, yalnız dosyanın içinden okunur.'],
      yolGosterme: [
        '"Firma bilgilerini oku" düğmesine basın; işlem iptal edilebilir ve kaldığı yerden sürer.',
      ],
    };
  // A firm lacking either its name or its tax number counts once.
  const adsiz = firmalar.filter(({ ad, vkn }) => !ad || !vkn).length;
  const konum = firmalar.filter(({ kaynak }) => kaynak === 'konum_ipucu').length;
  const yillik = firmalar.filter(({ yillar }) => yillar.length).length;
  // Only unnamed firms, unreadable files and waiting files lower the level. Location matches,
  // dropped columns and a reached limit add cautions but leave it at 'iyi': 3 complete firms with
  // 1 matched by location still give 'iyi'.
  return {
    duzey: adsiz || okunamayan || bekleyen ? 'dikkat' : 'iyi',
    yargi: `${firmalar.length} firma bulundu (${yillik} firmada yıl verisi var); ${okunan} dosya içerikten okundu, program verisine hiçbir yazma yapılmadı.`,
    dikkat: [
      ...counted(
        bekleyen,
        'dosyanın içeriği henüz okunmadı; bu yüzden bazı firmalar veya yıllar listede olmayabilir.',
      ),
      ...counted(
        okunamayan,
        'dosya okunamadı (biçim tanınmadı, bozuk ya da çok büyük); nedeni tabloda yazıyor.',
      ),
      ...counted(
        adsiz,
        'firmada unvan veya vergi numarası okunamadı ("Bilgi bekleniyor"); analiz ve levha eşleştirmesi bu firmalarda yapılamaz.',
      ),
      ...counted(
        konum,
        'firmanın yıl dosyası kart bilgisiyle yalnız aynı konumda bulunduğu için eşleşti (konum ipucu); doğrulanmalı.',
      ),
      ...(facts.sinirAsildi ? [SINIR_UYARISI] : []),
      ...counted(
        yasakSutunSayisi,
        'sütun adı şifre / kullanıcı türü olduğu için listeden atıldı; bu sütunlar hiç okunmadı ve saklanmadı.',
      ),
    ],
    yolGosterme: [
      ...(bekleyen
        ? ['"Kalanları oku" ile devam edin; okunan dosyalar önbellekte kalır, yeniden okunmaz.']
        : []),
      'Listeden analiz veya SGK teşviki için firmaları işaretleyin; hiçbir kayıt siz onaylamadan yazılmaz.',
    ],
  };
}
