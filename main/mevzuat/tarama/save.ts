// The half of the daily scan that stores what was read, in one transaction.
import { localDateIso } from '#shared/dates/iso-date.ts';
import { kullaniciIletisi } from '#shared/errors/user-message.ts';
import { gazeteEslesmeleriniSay } from '#shared/mevzuat/izleme/izleme.ts';
import { fihristJsonu } from '#shared/mevzuat/kaynak/gazete/fihrist.ts';
import {
  type DenetimSonucu,
  type GazeteAdimi,
  type OzelgeAdimi,
  type OzelgeBoslugu,
  ozetMetni,
  TARAMA,
  type TaramaDurumu,
  type YeniOzelgeKaydi,
} from '#shared/mevzuat/tarama/denetim.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { savepointIcinde } from '../../db/history/savepoint.ts';
import {
  kaydetMevzuatGazeteSayisi,
  listMevzuatGazeteSayilari,
  type MevzuatGazeteSayisi,
} from '../../db/stores/mevzuat/depo/gazette-issues.ts';
import { listOzelgeKanunlari } from '../../db/stores/mevzuat/depo/rulings.ts';
import { kaydetMevzuatSurumu } from '../../db/stores/mevzuat/depo/write-text.ts';
import { ozelgeKaydi } from '../depo/records.ts';
import { etkiTara } from '../esleme/impacts.ts';
import type { GetirilenFihrist } from '../kaynak/gazette.ts';
import { yazKaynakDurumu } from '../kaynak/source-states.ts';
import type { GazeteHazirligi, OzelgeHazirligi, TaramaHazirligi } from './fetch.ts';
import {
  denetimleriTopla,
  denetle,
  type IzlemeSecenekleri,
  type IzlemeSonucu,
  izlemeIletisi,
  kayitliSayilarlaParametreDenetimi,
  parametreDayanakDenetimi,
} from './parameter-watch.ts';
import {
  okuDenetimDurumu,
  okuTaramaDurumu,
  okuYeniOzelgeler,
  yazDenetimDurumu,
  yazTaramaDurumu,
  yazYeniOzelgeler,
} from './state.ts';
import { okuOzelgeTam } from './tam/state.ts';

/** A step that others add to each scan; what it raises undoes only its own writes. */
export type TaramaEkAdimi = (repo: RepoContext, plan: TaramaHazirligi) => void;
/**
 * These run after the Gazette and the rulings are stored, so etkiTara finds this scan's writes in
 * the database, but before the new scan state is written. Its return value is dropped; a step can
 * report trouble only by throwing.
 */
export const TARAMA_EK_ADIMLARI: readonly TaramaEkAdimi[] = [(repo) => void etkiTara(repo)];

const NOTHING_READ = { tarih: null, sayi: null, ogeSayisi: null };

/**
 * Hands back whether the issue was new, changed or already stored as it is. For the day's issue
 * sayiIletisi turns that into a status and a message; for issues of earlier days the result isn't
 * used.
 */
function kaydetSayi(repo: RepoContext, { sayi, kaynakUrl, sha256 }: GetirilenFihrist) {
  const { tarih, sayi: no, mukerrer, pdfUrl, ogeler } = sayi;
  const { sonuc } = kaydetMevzuatGazeteSayisi(
    repo,
    {
      tarih,
      sayi: no,
      mukerrer,
      pdfUrl,
      kaynakUrl,
      sha256,
      ogeSayisi: ogeler.length,
      fihristJson: fihristJsonu(sayi),
      erisimTarihi: repo.now,
    },
    'Resmî Gazete fihristi denetlendi',
  );
  return sonuc;
}

/**
 * Watches an issue that was just read, with the items still in memory. For stored issues denetle
 * does the same from their JSON.
 */
const izle = (repo: RepoContext, { sayi }: GetirilenFihrist, secenekler: IzlemeSecenekleri): IzlemeSonucu =>
  parametreDayanakDenetimi(repo, sayi, secenekler);

