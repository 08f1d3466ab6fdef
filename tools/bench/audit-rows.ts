// Starting with a long audit trail against starting with none: the trail may only cost when someone looks at it.
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type AuditEntry, appendAudit } from '#main/db/audit/log.ts';
import { withTransaction } from '#main/db/connection.ts';
import { newId, nowIso } from '#main/db/ids.ts';
import { initializeDatabase } from '#main/db/initialize.ts';
import type { Measurement } from './run.ts';

const ROWS = 100_000;
const ROUNDS = 15;

interface Cost {
  /** Microseconds of the processor. */
  time: number;
  /**
   * The peak of the whole process in kilobytes. A peak never sinks again, which is why each start
   * needs a process of its own.
   */
  memory: number;
}

const entry = (): AuditEntry => ({
  at: nowIso(),
  userId: 'ayse',
  username: 'ayse',
  action: 'companies.update',
  entityTable: 'companies',
  entityId: newId(),
  after: { alanlar: ['name', 'taxNo', 'city'] },
});

/** What the start does with the data file until a user is signed in, in a process of its own. */
function start(file: string): Cost {
  // The processor time counts from here, so loading the modules is left out of it; the memory peak
  // includes them.
  const before = process.cpuUsage();
  const { handle } = initializeDatabase(file);
  withTransaction(handle, () => appendAudit(handle.db, entry()));
  handle.close();
  const { user, system } = process.cpuUsage(before);
  return { time: user + system, memory: process.resourceUsage().maxRSS };
}

/**
 * Runs this same module as a program and reads its output as JSON, so a start may print nothing
 * else. The smallest time and the smallest memory are taken separately and may come from different
 * rounds.
 */
function cheapestStart(file: string): Cost {
  const costs = Array.from(
    { length: ROUNDS },
    (): Cost =>
      JSON.parse(execFileSync(process.execPath, [import.meta.filename, file], { encoding: 'utf8' })),
  );
  return {
    time: Math.min(...costs.map(({ time }) => time)),
    memory: Math.min(...costs.map(({ memory }) => memory)),
  };
}

function fill(file: string, rows: number): void {
  const { handle } = initializeDatabase(file);
  // A single transaction, as 100.000 separate commits would take far longer.
  withTransaction(handle, () => {
    for (let row = 0; row < rows; row++) appendAudit(handle.db, entry());
  });
  handle.close();
}

export default async function measure(): Promise<Measurement[]> {
  const folder = mkdtempSync(join(tmpdir(), 'zevra-olcum-'));
  // The order of the two sizes decides which result is `none` and which is `many`. Each file is
  // filled in this process and closed before the children open it.
  const [none, many] = [0, ROWS].map((rows) => {
    const file = join(folder, `${rows}.sqlite`);
    fill(file, rows);
    return cheapestStart(file);
  });
  rmSync(folder, { recursive: true });
  if (!none || !many) throw new Error('Ölçülecek iki dosya gerekir.');
  return [
    { name: 'uzun denetim iziyle açılış süresi', ratio: many.time / none.time, goal: 1.2 },
    { name: 'uzun denetim iziyle bellek', ratio: many.memory / none.memory, goal: 1.2 },
  ];
}

// True only in the child that `cheapestStart` launches with the file's path. When the module is
// imported for `measure`, nothing is started or printed.
if (import.meta.main) console.log(JSON.stringify(start(process.argv[2] ?? '')));
