/*
 * Filters the stored rulings, serves them as a paged list and opens single ones. ozelgeleriSuz
 * does the filtering and returns a total together with a function that reads pages; ozelgeListesi
 * calls it, clamps the page number and has satirlariOku read the texts of that page alone.
 * ozelgeDetayi works apart from the list and links each citation in a ruling to the stored
 * article, if there is one. The law options of the list are cached per database connection.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { mevzuatOzelgeListe, OzelgeDetayi, OzelgeListesi } from '#shared/contracts/mevzuat/arastirma.ts';
import type { Steps } from '#shared/data/steps.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { yzDurumu } from '#shared/mevzuat/aciklama/katman.ts';
import { kokFts, konuyuCozumle, vurguSozcukleri } from '#shared/mevzuat/arastirma/konu.ts';
import { OZELGE_NOT_ANAHTARI } from '#shared/mevzuat/arastirma/satir-notu.ts';
import { belkiAtifYapar, ozelgeAtiflari } from '#shared/mevzuat/atif/in-text.ts';
import { type AtifSorgusu, maddeIstegiCozumle } from '#shared/mevzuat/atif/query.ts';
import type { MevzuatTuru } from '#shared/mevzuat/kayit/kinds.ts';
import { maddeEtiketiOlustur } from '#shared/mevzuat/kayit/madde-anahtari.ts';
import { ozelgeKunyesiniOku } from '#shared/mevzuat/kayit/ruling-head.ts';
import { baglamParcasi } from '#shared/mevzuat/metin/highlight.ts';
import { OZELGE_ARSIV } from '#shared/mevzuat/ozelge-arsivi.ts';
import { MEVZUAT_HUKUKI_NOT } from '#shared/text/disclaimers.ts';
import { formatInteger } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { mevzuatBelgeleri, mevzuatSurumleri } from '../../db/schema/index.ts';
import { getMevzuatMaddeByAnahtar } from '../../db/stores/mevzuat/depo/articles.ts';
import { listMevzuatBelgeleriByNumara } from '../../db/stores/mevzuat/depo/documents.ts';
import {
  countMevzuatOzelgeleri,
  getMevzuatOzelgeMetinleri,
  listMevzuatOzelgeleri,
  listOzelgeKanunlari,
  type MevzuatOzelgesi,
  ozelgeArsivi,
} from '../../db/stores/mevzuat/depo/rulings.ts';
import { getMevzuatSatirNotu, listOzelgeNotlari } from '../../db/stores/mevzuat/row-notes.ts';
import { oncelikliBelgeler, sorulanMaddeBul } from '../depo/citations.ts';
import type { MevzuatRuntime } from '../runtime.ts';
import { satirNotuDto } from './notes.ts';
import { TARIH_SIRASI_HATASI } from './research.ts';

type Istek = InputOf<typeof mevzuatOzelgeListe>;
export type OzelgeSuzgecGirdisi = Pick<Istek, 'konu' | 'baslangic' | 'bitis' | 'kanunNo' | 'madde'>;

/**
 * The outcome of filtering. The rows are not in it: sayfa fetches them when called, so a caller
 * that needs just the total reads none.
 */
export interface SuzulenOzelgeler {
  toplam: number;
  /** In archive order. */
  sayfa(limit: number, offset: number): MevzuatOzelgesi[];
  /**
   * Messages for the user on filters that were skipped or that hide rulings.
   */
  uyarilar: string[];
  kokler: string[];
}

