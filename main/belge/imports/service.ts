/*
 * Ties the operations for wizard drafts and import runs to their handlers on the router; it holds
 * no logic of its own.
 */
import {
  veriAkisiTaslakBul,
  veriAkisiTaslakKapat,
  veriAkisiTaslakSakla,
} from '#shared/contracts/belge/veri-akisi.ts';
import {
  veriAkisiGecmisDenetle,
  veriAkisiIslemAyir,
  veriAkisiIslemBirak,
  veriAkisiIslemIptal,
  veriAkisiIslemKaydet,
  veriAkisiIslemler,
} from '#shared/contracts/belge/veri-akisi-islem.ts';
import type { Router } from '../../router/router.ts';
import { cancelRun, checkHistory, listRuns, recordRun, releaseRun, reserveRun } from './import-runs.ts';
import { closeDraft, findDraft, keepDraft } from './wizard-drafts.ts';

export function registerVeriAkisiService(router: Router): void {
  router.handle(veriAkisiTaslakBul, findDraft);
  router.handle(veriAkisiTaslakSakla, keepDraft);
  router.handle(veriAkisiTaslakKapat, closeDraft);
  router.handle(veriAkisiGecmisDenetle, checkHistory);
  // An import reserves first, then writes its rows and records the run, or releases it when
  // writing fails. Recording without a reservation works too.
  router.handle(veriAkisiIslemAyir, reserveRun);
  router.handle(veriAkisiIslemKaydet, recordRun);
  router.handle(veriAkisiIslemBirak, releaseRun);
  router.handle(veriAkisiIslemler, listRuns);
  router.handle(veriAkisiIslemIptal, cancelRun);
}
