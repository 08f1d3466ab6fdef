/*
 * Ties the import wizard's three draft contracts to their handlers on the given router; it does no
 * work of its own.
 */
import {
  veriAkisiTaslakBul,
  veriAkisiTaslakKapat,
  veriAkisiTaslakSakla,
} from '#shared/contracts/veri-akisi.ts';
import type { Router } from '../router/router.ts';
import { closeDraft, findDraft, keepDraft } from './wizard-drafts.ts';

export function registerVeriAkisiService(router: Router): void {
  router.handle(veriAkisiTaslakBul, findDraft);
  router.handle(veriAkisiTaslakSakla, keepDraft);
  router.handle(veriAkisiTaslakKapat, closeDraft);
}