/** The rulings that pass the filters. Only an article filter reads texts; it pauses between them. */
export function* ozelgeleriSuz(db: Db, girdi: OzelgeSuzgecGirdisi): Steps<SuzulenOzelgeler> {
  const { baslangic, bitis, kanunNo } = girdi;
  if (baslangic && bitis && baslangic > bitis) throw new ZvError('DOGRULAMA', TARIH_SIRASI_HATASI);
  // A missing topic is resolved as an empty one, which adds neither a filter nor a warning.
  const { konu, kokler } = konuyuCozumle(girdi.konu ?? '');
  const fts = kokFts(kokler);
  // found holds this same array, so warnings pushed further down still reach the caller, also
  // through the spread at the end.
  const uyarilar = [
    ...(konu && !fts ? ['Konuda aranabilecek anlamlı sözcük bulunamadı; konu süzgeci uygulanmadı.'] : []),
    ...(baslangic || bitis
      ? ['Tarih süzgeci özelgenin tarihine göre uygulanır; tarihi kayıtlı olmayan özelgeler çıkmaz.']
      : []),
  ];
  // Filters that are not set are left out altogether rather than passed as null or empty.
  const suzgec = {
    ...(baslangic && { baslangic }),
    ...(bitis && { bitis }),
    ...(fts && { fts }),
    ...(kanunNo && { kanunNo }),
  };
  const found: SuzulenOzelgeler = {
    toplam: countMevzuatOzelgeleri(db, suzgec),
    // Each call queries the store again with the same filters as the total above, so both must go
    // on using suzgec.
    sayfa: (limit, offset) => listMevzuatOzelgeleri(db, { ...suzgec, limit, offset }),
    uyarilar,
    kokler,
  };
  // An article of only spaces counts as none. From here on, a filter that can't be applied gives a
  // warning and returns the list without it, not an error.
  const madde = girdi.madde?.trim();
  if (!madde) return found;
  // An article number means nothing without its law: article 40 exists in many.
  if (!kanunNo) {
    uyarilar.push('Madde süzgeci için önce ilgili kanunu seçin; madde süzgeci uygulanmadı.');
    return found;
  }
  const istek = maddeIstegiCozumle(kanunNo, madde);
  if (!istek) {
    uyarilar.push(
      `“${madde}” madde numarası olarak anlaşılamadı (örnek: 40, geçici 17, 20/A); madde süzgeci uygulanmadı.`,
    );
    return found;
  }
  // Limits how many texts one request reads. With a limit of 500 and 1200 matches, the first 500
  // in archive order are scanned and the warning says so.
  const { maddeTaramaSiniri } = OZELGE_ARSIV.value;
  if (found.toplam > maddeTaramaSiniri)
    uyarilar.push(
      `Madde süzgeci en yeni ${formatInteger(maddeTaramaSiniri)} özelge üzerinde uygulandı; tarih ya da konu süzgeciyle daraltın.`,
    );
  const citing = yield* maddeyeAtifYapanlar(
    db,
    found.sayfa(maddeTaramaSiniri, 0),
    kanunNo,
    istenenMaddeler(db, istek),
  );
  // The total and the pages must be replaced together, since those of found ignore the article.
  return {
    ...found,
    toplam: citing.length,
    // With 45 hits, a limit of 20 and an offset of 40, slice(40, 60) gives the last 5. A negative
    // limit means no limit and runs to the end.
    sayfa: (limit, offset) => citing.slice(offset, limit < 0 ? undefined : offset + limit),
  };
}

/** "13/d" is an article where the law has it, and else a clause of article 13; a law that isn't stored doesn't tell. */
function istenenMaddeler(db: Db, istek: AtifSorgusu): string[] {
  const stored = sorulanMaddeBul(db, istek)?.hedef?.madde.anahtar;
  // An article found in the store gives one key. Otherwise both readings are searched for, and a
  // reading that doesn't exist adds nothing.
  return stored ? [stored] : [istek.madde, istek.bendinMaddesi].flatMap((each) => each?.anahtar ?? []);
}

/**
 * Rulings read between two pauses: 250 rulings take three rounds, of 100, 100 and 50. It also
 * bounds how many texts each round loads.
 */
const READ_AT_ONCE = 100;

function* maddeyeAtifYapanlar(
  db: Db,
  ozelgeler: readonly MevzuatOzelgesi[],
  kanunNo: string,
  anahtarlar: readonly string[],
): Steps<MevzuatOzelgesi[]> {
  // Takes the digits after the colon, so a key with ":13/d" gives 13. The first key is enough,
  // because an article and the clause reading of it share that number.
  const [, no = ''] = /:(\d+)/.exec(anahtarlar[0] ?? '') ?? [];
  // A quick test on the raw text, made once for all rulings. It may let too much through, but a
  // text that it turns down is never parsed, so it must not reject a real citation.
  const mayCite = belkiAtifYapar(no);
  const citing: MevzuatOzelgesi[] = [];
  for (let start = 0; start < ozelgeler.length; start += READ_AT_ONCE) {
    const part = ozelgeler.slice(start, start + READ_AT_ONCE);
    const metinler = metinleriOku(db, part);
    for (const ozelge of part) {
      const metin = metinler.get(ozelge.belgeId) ?? '';
      // Kept as a function so that the costly parsing runs only after mayCite has passed. Law and
      // article must match in the same citation.
      const cites = () =>
        ozelgeAtiflari(metin, ozelgeKunyesiniOku(ozelge.ustBilgi).kanunNo).some(
          (atif) => atif.kanunNo === kanunNo && anahtarlar.includes(atif.anahtar),
        );
      if (mayCite(metin) && cites()) citing.push(ozelge);
    }
    yield;
  }
  return citing;
}

