/*
 * Turns a gazette item that matched the basis of some legal parameters into a finding for the user
 * to act on. The key joins the item's address and the rule's code, so one item can give a finding
 * for each rule, while the same match gives the same key again. The rule also decides the
 * severity, and the number of parameters decides what the finding refers to.
 */
import { gazeteSayisiAdi } from '#shared/mevzuat/gazete/sayi-adi.ts';
import { PARAMETRE_IZLEME_KOD_SINIRI, TORBA_KANUN_KURALI } from '#shared/mevzuat/tarama/izleme-kurallari.ts';
import type { ParametreDayanakEslesmesi } from '#shared/mevzuat/tarama/parametre-izleme.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { type FindingItem, onemOf, type SeverityMap, satirlar } from '../../bulgu/item.ts';

export const ONEM_PARAMETRE_IZLEME: SeverityMap = { torba: 'orta', dogrudan: 'yuksek' };

export interface GazeteKunyesi {
  tarih: string;
  sayi: number;
  /** 0 for the issue itself, 1 for the day's first repeated one. */
  mukerrer: number;
}

/** An item's page stays where it is. */
const yayimKimligi = ({ url }: ParametreDayanakEslesmesi['oge']): string => url;

/** A publication that may have changed what some legal values rest on. */
export function bulguOf(
  { tarih, sayi, mukerrer }: GazeteKunyesi,
  { kural, oge, neden, kodlar }: ParametreDayanakEslesmesi,
): FindingItem {
  const gazete = `${formatDateTR(tarih)} tarihli ve ${gazeteSayisiAdi(sayi, mukerrer)} sayılı Resmî Gazete`;
  const most = PARAMETRE_IZLEME_KOD_SINIRI.value;
  // Zero or below when all codes fit, and then no remainder is mentioned. With a limit of 5, 8
  // codes would show 5 and speak of 3 more.
  const rest = kodlar.length - most;
  // A single parameter is referred to directly; with several, the reference is to the gazette
  // issue they share.
  const [only, ...others] = kodlar;
  return {
    anahtar: `rg:${yayimKimligi(oge)}:${kural.kod}`,
    severity:
      onemOf(ONEM_PARAMETRE_IZLEME, kural.kod === TORBA_KANUN_KURALI ? 'torba' : 'dogrudan') ?? 'dusuk',
    title: `Parametre değişmiş olabilir: ${kural.ad}`,
    description: satirlar(
      `${gazete}: “${oge.baslik}” (${neden}).`,
      `Bu yayım şu parametrelerin dayanağına dokunuyor olabilir: ${kodlar.slice(0, most).join(', ')}${rest > 0 ? ` ve ${rest} parametre daha` : ''}.`,
      'Program parametre değerini kendiliğinden değiştirmez.',
    ),
    action:
      'Yayımı açıp okuyun. Değer ya da yürürlük değiştiyse Mevzuat > Hesaplayıcılar > Parametreler ekranında yeni sürümü dayanağıyla girin ve onaya gönderin; parametreleri etkilemiyorsa bulguyu gerekçesiyle kapatın.',
    basis: `${gazete}, sıra ${oge.sira}: ${oge.url}`,
    sourceRef: others.length ? `mevzuat_gazete:${tarih}:${sayi}` : `legal_parameters:${only}`,
  };
}
