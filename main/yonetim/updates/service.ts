/*
 * Puts the update service behind routes and a daily job that also runs at startup. The check and
 * download routes do their waiting in `prepare` and pass the result through unchanged. The job
 * translates the same results into its own terms: a message, a skip or an error.
 */
import {
  guncellemeCancel,
  guncellemeCheck,
  guncellemeDownload,
  guncellemeInstall,
  guncellemeStatus,
  guncellemeUpdateSettings,
} from '#shared/contracts/yonetim/guncelleme.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { jobSkipped } from '../../jobs/job.ts';
import type { Router } from '../../router/router.ts';
import { UNSUPPORTED, type UpdateCheckResult } from '../../runtime/platform/updater.ts';
import type { ServiceDeps } from '../../service-deps.ts';

const UPDATE_CHECK_INTERVAL_MINUTES = 24 * 60;

export function registerGuncellemeService(
  router: Router,
  { yonetim: { updates, scheduler } }: ServiceDeps,
): void {
  scheduler.register({
    id: 'update.check',
    title: 'Güncelleme denetimi',
    intervalMinutes: UPDATE_CHECK_INTERVAL_MINUTES,
    runAtStartup: true,
    async run() {
      // Stands before the test of the setting, so a failed installation is told even when
      // automatic checks are off.
      updates.tellOfFailure();
      if (!updates.enabled()) return jobSkipped('Otomatik güncelleme kapalı.');
      // A run that isn't an installed program has nothing to update, which is no failure.
      if (!updates.status().supported) return jobSkipped(UNSUPPORTED.message);
      const { status, message } = await updates.check({ manual: false });
      // Only a thrown error makes the run count as failed; returned as a message, it would look
      // like a success.
      if (status === 'hata') throw new ZvError('DOGRULAMA', message);
      // Without an answer nothing was checked.
      return status === 'guncel' || status === 'yeni_surum' ? message : jobSkipped(message);
    },
  });
  const answer = (_input: object, _ctx: object, result: UpdateCheckResult) => result;
  router.handle(guncellemeStatus, () => updates.status());
  router.handle(guncellemeCheck, answer, { prepare: () => updates.check({ manual: true }) });
  router.handle(guncellemeDownload, answer, { prepare: () => updates.download() });
  router.handle(guncellemeCancel, () => {
    updates.cancelDownload();
    return { ok: true } as const;
  });
  router.handle(guncellemeInstall, () => ({ ok: true }) as const, {
    // The handler's ok becomes the answer only if the installation could be started; otherwise
    // this throws in its place.
    async finish(_input, _ctx, output) {
      if (await updates.install()) return output;
      throw new ZvError(
        'DOGRULAMA',
        'İndirilen güncelleme artık kurulamıyor; dosya silinmiş ya da değişmiş olabilir. Yeniden indirin.',
      );
    },
  });
  router.handle(guncellemeUpdateSettings, ({ autoCheck }, { repo }) => {
    updates.setEnabled(repo, autoCheck);
    return updates.status();
  });
}
