/*
 * Keeps a record of how each input of a derivation fared: a row is found by company, period, node
 * and input fingerprint, and an input that is started again gets its old row back. Control runs
 * from startDerivationRun, which puts the row in 'suruyor', to finishDerivationRun, which needs
 * the row that the start returned because its version goes into the next save.
 * failInterruptedDerivations closes what stayed in 'suruyor' through the same private finish.
 * Changes go through saveWithHistory, and the reading functions are plain queries.
 */
import { and, desc, eq } from 'drizzle-orm';
import type { TuretmeDugumu, TuretmeTetikleyeni } from '#shared/data/derivation-nodes.ts';
import { storedJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../connection.ts';
import type { RepoContext } from '../../history/save.ts';
import { saveWithHistory } from '../../history/save.ts';
import { derivationRuns } from '../../schema/index.ts';
import type { DerivationRunStatus } from '../../schema/tables/beyanname/derivation.ts';
import { latestRunRef } from '../analiz/analysis-runs.ts';
import { ofKinds } from '../conditions.ts';

export type DerivationRunRow = typeof derivationRuns.$inferSelect;

const DERIVATION_STALE_REASON =
  'Program kapandığı için türetme yarım kaldı; program açılınca kendiliğinden yeniden denenir.';

/**
 * The fingerprint is left out here, so this matches the runs of a node for whatever input;
 * getDerivationRun adds it.
 */
const ofNode = (companyId: string, periodId: string, node: TuretmeDugumu) =>
  and(
    eq(derivationRuns.companyId, companyId),
    eq(derivationRuns.periodId, periodId),
    eq(derivationRuns.node, node),
  );

/** The run that met this input, whatever became of it. */
export function getDerivationRun(
  db: Db,
  companyId: string,
  periodId: string,
  node: TuretmeDugumu,
  fingerprint: string,
): DerivationRunRow | undefined {
  return db
    .select()
    .from(derivationRuns)
    .where(and(ofNode(companyId, periodId, node), eq(derivationRuns.inputFingerprint, fingerprint)))
    .get();
}

export function lastDerivationRun(
  db: Db,
  companyId: string,
  periodId: string,
  node: TuretmeDugumu,
): DerivationRunRow | undefined {
  // Runs may share a start time, so the last update and then the id break the tie and the answer
  // stays the same from call to call.
  return db
    .select()
    .from(derivationRuns)
    .where(ofNode(companyId, periodId, node))
    .orderBy(desc(derivationRuns.startedAt), desc(derivationRuns.updatedAt), desc(derivationRuns.id))
    .limit(1)
    .get();
}

interface DerivationRunFilter {
  companyId?: string;
  periodId?: string;
  node?: TuretmeDugumu;
  /** An empty list asks for every status. */
  statuses?: readonly DerivationRunStatus[];
}

/** The latest start first. */
export function listDerivationRuns(
  db: Db,
  { companyId, periodId, node, statuses }: DerivationRunFilter = {},
): DerivationRunRow[] {
  // Drizzle's and() drops undefined conditions, so a field that isn't given widens the list;
  // without a filter it spans the runs of all companies.
  return db
    .select()
    .from(derivationRuns)
    .where(
      and(
        companyId ? eq(derivationRuns.companyId, companyId) : undefined,
        periodId ? eq(derivationRuns.periodId, periodId) : undefined,
        node && eq(derivationRuns.node, node),
        ofKinds(derivationRuns.status, statuses),
      ),
    )
    .orderBy(desc(derivationRuns.startedAt), desc(derivationRuns.id))
    .all();
}

/** The period's latest analysis, if the program made it by itself; a user may have started his own since. */
export function derivedAnalysisId(db: Db, companyId: string, periodId: string): string | null {
  const latest = latestRunRef(db, companyId, periodId);
  if (!latest) return null;
  // A user in startedBy doesn't settle it: the analysis still counts as derived if an 'analiz' run
  // of the period noted its id as runId in its detail. A detail without runId matches nothing.
  const isDerived =
    !latest.startedBy ||
    listDerivationRuns(db, { companyId, periodId, node: 'analiz' }).some(
      ({ detailJson }) => storedJson<{ runId?: string }>(detailJson)?.runId === latest.id,
    );
  return isDerived ? latest.id : null;
}

interface DerivationStart {
  companyId: string;
  periodId: string;
  node: TuretmeDugumu;
  fingerprint: string;
  trigger: TuretmeTetikleyeni;
}

/**
 * Opens a row for an input that is new to the node, or reopens the one it has.
 */
export function startDerivationRun(repo: RepoContext, start: DerivationStart): DerivationRunRow {
  const { companyId, periodId, node, fingerprint, trigger } = start;
  // The latest run is known by its start, also when the clock stands still or was set back.
  const last = lastDerivationRun(repo.db, companyId, periodId, node)?.startedAt ?? '';
  // ISO times in UTC sort as text. If the last start was 09:00:00.000Z and the clock says the same
  // or less, the new start becomes 09:00:00.001Z, which keeps lastDerivationRun right.
  const startedAt = repo.now > last ? repo.now : new Date(Date.parse(last) + 1).toISOString();
  const started = { status: 'suruyor', trigger, startedAt } as const;
  // This need not be the latest run: after inputs a, b and a again there are two rows, and that of
  // a is reopened and becomes the latest.
  const known = getDerivationRun(repo.db, companyId, periodId, node, fingerprint);
  if (!known) {
    const run = { companyId, periodId, node, inputFingerprint: fingerprint, ...started };
    return saveWithHistory(derivationRuns, run, repo, 'Türetme başladı');
  }
  // The reason and end of the previous attempt must go, or a running row would look finished. Its
  // detailJson isn't touched until finish writes a new one.
  const again = { id: known.id, version: known.version, ...started, reason: null, finishedAt: null };
  return saveWithHistory(derivationRuns, again, repo, 'Türetme yeniden başladı', { action: 'status' });
}

interface DerivationResult {
  status: Exclude<DerivationRunStatus, 'suruyor'>;
  reason: string | null;
  /** Its member `kalici` marks an outcome that repeats as long as the input is the same. */
  detail?: unknown;
}

export function finishDerivationRun(
  repo: RepoContext,
  run: DerivationRunRow,
  result: DerivationResult,
): DerivationRunRow {
  // Outcomes other than 'basarili', such as 'uygulanmaz', go into the history as not completed.
  const succeeded = result.status === 'basarili';
  return finish(repo, run, result, succeeded ? 'Türetme tamamlandı' : 'Türetme tamamlanamadı');
}

/** Ends the runs that the program's closing cut off, so that their input is tried again. */
export function failInterruptedDerivations(repo: RepoContext): DerivationRunRow[] {
  const result = { status: 'basarisiz', reason: DERIVATION_STALE_REASON, detail: { kalici: false } } as const;
  // The search isn't limited to a company or to old runs, so call this before any derivation
  // starts; one under way would be failed too.
  return listDerivationRuns(repo.db, { statuses: ['suruyor'] }).map((run) =>
    finish(repo, run, result, 'Program kapandı; türetme yarım kaldı'),
  );
}

function finish(
  repo: RepoContext,
  { id, version }: DerivationRunRow,
  { status, reason, detail }: DerivationResult,
  historyReason: string,
): DerivationRunRow {
  // A result without detail clears what an earlier attempt left in the row.
  const detailJson = detail === undefined ? null : JSON.stringify(detail);
  const finished = { id, version, status, reason, detailJson, finishedAt: repo.now };
  return saveWithHistory(derivationRuns, finished, repo, historyReason, { action: 'status' });
}
