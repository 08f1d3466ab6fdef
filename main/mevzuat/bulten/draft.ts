/*
 * Builds the month's bulletin, turns it into a mail link with hidden recipients and hands that
 * link to the mail program. An empty month, or recipients that don't fit into one link, end in an
 * error before anything is opened. A mail program that fails to open is an ordinary result
 * instead, with a message for the user.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { mevzuatBultenTaslak } from '#shared/contracts/mevzuat/bulten.ts';
import { refuse, ZvError } from '#shared/errors/zv-error.ts';
import { bultenTaslakAdresi } from '#shared/mevzuat/bulten/mailto.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { mevzuatBultenAlicilari } from '../../db/schema/index.ts';
import { assertShareUrl } from '../../rapor/sharing/channels/links.ts';
import type { MevzuatRuntime } from '../runtime.ts';
import { bultenKur } from './bulletin.ts';

export type TaslakSonucu = ResultOf<typeof mevzuatBultenTaslak>;

/** Opens a draft in the user's own mail program. Nothing is sent: the user attaches the file and sends it. */
export async function taslakAc(
  { ay, aliciIdleri }: InputOf<typeof mevzuatBultenTaslak>,
  db: Db,
  { kancalar, deps }: Pick<MevzuatRuntime, 'kancalar' | 'deps'>,
): Promise<TaslakSonucu> {
  const bulten = bultenKur(db, ay);
  const { etiket } = bulten;
  if (!bulten.analizler.length)
    throw new ZvError(
      'DOGRULAMA',
      `${etiket} ayı için incelenmiş Resmî Gazete yok; boş bülten için e-posta taslağı açılmadı.`,
    );
  // An unknown id or a recipient who isn't active drops out silently, so the count reported below
  // can be smaller than the number chosen.
  const addresses = aliciIdleri.flatMap((id) => {
    const alici = findById({ db }, mevzuatBultenAlicilari, id);
    return alici?.status === 'aktif' ? alici.eposta : [];
  });
  // Two entries with one address are one recipient.
  const gizliAlicilar = [...new Map(addresses.map((each) => [each.toLowerCase(), each])).values()];
  // Counted after merging: two ids with one address give 1.
  const aliciSayisi = gizliAlicilar.length;
  const address =
    bultenTaslakAdresi(bulten, gizliAlicilar) ??
    refuse(
      `${aliciSayisi} alıcının adresi posta programına tek seferde aktarılamaz; taslak açılmadı. Alıcıları bölüp birkaç taslak açın.`,
    );
  // Stays outside the try, so that a refused link is thrown and not reported as a mail program
  // that didn't open.
  const link = assertShareUrl(address);
  // The hook, where one is set, takes the place of the platform's opener; the tests use it to
  // catch the link.
  const open = kancalar().epostaAc ?? ((url: string) => deps.yonetim.platform.share.openExternal(url));
  try {
    await open(link);
  } catch (error) {
    // The log gets the error's message, while the user gets the advice below.
    deps.logger.warn('Bülten e-posta taslağı açılamadı.', {
      hata: error instanceof Error ? error.message : String(error),
    });
    return {
      durum: 'acilamadi',
      ileti:
        'Varsayılan posta programı açılamadı. Windows ayarlarında varsayılan e-posta uygulamasını seçin; bülteni dosya olarak kaydedip kendiniz de gönderebilirsiniz. Hiçbir e-posta gönderilmedi.',
      aliciSayisi,
    };
  }
  // No recipients is allowed: the draft opens without an address and the message says so.
  const recipients = aliciSayisi ? ` (${aliciSayisi} gizli alıcı)` : ' (alıcı eklenmedi)';
  return {
    durum: 'acildi',
    ileti: `Posta programınızda ${etiket} bülteni için yeni ileti taslağı açıldı${recipients}. Bülten dosyasını eklemeyi ve Gönder düğmesine basmayı siz yaparsınız; program e-posta göndermez.`,
    aliciSayisi,
  };
}
