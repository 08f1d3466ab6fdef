// What the companies use of incentives and supports, and the next days on which that depends.

import { INCENTIVE_CATEGORIES } from '#shared/bildirim/categories.ts';
import { filled, locked, step, waiting } from '#shared/ozet/overview/card-state.ts';
import type { OverviewSummary } from '#shared/ozet/overview/cards.ts';
import { INCENTIVE_RECORDS, type IncentiveRecord } from '#shared/tesvik/kayit-turleri.ts';
import { openAlertsOf } from '../../../bildirim/heard-alerts.ts';
import { toNotificationItem } from '../../../bildirim/items.ts';
import { countRunningIncentives } from '../../../db/stores/tesvik/running.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { unfulfilledDuties } from '../../../tesvik/girisim/open-duties.ts';
import { ITEM_LIMIT, type OverviewView } from './view.ts';

const CERTIFICATES = '/tesvik/belgeler';

/**
 * The key order of INCENTIVE_RECORDS is also the order of the counts on the card.
 */
const KINDS = Object.keys(INCENTIVE_RECORDS) as IncentiveRecord[];

/** The open deadlines that the incentive modules found, the nearest first. */
export const incentiveDeadlines = (ctx: HandlerContext, scope: readonly string[] | undefined) =>
  openAlertsOf(ctx, scope, INCENTIVE_CATEGORIES)
    .map((alert) => ({ ...toNotificationItem(alert, ctx.user), source: alert }))
    .sort((a, b) => (a.dueDate ?? '').localeCompare(b.dueDate ?? ''));

/**
 * Puts two independent readings side by side: how many records of each kind are running on the
 * day, and which open alerts carry a deadline. Either one is enough for a filled card, so a
 * running record without a deadline still shows.
 */
export function incentivesCard({
  ctx,
  asOf,
  scope,
  companies,
  closed,
}: OverviewView): OverviewSummary['tesvik'] {
  const link = { path: CERTIFICATES };
  // Returned before any query; the link is kept so that the card has its target in this state too.
  if (closed.tesvik) return { ...locked(closed.tesvik), counts: [], items: [], total: 0, link };
  const companyIds = companies.map(({ id }) => id);
  // Kinds with nothing running are dropped. With counts of 2, 0 and 1, two entries remain, in the
  // order of KINDS.
  const counts = KINDS.flatMap((kind) => {
    const { label, path } = INCENTIVE_RECORDS[kind];
    // 'fon' is the exception: its number is that of the duties still unfulfilled on the day, not
    // of running records.
    const count =
      kind === 'fon'
        ? unfulfilledDuties(ctx.db, companyIds, asOf)
        : countRunningIncentives(ctx.db, kind, { companyIds, today: asOf });
    return count ? { label, count, link: { path } } : [];
  });
  // Read by scope, not by the list of company ids, so an undefined scope reaches the alert reader
  // as it is.
  const deadlines = incentiveDeadlines(ctx, scope);
  // The note is needed when records are running but no alert is open; it explains that alerts
  // closed by the user aren't listed, so an empty list isn't taken for no deadlines.
  const open = filled(
    deadlines.length ? null : 'Açık süre bildirimi yok; kapattığınız bildirimler burada görünmez.',
  );
  // The total counts all deadlines, while the items stop at ITEM_LIMIT.
  return {
    ...(counts.length || deadlines.length
      ? open
      : waiting(
          'Süren teşvik ya da destek kaydı yok.',
          step(
            'Teşvik belgesi ekleyin',
            'Teşvik belgesi, Ar-Ge merkezi ya da destek projesi girildiğinde süreleri burada izlenir.',
            CERTIFICATES,
          ),
        )),
    counts,
    items: deadlines
      .slice(0, ITEM_LIMIT)
      .map(({ id, title, companyId, dueDate, klass, link: path, linkSearch }) => ({
        id,
        title,
        companyId,
        dueDate,
        klass,
        link: path === null ? null : { path, ...(linkSearch && { search: linkSearch }) },
      })),
    total: deadlines.length,
    link,
  };
}
