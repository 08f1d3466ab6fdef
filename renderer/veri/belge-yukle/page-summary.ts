import { type EskiOzet, eskiOzettenGirdi } from '#kit/ozet/eski-ozet.ts';
import type { OzetGirdisi } from '#kit/ozet/ozet-girdisi.ts';

/** How far the upload is: no file yet, its type to be confirmed, in the flow of that type, or through with it. */
export type BelgeYukleDurumu = 'dosya-yok' | 'tur-secimi' | 'akis' | 'bitti';

interface Context {
  sirket: string | undefined;
  donem: string | undefined;
  durum: BelgeYukleDurumu;
  turAdi: string | undefined;
  /** The flow reads a trial balance or statements, whose columns the program finds itself. */
  mizanAkisi: boolean;
}

const BILGI = [
  'Belge seçili şirketin ve dönemin verisine yazılır; başka bir şirketin belgesini yüklemeden önce üst çubuktan şirketi değiştirin.',
  'Program hiçbir belgeyi ve kaydı muhasebe programına geri göndermez; yükleme yalnız bu programdaki kayıtları ekler.',
];

export function belgeYukleOzeti({
  sirket,
  donem,
  durum,
  turAdi,
  mizanAkisi,
}: Context): EskiOzet & { headline: string } {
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
        mizanAkisi
          ? 'Aşağıda dönemi, satırları ve kontrol uyarılarını okuyun, sonra analizi başlatın.'
          : 'Aşağıdaki akışta sırayla sütunları eşleyin, ön izlemeyi ve kontrol uyarılarını okuyun, sonra uygulayın.',
        'Uygulamadan sonra analiz ve karşılaştırmalar kendiliğinden yenilenir; sonucu Veri Sağlığı sayfasında görebilirsiniz.',
      );
    case 'bitti':
      return mizanAkisi
        ? ozet(
            `${yer} için ${turAdi ?? 'belge'} yüklendi ve analiz edildi.`,
            'Mali tabloları açın ya da yeni belge yükleyin.',
          )
        : ozet(`${yer} için ${turAdi ?? 'belge'} yüklendi.`, 'Özetini açın ya da yeni belge yükleyin.');
  }
}

/** The strip of the page. In a flow the work needs the room: all but the next step waits behind the details. */
export function belgeYukleSeridi(context: Context): OzetGirdisi {
  const ozet = belgeYukleOzeti(context);
  const girdi = eskiOzettenGirdi(ozet, 'belge-yukle', context.durum);
  if (context.durum !== 'akis') return girdi;
  const [next = '', ...later] = ozet.next;
  return { ...girdi, kompakt: true, bekliyor: [next], ayrintiBekliyor: later, bilgi: [], ayrinti: BILGI };
}
