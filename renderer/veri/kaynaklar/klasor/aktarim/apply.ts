// Brings the chosen firms of a folder in, one firm-year after another; one that fails stops no other.
import { errorMessage } from '#kit/messages/error-text.ts';
import type { Aktarim, YilSatiri } from '#shared/kaynak/kunye/satir.ts';
import { call, goingOnWhenLocked } from '../../../../app/api/call.ts';
import type { KaynakJob } from '../../use-kaynak-job.ts';
import type { BirlesikSatir } from '../secim/merge.ts';
import {
  type Secenekler,
  type Secim,
  secilenDefterTuru,
  seciliSatirlar,
  seciliYillar,
  secimSayilari,
  tamamMi,
} from '../secim/selection.ts';
import { NO_VOUCHERS, type Reached, runYearChain } from './chain.ts';
import { analizHataAyrintisi, hataMetniOlustur } from './failures.ts';
import { CARD_YEAR, type KlasorSonucu, type SatirSonucu, type YilSonucu, yilAnahtari } from './results.ts';

/**
 * Counts firm-years, not company cards; failed and skipped years count as done too.
 */
export interface Ilerleme {
  tamamlanan: number;
  toplam: number;
  adim: string;
}

interface Order {
  scanId: string;
  satirlar: readonly BirlesikSatir[];
  secim: Secim;
  secenekler: Secenekler;
  runJob: KaynakJob['run'];
  onIlerleme(progress: Ilerleme): void;
  durdurulsunMu(): boolean;
  /** In a retry, by firm-year: how far it came, and why its warnings are accepted. */
  oncekiler?: ReadonlyMap<string, Aktarim>;
  yilGerekceleri?: Readonly<Record<string, string>>;
}

const stopped = (yil: number): YilSonucu => ({
  yil,
  durum: 'atlandi',
  atlamaNedeni: 'durduruldu',
  mesaj: 'Aktarım durdurulduğu için işlenmedi.',
});

/**
 * Sends a single key, so the first row of the answer is this firm's. A failed call becomes a row
 * with "hata", which lets the caller treat both kinds of failure alike.
 */
async function openCard({ scanId, secenekler }: Order, key: string) {
  const guncellemeGerekcesi = secenekler.guncelle ? secenekler.gerekce : null;
  const defterTuru = secilenDefterTuru(secenekler, key);
  try {
    return (await call('zirveKls.kunyeAktar', { scanId, keys: [key], guncellemeGerekcesi, defterTuru }))
      .satirlar[0];
  } catch (error) {
    return { durum: 'hata', companyId: null, mesaj: errorMessage(error) };
  }
}

/**
 * Judges a failure by how far the chain came. With a trial balance id, even one carried over from
 * an earlier run, the year is only "uyarili". Otherwise the message text decides between "bos" and
 * "hata", so errorMessage has to pass NO_VOUCHERS through unchanged.
 */
function failureOf(error: unknown, { mizanId }: Reached): Pick<YilSonucu, 'durum' | 'mesaj'> {
  const message = errorMessage(error);
  if (mizanId)
    return {
      durum: 'uyarili',
      mesaj: `Mizan alındı, analiz yapılmadı: ${message}${analizHataAyrintisi(error)}`,
    };
  return { durum: message === NO_VOUCHERS ? 'bos' : 'hata', mesaj: hataMetniOlustur(message) };
}

