/*
 * Compares two versions of one document article by article and prepares the result for display.
 * Both versions are checked against the document first, then their articles are diffed. The counts
 * and the summary sentence come from the full diff, while the list is filtered and cut, so it can
 * be shorter than the counts suggest. The flag sinirli tells the reader when that cut was made.
 */
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import {
  diffMaddeler,
  type FarkMaddesi,
  type MaddeFarki,
  type MaddeFarkOzeti,
  maddeFarkOzeti,
} from '#shared/mevzuat/fark/article-diff.ts';
import { maddeEtiketiOlustur } from '#shared/mevzuat/kayit/madde-anahtari.ts';
import { MEVZUAT_HUKUKI_NOT } from '#shared/text/disclaimers.ts';
import { formatInteger } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { mevzuatSurumleri } from '../../db/schema/index.ts';
import { listMevzuatMaddeleri } from '../../db/stores/mevzuat/depo/articles.ts';
import { belgeBilgisi, belgeyiAl, surumBilgisi } from './document-views.ts';

export interface KarsilastirmaIstegi {
  belgeId: string;
  oncekiSurumId: string;
  yeniSurumId: string;
  /** By default the articles that stayed as they were are left out. */
  yalnizDegisenler?: boolean;
}

/** So many articles are shown; the counts are always of all. */
export const FARK_LISTE_SINIRI = 200;

/**
 * The stored rows already have the fields the diff needs, so they are passed on without being
 * mapped.
 */
export const farkMaddeleri = (db: Db, surumId: string): FarkMaddesi[] => listMevzuatMaddeleri(db, surumId);

export function karsilastir(db: Db, istek: KarsilastirmaIstegi) {
  const { belgeId, oncekiSurumId, yeniSurumId, yalnizDegisenler = true } = istek;
  const belge = belgeyiAl(db, belgeId);
  if (oncekiSurumId === yeniSurumId)
    throw new ZvError('DOGRULAMA', 'Karşılaştırmak için iki farklı sürüm seçin.');
  const [onceki, yeni] = [oncekiSurumId, yeniSurumId].map((id) => findById({ db }, mevzuatSurumleri, id));
  // An unknown id gives undefined, which fails the same comparison as a version of another
  // document. After this line both versions are known to exist.
  if (onceki?.belgeId !== belgeId || yeni?.belgeId !== belgeId)
    throw new ZvError('BULUNAMADI', bulunamadiIletisi('Seçilen sürümlerden biri bu belgede'));

  // The older side has to come first; swapped, added articles would be reported as removed. The
  // order is the caller's choice, as the version numbers aren't compared.
  const farklar = diffMaddeler(farkMaddeleri(db, onceki.id), farkMaddeleri(db, yeni.id));
  const ozet = maddeFarkOzeti(farklar);
  // Filtering comes before the cut, so unchanged articles don't use up places. With 201 changed
  // articles 200 are shown and sinirli is true; with exactly 200 it is false.
  const shown = yalnizDegisenler ? farklar.filter(({ durum }) => durum !== 'ayni') : farklar;
  return {
    belge: belgeBilgisi(belge),
    onceki: surumBilgisi(onceki),
    yeni: surumBilgisi(yeni),
    ozet,
    farklar: shown.slice(0, FARK_LISTE_SINIRI).map(maddeFarkDto),
    sinirli: shown.length > FARK_LISTE_SINIRI,
    ileti: summarySentence(onceki.surumNo, yeni.surumNo, ozet),
    hukukiNot: MEVZUAT_HUKUKI_NOT,
  };
}

function summarySentence(before: number, after: number, ozet: MaddeFarkOzeti): string {
  const [a, b] = [before, after].map(formatInteger);
  // Without a changed, added or removed article a separate sentence names the number of equal ones
  // instead of listing zeros.
  if (ozet.degisti + ozet.eklendi + ozet.cikarildi === 0)
    return `Sürüm ${a} ile sürüm ${b} arasında madde metni farkı yok (${formatInteger(ozet.ayni)} madde aynı).`;
  // The first three counts are given even when they are 0, as in "0 madde eklendi". Repealed
  // articles are mentioned only when there are some.
  const changes = [
    `${formatInteger(ozet.degisti)} madde değişti`,
    `${formatInteger(ozet.eklendi)} madde eklendi`,
    `${formatInteger(ozet.cikarildi)} madde çıkarıldı`,
    ...(ozet.mulgaOlan ? [`${formatInteger(ozet.mulgaOlan)} madde mülga oldu`] : []),
  ];
  const words = `${formatInteger(ozet.eklenenKelime)} kelime eklendi, ${formatInteger(ozet.cikarilanKelime)} kelime çıkarıldı`;
  return `Sürüm ${a} → sürüm ${b}: ${changes.join(', ')}; ${words}.`;
}

/**
 * The kind and number are replaced by one label, and the segments get the field names used in the
 * answer. Whatever isn't taken out here passes through in the rest, so a field added to MaddeFarki
 * also reaches the caller.
 */
export const maddeFarkDto = ({ no, tur, fikralar, yeniIbareler, ...fark }: MaddeFarki) => ({
  ...fark,
  etiket: maddeEtiketiOlustur(tur, no),
  fikralar: fikralar.map(({ durum, sira, segmentler }) => ({
    durum,
    sira,
    parcalar: segmentler.map(({ kind, text }) => ({ tur: kind, metin: text })),
  })),
  yeniIbareler: yeniIbareler.map(({ turAdi, tarih, kanunNo, yururlukTarihi, ham }) => ({
    turAdi,
    tarih,
    kanunNo,
    yururlukTarihi,
    ham,
  })),
});
