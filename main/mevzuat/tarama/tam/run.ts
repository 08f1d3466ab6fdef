// Walks through the tax authority's rulings by date and stores them page by page.
import { monthOf } from '#shared/dates/months.ts';
import type { Ozelge } from '#shared/mevzuat/kayit/parsed.ts';
import type { OzelgeSayfasi } from '#shared/mevzuat/kaynak/ozelge-listesi.ts';
import { ayIlerlemesi, OZELGE_TAM, type OzelgeTamKaydi } from '#shared/mevzuat/tarama/ozelge-tam.ts';
import { type DatabaseHandle, withTransaction, writesClosedReason } from '../../../db/connection.ts';
import { systemContext } from '../../../db/history/save.ts';
import { kaydetMevzuatSurumu } from '../../../db/stores/mevzuat/depo/write-text.ts';
import { ozelgeKaydi } from '../../depo/records.ts';
import type { KaynakIstemcisi } from '../../kaynak/client.ts';
import { getirOzelgeSayfasi, kanunlariBul, type OzelgeSuzgeci, suzgecTutuyor } from '../../kaynak/rulings.ts';
import { enYeniTarih, ilkSayfayiBul } from './first-page.ts';
import { okuOzelgeTam, yazOzelgeTam } from './state.ts';

export interface Indirme {
  database: DatabaseHandle;
  /** Its requests end when the download is to end. */
  istemci: KaynakIstemcisi;
  /**
   * Stamps each stored page. The stamp becomes the record's `guncelleme`, by which the next page
   * recognises its own record.
   */
  simdi(): string;
  /** Fails when the download is to end. */
  bekle(ms: number): Promise<void>;
}

/** The data was closed, or replaced by a restore: the download is no longer this run's. */
export class VeriDegistiError extends Error {}

/** Resolves when the last page is stored. */
export async function tamIndir(parts: Indirme, start: OzelgeTamKaydi): Promise<void> {
  // `start` must already be stored, because even the first page is compared with the stored record
  // before it is written.
  const { istemci } = parts;
  const { sayfaBeklemeMs, ayBeklemeMs } = OZELGE_TAM.value;
  const wanted = new Set(start.kanunNolari);
  // Looked up on each run, a resumed one too. Some unknown numbers are tolerated and named in the
  // closing message; only when none is known does the run fail.
  const { kanunIds, bulunamayanKanunlar } = await kanunlariBul(istemci, start.kanunNolari);
  if (!kanunIds.length) throw new KanunYokError(start.kanunNolari);
  // Every page read waits first, those of the search for the start included. The ascending order
  // is what that search and the test for the end rely on.
  const readPage = (suzgec: OzelgeSuzgeci) => async (sayfa: number) => {
    await parts.bekle(sayfaBeklemeMs);
    return getirOzelgeSayfasi(istemci, suzgec, sayfa, 'ASC');
  };

  let state = start;
  // Only a stored false turns the filter off; a filter not yet tried is tried. A resumed run must
  // ask as before, since a page number means other rulings without the filter.
  let read = readPage(state.sunucuSuzgeci === false ? {} : { kanunIds });
  let page: OzelgeSayfasi;
  if (state.sayfa === null) {
    page = await read(0);
    // The first page tells whether the server obeyed the filter. If not, it is read again
    // unfiltered, because its page count would not fit the search, and `sayfayiYaz` picks out the
    // laws.
    state = { ...state, sunucuSuzgeci: suzgecTutuyor(page, wanted) };
    if (!state.sunucuSuzgeci) {
      read = readPage({});
      page = await read(0);
    }
    page = await ilkSayfayiBul(page, state.baslangic, read);
  } else {
    // The record holds the next page to read, not the last one stored.
    page = await read(state.sayfa);
  }

  for (let previous: OzelgeSayfasi | null = null; ; ) {
    // Decided before storing, so the last page is stored too. With an end of 2025-06-10, a page
    // with rulings of the 10th and 11th is the last, and the one of the 10th is kept.
    const last = isLast(page, previous, state.bitis);
    const month = state.suankiAy;
    // The returned record has to replace the old one, or the next page would find a foreign
    // `guncelleme` and stop.
    state = sayfayiYaz(parts, state, page, wanted, { last, bulunamayanKanunlar });
    if (state.durum !== 'calisiyor') return;
    // A fresh run has no month before its first page and so skips this longer pause, which comes
    // on top of the wait before each page.
    if (month && state.suankiAy !== month) await parts.bekle(ayBeklemeMs);
    previous = page;
    page = await read(page.sayfa + 1);
  }
}

export class KanunYokError extends Error {
  readonly kullaniciyaGosterilir = true;

  constructor(kanunNolari: readonly string[]) {
    super(
      `Seçilen kanunların hiçbiri (${kanunNolari.join(', ')}) GİB listesinde bulunamadı. Kanun numaralarını denetleyip yeni indirme başlatın.`,
    );
  }
}

/**
 * The order counts: the same rulings in another order are a different page.
 */
const idsOf = ({ ozelgeler }: OzelgeSayfasi): string => ozelgeler.map(({ id }) => id).join();

