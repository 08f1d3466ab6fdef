import type { DatabaseHandle, Db } from '../../db/connection.ts';
import { systemContext } from '../../db/history/save.ts';
import { nowIso } from '../../db/ids.ts';
import { getSetting, putSetting } from '../../db/stores/settings.ts';
import type { Logger } from '../../runtime/log/logger.ts';

const LOCKED_KEY = 'session.locked.state';

/** Whether the last session was locked when the program ended: who starts it again mustn't get past the lock. */
export const endedLocked = (db: Db): boolean => getSetting(db, LOCKED_KEY) === true;

/** Keeps on the disk whether the session is locked, since a program can end without notice. */
export function noteLock({ db }: DatabaseHandle, locked: boolean, logger: Logger): void {
  if (endedLocked(db) === locked) return;
  try {
    putSetting(systemContext(db, nowIso()), LOCKED_KEY, locked, { history: false });
  } catch (error) {
    logger.warn('Oturum kilidi kaydedilemedi.', error);
  }
}
