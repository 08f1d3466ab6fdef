/*
 * Looks up stored documents and shapes them, and their versions, for display. belgeyiAl turns a
 * missing row into an error, and kaynakAdresi builds on it, handing out a link only when
 * kaynakBaglantisi accepts it. The view functions name their fields one by one, so a column added
 * to the tables stays out of the results until it is listed here.
 */
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { MEVZUAT_KAYNAK_ADLARI, mevzuatTurAdi } from '#shared/mevzuat/kayit/kinds.ts';
import { officialSourceOf } from '#shared/parametre/feed/official-sources.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { mevzuatBelgeleri, mevzuatSurumleri } from '../../db/schema/index.ts';
import type { MevzuatBelgesi } from '../../db/stores/mevzuat/depo/documents.ts';
import type { MevzuatSurumu } from '../../db/stores/mevzuat/depo/versions.ts';

export function belgeyiAl(db: Db, belgeId: string): MevzuatBelgesi {
  const belge = findById({ db }, mevzuatBelgeleri, belgeId);
  if (!belge) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Mevzuat belgesi'));
  return belge;
}

/** The official page of the document, when the program may open it. */
export const kaynakBaglantisi = ({ resmiUrl }: Pick<MevzuatBelgesi, 'resmiUrl'>): string | null =>
  resmiUrl && officialSourceOf(resmiUrl) ? resmiUrl : null;

export function kaynakAdresi(db: Db, belgeId: string): string {
  const belge = belgeyiAl(db, belgeId);
  if (!belge.resmiUrl)
    throw new ZvError(
      'DOGRULAMA',
      'Bu belge için kayıtlı bir resmî kaynak bağlantısı yok (eski panelden alınmış ya da elle eklenmiş olabilir).',
    );
  // The missing link was dealt with above, so null here can only mean that officialSourceOf did
  // not accept the stored address.
  const adres = kaynakBaglantisi(belge);
  if (!adres)
    throw new ZvError(
      'DOGRULAMA',
      'Kayıtlı bağlantı resmî kaynak alanlarından biri değil ya da HTTPS değil; açılmadı.',
    );
  return adres;
}

/**
 * Tells only whether a usable link exists, not the address itself; kaynakAdresi gives that out by
 * document id.
 */
export const belgeBilgisi = (belge: MevzuatBelgesi) => ({
  id: belge.id,
  tur: belge.tur,
  turAdi: mevzuatTurAdi(belge.tur),
  numara: belge.numara,
  ad: belge.ad,
  kurum: belge.kurum,
  yayimTarihi: belge.yayimTarihi,
  resmiGazeteTarihi: belge.resmiGazeteTarihi,
  resmiGazeteSayisi: belge.resmiGazeteSayisi,
  yururlukDurumu: belge.yururlukDurumu,
  erisimTarihi: belge.erisimTarihi,
  kaynakBaglantisiVar: kaynakBaglantisi(belge) !== null,
  kaynakAdi: MEVZUAT_KAYNAK_ADLARI[belge.kaynakTuru],
});

export function belgeKarti(db: Db, belge: MevzuatBelgesi) {
  // Without a current version the lookup is skipped, and an id that finds no row gives undefined
  // as well. In both cases the card shows 0 articles, while surumNo still comes from the
  // document's own row.
  const surum = belge.guncelSurumId ? findById({ db }, mevzuatSurumleri, belge.guncelSurumId) : undefined;
  return {
    belgeId: belge.id,
    tur: belge.tur,
    turAdi: mevzuatTurAdi(belge.tur),
    numara: belge.numara,
    ad: belge.ad,
    kurum: belge.kurum,
    belgeTarihi: belge.yayimTarihi,
    surumNo: belge.guncelSurumNo,
    maddeSayisi: surum?.maddeSayisi ?? 0,
    yururlukDurumu: belge.yururlukDurumu,
  };
}

export type MevzuatBelgeKarti = ReturnType<typeof belgeKarti>;

export const surumBilgisi = (surum: MevzuatSurumu) => ({
  id: surum.id,
  surumNo: surum.surumNo,
  ad: surum.ad,
  erisimTarihi: surum.erisimTarihi,
  kaynakBicimi: surum.kaynakBicimi,
  maddeSayisi: surum.maddeSayisi,
  sha256: surum.sha256,
});
