/*
 * Binds the TÜBİTAK request contracts to the functions that answer them and holds no state or rule
 * of its own. The detail and the list are read through the views module, while changes go to the
 * files, records and status modules. The list has a registration of its own, which the full
 * registration calls along with the other handlers. That full registration also announces the
 * support file report and the alert scanner.
 */
import { tkdDosyaKaydet, tkdOranDondur } from '#shared/contracts/tesvik/tubitak/files.ts';
import {
  tkdButceKaydet,
  tkdDonemKaydet,
  tkdDurumDegistir,
  tkdOdemeKaydet,
  tkdTalepKaydet,
  tkdTalepSatiriKaydet,
  tkdTaslakHazirla,
} from '#shared/contracts/tesvik/tubitak/records.ts';
import {
  type TkdDosyalarView,
  tkdDestekKaydiEsitle,
  tkdDosyaDetay,
  tkdDosyalar,
  tkdNakitPlaninaAktar,
} from '#shared/contracts/tesvik/tubitak/views.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { supportFileAlertScanner } from '../dosya/alerts.ts';
import { registerSupportFileReport } from '../dosya/report.ts';
import { freezeRate, saveFile, syncSupportRecord, transferToCashPlan } from './files.ts';
import { draftReport, saveBudgetLine, saveClaim, saveClaimLine, savePayment, savePeriod } from './records.ts';
import { setTkdStatus } from './status.ts';
import { readTkdFile, readTkdFiles } from './views.ts';

/**
 * `readTkdFiles` does the reading in `prepare`, and the handler hands its view back untouched, so
 * a change to the list's content belongs there.
 */
export const registerTkdList = (router: Router): void =>
  router.handle(tkdDosyalar, (_input, _ctx, view: TkdDosyalarView) => view, {
    aside: true,
    prepare: readTkdFiles,
  });

/**
 * Reaches beyond the router it is given: the report registration takes no argument, and the
 * scanner goes to the alerts of `yonetim`.
 */
export function registerTkdHandlers(router: Router, { yonetim }: ServiceDeps): void {
  registerSupportFileReport();
  yonetim.alerts.registerScanner(supportFileAlertScanner);
  registerTkdList(router);
  router.handle(tkdDosyaDetay, readTkdFile);
  router.handle(tkdDosyaKaydet, saveFile);
  router.handle(tkdOranDondur, freezeRate);
  router.handle(tkdButceKaydet, saveBudgetLine);
  router.handle(tkdDonemKaydet, savePeriod);
  router.handle(tkdTaslakHazirla, draftReport);
  router.handle(tkdTalepKaydet, saveClaim);
  router.handle(tkdTalepSatiriKaydet, saveClaimLine);
  router.handle(tkdOdemeKaydet, savePayment);
  router.handle(tkdNakitPlaninaAktar, transferToCashPlan);
  router.handle(tkdDestekKaydiEsitle, syncSupportRecord);
  // One contract serves every kind of record; the `target` in its input picks the checks in
  // status.ts.
  router.handle(tkdDurumDegistir, setTkdStatus);
}
