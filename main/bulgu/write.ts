import type { FindingItem } from '#engine/bulgu/item.ts';
import { bulguParmakIzi, type FindingSource, turGrubuOf } from '#shared/bulgu/sources.ts';
import { appendAudit } from '../db/audit/log.ts';
import type { RepoContext } from '../db/history/save.ts';
import { savepointIcinde } from '../db/history/savepoint.ts';
import { FINDING_SEVERITIES } from '../db/schema/index.ts';
import { type FindingCounts, type FindingInput, upsertFindings } from '../db/stores/bulgu/write-findings.ts';
import { getCompany } from '../db/stores/sirket/companies.ts';
import type { HandlerContext } from '../router/context.ts';
import { type ChangeContext, veriDegisti } from '../runtime/data-changed.ts';

export type { FindingItem };

export interface FindingsRequest {
  companyId: string | null;
  periodId: string | null;
  runId: string | null;
  sourceType: FindingSource;
  /** The part of the source that is written anew. */
  scopeKey?: string;
  items: readonly FindingItem[];
  resolveMissing?: boolean;
  /** Keys of what couldn't be judged this time: an open finding of it stays open. */
  unjudged?: readonly string[];
  reopenResolved?: boolean;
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
export function tekillestir(items: readonly FindingItem[]): FindingItem[] {
  const kept = new Map<string, FindingItem>();
  const rank = ({ severity }: FindingItem) => FINDING_SEVERITIES.indexOf(severity);
  for (const item of items) {
    const known = kept.get(item.anahtar);
    if (!known || rank(item) < rank(known)) kept.set(item.anahtar, item);
  }
  return [...kept.values()];
}

const fingerprintOf = ({ companyId, periodId, sourceType }: FindingsRequest, anahtar: string): string =>
  bulguParmakIzi({ companyId, periodId, kaynakTuru: sourceType, anahtar });

const toInput = (
  request: FindingsRequest,
  { anahtar, severity, title, description, action, basis, figures = [], sourceRef, subType }: FindingItem,
): FindingInput => {
  const { companyId, periodId, runId, sourceType, scopeKey = '' } = request;
  return {
    ...{ companyId, periodId, runId, sourceType, scopeKey, sourceRef, severity },
    subType: subType ?? null,
    groupCode: turGrubuOf(sourceType, subType),
    fingerprint: fingerprintOf(request, anahtar),
    title: clip(title, TITLE_MAX),
    description: clip(description, TEXT_MAX),
    action: clip(action, TEXT_MAX),
    basis: basis ? clip(basis, TEXT_MAX) : null,
    figuresJson: JSON.stringify(figures.map(({ label, figure }) => ({ label, figure }))),
  };
};

const changes = ({ created, updated, reopened, resolved }: FindingCounts) =>
  created + updated + reopened + resolved;

/** Writes what a source found; what it no longer finds in the scope is resolved. */
export function bulgulariYaz(repo: RepoContext, request: FindingsRequest): FindingCounts {
  const { companyId, periodId, runId, sourceType, scopeKey = '', resolveMissing = true } = request;
  const items = tekillestir(request.items).map((item) => toInput(request, item));
  const { reopenResolved = true, unjudged = [] } = request;
  const counts = upsertFindings(repo, {
    ...{ companyId, periodId, sourceType, scopeKey, items, resolveMissing, reopenResolved },
    unjudged: new Set(unjudged.map((anahtar) => fingerprintOf(request, anahtar))),
  });
  if (changes(counts))
    appendAudit(repo.db, {
      ...{ at: repo.now, userId: repo.userId, username: repo.username, companyId },
      action: 'bulgu.yaz',
      entityTable: 'findings',
      after: {
        ...{ kaynakTuru: sourceType, periodId, runId },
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
  if (!written.ok) {
    const message = written.error instanceof Error ? written.error.message : '';
    return { durum: 'hata', hata: message || 'Bulgu yazılamadı.' };
  }
  const { companyId, periodId } = request;
  if (changes(written.value)) veriDegisti(ctx, { companyId, periodId, turler: ['bulgu'] });
  return { durum: 'ok', sonuc: written.value };
}

/** The window hears of the change after the commit. */
export const bulgulariYazCtx = (ctx: HandlerContext, request: FindingsRequest): FindingsOutcome =>
  bulgulariYazGuvenli(ctx.repo, request, ctx);

/** For views that anyone may read: who may not edit sees the result, but leaves no finding. */
export function bulgulariYazIzinli(ctx: HandlerContext, request: FindingsRequest): FindingsOutcome {
  if (!ctx.hasPermission('edit'))
    return {
      durum: 'atlandi',
      neden: 'Bulgu yazmak için düzenleme yetkisi gerekir; sonuç yalnız gösterildi.',
    };
  const company = request.companyId === null ? null : getCompany(ctx.db, request.companyId);
  if (company === undefined || company?.status === 'arsiv')
    return { durum: 'atlandi', neden: 'Şirket arşivde olduğu için bulgu yazılmadı.' };
  return bulgulariYazCtx(ctx, request);
}
