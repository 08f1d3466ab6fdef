import { setImmediate } from 'node:timers/promises';
import { etkilenenDugumler } from '#shared/beyanname/derivation-graph.ts';
import {
  TURETME_DUGUMLERI,
  type TuretmeDugumu,
  type TuretmeTetikleyeni,
} from '#shared/data/derivation-nodes.ts';
import type { Db } from '../../../db/connection.ts';
import { listCompanies } from '../../../db/stores/sirket/companies.ts';
import { listFiscalPeriods } from '../../../db/stores/sirket/periods.ts';
import {
  type ChangeQueue,
  type ChangingUser,
  type DataChange,
  type DerivationResult,
  kuyrukOf,
} from '../../../runtime/data-changed.ts';
import { genelSiradaCalistir } from '../../../runtime/serial-lane.ts';
import { settledWithin } from '../../../runtime/settled-within.ts';
import { kontrolleriYenile } from '../controls.ts';
import { type DerivationBag, failureText } from '../node.ts';
import { donemiUret, donemiYenile, nodesOf, type Wish } from '../period-run.ts';
import { donemlerEskiden, yenilenebilirDonem } from '../renewal.ts';
import { type JobScope, kalicilastir, kayitKapat, type QueueRequest, startAttempt } from './rows.ts';

/** Gathers the signals of one load into one job. */
const START_DELAY_MS = 40;
const CLOSING_WAIT_MS = 10_000;

interface Job extends JobScope {
  tetikleyen: TuretmeTetikleyeni;
  /** Of all the requests that were merged into it. */
  wishes: Wish[];
  done: PromiseWithResolvers<DerivationResult[]>;
}

/** Derives what depends on changed data: one job for each company and period, one job at a time. */
export class TuretmeKuyrugu implements ChangeQueue {
  readonly #bag: DerivationBag;
  readonly #gecikmeMs: number;
  /** In the order in which they were opened. */
  readonly #bekleyenler = new Map<string, Job>();
  /** Companies whose derived data may no longer fit what they were made from. */
  readonly #gozdenGecirilecek = new Set<string>();
  readonly #bostaBekleyenler: (() => void)[] = [];
  #calisan: { companyId: string; periodId: string; kalan: Set<TuretmeDugumu> } | null = null;
  #zamanlayici: NodeJS.Timeout | null = null;
  #calisiyor = false;
  #dongusu: Promise<void> = Promise.resolve();
  #duraklatildi = false;
  #acik = true;

  constructor(bag: DerivationBag, gecikmeMs = START_DELAY_MS) {
    this.#bag = bag;
    this.#gecikmeMs = gecikmeMs;
  }

  get acik(): boolean {
    return this.#acik;
  }

