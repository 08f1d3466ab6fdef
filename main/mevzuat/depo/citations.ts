/*
 * Follows citations both ways: from a citation to the stored article it means, and from an article
 * to the texts that cite it. Forward, the cited number picks one document by priority, unless the
 * citation stays inside its source, and the article is then looked up by key. Backward, the
 * document's own articles are read one by one, while other documents are narrowed down by a
 * full-text search and then parsed with the same citation reader. A target that can't be found
 * comes back as a reason to show, not as an exception.
 */
import { kanunSozleri } from '#shared/mevzuat/atif/documents.ts';
import { belkiAtifYapar, type MetinAtfi, metindenAtiflar } from '#shared/mevzuat/atif/in-text.ts';
import { KENDI_ATIF_TURLERI, NUMARALI_TURLER } from '#shared/mevzuat/atif/kinds.ts';
import type { AtifMaddesi, AtifSorgusu } from '#shared/mevzuat/atif/query.ts';
import { maddeEtiketiOlustur } from '#shared/mevzuat/kayit/madde-anahtari.ts';
import { aramaSozcukleri } from '#shared/mevzuat/metin/search-words.ts';
import { compareText } from '#shared/text/folding.ts';
import type { Db } from '../../db/connection.ts';
import {
  getMevzuatMaddeByAnahtar,
  listMevzuatMaddeleri,
  type MevzuatMaddesi,
} from '../../db/stores/mevzuat/depo/articles.ts';
import { listMevzuatBelgeleriByNumara, type MevzuatBelgesi } from '../../db/stores/mevzuat/depo/documents.ts';
import { araMevzuatAyrintili } from '../../db/stores/mevzuat/depo/search.ts';

/**
 * The order is the ranking: an earlier source wins among documents of the same kind, and a source
 * not named here comes after them all.
 */
const SOURCES: readonly MevzuatBelgesi['kaynakTuru'][] = ['mevzuat-gov', 'gib', 'eski-panel'];

/** The place in the list; behind all of it for what isn't there. */
const placeIn = <T>(list: readonly T[], item: T) => (list.includes(item) ? list.indexOf(item) : list.length);

/** Of several documents with one number the first is meant: one that has a text, a law, the official copy, the last read. */
export const oncelikliBelgeler = (belgeler: readonly MevzuatBelgesi[]): MevzuatBelgesi[] =>
  belgeler.toSorted(
    (a, b) =>
      Number(!a.guncelSurumId) - Number(!b.guncelSurumId) ||
      placeIn(NUMARALI_TURLER, a.tur) - placeIn(NUMARALI_TURLER, b.tur) ||
      placeIn(SOURCES, a.kaynakTuru) - placeIn(SOURCES, b.kaynakTuru) ||
      compareText(b.erisimTarihi, a.erisimTarihi),
  );

/**
 * The version is the one the article was found in, which can be older than the current one when a
 * document cites itself.
 */
export interface AtifHedefi {
  belgeId: string;
  anahtar: string;
  maddeId: string;
  belgeAdi: string;
  maddeEtiketi: string;
  surumId: string;
}

/**
 * Exactly one side is null, so testing hedef is enough for the compiler to know that neden is a
 * text.
 */
type Found<T> = { hedef: T; neden: null } | { hedef: null; neden: string };
const unknown = (neden: string) => ({ hedef: null, neden });

/** An article of the document that bears the number, in its current version, or why there is none to show. */
export function numaraliMaddeBul(
  db: Db,
  belgeNo: string,
  madde: AtifMaddesi,
): Found<{ belge: MevzuatBelgesi; madde: MevzuatMaddesi }> {
  // Only the first document by priority is looked at. If the article is missing there, the answer
  // is a reason, even when another document has the same number.
  const [belge] = oncelikliBelgeler(listMevzuatBelgeleriByNumara(db, belgeNo, NUMARALI_TURLER));
  return belge
    ? maddeBul(db, belge, belge.guncelSurumId, madde)
    : unknown(`${belgeNo} sayılı belge yerel depoda yok; indirerek ekleyebilirsiniz.`);
}