/** Stores the day's issue and how the look at it ended; tells also how the watch over it ended. */
export function kaydetDenetim(
  repo: RepoContext,
  gazete: Exclude<GazeteHazirligi, { tur: 'onceki' }>,
  secenekler: IzlemeSecenekleri,
): { denetim: DenetimSonucu; izleme: IzlemeSonucu | null } {
  // Read before anything is written, because a failed look has to carry the last successful time
  // on into the new state.
  const previous = okuDenetimDurumu(repo.db);
  const basariliZaman = previous?.basariliZaman ?? null;
  if (gazete.tur === 'hata') {
    const { durum, ileti } = gazete;
    // The order of the spreads matters: the nulls only fill in when there is no previous state,
    // and the fields after previous replace its old outcome. The stored state thus goes on naming
    // the issue read last, while the returned result has nulls since this look read nothing.
    yazDenetimDurumu(repo, { ...NOTHING_READ, ...previous, basariliZaman, zaman: repo.now, durum, ileti });
    yazKaynakDurumu(repo, 'resmi-gazete', { at: repo.now, ok: false, ileti });
    return { denetim: { durum, ileti, ...NOTHING_READ }, izleme: null };
  }
  const { fihrist } = gazete;
  const { tarih, sayi, ogeler } = fihrist.sayi;
  // The issue is stored before the watch runs. The watch works in its own savepoint and reports a
  // failure there as an outcome, so the issue stays stored even when no findings could be written.
  const found = sayiIletisi(fihrist, kaydetSayi(repo, fihrist));
  const izleme = izle(repo, fihrist, secenekler);
  const denetim: DenetimSonucu = {
    durum: found.durum,
    ileti: found.ileti + izlemeSonu(izleme, secenekler),
    tarih,
    sayi,
    ogeSayisi: ogeler.length,
  };
  yazDenetimDurumu(repo, {
    ...denetim,
    zaman: repo.now,
    // To reach the site is not yet to have seen the day's issue.
    basariliZaman: fihrist.henuzYok ? basariliZaman : repo.now,
  });
  yazKaynakDurumu(repo, 'resmi-gazete', { at: repo.now, ok: true, ileti: null });
  return { denetim, izleme };
}

function sayiIletisi(
  { sayi, henuzYok }: GetirilenFihrist,
  sonuc: ReturnType<typeof kaydetSayi>,
): Pick<DenetimSonucu, 'durum' | 'ileti'> {
  const issue = `${formatDateTR(sayi.tarih)} tarihli ve ${sayi.sayi} sayılı Resmî Gazete`;
  // This comes before the result of storing, since the newest issue on the site is then one of an
  // earlier day. Even if that one is new to the store, the status stays henuz_yok and only the
  // message mentions it.
  if (henuzYok) {
    const stored = sonuc === 'yeni' ? ' ve depoya eklendi' : '';
    return {
      durum: 'henuz_yok',
      ileti: `Bugünün sayısı henüz yayımlanmadı; kaynak sitede en son ${issue} görünüyor${stored}.`,
    };
  }
  switch (sonuc) {
    case 'yeni':
      return { durum: 'yeni_sayi', ileti: `${issue} kaydedildi: ${ozetMetni(sayi)}.` };
    case 'guncellendi':
      return {
        durum: 'degisti',
        ileti: `${issue} fihristi değişmiş; yeni hali kaydedildi (önceki hali sürüm geçmişinde): ${ozetMetni(sayi)}.`,
      };
    case 'degismedi':
      return { durum: 'degismedi', ileti: `${issue} daha önce kaydedilmişti; fihristte değişiklik yok.` };
  }
}

function izlemeSonu(izleme: IzlemeSonucu, { gunluk }: IzlemeSecenekleri): string {
  // The failure goes to the log as well as into the message, because the scan itself carries on
  // and doesn't throw.
  if (izleme.durum === 'hata') gunluk?.(`Parametre değişikliği denetimi yapılamadı: ${izleme.hata}`);
  return izlemeIletisi(izleme);
}

