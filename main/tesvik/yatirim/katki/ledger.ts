/*
 * Answers two read requests about investment contribution: the ledger of the companies within the
 * caller's reach, and the declaration guide for one certificate. Both load stored certificates and
 * uses, work out which recorded uses are outdated, and pass the result through the shared
 * calculations before turning figures into wire DTOs. The ledger keeps one shared list of uses and
 * one map from use id to the reason it is outdated, and its warnings, pools, uses and periods are
 * built from these. The guide needs a certificate that the caller may see before it reads anything
 * else.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { tesvikGuide, tesvikLedger } from '#shared/contracts/tesvik/yatirim/katki.ts';
import { D } from '#shared/money/decimal.ts';
import { figure } from '#shared/money/figure.ts';
import { fromMinor, minorToLira } from '#shared/money/minor.ts';
import { settledFigure } from '#shared/money/settled.ts';
import { src } from '#shared/money/source-ref.ts';
import { buildDeclarationGuide, TESVIK_GUIDE_DISCLAIMER } from '#shared/tesvik/yatirim/katki/guide.ts';
import { periodLawDate, periodYear } from '#shared/tesvik/yatirim/katki/periods.ts';
import { summarizeLedger } from '#shared/tesvik/yatirim/katki/summary.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import { notBegun } from '#shared/vergi/tesvik/certificate-life.ts';
import { USABLE_CERTIFICATE_STATUSES } from '#shared/vergi/tesvik/certificates.ts';
import { figuresToCappedDto, figuresToDto } from '#shared/wire/figure-dto.ts';
import { companyYears } from '../../../db/stores/sirket/fiscal-years.ts';
import { listIncentiveCertificates } from '../../../db/stores/tesvik/yatirim/certificates.ts';
import { listContributionUses } from '../../../db/stores/tesvik/yatirim/contribution.ts';
import { companyNames } from '../../../karar/kayitli/stored.ts';
import { companyIdsInReach, type HandlerContext, todayOf } from '../../../router/context.ts';
import { requireIncentiveCertificate } from '../certificates.ts';
import { taxpayerOf, UNKNOWN_COMPANY } from '../forms.ts';
import { resolveTesvikParameters } from '../parameters.ts';
import {
  type BelgeKayitlari,
  belgeKayitlari,
  donemKayitlari,
  ledgerCertificate,
  toLedgerUse,
} from './pack.ts';
import { supportWarnings } from './recorded-supports.ts';
import { claimedYears, researchWarnings } from './research-deduction.ts';
import { missedUses, outdatedUses, whyOutdatedOf } from './settled-uses.ts';
import { toUseDto, UNKNOWN_CERTIFICATE } from './uses.ts';

/**
 * Keeps use from before the ledger (carriedUse, typed on the certificate) apart from the sum of
 * the recorded uses, so that each figure names its own source table. The uses are converted here
 * without their outdated reasons; whyOutdated then qualifies the sum and the remainder as a whole.
 */
function poolOf({ certificate, evaluation, uses }: BelgeKayitlari, outdated: ReadonlyMap<string, string>) {
  const { id, companyId, certificateNo, status, discountRate, usedContributionMinor } = certificate;
  const carried = fromMinor(usedContributionMinor);
  const used = uses.map((use) => toLedgerUse(use, certificateNo));
  const whyOutdated = whyOutdatedOf(uses, outdated);
  return {
    certificateId: id,
    companyId,
    certificateNo,
    certificateStatus: status,
    discountRate,
    pool: evaluation.contributionPool,
    poolBasis: evaluation.poolBasis,
    carriedUse: figure(
      carried,
      [
        src('kayit', id, `Teşvik belgesi ${certificateNo}`, {
          amount: carried,
          table: 'incentive_certificates',
        }),
      ],
      { unit: 'para' },
    ),
    ledgerUse: settledFigure(
      figure(
        topla(used.map((use) => use.used)),
        used.map((use) =>
          src('kayit', use.id, `${certificateNo} · ${use.period}`, {
            amount: use.used,
            table: 'contribution_uses',
          }),
        ),
        { unit: 'para' },
      ),
      whyOutdated,
    ),
    remaining: settledFigure(evaluation.remaining, whyOutdated),
  };
}

