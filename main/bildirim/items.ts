import { MODULE_IDS } from '#shared/access/modules.ts';
import type { SessionUser } from '#shared/access/session-user.ts';
import { NOTIFICATION_KLASSES } from '#shared/bildirim/badge.ts';
import { alertLinkOf, categoryCodeOf, NOTIFICATION_CATEGORIES } from '#shared/bildirim/categories.ts';
import type { NotificationItem } from '#shared/contracts/bildirim/bildirim.ts';
import type { AlertRow } from '../db/stores/bildirim/alerts.ts';
import { mayMark } from './audience.ts';

/** Everybody's own account is kept on a screen among those of the administration. */
const OWN_ACCOUNT = '/yonetim/ayarlar';

/** An address begins with its module; what belongs to none is open to all. */
export function mayOpen(path: string, { modules }: Pick<SessionUser, 'modules'>): boolean {
  const module = MODULE_IDS.find((id) => path.startsWith(`/${id}/`));
  return !module || path === OWN_ACCOUNT || modules.includes(module);
}

/** The alert as the user reads it: with a link only where that leads him somewhere. */
export function toNotificationItem(alert: AlertRow, reader: SessionUser | null): NotificationItem {
  const { id, kind, severity, status, title, body, createdAt, companyId, dueDate, version } = alert;
  const code = categoryCodeOf(alert);
  const { label, system } = NOTIFICATION_CATEGORIES[code];
  const target = alertLinkOf(alert);
  const markable = reader !== null && mayMark(alert, reader);
  const link = target && reader && mayOpen(target.path, reader) ? target : undefined;
  return {
    id,
    kind,
    category: code,
    categoryLabel: label,
    klass: system ? 'sistem' : severity,
    severity,
    status,
    title,
    body,
    createdAt,
    companyId,
    dueDate,
    version,
    pinned: system,
    closable: !system && markable,
    markable,
    suggestion: false,
    link: link?.path ?? null,
    linkSearch: link?.search ?? null,
    actionLabel: link?.label ?? null,
    action: link ? 'link' : null,
  };
}

export const twoFactorSuggestion = (now: string): NotificationItem => ({
  id: 'oneri:ikifaktor',
  kind: 'guvenlik',
  category: 'oneri',
  categoryLabel: NOTIFICATION_CATEGORIES.oneri.label,
  klass: 'bilgi',
  severity: 'bilgi',
  status: 'acik',
  title: 'İki faktörlü doğrulama önerilir',
  body: 'Sahip hesabı tüm verilere erişir. Parolanın ele geçirilmesine karşı iki faktörlü doğrulamayı açmanız önerilir.',
  createdAt: now,
  companyId: null,
  dueDate: null,
  version: 0,
  pinned: false,
  closable: false,
  markable: false,
  suggestion: true,
  link: '/yonetim/ayarlar',
  linkSearch: { sekme: 'iki-faktor' },
  actionLabel: 'İki faktörlü doğrulamayı aç',
  action: 'link',
});

/** Sorts after every date. */
const NO_DATE = '~';

/** The most urgent class first, within it the nearest due date, then the newest. */
export function byUrgency(a: NotificationItem, b: NotificationItem): number {
  const rank = NOTIFICATION_KLASSES.indexOf(a.klass) - NOTIFICATION_KLASSES.indexOf(b.klass);
  if (rank) return rank;
  const [dueA, dueB] = [a.dueDate ?? NO_DATE, b.dueDate ?? NO_DATE];
  if (dueA !== dueB) return dueA < dueB ? -1 : 1;
  return a.createdAt > b.createdAt ? -1 : 1;
}
