// Everything that is recorded of some certificates, read at once.
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import { fromMinor, minorToLira } from '#shared/money/minor.ts';
import type { SpendingRecord } from '#shared/tesvik/yatirim/belge/spendings.ts';
import type { CancellationClaim, LifecycleInput } from '#shared/tesvik/yatirim/yasam/lifecycle.ts';
import type { DroppedMachine, Machine } from '#shared/tesvik/yatirim/yasam/machines.ts';
import { SUPPORT_TYPE_BY_CODE, type SupportType } from '#shared/tesvik/yatirim/yasam/support-types.ts';
import type { SupportInput } from '#shared/tesvik/yatirim/yasam/supports.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import type { Db } from '../../../db/connection.ts';
import { listIstisnaKdvRuns } from '../../../db/stores/tesvik/istisna/kdv.ts';
import type { IncentiveCertificateRow } from '../../../db/stores/tesvik/yatirim/certificates.ts';
import {
  type ContributionUseRow,
  listContributionUses,
  listKvCertificateTerms,
} from '../../../db/stores/tesvik/yatirim/contribution.ts';
import * as lifecycle from '../../../db/stores/tesvik/yatirim/lifecycle.ts';
import { countSpendingsBefore } from '../../../db/stores/tesvik/yatirim/spendings.ts';
import { readRuns } from '../../istisna/kdv/runs.ts';
import { invoiceCopies } from '../../uses.ts';
import { evaluateCertificateRow, spendingRecordsOf } from '../evaluation.ts';
import { outdatedUses } from '../katki/settled-uses.ts';
import {
  activeOf,
  assessmentApplication,
  countedDaysOf,
  livesFrom,
  type RecordedLife,
  toLifecycleEvent,
} from '../lives.ts';
import { changedOutlays, droppedMachines } from './outlays.ts';

/** Records of every status; of the spendings, which may be many, only the active ones, partly added up. */
export interface Bundle {
  spendings: SpendingRecord[];
  uses: ContributionUseRow[];
  /** Why some of them no longer fit what is recorded. */
  outdatedUses: string[];
  /**
   * Archived rows are in here too. Whoever evaluates them has to pick the active ones first, as
   * lifecycleInputOf does.
   */
  events: lifecycle.IncentiveEventRow[];
  machines: lifecycle.IncentiveMachineRow[];
  /** Where else a machine's invoice stands. */
  copiesOf: ReturnType<typeof invoiceCopies>;
  outlayOf: ReturnType<typeof changedOutlays>;
  dropped: DroppedMachine[];
  employment: lifecycle.IncentiveEmploymentRow[];
  supports: lifecycle.IncentiveSupportRow[];
  links: lifecycle.IncentiveSupportLinkRow[];
  assessments: lifecycle.IncentiveAssessmentRow[];
  life: RecordedLife;
  /**
   * How many spendings lie before the first day that counts for the certificate. They are counted
   * apart from the spendings listed above.
   */
  earlySpendings: number;
  /** Of a cancelled certificate. */
  claim: CancellationClaim | null;
  /**
   * Zero for a cancelled certificate, whose VAT stands in the claim; null where the amount isn't
   * known.
   */
  soldMachinesVat: Decimal | null;
}

/**
 * The minor amounts are taken out of the row and come back as decimals under new names, so the
 * result doesn't carry both.
 */
export const toLifecycleMachine = ({
  amountMinor,
  amountTryMinor,
  paidMinor,
  ...machine
}: lifecycle.IncentiveMachineRow): Machine => ({
  ...machine,
  amount: fromMinor(amountMinor),
  amountTry: minorToLira(amountTryMinor),
  paid: minorToLira(paidMinor),
});

/**
 * Here the spread keeps the minor fields beside the decimals, unlike in toLifecycleMachine.
 */
export const toSupportInput = (support: lifecycle.IncentiveSupportRow): SupportInput => ({
  ...support,
  limit: minorToLira(support.limitMinor),
  eligibleBase: minorToLira(support.eligibleBaseMinor),
  estimated: minorToLira(support.estimatedMinor),
  approved: minorToLira(support.approvedMinor),
  earned: minorToLira(support.earnedMinor),
  used: minorToLira(support.usedMinor),
  collected: minorToLira(support.collectedMinor),
});

/**
 * Starts from what the certificate itself states as used and adds the active uses: 70,000 stated,
 * 20,000 active and 5,000 archived make 90,000. The sum runs in whole minor units and is converted
 * once at the end.
 */
export const usedOf = (
  { usedContributionMinor }: IncentiveCertificateRow,
  uses: readonly ContributionUseRow[],
): Decimal =>
  fromMinor(activeOf(uses).reduce((sum, use) => sum + use.usedContributionMinor, usedContributionMinor));