const SHOWN_LAWS = 5;

/** Stores the rulings. Those on a law without any before are its first load and no news. */
export function ozelgeAdimiYaz(
  repo: RepoContext,
  ozelge: OzelgeHazirligi,
  tarama: string,
): { yazilan: YeniOzelgeKaydi[]; adim: OzelgeAdimi } {
  // The remaining kinds, hata and atlandi, are also valid states of the step, so tur is taken over
  // as durum.
  if (ozelge.tur !== 'tamam')
    return { yazilan: [], adim: { durum: ozelge.tur, ileti: ozelge.ileti, kanunSayisi: 0, yeni: 0 } };
  const { indirilen, kanunNolari } = ozelge;
  // Must be read before the loop. If a law has no stored rulings and three arrive, all three count
  // as first loads; were the set read after each write, the second and third would pass as news.
  const known = new Set(listOzelgeKanunlari(repo.db).map(({ kanunNo }) => kanunNo));
  const yazilan: YeniOzelgeKaydi[] = [];
  let firstLoads = 0;
  for (const ruling of indirilen.ozelgeler) {
    const written = kaydetMevzuatSurumu(
      repo,
      ozelgeKaydi(ruling, repo.now),
      'GİB özelge listesinden günlük taramada indirildi',
    );
    // Rulings that were stored before, changed or not, are neither news nor part of a first load.
    if (written.sonuc !== 'yeni_belge') continue;
    const { baslik, kanunNo, ozelgeNo, tarih: ozelgeTarihi } = ruling;
    // A ruling without a law number can't be matched to a known law, so it is counted with the
    // first loads.
    if (kanunNo && known.has(kanunNo))
      yazilan.push({ tarama, belgeId: written.belgeId, baslik, kanunNo, ozelgeNo, ozelgeTarihi });
    else firstLoads++;
  }
  const { bulunamayanKanunlar: missing, kesildi, ozelgeler } = indirilen;
  const kanunSayisi = kanunNolari.length;
  // When not one watched law was found, the step is an error rather than a quiet day with no
  // rulings. This keeps the scan from counting as complete.
  if (missing.length >= kanunSayisi)
    return {
      yazilan,
      adim: {
        durum: 'hata',
        ileti: `İzlenen kanunların hiçbiri (${kanunNolari.slice(0, SHOWN_LAWS).join(', ')}) GİB özelge listesinde bulunamadı; özelgelere bakılamadı. Numaraları ya da GİB'in kanun listesini kontrol edin.`,
        kanunSayisi,
        yeni: 0,
      },
    };
  // With 7 missing laws this is 2: five numbers are listed, followed by "ve 2 tane daha". At five
  // or fewer it is zero or negative and the suffix is left out.
  const more = missing.length - SHOWN_LAWS;
  const ileti = [
    `${kanunSayisi} izlenen kanun için ${ozelgeler.length} özelge okundu: ${yazilan.length} yeni.`,
    firstLoads &&
      `${firstLoads} özelge bu kanunların ilk yüklemesi olduğu için arşive alındı, değişiklik sayılmadı.`,
    missing.length &&
      `GİB özelge listesinde bulunamayan kanun numaraları: ${missing.slice(0, SHOWN_LAWS).join(', ')}${more > 0 ? ` ve ${more} tane daha` : ''}.`,
    kesildi &&
      `Örtüşme denetimi ${TARAMA.value.ozelgeEnCokSayfa} sayfada sınıra takıldı; arada yeni özelgeler kaçmış olabilir. Özelge Arşivi'nin “Tam indirme” kartıyla son tarihten bugüne indirin.`,
  ];
  return {
    yazilan,
    adim: {
      durum: kesildi ? 'kismen' : 'tamam',
      ileti: ileti.filter(Boolean).join(' '),
      kanunSayisi,
      yeni: yazilan.length,
    },
  };
}

