/*
 * Turns the view of the last scan into the three lists of the page summary: what is happening,
 * what needs attention and what waits for the reader. It is a pure function of its input, and the
 * order in the code is the order shown.
 */
import type { OzetGirdisi } from '#kit/ozet/ozet-girdisi.ts';
import type { DegisikliklerView } from '#shared/contracts/mevzuat/tarama.ts';

/**
 * Leaves out the list of days, which the summary doesn't read, so tests can pass a smaller object.
 */
type View = Pick<
  DegisikliklerView,
  'ileti' | 'uyarilar' | 'tarama' | 'bugunSayisi' | 'izlenenSayisi' | 'ayar'
>;

/**
 * Lets a list be written as conditions: false and empty strings vanish, so said('a', false, '')
 * gives ['a'].
 */
const said = (...texts: (string | false)[]): string[] => texts.flatMap((text) => text || []);

/** What the last scan means for the reader, and what he can do next. */
export function ozetOlustur({
  ileti,
  uyarilar,
  tarama,
  bugunSayisi,
  izlenenSayisi,
  ayar,
}: View): OzetGirdisi {
  const closed = ayar.kip === 'kapali';
  // The scan's message joins for a partial scan alone; a failed one adds nothing here by itself.
  const attention = said(
    ...uyarilar,
    tarama.durum === 'kismen' && tarama.ileti,
    closed &&
      'Otomatik tarama kapalı; program hiçbir siteye kendiliğinden bağlanmıyor. Tarama yalnız “Şimdi denetle” ile yapılır.',
    bugunSayisi > 0 &&
      `Bugün izlediğiniz kanunlarla ilgili olabilecek ${bugunSayisi} başlık ya da özelge var; bunlar değişiklik hükmü değil, “ilgili olabilir” işaretidir.`,
  );
  return {
    neOluyor: [ileti],
    dikkat: attention.map((metin) => ({ metin, onem: 'orta' })),
    bekliyor: said(
      !tarama.bugunTarandi && '“Şimdi denetle” ile bugünü tarayın.',
      izlenenSayisi === 0 && 'Mevzuat > İzleme Listesi ekranından izlemek istediğiniz kanunları ekleyin.',
      bugunSayisi > 0 &&
        'Listedeki başlıkları kaynağında okuyun; bir yasal parametreyi etkiliyorsa Eşleme ve Etki ekranında doğrulayın.',
      closed && 'Her sabah otomatik taramak için aşağıdan otomatik taramayı açın.',
    ),
  };
}
