import { setImmediate } from 'node:timers/promises';
import type { FindingItem } from '#engine/bulgu/item.ts';
import { bulguParmakIzi, type FindingSource, restsOnBalances, turGrubuOf } from '#shared/bulgu/sources.ts';
import { atOnce, forEachInSteps, type Steps } from '#shared/data/steps.ts';
import { appendAudit } from '../db/audit/log.ts';
import type { Db } from '../db/connection.ts';
import { withTransaction } from '../db/connection.ts';
import type { RepoContext } from '../db/history/save.ts';
import { savepointIcinde } from '../db/history/savepoint.ts';
import { FINDING_SEVERITIES } from '../db/schema/index.ts';
import { currentBooksLackOpening } from '../db/stores/belge/journal-opening.ts';
import {
  type FindingCounts,
  type FindingInput,
  markJudged,
  upsertFindingsInSteps,
} from '../db/stores/bulgu/write-findings.ts';
import { getCompany } from '../db/stores/sirket/companies.ts';
import type { HandlerContext } from '../router/context.ts';
import { type ChangeContext, veriDegisti } from '../runtime/data-changed.ts';

export type { FindingItem };

export interface FindingsRequest {
  companyId: string | null;
  periodId: string | null;
  runId: string | null;
  sourceType: FindingSource;
  /**
   * Ids of the records without which the findings mean nothing: once one is withdrawn, they are resolved by themselves.
   * None for what is hidden with its analysis run, or computed anew whenever its records change.
   */
  restsOn: readonly string[];
  /** The part of the source that is written anew. */
  scopeKey?: string;
  items: Iterable<FindingItem>;
  resolveMissing?: boolean;
  /**
   * Keys of what couldn't be judged this time: an open finding of it stays open. Closed books show less than open ones,
   * so every source has to say it.
   */
  unjudged: readonly string[];
  reopenResolved?: boolean;
  /** What a user has done about them stays done, however often the source names them. */
  areDuties?: boolean;
}

export type FindingsOutcome =
  | { durum: 'ok'; sonuc: FindingCounts }
  | { durum: 'hata'; hata: string }
  | { durum: 'atlandi'; neden: string };

const TITLE_MAX = 300;
const TEXT_MAX = 4000;

const clip = (text: string, length: number) =>
  text.length > length ? `${text.slice(0, length - 1)}…` : text;

/** One for each key: the most severe, the first among equals. */
function* tekillestir(items: Iterable<FindingItem>): Steps<Iterable<FindingItem>> {
  const kept = new Map<string, FindingItem>();
  const rank = ({ severity }: FindingItem) => FINDING_SEVERITIES.indexOf(severity);
  yield* forEachInSteps(items, (item) => {
    const known = kept.get(item.anahtar);
    if (!known || rank(item) < rank(known)) kept.set(item.anahtar, item);
  });
  return kept.values();
}

const fingerprintOf = ({ companyId, periodId, sourceType }: FindingsRequest, anahtar: string): string =>
  bulguParmakIzi({ companyId, periodId, kaynakTuru: sourceType, anahtar });

const toInput = (
  request: FindingsRequest,
  {
    anahtar,
    severity,
    title,
    description,
    action,
    basis,
    figures = [],
    sourceRef,
    subType,
    restsOn = [],
  }: FindingItem,
): FindingInput => {
  const { companyId, periodId, runId, sourceType, scopeKey = '' } = request;
  const records = [...request.restsOn, ...restsOn];
  return {
    companyId,
    periodId,
    runId,
    sourceType,
    scopeKey,
    sourceRef,
    restsOn: records.length ? JSON.stringify(records) : null,
    severity,
    subType: subType ?? null,
    groupCode: turGrubuOf(sourceType, subType),
    fingerprint: fingerprintOf(request, anahtar),
    itemKey: anahtar,
    title: clip(title, TITLE_MAX),
    description: clip(description, TEXT_MAX),
    action: clip(action, TEXT_MAX),
    basis: basis ? clip(basis, TEXT_MAX) : null,
    figuresJson: JSON.stringify(figures.map(({ label, figure }) => ({ label, figure }))),
  };
};

function* inputsOf(request: FindingsRequest, items: Iterable<FindingItem>): Generator<FindingInput> {
  for (const item of items) yield toInput(request, item);
}

const changes = ({ created, updated, reopened, resolved }: FindingCounts) =>
  created + updated + reopened + resolved;

/** Writes what a source found; what it no longer finds in the scope is resolved. */
export const bulgulariYaz = (repo: RepoContext, request: FindingsRequest): FindingCounts =>
  atOnce(bulguYazmaAdimlari(repo, request));

/** What rests on balances says nothing of books that began without any. */
const canJudge = (db: Db, { companyId, periodId, sourceType, scopeKey }: FindingsRequest): boolean =>
  !companyId ||
  !periodId ||
  !restsOnBalances(sourceType, scopeKey) ||
  !currentBooksLackOpening(db, companyId, periodId);