/** The article that a user asks for. */
export function sorulanMaddeBul(db: Db, { belgeNo, madde, bendinMaddesi }: AtifSorgusu) {
  const found = madde && numaraliMaddeBul(db, belgeNo, madde);
  // The second reading is tried only when the first has no target, and it counts only if it
  // succeeds. Otherwise the first result stands, so the reason shown is about the article that was
  // asked for.
  const whole = !found?.hedef && bendinMaddesi ? numaraliMaddeBul(db, belgeNo, bendinMaddesi) : null;
  return whole?.hedef ? whole : found;
}

function maddeBul(
  db: Db,
  belge: MevzuatBelgesi,
  surumId: string | null,
  { maddeTuru, maddeNo, anahtar }: AtifMaddesi,
): Found<{ belge: MevzuatBelgesi; madde: MevzuatMaddesi }> {
  if (!surumId) return unknown('Hedef belgenin sürümü bulunamadı.');
  const madde = getMevzuatMaddeByAnahtar(db, surumId, anahtar);
  if (madde) return { hedef: { belge, madde }, neden: null };
  // With no stored article to take it from, the label is built from the kind and number that were
  // asked for.
  const etiket = maddeEtiketiOlustur(maddeTuru, maddeNo);
  return unknown(`${belge.ad} belgesinin depodaki sürümünde ${etiket} bulunamadı.`);
}

const isNumbered = ({ tur, numara }: MevzuatBelgesi) => numara !== null && NUMARALI_TURLER.includes(tur);
const citesItself = ({ tur }: MevzuatBelgesi) => KENDI_ATIF_TURLERI.includes(tur);

/** The article that a text of the source document cites, or the reason why it can't be shown. */
export function atifHedefiBul(
  db: Db,
  kaynak: MevzuatBelgesi,
  kaynakSurumId: string,
  atif: AtifMaddesi & Pick<MetinAtfi, 'belgeNo'>,
): Found<AtifHedefi> {
  const { belgeNo } = atif;
  // A citation that names no law can only mean the source itself. In a document of a kind that
  // doesn't cite itself, such as the ruling in the tests, it can't be resolved.
  if (belgeNo === null && !citesItself(kaynak))
    return unknown('Atıfın hangi kanuna yapıldığı bu metinde yazılı değil.');
  // A law may also name itself by its own number. When law 193 says "193 sayılı Kanunun 40 ıncı
  // maddesi", the article is taken from the version being read, not from the current one. When
  // this is false, belgeNo is known to be non-null, which the call below relies on.
  const isOwn = belgeNo === null || (belgeNo === kaynak.numara && isNumbered(kaynak));
  const { hedef, neden } = isOwn
    ? maddeBul(db, kaynak, kaynakSurumId, atif)
    : numaraliMaddeBul(db, belgeNo, atif);
  if (!hedef) return unknown(neden);
  const { belge, madde } = hedef;
  return {
    hedef: {
      belgeId: belge.id,
      anahtar: madde.anahtar,
      maddeId: madde.id,
      belgeAdi: belge.ad,
      maddeEtiketi: maddeEtiketiOlustur(madde.tur, madde.no),
      surumId: madde.surumId,
    },
    neden: null,
  };
}

export interface AtifVeren extends AtifHedefi {
  atifMetni: string;
  kesinlik: MetinAtfi['kesinlik'];
}

/**
 * Limits the entries returned, counting the document's own articles and the others together.
 */
const ATIF_VEREN_SINIRI = 100;
/** So many texts are searched for citations while the user waits. */
const ATIF_ADAY_SINIRI = 200;

