// Refuses an import that goes up: each room may only use those named beside it, a domain only earlier ones, and the
// machinery no domain.
import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
// Git lists its files with "/" on every system.
import { posix } from 'node:path';

const MAY_IMPORT: Readonly<Record<string, readonly string[]>> = {
  'packages/shared': [],
  engine: ['packages/shared'],
  shell: [],
  workers: ['packages/shared', 'engine'],
  main: ['packages/shared', 'engine', 'shell', 'workers'],
  // The start of the program; on request it checks itself.
  'main/main.ts': ['packages/shared', 'engine', 'shell', 'workers', 'main', 'smoke'],
  'renderer/app/api': ['packages/shared'],
  'renderer/app/context/app-context.ts': ['packages/shared'],
  'renderer/kit': ['packages/shared', 'renderer/app/api', 'renderer/app/context/app-context.ts'],
  renderer: [
    'packages/shared',
    'engine',
    'renderer/app/api',
    'renderer/app/context/app-context.ts',
    'renderer/kit',
  ],
  smoke: [
    'packages/shared',
    'engine',
    'shell',
    'workers',
    'main',
    'renderer/app/api',
    'renderer/app/context/app-context.ts',
    'renderer/kit',
    'renderer',
  ],
};
const ALIASES: Readonly<Record<string, string>> = {
  '#shared/': 'packages/shared/',
  '#kit/': 'renderer/kit/',
};
/**
 * The domains in their order: each may use those that stand before it. What a domain needs of a later one, that one
 * gives it when its service registers (`main/runtime/provided.ts`).
 */
const LAYERS = [
  // What every domain rests on.
  ['kur', 'users', 'parametre', 'sirket', 'bildirim', 'bulgu', 'rapor'],
  // A company's books and what they say.
  ['analiz', 'belge', 'oran'],
  // Its taxes, its money and its people.
  ['vergi', 'kapanis', 'banka', 'nakit', 'nakitplan', 'musteri', 'karar', 'bordro'],
  // What it is entitled to and what it owes the law.
  ['tesvik', 'takvim', 'uyum', 'beyanname', 'mevzuat', 'denetim'],
  // What draws on all of that.
  ['karsilastirma', 'calistirma', 'yedek', 'kaynak', 'yonetim', 'ozet'],
];
const DOMAINS = LAYERS.flat();
/** The folders that are divided by domain, each with the sub-folders that serve all domains. */
const MACHINERY: Readonly<Record<string, readonly string[]>> = {
  main: ['db', 'files', 'jobs', 'router', 'runtime', 'security'],
  'main/db/schema/tables': [],
  'main/db/stores': [],
  'packages/shared': [
    'access',
    'contracts',
    'data',
    'dates',
    'errors',
    'money',
    'settings',
    'sheets',
    'text',
    'wire',
  ],
  'packages/shared/contracts': ['rules'],
  engine: [],
};
/** What puts the domains together, and so knows them all. */
const ASSEMBLY = [
  'main/start/',
  'main/testing/',
  'main/main.ts',
  'main/services.ts',
  'main/service-deps.ts',
  'packages/shared/contracts/registry.ts',
];
const PURE = ['packages/shared', 'engine', 'renderer/kit', 'renderer'];
const IMPORT = /(?:\bfrom\s*|\bimport\s*\(?\s*)(['"])([^'"\n]+)\1/g;

/** A statement, or a call at run time; the first group holds what it names. */
const VALUE_IMPORT =
  /(?:^|\n)(?:import|export)\b([^;'"]*?)\bfrom\s*'([^'\n]+)'|(?:^|\n)import\s*()'([^'\n]+)'|(?<!typeof\s)\bimport()\('([^'\n]+)'\)/g;

const roomOf = (file: string) =>
  Object.keys(MAY_IMPORT)
    .sort((a, b) => b.length - a.length)
    .find((room) => file === room || file.startsWith(`${room}/`));

export function targetOf(file: string, specifier: string): string | undefined {
  if (specifier.startsWith('.')) return posix.join(posix.dirname(file), specifier);
  const alias = Object.keys(ALIASES).find((prefix) => specifier.startsWith(prefix));
  if (alias) return ALIASES[alias] + specifier.slice(alias.length);
  return specifier.startsWith('#') ? specifier.slice(1) : undefined;
}

/** What a file is by its folder; none outside the folders that are divided by domain. */
function standingOf(file: string): 'domain' | 'machinery' | 'assembly' | 'stray' | undefined {
  if (ASSEMBLY.some((place) => file.startsWith(place))) return 'assembly';
  const parent = Object.keys(MACHINERY).findLast((folder) => file.startsWith(`${folder}/`));
  if (!parent) return undefined;
  const [folder = '', ...rest] = file.slice(parent.length + 1).split('/');
  if (!rest.length || MACHINERY[parent]?.includes(folder)) return 'machinery';
  return DOMAINS.includes(folder) ? 'domain' : 'stray';
}

/** The database is one piece: the machinery may read any table and store, but none of a domain's logic. */
const isAboveMachinery = (target: string) =>
  !target.startsWith('main/db/') && ['domain', 'assembly'].includes(standingOf(target) ?? '');

/** The database is one piece, whose parts know each other; imports of types alone don't count anywhere. */
function domainOf(file: string): string | undefined {
  if (file.startsWith('main/db/') || standingOf(file) !== 'domain') return undefined;
  return file.split('/').find((folder) => DOMAINS.includes(folder));
}

const namesTypesOnly = (clause: string): boolean => {
  const named = clause
    .match(/^\s*\{([^}]*)\}\s*$/)?.[1]
    ?.split(',')
    .filter((name) => name.trim());
  return /^\s*type\b/.test(clause) || (named?.every((name) => /^\s*type\b/.test(name)) ?? false);
};

function againstTheOrder(file: string, source: string): string[] {
  const domain = domainOf(file);
  if (!domain) return [];
  return [...source.matchAll(VALUE_IMPORT)].flatMap((match) => {
    const [clause = '', specifier = ''] = match.slice(1).filter((group) => group !== undefined);
    const target = targetOf(file, specifier);
    if (!target || namesTypesOnly(clause)) return [];
    if (standingOf(target) === 'assembly' && !target.endsWith('/registry.ts'))
      return [`${file}: ${specifier} knows all domains, so none may use it`];
    const other = domainOf(target);
    return other && DOMAINS.indexOf(other) > DOMAINS.indexOf(domain)
      ? [`${file}: ${domain} comes before ${other} and may not use ${specifier}`]
      : [];
  });
}

export function upwardImports(file: string, source: string): string[] {
  const room = roomOf(file);
  if (!room) return [];
  const isTest = /\.test\.tsx?$/.test(file);
  const found = isTest ? [] : againstTheOrder(file, source);
  const standing = standingOf(file);
  if (standing === 'stray') found.push(`${file}: its folder is neither a domain nor machinery`);
  for (const [, , specifier = ''] of source.matchAll(IMPORT)) {
    if (specifier.startsWith('node:') && PURE.includes(room) && !isTest)
      found.push(`${file}: ${room} is pure and may not use ${specifier}`);
    const target = targetOf(file, specifier);
    if (
      standing === 'machinery' &&
      !isTest &&
      target &&
      !target.endsWith('/registry.ts') &&
      isAboveMachinery(target)
    )
      found.push(`${file}: the machinery may not import ${specifier}`);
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
