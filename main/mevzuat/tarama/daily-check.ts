/*
 * Runs one scan of the day, from the due check to the job's outcome. An automatic run first asks
 * whether the time has come, while one triggered as 'elle' goes straight on. The sources are read
 * with no transaction open here, and the resulting plan is then stored in a single one. One clock
 * reading serves the due check, the fetch and the stored stamps, so that they agree on the day.
 */
import { localDateIso } from '#shared/dates/iso-date.ts';
import { denetimZamaniGeldiMi, MEVZUAT_DENETIM_DURUM_ADLARI } from '#shared/mevzuat/tarama/denetim.ts';
import { withTransaction } from '../../db/connection.ts';
import { systemContext } from '../../db/history/save.ts';
import { type JobOutcome, type JobTrigger, jobPartial, jobSkipped } from '../../jobs/job.ts';
import type { MevzuatRuntime } from '../runtime.ts';
import { getirTarama } from './fetch.ts';
import { kaydetTarama } from './save.ts';
import { okuAyar, okuTaramaDurumu } from './state.ts';

/** How often the program asks itself whether the day's scan is due. */
export const GUNLUK_DENETIM_ISI = {
  id: 'mevzuat.gunluk-denetim',
  title: 'Günlük mevzuat denetimi',
  intervalMinutes: 30,
  runAtStartup: true,
} as const;

export async function gunlukDenetim(runtime: MevzuatRuntime, trigger: JobTrigger): Promise<JobOutcome> {
  const { database, yonetim, emit, logger } = runtime.deps;
  const now = yonetim.clock();
  const elle = trigger === 'elle';
  const ayar = okuAyar(database.db);
  if (!elle && !denetimZamaniGeldiMi(now, ayar, okuTaramaDurumu(database.db)))
    return jobSkipped(
      ayar.kip === 'kapali'
        ? 'Otomatik denetim kapalı; Mevzuat > Değişiklikler ekranındaki “Şimdi denetle” ile elle taranabilir.'
        : 'Bugünün denetimi için zaman gelmedi ya da bugün zaten denetlendi.',
    );
  const plan = await getirTarama(runtime.istemci, database.db, now, elle, runtime.hataMetni);
  if (plan.atla) return jobSkipped(plan.atla);
  const { durum, tarama } = withTransaction(database, () =>
    kaydetTarama(systemContext(database.db, now.toISOString()), plan, localDateIso(now), {
      emit,
      gunluk: (line) => logger.warn(line),
    }),
  );
  // The attempt is already stored here, so skipping concerns the job's outcome alone. A day whose
  // issue isn't out yet ends as kismen and is reported as partial below.
  if (durum.durum === 'ag_kapali') return jobSkipped(durum.ileti);
  if (tarama.durum === 'hata' || tarama.durum === 'kismen') return jobPartial(tarama.ileti);
  return `${MEVZUAT_DENETIM_DURUM_ADLARI[durum.durum]}: ${durum.ileti} ${tarama.ozelge.ileti}`;
}
