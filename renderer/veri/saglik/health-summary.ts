/*
 * Turns the tracked companies into matrix lines and sums those lines up in words. matrisSatirlari
 * makes one flat line per period, which the matrix and the summary share, so both judge the same
 * cells. saglikOzeti counts the cell states, then uses the counts as conditions for its sentences;
 * defterEsasli decides whether an analysis is described in terms of the book or of the trial
 * balance.
 */
import type { EskiOzet } from '#kit/ozet/eski-ozet.ts';
import type { SirketSagligi } from '#shared/contracts/kaynak/veri-sagligi.ts';
import {
  VERI_SAGLIGI_SUTUN_ADLARI,
  VERI_SAGLIGI_SUTUNLARI,
  type VeriHucresi,
  type VeriSagligiSutunu,
} from '#shared/data/period-health.ts';

/**
 * Lists just the fields read here, so a caller can pass a smaller object than a full
 * SirketSagligi.
 */
type Izlenen = Pick<SirketSagligi, 'companyId' | 'code' | 'name' | 'kaynaklar' | 'donemler'>;

/**
 * A company without periods yields no line at all. kaynakVar is worked out once per company and
 * repeated on its lines.
 */
export const matrisSatirlari = (sirketler: readonly Izlenen[]) =>
  sirketler.flatMap(({ companyId, code, name, kaynaklar, donemler }) =>
    donemler.map((donem) => ({ companyId, code, name, kaynakVar: kaynaklar.length > 0, ...donem })),
  );
export type MatrisSatiri = ReturnType<typeof matrisSatirlari>[number];

/** The company keeps a single-entry book, whose summary takes the analysis' place. */
export const defterEsasli = ({ hucreler }: MatrisSatiri): boolean => hucreler.mizan.durum === 'gerekmez';

const NAMED_PERIODS = 5;

/**
 * Names the first five periods and counts the others: seven lines give five names and ' ve 2 dönem
 * daha', while five or fewer get no ending.
 */
function periodNames(lines: readonly MatrisSatiri[]): string {
  const names = lines.slice(0, NAMED_PERIODS).map(({ name, etiket }) => `${name} ${etiket}`);
  const rest = lines.length - names.length;
  return names.join(', ') + (rest ? ` ve ${rest} dönem daha` : '');
}

/**
 * Callers write 'count && text', which gives the number 0 when there is nothing to tell. Dropping
 * numbers and empty strings leaves the sentences that apply, in the order given.
 */
const sentences = (...given: (string | number)[]) =>
  given.filter((text): text is string => typeof text === 'string' && text !== '');

export function saglikOzeti(sirketler: readonly Izlenen[]): EskiOzet {
  const lines = matrisSatirlari(sirketler);
  // Has to come before the test for lines, which are empty here too and would lead to a headline
  // about 0 companies.
  if (!sirketler.length)
    return {
      headline: 'İzlenen şirket yok.',
      attention: [],
      next: [
        'Veri > Şirketler sayfasından şirket ekleyin ya da Kaynaklar sayfasından bir programdan aktarın.',
      ],
    };
  if (!lines.length)
    return {
      headline: `${sirketler.length} şirket var ama hiçbirinin dönemi yok.`,
      attention: ['Dönemi olmayan şirkete veri yüklenemez.'],
      next: ['Veri > Şirketler sayfasında şirket kartından dönem ekleyin.'],
    };
  const count = (sutun: VeriSagligiSutunu, durum: VeriHucresi['durum']) =>
    lines.filter(({ hucreler }) => hucreler[sutun].durum === durum).length;
  // Lists the columns that have at least one cell in the given state, with their counts, leaving
  // out those named in apart. The result is an empty string when none remain, so the sentence
  // built on it is dropped. The Turkish locale matters for lower case, where 'I' becomes 'ı' and
  // 'İ' becomes 'i'.
  const listOf = (durum: VeriHucresi['durum'], ...apart: VeriSagligiSutunu[]) =>
    VERI_SAGLIGI_SUTUNLARI.filter((sutun) => !apart.includes(sutun) && count(sutun, durum))
      .map((sutun) => `${VERI_SAGLIGI_SUTUN_ADLARI[sutun].toLocaleLowerCase('tr')} ${count(sutun, durum)}`)
      .join(', ');
  // Cells marked 'gerekmez' are not counted, so a book-based period does not show up as lacking a
  // trial balance.
  const [noMizan, noBook] = [count('mizan', 'yok'), count('defter', 'yok')];
  const outdated = lines.filter(({ hucreler }) => hucreler.analiz.durum === 'bayat');
  // Splits the outdated analyses by kind because the remedy differs: of five, two of them
  // book-based, changedBooks holds two and stale is 3.
  const changedBooks = outdated.filter(defterEsasli);
  const stale = outdated.length - changedBooks.length;
  const without = lines.filter(({ hucreler }) => hucreler.analiz.durum === 'yok');
  // Requires a trial balance in state 'var'. A period lacking both is reported under noMizan
  // alone, since the analysis cannot be the first step there.
  const unanalysed = without.filter(({ hucreler }) => hucreler.mizan.durum === 'var').length;
  const unsaved = without.filter((line) => defterEsasli(line) && line.hucreler.defter.durum === 'var');
  // Columns that have sentences of their own are left out, so the same gap is not told twice.
  const [optional, old] = [listOf('yok', 'analiz', 'mizan', 'defter'), listOf('bayat', 'analiz')];
  const next = sentences(
    noBook && 'Defter kaydı olmayan dönemler için hücreyi açıp Defter kaydı yükle düğmesini kullanın.',
    stale + unanalysed &&
      'Eski ya da yapılmamış analizler için hücreyi açıp Analizi yenile ya da Analizi başlat düğmesine basın.',
    unsaved.length + changedBooks.length &&
      'Defter esaslı şirketin analizi için Analiz hücresini açıp Hesap özetini aç düğmesine, orada Analizi kaydet düğmesine basın.',
    noMizan && 'Mizanı olmayan dönemler için hücreyi açıp Mizan yükle ya da Şimdi aktar düğmesini kullanın.',
  );
  return {
    headline: `${sirketler.length} şirketin ${lines.length} döneminden ${lines.filter(({ hazir }) => hazir).length} tanesi hazır.`,
    attention: sentences(
      stale && `${stale} dönemde analiz, daha yeni bir mizana göre eski kalmış.`,
      changedBooks.length &&
        `${changedBooks.length} dönemde defter, kaydedilen analizden sonra değişmiş: ${periodNames(changedBooks)}.`,
      unanalysed && `${unanalysed} dönemde mizan var ama analiz yapılmamış.`,
      unsaved.length &&
        `${unsaved.length} dönemde defter kaydı var ama analiz kaydedilmemiş: ${periodNames(unsaved)}.`,
      noMizan &&
        `${noMizan} dönemde mizan yok; analiz, karşılaştırma ve risk ekranları bu dönemleri boş gösterir.`,
      noBook &&
        `${noBook} dönemde defter kaydı yok; defter esaslı şirketin dönemi defter kaydı olmadan hazır sayılmaz.`,
      old && `Matriste eski kalmış hücreler var (dönem sayısı: ${old}).`,
    ),
    ...(optional && {
      dusuk: [
        `İsteğe bağlı veri yok (dönem sayısı: ${optional}); bu veriye dayanan kontroller o dönemlerde yapılamaz, analiz ve hazır sayılma etkilenmez.`,
      ],
    }),
    next: next.length
      ? next
      : ['Şu an bekleyen bir iş yok; yeni veri geldikçe bu tablo kendiliğinden güncellenir.'],
  };
}
