// How a TÜBİTAK file stands today. Nothing of it is stored but what its operations write.
import { copyAmong } from '#shared/data/repeated.ts';
import type { Steps } from '#shared/data/steps.ts';
import { type Figure, missing } from '#shared/money/figure.ts';
import { settledFigure } from '#shared/money/settled.ts';
import { lifecycleGaps } from '#shared/tesvik/destek/program/lifecycle-gaps.ts';
import { unpaidMinor } from '#shared/tesvik/dosya/claim-amounts.ts';
import {
  advanceBalanceMinor,
  type CashPlan,
  openAdvanceMinor,
  type PaymentFacts,
  paymentDelays,
  planCashEntries,
  unreturnedAdvanceMinor,
} from '#shared/tesvik/dosya/payments.ts';
import { type EffectiveRate, effectiveRate, estimateSupport } from '#shared/tesvik/dosya/rate.ts';
import { resolveTier, type TierResolution, type TierRule, tierFor } from '#shared/tesvik/dosya/tier.ts';
import { tkdAmounts } from '#shared/tesvik/tubitak/amounts.ts';
import { supportBaseMinor } from '#shared/tesvik/tubitak/budget.ts';
import {
  isContracted,
  isOpenClaim,
  TKD_ENDED_STAGES,
  TKD_FAILED_STAGES,
  TKD_SUBMITTED_REPORT_STATUSES,
} from '#shared/tesvik/tubitak/codes.ts';
import { claimLineIssues } from '#shared/tesvik/tubitak/line-issues.ts';
import { supportOfFile } from '#shared/tesvik/tubitak/support-amount.ts';
import { formatMoneyMinor, formatPercent } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import type {
  TkdClaimLineRow,
  TkdClaimRow,
  TkdFileRow,
  TkdPaymentRow,
  TkdPeriodRow,
} from '../../db/stores/tesvik/tubitak/records.ts';
import { byCompany } from '../dosya/by-company.ts';
import { attentionOf, nextOf } from './advice.ts';
import { loadTkdRecords, type TkdRecords } from './load.ts';

/**
 * Archived rows stay in the loaded lists, so whatever adds up or checks current records has to
 * filter through this first. Any status other than 'aktif' counts as archived.
 */
const isActive = ({ status }: { status: string }) => status === 'aktif';

/**
 * A period whose report status is null has not been submitted.
 */
export const isSubmitted = ({ reportStatus }: Pick<TkdPeriodRow, 'reportStatus'>): boolean =>
  reportStatus !== null && TKD_SUBMITTED_REPORT_STATUSES.includes(reportStatus);

/** Nobody decides on a period's costs before its report has come, whether or not somebody wrote down when it was sent. */
export const hasReported = (period: TkdPeriodRow, claims: readonly TkdClaimRow[]): boolean =>
  isSubmitted(period) ||
  claims.some(
    ({ periodId, claimStatus, status }) =>
      periodId === period.id && isActive({ status }) && ['karar_verildi', 'odendi'].includes(claimStatus),
  );

/** A report is owed once its period is over. */
const isReportPending = (period: TkdPeriodRow, claims: readonly TkdClaimRow[], today: string): boolean =>
  !hasReported(period, claims) && (period.endOn === null || period.endOn < today);

/** A claim's own decision fixes its payments, the file's letter the advance. */
export function paymentFacts(
  payment: TkdPaymentRow,
  file: Pick<TkdFileRow, 'decisionRef'>,
  claim: Pick<TkdClaimRow, 'status' | 'decisionRef'> | undefined,
): PaymentFacts {
  // A payment tied to a claim looks at that claim alone: if the claim is not found, is archived or
  // has no decision reference, the payment stays undecided even when the file has its letter. A
  // payment without a claim is decided only if it is an advance and the file carries a decision
  // reference, so any other kind without a claim is undecided.
  const decided = payment.claimId
    ? claim !== undefined && isActive(claim) && claim.decisionRef !== null
    : payment.kind === 'avans' && file.decisionRef !== null;
  // `decided` comes last so that it stands beside the row's own fields and wins over one of the
  // same name.
  return { ...payment, decided };
}

