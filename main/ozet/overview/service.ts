import { setImmediate } from 'node:timers/promises';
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
import { buildOzet, type RecordsOverview } from './build.ts';
import { backupCard, fxCard } from './cards/system.ts';
import { overviewCards } from './cards-aside.ts';
import { gunlukOzetDegerlendirmesi } from './day-summary.ts';
import { searchHelp } from './help-search.ts';
import { registerOnboardingHandlers } from './onboarding.ts';
import { searchRecords } from './record-finders.ts';
import { genelBakisReport } from './report.ts';

export function registerGenelBakisService(router: Router, { yonetim }: ServiceDeps): void {
  router.handle(
    genelbakisOzet,
    (input, ctx, aside: { output: RecordsOverview } | null) => ({
      ...(aside?.output ?? buildOzet(ctx, input)),
      backup: backupCard(yonetim.backups),
      fx: fxCard(yonetim.fx),
    }),
    {
      prepare: async (input, ctx) =>
        namedCompanyOf(input) ? null : router.readAside(overviewCards, input, ctx),
    },
  );
  router.handle(genelbakisAra, ({ q }, _ctx, records: RecordResult[]) => ({ records, help: searchHelp(q) }), {
    prepare: ({ q }, ctx) => withPauses(searchRecords(ctx, q), setImmediate),
  });
  registerOnboardingHandlers(router);
  offerReports(genelBakisReport);
  registerOzetSaglayici(genelBakisReport.code, gunlukOzetDegerlendirmesi);
}
