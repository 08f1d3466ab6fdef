import { closeSync, openSync, writeSync } from 'node:fs';
import type { DatabaseHandle } from '../db/connection.ts';

const PAGE = 4096;

/** Empties the first page of a table or an index, as a failing disk does. */
export function damageTree({ sqlite, file }: DatabaseHandle, name: string): void {
  const page = sqlite.prepare('SELECT rootpage FROM sqlite_master WHERE name = ?').get(name)?.rootpage;
  sqlite.exec('PRAGMA wal_checkpoint(TRUNCATE)');
  const descriptor = openSync(file, 'r+');
  writeSync(descriptor, Buffer.alloc(PAGE), 0, PAGE, (Number(page) - 1) * PAGE);
  closeSync(descriptor);
  // Else the connection goes on with the page that it remembers.
  sqlite.exec('PRAGMA shrink_memory');
}
