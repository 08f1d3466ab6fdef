import { istisnaDurumDegistir } from '#shared/contracts/tesvik/istisna/operations.ts';
import { ISTISNA_REPORT_CODE, KDV_ISTISNA_PATH } from '#shared/tesvik/istisna/catalogue.ts';
import { registerBelgeOzeti } from '../../rapor/assessment/document-summary.ts';
import { sonrakiAdimYolu } from '../../rapor/assessment/next-steps.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { registerDamgaHandlers } from './damga/service.ts';
import { gumrukAlertScanner } from './gumruk/alerts.ts';
import { registerGumrukHandlers } from './gumruk/service.ts';
import { registerKdvHandlers } from './kdv/service.ts';
import { exemptionReport } from './report.ts';
import { setExemptionStatus } from './status.ts';

export function registerIstisnaService(router: Router, { yonetim }: ServiceDeps): void {
  registerKdvHandlers(router);
  registerDamgaHandlers(router);
  registerGumrukHandlers(router);
  router.handle(istisnaDurumDegistir, setExemptionStatus);
  yonetim.alerts.registerScanner(gumrukAlertScanner);
  offerReports(exemptionReport);
  registerBelgeOzeti({
    kod: ISTISNA_REPORT_CODE,
    konu: 'KDV, damga / harç ve gümrük istisnaları',
    rota: KDV_ISTISNA_PATH,
    dayanak: [
      'Kayıtlı istisna sonuçları, makine izleme kayıtları, gümrük dosyaları ve kullanılan yasal parametre sürümleri',
    ],
    yol: ({ document }) => sonrakiAdimYolu(document, KDV_ISTISNA_PATH),
  });
}
