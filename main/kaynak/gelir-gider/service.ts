/*
 * Answers with the summary of a company's period, either as kept in the database or computed from
 * a fresh reading of the source's copy. When a summary is ordered, readUnlessStored checks the
 * copy, returns the kept summary if it still holds, or else reads the copy as a job. store then
 * turns such a reading into a summary, saves it and records the read. The reading carries the
 * copy's digest along, since store runs after the await and the source may have another copy by
 * then.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  type GelirGiderSonucu,
  gelirGiderKayitli,
  gelirGiderOzetle,
} from '#shared/contracts/kaynak/gelir-gider.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { GelirGiderOkumasi } from '#shared/kaynak/gelir-gider/reading.ts';
import { figurlariCevir } from '#shared/kaynak/gelir-gider/schema.ts';
import { gelirGiderOzetiOlustur } from '#shared/kaynak/gelir-gider/summary.ts';
import { isReadyZirveCopy } from '#shared/kaynak/zirve-copies.ts';
import { periodOf } from '../../analiz/context/records.ts';
import { bookTypeOfPeriod } from '../../db/stores/analiz/book-types.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { otherFirmsBooks } from '../sources/firm.ts';
import { requireSource } from '../sources/source.ts';
import { auditRead } from '../sql/read.ts';
import { specOfSource } from '../sql/target.ts';
import { gelirGiderOku } from './read.ts';
import {
  type CopyIdentity,
  guncellikOf,
  kaliciBilgi,
  kaliciOzetOku,
  kaliciYaz,
  kaynakSha,
} from './stored.ts';

type Order = InputOf<typeof gelirGiderOzetle>;

interface Reading {
  okuma: GelirGiderOkumasi;
  /** The copy as it was when the reading began: a newer backup may take its place meanwhile. */
  copy: CopyIdentity;
  durationMs: number;
}

const NO_COPY =
  'Gelir–gider özeti yalnız Zirve verisinin hazır, salt okunur kopyasından okunur. Önce firmanın o yıla ait verisini Veri > Kaynaklar ekranından ekleyin.';

export function registerIsletmeDefteriHandlers(runtime: KaynakRuntime): void {
  const { router } = runtime;
  router.handle(gelirGiderKayitli, ({ companyId, periodId }, { db }) =>
    kaliciOzetOku(db, companyId, periodId),
  );
  // The field okuma marks a fresh reading. A kept summary lacks it and goes back as it is, without
  // a pass through store.
  router.handle(
    gelirGiderOzetle,
    (order, ctx, found: Reading | GelirGiderSonucu) => ('okuma' in found ? store(order, ctx, found) : found),
    { prepare: (order, ctx) => readUnlessStored(runtime, order, ctx) },
  );
}

/**
 * Called once before the reading and again in store, so what is saved rests on the source and
 * period as they are afterwards. The period is looked up under the source's own company.
 */
function sourceAndPeriod({ sourceId, periodId }: Order, ctx: HandlerContext) {
  const source = requireSource(ctx, sourceId);
  return { source, period: periodOf(ctx.db, periodId, source.companyId) };
}

async function readUnlessStored(
  runtime: KaynakRuntime,
  order: Order,
  ctx: HandlerContext,
): Promise<Reading | GelirGiderSonucu> {
  const { source, period } = sourceAndPeriod(order, ctx);
  if (!isReadyZirveCopy({ ...source, database: source.databaseName }))
    throw new ZvError('DOGRULAMA', NO_COPY);
  const stored = order.zorla ? null : kaliciOzetOku(ctx.db, source.companyId, period.id);
  // Both must hold: the same source, and a digest that still matches. With dogrulanamadi, where a
  // digest is missing, the copy is read again.
  if (stored?.sourceId === source.id && stored.kalici.guncellik === 'guncel') return stored;
  const spec = specOfSource(ctx.db, runtime.deps.yonetim.platform.keyProtector, source);
  // Must stay before the await: taken afterwards, the digest of a newer backup could be tied to
  // figures of the older one.
  const copy = kaynakSha(ctx.db, source);
  const started = performance.now();
  const okuma = await runtime.jobs.run(order.jobId, ctx.requireUser().id, ({ signal, progress }) =>
    gelirGiderOku({ runtime, signal, onProgress: progress }, spec, ctx.now),
  );
  return { okuma, copy, durationMs: Math.round(performance.now() - started) };
}

function store(order: Order, ctx: HandlerContext, { okuma, copy, durationMs }: Reading): GelirGiderSonucu {
  const { source, period } = sourceAndPeriod(order, ctx);
  // Asked before kaliciYaz, so a refusal leaves the kept summary as it was.
  const refusal = otherFirmsBooks(ctx.db, { ...source, periodId: period.id }, source);
  if (refusal) throw new ZvError('DOGRULAMA', refusal);
  const bookType = bookTypeOfPeriod(ctx.db, source.companyId, period.id);
  const days = companyYears(ctx.db, source.companyId).fiscalYearOf(period);
  // The period's year, days and book type come after the spread and so win over fields of the same
  // name in the reading.
  const ozet = gelirGiderOzetiOlustur({ ...okuma, yil: period.year, days, kayitliDefter: bookType });
  const dto = figurlariCevir(ozet);
  const { yillikId, ...yazilan } = kaliciYaz(ctx.repo, { source, periodId: period.id, copy, ozet, dto });
  const extra = { donem: period.label, durum: ozet.durum, yillikId, ...yazilan };
  auditRead(ctx, source, { rows: okuma.sorguSayilari, durationMs, extra });
  // If the digest was A when the reading began and the source's copy now has B, the result is
  // marked guncel_degil although it was just read.
  return {
    kaynakAdi: source.name,
    okunma: ctx.now,
    ozet: dto,
    kalici: kaliciBilgi({
      kaynak: 'kopyadan_okundu',
      guncellik: guncellikOf(ctx.db, copy.sourceSha256, source),
      hesaplanma: ctx.now,
      kaynakSha256: copy.sourceSha256,
      yazilan,
    }),
  };
}