/** The articles and rulings that cite an article; `sinirli` when there may be more. */
export function atifVerenleriBul(
  db: Db,
  belge: MevzuatBelgesi,
  surumId: string,
  madde: Pick<MevzuatMaddesi, 'id' | 'anahtar' | 'no'>,
): { atifVerenler: AtifVeren[]; sinirli: boolean } {
  const numbered = isNumbered(belge);
  // Made once for the article's number and run on each text before parsing, so that texts which
  // can't cite the article aren't parsed at all.
  const mayCite = belkiAtifYapar(madde.no);
  const firstCitation = (
    metin: string,
    isMeant: (atif: MetinAtfi) => boolean,
  ): Pick<AtifVeren, 'atifMetni' | 'kesinlik'> | null => {
    // Takes the first match only, so a text that cites the article five times still gives one
    // entry. Ranges need no special care here: the reader yields a key for each article in them,
    // so "27 ilâ 30" matches article 28.
    const atif = mayCite(metin)
      ? metindenAtiflar(metin).find((each) => each.anahtar === madde.anahtar && isMeant(each))
      : null;
    return atif ? { atifMetni: atif.metin, kesinlik: atif.kesinlik } : null;
  };
  // Runs on the version being read and skips the article itself. A citation without a law number
  // counts, because inside this document it means this document.
  const own = citesItself(belge)
    ? listMevzuatMaddeleri(db, surumId)
        .filter(({ id }) => id !== madde.id)
        .flatMap(({ id, anahtar, tur, no, metin }) => {
          const atif = firstCitation(
            metin,
            ({ belgeNo }) => belgeNo === null || (numbered && belgeNo === belge.numara),
          );
          const place = { belgeId: belge.id, anahtar, belgeAdi: belge.ad, surumId, maddeId: id };
          return atif ? [{ ...place, maddeEtiketi: maddeEtiketiOlustur(tur, no), ...atif }] : [];
        })
    : [];
  // Other texts can point to the document only by its number or name, so without a number there is
  // nothing to search for.
  const fts = numbered && belge.numara ? citingQuery(belge.numara, madde.no) : null;
  const found = fts ? araMevzuatAyrintili(db, fts, {}, ATIF_ADAY_SINIRI) : { toplam: 0, satirlar: [] };
  // The search also hits the document's own articles. They are dropped because they were handled
  // above, in the right version, and would otherwise appear twice.
  const others = found.satirlar
    .filter(({ belgeId }) => belgeId !== belge.id)
    .flatMap(({ belgeId, anahtar, maddeId, belgeAdi, surumId: inVersion, maddeTuru, maddeNo, metin }) => {
      // Stricter than for the document's own articles: a citation without a law number in another
      // text doesn't mean this law, so the number has to match.
      const atif = firstCitation(metin, ({ belgeNo }) => belgeNo === belge.numara);
      const place = { belgeId, anahtar, maddeId, belgeAdi, surumId: inVersion };
      return atif ? [{ ...place, maddeEtiketi: maddeEtiketiOlustur(maddeTuru, maddeNo), ...atif }] : [];
    });
  const all = [...own, ...others];
  // With exactly 100 entries the list is complete; 101 make it limited. More than 200 search hits
  // do so too, even if few of them proved to be citations, because the remaining hits were never
  // read.
  return {
    atifVerenler: all.slice(0, ATIF_VEREN_SINIRI),
    sinirli: all.length > ATIF_VEREN_SINIRI || found.toplam > ATIF_ADAY_SINIRI,
  };
}

/** Whoever cites the article names the law, and the article's number or a range that holds it. */
const citingQuery = (belgeNo: string, maddeNo: string): string => {
  // Each name of the law becomes a quoted phrase, and one of them is enough.
  const phrases = kanunSozleri(belgeNo).map((words) => `"${aramaSozcukleri(words).join(' ')}"`);
  // The number alone would miss ranges: "27 ilâ 30" never mentions 28, hence the word "ila" as the
  // alternative. parseInt cuts a suffix, so "32/c" is searched as 32. The query may therefore find
  // too much; comparing keys afterwards sorts that out.
  return `(${phrases.join(' OR ')}) AND ("${Number.parseInt(maddeNo, 10)}" OR "ila")`;
};
