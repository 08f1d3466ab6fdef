/*
 * Offers three reports to the report registry and registers, for each report code, a function that
 * builds its executive summary. Data and time come from the context of each request, so a summary
 * is computed when it is asked for, not at registration.
 */
import {
  MEVZUAT_ESLEME_REPORT_CODE,
  MEVZUAT_IZLEME_REPORT_CODE,
  MEVZUAT_REPORT_CODE,
} from '#shared/mevzuat/yerler.ts';
import { sharedDataOf } from '../../db/shared-data.ts';
import { registerOzetSaglayici } from '../../rapor/assessment/providers.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import { eslemeOzeti, eslemeRaporu } from './mapping-report.ts';
import { depoDurumu, depoRaporu, mevzuatOzeti } from './store-report.ts';
import { izlemeOzeti, izlemeRaporu } from './watch-report.ts';

export function registerEslemeReports(): void {
  offerReports(depoRaporu, eslemeRaporu, izlemeRaporu);
  registerOzetSaglayici(MEVZUAT_REPORT_CODE, ({ ctx }) => mevzuatOzeti(depoDurumu(ctx), ctx.now));
  registerOzetSaglayici(MEVZUAT_ESLEME_REPORT_CODE, ({ ctx }) => eslemeOzeti(sharedDataOf(ctx.db), ctx.now));
  registerOzetSaglayici(MEVZUAT_IZLEME_REPORT_CODE, ({ ctx }) => izlemeOzeti(sharedDataOf(ctx.db), ctx.now));
}
