/*
 * Connects the daily check of gazette and rulings to the scheduler and to the router. Scheduled
 * runs go through `gunlukDenetim`, while a user's own check fetches in `prepare` and hands the
 * plan to the handler, which stores it. The list of changes is only read, and the settings are
 * written under a version.
 */
import {
  mevzuatDegisiklikler,
  mevzuatDenetimAyarla,
  mevzuatSimdiDenetle,
} from '#shared/contracts/mevzuat/tarama.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import type { MevzuatRuntime } from '../runtime.ts';
import { degisiklikleriKur } from './changes.ts';
import { GUNLUK_DENETIM_ISI, gunlukDenetim } from './daily-check.ts';
import type { TaramaHazirligi } from './fetch.ts';
import { getirTarama } from './fetch.ts';
import { kaydetTarama } from './save.ts';
import { yazAyar } from './state.ts';

export function registerTaramaHandlers(router: Router, runtime: MevzuatRuntime): void {
  const { yonetim } = runtime.deps;
  yonetim.scheduler.register({
    ...GUNLUK_DENETIM_ISI,
    run: (trigger) => gunlukDenetim(runtime, trigger),
  });
  router.handle(mevzuatDegisiklikler, (_input, { db, nowDate }) =>
    degisiklikleriKur(db, nowDate, runtime.agAcik()),
  );
  router.handle(mevzuatSimdiDenetle, (_input, ctx, plan: TaramaHazirligi) => taramaSonucuDto(plan, ctx), {
    // The slow network part is awaited here, so the handler that writes needs no waiting.
    prepare: (_input, { db, nowDate }) => getirTarama(runtime.istemci, db, nowDate, true, runtime.hataMetni),
  });
  // `surum` is split off because it is the version the caller expects, not a part of the stored
  // setting.
  router.handle(mevzuatDenetimAyarla, ({ surum, ...ayar }, { repo }) => ({
    surum: yazAyar(repo, ayar, surum),
  }));
}

/** Stores what a user's own check has read. Only who may edit writes findings with it. */
function taramaSonucuDto(plan: TaramaHazirligi, ctx: HandlerContext) {
  const { durum, eslesen, yeniOzelge, tarandi, tarama } = kaydetTarama(ctx.repo, plan, todayOf(ctx), {
    izinli: ctx.hasPermission('edit'),
    emit: ctx.emit,
    gunluk: (line) => ctx.logger.warn(line),
  });
  return { ...durum, izleme: { eslesen, yeniOzelge, tarandi, ileti: tarama.ileti } };
}