/** A refused application and an ended contract bring no more money. */
export function cashPlanOf(
  { stage }: Pick<TkdFileRow, 'stage'>,
  payments: readonly PaymentFacts[],
): CashPlan {
  // The plan is first made as if the file were in good standing. For a failed stage its
  // collections then move from the entries to the skipped ones, each with a reason, so none
  // vanishes unexplained. With two collections and one outgoing payment planned, one entry stays
  // and two more are skipped.
  const { entries, skipped } = planCashEntries(payments);
  if (!TKD_FAILED_STAGES.includes(stage)) return { entries, skipped };
  const lost = entries.filter(({ kind }) => kind === 'tahsilat');
  return {
    entries: entries.filter(({ kind }) => kind !== 'tahsilat'),
    skipped: [
      ...skipped,
      ...lost.map(({ paymentId, title }) => ({
        paymentId,
        reason: `${title}: Başvuru reddedildiği ya da sözleşme sonlandırıldığı için tahsilat nakit planına alınmadı.`,
      })),
    ],
  };
}

/**
 * A failed stage gives a missing figure with its reason, not a zero, so that the absence can be
 * explained wherever the figure is used.
 */
const expectedSupport = (
  { stage }: TkdFileRow,
  baseMinor: number | null,
  { rateText, capMinor }: EffectiveRate,
): Figure =>
  TKD_FAILED_STAGES.includes(stage)
    ? missing('Başvuru reddedildiği ya da sözleşme sonlandırıldığı için destek beklenmiyor.', [], [], 'para')
    : estimateSupport(baseMinor, rateText, capMinor);

/** Why a rate that was frozen for the company's first project, say, was never this one's: an older contract came to light. */
function outdatedRate(
  { frozenOrdinal, frozenRateText }: TkdFileRow,
  { origin }: EffectiveRate,
  rule: TierRule | null,
  tier: TierResolution | null,
): string | null {
  // `tier` is null when the file has no program, and its own `tier` can be absent too; both end in
  // no warning below.
  const now = tier?.tier;
  // Only a rate whose origin is the freeze at contract can be outdated. Without a frozen ordinal,
  // a frozen rate text, a rule or a current tier there is nothing to compare, so no doubt is
  // raised.
  if (origin !== 'sozlesme_dondurulmus' || !frozenOrdinal || !frozenRateText || !rule || !now) return null;
  // A changed ordinal alone does no harm; the tier has to change. If the first tier covers
  // projects 1 and 2, a file frozen as project 1 that now counts as 2 gives null, while one that
  // now counts as 3 in the second tier gets the message.
  if (tier.ordinal === frozenOrdinal || tierFor(rule.tiers, frozenOrdinal)?.tierNo === now.tierNo)
    return null;
  return `Oran (${formatPercent(frozenRateText)}) bu proje şirketin ${frozenOrdinal}. projesi sayılarak dondurulmuştu; kayıtlara göre ${tier.ordinal}. projesidir ve kademesinin oranı ${formatPercent(now.rateText)}. Karar yazısındaki oranı dosyaya yazın.`;
}

/**
 * The fallback to 0 only satisfies the type: `enteredTwice` drops rows with a null amount before
 * it looks for copies.
 */
const twice = (what: string, amountMinor: number | null, remedy: string) =>
  `${what} (${formatMoneyMinor(amountMinor ?? 0)}) iki kez girilmiş görünüyor. Öyleyse birini arşive alın, ayrıysa ${remedy}.`;

