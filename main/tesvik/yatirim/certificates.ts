/*
 * Handles the window's requests to list, add, edit and change the status of incentive certificates
 * and the spendings under them. A write runs its checks first, then saves with history, records
 * the audit entry and answers with the freshly evaluated form. The checks must come before the
 * save, and the old row must be read before it too, since the audit entry compares both. Spendings
 * hang on a certificate: its status decides whether they can be added, edited or made active
 * again, and its life decides which of their tags count.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  tesvikCertificateAdd,
  tesvikCertificateStatus,
  tesvikCertificates,
  tesvikCertificateUpdate,
  tesvikSpendingAdd,
  tesvikSpendingStatus,
  tesvikSpendings,
  tesvikSpendingUpdate,
} from '#shared/contracts/tesvik/yatirim/certificates.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { TESVIK_CERTIFICATE_STATUS_LABELS } from '#shared/tesvik/yatirim/records.ts';
import { CERTIFICATE_STATUSES, USABLE_CERTIFICATE_STATUSES } from '#shared/vergi/tesvik/certificates.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { incentiveCertificates, incentiveSpendings } from '../../db/schema/index.ts';
import {
  findActiveCertificateByNo,
  type IncentiveCertificateRow,
  listIncentiveCertificates,
} from '../../db/stores/tesvik/yatirim/certificates.ts';
import {
  countSpendings,
  type IncentiveSpendingRow,
  pageOfSpendings,
} from '../../db/stores/tesvik/yatirim/spendings.ts';
import { companyNames } from '../../karar/kayitli/stored.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import { auditRecord, changeStatus, requireActiveCompany, requireOwned } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import {
  certificateForms,
  loadCertificateDto,
  SPENDING_PAGE,
  toSpendingDto,
  UNKNOWN_COMPANY,
} from './forms.ts';
import { lifeOf } from './lives.ts';

export function registerCertificateHandlers(router: Router): void {
  router.handle(tesvikCertificates, listCertificates);
  router.handle(tesvikCertificateAdd, addCertificate);
  router.handle(tesvikCertificateUpdate, updateCertificate);
  router.handle(tesvikCertificateStatus, setCertificateStatus);
  router.handle(tesvikSpendings, listSpendings);
  router.handle(tesvikSpendingAdd, addSpending);
  router.handle(tesvikSpendingUpdate, updateSpending);
  router.handle(tesvikSpendingStatus, setSpendingStatus);
}

/**
 * Ownership is checked by the pair: an id is looked up together with the company it is said to
 * belong to.
 */
interface Named {
  companyId: string;
  id: string;
}

/** The company's own certificate. */
export const requireIncentiveCertificate = (
  ctx: Pick<HandlerContext, 'db'>,
  named: Named,
): IncentiveCertificateRow => requireOwned(ctx, incentiveCertificates, named, 'Teşvik belgesi');

/**
 * Both sides of an audit entry go through this view, so they can be compared field by field. A new
 * column shows up in the audit entries only once it is added here.
 */
export const certificateAuditView = (row: IncentiveCertificateRow) => ({
  certificateNo: row.certificateNo,
  decisionRef: row.decisionRef,
  subject: row.subject,
  region: row.region,
  investmentMinor: row.investmentMinor,
  contributionRate: row.contributionRate,
  discountRate: row.discountRate,
  startDate: row.startDate,
  endDate: row.endDate,
  regime: row.regime,
  applicationDate: row.applicationDate,
  usedContributionMinor: row.usedContributionMinor,
  leftContributionMinor: row.leftContributionMinor,
  leftContributionYear: row.leftContributionYear,
  status: row.status,
});

/**
 * A number may be held once per company. When a stored certificate is checked, ownId leaves it out
 * of the search; a new one has no id to leave out.
 */
export function assertCertificateNoFree(
  { db }: Pick<HandlerContext, 'db'>,
  companyId: string,
  certificateNo: string,
  ownId?: string,
): void {
  // The error is tied to the number's field and names the holder's status, so the user can tell
  // which record is in the way.
  const taken = findActiveCertificateByNo(db, companyId, certificateNo, ownId);
  if (taken)
    throw fieldError(
      'certificateNo',
      `Bu şirkette ${certificateNo} numaralı teşvik belgesi zaten kayıtlı (${TESVIK_CERTIFICATE_STATUS_LABELS[taken.status]}).`,
    );
}

