/*
 * Answers the data health contract with a matrix built for the caller's scope: undefined when it
 * covers all, else a copy of its ids.
 */
import { veriSagligiMatris } from '#shared/contracts/veri-sagligi.ts';
import type { Router } from '../router/router.ts';
import { veriSagligiMatrisi } from './matrix.ts';

export function registerVeriSagligiService(router: Router): void {
  router.handle(veriSagligiMatris, ({ companyId, includeArchived }, { db, scope, now }) => ({
    sirketler: veriSagligiMatrisi(db, scope.all ? undefined : [...scope.ids], { includeArchived, companyId }),
    olusturuldu: now,
  }));
}
