import type { EslesmeDuzeyi } from '#shared/mevzuat/esleme/esleme.ts';
import { belgeEtiketi, degisenMaddeEtiketi } from '#shared/mevzuat/esleme/metinler.ts';
import { formatDate } from '#shared/text/dates.ts';
import { type FindingItem, onemOf, type SeverityMap } from '../../bulgu/item.ts';

/** A change says only that a value may be out of date; whether it is, its text tells. */
const ONEM_MEVZUAT_ETKISI: SeverityMap = { madde: 'dusuk', belge: 'dusuk' };

export interface BulunanEtki {
  id: string;
  etkiAnahtari: string;
  eslesmeDuzeyi: EslesmeDuzeyi;
  ozet: string;
  belgeAdi: string | null;
  belgeTur: string;
  belgeNo: string;
  maddeEtiketi: string | null;
  hedefAd: string;
  yururlukTarihi: string | null;
}

/** A change of the law that may concern something of the program, until a user has looked at it. */
export function mevzuatEtkisiBulgusu(etki: BulunanEtki): FindingItem {
  const { belgeTur, belgeNo, yururlukTarihi } = etki;
  const maddeEtiketi = degisenMaddeEtiketi(etki);
  const belge = belgeEtiketi(belgeTur, belgeNo);
  const madde = maddeEtiketi ? ` · ${maddeEtiketi}` : '';
  return {
    anahtar: `etki:${etki.etkiAnahtari}`,
    severity: onemOf(ONEM_MEVZUAT_ETKISI, etki.eslesmeDuzeyi) ?? 'dusuk',
    title: `Mevzuat değişti: ${etki.belgeAdi ?? belge}${madde}`,
    description: etki.ozet,
    action: `"${etki.hedefAd}" değerini veya hesabını değişen metne göre doğrulayın; gerekiyorsa ilgili parametreyi güncelleyin.`,
    basis: `${belge}${madde}${yururlukTarihi ? ` (yürürlük: ${formatDate(yururlukTarihi)})` : ''}`,
    sourceRef: `mevzuat_etkileri:${etki.id}`,
  };
}
