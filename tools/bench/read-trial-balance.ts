// Reading and recognising a large trial balance, against the spreadsheet library's bare read of the same file.
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import * as XLSX from '@e965/xlsx';
import { fromLongWire } from '#shared/wire/worker-wire.ts';
import { builtWorker } from './parts/built-worker.ts';
import { largeTrialBalance } from './parts/large-trial-balance.ts';
import type { Measurement } from './run.ts';

const ROWS = 100_000;
const ROUNDS = 3;

async function timeOf(work: () => unknown): Promise<number> {
  const started = performance.now();
  await work();
  return performance.now() - started;
}

/** The most memory that a process took which read the file and nothing else. */
function peakMemory(path: string, way: 'bare' | 'program'): number {
  const script = join(import.meta.dirname, 'parts', 'read-once.ts');
  return Number(execFileSync(process.execPath, [script, path, way], { encoding: 'utf8' }));
}

export default async function measure(): Promise<Measurement[]> {
  const bytes = largeTrialBalance(ROWS);
  const worker = builtWorker();
  const read = async () => {
    const input = { bytes, fileName: 'mizan.xlsx', hints: {} };
    const { result } = await fromLongWire(await worker.run('parseFile', input), setImmediate);
    if (result?.lines.length !== ROWS) throw new Error(`${result?.lines.length} satır okundu.`);
  };
  const bare: number[] = [];
  const program: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    bare.push(await timeOf(() => XLSX.read(bytes, { dense: true })));
    program.push(await timeOf(read));
  }

  const folder = mkdtempSync(join(tmpdir(), 'zevra-olcum-'));
  const path = join(folder, 'mizan.xlsx');
  writeFileSync(path, bytes);
  const memory = peakMemory(path, 'program') / peakMemory(path, 'bare');
  rmSync(folder, { recursive: true });
  return [
    {
      name: '100.000 satırlık mizanı okuma ve tanıma, kütüphanenin yalın okumasına göre',
      ratio: Math.min(...program) / Math.min(...bare),
      goal: 1.3,
    },
    { name: 'aynı okumanın belleği, kütüphanenin yalın okumasına göre', ratio: memory, goal: 1 },
  ];
}