/** By document. */
function metinleriOku(db: Db, ozelgeler: readonly MevzuatOzelgesi[]): Map<string, string> {
  // Rulings without a version are left out of the query but still get an entry below, with an
  // empty text. The store's map is keyed by version; the result is keyed by document.
  const metinler = getMevzuatOzelgeMetinleri(
    db,
    ozelgeler.flatMap(({ surumId }) => surumId ?? []),
  );
  return new Map(ozelgeler.map(({ belgeId, surumId }) => [belgeId, metinler.get(surumId ?? '') ?? '']));
}

/** Reads nothing but the texts and notes of the page. */
function satirlariOku(
  db: Db,
  page: readonly MevzuatOzelgesi[],
  kokler: readonly string[],
): OzelgeListesi['satirlar'] {
  // Bounds each row: the length of its excerpt and the number of cited articles it lists.
  const { alintiUzunlugu, satirMaddeSiniri } = OZELGE_ARSIV.value;
  const metinler = metinleriOku(db, page);
  const notes = listOzelgeNotlari(
    db,
    page.map(({ belgeId }) => belgeId),
  );
  return page.map(({ belgeId, ad, numara, tarih, surumNo, ustBilgi }) => {
    const { kanunNo, kanunAdi, ozelgeNo } = ozelgeKunyesiniOku(ustBilgi);
    const metin = metinler.get(belgeId) ?? '';
    const note = notes.get(belgeId);
    // The topic's stems guide the excerpt, which is why the filter hands kokler on to the page.
    const { parcalar, basKesik, sonKesik } = baglamParcasi(metin, vurguSozcukleri(kokler), alintiUzunlugu);
    return {
      belgeId,
      tarih,
      kanunNo,
      kanunAdi,
      surumNo,
      baslik: ad,
      ozelgeNo: ozelgeNo ?? numara,
      maddeler: ozelgeAtiflari(metin, kanunNo)
        .slice(0, satirMaddeSiniri)
        .map((atif) => `${atif.kanunNo} · ${maddeEtiketiOlustur(atif.maddeTuru, atif.maddeNo)}`),
      alinti: parcalar,
      basKesik,
      sonKesik,
      not: note ? satirNotuDto(note) : null,
    };
  });
}

type Kanunlar = ReturnType<typeof listOzelgeKanunlari>;
/**
 * Weak keys let an entry go together with its connection. durum holds the archive summary for
 * which the laws were read.
 */
const lawsOf = new WeakMap<Db, { durum: string; kanunlar: Kanunlar }>();

/** Reading every ruling's head for its law takes longer than the page itself: once is enough for an unchanged archive. */
function kanunSecenekleri(db: Db, arsiv: ReturnType<typeof ozelgeArsivi>): Kanunlar {
  // The summary as text serves as a fingerprint: a change in any of its values makes the laws be
  // read again.
  const durum = JSON.stringify(arsiv);
  const known = lawsOf.get(db);
  // Callers get the cached list itself, so they must not change it.
  if (known?.durum === durum) return known.kanunlar;
  const kanunlar = listOzelgeKanunlari(db);
  lawsOf.set(db, { durum, kanunlar });
  return kanunlar;
}

/**
 * The pauses split filtering, the law options and the reading of the page into separate steps.
 */
export function* ozelgeListesi(
  db: Db,
  { sayfa: wanted, sayfaBoyutu, ...girdi }: Istek,
  runtime: Pick<MevzuatRuntime, 'kancalar' | 'agAcik'>,
): Steps<OzelgeListesi> {
  const { toplam, sayfa: page, uyarilar, kokler } = yield* ozelgeleriSuz(db, girdi);
  yield;
  const arsiv = ozelgeArsivi(db);
  const { toplamOzelge, sonErisim, enEskiTarih, enYeniTarih } = arsiv;
  const kanunlar = kanunSecenekleri(db, arsiv);
  yield;
  // An empty result still has one page, so the page number never drops to 0 here.
  const sayfaSayisi = Math.max(1, Math.ceil(toplam / sayfaBoyutu));
  // A page past the end becomes the last one: 45 rulings at 20 a page make 3 pages, so a wish for
  // page 7 gives page 3 with offset 40. This happens when a filter shrinks the list.
  const sayfa = Math.min(wanted, sayfaSayisi);
  return {
    satirlar: satirlariOku(db, page(sayfaBoyutu, (sayfa - 1) * sayfaBoyutu), kokler),
    toplam,
    sayfa,
    sayfaSayisi,
    uyarilar,
    secenekler: { kanunlar, enEskiTarih, enYeniTarih, toplamOzelge },
    kaynak: { kaynak: 'Yerel depo (GİB özelgeleri)', sonGuncelleme: sonErisim },
    ileti: outcome(toplam, toplamOzelge, sayfa),
    yz: yzDurumu(runtime.kancalar().aciklamaUretici),
    agAcik: runtime.agAcik(),
    hukukiNot: MEVZUAT_HUKUKI_NOT,
  };
}

