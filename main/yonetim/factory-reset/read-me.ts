/*
 * Builds the text that lies beside the copied data and tells a user how to restore it without the
 * program's help. It is pure text building: the caller does the copying, hands in the final file
 * count and the links it passed over, and writes the result to disk.
 */
import { bulutKlasoruMu } from './cloud-folder.ts';
import type { TamYedekGirdisi } from './full-backup.ts';

/**
 * The backup creates its data folder under this name and the text below refers to it, so both stay
 * in step through the constant.
 */
export const YEDEK_VERI_ADI = 'Veriler';
export const YEDEK_OKUBENI = 'OKUBENI.txt';

const LINE_END = '\r\n';

/** How to put the backup back by hand: after a reset there may be no program that could do it. */
export function okubeni(
  { hedef, simdi, surum }: Pick<TamYedekGirdisi, 'hedef' | 'simdi' | 'surum'>,
  fileCount: number,
  skippedLinks: readonly string[],
): string {
  const lines = [
    'Zevra — Fabrika ayarlarına sıfırlama yedeği',
    `Alındığı an: ${simdi.toISOString()} · Program sürümü: ${surum}`,
    '',
    'Bu klasör, programın TÜM verisinin sıfırlamadan hemen önce alınmış tam kopyasıdır.',
    `- ${YEDEK_VERI_ADI}\\ : programın veri klasörünün içeriği (veri tabanı, yüklenen dosyalar, yedekler, mevzuat deposu, araçlar, günlükler). ${fileCount} dosya.`,
    '',
    'Geri yükleme (Windows, aynı kullanıcı hesabıyla):',
    '1. Zevra programını tamamen kapatın.',
    `2. Bu klasördeki ${YEDEK_VERI_ADI}\\ içeriğini programın veri klasörüne (varsayılan: %APPDATA%\\Zevra\\Veriler) kopyalayın; sıfırlama sonrası oluşan boş dosyaların üzerine yazılmasına izin verin.`,
    '3. Programı açın ve eski kullanıcı adı ve parolanızla giriş yapın.',
    '',
    'Dikkat: Bu kopya şifrelenmemiştir; veri tabanı ve belgeler düz dosyadır. Güvenli bir yerde saklayın, işiniz bitince kendiniz silin.',
    'Geri yüklemeden önce: programın veri klasöründe fabrika-sifirla.devam dosyası varsa onu silin; aksi hâlde program geri yüklenen veriyi silmeyi önerebilir.',
    // SQLite would write the journal of the new database into the old one.
    'Veri klasöründe zevra.sqlite-wal ve zevra.sqlite-shm dosyaları varsa onları da silin; yeni veri tabanına aittirler.',
  ];
  // Judged by the backup's own folder, not by the data folder.
  if (bulutKlasoruMu(hedef))
    lines.push(
      'UYARI: Bu yedek şifresizdir ve bir bulut eşitleme klasöründe (OneDrive, Dropbox, Google Drive gibi) bulunuyor; verileriniz buluta eşitlenebilir. Gerekmiyorsa yedeği buluta eşitlenmeyen bir klasöre taşıyın.',
    );
  if (skippedLinks.length)
    lines.push(
      '',
      'Kopyalanmayan bağlantılar (gösterdikleri klasörler bu yedeğe girmedi):',
      ...skippedLinks.map((path) => `- ${path}`),
    );
  // `join` puts ends only between lines, so the last one gets its own: two lines a and b become a,
  // CRLF, b, CRLF.
  return lines.join(LINE_END) + LINE_END;
}
