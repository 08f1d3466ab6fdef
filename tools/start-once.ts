// Starts the built program in the real browser on an empty data folder and has it check itself whole: the walk from a file
// to its statements, every registered screen, all scenarios. The shares of this check run side by side, each in a program
// of its own. With arguments it looks at some screens or plays some scenarios only:
// node tools/start-once.ts /analiz/oranlar, node tools/start-once.ts smokeWp166
import { spawn } from 'node:child_process';
import { existsSync, globSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { SMOKE_PARTS, type SmokePart } from '#main/start/command-line.ts';
import { PROGRESS_FILE, RESULT_FILE } from '#smoke/progress.ts';
import { type RouteVisit, visitProblems } from '#smoke/visit-routes.ts';
import { screenPaths } from './screen-paths.ts';

const LONGEST_RUN_MS = 30 * 60_000;
const program = join(import.meta.dirname, '..', 'dist', 'main', 'main.js');

const asked = process.argv.slice(2);
const isRoute = (item: string) => /^(gecici:)?\//.test(item);

/** How many programs do a part, so that all end at about the same time. */
const SHARES: Readonly<Record<SmokePart, number>> = { dar: 2, koyu: 2, senaryolar: 3 };

/** The arguments of each program to start. */
function whatToCheck(): string[][] {
  if (!asked.length) {
    const routes = [...screenPaths(), 'gecici:/veri/belge-yukle'].join(',');
    return SMOKE_PARTS.flatMap((part) =>
      Array.from({ length: SHARES[part] }, (_, rest) => [
        '--smoke-test=full',
        `--smoke-part=${part}`,
        `--smoke-share=${rest}/${SHARES[part]}`,
        `--smoke-routes=${routes}`,
      ]),
    );
  }
  if (asked.every(isRoute)) return [['--smoke-test', `--smoke-routes=${asked.join(',')}`]];
  return [['--smoke-test=full', `--smoke-scenarios=${asked.join(',')}`]];
}

interface Outcome {
  ok: boolean;
  partial: boolean;
  partialNote?: string;
  failed?: string[];
  steps?: Record<string, unknown>;
  dar?: RouteVisit[];
  koyu?: RouteVisit[];
}

function readOutcome(dataDir: string): Outcome {
  try {
    return JSON.parse(readFileSync(join(dataDir, RESULT_FILE), 'utf8'));
  } catch {
    return { ok: false, partial: true, partialNote: 'program hiç başlamadı' };
  }
}

function readSteps(dataDir: string): { step: string; ok: boolean; durationMs: number; error?: string }[] {
  const file = join(dataDir, PROGRESS_FILE);
  const lines = existsSync(file) ? readFileSync(file, 'utf8').split('\n').filter(Boolean) : [];
  return lines.map((line) => JSON.parse(line)).filter(({ kind }) => kind === 'step');
}

/**
 * What the program itself wrote down as an error and went on: a job, a derivation, the backup at its end. The window's
 * errors, some of which are provoked, are judged by the run.
 */
const readLoggedErrors = (dataDir: string): string[] =>
  globSync(join(dataDir, 'log', '*.log'))
    .flatMap((file) => readFileSync(file, 'utf8').split('\n'))
    .filter((line) => line.includes(' [HATA] ') && !line.includes(' [HATA] Pencerede hata oluştu.'));

/** Starts the program, waits for its end and prints what it saw. */
async function check(args: readonly string[]): Promise<void> {
  const dataDir = mkdtempSync(join(tmpdir(), 'zevra-baslangic-'));
  const child = spawn(process.execPath, [program, `--data-dir=${dataDir}`, ...args], {
    stdio: 'inherit',
    timeout: LONGEST_RUN_MS,
  });
  const exitCode = await new Promise<number | null>((resolve) => child.on('close', resolve));
  for (const { step, ok, durationMs, error } of readSteps(dataDir)) {
    if (error) console.error(`✗ ${step}: ${error}`);
    else if (ok) console.log(`✓ ${step} (${durationMs} ms)`);
  }
  const outcome = readOutcome(dataDir);
  for (const step of outcome.failed ?? []) {
    const measured = outcome.steps?.[step];
    if (measured) console.error(`✗ ${step}: ${JSON.stringify(measured)}`);
  }
  const visits = [...(outcome.dar ?? []), ...(outcome.koyu ?? [])];
  for (const visit of visits) {
    const problems = visitProblems(visit);
    if (!problems.length) continue;
    const detail = [
      ...visit.consoleErrors,
      ...visit.badText.map(({ context }) => context),
      ...visit.terms.map(({ aciklama, baglam }) => `${aciklama} ${baglam}`),
    ].join('\n    ');
    console.error(`✗ ${visit.file}: ${problems.join(', ')}\n    ${detail}`);
  }
  const loggedErrors = readLoggedErrors(dataDir);
  for (const line of loggedErrors) console.error(`✗ günlük: ${line}`);
  if (exitCode === 0 && outcome.ok && !outcome.partial && !loggedErrors.length) {
    console.log(`✓ program açıldı, ${visits.length} ekran görüldü`);
    rmSync(dataDir, { recursive: true, force: true });
  } else {
    console.error(
      `✗ program açılışı (çıkış kodu ${exitCode}, son adım: ${outcome.partialNote ?? '–'}); ayrıntı ${dataDir} klasöründe`,
    );
    process.exitCode = 1;
  }
}

await Promise.all(whatToCheck().map(check));
