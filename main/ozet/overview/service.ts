/*
 * Binds the overview requests to their handlers and offers the overview report, with its
 * evaluation registered under the report's code. Both handlers here take as their last argument
 * what their `prepare` made: the records are gathered there first, in steps with `setImmediate` as
 * the pause, and the handler then adds what is not part of them.
 */
import { setImmediate } from 'node:timers/promises';
import { sectionAccess } from '#shared/access/section-access.ts';
import {
  genelbakisAra,
  genelbakisOzet,
  namedCompanyOf,
  type RecordResult,
} from '#shared/contracts/ozet/genelbakis.ts';
import { withPauses } from '#shared/data/steps.ts';
import { registerOzetSaglayici } from '../../rapor/assessment/providers.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { overviewInSteps, type RecordsOverview } from './build.ts';
import { backupCard, fxCard } from './cards/system.ts';
import { overviewCards } from './cards-aside.ts';
import { gunlukOzetDegerlendirmesi } from './day-summary.ts';
import { searchHelp } from './help-search.ts';
import { registerOnboardingHandlers } from './onboarding.ts';
import { searchRecords } from './record-finders.ts';
import { genelBakisReport } from './report.ts';

export function registerGenelBakisService(router: Router, { yonetim }: ServiceDeps): void {
  // The `backup` and `fx` cards are made while answering, so they are current even when the
  // records come from the aside.
  router.handle(
    genelbakisOzet,
    (_input, { user }, records: RecordsOverview) => ({
      ...records,
      backup: backupCard(yonetim.backups, sectionAccess(user, 'yonetim').reason),
      fx: fxCard(yonetim.fx),
    }),
    {
      async prepare(input, ctx) {
        // A request that names a company does not ask the aside. It is built here in steps, as is
        // one for which the aside gives no output.
        const aside = namedCompanyOf(input) ? null : await router.readAside(overviewCards, input, ctx);
        return aside?.output ?? withPauses(overviewInSteps(ctx, input), setImmediate);
      },
    },
  );
  router.handle(genelbakisAra, ({ q }, _ctx, records: RecordResult[]) => ({ records, help: searchHelp(q) }), {
    prepare: ({ q }, ctx) => withPauses(searchRecords(ctx, q), setImmediate),
  });
  registerOnboardingHandlers(router);
  offerReports(genelBakisReport);
  registerOzetSaglayici(genelBakisReport.code, gunlukOzetDegerlendirmesi);
}
