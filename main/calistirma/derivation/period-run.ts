/*
 * Runs derivation nodes for one company and period and records how the runs ended. `donemiUret`
 * serves the wishes of callers, while `donemiYenile` renews only what `eskidiMi` finds outdated;
 * both go through `deriveNode`. That compares the node's fingerprint with the one of its last run,
 * and either skips the node or starts a run, derives, finishes the run and signals the change.
 * Nodes are handled one after another in the order that `uretimSirasi` gives.
 */
import { setImmediate } from 'node:timers/promises';
import { type DerivationScope, isDugumleri, uretimSirasi } from '#shared/beyanname/derivation-graph.ts';
import {
  TURETME_DUGUMLERI,
  type TuretmeDugumu,
  type TuretmeTetikleyeni,
} from '#shared/data/derivation-nodes.ts';
import { donemOf } from '../../db/stores/belge/current-ledger.ts';
import {
  type DerivationRunRow,
  finishDerivationRun,
  lastDerivationRun,
  startDerivationRun,
} from '../../db/stores/beyanname/derivation-runs.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { type ChangingUser, type DerivationResult, veriDegisti } from '../../runtime/data-changed.ts';
import {
  closedCompanyText,
  type DerivationBag,
  type DerivationContext,
  type DerivationNode,
  detailOf,
  failureText,
  type NodeOutput,
  writeAsSystem,
} from './node.ts';
import { DERIVATION_NODES } from './nodes/index.ts';
import { eskidiMi, yenilenebilirDonem } from './renewal.ts';

/** What one caller wants derived, and in whose name. */
export interface Wish extends DerivationScope {
  kullanici?: ChangingUser | null | undefined;
}

export interface PeriodJob {
  companyId: string;
  periodId: string;
  tetikleyen: TuretmeTetikleyeni;
  /**
   * Empty for a renewal; then nothing can force a node whose input is unchanged.
   */
  wishes: readonly Wish[];
}

type Outcome = Omit<DerivationResult, 'dugum' | 'periodId'>;

export const nodesOf = (wishes: readonly Wish[]): TuretmeDugumu[] =>
  uretimSirasi(wishes.flatMap(isDugumleri));

/**
 * Stands for two cases: a node without an entry in `DERIVATION_NODES`, and one whose fingerprint
 * is null. No run is recorded for either.
 */
const NOTHING_TO_DERIVE: Outcome = {
  durum: 'atlandi',
  mesaj: 'Bu veri zaten güncel ya da türetilecek kaynak yok; yeni üretim yapılmadı.',
};

/**
 * A null user is the program itself, which no module right holds back.
 */
const hasModule = (kullanici: ChangingUser | null, { modul }: DerivationNode) =>
  !kullanici || kullanici.user.modules.includes(modul);

/** One user's missing right must not swallow what another asked for. */
function requesterOf(wishes: readonly Wish[], node: DerivationNode): ChangingUser | null {
  // Undefined becomes null here, so that `includes(null)` below finds the wishes made in nobody's
  // name.
  const requesters = wishes.map(({ kullanici }) => kullanici ?? null);
  const entitled = requesters.filter((kullanici) => hasModule(kullanici, node));
  const importer = entitled.find((kullanici) => kullanici?.izin('import'));
  // An entitled user who may import comes first, then the program, then the first entitled user.
  // For one user without the module and one null wish the answer is null. If nobody is entitled,
  // the first requester is returned on purpose, and `deriveNode` refuses with the message about
  // the module.
  return importer ?? (entitled.includes(null) ? null : (entitled[0] ?? requesters[0] ?? null));
}

/** Derives the job's nodes for one period, each only when its input is new. */
export async function donemiUret(
  bag: DerivationBag,
  job: PeriodJob,
  ilerleme?: (dugum: TuretmeDugumu) => void,
): Promise<DerivationResult[]> {
  const { companyId, periodId } = job;
  const results: DerivationResult[] = [];
  for (const dugum of nodesOf(job.wishes)) {
    // Read anew for each node: users go on working while an analysis runs.
    const company = getCompany(bag.db, companyId);
    const period = donemOf(bag.db, companyId, periodId);
    // Ends the job early but keeps the results gathered so far.
    if (!company || company.status === 'arsiv' || !period) break;
    const node = DERIVATION_NODES[dugum];
    // Only wishes that cover this node count, so a `zorla` meant for another node doesn't force
    // this one.
    const wishes = job.wishes.filter((wish) => isDugumleri(wish).includes(dugum));
    const outcome = node
      ? await deriveNode({ ...bag, company, period, kullanici: requesterOf(wishes, node) }, dugum, node, {
          ...job,
          wishes,
        })
      : NOTHING_TO_DERIVE;
    results.push({ dugum, periodId, ...outcome });
    // Called for skipped and failed nodes too; the queue uses it to strike the node from what
    // remains.
    ilerleme?.(dugum);
  }
  return results;
}

