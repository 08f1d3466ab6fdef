/*
 * Connects the KOSGEB contracts to the functions that answer them, so a router that has been
 * through it can list, show, save, move to the cash plan and archive.
 */
import {
  kosDestekSatiriKaydet,
  kosDosyaKaydet,
  kosDurumDegistir,
  kosKrediKaydet,
} from '#shared/contracts/tesvik/kosgeb/records.ts';
import {
  type KosDosyalarView,
  kosDestekKaydiEsitle,
  kosDosyaDetay,
  kosDosyalar,
  kosNakitPlaninaAktar,
} from '#shared/contracts/tesvik/kosgeb/views.ts';
import type { Router } from '../../router/router.ts';
import { saveCredit, saveFile, saveSupportLine } from './records.ts';
import { setKosStatus } from './status.ts';
import { syncSupportLine, transferToCashPlan } from './transfers.ts';
import { readKosFile, readKosFiles } from './views.ts';

export function registerKosHandlers(router: Router): void {
  // The answer is already built by readKosFiles in the prepare step; the handler returns that view
  // untouched, whatever the input and context say.
  router.handle(kosDosyalar, (_input, _ctx, view: KosDosyalarView) => view, {
    aside: true,
    prepare: readKosFiles,
  });
  router.handle(kosDosyaDetay, readKosFile);
  router.handle(kosDosyaKaydet, saveFile);
  router.handle(kosKrediKaydet, saveCredit);
  router.handle(kosDestekSatiriKaydet, saveSupportLine);
  router.handle(kosNakitPlaninaAktar, transferToCashPlan);
  router.handle(kosDestekKaydiEsitle, syncSupportLine);
  router.handle(kosDurumDegistir, setKosStatus);
}