/** What a support has brought, as far as its record says. */
const takenOf = ({ usedMinor, collectedMinor }: lifecycle.IncentiveSupportRow): Decimal =>
  fromMinor(Math.max(usedMinor ?? 0, collectedMinor ?? 0));

/** The reduced tax and the exempt VAT have records of their own, which go before those of the supports. */
function claimOf(
  contribution: Decimal,
  vat: Decimal | null,
  supports: readonly lifecycle.IncentiveSupportRow[],
): CancellationClaim {
  // Adds up all supports of one type, since a certificate may have several.
  const recorded = (type: SupportType) =>
    topla(supports.filter(({ supportType }) => supportType === type).map(takenOf));
  const [used, spared] = [recorded('vergi_indirimi'), recorded('kdv_istisnasi')];
  // A support's figure only fills a gap. If the VAT is null or zero and the supports say 5,000,
  // the claim is 5,000; if the VAT is 3,000, it stays 3,000. If both say nothing, a null stays
  // null, so that an unknown amount doesn't pass for zero.
  return {
    contribution: contribution.isZero() ? used : contribution,
    vat: spared.greaterThan(0) && !vat?.greaterThan(0) ? spared : vat,
    others: supports.flatMap((support) => {
      // The two types handled above are left out, or they would be asked back twice. Supports that
      // brought nothing are left out as well.
      const { supportType } = support;
      const amount = takenOf(support);
      return supportType === 'vergi_indirimi' || supportType === 'kdv_istisnasi' || amount.isZero()
        ? []
        : [{ name: SUPPORT_TYPE_BY_CODE.get(supportType)?.name ?? supportType, amount }];
    }),
  };
}

/**
 * The VAT that is asked back of certificates: all that a cancelled one spared its company, else that of machines that were
 * sold. None where a part of it isn't known.
 */
function reclaimedVat(db: Db, certificates: readonly IncentiveCertificateRow[], today: string) {
  // Holds one part for each run of a certificate, with null for a run whose VAT isn't known.
  const found = new Map<string, (Decimal | null)[]>();
  const ids = new Set(certificates.map(({ id }) => id));
  // Only active runs that belong to one of the given certificates decide which companies are read
  // below.
  const saved = listIstisnaKdvRuns(db, {
    companyIds: [...new Set(certificates.map(({ companyId }) => companyId))],
    statuses: ['aktif'],
  }).filter(({ certificateId }) => certificateId && ids.has(certificateId));
  for (const companyId of new Set(saved.map((run) => run.companyId))) {
    // The watches lie in the same order as the runs and are matched by index, so neither list may
    // be filtered or sorted on its own before the loop.
    const { runs, watches } = readRuns(db, { companyId, today });
    for (const [index, { certificateId }] of runs.entries())
      if (certificateId)
        found.set(certificateId, [
          ...(found.get(certificateId) ?? []),
          watches[index]?.totalExposureVat.value ?? null,
        ]);
  }
  // A certificate without runs owes nothing, unless one of the spendings passed in carries the tag
  // 'kdv': then some VAT was spared, but how much isn't known, and the answer is null.
  return (id: string, freeOfVat: readonly SpendingRecord[]): Decimal | null => {
    const parts = found.get(id);
    // Spendings that the exemption counts were free of it, whether or not its purchases are recorded.
    if (!parts) return freeOfVat.some(({ tags }) => tags.includes('kdv')) ? null : ZERO;
    // One unknown part makes the whole unknown: 1,200 and 300 give 1,500, but 1,200 and null give
    // null. Leaving the null out would understate the claim.
    return parts.includes(null) ? null : topla(parts.flatMap((part) => part ?? []));
  };
}

/**
 * Each kind of record is read once for all the certificates and then grouped, so the number of
 * queries here doesn't grow with the list. The order matters: events, assessments and terms make
 * the lives, and the lives decide which spendings count.
 */
