/*
 * Answers the status request and the request to open a document's source page, then puts the
 * reports in place. Network access is asked for on each status call because it can change while
 * the program runs.
 */
import { mevzuatDurum, mevzuatKaynakAc } from '#shared/contracts/mevzuat/depo.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { Router } from '../../router/router.ts';
import { kaynakAdresi } from '../depo/document-views.ts';
import type { MevzuatRuntime } from '../runtime.ts';
import { registerEslemeReports } from './reports.ts';
import { mevzuatDurumDto } from './status.ts';

export function registerPanoHandlers(router: Router, { deps, agAcik }: MevzuatRuntime): void {
  router.handle(mevzuatDurum, (_input, { db, nowDate }) => mevzuatDurumDto(db, nowDate, agAcik()));
  router.handle(mevzuatKaynakAc, () => ({ ok: true }) as const, {
    async prepare({ belgeId }) {
      // The caller sends just an id; the address to open is looked up here.
      const address = kaynakAdresi(deps.database.db, belgeId);
      const { openExternal } = deps.yonetim.platform;
      if (!openExternal)
        throw new ZvError(
          'DOGRULAMA',
          'Bu ortamda tarayıcı açılamıyor. Bağlantıyı kopyalayıp tarayıcınızda açın.',
        );
      await openExternal(address);
    },
  });
  registerEslemeReports();
}
