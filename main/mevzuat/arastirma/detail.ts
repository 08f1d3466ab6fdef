/*
 * Builds the list of researches and the full view of one. A research keeps what it found when it
 * ran; here that is read back and compared with the document store as it stands at the request,
 * which shows changed versions and documents that have arrived since. The functions for sources
 * and missing documents take an already loaded research, so the report can use them too.
 */
import type { ResultOf } from '#shared/contracts/define.ts';
import type { ArastirmaDetayi, mevzuatArastirmaListe } from '#shared/contracts/mevzuat/arastirma.ts';
import { yzDurumu } from '#shared/mevzuat/aciklama/katman.ts';
import { konuyuCozumle } from '#shared/mevzuat/arastirma/konu.ts';
import { mevzuatTurAdi } from '#shared/mevzuat/kayit/kinds.ts';
import { MEVZUAT_HUKUKI_NOT } from '#shared/text/disclaimers.ts';
import type { Db } from '../../db/connection.ts';
import {
  guncelSurumNolari,
  listMevzuatBelgeleriNumaralarla,
} from '../../db/stores/mevzuat/depo/documents.ts';
import { listOzelgeKanunlari } from '../../db/stores/mevzuat/depo/rulings.ts';
import {
  countMevzuatArastirmalari,
  listMevzuatArastirmalari,
  type MevzuatArastirmasi,
} from '../../db/stores/mevzuat/research.ts';
import { listMevzuatSatirNotlari } from '../../db/stores/mevzuat/row-notes.ts';
import type { MevzuatRuntime } from '../runtime.ts';
import { satirNotuDto } from './notes.ts';
import { arastirmayiAl, okuEksikBelgeler, okuKaynaklar, okuTurler } from './stored.ts';

const LISTED = 100;

export const arastirmaListesi = (db: Db): ResultOf<typeof mevzuatArastirmaListe> => ({
  arastirmalar: listMevzuatArastirmalari(db, LISTED).map(({ id, konu, createdAt, toplamEslesme }) => ({
    id,
    konu,
    toplamEslesme,
    olusturma: createdAt,
  })),
  toplam: countMevzuatArastirmalari(db),
});

/** The sources with the user's notes, each checked against the store as it is now. */
export function arastirmaKaynaklari(db: Db, research: MevzuatArastirmasi): ArastirmaDetayi['kaynaklar'] {
  const stored = okuKaynaklar(research);
  // Keyed by `satirRef`, which holds the `anahtar` of the source that the note belongs to;
  // notKaydet accepts no other value for a research.
  const notes = new Map(
    listMevzuatSatirNotlari(db, 'arastirma', research.id).map((note) => [note.satirRef, satirNotuDto(note)]),
  );
  const current = guncelSurumNolari(
    db,
    stored.map(({ belgeId }) => belgeId),
  );
  // The five fields named here are taken out of `source` so that they appear only under `kunye`
  // and not a second time beside it.
  return stored.map(({ resmiUrl, erisimTarihi, surumNo, sha256, kaynakBicimi, ...source }) => {
    // A stored version 2 with a current version 3 is marked as changed. If the store gives no
    // number for the document, the stored one is used and the source counts as unchanged.
    const guncelSurumNo = current.get(source.belgeId) ?? surumNo;
    return {
      ...source,
      turAdi: mevzuatTurAdi(source.belgeTuru),
      kunye: { resmiUrl, erisimTarihi, surumNo, sha256, kaynakBicimi },
      surumDegisti: guncelSurumNo !== surumNo,
      guncelSurumNo,
      not: notes.get(source.anahtar) ?? null,
    };
  });
}

export function arastirmaEksikleri(db: Db, research: MevzuatArastirmasi): ArastirmaDetayi['eksikBelgeler'] {
  const missing = okuEksikBelgeler(research);
  const numbers = missing.map(({ no }) => no);
  // The lookup is skipped when nothing is missing. It goes by number alone, so the type has to be
  // compared below: documents of different types can share a number.
  const stored = numbers.length ? listMevzuatBelgeleriNumaralarla(db, numbers) : [];
  return missing.map((belge) => ({
    ...belge,
    turAdi: mevzuatTurAdi(belge.tur),
    depodaSimdi: stored.some(({ tur, numara }) => tur === belge.tur && numara === belge.no),
  }));
}

/** The laws of the topic on which the store has no ruling. */
function ozelgeOnerileri(db: Db, konu: string): ArastirmaDetayi['ozelgeOnerileri'] {
  // Only laws named in the topic text count here, not those that the found sources cite.
  const laws = konuyuCozumle(konu).anilanBelgeler.filter(({ tur }) => tur === 'kanun');
  if (!laws.length) return [];
  const known = new Set(listOzelgeKanunlari(db).map(({ kanunNo }) => kanunNo));
  // The count can be a fixed 0 because laws that already have a ruling have just been filtered
  // out.
  return laws
    .filter(({ no }) => !known.has(no))
    .map(({ no }) => ({
      kanunNo: no,
      depodaOzelgeSayisi: 0,
      neden: `${no} sayılı Kanun araştırma konusunda anılıyor ama yerel depoda bu kanunun özelgesi yok; GİB özelge listesinden indirilebilir.`,
    }));
}

export function arastirmaDetayi(
  db: Db,
  id: string,
  runtime: Pick<MevzuatRuntime, 'kancalar' | 'agAcik'>,
): ArastirmaDetayi {
  const research = arastirmayiAl(db, id);
  const { konu, baslangic, bitis, sorguAciklamasi, toplamEslesme, programSurumu, ozetDurumu } = research;
  // The summary text is passed on only in the state 'uretildi'; in other states it is null even if
  // the record holds text. `yz` and `agAcik` describe the running program, not the stored
  // research.
  return {
    arastirma: {
      id,
      konu,
      baslangic,
      bitis,
      sorguAciklamasi,
      toplamEslesme,
      programSurumu,
      surum: research.version,
      olusturma: research.createdAt,
      turler: okuTurler(research),
    },
    depo: { belgeSayisi: research.depoBelgeSayisi, sonGuncelleme: research.depoSonErisim },
    kaynaklar: arastirmaKaynaklari(db, research),
    eksikBelgeler: arastirmaEksikleri(db, research),
    ozelgeOnerileri: ozelgeOnerileri(db, konu),
    ozet: {
      durum: ozetDurumu,
      metin: ozetDurumu === 'uretildi' ? research.ozetMetin : null,
      zaman: research.ozetZamani,
    },
    yz: yzDurumu(runtime.kancalar().aciklamaUretici),
    agAcik: runtime.agAcik(),
    hukukiNot: MEVZUAT_HUKUKI_NOT,
  };
}
