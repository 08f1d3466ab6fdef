// What waits to be done: alerts, payment requests and tasks.

import type { SessionUser } from '#shared/access/session-user.ts';
import type { NotificationKlass } from '#shared/bildirim/badge.ts';
import { awaitsApproval, awaitsPayment, OPEN_APPROVAL_STATUSES } from '#shared/nakit/records/statuses.ts';
import {
  type CardLink,
  countFigure,
  filled,
  locked,
  lockedFigure,
} from '#shared/ozet/overview/card-state.ts';
import type { OverviewSummary } from '#shared/ozet/overview/cards.ts';
import { heardAlerts } from '../../../bildirim/heard-alerts.ts';
import { byUrgency, mayOpen, toNotificationItem } from '../../../bildirim/items.ts';
import type { AlertRow } from '../../../db/stores/bildirim/alerts.ts';
import { listPaymentApprovals } from '../../../db/stores/nakit/payment-approvals.ts';
import { listTasks } from '../../../db/stores/takvim/tasks.ts';
import { approvalViews } from '../../../nakit/payments/approval-views.ts';
import { makeNameLookups } from '../../../nakit/records/name-lookups.ts';
import { isTaskLate, taskToDto } from '../../../nakit/tasks/task-dto.ts';
import { ITEM_LIMIT, type OverviewView, TODAY_LINK } from './view.ts';

/**
 * Shared by two tables below, whose alerts are both handled on the reminders tab.
 */
const REMINDERS: CardLink = { path: '/nakit/gunluk-finans', search: { sekme: 'hatirlatmalar' } };

/**
 * Looked up by the table that an alert points to. A table that isn't listed falls through to the
 * alert's kind.
 */
const LINKS_BY_TABLE: Readonly<Partial<Record<string, CardLink>>> = {
  installments: REMINDERS,
  products: REMINDERS,
  account_balances: { path: '/nakit/bakiye-ve-bloke' },
  bank_limits: { path: '/banka/limit-ve-findeks' },
  insurances: { path: '/banka/sigortalar' },
  renewals: { path: '/banka/yenileme-takvimi' },
  kpi_alerts: { path: '/analiz/trend-ve-kpi' },
};

/**
 * The second choice, for alerts whose table has no entry above or that name no table.
 */
const LINKS_BY_KIND: Readonly<Partial<Record<string, CardLink>>> = {
  yedek: { path: '/yonetim/yedekleme' },
  veri: { path: '/veri/saglik', search: { sekme: 'kontrol' } },
};

/**
 * The table is more specific than the kind, so it is tried first. A screen that the reader may not
 * open gives undefined, and the card then falls back to the link of the notification item.
 */
function alertLink({ entityTable, kind }: AlertRow, reader: SessionUser): CardLink | undefined {
  const link = LINKS_BY_TABLE[entityTable ?? ''] ?? LINKS_BY_KIND[kind];
  return link && mayOpen(link.path, reader) ? link : undefined;
}

export function alertsCard({ ctx, scope }: OverviewView): OverviewSummary['alerts'] {
  // The link is worked out while the alert row is at hand, since it needs the row's table and
  // kind; the sort then moves item and link together.
  const alerts = heardAlerts(ctx, scope)
    .map((alert) => ({ item: toNotificationItem(alert, ctx.user), own: alertLink(alert, ctx.requireUser()) }))
    .sort((a, b) => byUrgency(a.item, b.item));
  // Counts run over the full list, not over the few shown: twelve alerts give a total of 12 with
  // five items listed.
  const countOf = (klass: NotificationKlass) => alerts.filter(({ item }) => item.klass === klass).length;
  return {
    ...filled(alerts.length ? null : 'Açık uyarı yok.'),
    total: countFigure(alerts.length),
    counts: {
      sistem: countOf('sistem'),
      kritik: countOf('kritik'),
      uyari: countOf('uyari'),
      bilgi: countOf('bilgi'),
    },
    items: alerts.slice(0, ITEM_LIMIT).map(({ item, own }) => ({
      ...item,
      link:
        own ??
        (item.link === null
          ? null
          : { path: item.link, ...(item.linkSearch && { search: item.linkSearch }) }),
    })),
  };
}

export function approvalsCard({ ctx: { db }, scope, closed }: OverviewView): OverviewSummary['approvals'] {
  // With the cash module closed the requests aren't read at all. The id settles equal dates, so
  // that the cut to the first few gives the same rows each time.
  const open = closed.nakit
    ? []
    : listPaymentApprovals(db, { companyIds: scope, statuses: OPEN_APPROVAL_STATUSES }).sort(
        (a, b) => a.plannedDate.localeCompare(b.plannedDate) || a.id.localeCompare(b.id),
      );
  // Also picks the tab of the link: any request awaiting approval leads to the prepared ones,
  // otherwise the link opens the approved ones.
  const prepared = open.filter(awaitsApproval).length;
  // Cut before the views are made, so that only the rows on the card are passed to
  // `approvalViews`. It gets the whole short list once and returns the function that maps each
  // row.
  const listed = open.slice(0, ITEM_LIMIT);
  // A locked card carries the reason in `pending` rather than a zero, which would read as nothing
  // waiting; the two plain counts do fall to 0.
  return {
    ...(closed.nakit ? locked(closed.nakit) : filled(open.length ? null : 'Bekleyen ödeme talebi yok.')),
    pending: closed.nakit ? lockedFigure(closed.nakit) : countFigure(open.length),
    prepared,
    approved: open.filter(awaitsPayment).length,
    items: listed.map(approvalViews(db, listed)),
    link: { path: '/nakit/odeme-onaylari', search: { durum: prepared ? 'hazirlandi' : 'onaylandi' } },
  };
}

/** Tasks belong to no module; only their list stands in the cash module. */
export function tasksCard({ ctx, scope, asOf, closed, companies }: OverviewView): OverviewSummary['tasks'] {
  const open = listTasks(ctx.db, { companyScope: scope, statuses: ['acik'] });
  // Made once and handed to each row's conversion.
  const names = makeNameLookups(ctx.db);
  // Those without a date would push the overdue ones off the card.
  const datedFirst = [...open.filter(({ dueDate }) => dueDate), ...open.filter(({ dueDate }) => !dueDate)];
  // Overdue tasks are counted among all open ones, so the number can exceed the rows shown. A task
  // without a company, or with one that isn't in the view's list, gets a null company name.
  return {
    ...filled(open.length ? null : 'Açık görev yok.'),
    open: countFigure(open.length),
    overdue: open.filter((task) => isTaskLate(ctx, task, asOf)).length,
    items: datedFirst.slice(0, ITEM_LIMIT).map((row) => ({
      ...taskToDto(ctx, row, names, asOf),
      companyName: companies.find(({ id }) => id === row.companyId)?.name ?? null,
    })),
    link: closed.nakit ? null : TODAY_LINK,
  };
}