function* bulguYazmaAdimlari(repo: RepoContext, request: FindingsRequest): Steps<FindingCounts> {
  const { companyId, periodId, runId, sourceType, scopeKey = '', resolveMissing = true } = request;
  const judges = canJudge(repo.db, request);
  const found = judges ? request.items : [];
  const items = inputsOf(request, yield* tekillestir(found));
  const { reopenResolved = true, areDuties = false, unjudged } = request;
  const counts = yield* upsertFindingsInSteps(repo, {
    companyId,
    periodId,
    sourceType,
    scopeKey,
    items,
    resolveMissing,
    reopenResolved,
    areDuties,
    unjudged: new Set(unjudged.map((anahtar) => fingerprintOf(request, anahtar))),
  });
  if (companyId && periodId && judges && resolveMissing)
    markJudged(repo.db, { companyId, periodId, sourceType, scopeKey, runId }, unjudged);
  if (changes(counts))
    appendAudit(repo.db, {
      at: repo.now,
      userId: repo.userId,
      username: repo.username,
      companyId,
      action: 'bulgu.yaz',
      entityTable: 'findings',
      after: {
        kaynakTuru: sourceType,
        periodId,
        runId,
        yeni: counts.created,
        guncellenen: counts.updated,
        yenidenAcilan: counts.reopened,
        cozulen: counts.resolved,
        kabulKorunan: counts.keptAccepted,
      },
    });
  return counts;
}

/** A failure undoes only the findings; the caller's own work goes on. */
export function bulgulariYazGuvenli(
  repo: RepoContext,
  request: FindingsRequest,
  ctx: ChangeContext = { db: repo.db },
): Exclude<FindingsOutcome, { durum: 'atlandi' }> {
  const written = savepointIcinde(repo.db, 'bulgu_yaz', () => bulgulariYaz(repo, request));
  return written.ok ? yazildi(ctx, request, written.value) : yazilamadi(written.error);
}

function yazildi(ctx: ChangeContext, { companyId, periodId }: FindingsRequest, sonuc: FindingCounts) {
  if (changes(sonuc)) veriDegisti(ctx, { companyId, periodId, turler: ['bulgu'] });
  return { durum: 'ok', sonuc } as const;
}

const yazilamadi = (error: unknown) => {
  const message = error instanceof Error ? error.message : '';
  return { durum: 'hata', hata: message || 'Bulgu yazılamadı.' } as const;
};

/** The window hears of the change after the commit. */
export const bulgulariYazCtx = (ctx: HandlerContext, request: FindingsRequest): FindingsOutcome =>
  bulgulariYazGuvenli(ctx.repo, request, ctx);

/** For views that anyone may read: who may not edit sees the result, but leaves no finding. */
export const bulgulariYazIzinli = (ctx: HandlerContext, request: FindingsRequest): FindingsOutcome =>
  yazmaEngeli(ctx, request) ?? bulgulariYazCtx(ctx, request);

/** What a write of findings in steps needs: each step has a transaction of its own. */
type StepContext = ChangeContext & Pick<HandlerContext, 'handle' | 'repo'>;

/**
 * The same before a call's transaction, for a view with a finding for each account. It ends early when the run stops
 * speaking for its period.
 */
export async function bulgulariOncedenYaz(
  ctx: HandlerContext,
  request: FindingsRequest,
  speaks: () => boolean,
): Promise<FindingsOutcome> {
  return yazmaEngeli(ctx, request) ?? bulgulariAdimAdimYaz(ctx, request, speaks);
}

export async function bulgulariAdimAdimYaz(
  ctx: StepContext,
  request: FindingsRequest,
  speaks = () => true,
): Promise<FindingsOutcome> {
  const steps = bulguYazmaAdimlari(ctx.repo, request);
  try {
    for (;;) {
      const step = withTransaction(ctx.handle, () => (speaks() ? steps.next() : null));
      if (!step) return { durum: 'atlandi', neden: 'Dönemin daha yeni bir analizi var.' };
      if (step.done) return yazildi(ctx, request, step.value);
      await setImmediate();
    }
  } catch (error) {
    return yazilamadi(error);
  }
}

function yazmaEngeli(
  ctx: HandlerContext,
  { companyId }: FindingsRequest,
): Extract<FindingsOutcome, { durum: 'atlandi' }> | null {
  if (!ctx.hasPermission('edit'))
    return {
      durum: 'atlandi',
      neden: 'Bulgu yazmak için düzenleme yetkisi gerekir; sonuç yalnız gösterildi.',
    };
  const company = companyId === null ? null : getCompany(ctx.db, companyId);
  if (company === undefined || company?.status === 'arsiv')
    return { durum: 'atlandi', neden: 'Şirket arşivde olduğu için bulgu yazılmadı.' };
  return null;
}