/** What two people may have entered as two records of a file. */
function enteredTwice(
  claims: readonly TkdClaimRow[],
  lines: readonly TkdClaimLineRow[],
  payments: readonly TkdPaymentRow[],
) {
  // Rows without an amount are left out, since two unfinished entries would otherwise look like
  // copies of each other.
  const known = (row: { amountMinor: number | null }) => row.amountMinor !== null;
  // The first key list names what makes two rows look alike, the second the references that can
  // tell them apart. Those are what the message asks for when the rows really are separate.
  const claim = copyAmong(
    claims.filter(({ entitledMinor }) => entitledMinor !== null),
    ({ periodId, entitledMinor, decisionOn }) => [periodId, entitledMinor, decisionOn],
    ({ decisionRef }) => [decisionRef],
  );
  // A rejected line is passed over, so entering the same expense again after a rejection raises no
  // doubt.
  const line = copyAmong(
    lines.filter((row) => known(row) && row.reviewOutcome !== 'ret'),
    (row) => [row.claimId, row.expenseClass, row.expensePeriod, row.amountMinor, row.description],
    ({ expenseId, invoiceNo, payrollRef }) => [expenseId, invoiceNo, payrollRef],
  );
  // The payment date stands in the key, or the due date while nothing is paid. A payment made on a
  // given day and an unpaid one due that same day can therefore match. Cancelled payments are left
  // out.
  const payment = copyAmong(
    payments.filter((row) => known(row) && row.state !== 'iptal'),
    (row) => [row.direction, row.kind, row.claimId, row.amountMinor, row.paidOn ?? row.dueOn],
    ({ reference }) => [reference],
  );
  // Each entry carries a message only where a copy was found, so a doubt about payments leaves
  // claims and lines untouched.
  return {
    claims:
      claim && twice(`“${claim.claimNo}” talebinin desteği`, claim.entitledMinor, 'karar sayılarını yazın'),
    lines:
      line &&
      twice(
        `“${line.description ?? line.expenseClass}” gideri`,
        line.amountMinor,
        'fatura numaralarını yazın',
      ),
    payments: payment && twice(`“${payment.label}” ödemesi`, payment.amountMinor, 'referanslarını yazın'),
  };
}

/**
 * Works out everything about one file from records already loaded, in order of need: tier, rate,
 * claims, payment facts, expected support, amounts and finally the support record. It reads the
 * day only from `today`.
 */