async function importYear(order: Order, row: BirlesikSatir, year: YilSatiri, onStep: (step: string) => void) {
  const { yil, dosyaId } = year;
  const key = yilAnahtari(row.key, yil);
  // In a retry the record of the previous run outranks the one from the scan.
  const earlier = order.oncekiler?.get(key) ?? year.aktarim;
  // An earlier trial balance is reused only if the file has not changed since; otherwise the chain
  // starts without an id.
  const reached: Reached = { mizanId: (!earlier?.dosyaDegisti && earlier?.mizanId) || null };
  if (tamamMi({ ...year, eklendi: year.eklendi || Boolean(earlier), aktarim: earlier })) {
    const outcome: YilSonucu = {
      yil,
      durum: 'atlandi',
      atlamaNedeni: 'zaten_eklendi',
      mesaj: 'Zaten eklendi.',
      aktarim: earlier,
    };
    return { outcome };
  }
  // The chain fills in the reached object as it goes, so what was achieved can still be read after
  // a rejection. The reason for accepting warnings is the year's own, then the common one; a blank
  // text falls through to the next, and finally to null.
  const ending = await runYearChain(
    {
      year: {
        scanId: order.scanId,
        kunyeKey: row.yilKaynaklari[yil] ?? row.key,
        dosyaId,
        yil,
        yeniSirketAc: false,
        defterTuru: null,
      },
      runJob: order.runJob,
      onStep,
      warningReason: order.yilGerekceleri?.[key]?.trim() || order.secenekler.analizGerekcesi.trim() || null,
    },
    reached,
  ).then(
    (mesaj) => ({ durum: 'hazir' as const, mesaj }),
    (error) => failureOf(error, reached),
  );
  const { prepared, mizanId = null, runNo, gelirGider } = reached;
  // Undefined only when nothing was prepared now or earlier. A first run that fails right after
  // the trial balance gives its id with analiz and defter false.
  const aktarim =
    prepared || earlier
      ? { mizanId, analiz: runNo !== undefined, defter: gelirGider !== undefined }
      : undefined;
  return { outcome: { yil, ...ending, aktarim }, prepared };
}

export const applyProgramKlasoru = (order: Order): Promise<KlasorSonucu> =>
  goingOnWhenLocked(() => applyInTurn(order));

async function applyInTurn(order: Order): Promise<KlasorSonucu> {
  const { satirlar, secim, durdurulsunMu } = order;
  const result: KlasorSonucu = {
    satirlar: [],
    yilsizKart: 0,
    sources: [],
    meta: {},
    createdCompanies: [],
    createdPeriods: 0,
  };
  const toplam = secimSayilari(satirlar, secim).firmaYil;
  let tamamlanan = 0;
  // Reads the counter when called, so the steps of the third firm-year report 2 as done.
  const report = (adim: string) => order.onIlerleme({ tamamlanan, toplam, adim });

  for (const row of seciliSatirlar(satirlar, secim)) {
    // A year that lacks its opening begins with the balances of the one before.
    const years = seciliYillar(row, secim).toSorted((a, b) => a.yil - b.yil);
    const firm: SatirSonucu = {
      key: row.key,
      unvan: row.unvan ?? '',
      companyId: null,
      kartMesaji: null,
      yillar: [],
    };
    // Added before any work and filled in afterwards, so the firm is in the result whatever
    // happens to its card or years.
    result.satirlar.push(firm);
    report(`${firm.unvan}: şirket kartı`);
    // After a stop there is no card, and neither branch below runs: the years are then marked as
    // stopped, not as failed.
    const card = durdurulsunMu() ? undefined : await openCard(order, row.key);
    if (card?.companyId) {
      firm.companyId = card.companyId;
      firm.kartMesaji = card.mesaj;
      if (card.durum === 'olusturuldu') result.createdCompanies.push(firm.unvan);
      if (card.durum === 'olusturuldu' && !years.length) result.yilsizKart++;
    } else if (card) firm.yillar.push({ yil: CARD_YEAR, durum: 'hata', mesaj: card.mesaj });

    for (const year of years) {
      const { yil } = year;
      // The stop is asked about first and between years, so a year already under way is not cut
      // short by this check.
      if (durdurulsunMu()) firm.yillar.push(stopped(yil));
      else if (!firm.companyId)
        firm.yillar.push({ yil, durum: 'hata', mesaj: 'Şirket kartı açılamadığı için işlenmedi.' });
      else {
        const { outcome, prepared } = await importYear(order, row, year, (step) =>
          report(`${firm.unvan} ${yil}: ${step}`),
        );
        firm.yillar.push(outcome);
        // Independent of the outcome: a source that was prepared is listed even if a later step of
        // its year failed.
        if (prepared) {
          result.sources.push(prepared.source);
          result.meta[prepared.sourceId] = { firm: firm.unvan, year: yil };
          result.createdPeriods += Number(prepared.donemEklendi);
        }
      }
      tamamlanan++;
    }
  }
  return result;
}
