/*
 * Builds two views from stored data: an analysis with a page of its cards, and a day's Gazette
 * index that marks the items already analysed. For an analysis, the card targets are read once and
 * serve both the list of texts that the store lacks and the search for followed cards. Whether the
 * network is open and whether a writer is set are asked through functions at each call, so the
 * views show the state of that moment.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { mevzuatAnalizDetay, mevzuatBugun } from '#shared/contracts/mevzuat/analiz.ts';
import { yzDurumu } from '#shared/mevzuat/aciklama/katman.ts';
import { HEDEF_TUR_ADLARI, KART_SAYFASI, MEVZUAT_ANALIZ_KAYNAK_ADLARI } from '#shared/mevzuat/kart/adlar.ts';
import { ayiklaFihrist } from '#shared/mevzuat/kaynak/gazete/fihrist.ts';
import { MEVZUAT_HUKUKI_NOT } from '#shared/text/disclaimers.ts';
import type { Db } from '../../db/connection.ts';
import { listAnalizParcaOzetleri, listMevzuatCozumlenenAdresler } from '../../db/stores/mevzuat/analyses.ts';
import {
  listMevzuatKartHedefleri,
  listMevzuatKartSayfasi,
  mevzuatKartSayilari,
} from '../../db/stores/mevzuat/cards.ts';
import {
  listMevzuatGazeteSayilari,
  type MevzuatGazeteSayisi,
} from '../../db/stores/mevzuat/depo/gazette-issues.ts';
import { yildizliKartlariBul } from '../izleme/followed-texts.ts';
import type { MevzuatRuntime } from '../runtime.ts';
import { okuDenetimDurumu } from '../tarama/state.ts';
import { analiziAl } from './resume.ts';
import { okuBolumler, okuMetinler } from './stored-json.ts';
import { analizOzetiDto, kartDto, ogeTurAdi } from './views.ts';

type Ortam = Pick<MevzuatRuntime, 'agAcik' | 'kancalar'>;

/** The kinds that a user may download by their numbers. */
const BY_NUMBER = ['kanun', 'khk', 'cbk', 'tuzuk'] as const;

type KartHedefi = ReturnType<typeof listMevzuatKartHedefleri>[number];

/** Each amended text that the store lacks once, under the name that its first card has. */
export function eksikBelgeler(targets: readonly KartHedefi[]) {
  // Two cards on law 193 that both have 'belge_yok' give one entry, named as on the first card. A
  // target without a number, or of a kind outside BY_NUMBER, gives none.
  const missing = targets.flatMap(({ oncekiDurum, hedefTur, hedefNo: no, hedefAd: ad }) => {
    // Finding the kind, and not merely testing for it, narrows `hedefTur` to one of the four
    // literals, which the name lookup below needs.
    const tur = BY_NUMBER.find((kind) => kind === hedefTur);
    return oncekiDurum === 'belge_yok' && tur && no ? [{ tur, turAdi: HEDEF_TUR_ADLARI[tur], no, ad }] : [];
  });
  // The kind is part of the key because texts of different kinds may share a number. Groups keep
  // the order in which their first cards came.
  return [...Map.groupBy(missing, ({ tur, no }) => `${tur}:${no}`).values()].flatMap(
    ([first]) => first ?? [],
  );
}

export function analizDetayi(
  db: Db,
  { analizId, filtre, sayfa }: InputOf<typeof mevzuatAnalizDetay>,
  { agAcik, kancalar }: Ortam,
): ResultOf<typeof mevzuatAnalizDetay> {
  const analysis = analiziAl(db, analizId);
  const sayilar = mevzuatKartSayilari(db, analizId);
  const targets = listMevzuatKartHedefleri(db, analizId);
  // Two filters are named otherwise than their counts, `hepsi` for `toplam` and `not_alindi` for
  // `notAlindi`; the rest are found through the spread. A new filter needs a count of the same
  // name or an entry here.
  const matching = { hepsi: sayilar.toplam, not_alindi: sayilar.notAlindi, ...sayilar }[filtre];
  // Without `sayfa` the store is asked with a size of -1, while `sayfaSayisi` below is still
  // counted in pages of KART_SAYFASI.
  const page = sayfa ? { sayfa, boyut: KART_SAYFASI } : { sayfa: 1, boyut: -1 };
  const rows = listMevzuatKartSayfasi(db, analizId, { suzgec: filtre, ...page });
  // The page count is rounded up and is at least 1: if a page held 50 cards, 101 matches would
  // give 3 pages and no match 1.
  return {
    analiz: analizOzetiDto(analysis, sayilar.yeni),
    kunye: { ...analysis, kaynakAdi: MEVZUAT_ANALIZ_KAYNAK_ADLARI[analysis.kaynakTuru] },
    bolumler: okuBolumler(analysis.bolumJson).map((section) => ({
      ...section,
      turAdi: ogeTurAdi(section.tur),
    })),
    parcalar: listAnalizParcaOzetleri(db, analizId),
    uyarilar: okuMetinler(analysis.uyariJson),
    kartlar: rows.map(kartDto),
    sayfaSayisi: Math.max(1, Math.ceil(matching / KART_SAYFASI)),
    sayilar,
    aciklamaKatmani: yzDurumu(kancalar().aciklamaUretici),
    eksikBelgeler: eksikBelgeler(targets),
    yildizliKartlar: [...yildizliKartlariBul(db, targets)].map(([kartId, izleme]) => ({ kartId, izleme })),
    agAcik: agAcik(),
    hukukiNot: MEVZUAT_HUKUKI_NOT,
  };
}

/**
 * A day is looked for only in the list read with this limit; one that is not in it comes back with
 * `sayi` null.
 */
const KNOWN_ISSUES = 60;

/** A stored day's index; the newest one without a date. */
export function gununFihristi(
  db: Db,
  { tarih, mukerrer }: InputOf<typeof mevzuatBugun>,
  bugun: string,
  { agAcik }: Ortam,
): ResultOf<typeof mevzuatBugun> {
  const issues = listMevzuatGazeteSayilari(db, KNOWN_ISSUES);
  // When `mukerrer` is not given, the last entry of the day decides which issue is shown, so this
  // relies on the store listing a day's own issue after its repeated ones.
  const ofDay = issues.filter((issue) => issue.tarih === tarih);
  // The day's own issue, unless a repeated one is asked for.
  const issue = tarih
    ? ofDay.find((one) => one.mukerrer === (mukerrer ?? ofDay.at(-1)?.mukerrer))
    : issues[0];
  return {
    bugun,
    sayi: issue ? { ...issue, bugunMu: issue.tarih === bugun, ogeler: ogeleri(db, issue) } : null,
    kayitliSayilar: issues,
    sonDenetim: okuDenetimDurumu(db)?.zaman ?? null,
    agAcik: agAcik(),
    hukukiNot: MEVZUAT_HUKUKI_NOT,
  };
}

function ogeleri(db: Db, { fihristJson }: MevzuatGazeteSayisi) {
  const items = ayiklaFihrist(fihristJson);
  // The addresses of the whole index are looked up in one call and matched in memory below, which
  // spares a query per item.
  const read = listMevzuatCozumlenenAdresler(
    db,
    items.map(({ url }) => url),
  );
  return items.map((item) => {
    // If an address occurs in several analyses, the first one returned is linked. `analizEdildi`
    // follows from the same value, so the mark and the link cannot disagree.
    const analizId = read.find(({ url }) => url === item.url)?.analizId ?? null;
    return { ...item, turAdi: ogeTurAdi(item.tur), analizEdildi: analizId !== null, analizId };
  });
}
