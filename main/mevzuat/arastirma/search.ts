import type { Steps } from '#shared/data/steps.ts';
import { arastirmaSorgulari, type KonuCozumu, kokFts } from '#shared/mevzuat/arastirma/konu.ts';
import { kanunSozleri } from '#shared/mevzuat/atif/documents.ts';
import { type AtifSorgusu, atifSorgusuCozumle } from '#shared/mevzuat/atif/query.ts';
import { aramaSozcukleri } from '#shared/mevzuat/metin/search-words.ts';
import { sozcukKoku } from '#shared/mevzuat/soru/sozcukler.ts';
import { foldChars } from '#shared/text/folding.ts';
import type { Db } from '../../db/connection.ts';
import { listMevzuatBelgeleriByNumara, type MevzuatBelgesi } from '../../db/stores/mevzuat/depo/documents.ts';
import {
  bulunanSayisi,
  enIyiMaddeler,
  type MevzuatAramaSatiri,
  type MevzuatAramaSuzgeci,
} from '../../db/stores/mevzuat/depo/search.ts';
import { oncelikliBelgeler, sorulanMaddeBul } from '../depo/citations.ts';

export type BulunanMadde = Omit<MevzuatAramaSatiri, 'puan'>;

export interface KonuAramasi {
  satirlar: BulunanMadde[];
  toplam: number;
  aciklama: string;
}

const anilanlar = (db: Db, { anilanBelgeler }: KonuCozumu): MevzuatBelgesi[] =>
  anilanBelgeler.flatMap(({ tur, no }) =>
    oncelikliBelgeler(listMevzuatBelgeleriByNumara(db, no, [tur])).slice(0, 1),
  );

/** What is looked for within the documents themselves, which say neither their own number nor their name. */
function icindekiKokler(
  { kokler, anilanBelgeler }: KonuCozumu,
  belgeler: readonly MevzuatBelgesi[],
): string[] {
  const named = new Set([
    ...anilanBelgeler.flatMap(({ no }) => kanunSozleri(no).flatMap(aramaSozcukleri).map(sozcukKoku)),
    ...['kanun', 'kanunu', 'madde'].map(sozcukKoku),
    ...belgeler.flatMap(({ ad }) => aramaSozcukleri(ad).map(sozcukKoku)),
  ]);
  return kokler.filter((kok) => !named.has(kok));
}

/** "KVK 10 yıl" means no article. */
const OLCU = /^(?:yil|gun|ay|bin|milyon|lira|tl)/;

/** "VUK 359 hapis cezası": the article may stand before what is asked of it. */
function anilanAtif(konu: string): AtifSorgusu | null {
  const words = konu.split(' ');
  const beginnings = words.map((_, dropped) => words.length - dropped);
  for (const end of beginnings) {
    const atif = atifSorgusuCozumle(words.slice(0, end).join(' '));
    if (atif?.madde) return OLCU.test(foldChars(words[end] ?? '')) ? null : atif;
  }
  return null;
}

/** The article that the topic cites by its number, when it passes the filters. */
function anilanMadde(db: Db, konu: string, suzgec: MevzuatAramaSuzgeci): BulunanMadde[] {
  const atif = anilanAtif(konu);
  const found = atif && sorulanMaddeBul(db, atif)?.hedef;
  if (!found) return [];
  const { belge, madde } = found;
  const { turler, baslangic, bitis } = suzgec;
  const belgeTarihi = belge.yayimTarihi;
  const inTime =
    (!baslangic || (belgeTarihi && belgeTarihi >= baslangic)) &&
    (!bitis || (belgeTarihi && belgeTarihi <= bitis));
  if ((turler?.length && !turler.includes(belge.tur)) || !inTime) return [];
  return [
    {
      maddeId: madde.id,
      belgeId: belge.id,
      belgeAdi: belge.ad,
      belgeTuru: belge.tur,
      numara: belge.numara,
      maddeTuru: madde.tur,
      maddeNo: madde.no,
      baslik: madde.baslik,
      surumId: madde.surumId,
      kurum: belge.kurum,
      belgeTarihi,
      anahtar: madde.anahtar,
      yururluk: madde.yururluk,
      metin: madde.metin,
    },
  ];
}

/** Ranking all hits and counting them are a step each. */
function* aranan(db: Db, fts: string, suzgec: MevzuatAramaSuzgeci, limit: number) {
  const satirlar = enIyiMaddeler(db, fts, suzgec, limit);
  yield;
  const toplam = satirlar.length ? bulunanSayisi(db, fts, suzgec) : 0;
  yield;
  return { satirlar, toplam };
}

/**
 * The articles on a topic, the best first: the one that it cites, those of the documents that it names, then all others.
 * They are looked for more loosely when no article has every word.
 */
export function* konuyuAra(
  db: Db,
  cozum: KonuCozumu,
  suzgec: MevzuatAramaSuzgeci,
  limit: number,
): Steps<KonuAramasi> {
  const [tam, gevsek] = arastirmaSorgulari(cozum);
  if (!tam) return { satirlar: [], toplam: 0, aciklama: '' };
  const belgeler = anilanlar(db, cozum);
  const within = { ...suzgec, belgeIdler: belgeler.map(({ id }) => id) };
  const fts = belgeler.length ? kokFts(icindekiKokler(cozum, belgeler)) : null;
  const own = fts ? yield* aranan(db, fts, within, limit) : { toplam: 0, satirlar: [] };
  const strict = yield* aranan(db, tam.fts, suzgec, limit);
  // The strict query has these words too: its hits in the named documents are among their own.
  const twice = own.toplam ? bulunanSayisi(db, tam.fts, within) : 0;
  const first = [...anilanMadde(db, cozum.konu, suzgec), ...own.satirlar];
  const loose = gevsek && !own.toplam && !strict.toplam ? yield* aranan(db, gevsek.fts, suzgec, limit) : null;
  const others = loose ?? strict;
  const satirlar = [...new Map([...first, ...others.satirlar].map((row) => [row.maddeId, row])).values()];
  const aciklama = (loose ? gevsek : tam)?.aciklama ?? '';
  return {
    satirlar: satirlar.slice(0, limit),
    toplam: Math.max(own.toplam + others.toplam - twice, satirlar.length),
    aciklama: first.length ? `${aciklama} Konuda anılan belgenin kendi maddeleri öne alındı.` : aciklama,
  };
}
