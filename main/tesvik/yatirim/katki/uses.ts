/*
 * Plans, writes, cancels and restores the uses of a certificate's contribution. Preview, writing
 * and restoring share one plan, built from the records now active, so they meet the same limits.
 * Bases are cumulative within a year: the input gives the year's total up to the period, while a
 * record keeps that total and also the part it adds. This is why records of one year and source
 * can be added or taken away only at the end of their chain. Each change is written to the audit
 * record after it is saved.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type {
  KatkiKullanimKaydi,
  tesvikUseAdd,
  tesvikUsePreview,
  tesvikUseStatus,
} from '#shared/contracts/tesvik/yatirim/katki.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { toMoney } from '#shared/money/decimal.ts';
import { type Figure, figure } from '#shared/money/figure.ts';
import { decimalToMinor, fromMinor, minorToLira } from '#shared/money/minor.ts';
import { settledFigure } from '#shared/money/settled.ts';
import { src } from '#shared/money/source-ref.ts';
import {
  comparePeriods,
  periodEndDate,
  periodLabel,
  periodLawDate,
  periodYear,
} from '#shared/tesvik/yatirim/katki/periods.ts';
import { chainOf, planContributionUse, type UsePlan } from '#shared/tesvik/yatirim/katki/planner.ts';
import { formatTRY } from '#shared/text/display.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import { USABLE_CERTIFICATE_STATUSES } from '#shared/vergi/tesvik/certificates.ts';
import { figuresToDto, toFigureDto } from '#shared/wire/figure-dto.ts';
import { saveWithHistory } from '../../../db/history/save.ts';
import { contributionUses } from '../../../db/schema/index.ts';
import { companyYears } from '../../../db/stores/sirket/fiscal-years.ts';
import type { IncentiveCertificateRow } from '../../../db/stores/tesvik/yatirim/certificates.ts';
import {
  type ContributionUseRow,
  findActivePeriodEarning,
  listContributionUses,
} from '../../../db/stores/tesvik/yatirim/contribution.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { auditRecord, changeStatus, requireActiveCompany, requireOwned } from '../../../router/guards.ts';
import { requireIncentiveCertificate } from '../certificates.ts';
import { companyNameOf, taxpayerOf } from '../forms.ts';
import { resolveTesvikParameters } from '../parameters.ts';
import { donemKaydi, ledgerCertificate, toLedgerUse, usesBeside } from './pack.ts';
import { reducedBaseOf } from './past-years.ts';
import { researchWarnings } from './research-deduction.ts';
import { keepCalculatedEarnings } from './terms.ts';

/** Stands for the number of a certificate that is gone. */
export const UNKNOWN_CERTIFICATE = 'Belge';

/**
 * Turns the stored amount into a figure whose source points back to its ledger row. The optional
 * outdated text goes to settledFigure; the callers in this file leave it out, as they have just
 * written the row.
 */
export function toUseDto(
  row: ContributionUseRow,
  certificateNo: string,
  companyName: string,
  outdated?: string,
): KatkiKullanimKaydi {
  const amount = fromMinor(row.usedContributionMinor);
  const source = src('kayit', row.id, `Katkı kullanımı ${certificateNo} · ${row.period}`, {
    amount,
    table: 'contribution_uses',
  });
  return {
    ...row,
    certificateNo,
    companyName,
    used: toFigureDto(settledFigure(figure(amount, [source], { unit: 'para' }), outdated)),
  };
}

/**
 * The certificate is passed to buildPlan as a loaded row, so its id is left out here.
 */
type Planned = Omit<InputOf<typeof tesvikUsePreview>, 'certificateId'>;

