/*
 * Lists the recipients of the bulletin and saves them with history. One function both creates and
 * changes a recipient, depending on whether an id is given, and closing one is a change of status
 * that keeps the row.
 */
import { asc } from 'drizzle-orm';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { Db } from '../../connection.ts';
import { findById, type RepoContext, saveWithHistory } from '../../history/save.ts';
import { mevzuatBultenAlicilari } from '../../schema/index.ts';
import { onlyActive, turkishOrder } from '../conditions.ts';

const alici = mevzuatBultenAlicilari;

export type MevzuatBultenAlicisi = typeof alici.$inferSelect;

export const listMevzuatBultenAlicilari = (db: Db, includeClosed = true): MevzuatBultenAlicisi[] =>
  db
    .select()
    .from(alici)
    .where(onlyActive(alici.status, includeClosed))
    .orderBy(turkishOrder(alici.ad), asc(alici.id))
    .all();

export function kaydetMevzuatBultenAlicisi(
  repo: RepoContext,
  {
    id,
    surum,
    ad,
    eposta,
    aktif,
  }: { id?: string; surum?: number; ad: string; eposta: string; aktif: boolean },
  reason: string,
): MevzuatBultenAlicisi {
  const values = { ad, eposta, status: aktif ? ('aktif' as const) : ('kapali' as const) };
  if (!id) return saveWithHistory(alici, values, repo, reason);
  const stored = findById(repo, alici, id);
  if (!stored) throw new ZvError('BULUNAMADI', 'Alıcı kaydı bulunamadı.');
  // `surum` is the version the caller worked from; without it the version just read is used. Only
  // a real switch between 'aktif' and 'kapali' is recorded as 'status'.
  return saveWithHistory(alici, { ...values, id, version: surum ?? stored.version }, repo, reason, {
    action: values.status === stored.status ? 'update' : 'status',
  });
}
