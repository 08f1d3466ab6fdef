/*
 * Runs the ruling download as one background job per registration, and serves its status, start
 * and cancel calls. A start is checked and saved inside the request; the download itself begins
 * once that request has committed. From then on `running` holds its promise and `stop` its abort
 * controller, while `startingUntil` bridges the gap between saving and launching. Cancel and
 * shutdown both abort through `stop` and wait for `running`; the kind of abort decides whether the
 * outcome is written to the stored record.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import { ozelgeTamBaslat, ozelgeTamDurum, ozelgeTamIptal } from '#shared/contracts/mevzuat/ozelge-tam.ts';
import { refuse } from '#shared/errors/zv-error.ts';
import {
  AG_KAPALI_ILETISI,
  type OzelgeTamKaydi,
  ozelgeTamDurumu,
} from '#shared/mevzuat/tarama/ozelge-tam.ts';
import { withTransaction, writesClosedReason } from '../../../db/connection.ts';
import { systemContext } from '../../../db/history/save.ts';
import { newId } from '../../../db/ids.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { auditRecord } from '../../../router/guards.ts';
import type { Router } from '../../../router/router.ts';
import { addBackgroundWork } from '../../../runtime/background-work.ts';
import type { MevzuatRuntime } from '../../runtime.ts';
import { tamIndir, VeriDegistiError } from './run.ts';
import { okuOzelgeTam, yazOzelgeTam } from './state.ts';

/** Between the acceptance of a start and the run itself. */
const STARTING_MS = 10_000;
/**
 * Upper bound of one uninterrupted wait: an abort during a long pause is noticed after at most 400
 * ms instead of at the end of the pause.
 */
const SLICE_MS = 400;

/**
 * There is a single stored download record, so its audit entries share this fixed id rather than
 * the id of a run.
 */
const AUDITED = { table: 'mevzuat_belgeleri', id: 'gib-ozelge-tam' } as const;
/** Why a run is to end: a user wants it, or the data is closed or replaced. */
type Bitis = 'iptal' | 'kapaniyor';

/**
 * Serves as the abort reason. `throwIfAborted` throws this very object, so `run` can read from
 * `bitis` who asked for the end.
 */
class DurdurulduError extends Error {
  readonly bitis: Bitis;

  constructor(bitis: Bitis) {
    super(bitis);
    this.bitis = bitis;
  }
}

/** Tells when no download runs, and whether one does. */
export interface OzelgeTamIsi {
  bosta(): Promise<void>;
  aktifMi(): boolean;
}

/**
 * The returned object lets other code wait for the job or ask about it without touching `running`.
 */
