/*
 * Works through waiting analyses in a single loop, part after part, and records how each one ends.
 * Ids come in from a new request or from records left open, and the loop takes them from the front
 * until none is left. Stopping goes through the abort signal, whose reason decides what is
 * recorded: a user's stop closes the record, while a shutdown leaves it open to be resumed. After
 * kapat nothing starts until yenidenAc is called.
 */
import { setImmediate } from 'node:timers/promises';
import { ZvError } from '#shared/errors/zv-error.ts';
import { acikMi } from '#shared/mevzuat/kart/adlar.ts';
import { withTransaction } from '../../db/connection.ts';
import { findById, type RepoContext, systemContext } from '../../db/history/save.ts';
import { mevzuatAnalizleri, mevzuatAnalizParcalari } from '../../db/schema/index.ts';
import {
  guncelleMevzuatAnaliz,
  guncelleMevzuatParca,
  listAcikMevzuatAnalizleri,
  listAnalizParcaOzetleri,
  type MevzuatAnalizi,
  yazMevzuatAnalizIlerleme,
} from '../../db/stores/mevzuat/analyses.ts';
import { TaskCancelledError } from '../../runtime/threads/task-errors.ts';
import type { MevzuatRuntime } from '../runtime.ts';
import { bitir } from './finish.ts';
import { parcaIsle } from './part.ts';

/** A user stopped the analysis, or its data is closed or replaced. */
type Bitis = 'iptal' | 'kapaniyor';

/** Raised where an analysis that was stopped would go on. */
class AnalizDurduruldu extends Error {
  readonly bitis: Bitis;

  constructor(bitis: Bitis) {
    super(bitis);
    this.bitis = bitis;
  }
}

type AnalizYamasi = Parameters<typeof guncelleMevzuatAnaliz>[2];

/** Runs the analyses of the Official Gazette, one at a time. What it needs to go on later stands in their records. */
export class AnalizYurutucu {
  readonly #runtime: MevzuatRuntime;
  /** The ids that wait, first come, first served. */
  #kuyruk: string[] = [];
  /**
   * The promise of the running loop, or null; it keeps a second loop from starting.
   */
  #calisan: Promise<void> | null = null;
  #aktif: { id: string; stop: AbortController } | null = null;
  #kapali = false;

  constructor(runtime: MevzuatRuntime) {
    this.#runtime = runtime;
  }

