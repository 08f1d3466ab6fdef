// Starts the built program once in the real browser on an empty data folder, signs in, walks from a file to its statements
// and looks at every registered screen in the smallest window: node tools/start-once.ts [ROUTE]… for some of them only.
import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { PROGRESS_FILE, RESULT_FILE } from '#smoke/progress.ts';
import { type RouteVisit, visitProblems } from '#smoke/visit-routes.ts';
import { screenPaths } from './screen-paths.ts';

const LONGEST_RUN_MS = 30 * 60_000;
const program = join(import.meta.dirname, '..', 'dist', 'main', 'main.js');
const dataDir = mkdtempSync(join(tmpdir(), 'zevra-baslangic-'));

const asked = process.argv.slice(2);
const routes = asked.length ? asked : [...screenPaths(), 'gecici:/veri/belge-yukle'];

const child = spawn(
  process.execPath,
  [program, `--data-dir=${dataDir}`, '--smoke-test', `--smoke-routes=${routes.join(',')}`],
  { stdio: 'inherit', timeout: LONGEST_RUN_MS },
);
const exitCode = await new Promise<number | null>((resolve) => child.on('close', resolve));

interface Outcome {
  ok: boolean;
  partial: boolean;
  partialNote?: string;
  failed?: string[];
  steps?: Record<string, unknown>;
  dar?: RouteVisit[];
}

function readOutcome(): Outcome {
  try {
    return JSON.parse(readFileSync(join(dataDir, RESULT_FILE), 'utf8'));
  } catch {
    return { ok: false, partial: true, partialNote: 'program hiç başlamadı' };
  }
}

function readSteps(): { step: string; ok: boolean; durationMs: number; error?: string }[] {
  const file = join(dataDir, PROGRESS_FILE);
  const lines = existsSync(file) ? readFileSync(file, 'utf8').split('\n').filter(Boolean) : [];
  return lines.map((line) => JSON.parse(line)).filter(({ kind }) => kind === 'step');
}

for (const { step, ok, durationMs, error } of readSteps()) {
  if (error) console.error(`✗ ${step}: ${error}`);
  else if (ok && step.startsWith('yürüyüş')) console.log(`✓ ${step} (${durationMs} ms)`);
}
const outcome = readOutcome();
for (const step of outcome.failed ?? []) {
  const measured = outcome.steps?.[step];
  if (measured) console.error(`✗ ${step}: ${JSON.stringify(measured)}`);
}
for (const visit of outcome.dar ?? []) {
  const problems = visitProblems(visit);
  if (!problems.length) continue;
  const detail = [
    ...visit.consoleErrors,
    ...visit.badText.map(({ context }) => context),
    ...visit.terms.map(({ aciklama, baglam }) => `${aciklama} ${baglam}`),
  ].join('\n    ');
  console.error(`✗ ${visit.route}: ${problems.join(', ')}\n    ${detail}`);
}
if (exitCode === 0 && outcome.ok && !outcome.partial) {
  console.log(`✓ program açıldı, ${outcome.dar?.length ?? 0} ekran gezildi`);
  rmSync(dataDir, { recursive: true, force: true });
} else {
  console.error(
    `✗ program açılışı (çıkış kodu ${exitCode}, son adım: ${outcome.partialNote ?? '–'}); ayrıntı ${dataDir} klasöründe`,
  );
  process.exitCode = 1;
}
