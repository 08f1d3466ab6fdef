/*
 * Binds each VAT exemption contract to the function that answers it, so a new operation needs both
 * its contract and a line here. The context contract comes from the operations shared by the
 * exemption families, yet is bound here.
 */
import {
  istisnaKdvDegerlendir,
  istisnaKdvKaydet,
  istisnaKdvKayitlari,
  istisnaKdvMakineKaydet,
} from '#shared/contracts/tesvik/istisna/kdv.ts';
import { istisnaBaglam } from '#shared/contracts/tesvik/istisna/operations.ts';
import type { Router } from '../../../router/router.ts';
import { exemptionContext } from '../context.ts';
import { saveMachine } from './machines.ts';
import { evaluateRun, listRuns, saveRun } from './runs.ts';

export function registerKdvHandlers(router: Router): void {
  router.handle(istisnaBaglam, exemptionContext);
  router.handle(istisnaKdvDegerlendir, evaluateRun);
  router.handle(istisnaKdvKaydet, saveRun);
  router.handle(istisnaKdvMakineKaydet, saveMachine);
  router.handle(istisnaKdvKayitlari, listRuns);
}
