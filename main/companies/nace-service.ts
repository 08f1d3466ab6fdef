/*
 * Answers the request for the sector list with the fixed NACE sections, without reading the
 * database.
 */
import { NACE_REV2_SECTIONS } from '#shared/companies/nace-rev2.ts';
import { sektorNaceListesi } from '#shared/contracts/sektor.ts';
import type { Router } from '../router/router.ts';

export function registerNaceService(router: Router): void {
  router.handle(sektorNaceListesi, () => ({ sections: NACE_REV2_SECTIONS }));
}