export function loadBundles(
  db: Db,
  certificates: readonly IncentiveCertificateRow[],
  asOf: string,
): Map<string, Bundle> {
  const certificateIds = certificates.map(({ id }) => id);
  // Gives an empty list for a certificate without rows. Rows that belong to no certificate are
  // grouped under null and so reach no bundle.
  const byCertificate = <Row extends { certificateId: string | null }>(rows: readonly Row[]) => {
    const grouped = Map.groupBy(rows, ({ certificateId }) => certificateId);
    return (id: string) => grouped.get(id) ?? [];
  };
  const filter = { certificateIds };
  const uses = listContributionUses(db, filter);
  const usesOf = byCertificate(uses);
  const outdated = outdatedUses(db, uses);
  const events = lifecycle.listIncentiveEvents(db, filter);
  const eventsOf = byCertificate(events);
  const employmentOf = byCertificate(lifecycle.listIncentiveEmploymentChecks(db, filter));
  const supports = lifecycle.listIncentiveSupports(db, filter);
  const supportsOf = byCertificate(supports);
  // Links know only their support, so they are grouped by it and reach the certificate through its
  // supports.
  const links = Map.groupBy(
    lifecycle.listIncentiveSupportLinks(db, { supportIds: supports.map(({ id }) => id) }),
    ({ supportId }) => supportId,
  );
  const assessments = lifecycle.listIncentiveAssessments(db, filter);
  const assessmentsOf = byCertificate(assessments);
  const lives = livesFrom(certificates, { events, assessments, terms: listKvCertificateTerms(db, filter) });
  // Spendings are read up to asOf, so a bundle fits that day only.
  const spendingsOf = spendingRecordsOf(db, certificates, { lives, until: asOf });
  const vatOf = reclaimedVat(db, certificates, asOf);
  const machines = lifecycle.listIncentiveMachines(db, filter);
  const machinesOf = byCertificate(machines);
  // The search covers the companies and not just the given certificates, so a copy elsewhere in
  // the company is found too. Machines without an invoice date add no day to look at.
  const copiesOf = invoiceCopies(db, 'makine', [...new Set(certificates.map(({ companyId }) => companyId))], {
    days: machines.flatMap(({ invoiceDate }) => invoiceDate ?? []),
  });
  const outlayOf = changedOutlays(db, machines);
  const dropped = droppedMachines(db, machines);
  const early = countSpendingsBefore(db, countedDaysOf(lives).first);
  return new Map(
    certificates.flatMap((certificate) => {
      const { id } = certificate;
      const own = supportsOf(id);
      const life = lives.get(id);
      // A certificate without a life gets no entry, so a lookup in the returned map can come back
      // empty.
      if (!life) return [];
      const spendings = spendingsOf(certificate);
      // The claim and soldMachinesVat exclude each other, so the same VAT isn't asked back twice.
      // A certificate that isn't cancelled passes no spendings to vatOf: without recorded runs its
      // VAT is then zero and not unknown.
      return [
        [
          id,
          {
            spendings,
            uses: usesOf(id),
            outdatedUses: [...new Set(usesOf(id).flatMap((use) => outdated.get(use.id) ?? []))],
            events: eventsOf(id),
            machines: machinesOf(id),
            copiesOf,
            outlayOf,
            dropped: dropped.get(id) ?? [],
            employment: employmentOf(id),
            supports: own,
            links: own.flatMap((support) => links.get(support.id) ?? []),
            assessments: assessmentsOf(id),
            life,
            earlySpendings: early.get(id) ?? 0,
            claim: life.cancelled
              ? claimOf(usedOf(certificate, usesOf(id)), vatOf(id, spendings), activeOf(own))
              : null,
            soldMachinesVat: life.cancelled ? ZERO : vatOf(id, []),
          },
        ] as const,
      ];
    }),
  );
}

/**
 * Turns a bundle into what the lifecycle rules take. The asOf has to be the day the bundle was
 * loaded for, since its spendings end there and the realization is worked out for the same day.
 */
export function lifecycleInputOf(
  certificate: IncentiveCertificateRow,
  bundle: Bundle,
  asOf: string,
): LifecycleInput {
  const { spendings, uses } = bundle;
  // Events, machines and employment checks are narrowed to the active ones here. The assessments
  // and uses are handed on with every status, so the functions that receive them have to tell
  // these apart.
  return {
    asOf,
    certificate,
    assessmentApplication: assessmentApplication(bundle.assessments),
    events: activeOf(bundle.events).map(toLifecycleEvent),
    machines: activeOf(bundle.machines).map((machine) => ({
      ...toLifecycleMachine(machine),
      copies: bundle.copiesOf(machine.id),
      outlay: bundle.outlayOf(machine.id),
    })),
    employment: activeOf(bundle.employment).map(({ id, asOfDate, committedCount, actualCount }) => ({
      id,
      asOfDate,
      committed: committedCount,
      actual: actualCount,
    })),
    realization: evaluateCertificateRow(certificate, spendings, uses, asOf).realization.value,
    claim: bundle.claim,
    outdatedUses: bundle.outdatedUses,
    dropped: bundle.dropped,
    soldMachinesVat: bundle.soldMachinesVat,
    transferredOn: bundle.life.transferredOn,
    hasSpendings: spendings.length > 0,
    preApplicationSpendingCount: bundle.earlySpendings,
  };
}
