// What changes of the law mean for single legal values. No value is ever changed here.

import { localDateIso } from '#shared/dates/iso-date.ts';
import {
  ESLEME_SINIRLARI,
  ETKI_ACIK_DURUMLAR,
  ETKI_DURUM_ADLARI,
  MEVZUAT_ETKI_ISARET_ETIKETI,
} from '#shared/mevzuat/esleme/adlar.ts';
import { kodEslesir } from '#shared/mevzuat/esleme/esleme.ts';
import { belgeEtiketi, degisenMaddeEtiketi } from '#shared/mevzuat/esleme/metinler.ts';
import { uygulamaBaslangici } from '#shared/mevzuat/gazete/yururluk.ts';
import { MEVZUAT_ESLEME_ROUTE } from '#shared/mevzuat/yerler.ts';
import type { MevzuatGerekcesi, ParametreIsareti } from '#shared/parametre/parametre-isareti.ts';
import { compareText } from '#shared/text/folding.ts';
import type { Db } from '../../db/connection.ts';
import { findById, type RepoContext } from '../../db/history/save.ts';
import { mevzuatDegisiklikKartlari } from '../../db/schema/index.ts';
import {
  guncelleMevzuatEtki,
  listMevzuatEtkileri,
  type MevzuatEtkisi,
} from '../../db/stores/mevzuat/impacts.ts';
import { findLegalParameter } from '../../db/stores/parametre/legal-parameters.ts';
import { mevzuatBulgulariniSenkronla } from './findings.ts';

/** A change concerns several values; those of one change share it. */
export const olayAnahtari = ({
  kaynakTuru,
  kaynakKimligi,
}: Pick<MevzuatEtkisi, 'kaynakTuru' | 'kaynakKimligi'>) => `${kaynakTuru}:${kaynakKimligi}`;

const isOnParameter = ({ hedefTur }: MevzuatEtkisi): boolean => hedefTur === 'parametre';

/** The newest first. */
const acikParametreEtkileri = (db: Db): MevzuatEtkisi[] =>
  listMevzuatEtkileri(db, ETKI_ACIK_DURUMLAR, -1).filter(isOnParameter);

export function parametreIsaretleri(db: Db) {
  const byCode = Map.groupBy(acikParametreEtkileri(db), ({ hedefKod }) => hedefKod);
  const isaretler = [...byCode].flatMap(([kod, impacts]): ParametreIsareti[] => {
    const [latest] = impacts;
    if (!latest) return [];
    const { id: etkiId, ozet, yururlukTarihi, createdAt: tespitZamani } = latest;
    const maddeEtiketi = degisenMaddeEtiketi(latest);
    const etiket = belgeEtiketi(latest.belgeTur, latest.belgeNo);
    const etkiSayisi = new Set(impacts.map(olayAnahtari)).size;
    return [
      { kod, etkiSayisi, etkiId, ozet, belgeEtiketi: etiket, maddeEtiketi, yururlukTarihi, tespitZamani },
    ];
  });
  return {
    isaretler: isaretler.sort((a, b) => compareText(a.kod, b.kod)),
    etiket: MEVZUAT_ETKI_ISARET_ETIKETI,
    eslemeRotasi: MEVZUAT_ESLEME_ROUTE,
  };
}

/** A change that applies to the whole year may take effect in the middle of it. */
function firstDayOf(db: Db, { kaynakTuru, kaynakKimligi, yururlukTarihi }: MevzuatEtkisi): string | null {
  const card = kaynakTuru === 'kart' ? findById({ db }, mevzuatDegisiklikKartlari, kaynakKimligi) : undefined;
  const applies = uygulamaBaslangici(card?.yururlukNotu ?? '');
  return yururlukTarihi && applies && applies < yururlukTarihi ? applies : yururlukTarihi;
}

/**
 * Whether the change may concern the code's value of that first day: what the law changes later can't, and what was found
 * changed on a day without saying since when can't concern a value that had ended by then.
 */
function concerns(db: Db, impact: MevzuatEtkisi, code: string, validFrom: string): boolean {
  if (!kodEslesir(impact.hedefKod, code)) return false;
  const firstDay = firstDayOf(db, impact);
  if (firstDay) return firstDay <= validFrom;
  const found = localDateIso(new Date(impact.createdAt));
  return found <= validFrom || findLegalParameter(db, code, found)?.validFrom === validFrom;
}

/** A user has entered a new value for the code: what the law had changed about it by the value's first day is settled. */
export function parametreGuncellendiIsaretle(repo: RepoContext, code: string, validFrom: string): number {
  const concerned = acikParametreEtkileri(repo.db).filter((impact) =>
    concerns(repo.db, impact, code, validFrom),
  );
  for (const impact of concerned)
    guncelleMevzuatEtki(
      repo,
      impact,
      impact.version,
      { durum: 'parametre_guncellendi' },
      `Parametre kullanıcı eylemiyle güncellendi: ${code}`,
    );
  if (concerned.length) mevzuatBulgulariniSenkronla(repo);
  return concerned.length;
}

/** Tells which change of the law explains a code's value of that first day; one for which it was updated comes first. */
export function parametreGerekcesi(db: Db): (code: string, validFrom: string) => MevzuatGerekcesi | null {
  const impacts = listMevzuatEtkileri(
    db,
    ['parametre_guncellendi', ...ETKI_ACIK_DURUMLAR],
    ESLEME_SINIRLARI.kartTaramaSiniri,
  ).filter(isOnParameter);
  return (code, validFrom) => {
    const own = impacts.filter((impact) => concerns(db, impact, code, validFrom));
    const reason = own.find(({ durum }) => durum === 'parametre_guncellendi') ?? own[0];
    return reason
      ? {
          etkiId: reason.id,
          ozet: reason.ozet,
          belgeEtiketi: belgeEtiketi(reason.belgeTur, reason.belgeNo),
          maddeEtiketi: degisenMaddeEtiketi(reason),
          yururlukTarihi: reason.yururlukTarihi,
          durumAdi: ETKI_DURUM_ADLARI[reason.durum],
          rota: MEVZUAT_ESLEME_ROUTE,
        }
      : null;
  };
}
