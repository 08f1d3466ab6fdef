import type { DatabaseHandle, Db } from '../../db/connection.ts';
import { systemContext } from '../../db/history/save.ts';
import { nowIso } from '../../db/ids.ts';
import { getSetting, putSetting } from '../../db/stores/settings.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Logger } from '../../runtime/log/logger.ts';

const LOCKED_KEY = 'session.locked.state';

const endedLocked = (db: Db): boolean => getSetting(db, LOCKED_KEY) === true;

/**
 * Locks the session that a remembered computer is about to open, if the last one was locked when the program ended:
 * who starts it again mustn't get past the lock. Tells whether it did.
 */
export function lockAsBefore({ db, sessions, afterCommit }: HandlerContext): boolean {
  const locked = endedLocked(db);
  if (locked) afterCommit(() => sessions.lock());
  return locked;
}

/** Keeps on the disk whether the session is locked, since a program can end without notice. */
export function noteLock({ db }: DatabaseHandle, locked: boolean, logger: Logger): void {
  if (endedLocked(db) === locked) return;
  try {
    putSetting(systemContext(db, nowIso()), LOCKED_KEY, locked, { history: false });
  } catch (error) {
    logger.warn('Oturum kilidi kaydedilemedi.', error);
  }
}