function outcome(toplam: number, tumu: number, sayfa: number): string {
  // Tested first, because an empty archive needs a download and not looser filters.
  if (!tumu)
    return 'Yerel depoda özelge yok. Ayarlar ve Hesabım ekranının Mevzuat deposu sekmesindeki “Özelge indir” ile ilgili kanunların özelgelerini GİB listesinden alabilirsiniz (internet gerekir; yalnız siz basınca indirilir).';
  if (!toplam)
    return `Süzgeçlere uyan özelge bulunamadı (depoda ${formatInteger(tumu)} özelge var). Süzgeçleri gevşetin.`;
  return `${formatInteger(toplam)} özelge bulundu (depoda toplam ${formatInteger(tumu)} özelge var); ${formatInteger(sayfa)}. sayfa gösteriliyor.`;
}

const YENIDEN = 'Belgeyi yeniden indirin ya da aramayı yenileyin.';
/**
 * The kinds of document in which a cited law number is looked up.
 */
const ATIF_TURLERI: readonly MevzuatTuru[] = ['kanun', 'khk', 'cbk', 'tuzuk'];

export function ozelgeDetayi(
  db: Db,
  belgeId: string,
  runtime: Pick<MevzuatRuntime, 'kancalar'>,
): OzelgeDetayi {
  const belge = findById({ db }, mevzuatBelgeleri, belgeId);
  // Covers both an unknown id and a document of another kind.
  if (belge?.tur !== 'ozelge')
    throw new ZvError('BULUNAMADI', bulunamadiIletisi('Özelge yerel depoda', YENIDEN));
  // The detail shows the current version; a document without one gives its own error message.
  const surum = belge.guncelSurumId ? findById({ db }, mevzuatSurumleri, belge.guncelSurumId) : undefined;
  if (!surum)
    throw new ZvError('BULUNAMADI', bulunamadiIletisi('Özelgenin metin sürümü yerel depoda', YENIDEN));
  const { kanunNo, kanunAdi, ozelgeNo } = ozelgeKunyesiniOku(surum.ustBilgi);
  const metin = getMevzuatOzelgeMetinleri(db, [surum.id]).get(surum.id) ?? '';
  const note = getMevzuatSatirNotu(db, 'ozelge', belgeId, OZELGE_NOT_ANAHTARI);
  const { erisimTarihi, surumNo, sha256, kaynakBicimi } = surum;
  // kisaltildi depends on the wording of the version's note: whatever writes that note must keep
  // the word "kısaltıldı".
  return {
    belgeId,
    kanunNo,
    kanunAdi,
    metin,
    baslik: belge.ad,
    ozelgeNo: ozelgeNo ?? belge.numara,
    tarih: belge.yayimTarihi,
    kisaltildi: surum.note?.includes('kısaltıldı') ?? false,
    kunye: { resmiUrl: belge.resmiUrl, erisimTarihi, surumNo, sha256, kaynakBicimi },
    atiflar: atiflariBagla(db, metin, kanunNo),
    not: note ? satirNotuDto(note) : null,
    yz: yzDurumu(runtime.kancalar().aciklamaUretici),
    hukukiNot: MEVZUAT_HUKUKI_NOT,
  };
}

function atiflariBagla(db: Db, metin: string, kunyeKanunNo: string | null): OzelgeDetayi['atiflar'] {
  const atiflar = ozelgeAtiflari(metin, kunyeKanunNo);
  // Each law is looked up once, however often it is cited: ten citations of law 193 cost one
  // lookup. The first document in order of preference is taken, which may be undefined.
  const belgeler = new Map(
    [...new Set(atiflar.map(({ kanunNo }) => kanunNo))].map((kanunNo) => [
      kanunNo,
      oncelikliBelgeler(listMevzuatBelgeleriByNumara(db, kanunNo, ATIF_TURLERI))[0],
    ]),
  );
  return atiflar.map(({ kanunNo, maddeTuru, maddeNo, anahtar, kesinlik, metin: etiket }) => {
    const belge = belgeler.get(kanunNo);
    // Looks for the article in the law's current version. If the law, its version or the article
    // is absent, the citation stays in the list with depoda null.
    const madde = belge?.guncelSurumId && getMevzuatMaddeByAnahtar(db, belge.guncelSurumId, anahtar);
    return {
      etiket,
      kanunNo,
      kesinlik,
      anahtar,
      maddeEtiketi: maddeEtiketiOlustur(maddeTuru, maddeNo),
      depoda: belge && madde ? { belgeId: belge.id, maddeId: madde.id } : null,
    };
  });
}
