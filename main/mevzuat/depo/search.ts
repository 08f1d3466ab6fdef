/*
 * Searches the stored legislation and shapes the answer for its callers. aramaYap builds a
 * full-text expression from the query, adds a second one with abbreviations written out, and reads
 * the matching articles through the filters. Beside that it resolves a direct citation and
 * collects the documents that the query names, whether or not the full-text search found anything.
 * The one-sentence outcome is made last, since it depends on the citation, the counts and the size
 * of the store.
 */
import { NUMARALI_TURLER } from '#shared/mevzuat/atif/kinds.ts';
import { atifSorgusuCozumle } from '#shared/mevzuat/atif/query.ts';
import { mevzuatTurAdi } from '#shared/mevzuat/kayit/kinds.ts';
import { maddeEtiketiOlustur } from '#shared/mevzuat/kayit/madde-anahtari.ts';
import { baglamParcasi, type MetinParcasi } from '#shared/mevzuat/metin/highlight.ts';
import type { MevzuatAramaGirdisi } from '#shared/mevzuat/metin/search-input.ts';
import { ACIK_YAZIMLAR, aramaSozcukleri, ftsSorgusu } from '#shared/mevzuat/metin/search-words.ts';
import { formatInteger } from '#shared/text/display.ts';
import { foldChars } from '#shared/text/folding.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { mevzuatBelgeleri } from '../../db/schema/index.ts';
import {
  eskiKopyalar,
  listMevzuatAdlari,
  listMevzuatBelgeleriByNumara,
  mevzuatAramaSecenekleri,
} from '../../db/stores/mevzuat/depo/documents.ts';
import { araMevzuatAyrintili, type MevzuatAramaSatiri } from '../../db/stores/mevzuat/depo/search.ts';
import { mevzuatDepoOzeti } from '../../db/stores/mevzuat/depo/store-summary.ts';
import { oncelikliBelgeler, sorulanMaddeBul } from './citations.ts';
import { belgeBilgisi, belgeKarti, type MevzuatBelgeKarti } from './document-views.ts';

export function aramaSecenekleri(db: Db) {
  const { turler, ...rest } = mevzuatAramaSecenekleri(db);
  return {
    ...rest,
    turler: turler.map(({ tur, adet }) => ({ tur, turAdi: mevzuatTurAdi(tur), adet })),
    belgeSayisi: mevzuatDepoOzeti(db).belgeSayisi,
  };
}

const CONTEXT = 280;

/**
 * Callers get the highlighted pieces of a passage, not the whole article; basKesik and sonKesik
 * tell whether text was dropped before or after it.
 */
export function aramaSatiriDto(hit: MevzuatAramaSatiri, sorgu: string, uzunluk = CONTEXT) {
  const { parcalar, basKesik, sonKesik } = baglamParcasi(hit.metin, sorgu, uzunluk);
  return {
    maddeId: hit.maddeId,
    belgeId: hit.belgeId,
    surumId: hit.surumId,
    belgeAdi: hit.belgeAdi,
    belgeTuru: hit.belgeTuru,
    turAdi: mevzuatTurAdi(hit.belgeTuru),
    numara: hit.numara,
    kurum: hit.kurum,
    belgeTarihi: hit.belgeTarihi,
    maddeEtiketi: maddeEtiketiOlustur(hit.maddeTuru, hit.maddeNo),
    anahtar: hit.anahtar,
    baslik: hit.baslik,
    yururluk: hit.yururluk,
    parcalar,
    basKesik,
    sonKesik,
  };
}

/** The one article for which the query asks by its number; none for any other query. */
function dogrudanAtif(db: Db, sorgu: string) {
  const atif = atifSorgusuCozumle(sorgu);
  const found = atif && sorulanMaddeBul(db, atif);
  if (!found) return null;
  const { hedef, neden } = found;
  if (!hedef) return { bulundu: false, ileti: neden, belge: null, madde: null };
  const { belge, madde } = hedef;
  // One piece without highlight holds the whole text, so that readers can treat it like the pieces
  // of a hit.
  const parcalar: MetinParcasi[] = [{ metin: madde.metin, vurgu: false }];
  const maddeEtiketi = maddeEtiketiOlustur(madde.tur, madde.no);
  return {
    bulundu: true,
    ileti: `${belge.ad}, ${maddeEtiketi}${madde.yururluk === 'mulga' ? ' (mülga)' : ''}`,
    belge: belgeBilgisi(belge),
    madde: {
      id: madde.id,
      surumId: madde.surumId,
      anahtar: madde.anahtar,
      maddeEtiketi,
      baslik: madde.baslik,
      yururluk: madde.yururluk,
      parcalar,
    },
  };
}

const MOST_CARDS = 6;

