// Reading and recognising a large trial balance, against the spreadsheet library's bare read of the same file.
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { largeTrialBalance } from './parts/large-trial-balance.ts';
import type { Measurement } from './run.ts';

const ROWS = 100_000;
const ROUNDS = 3;
const SCRIPT = join(import.meta.dirname, 'parts', 'read-once.ts');

interface Cost {
  ms: number;
  memory: number;
}

/** Each reading thread starts cold, so each reading has a process of its own. */
const costOf = (path: string, way: 'library' | 'program'): Cost =>
  JSON.parse(execFileSync(process.execPath, [SCRIPT, path, way], { encoding: 'utf8' }));

export default async function measure(): Promise<Measurement[]> {
  const folder = mkdtempSync(join(tmpdir(), 'zevra-olcum-'));
  const path = join(folder, 'mizan.xlsx');
  writeFileSync(path, largeTrialBalance(ROWS));
  const library: Cost[] = [];
  const program: Cost[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    library.push(costOf(path, 'library'));
    program.push(costOf(path, 'program'));
  }
  rmSync(folder, { recursive: true });
  const ratio = (part: keyof Cost) =>
    Math.min(...program.map((cost) => cost[part])) / Math.min(...library.map((cost) => cost[part]));
  return [
    {
      name: '100.000 satırlık mizanı okuma ve tanıma, kütüphanenin yalın okumasına göre',
      ratio: ratio('ms'),
      goal: 1.3,
    },
    { name: 'aynı okumanın belleği, kütüphanenin yalın okumasına göre', ratio: ratio('memory'), goal: 1.1 },
  ];
}