export function ledgerView(
  { companyId, includeCancelled }: InputOf<typeof tesvikLedger>,
  ctx: HandlerContext,
): ResultOf<typeof tesvikLedger> {
  const companyIds = companyIdsInReach(ctx, companyId);
  const certificates = listIncentiveCertificates(ctx.db, { companyIds });
  // Built from the whole certificate list, not from the usable part below, so that a use under an
  // archived certificate still shows its number.
  const numbers = new Map(certificates.map(({ id, certificateNo }) => [id, certificateNo]));
  const numberOf = (id: string) => numbers.get(id) ?? UNKNOWN_CERTIFICATE;
  const names = companyNames(ctx.db, companyIds);
  const nameOf = (id: string) => names.get(id) ?? UNKNOWN_COMPANY;
  // With includeCancelled the status list is empty, so cancelled uses come along too. They belong
  // in the list of uses, but would inflate the period totals, which is why those filter on aktif
  // again.
  const uses = listContributionUses(ctx.db, { companyIds, statuses: includeCancelled ? [] : ['aktif'] });
  const outdated = outdatedUses(ctx.db, uses);
  // Pools and missed uses are worked out for usable certificates only; uses under the others stay
  // listed.
  const usable = certificates.filter(({ status }) => USABLE_CERTIFICATE_STATUSES.includes(status));
  const records = belgeKayitlari(ctx.db, usable, todayOf(ctx));
  const years = new Set(uses.map(({ period }) => periodYear(period)));
  // What a filed return has lost is gone from what is left.
  const missed = [...years].flatMap((year) => {
    // A certificate that has already lost this year is left out, or the warning would ask for a
    // use that its remainder no longer allows for. The check is by year: one that lost 2025 is
    // still asked about 2026.
    const open = records.filter(({ lapse }) => !lapse.lost.some((lost) => lost.year === year));
    const certificates = open.map(({ certificate }) => certificate);
    return [...missedUses(ctx.db, uses, certificates, year).values()];
  });
  // Several uses can be outdated for the same reason, so the Set shows each such text once.
  return {
    warnings: [
      ...new Set(outdated.values()),
      ...missed,
      ...researchWarnings(ctx.db, claimedYears(uses)),
      ...supportWarnings(ctx.db, usable),
    ],
    pools: records.map((own) =>
      figuresToCappedDto({
        ...poolOf(own, outdated),
        companyName: nameOf(own.certificate.companyId),
      }),
    ),
    uses: uses.map((use) =>
      toUseDto(use, numberOf(use.certificateId), nameOf(use.companyId), outdated.get(use.id)),
    ),
    periods: summarizeLedger(
      uses
        .filter(({ status }) => status === 'aktif')
        .map((use) => toLedgerUse(use, numberOf(use.certificateId), outdated)),
    ).map(figuresToCappedDto),
  };
}

export function declarationGuide(
  input: InputOf<typeof tesvikGuide>,
  ctx: HandlerContext,
): ResultOf<typeof tesvikGuide> {
  // The period decides two things that must agree: which records are loaded and which day's
  // parameters apply. Without a period both fall back to today.
  const { companyId, certificateId, period, taxableBaseMinor, investmentPeriod } = input;
  const certificate = requireIncentiveCertificate(ctx, { companyId, id: certificateId });
  const { certificateNo, startDate, investmentMinor, contributionRate } = certificate;
  const today = todayOf(ctx);
  // One certificate goes in, so the first record is the one wanted. An empty result would mean a
  // broken loader, not bad input, hence the plain error below.
  const [records] = period
    ? donemKayitlari(ctx.db, [certificate], period)
    : belgeKayitlari(ctx.db, [certificate], today);
  if (!records) throw new Error('A certificate without its records');
  // The outdated reasons go into the converted uses, so the guide can mark what it derives from
  // them.
  const outdated = outdatedUses(ctx.db, records.uses);
  const guide = buildDeclarationGuide(
    {
      certificate: {
        ...ledgerCertificate(records),
        ...taxpayerOf(ctx.db, companyId),
        date: records.life.issuedOn ?? startDate,
        investment: fromMinor(investmentMinor),
        contributionRate: D(contributionRate),
        notBegun: notBegun(records.life, records.asOf),
      },
      spendings: records.spendings,
      uses: records.uses.map((use) => toLedgerUse(use, certificateNo, outdated)),
      period,
      taxableBase: minorToLira(taxableBaseMinor),
      special: {
        uretim: minorToLira(input.productionBaseMinor),
        ihracat: minorToLira(input.exportBaseMinor),
      },
      investmentPeriod,
    },
    resolveTesvikParameters(ctx.db, period ? periodLawDate(period, companyYears(ctx.db, companyId)) : today),
  );
  return {
    ...figuresToDto(guide),
    certificateId,
    companyId,
    certificateNo,
    period,
    disclaimer: TESVIK_GUIDE_DISCLAIMER,
  };
}
