// Measures the few figures that matter, each as a ratio to doing the same by hand in the same run.
import { spawnSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';

/** What a measurement gives: how many times the bare way it costs, and the most that we accept. */
export interface Measurement {
  name: string;
  ratio: number;
  goal: number;
}

const wanted = process.argv.slice(2);
const files = readdirSync(import.meta.dirname)
  .filter((file) => file !== 'run.ts' && file.endsWith('.ts'))
  .filter((file) => !wanted.length || wanted.some((word) => file.includes(word)))
  .sort();
const [only, ...others] = files;
// Each in a process of its own: what one leaves in memory would slow the next.
const missed = only && !others.length ? await missedBy(only) : files.filter(failsAlone).length;
process.exitCode = missed ? 1 : 0;

function failsAlone(file: string): boolean {
  const { status } = spawnSync(process.execPath, [import.meta.filename, file], { stdio: 'inherit' });
  return status !== 0;
}

/** How many of its limits are missed. */
async function missedBy(file: string): Promise<number> {
  const { default: measure } = (await import(join(import.meta.dirname, file))) as {
    default: () => Promise<Measurement[]>;
  };
  const measured = await measure();
  for (const { name, ratio, goal } of measured)
    console.log(`${ratio <= goal ? '✓' : '✗'} ${name}: ${ratio.toFixed(2)} (en çok ${goal})`);
  return measured.filter(({ ratio, goal }) => ratio > goal).length;
}
