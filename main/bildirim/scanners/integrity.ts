/*
 * Checks the database file at most once in 24 hours and keeps an alert open while the last result
 * lists problems. The two halves share one setting: prepare does the slow asynchronous work and
 * stores the time and the problems, scan reads them back and passes them to toggleAlert. Scans
 * within the day therefore repeat the stored result without reading the file.
 */
import { z } from 'zod';
import { formatDateTime } from '#shared/text/dates.ts';
import { checkFile } from '../../db/check/check-file.ts';
import type { DatabaseHandle, Db } from '../../db/connection.ts';
import { systemContext } from '../../db/history/save.ts';
import { getSetting, putSetting } from '../../db/stores/settings.ts';
import type { AlertScanner } from '../alert-service.ts';
import { toggleAlert } from '../raise.ts';
import { hoursBefore, REMINDED_AFTER_DAYS } from './texts.ts';

/** The check reads the whole file. */
const INTEGRITY_CHECK_INTERVAL_HOURS = 24;
export const INTEGRITY_STATE_KEY = 'notifications.integrity';

const integrityState = z.object({ at: z.iso.datetime(), problems: z.array(z.string()) });

/**
 * Gives undefined for a setting that is absent or malformed, which makes prepare check anew and
 * scan assume no problems.
 */
const lastCheck = (db: Db) => integrityState.safeParse(getSetting(db, INTEGRITY_STATE_KEY)).data;

/** Looks once a day whether the data file is sound. `repair` tells whether it has made a damaged one whole again. */
export const integrityAlertScanner = (
  handle: DatabaseHandle,
  repair: () => Promise<boolean>,
): AlertScanner => ({
  id: 'butunluk',
  title: 'Veri tabanı bütünlük denetimi',
  async prepare(now) {
    const last = lastCheck(handle.db);
    // ISO times in UTC sort as text, so they are compared as strings. A check exactly 24 hours old
    // no longer counts as recent.
    const at = now.toISOString();
    // A check dated in the future was noted while the computer's clock was wrong.
    if (last && last.at <= at && last.at > hoursBefore(now, INTEGRITY_CHECK_INTERVAL_HOURS)) return;
    const found = await checkFile(handle);
    // The repair is tried only when something was found. If it succeeds, an empty list is stored
    // and the next scan closes the alert.
    const problems = found.length && (await repair()) ? [] : found;
    putSetting(systemContext(handle.db, at), INTEGRITY_STATE_KEY, { at, problems }, { history: false });
  },
  scan(repo) {
    const { at, problems } = lastCheck(repo.db) ?? { at: repo.now, problems: [] };
    return toggleAlert(
      repo,
      problems.length > 0,
      {
        kind: 'butunluk',
        entityTable: 'database',
        entityId: 'quick_check',
        severity: 'kritik',
        title: 'Veri tabanı bütünlük denetimi hata buldu',
        body: `${formatDateTime(at)} tarihli bütünlük denetimi ${problems.length} sorun bildirdi (ilki: ${problems[0]}). Yeni kayıt girmeden önce Yönetim > Yedekleme ekranından son doğrulanmış yedeği inceleyin ve gerekirse geri yükleyin; ayrıntı günlük dosyasındadır.`,
        againAfterDays: REMINDED_AFTER_DAYS,
      },
      'Bütünlük denetimi temiz geçti.',
    );
  },
});
