import { genelbakisAra, genelbakisOzet, namedCompanyOf } from '#shared/contracts/ozet/genelbakis.ts';
import { registerOzetSaglayici } from '../../rapor/assessment/providers.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { buildOzet } from './build.ts';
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
    (input, ctx, aside) => ({
      ...(aside?.output ?? buildOzet(ctx, input)),
      backup: backupCard(yonetim.backups),
      fx: fxCard(yonetim.fx),
    }),
    {
      prepare: async (input, ctx) =>
        namedCompanyOf(input) ? null : router.readAside(overviewCards, input, ctx),
    },
  );
  router.handle(genelbakisAra, ({ q }, ctx) => ({
    records: searchRecords(ctx, q),
    help: searchHelp(q),
  }));
  registerOnboardingHandlers(router);
  offerReports(genelBakisReport);
  registerOzetSaglayici(genelBakisReport.code, gunlukOzetDegerlendirmesi);
}