/** The documents that the query names: by number, or with all of its words in their name. */
function anilanBelgeler(db: Db, sorgu: string, turler: MevzuatAramaGirdisi['turler']): MevzuatBelgeKarti[] {
  const words = aramaSozcukleri(sorgu);
  // Without a citation, a query of a single word is tried as a document number before names are
  // looked at.
  const belgeNo = atifSorgusuCozumle(sorgu)?.belgeNo ?? (words.length === 1 ? words[0] : undefined);
  const numbered = listMevzuatBelgeleriByNumara(db, belgeNo ?? '', NUMARALI_TURLER);
  const inName = (ad: string) => {
    const parts = aramaSozcukleri(ad);
    // Each query word must begin some word of the name: “vergi kanun” fits “Gelir Vergisi Kanunu”.
    // With no words this would hold for every name, which is why names are not even listed then.
    return words.every((word) => parts.some((part) => part.startsWith(word)));
  };
  // A match by number wins, and names are not tried. Names are cut to the limit before their
  // records are read, so at most six are loaded this way; an id without a record is dropped.
  const found = numbered.length
    ? oncelikliBelgeler(numbered)
    : (words.length ? listMevzuatAdlari(db) : [])
        .filter(({ ad }) => inName(ad))
        .slice(0, MOST_CARDS)
        .flatMap(({ id }) => findById({ db }, mevzuatBelgeleri, id) ?? []);
  const kopyalar = new Set(eskiKopyalar(db));
  return found
    .filter(({ id, tur }) => !kopyalar.has(id) && (!turler.length || turler.includes(tur)))
    .slice(0, MOST_CARDS)
    .map((belge) => belgeKarti(db, belge));
}

/**
 * Replaces each run of letters whose folded form has a full spelling, and leaves digits, signs and
 * unknown words as they are. An unchanged result therefore means that there is no second spelling
 * to search.
 */
const acikYaz = (sorgu: string): string =>
  sorgu.replace(/\p{L}+/gu, (word) => ACIK_YAZIMLAR[foldChars(word)] ?? word);

export function aramaYap(db: Db, girdi: MevzuatAramaGirdisi) {
  const { turler, kurum, baslangic, bitis, yururluk, yontem, limit } = girdi;
  const sorgu = girdi.sorgu.trim();
  const fts = ftsSorgusu(sorgu, yontem);
  // The choice “hepsi” asks for no restriction, so the key is left out instead of being passed on
  // as a filter value.
  const suzgec = {
    turler,
    kurum,
    baslangic,
    bitis,
    ...(yururluk === 'hepsi' ? {} : { yururluk }),
  };
  const none = { toplam: 0, satirlar: [] };
  // Rulings write "KDV", laws "katma değer": both are meant.
  const acik = acikYaz(sorgu);
  const acikFts = acik === sorgu ? null : ftsSorgusu(acik, yontem);
  // The parentheses keep the terms of each spelling together when OR joins them: for “ÖTV”, either
  // the abbreviation or its written-out words are enough.
  const aranan = acikFts ? `(${fts}) OR (${acikFts})` : fts;
  const { toplam, satirlar } = aranan ? araMevzuatAyrintili(db, aranan, suzgec, limit) : none;
  const { belgeSayisi, sonErisim } = mevzuatDepoOzeti(db);
  // Both spellings go into the highlighting, since a hit may contain only one of them. toplam
  // counts all matches, gosterilen the rows that the limit let through.
  const sonuc = {
    sorgu,
    kaynak: { kaynak: 'Yerel mevzuat deposu', sonGuncelleme: sonErisim },
    atif: dogrudanAtif(db, sorgu),
    sonuclar: satirlar.map((hit) => aramaSatiriDto(hit, acikFts ? `${sorgu} ${acik}` : sorgu)),
    gosterilen: satirlar.length,
    toplam,
    belgeler: anilanBelgeler(db, sorgu, turler),
    uyarilar: [
      ...(acikFts ? [`Kanun metinleri kısaltma kullanmadığı için “${acik}” olarak da arandı.`] : []),
      ...(baslangic || bitis
        ? ['Tarih süzgeci belgenin tarihine göre uygulanır; tarihi kayıtlı olmayan belgeler çıkmaz.']
        : []),
    ],
  };
  return { ...sonuc, ileti: outcome(sonuc, fts !== null, belgeSayisi) };
}

interface Outcome {
  sorgu: string;
  atif: ReturnType<typeof dogrudanAtif>;
  toplam: number;
  gosterilen: number;
}

/**
 * The order of the checks matters: no query, no searchable word, empty store, no match. With the
 * last two swapped, an empty store would read like a query without matches. A found citation opens
 * the sentence even where the full-text search has no match.
 */
function outcome(
  { sorgu, atif, toplam, gosterilen }: Outcome,
  searched: boolean,
  belgeSayisi: number,
): string {
  if (!sorgu) return 'Aramak için bir sözcük, kanun adı ya da madde numarası yazın.';
  if (!searched) return `“${sorgu}” içinde aranacak sözcük yok; bir sözcük ya da madde numarası yazın.`;
  if (!belgeSayisi) return `“${sorgu}” aranamadı: yerel mevzuat deposu boş.`;
  const direct = atif?.bulundu ? `${atif.ileti} bulundu. ` : '';
  if (!toplam)
    return direct
      ? `${direct}“${sorgu}” sözcüklerinin geçtiği başka madde yok.`
      : `“${sorgu}” için eşleşen madde bulunamadı.`;
  // With 50 of 120 matches shown, the sentence adds that the best 50 are displayed; with all of
  // them shown it adds nothing.
  const cut = gosterilen < toplam ? `; en uygun ${formatInteger(gosterilen)} tanesi gösteriliyor` : '';
  return `${direct}“${sorgu}” için ${formatInteger(toplam)} madde bulundu${cut}.`;
}

export type AramaSonucu = ReturnType<typeof aramaYap>;
