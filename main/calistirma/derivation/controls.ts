/*
 * Runs the registered controls on a period's latest analysis run and remembers a fingerprint of
 * what they read, so that unchanged input isn't worked through again. Each control prepares its
 * result first and then writes it in a transaction of its own, after which its queued work is
 * carried out. The fingerprint is stored after the last control, and then a change event goes out
 * for the period.
 */
import { setImmediate } from 'node:timers/promises';
import { MODULE_IDS } from '#shared/access/modules.ts';
import { PERMISSIONS } from '#shared/access/permissions.ts';
import type { SessionUser } from '#shared/access/session-user.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { runControls } from '../../bulgu/run-controls.ts';
import { withTransaction } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { analysisRuns } from '../../db/schema/index.ts';
import { latestRunRef, noteRunControls } from '../../db/stores/analiz/analysis-runs.ts';
import { heldPeriod } from '../../db/stores/analiz/held-period.ts';
import { AfterCommitQueue } from '../../router/after-commit.ts';
import { createContext, type HandlerContext } from '../../router/context.ts';
import { digestOf } from '../../security/digest.ts';
import { SessionManager } from '../../security/session-manager.ts';
import type { DerivationBag, DerivationContext } from './node.ts';

/** The program sees all that a control could read. */
const PROGRAM: SessionUser = {
  id: '',
  username: '',
  displayName: 'Zevra',
  role: 'sahip',
  permissions: [...PERMISSIONS],
  allCompanies: true,
  companyIds: [],
  modules: [...MODULE_IDS],
  mustChangePassword: false,
  previousLoginAt: null,
};

/** What a screen's function gets when the program calls it by itself. */
function programContext({ handle, logger, clock, emit }: DerivationBag) {
  // Each call makes a fresh queue, so work queued by a control that failed isn't run along with
  // the next one.
  const queue = new AfterCommitQueue('kontroller', logger);
  const ctx: HandlerContext = {
    ...createContext({
      handle,
      logger,
      emit,
      queue,
      user: null,
      auditRequests: [],
      nowDate: clock(),
      scope: { all: true, ids: new Set() },
      sessions: new SessionManager(),
    }),
    user: PROGRAM,
    // These members replace those that createContext made for a null user, so they must come after
    // the spread.
    requireUser: () => PROGRAM,
    hasPermission: () => true,
  };
  return { ctx, queue };
}

/** Carries out the controls of the period's latest run, when what they read is new. */
export async function kontrolleriYenile(derivation: DerivationContext): Promise<void> {
  const { db, handle, logger, emit, company, period } = derivation;
  const ref = latestRunRef(db, company.id, period.id);
  if (!ref) return;
  const controls = runControls();
  const books = { db, company, period: heldPeriod(db, ref.trialBalanceId) };
  // A control without okunan adds no input of its own; it runs again when the run or another
  // control's input changes.
  const read = controls.map(({ ad, okunan }) => [ad, okunan?.(books)]);
  const fingerprint = digestOf(canonicalJson([ref.id, read]));
  // The row is loaded only when the fingerprint differs. An equal fingerprint and a run that isn't
  // found both end the function below.
  const run = ref.controlsFingerprint !== fingerprint && findById({ db }, analysisRuns, ref.id);
  if (!run) return;
  for (const { ad, hazirla } of controls) {
    const { ctx, queue } = programContext(derivation);
    try {
      // The await finishes before withTransaction is called, so only the synchronous write happens
      // inside the transaction.
      withTransaction(handle, await hazirla(run, ctx));
      // Queued work must wait for the commit; if the write throws, it is skipped.
      queue.runAll();
      await queue.runAwaited();
    } catch (error) {
      // A run that lacks what one control needs still has the others.
      if (!(error instanceof ZvError)) logger.error(`Kontrol çalışmadı: ${ad}`, error);
    }
    // Lets waiting events in between two controls.
    await setImmediate();
  }
  // The fingerprint was taken before the loop, so input that changed meanwhile gives a different
  // one next time. It is stored even if a control failed, which keeps that control from being
  // repeated on the same input.
  withTransaction(handle, () => noteRunControls(db, run.id, fingerprint));
  emit('veri.degisti', { companyId: company.id, periodId: period.id, turler: ['bulgu'] });
}
