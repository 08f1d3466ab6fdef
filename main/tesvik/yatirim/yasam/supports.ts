/*
 * Saves the support workflows of a certificate and the links that trace them to records elsewhere.
 * A certificate has at most one active workflow for each support type, and this is checked both on
 * saving and when a cancelled one returns. Links hang on the support and not on the certificate:
 * they need an active company and an active support, but the certificate may be cancelled. Each
 * write leaves a history entry and an audit record, through the shared member functions or, for a
 * new link, in addLink itself.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type {
  yasamLinkAdd,
  yasamLinkStatus,
  yasamSupportSave,
  yasamSupportStatus,
} from '#shared/contracts/tesvik/yatirim/yasam-records.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { SUPPORT_LINK_KINDS } from '#shared/tesvik/yatirim/yasam/link-kinds.ts';
import { findById, saveWithHistory } from '../../../db/history/save.ts';
import {
  bookEntries,
  cashPlans,
  incentiveSupportLinks,
  incentiveSupports,
  payrollCalculations,
} from '../../../db/schema/index.ts';
import {
  type IncentiveSupportRow,
  listIncentiveSupports,
} from '../../../db/stores/tesvik/yatirim/lifecycle.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { auditRecord, requireActiveCompany, requireOwned } from '../../../router/guards.ts';
import { requireOpenCertificate } from './certificate.ts';
import { type MemberKind, saveMember, setMemberStatus } from './member.ts';

const SUPPORT: MemberKind<typeof incentiveSupports> = {
  table: incentiveSupports,
  label: 'Destek kaydı',
  noun: 'Destek iş akışı',
  audited: [
    'supportType',
    'estimatedMinor',
    'approvedMinor',
    'approvalRef',
    'earnedMinor',
    'usedMinor',
    'collectedMinor',
  ],
};

/**
 * The id is null for a workflow that is not stored yet.
 */
type Workflow = Pick<IncentiveSupportRow, 'certificateId' | 'supportType'> & { id: string | null };

/**
 * Refuses a second active workflow of the same type. The workflow's own id is left out, so that
 * correcting it does not clash with itself; for a new one the id is null and any active one of
 * that type is a clash.
 */
function assertOnlyOne({ db }: HandlerContext, { id, certificateId, supportType }: Workflow): void {
  const others = listIncentiveSupports(db, { certificateIds: [certificateId], statuses: ['aktif'] });
  if (others.some((other) => other.supportType === supportType && other.id !== id))
    throw fieldError(
      'supportType',
      'Bu belgede bu destek türü için zaten etkin bir iş akışı var; onu güncelleyin.',
    );
}

export const saveSupport = (input: InputOf<typeof yasamSupportSave>, ctx: HandlerContext) =>
  saveMember(ctx, SUPPORT, requireOpenCertificate(ctx, input), input, (before) => {
    // Links and amounts already recorded belong to the stored type, so a correction may change the
    // figures but not the type.
    if (before && before.supportType !== input.supportType)
      throw fieldError('supportType', 'Destek türü sonradan değiştirilemez; yeni bir destek kaydı ekleyin.');
    assertOnlyOne(ctx, input);
  });

/**
 * Cancelling frees the type for a new workflow. If one was added meanwhile, the old one cannot
 * return until that is cancelled.
 */
export const setSupportStatus = (change: InputOf<typeof yasamSupportStatus>, ctx: HandlerContext) =>
  setMemberStatus(ctx, SUPPORT, change, (support) => {
    requireOpenCertificate(ctx, support);
    assertOnlyOne(ctx, support);
  });

/**
 * The keys are the table names that SUPPORT_LINK_KINDS gives, so a link kind that names a further
 * table needs an entry here too.
 */
const LINKED_TABLES = {
  book_entries: bookEntries,
  payroll_calculations: payrollCalculations,
  cash_plans: cashPlans,
} as const;

/** A support of a cancelled certificate may still be linked: what it brought has to be traced. */
function requireActiveSupport(ctx: HandlerContext, named: { companyId: string; id: string }) {
  requireActiveCompany(ctx, named.companyId);
  const support = requireOwned(ctx, incentiveSupports, named, SUPPORT.label);
  if (support.status !== 'aktif')
    throw new ZvError('DOGRULAMA', 'İptal edilmiş destek kaydına bağlantı eklenemez.');
  return support;
}

export function addLink(input: InputOf<typeof yasamLinkAdd>, ctx: HandlerContext) {
  const { companyId, supportId, kind, refLabel } = input;
  const support = requireActiveSupport(ctx, { companyId, id: supportId });
  // Table and id are stored together or not at all. A kind without a table, or a link without an
  // id, ends with both null and is known by its label only.
  const refTable = input.refId ? SUPPORT_LINK_KINDS[kind].table : null;
  if (
    refTable &&
    input.refId &&
    findById(ctx, LINKED_TABLES[refTable], input.refId)?.companyId !== support.companyId
  )
    throw fieldError(
      'refId',
      'Seçilen kaynak kayıt bu şirkette bulunamadı; kimliği kontrol edin veya kaynağı yalnız ad olarak yazın.',
    );
  // The id is kept only with a table: for a kind without one, `refTable && input.refId` gives null
  // even if an id was sent.
  const saved = saveWithHistory(
    incentiveSupportLinks,
    { ...input, refTable, refId: refTable && input.refId },
    ctx.repo,
    'Destek bağlantısı eklendi',
  );
  auditRecord(ctx, {
    table: 'incentive_support_links',
    id: saved.id,
    companyId,
    after: { supportId, kind, refTable, refLabel },
  });
  return saved;
}

/**
 * A link comes back only while its support is active. The source record it names is not looked up
 * again.
 */
export const setLinkStatus = (change: InputOf<typeof yasamLinkStatus>, ctx: HandlerContext) =>
  setMemberStatus(
    ctx,
    { table: incentiveSupportLinks, label: 'Destek bağlantısı' },
    change,
    ({ companyId, supportId }) => void requireActiveSupport(ctx, { companyId, id: supportId }),
  );
