import { and, asc, desc, eq, isNotNull, isNull, lt, lte, ne, or } from 'drizzle-orm';
import type { BackupKind, KeyWrapName } from '#shared/yedek/kinds.ts';
import type { Db } from '../../connection.ts';
import { newId } from '../../ids.ts';
import { backupLog } from '../../schema/index.ts';
import { inList, ofKinds, same } from '../conditions.ts';

export type BackupLogRow = typeof backupLog.$inferSelect;

export const insertBackupLog = (db: Db, row: Omit<typeof backupLog.$inferInsert, 'id'>): BackupLogRow =>
  db
    .insert(backupLog)
    .values({ ...row, id: newId() })
    .returning()
    .get();

/** The newest rows first; up to a time when one is given, since a row of the future was noted under a wrong clock. */
export const listBackupLogs = (db: Db, limit: number, until?: string): BackupLogRow[] =>
  db
    .select()
    .from(backupLog)
    .where(until ? lte(backupLog.at, until) : undefined)
    .orderBy(desc(backupLog.at), desc(backupLog.id))
    .limit(limit)
    .all();

/** The newest of those whose file the program hasn't removed. */
export const listKeptBackups = (db: Db, limit: number): BackupLogRow[] =>
  db
    .select()
    .from(backupLog)
    .where(
      and(
        eq(backupLog.status, 'tamam'),
        ne(backupLog.kind, 'geri_yukleme'),
        isNotNull(backupLog.path),
        isNull(backupLog.fileRemovedAt),
      ),
    )
    .orderBy(desc(backupLog.at), desc(backupLog.id))
    .limit(limit)
    .all();

export const getBackupLog = (db: Db, id: string): BackupLogRow | undefined =>
  db.select().from(backupLog).where(eq(backupLog.id, id)).get();

/** The newest backup that succeeded, among those of the given kinds, up to that time and opened by that key. */
export const lastSuccessfulBackup = (
  db: Db,
  {
    kinds = [],
    until,
    keyWrap,
  }: { kinds?: readonly BackupKind[]; until?: string; keyWrap?: KeyWrapName } = {},
): BackupLogRow | undefined =>
  db
    .select()
    .from(backupLog)
    .where(
      and(
        eq(backupLog.status, 'tamam'),
        ne(backupLog.kind, 'geri_yukleme'),
        ofKinds(backupLog.kind, kinds),
        until ? lte(backupLog.at, until) : undefined,
        same(backupLog.keyWrap, keyWrap),
      ),
    )
    .orderBy(desc(backupLog.at), desc(backupLog.id))
    .limit(1)
    .get();

export const markDataUnchanged = (db: Db, id: string, at: string): void => {
  db.update(backupLog).set({ unchangedAt: at }).where(eq(backupLog.id, id)).run();
};

export const oldestBackupLog = (db: Db): BackupLogRow | undefined =>
  db.select().from(backupLog).orderBy(asc(backupLog.at), asc(backupLog.id)).limit(1).get();

export const markBackupFilesRemoved = (db: Db, paths: readonly string[], at: string): void => {
  db.update(backupLog).set({ fileRemovedAt: at }).where(inList(backupLog.path, paths)).run();
};

/** Removes old rows that lead to no file any more and tells how many there were. */
export const pruneBackupLog = (db: Db, before: string): number =>
  Number(
    db
      .delete(backupLog)
      .where(
        and(lt(backupLog.at, before), or(eq(backupLog.status, 'hata'), isNotNull(backupLog.fileRemovedAt))),
      )
      .run().changes,
  );