function listCertificates(
  { companyId, includeArchived }: InputOf<typeof tesvikCertificates>,
  ctx: HandlerContext,
) {
  const companyIds = companyIdsInReach(ctx, companyId);
  // An empty status list means no limit by status, which is how archived certificates get in.
  const certificates = listIncentiveCertificates(ctx.db, {
    companyIds,
    statuses: includeArchived ? [] : CERTIFICATE_STATUSES.filter((status) => status !== 'arsiv'),
  });
  // Names are fetched once for all the companies in reach instead of once per certificate.
  const names = companyNames(ctx.db, companyIds);
  const companyNameOf = (id: string) => names.get(id) ?? UNKNOWN_COMPANY;
  // certificateForms runs once here and loads everything for the list; map then calls the function
  // it returned for each row.
  return certificates.map(certificateForms(ctx, certificates, { companyNameOf, includeArchived }));
}

function listSpendings(
  { companyId, certificateId, includeArchived, offset }: InputOf<typeof tesvikSpendings>,
  ctx: HandlerContext,
) {
  // The page and the count below are read by certificate id alone, so this check is what ties them
  // to the company.
  const certificate = requireIncentiveCertificate(ctx, { companyId, id: certificateId });
  const statuses = includeArchived ? [] : (['aktif'] as const);
  const life = lifeOf(ctx.db, certificate);
  // The total uses the same statuses as the page, otherwise paging would run past the end or stop
  // early. With 230 matching spendings and an offset of 100, the page holds the 101st to the 200th
  // and the total stays 230.
  return {
    spendings: pageOfSpendings(ctx.db, certificateId, statuses, { offset, limit: SPENDING_PAGE }).map((row) =>
      toSpendingDto(row, life),
    ),
    total: countSpendings(ctx.db, certificateId, statuses),
  };
}

function addCertificate(input: InputOf<typeof tesvikCertificateAdd>, ctx: HandlerContext) {
  const { companyId } = input;
  requireActiveCompany(ctx, companyId, 'teşvik belgesi');
  assertCertificateNoFree(ctx, companyId, input.certificateNo);
  const saved = saveWithHistory(incentiveCertificates, input, ctx.repo, 'Teşvik belgesi eklendi');
  // The audit entry and the answer are built from the saved row, not from the input.
  auditRecord(ctx, {
    table: 'incentive_certificates',
    id: saved.id,
    companyId,
    after: certificateAuditView(saved),
  });
  return loadCertificateDto(ctx, saved);
}

function updateCertificate(input: InputOf<typeof tesvikCertificateUpdate>, ctx: HandlerContext) {
  const { companyId, id } = input;
  requireActiveCompany(ctx, companyId);
  const before = requireIncentiveCertificate(ctx, input);
  // An archived certificate has to be brought back through a status change before it can be
  // edited.
  if (before.status === 'arsiv') throw new ZvError('DOGRULAMA', 'Arşivdeki belge düzenlenemez.');
  // Passing its own id keeps an unchanged number from clashing with itself.
  assertCertificateNoFree(ctx, companyId, input.certificateNo, id);
  const saved = saveWithHistory(incentiveCertificates, input, ctx.repo, 'Teşvik belgesi güncellendi');
  auditRecord(ctx, {
    table: 'incentive_certificates',
    id,
    companyId,
    before: certificateAuditView(before),
    after: certificateAuditView(saved),
  });
  return loadCertificateDto(ctx, saved);
}

function setCertificateStatus(input: InputOf<typeof tesvikCertificateStatus>, ctx: HandlerContext) {
  const { companyId, id, status, reason } = input;
  const before = requireIncentiveCertificate(ctx, input);
  // Only a move to a usable status needs an active company, so a certificate can still be archived
  // after its company has stopped being active.
  if (USABLE_CERTIFICATE_STATUSES.includes(status)) requireActiveCompany(ctx, companyId);
  // Somebody may have given its number away while it lay in the archive.
  if (before.status === 'arsiv' && status !== 'arsiv')
    assertCertificateNoFree(ctx, companyId, before.certificateNo, id);
  const saved = changeStatus(ctx, incentiveCertificates, before, input, USABLE_CERTIFICATE_STATUSES);
  auditRecord(ctx, {
    table: 'incentive_certificates',
    id,
    companyId,
    before: certificateAuditView(before),
    after: certificateAuditView(saved),
    reason,
  });
  return loadCertificateDto(ctx, saved);
}

