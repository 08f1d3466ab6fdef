/*
 * Connects the health matrix, the data centre and the picking of documents to their routes.
 */
import { veriMerkeziDurum } from '#shared/contracts/kaynak/veri-merkezi.ts';
import { veriSagligiMatris } from '#shared/contracts/kaynak/veri-sagligi.ts';
import { companyIdsEvenArchived } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { buildVeriMerkezi } from './centre/build.ts';
import { registerVeriBelgeHandlers } from './document/handlers.ts';
import { veriSagligiMatrisi } from './matrix.ts';

export function registerVeriSagligiService(router: Router, deps: ServiceDeps): void {
  // The caller's scope always goes along with the requested companyId, so the request alone can't
  // widen what is shown.
  router.handle(veriSagligiMatris, ({ companyId, includeArchived }, { db, scope, now }) => ({
    sirketler: veriSagligiMatrisi(db, companyIdsEvenArchived({ scope }), { includeArchived, companyId }),
    olusturuldu: now,
  }));
  router.handle(veriMerkeziDurum, (input, ctx) => buildVeriMerkezi(ctx, input));
  // Also replaces deps.pickFile; code that copied the function before this call keeps the
  // unwrapped one.
  registerVeriBelgeHandlers(router, deps);
}
