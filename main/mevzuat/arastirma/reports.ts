/*
 * Registers the research, ruling and bulletin reports, and for each of them a summary provider
 * under its report code. Both calls are needed for a report: the first offers the document, the
 * second its summary.
 */
import {
  MEVZUAT_ARASTIRMA_REPORT_CODE,
  MEVZUAT_BULTEN_REPORT_CODE,
  MEVZUAT_OZELGE_REPORT_CODE,
} from '#shared/mevzuat/yerler.ts';
import { registerOzetSaglayici } from '../../rapor/assessment/providers.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import { bultenOzeti, bultenRaporu } from '../bulten/report.ts';
import { arastirmaOzeti, arastirmaRaporu } from './research-report.ts';
import { ozelgeOzeti, ozelgeRaporu } from './rulings-report.ts';

export function registerArastirmaReports(): void {
  offerReports(arastirmaRaporu, ozelgeRaporu, bultenRaporu);
  registerOzetSaglayici(MEVZUAT_ARASTIRMA_REPORT_CODE, arastirmaOzeti);
  registerOzetSaglayici(MEVZUAT_OZELGE_REPORT_CODE, ozelgeOzeti);
  registerOzetSaglayici(MEVZUAT_BULTEN_REPORT_CODE, bultenOzeti);
}