/** What a record would use, beside the other active ones. */
function buildPlan(ctx: HandlerContext, certificate: IncentiveCertificateRow, input: Planned) {
  // taxableBaseMinor is the year's base up to the period, not the part this record adds; the
  // planner returns that part as baseDelta.
  const { period, source, taxableBaseMinor, investmentPeriod, productionBaseMinor, exportBaseMinor } = input;
  const { companyId, id, certificateNo } = certificate;
  if (!USABLE_CERTIFICATE_STATUSES.includes(certificate.status))
    throw new ZvError('DOGRULAMA', 'İptal edilmiş veya arşivdeki belgeye katkı kullanımı eklenemez.');
  const records = donemKaydi(ctx.db, certificate, period);
  const parameters = resolveTesvikParameters(ctx.db, periodLawDate(period, companyYears(ctx.db, companyId)));
  const earning = findActivePeriodEarning(ctx.db, companyId, period, source);
  const otherCertificates = usesBeside(ctx.db, [companyId])(certificate);
  // Later periods of the same year in which other certificates have uses. The set removes
  // duplicates: two uses in the third quarter look up its earning once. Periods without a saved
  // earning are left out of the plan.
  const laterPeriods = new Set(
    otherCertificates
      .map((use) => use.period)
      .filter((one) => periodYear(one) === periodYear(period) && comparePeriods(one, period) > 0),
  );
  const plan = planContributionUse(
    {
      period,
      source,
      taxableBase: fromMinor(taxableBaseMinor),
      special: { uretim: minorToLira(productionBaseMinor), ihracat: minorToLira(exportBaseMinor) },
      periodEarning: earning ? fromMinor(earning.amountMinor) : null,
      laterEarnings: [...laterPeriods].flatMap((later) => {
        const found = findActivePeriodEarning(ctx.db, companyId, later, source);
        return found ? [{ period: later, earning: fromMinor(found.amountMinor) }] : [];
      }),
      earningsShared: records.earningsShared,
      investmentPeriod,
      certificate: { ...ledgerCertificate(records), ...taxpayerOf(ctx.db, companyId) },
      existing: records.uses.map((use) => toLedgerUse(use, certificateNo)),
      otherCertificates,
    },
    parameters,
  );
  const year = periodYear(period);
  // A use may be put in before existing ones. What remains at the end of the latest period shows
  // whether it still fits: with 300,000 left there, a use of 400,000 brings the warning. It is a
  // warning and not a block, so the use can still be written.
  const later = records.uses.filter((use) => comparePeriods(use.period, period) > 0);
  const last = later.sort((a, b) => comparePeriods(a.period, b.period)).at(-1)?.period;
  const leftToLast = last && donemKaydi(ctx.db, certificate, last).evaluation.remaining.value;
  // A remainder of zero is still a decimal object and passes this test, so a used-up certificate
  // warns too; only a missing value skips it.
  if (leftToLast && plan.used.value?.greaterThan(leftToLast))
    plan.warnings.push(
      `${periodLabel(last)} sonunda ${formatTRY(leftToLast)} katkı kalıyor; bu kullanım yazılırsa sonraki kayıtlar belgeye sığmaz. Onları iptal edip sırayla yeniden yazın.`,
    );
  // Adds up the year's reduced bases over this certificate and the others. Records of the same
  // certificate and source are left out because the plan's reduced base already includes the
  // earlier ones: with 100 recorded and a plan of 160 the sum must grow by 160, not 260.
  const claimed = topla(
    [...records.uses.map((use) => toLedgerUse(use, certificateNo)), ...otherCertificates]
      .filter((use) => periodYear(use.period) === year && (use.certificateId !== id || use.source !== source))
      .map((use) => use.reducedBase ?? use.taxableBase),
  ).plus(plan.reducedBase.value ?? 0);
  if (plan.ok) plan.warnings.push(...researchWarnings(ctx.db, [{ companyId, year, claimed }]));
  // The rate goes into the record as text with six decimals, so 0.25 is kept as 0.250000.
  return { plan, corporateRate: parameters.corporateRate?.value.toFixed(6) ?? '0.000000' };
}

/**
 * Separates writing from previewing. A preview returns a blocked plan for display, while addUse
 * stops here with the error on the base field, before a record is saved.
 */
function assertPlanned({ block }: UsePlan): void {
  if (block) throw fieldError('taxableBaseMinor', block.message);
}