function derive(file: TkdFileRow, records: TkdRecords, today: string) {
  const { program, version, call, context, tierRule } = records.programOf(file);
  const contracted = isContracted(file);
  // Without a program there is no tier. A file without a call is still resolved, with a null
  // opening day.
  const tier = program
    ? resolveTier(tierRule, records.priorProjectsOf(file), { opensOn: call?.opensOn ?? null })
    : null;
  const rate = effectiveRate({ ...file, contracted, tier });

  const budget = records.budget(file.id);
  const periods = records.periods(file.id);
  const payments = records.payments(file.id);
  const allClaims = records.claims(file.id);
  const openPeriods = periods.filter(isActive);
  const activeClaims = allClaims.filter(isActive);
  // A line counts only if both it and its claim are active; an active line under an archived claim
  // adds nothing.
  const countedLines = activeClaims.flatMap(({ id }) => records.linesOf(id).filter(isActive));
  const claims = allClaims.map((claim) => {
    const lines = records.linesOf(claim.id);
    // An archived claim keeps its lines in the result but counts none, so it raises no issues.
    const counted = isActive(claim) ? lines.filter(isActive) : [];
    // Searched among active periods only, so a claim on an archived period is checked as if it had
    // none.
    const period = openPeriods.find(({ id }) => id === claim.periodId) ?? null;
    // `claimed` holds the counted lines of all the file's active claims, not just this one, so a
    // line can be held against those of other claims. `usedBy` is the linked support record, or
    // the file itself while there is none.
    const around = {
      expenses: records.expenses,
      usesOf: records.usesOf,
      usedBy: file.supportId ?? file.id,
      copiesOf: records.copiesOf,
      claimed: countedLines,
      period,
    };
    return {
      ...claim,
      lines,
      issues: counted.flatMap((line) => claimLineIssues(line, around)),
      unpaidMinor: unpaidMinor(counted),
    };
  });

  // The claim is looked up among archived ones as well; `paymentFacts` itself refuses to treat
  // those as a decision.
  const facts = payments.filter(isActive).map((payment) =>
    paymentFacts(
      payment,
      file,
      allClaims.find(({ id }) => id === payment.claimId),
    ),
  );
  const currentBudget = budget.filter(isActive);
  const rateOutdated = outdatedRate(file, rate, tierRule, tier);
  // The outdated-rate message is passed along with the estimate, so the doubt about the rate
  // reaches the figure built on it.
  const expected = settledFigure(expectedSupport(file, supportBaseMinor(currentBudget), rate), rateOutdated);
  const amounts = tkdAmounts({
    capMinor: rate.capMinor,
    budget: currentBudget,
    claims: activeClaims,
    lines: countedLines,
    // An expense that is not found and one without an amount both give null, which keeps an
    // unknown amount apart from a recorded zero.
    recordedMinor: (expenseId) => records.expenses.get(expenseId)?.amountMinor ?? null,
    payments: facts,
    doubts: enteredTwice(activeClaims, countedLines, payments.filter(isActive)),
  });
  /** To be paid back now that the contract has ended. */
  const owedAdvanceMinor = TKD_ENDED_STAGES.includes(file.stage) ? unreturnedAdvanceMinor(facts) : 0;
  // Must follow `amounts`, whose 'hak_edilen' row supplies the entitlement; without such a row
  // `entitled` is undefined.
  const record = supportOfFile({
    stage: file.stage,
    expected,
    entitled: amounts.rows.find(({ kind }) => kind === 'hak_edilen')?.figure,
    payments: facts,
    owedAdvanceMinor,
  });
  // An application or contract that came to nothing owes no report and brings no payment; refunds stay due.
  const isLost = TKD_FAILED_STAGES.includes(file.stage);
  // A period that ended yesterday without a report is pending, one ending today is not yet, and
  // one without an end day is treated as over.
  const pendingReports = isLost
    ? []
    : openPeriods.filter((period) => isReportPending(period, activeClaims, today));
  // The budget, period, claim and payment lists go out with their archived rows, while the
  // amounts, cash and gaps beside them rest on active ones. Adding the lists up again can
  // therefore give other totals.
  return {
    file,
    companyName: records.companyName(file),
    project: records.projectOf(file),
    program,
    version,
    context,
    callTitle: call?.title ?? null,
    tier,
    rate,
    rateOutdated,
    expected,
    budget,
    periods,
    claims,
    payments,
    amounts,
    cash: {
      plan: cashPlanOf(file, facts),
      delays: paymentDelays(isLost ? facts.filter(({ direction }) => direction === 'cikis') : facts, today),
      advanceBalanceMinor: advanceBalanceMinor(facts),
      openAdvanceMinor: openAdvanceMinor(facts),
      owedAdvanceMinor,
    },
    gaps: lifecycleGaps({
      ...file,
      hasProgram: program !== undefined,
      hasCall: call !== undefined,
      periodCount: openPeriods.length,
      pendingReports: pendingReports.length,
      openClaimCount: activeClaims.filter(isOpenClaim).length,
    }),
    pendingReports,
    /** What the file's general support record should say, and how it differs. */
    record,
    difference: records.differenceOf(file, record),
  };
}
/** A file's figures, before anybody says what to do about them. */
export type TkdFigures = ReturnType<typeof derive>;

/**
 * Adds the advice texts to the figures. The base type follows what `derive` returns, so a field
 * added there appears here too.
 */
export interface TkdState extends TkdFigures {
  attention: string[];
  next: string[];
}

/**
 * The figures are finished before either advice function sees them, so no advice can feed back
 * into an amount.
 */
function computeTkdState(file: TkdFileRow, records: TkdRecords, today: string): TkdState {
  const figures = derive(file, records, today);
  return { ...figures, attention: attentionOf(figures, today), next: nextOf(figures, today) };
}

/**
 * Records are loaded once for each group of files that `byCompany` hands over and shared by its
 * files, instead of once per file.
 */
export const tkdStates = (db: Db, files: readonly TkdFileRow[], today: string): Steps<TkdState[]> =>
  byCompany(files, (own) => {
    const records = loadTkdRecords(db, own, today);
    return own.map((file) => computeTkdState(file, records, today));
  });

/**
 * For a single file; it goes through the same computation as the list, so both follow the same
 * rules.
 */
export function tkdStateOf(db: Db, file: TkdFileRow, today: string): TkdState {
  return computeTkdState(file, loadTkdRecords(db, [file], today), today);
}
