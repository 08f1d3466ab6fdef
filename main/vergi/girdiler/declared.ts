/*
 * Gives the tax tools one typed handle on functions that read tax records. The imports are types
 * only and vanish at run time, so loading this module doesn't pull in the record modules.
 */
import type {
  beyanEdilenKdv,
  beyanEdilenKdvDevri,
  changedBeforeGap,
} from '../../beyanname/records/carried-vat.ts';
import type { beyanEdilenZarar } from '../../beyanname/records/past-losses.ts';
import type {
  beyanEdilenGeciciVergi,
  bookedGeciciVergi,
  oncekiGeciciVergi,
} from '../../beyanname/records/provisional-tax.ts';
import type { reducedRateRefund } from '../../beyanname/records/reduced-rate-refund.ts';
import { provided } from '../../runtime/provided.ts';

/** What the company's filed returns hold for a tax tool. */
export const declaredTaxes = provided<{
  /**
   * Each signature is taken by typeof, so a change to the function reaches the callers here
   * through the type checker.
   */
  gecici: typeof beyanEdilenGeciciVergi;
  oncekiGecici: typeof oncekiGeciciVergi;
  defterdekiGecici: typeof bookedGeciciVergi;
  zarar: typeof beyanEdilenZarar;
  kdv: typeof beyanEdilenKdv;
  kdvDevri: typeof beyanEdilenKdvDevri;
  yillikKdvIadesi: typeof reducedRateRefund;
  kdvBosluktanOnce: typeof changedBeforeGap;
}>('beyan edilen vergiler');