export function previewUse(input: InputOf<typeof tesvikUsePreview>, ctx: HandlerContext) {
  const certificate = requireIncentiveCertificate(ctx, { ...input, id: input.certificateId });
  return figuresToDto(buildPlan(ctx, certificate, input).plan);
}

/**
 * A figure without a value counts as zero, so the stored amounts are always numbers.
 */
const minorOf = ({ value }: Figure) => (value ? decimalToMinor(value) : 0);

export function addUse(input: InputOf<typeof tesvikUseAdd>, ctx: HandlerContext) {
  const { companyId, certificateId, period, source, taxableBaseMinor, note } = input;
  const { productionBaseMinor, exportBaseMinor } = input;
  const company = requireActiveCompany(ctx, companyId);
  const certificate = requireIncentiveCertificate(ctx, { companyId, id: certificateId });
  ctx.assertMonthOpen(companyId, periodEndDate(period, companyYears(ctx.db, companyId)));
  // Must come before buildPlan, which reads the period's earning from the database. Run later, the
  // plan would be limited by the old earning or find none.
  keepCalculatedEarnings(input, ctx);
  const { certificateNo, discountRate } = certificate;
  const chain = chainOf(
    listContributionUses(ctx.db, { certificateIds: [certificateId], statuses: ['aktif'] }),
    input,
  );
  // Sum of the reduced bases that the year's earlier records hold. It is subtracted below because
  // the plan's reduced base is cumulative: a plan of 200 after records of 120 stores 80.
  const reducedBefore = decimalToMinor(toMoney(topla(chain.map(reducedBaseOf))));
  const { plan, corporateRate } = buildPlan(ctx, certificate, input);
  assertPlanned(plan);
  const amounts = {
    taxableBaseMinor: minorOf(plan.baseDelta),
    usedContributionMinor: minorOf(plan.used),
    // A record holds what it adds to the year's earlier ones.
    reducedBaseMinor: minorOf(plan.reducedBase) - reducedBefore,
    cappedBy: plan.cappedBy,
  };
  // Both forms of the base are stored. After a first quarter of 100, a second quarter typed as 250
  // keeps 150 as its own part and 250 as the cumulative base; assertReturns later needs both. The
  // rates are copied too, so the record keeps those it was written with.
  const saved = saveWithHistory(
    contributionUses,
    {
      ...amounts,
      companyId,
      certificateId,
      period,
      source,
      cumulativeBaseMinor: taxableBaseMinor,
      productionBaseMinor,
      exportBaseMinor,
      corporateRate,
      discountRate,
      note,
    },
    ctx.repo,
    'Katkı kullanımı eklendi',
  );
  auditRecord(ctx, {
    table: 'contribution_uses',
    id: saved.id,
    companyId,
    after: { certificateNo, period, source, ...amounts },
  });
  return { use: toUseDto(saved, certificateNo, company.name), plan: figuresToDto(plan) };
}

type Change = 'iptal' | 'etkinlestirme';

/** The other active records of the year that the use belongs to, by source. */
const chainBeside = ({ db }: HandlerContext, use: ContributionUseRow) =>
  chainOf(
    listContributionUses(db, { certificateIds: [use.certificateId], statuses: ['aktif'] }).filter(
      ({ id }) => id !== use.id,
    ),
    use,
  );

/**
 * Lets only the end of a chain change. With records for the first and second quarters, cancelling
 * the first is refused until the second is cancelled, because the second's own part was worked out
 * from the first.
 */
function assertChainEdge(
  chain: readonly ContributionUseRow[],
  { period }: ContributionUseRow,
  change: Change,
) {
  const later = chain.find((use) => comparePeriods(use.period, period) > 0);
  if (later)
    throw new ZvError(
      'DOGRULAMA',
      `${later.period} dönemi için daha sonraki bir kayıt var; geçici vergi kayıtları kümülatiftir. ${period} kaydı ${change === 'iptal' ? 'iptal edilmeden' : 'yeniden etkinleştirilmeden'} önce ${later.period} kaydını iptal edin.`,
    );
}