/** What may be missing after a scan. Only a finished download of those days fills it. */
function ozelgeBoslugu(
  repo: RepoContext,
  ozelge: OzelgeHazirligi,
  previous: OzelgeBoslugu | null,
  bugun: string,
): OzelgeBoslugu | null {
  // Without a successful read nothing is known about the gap, so an open one stays as it was.
  if (ozelge.tur !== 'tamam') return previous;
  const { indirilen, kanunNolari, bilinenTarih } = ozelge;
  const full = okuOzelgeTam(repo.db);
  // The finished download must cover the whole gap, both in days and in laws. A watched law that
  // it left out is tolerated only if this scan didn't find it in the source's list either. The
  // dates are compared as ISO text, which sorts by day.
  const isFilled =
    previous &&
    full?.durum === 'tamamlandi' &&
    full.baslangic <= previous.tamTarih &&
    full.bitis >= previous.sonTarih &&
    // A download can be asked for days that are still to come.
    localDateIso(new Date(full.guncelleme)) >= previous.sonTarih &&
    kanunNolari.every((no) => full.kanunNolari.includes(no) || indirilen.bulunamayanKanunlar.includes(no));
  const open = isFilled ? null : previous;
  if (!indirilen.kesildi || !bilinenTarih) return open;
  // An open gap keeps its older start and only its end moves. If 1 to 10 March is open and the
  // scan of 12 March is cut off too, the result is 1 to 12 March; starting from bilinenTarih would
  // lose the earlier days, as rulings stored since then have moved it on.
  return { tamTarih: open?.tamTarih ?? bilinenTarih, sonTarih: bugun };
}

const boslukIletisi = ({ tamTarih, sonTarih }: OzelgeBoslugu): string =>
  ` Özelge arşivi ${formatDateTR(tamTarih)} tarihine kadar tam; ${formatDateTR(sonTarih)} tarihine kadar olan özelgelerin bir bölümü eksik olabilir. Özelge Arşivi'nin “Tam indirme” kartıyla bu aralığı indirin.`;

/** The most issues of earlier days through which one scan looks once more. */
const MOST_EARLIER = 20;

/**
 * Stores what earlier scans didn't see, and looks once more through all issues since the last complete scan: their
 * findings may be missing.
 */
function oncekiGunler(
  repo: RepoContext,
  { eksikSayilar }: TaramaHazirligi,
  { basariliZaman }: TaramaDurumu,
  bugunku: DenetimSonucu,
  secenekler: IzlemeSecenekleri,
): { ileti: string; izleme: IzlemeSonucu } {
  // Who may not write findings leaves these issues to a scan that may.
  if (secenekler.izinli === false) return { ileti: '', izleme: { durum: 'ok', eslesme: 0, yeni: 0 } };
  const { sayilar = [], hata = null } = eksikSayilar ?? {};
  // Stored first, so that the issues are kept even if a watch below ends early.
  for (const issue of sayilar) kaydetSayi(repo, issue);
  // With no complete scan so far this is the empty string, which sorts before every date, so no
  // stored issue is ruled out by its day.
  const since = basariliZaman ? localDateIso(new Date(basariliZaman)) : '';
  const isNew = ({ tarih, mukerrer }: MevzuatGazeteSayisi) =>
    sayilar.some(({ sayi }) => sayi.tarih === tarih && sayi.mukerrer === mukerrer);
  // The limit applies to the newest stored issues before the filter. The day's regular issue is
  // left out because its watch has already run, and isNew leaves out those that are watched from
  // memory below. The day of the last complete scan is included again, since more may have
  // appeared later that day.
  const earlier = listMevzuatGazeteSayilari(repo.db, MOST_EARLIER).filter(
    (issue) => (issue.tarih !== bugunku.tarih || issue.mukerrer) && issue.tarih >= since && !isNew(issue),
  );
  const izleme = denetimleriTopla([
    ...sayilar.map((issue) => () => izle(repo, issue, secenekler)),
    ...earlier.map((issue) => () => denetle(repo, issue, secenekler)),
  ]);
  const names = sayilar.map(({ sayi }) => formatDateTR(sayi.tarih) + (sayi.mukerrer ? ' (mükerrer)' : ''));
  const read = names.length ? ` Daha önce bakılmamış sayılar da okundu: ${names.join(', ')}.` : '';
  const failed = hata ? ` Daha önce bakılmamış sayıların bir bölümü okunamadı: ${hata}` : '';
  return { ileti: read + izlemeSonu(izleme, secenekler) + failed, izleme };
}

