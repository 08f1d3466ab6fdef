/*
 * Offers the three legislation reports to the registry and registers, under the code of each, the
 * function that makes its executive summary. Reports and summaries are tied together by these
 * codes alone, so a new report needs both steps.
 */
import {
  MEVZUAT_ARA_REPORT_CODE,
  MEVZUAT_GECMIS_REPORT_CODE,
  MEVZUAT_MADDE_REPORT_CODE,
} from '#shared/mevzuat/yerler.ts';
import { sharedDataOf } from '../../db/shared-data.ts';
import { registerOzetSaglayici } from '../../rapor/assessment/providers.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import { maddeOzeti, maddeRaporu } from './article-report.ts';
import { gecmisOzeti, gecmisRaporu } from './history-report.ts';
import { aramaOzeti, aramaRaporu } from './search-report.ts';

export function registerMevzuatAramaReports(): void {
  offerReports(aramaRaporu, maddeRaporu, gecmisRaporu);
  registerOzetSaglayici(MEVZUAT_ARA_REPORT_CODE, ({ params, ctx }) =>
    aramaOzeti(sharedDataOf(ctx.db), params, ctx.now),
  );
  registerOzetSaglayici(MEVZUAT_MADDE_REPORT_CODE, ({ params, ctx }) =>
    maddeOzeti(sharedDataOf(ctx.db), params, ctx.now),
  );
  // This summary takes no time, since nothing it says depends on the present day.
  registerOzetSaglayici(MEVZUAT_GECMIS_REPORT_CODE, ({ params, ctx }) =>
    gecmisOzeti(sharedDataOf(ctx.db), params),
  );
}