/** A server that gives the same page again has no further ones. */
const isLast = (page: OzelgeSayfasi, previous: OzelgeSayfasi | null, bitis: string): boolean =>
  page.sonSayfa ||
  !page.ozelgeler.length ||
  (enYeniTarih(page) ?? '') > bitis ||
  (previous !== null && idsOf(previous) === idsOf(page));

interface Sayfanin {
  last: boolean;
  bulunamayanKanunlar: readonly string[];
}

/** Stores a page and how far the download is, together. */
function sayfayiYaz(
  { database, simdi }: Indirme,
  state: OzelgeTamKaydi,
  page: OzelgeSayfasi,
  wanted: ReadonlySet<string>,
  { last, bulunamayanKanunlar }: Sayfanin,
): OzelgeTamKaydi {
  // Checked ahead of the transaction, which a closed database could not begin.
  if (!database.sqlite.isOpen || writesClosedReason(database)) throw new VeriDegistiError();
  return withTransaction(database, () => {
    // Read within the transaction, so nothing can change the record between this comparison and
    // the write. A mismatch throws and the page is not stored.
    const stored = okuOzelgeTam(database.db);
    if (stored?.id !== state.id || stored.guncelleme !== state.guncelleme) throw new VeriDegistiError();
    const repo = systemContext(database.db, simdi());
    // Applied even when the server filters; rulings without a law number drop out.
    const ofLaws = page.ozelgeler.filter(({ kanunNo }) => kanunNo !== null && wanted.has(kanunNo));
    const inRange = ofLaws.filter(({ tarih }) => isWithin(tarih, state));
    const results = inRange.map(
      (ruling) => kaydetMevzuatSurumu(repo, ozelgeKaydi(ruling, repo.now), 'GİB özelge tam indirmesi').sonuc,
    );
    // Of two rulings with one unchanged, `okunan` grows by 2, `yeni` by 1 and `degismeyen` by 1.
    // Updated rulings thus count as `yeni`.
    const unchanged = results.filter((result) => result === 'degismedi').length;
    const next: OzelgeTamKaydi = {
      ...state,
      ...ayIlerlemesi(state, enYeniTarih(page)),
      sayfa: page.sayfa + 1,
      toplamSayfa: page.toplamSayfa ?? state.toplamSayfa,
      okunanSayfa: state.okunanSayfa + 1,
      okunan: state.okunan + results.length,
      yeni: state.yeni + results.length - unchanged,
      degismeyen: state.degismeyen + unchanged,
      // Without a date nobody knows whether a ruling belongs to the period.
      atlanan: state.atlanan + page.atlanan + ofLaws.filter(({ tarih }) => !tarih).length,
      guncelleme: repo.now,
    };
    const outcome = { ...next, ...sonucu(next, last, bulunamayanKanunlar) };
    yazOzelgeTam(repo, outcome);
    return outcome;
  });
}

/**
 * Both ends belong to the period. Comparing as text works because the year comes first, then month
 * and day.
 */
const isWithin = (tarih: Ozelge['tarih'], { baslangic, bitis }: OzelgeTamKaydi): boolean =>
  tarih !== null && tarih >= baslangic && tarih <= bitis;

function sonucu(
  state: OzelgeTamKaydi,
  last: boolean,
  bulunamayanKanunlar: readonly string[],
): Partial<OzelgeTamKaydi> {
  const { okunan, yeni, degismeyen, atlanan, okunanSayfa, suankiAy, bitis } = state;
  // Comes before the limits, so a download that ends exactly on a limit is complete and not
  // failed.
  if (last) {
    const skipped = atlanan ? `; ${atlanan} kayıt beklenen alanlar eksik olduğu için atlandı` : '';
    const missing = bulunamayanKanunlar.length
      ? ` GİB listesinde bulunamayan kanun numaraları: ${bulunamayanKanunlar.join(', ')}.`
      : '';
    // The month is set to that of the end date even if the rulings ran out earlier, so the
    // progress covers the whole period.
    return {
      durum: 'tamamlandi',
      suankiAy: monthOf(bitis),
      sonTamamlananAy: monthOf(bitis),
      ileti: `Tamamlandı: ${okunan} özelge okundu (${yeni} yeni ya da güncellenmiş, ${degismeyen} değişmemiş)${skipped}.${missing}`,
    };
  }
  // The counts go on across resumed runs, so the limits hold for the whole download. They are
  // compared after the page is stored, and `okunan` can pass its limit by part of a page.
  const { enCokSayfa, enCokKayit } = OZELGE_TAM.value;
  if (okunanSayfa >= enCokSayfa || okunan >= enCokKayit)
    return {
      durum: 'hata',
      sinirAsildi: true,
      ileti: `İndirme ${okunanSayfa} sayfa ve ${okunan} özelgeden sonra sınıra takıldı; kaydedilen özelgeler korunur. Tarih aralığını daraltıp yeni indirme başlatın.`,
    };
  // Leaves `durum` as it was, which keeps the loop in `tamIndir` going.
  return {
    ileti: `${suankiAy} ayı okunuyor: ${okunan} özelge okundu (${yeni} yeni). Sunucuya nazik olmak için her sayfa arasında beklenir; istediğiniz an durdurabilirsiniz.`,
  };
}
