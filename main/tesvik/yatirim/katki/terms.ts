// What the screen of the reduced corporate tax keeps: a period's earnings, and what certificates don't say.
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { tesvikUseAdd } from '#shared/contracts/tesvik/yatirim/katki.ts';
import {
  indirimliKvBaglam,
  indirimliKvBelgeEkiKaydet,
  indirimliKvKazancKaydet,
} from '#shared/contracts/tesvik/yatirim/reduced-tax.ts';
import { periodEndDate } from '#shared/tesvik/yatirim/katki/periods.ts';
import { CONTRIBUTION_SOURCES } from '#shared/tesvik/yatirim/records.ts';
import { USABLE_CERTIFICATE_STATUSES } from '#shared/vergi/tesvik/certificates.ts';
import { assertExpectedVersion, saveWithHistory } from '../../../db/history/save.ts';
import { contributionPeriodEarnings, kvCertificateTerms } from '../../../db/schema/index.ts';
import { companyYears } from '../../../db/stores/sirket/fiscal-years.ts';
import { listIncentiveCertificates } from '../../../db/stores/tesvik/yatirim/certificates.ts';
import {
  findActivePeriodEarning,
  type KvCertificateTermsRow,
  listKvCertificateTerms,
} from '../../../db/stores/tesvik/yatirim/contribution.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { assertCanCreate, auditRecord, requireActiveCompany } from '../../../router/guards.ts';
import type { Router } from '../../../router/router.ts';
import { livesOf } from '../lives.ts';
import { requireOpenCertificate } from '../yasam/certificate.ts';

/**
 * keepCalculatedEarnings below has no route of its own: addUse in uses.ts calls it, and it writes
 * through the same saveEarning that answers the request for a typed earning.
 */
export function registerIndirimliKvService(router: Router): void {
  router.handle(indirimliKvBaglam, contextOf);
  router.handle(indirimliKvKazancKaydet, saveEarning);
  router.handle(indirimliKvBelgeEkiKaydet, saveTerms);
}

/**
 * Joins the saved terms and the lives to the certificates by id. A certificate without saved terms
 * still appears, with ek null, and one without a life gets null dates. An earning that nobody has
 * saved is null, which differs from a saved zero.
 */
function contextOf(
  { companyId, donem }: InputOf<typeof indirimliKvBaglam>,
  { db }: HandlerContext,
): ResultOf<typeof indirimliKvBaglam> {
  const terms = new Map(
    listKvCertificateTerms(db, { companyIds: [companyId] }).map((row) => [row.certificateId, row]),
  );
  // The certificate list decides what is returned: terms are read for the whole company, but those
  // of a certificate in another status find no row to join and drop out.
  const usable = { companyIds: [companyId], statuses: USABLE_CERTIFICATE_STATUSES };
  const certificates = listIncentiveCertificates(db, usable);
  const lives = livesOf(db, certificates);
  return {
    belgeler: certificates.map((row) => ({
      id: row.id,
      certificateNo: row.certificateNo,
      status: row.status,
      basvuruTarihi: lives.get(row.id)?.appliedOn ?? null,
      belgeTarihi: lives.get(row.id)?.issuedOn ?? null,
      revizyonTarihi: lives.get(row.id)?.revisedOn ?? null,
      tamamlamaVizesiTarihi: row.completionVisaDate,
      ek: terms.get(row.id) ?? null,
    })),
    kazancYatirim: findActivePeriodEarning(db, companyId, donem, 'yatirim') ?? null,
    kazancDiger: findActivePeriodEarning(db, companyId, donem, 'diger') ?? null,
  };
}

/**
 * Keeps one active earning for a company, period and source: the row found under these three is
 * updated, otherwise a new one is added. The checks come before the write, and the month that must
 * be open is the one in which the period ends.
 */
