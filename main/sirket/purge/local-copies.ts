import { ZvError } from '#shared/errors/zv-error.ts';
import type { Router } from '../../router/router.ts';

/** Drops a database from the program's own LocalDB, its files included. */
export type DropLocalCopy = (databaseName: string) => Promise<void>;

const registered = new WeakMap<Router, DropLocalCopy>();

/** Whoever restores accounting programs' backups to LocalDB can also remove them. */
export const registerLocalCopyDropper = (router: Router, drop: DropLocalCopy) =>
  void registered.set(router, drop);

export async function dropLocalCopy(router: Router, databaseName: string): Promise<void> {
  const drop = registered.get(router);
  if (!drop) throw new ZvError('DOGRULAMA', 'Veri kaynakları hizmeti hazır değil.');
  await drop(databaseName);
}