/** Renews the nodes of a period that no longer fit what they read, as the program and in nobody's name. */
export async function donemiYenile(
  bag: DerivationBag,
  companyId: string,
  periodId: string,
  basladi: (dugum: TuretmeDugumu) => void,
): Promise<void> {
  const job: PeriodJob = { companyId, periodId, tetikleyen: 'zamanlayici', wishes: [] };
  for (const dugum of uretimSirasi(TURETME_DUGUMLERI)) {
    // Lets other work run between nodes. The context is read again afterwards, since the period
    // may have stopped being renewable meanwhile.
    await setImmediate();
    const ctx = yenilenebilirDonem(bag, companyId, periodId);
    const node = DERIVATION_NODES[dugum];
    if (!ctx) return;
    if (!node || !eskidiMi(ctx, dugum, node)) continue;
    basladi(dugum);
    await deriveNode(ctx, dugum, node, job);
  }
}

/**
 * Sets no `kalici`, so a run that ends this way is tried again with the same input.
 */
function failure(ctx: DerivationContext, error: unknown): NodeOutput {
  const neden = failureText(ctx, error);
  return { durum: 'basarisiz', mesaj: `Türetilemedi: ${neden}`, neden };
}

async function deriveNode(
  ctx: DerivationContext,
  dugum: TuretmeDugumu,
  node: DerivationNode,
  { companyId, periodId, tetikleyen: trigger, wishes }: PeriodJob,
): Promise<Outcome> {
  if (ctx.company.status === 'kapali' && dugum !== 'analiz')
    return { durum: 'basarisiz', mesaj: closedCompanyText(ctx.company) };
  if (!hasModule(ctx.kullanici, node))
    return { durum: 'basarisiz', mesaj: 'Türetilemedi: ilgili modül kullanıcınız için açık değil.' };
  // Taken before a run is started: an error here returns a failure but leaves no run behind.
  let fingerprint: string | null;
  try {
    fingerprint = node.parmakIzi(ctx);
  } catch (error) {
    return failure(ctx, error);
  }
  if (fingerprint === null) {
    // With no input left, the node may take back what it derived earlier. Screens are told only if
    // `geriAl` reports that it did.
    if (node.geriAl?.(ctx)) dugumOlayi(ctx, dugum);
    return NOTHING_TO_DERIVE;
  }
  // Only the latest run counts: what an earlier one derived from this input has been replaced since.
  const last = lastDerivationRun(ctx.db, companyId, periodId, dugum);
  const skipped =
    last?.inputFingerprint === fingerprint &&
    !wishes.some(({ zorla }) => zorla) &&
    whySkipped(ctx, node, last);
  if (skipped) return { durum: 'atlandi', mesaj: skipped };

  const start = { companyId, periodId, node: dugum, fingerprint, trigger };
  const run = writeAsSystem(ctx, (repo) => startDerivationRun(repo, start));
  // A rejection becomes an ordinary failed output, so the run started above is still finished and
  // its end signalled.
  const output = await node.uret(ctx).catch((error) => failure(ctx, error));
  const { durum, mesaj, neden = mesaj, kalici, detay, runId = null, zatenGuncel } = output;
  // `whySkipped` reads `kalici` back from this detail at the next attempt.
  const detail = { ...detay, ...(kalici && { kalici }) };
  writeAsSystem(ctx, (repo) =>
    finishDerivationRun(repo, run, { status: durum, reason: durum === 'basarili' ? null : neden, detail }),
  );
  dugumOlayi(ctx, dugum);
  return { durum, mesaj, runId, ...(zatenGuncel && { zatenGuncel }) };
}

/**
 * Called only for an unchanged fingerprint; null means derive again. A success is skipped only
 * while `guncelMi` confirms that its result is in place, or if the node has no such check. A
 * failure is skipped only when marked `kalici`, and any other status leads to a new run.
 */
function whySkipped(ctx: DerivationContext, node: DerivationNode, run: DerivationRunRow): string | null {
  const detail = detailOf(run);
  if (run.status === 'uygulanmaz' || (run.status === 'basarili' && (node.guncelMi?.(ctx, detail) ?? true)))
    return 'Bu girdi için türetme zaten güncel; yeni üretim yapılmadı.';
  return run.status === 'basarisiz' && detail.kalici
    ? `Bu girdi için türetme daha önce denendi: ${run.reason ?? 'neden kayıtlı değil'}`
    : null;
}

/** Also after a failure: a screen that shows the node at work has to learn how that ended. */
function dugumOlayi({ db, emit, company, period }: DerivationContext, dugum: TuretmeDugumu): void {
  const scope = { companyId: company.id, periodId: period.id };
  // An analysis signals its own change of data.
  if (dugum === 'analiz') emit('veri.degisti', { ...scope, turler: ['analiz'] });
  else veriDegisti({ db, emit }, { ...scope, turler: ['beyanname'] });
}
