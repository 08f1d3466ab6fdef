/*
 * Connects the summary and report question calls to the router. Both ask the writer in `prepare`;
 * the handler then stores the prepared summary or passes the prepared answer on unchanged.
 */
import { monthSchema } from '#shared/contracts/fields.ts';
import { mevzuatOzetUret, mevzuatRaporSorusu, type RaporYaniti } from '#shared/contracts/mevzuat/aciklama.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { createBuildContext, readerOf } from '../../rapor/definitions/build-context.ts';
import type { Router } from '../../router/router.ts';
import type { MevzuatRuntime } from '../runtime.ts';
import { raporSorusunuYanitla } from './report-question.ts';
import { type HazirOzet, ozetHazirla, ozetiYaz } from './summary.ts';

/** Generated texts, from whoever the program's host put in charge of writing them. */
export function registerAciklamaHandlers(router: Router, runtime: MevzuatRuntime): void {
  // Looked up at each call, not once at registration, so a writer set or replaced later takes
  // effect.
  const uretici = () => runtime.kancalar().aciklamaUretici ?? null;
  router.handle(mevzuatOzetUret, (input, ctx, hazir: HazirOzet) => ozetiYaz(input, ctx, hazir), {
    prepare: (input, { db }) => ozetHazirla(input, db, uretici()),
  });
  router.handle(mevzuatRaporSorusu, (_input, _ctx, answer: RaporYaniti) => answer, {
    async prepare(input, ctx) {
      // `kimlik` is a record's id for the other sources but a month for a bulletin, so its form is
      // checked here, before any report is built.
      if (input.kaynak === 'bulten' && !monthSchema.safeParse(input.kimlik).success)
        throw new ZvError('DOGRULAMA', 'Bülten sorusu için ay YYYY-AA biçiminde verilmelidir.');
      const { appVersion } = runtime.deps.app;
      const report = createBuildContext(ctx.db, readerOf(ctx), ctx.nowDate, appVersion);
      return raporSorusunuYanitla(input, report, uretici());
    },
  });
}
