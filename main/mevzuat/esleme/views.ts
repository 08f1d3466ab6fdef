/*
 * Turns mapping and impact rows into the objects that the handlers answer with. Both kinds pass
 * through one shared function for article and target and then add their own fields. States,
 * sources and target kinds go out as a code together with its display name. An impact also gets
 * the key and the title of a follow-up task, derived from its event key and from the place that
 * changed.
 */
import type { EslemeDto, EtkiDto } from '#shared/contracts/mevzuat/esleme.ts';
import {
  ESLEME_DURUM_ADLARI,
  ESLEME_HEDEF_TUR_ADLARI,
  ESLEME_KAYNAK_ADLARI,
  ETKI_ACIK_DURUMLAR,
  ETKI_DURUM_ADLARI,
} from '#shared/mevzuat/esleme/adlar.ts';
import {
  dogrulaRotasi,
  hedefRotasi,
  kodlariGenislet,
  type ParametreDefteri,
} from '#shared/mevzuat/esleme/hedefler.ts';
import { belgeEtiketi, belgeYeri, degisenMaddeEtiketi } from '#shared/mevzuat/esleme/metinler.ts';
import type { MevzuatEtkisi } from '../../db/stores/mevzuat/impacts.ts';
import type { MevzuatEslemesi } from '../../db/stores/mevzuat/mappings.ts';
import { olayAnahtari } from './parameter-marks.ts';

/** What mappings and impacts say alike of their article and target. */
const common = (row: MevzuatEslemesi | MevzuatEtkisi) => ({
  id: row.id,
  surum: row.version,
  belgeTur: row.belgeTur,
  belgeNo: row.belgeNo,
  belgeEtiketi: belgeEtiketi(row.belgeTur, row.belgeNo),
  maddeAnahtari: row.maddeAnahtari || null,
  maddeEtiketi: row.maddeEtiketi,
  hedefTur: row.hedefTur,
  hedefTurAdi: ESLEME_HEDEF_TUR_ADLARI[row.hedefTur],
  hedefKod: row.hedefKod,
  hedefAd: row.hedefAd,
  hedefRota: hedefRotasi(row.hedefTur, row.hedefKod),
});

/**
 * For a parameter target, hedefKod is expanded against the codes of the given book; other target
 * kinds get an empty list, so the field can be read without a null check.
 */
export const eslemeDto = (row: MevzuatEslemesi, { kodlar }: ParametreDefteri): EslemeDto => ({
  ...common(row),
  kaynak: row.kaynak,
  kaynakAdi: ESLEME_KAYNAK_ADLARI[row.kaynak],
  durum: row.durum,
  durumAdi: ESLEME_DURUM_ADLARI[row.durum],
  hedefKodlari: row.hedefTur === 'parametre' ? kodlariGenislet(row.hedefKod, kodlar) : [],
  dayanak: row.dayanak,
  paketSurumu: row.paketSurumu,
  kararZamani: row.kararZamani,
  olusturma: row.createdAt,
});

/**
 * The prefix "etki:" counts too, so 195 characters of an event key fit. A longer key loses its
 * end, and two keys that differ only there would give the same task key.
 */
const LONGEST_TASK_KEY = 200;

/** The place that changed. */
export const etkiYeri = (impact: MevzuatEtkisi): string =>
  belgeYeri(impact.belgeTur, impact.belgeNo, degisenMaddeEtiketi(impact));

export function etkiDto(row: MevzuatEtkisi): EtkiDto {
  // Computed once, because the event key and the task key must come from the same value: impacts
  // with an equal event key share a task key.
  const olay = olayAnahtari(row);
  return {
    ...common(row),
    eslemeId: row.eslemeId,
    kaynakTuru: row.kaynakTuru,
    kaynakKimligi: row.kaynakKimligi,
    olayAnahtari: olay,
    analizId: row.analizId,
    belgeId: row.belgeId,
    belgeAdi: row.belgeAdi,
    eslesmeDuzeyi: row.eslesmeDuzeyi,
    islemAdi: row.islemAdi,
    yururlukTarihi: row.yururlukTarihi,
    ozet: row.ozet,
    durum: row.durum,
    durumAdi: ETKI_DURUM_ADLARI[row.durum],
    kullaniciNotu: row.kullaniciNotu,
    vadeTakvimiId: row.vadeTakvimiId,
    vadeTarihi: row.vadeTarihi,
    tespitZamani: row.createdAt,
    dogrulaRotasi: dogrulaRotasi(row.hedefTur, row.hedefKod),
    gorevAnahtari: `etki:${olay}`.slice(0, LONGEST_TASK_KEY),
    gorevBasligi: `Mevzuat değişti: ${etkiYeri(row)}; etkilenen parametre ve ekranları doğrulayın`,
    acik: ETKI_ACIK_DURUMLAR.includes(row.durum),
  };
}
