// Refuses an import that goes up: each room may only use those named beside it.
import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { dirname, join, normalize } from 'node:path';

const MAY_IMPORT: Readonly<Record<string, readonly string[]>> = {
  'packages/shared': [],
  engine: ['packages/shared'],
  shell: [],
  workers: ['packages/shared', 'engine'],
  main: ['packages/shared', 'engine', 'shell', 'workers'],
  // The start of the program; on request it checks itself.
  'main/main.ts': ['packages/shared', 'engine', 'shell', 'workers', 'main', 'smoke'],
  'renderer/app/api': ['packages/shared'],
  'renderer/kit': ['packages/shared', 'renderer/app/api'],
  renderer: ['packages/shared', 'engine', 'renderer/app/api', 'renderer/kit'],
  smoke: [
    'packages/shared',
    'engine',
    'shell',
    'workers',
    'main',
    'renderer/app/api',
    'renderer/kit',
    'renderer',
  ],
};
const ALIASES: Readonly<Record<string, string>> = {
  '#shared/': 'packages/shared/',
  '#kit/': 'renderer/kit/',
};
const PURE = ['packages/shared', 'engine', 'renderer/kit', 'renderer'];
const IMPORT = /(?:\bfrom\s*|\bimport\s*\(?\s*)(['"])([^'"\n]+)\1/g;

const roomOf = (file: string) =>
  Object.keys(MAY_IMPORT)
    .sort((a, b) => b.length - a.length)
    .find((room) => file === room || file.startsWith(`${room}/`));

function targetOf(file: string, specifier: string): string | undefined {
  if (specifier.startsWith('.')) return normalize(join(dirname(file), specifier));
  const alias = Object.keys(ALIASES).find((prefix) => specifier.startsWith(prefix));
  if (alias) return ALIASES[alias] + specifier.slice(alias.length);
  return specifier.startsWith('#') ? specifier.slice(1) : undefined;
}

export function upwardImports(file: string, source: string): string[] {
  const room = roomOf(file);
  if (!room) return [];
  const isTest = /\.test\.tsx?$/.test(file);
  const found: string[] = [];
  for (const [, , specifier = ''] of source.matchAll(IMPORT)) {
    if (specifier.startsWith('node:') && PURE.includes(room) && !isTest)
      found.push(`${file}: ${room} is pure and may not use ${specifier}`);
    const target = targetOf(file, specifier);
    const targetRoom = target && roomOf(target);
    // A screen's test draws it against the real services.
    if (!targetRoom || targetRoom === room || (isTest && room.startsWith('renderer'))) continue;
    if (!MAY_IMPORT[room]?.includes(targetRoom)) found.push(`${file}: ${room} may not import ${specifier}`);
  }
  return found;
}

if (import.meta.main) {
  const files = execFileSync('git', ['ls-files', '-co', '--exclude-standard', '*.ts', '*.tsx'], {
    encoding: 'utf8',
  });
  const found = files
    .trim()
    .split('\n')
    .flatMap((file) => {
      try {
        return upwardImports(file, readFileSync(file, 'utf8'));
      } catch {
        return []; // deleted, but still listed
      }
    });
  if (found.length) {
    console.error(found.join('\n'));
    process.exit(1);
  }
}
