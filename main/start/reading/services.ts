/*
 * Binds the handlers of a fixed set of services to one router. The caller makes the router and
 * hands it in; every call here passes that same object on, and nothing is kept or returned. The
 * calls run one after another and nothing is awaited, so an exception in one of them reaches the
 * caller at once and leaves the services after it unbound.
 */
import { registerProductService } from '../../banka/products/service.ts';
import { registerCostService } from '../../banka/records/costs.ts';
import { registerOfferService } from '../../banka/records/offers.ts';
import { registerAnalysisService } from '../../banka/risk/service.ts';
import { registerCustomerHandlers } from '../../musteri/dosya/customers.ts';
import { registerApprovalService } from '../../nakit/payments/approvals.ts';
import { registerViewService } from '../../nakit/views/service.ts';
import { registerPlanService } from '../../nakitplan/plan/service.ts';
import { registerSnapshotService } from '../../nakitplan/plan/snapshots.ts';
import { registerOverviewCards } from '../../ozet/overview/cards-aside.ts';
import type { Router } from '../../router/router.ts';
import { registerOfisViews } from '../../takvim/ofis/service.ts';
import { registerArgeCenters } from '../../tesvik/arge/service.ts';
import { registerGirisOverview } from '../../tesvik/girisim/service.ts';
import { registerKosHandlers } from '../../tesvik/kosgeb/service.ts';
import { registerTkdList } from '../../tesvik/tubitak/service.ts';
import { registerYmmService } from '../../uyum/ymm/service.ts';

/** The services whose reads of all companies are marked `aside`. They get no more than the router. */
export function registerReadingServices(router: Router): void {
  registerProductService(router);
  registerOfferService(router);
  registerCostService(router);
  registerAnalysisService(router);
  registerCustomerHandlers(router);
  registerApprovalService(router);
  registerViewService(router);
  registerPlanService(router);
  registerSnapshotService(router);
  registerOfisViews(router);
  registerArgeCenters(router);
  registerGirisOverview(router);
  registerKosHandlers(router);
  registerTkdList(router);
  // The version stands only in what is written.
  registerYmmService(router, '');
  // startCore in tasks.ts binds these cards as well, to the router of the reading thread's own
  // core, right after that core has loaded its services.
  registerOverviewCards(router);
}