/**
 * Shared by adding a spending and by making an archived one active again, as both put an amount
 * under the certificate.
 */
function assertTakesSpendings({ status }: IncentiveCertificateRow): void {
  if (!USABLE_CERTIFICATE_STATUSES.includes(status))
    throw new ZvError('DOGRULAMA', 'İptal edilmiş veya arşivdeki belgeye harcama eklenemez.');
}

/**
 * Tags are stored as one comma-separated text. Splitting an empty text gives one empty entry,
 * which the filter removes, so a spending without tags is logged with an empty list.
 */
const spendingAudit = ({ spentOn, amountMinor, kind, tags }: IncentiveSpendingRow) => ({
  spentOn,
  amountMinor,
  kind,
  tags: tags.split(',').filter(Boolean),
});

function addSpending(
  { certificateId, tags, ...input }: InputOf<typeof tesvikSpendingAdd>,
  ctx: HandlerContext,
) {
  const { companyId } = input;
  requireActiveCompany(ctx, companyId, 'harcama');
  const certificate = requireIncentiveCertificate(ctx, { companyId, id: certificateId });
  assertTakesSpendings(certificate);
  // The currency is copied from the certificate, so a spending can't be added in another one.
  const saved = saveWithHistory(
    incentiveSpendings,
    { ...input, certificateId, currency: certificate.currency, tags: tags.join(',') },
    ctx.repo,
    'Yatırım harcaması eklendi',
  );
  // The certificate's number is added because the spending's own fields don't tell where it
  // belongs.
  auditRecord(ctx, {
    table: 'incentive_spendings',
    id: saved.id,
    companyId,
    after: { certificateNo: certificate.certificateNo, ...spendingAudit(saved) },
  });
  return toSpendingDto(saved, lifeOf(ctx.db, certificate));
}

function updateSpending({ tags, ...input }: InputOf<typeof tesvikSpendingUpdate>, ctx: HandlerContext) {
  const { companyId, id } = input;
  requireActiveCompany(ctx, companyId);
  const before = requireOwned(ctx, incentiveSpendings, input, 'Yatırım harcaması');
  if (before.status === 'arsiv') throw new ZvError('DOGRULAMA', 'Arşivdeki harcama düzeltilemez.');
  // The certificate is found through the stored spending, so the rule below is applied to the one
  // it really hangs on.
  const certificate = requireIncentiveCertificate(ctx, { companyId, id: before.certificateId });
  if (!USABLE_CERTIFICATE_STATUSES.includes(certificate.status))
    throw new ZvError('DOGRULAMA', 'İptal edilmiş veya arşivdeki belgenin harcaması düzeltilemez.');
  const saved = saveWithHistory(
    incentiveSpendings,
    { ...input, tags: tags.join(',') },
    ctx.repo,
    'Yatırım harcaması düzeltildi',
  );
  auditRecord(ctx, {
    table: 'incentive_spendings',
    id,
    companyId,
    before: spendingAudit(before),
    after: spendingAudit(saved),
  });
  return toSpendingDto(saved, lifeOf(ctx.db, certificate));
}

function setSpendingStatus(input: InputOf<typeof tesvikSpendingStatus>, ctx: HandlerContext) {
  const { companyId, id, status, reason } = input;
  const before = requireOwned(ctx, incentiveSpendings, input, 'Yatırım harcaması');
  const certificate = requireIncentiveCertificate(ctx, { companyId, id: before.certificateId });
  // Archiving a spending skips both checks and so works under a cancelled certificate too; making
  // it active again doesn't.
  if (status === 'aktif') {
    requireActiveCompany(ctx, companyId);
    assertTakesSpendings(certificate);
  }
  const saved = changeStatus(ctx, incentiveSpendings, before, input, ['aktif']);
  // Unlike an edit, this entry holds just the two statuses and the reason.
  auditRecord(ctx, {
    table: 'incentive_spendings',
    id,
    companyId,
    before: { status: before.status },
    after: { status },
    reason,
  });
  return toSpendingDto(saved, lifeOf(ctx.db, certificate));
}
