/*
 * Connects the investment incentives with the rest of the program when the service is registered.
 * Other parts take what they need through slots and registries that are filled here: the tax
 * tools, the payroll's question about the new decree, the alerts and the reports. The handlers of
 * certificates, permits, the contribution ledger and the lifecycle all go onto the same router.
 */
import { TESVIK_LIFECYCLE_REPORT_CODE } from '#shared/tesvik/veri/report-code.ts';
import { isOfNewDecree } from '../../bordro/sgk/investment-support.ts';
import { registerOzetSaglayici } from '../../rapor/assessment/providers.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { incentiveTools } from '../../vergi/araclar/incentive-tools.ts';
import { yatirimciIndirimi } from '../girisim/year-deduction.ts';
import { patentIstisnasi } from '../girisim/year-exemption.ts';
import { hizmetIhracatiIndirimi } from '../ihracat/service-view.ts';
import { teknokentIstisnasi, teknokentZarari } from '../teknokent/exemption/year-exemption.ts';
import { tesvikAlertScanner } from './alerts.ts';
import { registerCertificateHandlers } from './certificates.ts';
import { registerDiibHandlers } from './diib.ts';
import { registerLedgerHandlers } from './katki/handlers.ts';
import { acikIndirimler } from './katki/open-reliefs.ts';
import { indirimliKvHesapla, tesvik } from './katki/tax-tools.ts';
import { kesinArgeIndirimi, yilinKatkisi } from './katki/year-results.ts';
import { hasNewDecreeOnly } from './premium-support.ts';
import { lifecycleEvaluation, lifecycleReport } from './report.ts';
import { registerLifecycleHandlers } from './yasam/handlers.ts';

export function registerTesvikService(router: Router, { yonetim }: ServiceDeps): void {
  // Each name here is what the tax tools call it by. Two are renamed or shared from other
  // incentive folders, so a function can change its home without its callers noticing.
  incentiveTools.provide({
    tesvik,
    indirimliKv: indirimliKvHesapla,
    acikIndirimler,
    hizmetIhracatiIndirimi,
    kesinArgeIndirimi,
    patentIstisnasi,
    teknokentIstisnasi,
    teknokentZarari,
    yatirimciIndirimi,
    yilinKatkisi,
  });
  isOfNewDecree.provide(hasNewDecreeOnly);
  registerCertificateHandlers(router);
  registerDiibHandlers(router);
  registerLedgerHandlers(router);
  registerLifecycleHandlers(router);
  yonetim.alerts.registerScanner(tesvikAlertScanner);
  offerReports(lifecycleReport);
  // The summary is found by the report's shared code, so the code has to stay the one that belongs
  // to lifecycleReport.
  registerOzetSaglayici(TESVIK_LIFECYCLE_REPORT_CODE, lifecycleEvaluation);
}