  olayKaydet(change: DataChange, user: ChangingUser | null): void {
    const request = this.#olayIsAcar(change, user);
    if (request) kalicilastir(this.#bag, request);
  }

  olayAl(change: DataChange, user: ChangingUser | null): void {
    const request = this.#olayIsAcar(change, user);
    if (request) void this.ekle(request);
    this.gozdenGecir(change.companyId);
  }

  gozdenGecir(companyId: string | null): void {
    if (!this.#acik) return;
    for (const id of companyId ? [companyId] : listCompanies(this.#bag.db).map((company) => company.id))
      this.#gozdenGecirilecek.add(id);
    this.#zamanla();
  }

  /** Gives the results of the job that takes the request; none when the queue closes before. */
  ekle(request: QueueRequest): Promise<DerivationResult[]> {
    if (!this.#acik) return Promise.resolve([]);
    const { companyId, periodId, tetikleyen = 'veri', kalici = true } = request;
    if (kalici) kalicilastir(this.#bag, request);
    const key = `${companyId}|${periodId ?? '*'}`;
    const job = this.#bekleyenler.get(key) ?? {
      companyId,
      periodId,
      tetikleyen,
      wishes: [],
      done: Promise.withResolvers(),
    };
    job.wishes.push(request);
    this.#bekleyenler.set(key, job);
    this.#zamanla();
    return job.done.promise;
  }

  /** What waits or runs for the period. */
  durum(companyId: string, periodId: string): { kuyrukta: boolean; dugumler: TuretmeDugumu[] } {
    const waiting = [...this.#bekleyenler.values()].filter(
      (job) => job.companyId === companyId && (job.periodId ?? periodId) === periodId,
    );
    const running =
      this.#calisan?.companyId === companyId && this.#calisan.periodId === periodId ? this.#calisan : null;
    const asked = nodesOf(waiting.flatMap(({ wishes }) => wishes));
    return {
      kuyrukta: waiting.length > 0 || running !== null,
      dugumler: TURETME_DUGUMLERI.filter((node) => asked.includes(node) || running?.kalan.has(node)),
    };
  }

  isDeriving(companyId: string): boolean {
    return this.#calisan?.companyId === companyId;
  }

  /** For bulk work: requests are taken and merged, but no further job starts. */
  duraklat(): void {
    this.#duraklatildi = true;
  }

  /** As `duraklat`; resolves when the job that runs has ended. */
  beklet(): Promise<void> {
    this.duraklat();
    return this.#dongusu;
  }

  devam(): void {
    this.#duraklatildi = false;
    this.#zamanla();
  }

  /** Resolves when no job waits or runs. */
  bosta(): Promise<void> {
    const { promise, resolve } = Promise.withResolvers<void>();
    this.#bostaBekleyenler.push(resolve);
    this.#tellIfIdle();
    return promise;
  }

  /** Closes the queue for good. The rows of the jobs that it drops wait for the next start. */
  async durdur(waitMs = CLOSING_WAIT_MS): Promise<void> {
    this.#acik = false;
    if (this.#zamanlayici) clearTimeout(this.#zamanlayici);
    for (const { done } of this.#bekleyenler.values()) done.resolve([]);
    this.#bekleyenler.clear();
    this.#gozdenGecirilecek.clear();
    await settledWithin([this.bosta()], waitMs);
  }

  #olayIsAcar(
    { companyId, periodId, turler }: DataChange,
    kullanici: ChangingUser | null,
  ): QueueRequest | null {
    if (!this.#acik || !companyId || !etkilenenDugumler(turler).length) return null;
    return { companyId, periodId, turler, kullanici, tetikleyen: kullanici ? 'veri' : 'zamanlayici' };
  }

  #isBekliyor(): boolean {
    return this.#bekleyenler.size > 0 || this.#gozdenGecirilecek.size > 0;
  }

  #tellIfIdle(): void {
    if (this.#calisiyor || this.#isBekliyor()) return;
    for (const resolve of this.#bostaBekleyenler.splice(0)) resolve();
  }

  #zamanla(): void {
    if (this.#zamanlayici || this.#calisiyor || this.#duraklatildi || !this.#isBekliyor()) return;
    this.#zamanlayici = setTimeout(() => {
      this.#zamanlayici = null;
      this.#dongusu = this.#dongu();
    }, this.#gecikmeMs).unref();
  }

  async #dongu(): Promise<void> {
    this.#calisiyor = true;
    while (this.#isBekliyor() && !this.#duraklatildi) {
      // What somebody asked for goes first: it may be what the rest reads.
      const [next] = this.#bekleyenler;
      const [companyId] = this.#gozdenGecirilecek;
      if (next) await this.#yap(...next);
      else if (companyId) await this.#yenile(companyId);
      await setImmediate();
    }
    this.#calisiyor = false;
    this.#tellIfIdle();
  }

  async #yap(key: string, job: Job): Promise<void> {
    this.#bekleyenler.delete(key);
    const row = startAttempt(this.#bag, job);
    const results = await this.#run(job);
    if (row) kayitKapat(this.#bag, row, results);
    job.done.resolve(results);
  }

  /** Brings all that is derived of a company in step with its data, period by period; new jobs interrupt it. */
  async #yenile(companyId: string): Promise<void> {
    this.#gozdenGecirilecek.delete(companyId);
    const bag = this.#bag;
    try {
      for (const periodId of donemlerEskiden(bag.db, companyId)) {
        if (!this.#acik) return;
        if (this.#duraklatildi || this.#bekleyenler.size) return void this.#gozdenGecirilecek.add(companyId);
        const basladi = (dugum: TuretmeDugumu) => {
          this.#calisan = { companyId, periodId, kalan: new Set([dugum]) };
        };
        await genelSiradaCalistir(async () => {
          await donemiYenile(bag, companyId, periodId, basladi);
          const ctx = yenilenebilirDonem(bag, companyId, periodId);
          if (ctx) await kontrolleriYenile(ctx);
        });
        this.#calisan = null;
        await setImmediate();
      }
    } catch (error) {
      bag.logger.error('Türetilen veriler yenilenemedi.', error);
    }
    this.#calisan = null;
  }

  async #run(job: Job): Promise<DerivationResult[]> {
    const { companyId, periodId: only } = job;
    const results: DerivationResult[] = [];
    try {
      for (const periodId of only ? [only] : listFiscalPeriods(this.#bag.db, companyId).map(({ id }) => id)) {
        const kalan = new Set(nodesOf(job.wishes));
        this.#calisan = { companyId, periodId, kalan };
        const derive = () => donemiUret(this.#bag, { ...job, periodId }, (node) => kalan.delete(node));
        results.push(...(await genelSiradaCalistir(derive)));
        await setImmediate();
      }
    } catch (error) {
      const mesaj = `Türetilemedi: ${failureText(this.#bag, error)}`;
      results.push({ dugum: 'analiz', periodId: only ?? '', durum: 'basarisiz', mesaj });
    }
    this.#calisan = null;
    return results;
  }
}

/** The database's queue; none where derivation is switched off. */
export function turetmeKuyruguOf(db: Db): TuretmeKuyrugu | undefined {
  const queue = kuyrukOf(db);
  return queue instanceof TuretmeKuyrugu ? queue : undefined;
}