  /**
   * Only an explicit false turns this off; ids then wait until baslat is called.
   */
  get #otomatik(): boolean {
    return this.#runtime.kancalar().analizOtomatikBasla !== false;
  }

  kuyrugaAl(analizId: string): void {
    // An analysis that runs or waits already isn't queued twice.
    if (!this.aktifMi(analizId)) this.#kuyruk.push(analizId);
    if (this.#otomatik) this.baslat();
  }

  baslat(): void {
    if (this.#calisan || this.#kapali) return;
    this.#calisan = this.#dongu().finally(() => {
      this.#calisan = null;
      // An id may arrive after the loop's last look at the queue but before #calisan is cleared;
      // its own baslat call did nothing then, so the loop is started again here.
      if (this.#kuyruk.length && this.#otomatik) this.baslat();
    });
  }

  /** Resolves when no analysis runs. */
  async bosta(): Promise<void> {
    // A loop rather than a single await, because a new run may have begun as the old one ended.
    while (this.#calisan) await this.#calisan;
  }

  aktifMi(analizId: string): boolean {
    return this.#aktif?.id === analizId || this.#kuyruk.includes(analizId);
  }

  durdur(analizId: string): void {
    // Only signals the stop; the record is written by #hatayiYaz once the running step has given
    // up.
    if (this.#aktif?.id === analizId) this.#aktif.stop.abort(new AnalizDurduruldu('iptal'));
    if (!this.#kuyruk.includes(analizId)) return;
    this.#kuyruk = this.#kuyruk.filter((id) => id !== analizId);
    // A waiting analysis never reaches the loop again, so its record has to be closed here.
    this.#durumYaz(analizId, STOPPED, 'Analiz durduruldu');
  }

  /** Takes up what an earlier run left open; gives how many analyses that are. */
  devamEtAcikOlanlar(): number {
    const open = listAcikMevzuatAnalizleri(this.#runtime.deps.database.db).filter(
      ({ id }) => !this.aktifMi(id),
    );
    this.#kuyruk.push(...open.map(({ id }) => id));
    if (open.length && this.#otomatik) this.baslat();
    return open.length;
  }

  /** The data is about to be closed or replaced: the analyses stay open in their records. */
  async kapat(): Promise<void> {
    // Set before the abort, so that the end of the loop can't start a new one.
    this.#kapali = true;
    // The dropped ids aren't lost: their records stay open, and yenidenAc finds them there.
    this.#kuyruk = [];
    this.#aktif?.stop.abort(new AnalizDurduruldu('kapaniyor'));
    // Waits until the loop has ended, so that no analysis writes to data that is being closed.
    await this.bosta();
  }

  yenidenAc(): void {
    this.#kapali = false;
    this.devamEtAcikOlanlar();
  }

  /**
   * An arrow function in a field, so that it keeps its object when parcaIsle gets it as yaz.
   */
  #yaz = <Result>(write: (repo: RepoContext) => Result): Result => {
    const { database, yonetim } = this.#runtime.deps;
    return withTransaction(database, () => write(systemContext(database.db, yonetim.clock().toISOString())));
  };

  #durumYaz(analizId: string, patch: AnalizYamasi, reason: string): void {
    this.#yaz((repo) => guncelleMevzuatAnaliz(repo, analizId, patch, reason));
  }

  async #dongu(): Promise<void> {
    // Whoever queued the analysis gets his answer first.
    await setImmediate();
    for (let id = this.#kuyruk.shift(); id !== undefined; id = this.#kuyruk.shift()) {
      this.#aktif = { id, stop: new AbortController() };
      try {
        await this.#isle(id, this.#aktif.stop.signal);
      } catch (error) {
        // Reached when even recording the failure fails; the error is logged and the next analysis
        // still gets its turn.
        this.#runtime.deps.logger.error('Resmî Gazete analizi beklenmeyen bir hatayla durdu.', error);
      }
      this.#aktif = null;
    }
  }

  async #isle(id: string, signal: AbortSignal): Promise<void> {
    const analysis = findById(this.#runtime.deps.database, mevzuatAnalizleri, id);
    // The record may have been removed or closed while its id waited.
    if (!analysis || !acikMi(analysis.durum)) return;
    try {
      const resumed = analysis.durum === 'calisiyor';
      // A resumed analysis keeps the time of its first start.
      const baslangicZamani = analysis.baslangicZamani ?? this.#runtime.deps.yonetim.clock().toISOString();
      this.#durumYaz(
        id,
        { durum: 'calisiyor', asama: 'Başlıyor', hataIletisi: null, baslangicZamani },
        resumed ? 'Analiz kaldığı yerden sürdürüldü' : 'Analiz başladı',
      );
      await this.#parcalariIsle(analysis, signal);
      this.#yaz((repo) => bitir(repo, id));
    } catch (error) {
      this.#hatayiYaz(id, error, signal);
    }
  }

  #hatayiYaz(id: string, error: unknown, signal: AbortSignal): void {
    const reason: unknown = signal.reason;
    // The signal is asked first: once stopped, whatever error comes out of the broken-off work
    // counts as the stop, not as a failure.
    if (signal.aborted || error instanceof TaskCancelledError) {
      // Nothing is written on shutdown, so the record stays 'calisiyor' and is taken up again
      // later.
      if (reason instanceof AnalizDurduruldu && reason.bitis === 'kapaniyor') return;
      this.#durumYaz(id, STOPPED, 'Analiz durduruldu; yazılan kartlar korunur');
      return;
    }
    const hataIletisi = error instanceof ZvError ? error.message : this.#runtime.hataMetni(error);
    this.#durumYaz(id, { durum: 'hata', asama: 'Hata', hataIletisi }, 'Analiz hata verdi');
  }

  /**
   * Parts already done or failed are skipped, which lets a resumed analysis go on where it was.
   * One part's failure is noted on that part and doesn't keep the others from running.
   */
  async #parcalariIsle(analysis: MevzuatAnalizi, signal: AbortSignal): Promise<void> {
    const runtime = this.#runtime;
    const { db } = runtime.deps.database;
    const parts = listAnalizParcaOzetleri(db, analysis.id);
    for (const [index, { id, durum }] of parts.entries()) {
      if (durum === 'tamam' || durum === 'hata') continue;
      signal.throwIfAborted();
      const bildir = (stage: string, done: number) => {
        // A late report must not write over the stage after a stop.
        if (signal.aborted) return;
        const asama = parts.length > 1 ? `${index + 1}/${parts.length} · ${stage}` : stage;
        // With 4 parts, the second one half done gives (1 + 0.5) * 100 / 4 = 37.5 percent, shown
        // with "2/4".
        yazMevzuatAnalizIlerleme(db, analysis.id, asama, ((index + done) * 100) / parts.length);
      };
      const part = findById({ db }, mevzuatAnalizParcalari, id);
      if (!part) continue;
      try {
        await parcaIsle({ runtime, yaz: this.#yaz, signal, bildir }, analysis, part);
      } catch (error) {
        // A stop has to reach #isle; kept here, it would mark the part as failed, and a resumed
        // run would skip it.
        if (signal.aborted || error instanceof TaskCancelledError) throw error;
        const hataIletisi = runtime.hataMetni(error);
        this.#yaz((repo) =>
          guncelleMevzuatParca(repo, id, { durum: 'hata', hataIletisi }, 'Parça işlenemedi'),
        );
      }
    }
    // A stop that comes as the last part ends has no further round to notice it; without this
    // check bitir would still run.
    signal.throwIfAborted();
  }
}

/**
 * May stand below the class, as it is read only when methods run, after the module has loaded.
 */
const STOPPED = { durum: 'iptal', asama: 'Kullanıcı durdurdu', hataIletisi: null } as const;