function saveEarning(input: InputOf<typeof indirimliKvKazancKaydet>, ctx: HandlerContext) {
  const { companyId, period, source, amountMinor, basis, version } = input;
  requireActiveCompany(ctx, companyId);
  ctx.assertMonthOpen(companyId, periodEndDate(period, companyYears(ctx.db, companyId)));
  const before = findActivePeriodEarning(ctx.db, companyId, period, source);
  // The caller's version is compared with the row as it is stored now, so an edit based on an
  // older reading is refused before it can replace a newer amount.
  assertExpectedVersion('contribution_period_earnings', before, version);
  if (!before) assertCanCreate(ctx);
  // The id and version of the stored row turn this into an update; when both are undefined a new
  // row is added.
  const saved = saveWithHistory(
    contributionPeriodEarnings,
    { companyId, period, source, amountMinor, basis, id: before?.id, version: before?.version },
    ctx.repo,
    before ? 'Dönem kazancı güncellendi' : 'Dönem kazancı eklendi',
  );
  auditRecord(ctx, {
    table: 'contribution_period_earnings',
    id: saved.id,
    companyId,
    before: before && { amountMinor: before.amountMinor, basis: before.basis },
    after: { period, source, amountMinor, basis },
  });
  return saved;
}

/**
 * This text is also a marker: it is stored as the basis, and keepCalculatedEarnings recognises its
 * own rows by it. If the wording changes, rows saved under the old one count as typed by a user
 * and are no longer updated.
 */
const CALCULATED = 'İndirimli kurumlar vergisi hesabından';

/** Keeps the earnings of a calculation whose uses are written; what a user has typed himself stays. */
export function keepCalculatedEarnings(
  { companyId, period, periodEarnings }: InputOf<typeof tesvikUseAdd>,
  ctx: HandlerContext,
): void {
  const told = { yatirim: periodEarnings?.yatirimMinor, diger: periodEarnings?.digerMinor };
  for (const source of CONTRIBUTION_SOURCES) {
    const amountMinor = told[source] ?? null;
    const before = findActivePeriodEarning(ctx.db, companyId, period, source);
    // A source that the calculation doesn't tell is left alone, while a told zero is an amount and
    // is saved. An equal amount is skipped, so writing several uses of one calculation adds no
    // further history.
    if (amountMinor === null || amountMinor === before?.amountMinor) continue;
    // A stored 500 with the calculated basis becomes 700 when 700 is told; a stored 500 with any
    // other basis stays 500.
    if (before && before.basis !== CALCULATED) continue;
    const version = before?.version ?? null;
    // The version was read just above, so the check in saveEarning compares the row with its
    // present state and not with what the user last saw.
    saveEarning({ companyId, period, source, amountMinor, basis: CALCULATED, version }, ctx);
  }
}

/**
 * Used for both sides of the audit record, so before and after hold the same fields and can be
 * compared one by one. A new column of the terms needs a line here to appear there.
 */
const termsAudit = (row: KvCertificateTermsRow) => ({
  investmentStartDate: row.investmentStartDate,
  partialOperationDate: row.partialOperationDate,
  fullOperationDate: row.fullOperationDate,
  firstPeriodYear: row.firstPeriodYear,
  transferDate: row.transferDate,
  otherIncomeShare: row.otherIncomeShare,
  investmentKind: row.investmentKind,
  incomeTracking: row.incomeTracking,
  regimeOverride: row.regimeOverride,
  asgariOverride: row.asgariOverride,
  overrideReason: row.overrideReason,
});

/**
 * Replaces a certificate's terms as a whole with the input. The stored row is looked up by
 * certificate and supplies the id, so a second save updates the first instead of adding another
 * row.
 */
function saveTerms(input: InputOf<typeof indirimliKvBelgeEkiKaydet>, ctx: HandlerContext) {
  const { companyId, certificateId, version } = input;
  requireOpenCertificate(ctx, input);
  const [before] = listKvCertificateTerms(ctx.db, { certificateIds: [certificateId] });
  assertExpectedVersion('kv_certificate_terms', before, version);
  if (!before) assertCanCreate(ctx);
  const saved = saveWithHistory(
    kvCertificateTerms,
    { ...input, id: before?.id },
    ctx.repo,
    before ? 'Belge ek bilgileri güncellendi' : 'Belge ek bilgileri eklendi',
  );
  auditRecord(ctx, {
    table: 'kv_certificate_terms',
    id: saved.id,
    companyId,
    before: before && termsAudit(before),
    after: termsAudit(saved),
  });
  return saved;
}