const EXTRA_FAILED = 'Ek tarama adımı tamamlanamadı; ayrıntı günlük dosyasına yazıldı.';

/** The messages of the steps that failed. */
const ekAdimlariCalistir = (
  repo: RepoContext,
  plan: TaramaHazirligi,
  steps: readonly TaramaEkAdimi[],
  { gunluk }: IzlemeSecenekleri,
): string[] =>
  steps.flatMap((step) => {
    // Each step has its own savepoint, so after a failure the next step still runs and the scan's
    // own writes remain.
    const run = savepointIcinde(repo.db, 'tarama_ek', () => step(repo, plan));
    return run.ok ? [] : [kullaniciIletisi(run.error, EXTRA_FAILED, { gunluk, baglam: 'Ek tarama' })];
  });

export interface TaramaSonucu {
  durum: DenetimSonucu;
  tarama: TaramaDurumu;
  yeniOzelge: number;
  eslesen: number;
  /** Everything was done, for the given day. */
  tarandi: boolean;
}

export function kaydetTarama(
  repo: RepoContext,
  plan: TaramaHazirligi,
  bugun: string,
  secenekler: IzlemeSecenekleri = {},
  ekAdimlar: readonly TaramaEkAdimi[] = TARAMA_EK_ADIMLARI,
): TaramaSonucu {
  // Everything below compares with the state before this scan, so it is read before
  // yazTaramaDurumu replaces it.
  const previous = okuTaramaDurumu(repo.db);
  const { denetim, izleme, gazete, eslesen } = gazeteAdimi(repo, plan, previous, bugun, secenekler);
  const earlier = oncekiGunler(repo, plan, previous, denetim, secenekler);
  const { yazilan, adim: ozelge } = ozelgeAdimiYaz(repo, plan.ozelge, bugun);
  if (yazilan.length)
    yazYeniOzelgeler(
      repo,
      [...yazilan, ...okuYeniOzelgeler(repo.db)].slice(0, TARAMA.value.yeniOzelgeKayitSiniri),
    );

  // Takes the gap from the previous state, so a gap outlives any number of scans until a download
  // fills it.
  const bosluk = ozelgeBoslugu(repo, plan.ozelge, previous.ozelgeBoslugu, bugun);
  const watches = [izleme, earlier.izleme];
  const watchFailed = watches.some((watch) => watch?.durum === 'hata');
  // A rulings step that was skipped counts as done, but a Gazette step that was skipped doesn't:
  // the day's issue is still to come.
  const stepsDone = gazete.durum === 'tamam' && ozelge.durum !== 'hata' && ozelge.durum !== 'kismen';
  // Findings that were not written today must be written by a later scan.
  const completed = stepsDone && watches.every((watch) => watch?.durum === 'ok');
  const failures = ekAdimlariCalistir(repo, plan, ekAdimlar, secenekler);
  // This lowers the shown status only. A watch that wasn't allowed is the reverse case: it leaves
  // the status alone but keeps completed false, so basariliZaman stays and a later scan goes
  // through those issues again.
  const incomplete = watchFailed || failures.length > 0 || Boolean(plan.eksikSayilar?.hata);
  // A scan that merely waits after a failure isn't an attempt. If it were, its time would replace
  // that of the real failure and the wait would start anew.
  const attempted = plan.ozelge.tur === 'tamam' || (plan.ozelge.tur === 'hata' && !plan.ozelgeErtelendi);
  const extra = failures.length
    ? ` Ek denetim adımı başarısız oldu (tarama sonuçları korundu): ${failures.join(' | ')}`
    : '';
  const tarama: TaramaDurumu = {
    durum: taramaDurumu(denetim, gazete, ozelge, stepsDone && !incomplete),
    ileti: `Resmî Gazete: ${denetim.ileti}${earlier.ileti} Özelge: ${ozelge.ileti}${bosluk ? boslukIletisi(bosluk) : ''}${extra}`,
    zaman: repo.now,
    basariliZaman: completed ? repo.now : previous.basariliZaman,
    ozelgeBoslugu: bosluk,
    ozelgeSonKimlik:
      (plan.ozelge.tur === 'tamam' ? plan.ozelge.indirilen.sonKimlik : null) ?? previous.ozelgeSonKimlik,
    ozelgeDenemeZamani: attempted ? repo.now : previous.ozelgeDenemeZamani,
    gazete,
    ozelge,
    eslesen,
  };
  yazTaramaDurumu(repo, tarama);
  // The caller passes the day separately from the context's time, so a scan stored under another
  // day doesn't count as done for the given one.
  const tarandi = completed && localDateIso(new Date(repo.now)) === bugun;
  return { durum: denetim, tarama, yeniOzelge: yazilan.length, eslesen, tarandi };
}

