/*
 * Reads a company's incentive position for the summary: the contribution still left on its usable
 * certificates, and its deadlines with the days remaining. Both are reckoned from today's date and
 * not from the period of the run, which serves only to name the company.
 */
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import { daysBetween } from '#shared/dates/iso-date.ts';
import { combineSum } from '#shared/money/combine.ts';
import { figure, missing } from '#shared/money/figure.ts';
import { settledFigure } from '#shared/money/settled.ts';
import { src } from '#shared/money/source-ref.ts';
import { OZET_SCREENS, SUMMARY_SCREENS } from '#shared/ozet/screens.ts';
import type { SectionData } from '#shared/ozet/summary/input.ts';
import { USABLE_CERTIFICATE_STATUSES } from '#shared/vergi/tesvik/certificates.ts';
import { listIncentiveCertificates } from '../../db/stores/tesvik/yatirim/certificates.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { belgeKayitlari } from '../../tesvik/yatirim/katki/pack.ts';
import { outdatedUses, whyOutdatedOf } from '../../tesvik/yatirim/katki/settled-uses.ts';
import { incentiveDeadlines } from '../overview/cards/incentives.ts';

/**
 * A null path, or one that belongs to no summary screen, leads to `bildirim`, so a deadline always
 * has a screen to open.
 */
const screenOf = (path: string | null) =>
  SUMMARY_SCREENS.find((key) => OZET_SCREENS[key].path === path) ?? 'bildirim';

/** What the incentive records say today, whatever the run's period. */
export function readIncentives(
  ctx: HandlerContext,
  { companyId }: AnalysisRunSummary,
): SectionData['incentives'] {
  const today = todayOf(ctx);
  // Only certificates in lira are kept, because their remaining amounts are added into one sum
  // below.
  const certificates = listIncentiveCertificates(ctx.db, {
    companyIds: [companyId],
    statuses: USABLE_CERTIFICATE_STATUSES,
  }).filter(({ currency }) => currency === 'TRY');
  const records = belgeKayitlari(ctx.db, certificates, today);
  // Worked out once over the uses of all certificates. Each certificate then asks with its own
  // uses, so an outdated use marks only the amount it belongs to.
  const outdated = outdatedUses(
    ctx.db,
    records.flatMap(({ uses }) => uses),
  );
  // Null means that there is no such certificate, which is different from a remaining contribution
  // of zero.
  return {
    contribution: certificates.length
      ? combineSum(
          records.map(({ evaluation, uses }) =>
            settledFigure(evaluation.remaining, whyOutdatedOf(uses, outdated)),
          ),
          'para',
          'Kalan yatırıma katkı',
        )
      : null,
    deadlines: incentiveDeadlines(ctx, [companyId])
      .filter((deadline) => deadline.companyId === companyId)
      .map(({ id, title, body, severity, dueDate, link, source: { entityTable, entityId } }) => {
        const sources = [src('kayit', entityId ?? id, title, { table: entityTable ?? 'alerts' })];
        // Without a due date this is not a number. The test below asks for the type and not for
        // truth, because a deadline that falls today gives 0 and must still show as a figure, not
        // as a missing date.
        const days = dueDate && daysBetween(today, dueDate);
        return {
          id,
          title,
          advice: body,
          critical: severity === 'kritik',
          screen: screenOf(link),
          daysLeft:
            typeof days === 'number'
              ? figure(days, sources, { unit: 'gun' })
              : missing('Son gün yazılmamış.', sources, ['Son gün'], 'gun'),
        };
      }),
  };
}
