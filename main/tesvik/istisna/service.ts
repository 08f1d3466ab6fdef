/*
 * Joins the exemption families to the rest of the application: their operations go to the router,
 * the customs scanner to the alerts, and the report to the registry together with a provider for
 * its summary. The change of status is bound once here, because it serves the records of all
 * families.
 */
import { istisnaDurumDegistir } from '#shared/contracts/tesvik/istisna/operations.ts';
import {
  EXEMPTION_FAMILY_LABELS,
  EXEMPTION_FAMILY_PATHS,
  ISTISNA_REPORT_CODE,
} from '#shared/tesvik/istisna/catalogue.ts';
import { belgedenOzet } from '../../rapor/assessment/document-summary.ts';
import { sonrakiAdimYolu } from '../../rapor/assessment/next-steps.ts';
import { registerOzetSaglayici } from '../../rapor/assessment/providers.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { registerDamgaHandlers } from './damga/service.ts';
import { gumrukAlertScanner } from './gumruk/alerts.ts';
import { registerGumrukHandlers } from './gumruk/service.ts';
import { registerKdvHandlers } from './kdv/service.ts';
import { exemptionReport, familyOf } from './report.ts';
import { setExemptionStatus } from './status.ts';

export function registerIstisnaService(router: Router, { yonetim }: ServiceDeps): void {
  registerKdvHandlers(router);
  registerDamgaHandlers(router);
  registerGumrukHandlers(router);
  router.handle(istisnaDurumDegistir, setExemptionStatus);
  yonetim.alerts.registerScanner(gumrukAlertScanner);
  offerReports(exemptionReport);
  registerOzetSaglayici(ISTISNA_REPORT_CODE, (input) => {
    // Read by the function that the report itself uses, so the summary speaks of the same family
    // as the document for the same parameters.
    const family = familyOf(input.params);
    // A summary has one route to offer. Without a chosen family it leads to the VAT page, while
    // its subject still names all three.
    const rota = EXEMPTION_FAMILY_PATHS[family ?? 'kdv'];
    return belgedenOzet(
      {
        kod: ISTISNA_REPORT_CODE,
        konu: family ? EXEMPTION_FAMILY_LABELS[family] : 'KDV, damga / harç ve gümrük istisnaları',
        rota,
        dayanak: [
          'Kayıtlı istisna sonuçları, makine izleme kayıtları, gümrük dosyaları ve kullanılan yasal parametre sürümleri',
        ],
        yol: ({ document }) => sonrakiAdimYolu(document, rota),
      },
      input,
    );
  });
}
