// Measures the few figures that matter, each as a ratio to doing the same by hand in the same run.
import { readdirSync } from 'node:fs';
import { join } from 'node:path';

/** What a measurement gives: how many times the bare way it costs, and the most that we accept. */
export interface Measurement {
  name: string;
  ratio: number;
  goal: number;
}

const wanted = process.argv.slice(2);
const files = readdirSync(import.meta.dirname).filter((file) => file !== 'run.ts' && file.endsWith('.ts'));
let missed = 0;
for (const file of files.sort()) {
  if (wanted.length && !wanted.some((word) => file.includes(word))) continue;
  const { default: measure } = (await import(join(import.meta.dirname, file))) as {
    default: () => Promise<Measurement[]>;
  };
  for (const { name, ratio, goal } of await measure()) {
    const met = ratio <= goal;
    if (!met) missed++;
    console.log(`${met ? '✓' : '✗'} ${name}: ${ratio.toFixed(2)} (en çok ${goal})`);
  }
}
process.exitCode = missed ? 1 : 0;
