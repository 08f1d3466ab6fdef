// Refuses a start that reads too much: the first screen waits for everything that these files import.
import { readFileSync } from 'node:fs';
import { targetOf } from './check-imports.ts';

const BEFORE_FIRST_SCREEN = ['main/main.ts', 'main/start/open-core.ts'];
/** A quarter more than there was when the services were parted from the start; a third of it are the tables. */
const MOST_KB = 1100;
const PACKAGES = ['zod', 'drizzle-orm', 'ulid', 'decimal.js'];
const LARGEST_SHOWN = 10;
/** Neither types nor what is imported on request. */
const STATIC_IMPORT = /^(?:import|export)\s+(?!type\b)(?:[^;'"]*?\bfrom\s*)?'([^']+)'/gm;

/** The files that are read with the first ones, themselves included, with their sizes; and the packages. */
export function readWith(first: readonly string[], read: (file: string) => string) {
  const files = new Map<string, number>();
  const packages = new Set<string>();
  const waiting = [...first];
  for (let file = waiting.pop(); file; file = waiting.pop()) {
    if (files.has(file)) continue;
    const source = read(file);
    files.set(file, source.length);
    for (const [, specifier = ''] of source.matchAll(STATIC_IMPORT)) {
      const target = targetOf(file, specifier);
      if (target?.endsWith('.ts')) waiting.push(target);
      else if (!target && !specifier.startsWith('node:')) packages.add(specifier);
    }
  }
  return { files, packages: [...packages] };
}

/** Sizes by domain or by part of the machinery, the largest first. */
function byPlace(files: ReadonlyMap<string, number>): [string, number][] {
  const places = new Map<string, number>();
  for (const [file, size] of files) {
    const place = file.split('/').slice(0, 3).join('/');
    places.set(place, (places.get(place) ?? 0) + size);
  }
  return [...places].sort(([, a], [, b]) => b - a);
}

if (import.meta.main) {
  const { files, packages } = readWith(BEFORE_FIRST_SCREEN, (file) => readFileSync(file, 'utf8'));
  const kb = (size: number) => Math.round(size / 1000);
  const total = kb([...files.values()].reduce((sum, size) => sum + size, 0));
  const heavy = packages.filter((name) => !PACKAGES.some((known) => `${name}/`.startsWith(`${known}/`)));
  for (const name of heavy)
    console.error(`${name} would be read before the first screen: import it where it is used`);
  if (total > MOST_KB) {
    console.error(`${total} KB of sources are read before the first screen, at most ${MOST_KB} may be:`);
    for (const [place, size] of byPlace(files).slice(0, LARGEST_SHOWN))
      console.error(`  ${place}: ${kb(size)} KB`);
  }
  process.exitCode = heavy.length || total > MOST_KB ? 1 : 0;
}
