import { veriSagligiMatris } from '#shared/contracts/kaynak/veri-sagligi.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { registerVeriBelgeHandlers } from './document/handlers.ts';
import { veriSagligiMatrisi } from './matrix.ts';

export function registerVeriSagligiService(router: Router, deps: ServiceDeps): void {
  router.handle(veriSagligiMatris, ({ companyId, includeArchived }, { db, scope, now }) => ({
    sirketler: veriSagligiMatrisi(db, scope.all ? undefined : [...scope.ids], { includeArchived, companyId }),
    olusturuldu: now,
  }));
  registerVeriBelgeHandlers(router, deps);
}
