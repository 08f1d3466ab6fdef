/*
 * Sets up the `uyum` part of the application: reference data first, then the request handlers on
 * the shared router, then the alert scanners. Nothing is returned. What lasts is held by the
 * router and by the `yonetim` object from the deps, which gets both the feed and the scanners.
 */
import { legalValueAlertScanner } from '../bildirim/scanners/legal-values.ts';
import { parameterFeedAlertScanner } from '../parametre/feed/alerts.ts';
import { registerFeedHandlers } from '../parametre/feed/service.ts';
import { registerParameterHandlers } from '../parametre/ledger/service.ts';
import { registerPackageHandlers } from '../parametre/packages/service.ts';
import { seedWhenChanged } from '../parametre/seed.ts';
import type { Router } from '../router/router.ts';
import { fillReferenceData } from '../runtime/reference-data.ts';
import type { ServiceDeps } from '../service-deps.ts';
import { registerIcsHandlers } from '../takvim/calendar/ics-export.ts';
import { registerCalendarHandlers } from '../takvim/calendar/service.ts';
import { capitalAlertScanner } from './compliance/minimum-capital.ts';
import { registerComplianceHandlers } from './compliance/service.ts';
import { registerRelatedPartyHandlers } from './related-parties/service.ts';

/** The legal values, and the operations of the namespace `uyum`. */
export function registerUyumService(router: Router, deps: ServiceDeps): void {
  const { database, yonetim } = deps;
  // The callback adds the database, while the moment and the `restored` flag come from
  // `fillReferenceData`.
  fillReferenceData(deps, (now, restored) => seedWhenChanged(database, now, restored));
  registerComplianceHandlers(router);
  registerParameterHandlers(router);
  registerRelatedPartyHandlers(router);
  registerCalendarHandlers(router, deps);
  registerIcsHandlers(router, deps);
  registerPackageHandlers(router, deps);
  // The return value is kept here, which makes the feed reachable for code that holds the deps but
  // not the router.
  yonetim.paramsFeed = registerFeedHandlers(router, deps);
  yonetim.alerts.registerScanner(parameterFeedAlertScanner);
  yonetim.alerts.registerScanner(legalValueAlertScanner());
  yonetim.alerts.registerScanner(capitalAlertScanner(database));
}