export function registerOzelgeTamHandlers(router: Router, runtime: MevzuatRuntime): OzelgeTamIsi {
  const { deps, istemci } = runtime;
  const { database, logger, yonetim } = deps;
  const simdi = () => yonetim.clock().toISOString();
  let running: Promise<void> | null = null;
  let stop = new AbortController();
  let startingUntil = 0;

  // Counts an accepted start as active before its promise exists, so a second start in that gap is
  // refused. If the commit never comes, nothing resets `startingUntil`, and the claim lapses by
  // the clock after ten seconds.
  const aktifMi = () => running !== null || yonetim.clock().getTime() < startingUntil;
  const bosta = async () => void (await running);
  // Resolves after the run has settled, its last write included. With no run it resolves at once;
  // the aborted controller does no harm then, because the next start creates a new one.
  const durdur = async (bitis: Bitis) => {
    stop.abort(new DurdurulduError(bitis));
    await running;
  };
  addBackgroundWork(database.db, { stop: () => durdur('kapaniyor') });

  // Waits in slices and checks for an abort before each: 1000 ms becomes 400, 400 and 200.
  async function bekle(ms: number): Promise<void> {
    for (let left = ms; left > 0; left -= SLICE_MS) {
      stop.signal.throwIfAborted();
      await runtime.bekle(Math.min(left, SLICE_MS));
    }
    // Catches an abort that came during the last slice, and is the one check made when `ms` is 0.
    stop.signal.throwIfAborted();
  }

  async function run(start: OzelgeTamKaydi): Promise<void> {
    const { signal } = stop;
    // Hands the signal to each request, so an abort also breaks off a fetch in progress. The
    // object carries `getir` alone; the cast hides that, so `tamIndir` must not use another member
    // of the client.
    const client = {
      getir: (address, request) => istemci.getir(address, { ...request, signal }),
    } as typeof istemci;
    try {
      await tamIndir({ database, istemci: client, simdi, bekle }, start);
    } catch (error) {
      // Neither of these two ends is recorded: in both the data underneath has been replaced or is
      // being closed, so the record keeps what was last written.
      if (error instanceof VeriDegistiError) return;
      if (error instanceof DurdurulduError && error.bitis === 'kapaniyor') return;
      bitir(start, error);
    }
  }

  /** What was stored stays, and with it the page on which the download goes on. */
  function bitir({ id }: OzelgeTamKaydi, error: unknown): void {
    // The failure may be a consequence of the database closing, and a write now would raise a
    // second error.
    if (!database.sqlite.isOpen || writesClosedReason(database)) return;
    withTransaction(database, () => {
      const stored = okuOzelgeTam(database.db);
      // The record may belong to another run by now; its state must not be overwritten with this
      // outcome.
      if (stored?.id !== id) return;
      const stopped = error instanceof DurdurulduError;
      const reason = stopped ? 'İndirme durduruldu.' : runtime.hataMetni(error);
      const rest =
        stored.sayfa === null
          ? 'Henüz özelge kaydedilmemişti.'
          : 'Kaydedilen özelgeler korunur; “Kaldığı yerden sürdür” ile devam edebilirsiniz.';
      // One timestamp serves both the record and the context that writes it.
      const guncelleme = simdi();
      const outcome = { durum: stopped ? 'iptal' : 'hata', ileti: `${reason} ${rest}`, guncelleme } as const;
      yazOzelgeTam(systemContext(database.db, guncelleme), { ...stored, ...outcome });
    });
  }

  const durumOf = (ctx: Pick<HandlerContext, 'db'>, aktif = aktifMi()) =>
    ozelgeTamDurumu(okuOzelgeTam(ctx.db), { aktif, agAcik: runtime.agAcik() });

  function baslat(input: InputOf<typeof ozelgeTamBaslat>, ctx: HandlerContext) {
    if (!runtime.agAcik()) refuse(AG_KAPALI_ILETISI);
    if (aktifMi()) refuse('Bir özelge indirmesi zaten sürüyor. Bitmesini bekleyin ya da durdurun.');
    // Both helpers refuse by throwing, so nothing is saved, audited or claimed for a bad request.
    const start = input.devam ? sonrakiAdim(okuOzelgeTam(ctx.db), ctx.now) : yeniKayit(input, ctx.now);
    yazOzelgeTam(ctx.repo, start);
    const { kanunNolari, baslangic, bitis } = start;
    auditRecord(ctx, { ...AUDITED, after: { kanunNolari, baslangic, bitis, devam: input.devam } });
    startingUntil = yonetim.clock().getTime() + STARTING_MS;
    // Launching earlier would let the run work from a record that could still be rolled back. The
    // controller is replaced before `run` is called, since `run` takes its signal synchronously.
    ctx.afterCommit(() => {
      startingUntil = 0;
      stop = new AbortController();
      running = run(start)
        .catch((error) => logger.error('Özelge tam indirmesi beklenmedik biçimde sonlandı.', error))
        .finally(() => {
          running = null;
        });
    });
    // The promise does not exist yet, so the answer states activity outright instead of relying on
    // the clock.
    return durumOf(ctx, true);
  }

  router.handle(ozelgeTamDurum, (_, ctx) => durumOf(ctx));
  router.handle(ozelgeTamBaslat, baslat);
  router.handle(
    ozelgeTamIptal,
    (_, ctx) => {
      // The handler is synchronous and cannot wait for the run to end, which is why the stop is
      // passed as `prepare`.
      auditRecord(ctx, { ...AUDITED, after: { iptal: true } });
      return durumOf(ctx);
    },
    { prepare: () => durdur('iptal') },
  );
  return { bosta, aktifMi };
}

/**
 * Resuming keeps the id, range, page and counters of the stored record and resets just its state,
 * message and time. A null `sayfa` means there is no page to go on from.
 */
function sonrakiAdim(stored: OzelgeTamKaydi | null, now: string): OzelgeTamKaydi {
  if (!stored || stored.sayfa === null || stored.durum === 'tamamlandi')
    return refuse(
      'Sürdürülecek yarım kalmış bir indirme yok. Kanun ve tarih aralığı seçip yeni indirme başlatın.',
    );
  if (stored.sinirAsildi)
    return refuse(
      'Önceki indirme sayfa ya da kayıt sınırına takıldı; aynı aralıkla sürdürülemez. Tarih aralığını daraltıp yeni indirme başlatın.',
    );
  return { ...stored, durum: 'calisiyor', ileti: 'İndirme kaldığı yerden sürdürülüyor.', guncelleme: now };
}

function yeniKayit(
  { kanunNolari, baslangic, bitis }: InputOf<typeof ozelgeTamBaslat>,
  now: string,
): OzelgeTamKaydi {
  // Dates are compared as text, which orders them correctly as long as they are written year
  // first; equal dates pass as a range of one day. Repeated law numbers are collapsed below, so
  // 193, 193 becomes one entry.
  if (!kanunNolari.length) return refuse('En az bir kanun numarası yazın (örn. 193).');
  if (!baslangic || !bitis) return refuse('Başlangıç ve bitiş tarihini seçin.');
  if (baslangic > bitis) return refuse('Başlangıç tarihi bitiş tarihinden sonra olamaz.');
  return {
    id: newId(),
    durum: 'calisiyor',
    kanunNolari: [...new Set(kanunNolari)],
    baslangic,
    bitis,
    sayfa: null,
    toplamSayfa: null,
    suankiAy: null,
    sonTamamlananAy: null,
    okunanSayfa: 0,
    okunan: 0,
    yeni: 0,
    degismeyen: 0,
    atlanan: 0,
    baslama: now,
    guncelleme: now,
    sunucuSuzgeci: null,
    sinirAsildi: false,
    ileti: 'İndirme başladı; başlangıç tarihine en az istekle inilecek.',
  };
}
