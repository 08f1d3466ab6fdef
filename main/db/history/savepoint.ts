import { sql } from 'drizzle-orm';
import type { Db } from '../connection.ts';

export type SavepointResult<T> = { ok: true; value: T } | { ok: false; error: unknown };

/** Runs an optional step of the open transaction: when it fails, only its own writes are undone. */
export function savepointIcinde<T>(db: Db, name: string, step: () => T): SavepointResult<T> {
  if (!/^[a-z_]+$/.test(name)) throw new Error('Geçersiz savepoint adı.');
  const send = (command: string) => db.run(sql.raw(`${command} ${name}`));
  send('SAVEPOINT');
  try {
    const value = step();
    send('RELEASE');
    return { ok: true, value };
  } catch (error) {
    db.statements.takeBackTo(name);
    send('RELEASE');
    return { ok: false, error };
  }
}
