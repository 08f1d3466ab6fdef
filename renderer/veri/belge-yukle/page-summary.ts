import type { EskiOzet } from '#kit/ozet/eski-ozet.ts';

/** How far the upload is: no file yet, its type to be confirmed, or in the flow of that type. */
export type BelgeYukleDurumu = 'dosya-yok' | 'tur-secimi' | 'akis';

interface Context {
  sirket: string | undefined;
  donem: string | undefined;
  durum: BelgeYukleDurumu;
  turAdi: string | undefined;
}

const BILGI = [
  'Belge seçili şirketin ve dönemin verisine yazılır; başka bir şirketin belgesini yüklemeden önce üst çubuktan şirketi değiştirin.',
  'Program hiçbir belgeyi ve kaydı muhasebe programına geri göndermez; yükleme yalnız bu programdaki kayıtları ekler.',
];

export function belgeYukleOzeti({ sirket, donem, durum, turAdi }: Context): EskiOzet & { headline: string } {
  if (!sirket)
    return {
      headline: 'Belge yüklemek için önce bir şirket seçmelisiniz.',
      attention: [],
      next: ['Üst çubuktan şirketi seçin ya da Veri > Şirketler sayfasından yeni şirket ekleyin.'],
    };
  const yer = donem ? `${sirket} · ${donem}` : sirket;
  const ozet = (headline: string, ...next: string[]) => ({ headline, attention: [], next, bilgi: BILGI });
  switch (durum) {
    case 'dosya-yok':
      return ozet(
        `${yer} için belge yükleyebilirsiniz.`,
        'Dosya seç düğmesiyle belgeyi seçin; türünü program tanır, siz doğrularsınız.',
      );
    case 'tur-secimi':
      return ozet(
        `${yer} için belge seçildi; yüklemeden önce türünü doğrulayın.`,
        'Önerilen türü onaylayın ya da listeden değiştirin, sonra Devam et düğmesine basın.',
      );
    case 'akis':
      return ozet(
        `${yer} için ${turAdi ?? 'belge'} yükleniyor.`,
        'Aşağıdaki akışta sırayla sütunları eşleyin, ön izlemeyi ve kontrol uyarılarını okuyun, sonra uygulayın.',
        'Uygulamadan sonra analiz ve karşılaştırmalar kendiliğinden yenilenir; sonucu Veri Sağlığı sayfasında görebilirsiniz.',
      );
  }
}