/** A record comes back only as it was: the year still adds up to its base, and the limits still hold its use. */
function assertReturns(ctx: HandlerContext, certificate: IncentiveCertificateRow, use: ContributionUseRow) {
  const { period, source, cumulativeBaseMinor, taxableBaseMinor, usedContributionMinor } = use;
  requireActiveCompany(ctx, use.companyId);
  const chain = chainBeside(ctx, use);
  // This check comes first: a second active record for the period would count the same base twice,
  // and the edge check looks only at later periods.
  if (chain.some((other) => other.period === period))
    throw new ZvError(
      'DOGRULAMA',
      `${period} dönemi için aynı kaynakta etkin bir kullanım kaydı var; kayıt yeniden etkinleştirilemez (çift kullanım engeli).`,
    );
  assertChainEdge(chain, use, 'etkinlestirme');
  // Starts from the record's own part and adds the rest of the chain. A record of 150 written for
  // 250 returns beside an earlier 100; if that one has been replaced by 120, the total is 270 and
  // it is refused.
  const total = chain.reduce((sum, other) => sum + other.taxableBaseMinor, taxableBaseMinor);
  if (total !== cumulativeBaseMinor)
    throw new ZvError(
      'DOGRULAMA',
      `${period} kaydı ${formatTRY(fromMinor(cumulativeBaseMinor))} kümülatif matrahla yazılmıştı; yılın önceki kayıtları değiştiği için artık bu tutarı vermiyor. Kaydı etkinleştirmek yerine dönemin matrahını yeniden yazın.`,
    );
  // Plans the record again from its cumulative base, as buildPlan expects. It is still inactive,
  // so it isn't in the chain that chainBeside returned either.
  const { plan } = buildPlan(ctx, certificate, {
    companyId: use.companyId,
    period,
    source,
    taxableBaseMinor: cumulativeBaseMinor,
    productionBaseMinor: use.productionBaseMinor,
    exportBaseMinor: use.exportBaseMinor,
    // Other income was admitted only while the investment went on.
    investmentPeriod: source === 'diger',
  });
  if (plan.block) throw new ZvError('DOGRULAMA', plan.block.message);
  // The use is restored with its stored amount, so the present limits must allow at least that
  // much. If 150 was stored and the plan now gives 120 it is refused; a plan that gives more is
  // accepted.
  if (minorOf(plan.used) < usedContributionMinor)
    throw new ZvError(
      'DOGRULAMA',
      `${period} kaydının kullandığı ${formatTRY(fromMinor(usedContributionMinor))} katkı bugünkü havuza ve sınırlara sığmıyor (en çok ${formatTRY(plan.used.value)}). Dönemin matrahını yeniden yazın.`,
    );
}

/**
 * Only a step into or out of the active status touches the chain. Restoring runs the full set of
 * checks, leaving needs just the edge check, and a change between two inactive statuses needs
 * neither. Both run before changeStatus, while the records still stand as they were.
 */
export function setUseStatus(change: InputOf<typeof tesvikUseStatus>, ctx: HandlerContext) {
  const { companyId, id, status, reason } = change;
  const before = requireOwned(ctx, contributionUses, change, 'Katkı kullanımı');
  const certificate = requireIncentiveCertificate(ctx, { companyId, id: before.certificateId });
  ctx.assertMonthOpen(companyId, periodEndDate(before.period, companyYears(ctx.db, companyId)));
  if (before.status !== 'aktif' && status === 'aktif') assertReturns(ctx, certificate, before);
  if (before.status === 'aktif' && status !== 'aktif')
    assertChainEdge(chainBeside(ctx, before), before, 'iptal');
  const saved = changeStatus(ctx, contributionUses, before, change, ['aktif']);
  auditRecord(ctx, {
    table: 'contribution_uses',
    id,
    companyId,
    before: { status: before.status },
    after: { status },
    reason,
  });
  // The certificate was loaded before the change and supplies the number shown with the use.
  return toUseDto(saved, certificate.certificateNo, companyNameOf(ctx, companyId));
}