interface GazeteSonucu {
  denetim: DenetimSonucu;
  izleme: IzlemeSonucu | null;
  gazete: GazeteAdimi;
  eslesen: number;
}

function gazeteAdimi(
  repo: RepoContext,
  { gazete, izlenenler }: TaramaHazirligi,
  previous: TaramaDurumu,
  bugun: string,
  secenekler: IzlemeSecenekleri,
): GazeteSonucu {
  if (gazete.tur === 'onceki') {
    // The old status is dropped since this run read no issue, and degismedi takes its place in the
    // result. The stored Gazette step is returned as it was, so the text added by this watch
    // doesn't pile up over repeated tries.
    const { durum: _, ...read } = previous.gazete;
    const izleme = kayitliSayilarlaParametreDenetimi(repo, bugun, read, secenekler);
    const denetim = {
      ...read,
      durum: 'degismedi',
      ileti: read.ileti + izlemeSonu(izleme, secenekler),
    } as const;
    return { denetim, izleme, gazete: previous.gazete, eslesen: previous.eslesen };
  }
  const { denetim, izleme } = kaydetDenetim(repo, gazete, secenekler);
  const { durum, ...read } = denetim;
  // An issue that isn't out yet gives atlandi, not tamam. getirTarama reuses an earlier read only
  // if it was tamam, so the next scan asks the site again.
  const step = durum === 'henuz_yok' ? 'atlandi' : gazete.tur === 'fihrist' ? 'tamam' : 'hata';
  const eslesen =
    gazete.tur === 'fihrist' ? gazeteEslesmeleriniSay(gazete.fihrist.sayi.ogeler, izlenenler) : 0;
  return { denetim, izleme, gazete: { ...read, durum: step }, eslesen };
}

function taramaDurumu(
  { durum }: DenetimSonucu,
  gazete: GazeteAdimi,
  ozelge: OzelgeAdimi,
  complete: boolean,
): TaramaDurumu['durum'] {
  if (durum === 'ag_kapali') return 'ag_kapali';
  if (complete) return 'basarili';
  // Something was gained if the Gazette step didn't fail or the rulings were read in full. A
  // failed Gazette with rulings at tamam gives kismen; with rulings at atlandi it gives hata.
  return gazete.durum !== 'hata' || ozelge.durum === 'tamam' ? 'kismen' : 'hata';
}
