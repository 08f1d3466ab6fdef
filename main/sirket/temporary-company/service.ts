/*
 * Connects opening, leaving and asking for the status to the store. The waiting is done in
 * prepare, whose result reaches the handler as its third argument.
 */
import {
  geciciAc,
  geciciBirak,
  geciciDurum,
  type TemporaryCompanyStatus,
} from '#shared/contracts/sirket/gecici.ts';
import { GECICI_DOSYA_SILINEMEDI_MESAJI } from '#shared/contracts/temporary-company.ts';
import type { Router } from '../../router/router.ts';
import type { CloseResult, GeciciStore } from './store.ts';

export function registerGeciciService(router: Router, store: GeciciStore): void {
  router.handle(geciciAc, (_, _ctx, status: TemporaryCompanyStatus) => status, {
    prepare: (_, ctx) => store.open(ctx.requireUser().id),
  });
  // With nothing open, silindi is false and neden null; a reason is given only when files stayed
  // on disk.
  router.handle(
    geciciBirak,
    (_, _ctx, { acikti, dosyaKaldi }: CloseResult) => ({
      silindi: acikti && !dosyaKaldi,
      neden: dosyaKaldi ? GECICI_DOSYA_SILINEMEDI_MESAJI : null,
    }),
    { prepare: () => store.resetAsync('ayrilma') },
  );
  router.handle(geciciDurum, (_, ctx) => store.status(ctx.requireUser().id));
}
