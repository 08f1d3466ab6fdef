// A record saved with its stamps, version and history row, against the bare insert of the same record.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { withTransaction } from '#main/db/connection.ts';
import { saveWithHistory } from '#main/db/history/save.ts';
import { newId, nowIso } from '#main/db/ids.ts';
import { initializeDatabase } from '#main/db/initialize.ts';
import { alerts } from '#main/db/schema/index.ts';
import type { Measurement } from './run.ts';

const ROWS = 20_000;
const ROUNDS = 5;

/** The processor's time, not the clock's: other programs run too. */
function cost(step: () => void): number {
  // Given the earlier reading, cpuUsage returns the difference, in microseconds of the whole
  // process. The unit cancels out in the ratio.
  const start = process.cpuUsage();
  step();
  const { user, system } = process.cpuUsage(start);
  return user + system;
}

export default async function measure(): Promise<Measurement[]> {
  const folder = mkdtempSync(join(tmpdir(), 'zevra-olcum-'));
  const { handle } = initializeDatabase(join(folder, 'a.sqlite'));
  const { db, sqlite } = handle;
  const now = nowIso();
  const userId = newId();
  const repo = { db, userId, username: 'ayse', now };
  const values = (row: number) => ({
    kind: 'vade',
    severity: 'uyari' as const,
    title: `Çek vadesi yaklaşıyor: ${row}`,
    body: 'Çekin vadesi üç gün içinde doluyor; banka hesabındaki bakiyeyi denetleyin.',
    entityTable: 'cheques',
    entityId: userId + row,
  });

  // Prepared once, outside the measured part, so the bare way pays only for running it.
  const insert = sqlite.prepare(
    `INSERT INTO alerts (id, kind, severity, title, body, entity_table, entity_id, version, status, created_at, created_by, updated_at, updated_by)
     VALUES (?, ?, ?, ?, ?, ?, ?, 1, 'acik', ?, ?, ?, ?)`,
  );
  const bare = () => {
    // Object.values follows the order in which the fields are written in values, which must stay
    // that of the columns from kind to entity_id. With the id before them and four stamps after,
    // that fills the eleven placeholders.
    for (let row = 0; row < ROWS; row++)
      insert.run(newId(), ...Object.values(values(row)), now, userId, now, userId);
  };
  const saved = () => {
    for (let row = 0; row < ROWS; row++) saveWithHistory(alerts, values(row), repo);
  };
  const costs = { bare: Number.POSITIVE_INFINITY, saved: Number.POSITIVE_INFINITY };
  // The two ways take turns, so that both meet a table that grows round by round. Each gets one
  // transaction for its 20,000 rows, so the commit weighs little on either.
  for (let round = 0; round < ROUNDS; round++) {
    costs.bare = Math.min(
      costs.bare,
      cost(() => withTransaction(handle, bare)),
    );
    costs.saved = Math.min(
      costs.saved,
      cost(() => withTransaction(handle, saved)),
    );
  }
  // The database must be closed before its folder goes, because Windows doesn't delete a file that
  // is still open.
  handle.close();
  rmSync(folder, { recursive: true });
  return [{ name: 'geçmişli kayıt / yalın ekleme', ratio: costs.saved / costs.bare, goal: 3 }];
}
