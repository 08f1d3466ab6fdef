/*
 * Draws one notification as a list item and holds the colours and icon that belong to each class.
 * The row has no state of its own: flags on the item decide its icon, its fading, its closing line
 * and which of up to three buttons appear. Each button hands the whole item back through a
 * callback, and the row changes once its parent passes a changed item.
 */
import {
  InfoIcon,
  LightbulbIcon,
  type LucideIcon,
  OctagonAlertIcon,
  PinIcon,
  ShieldAlertIcon,
  TriangleAlertIcon,
} from 'lucide-react';
import { classes } from '#kit/classes.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { Button } from '#kit/primitives/button.tsx';
import { NOTIFICATION_KLASS_LABELS, type NotificationKlass } from '#shared/bildirim/badge.ts';
import type { NotificationItem } from '#shared/contracts/bildirim/bildirim.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { useCompanyName } from '../../context/company-name.ts';

/**
 * `tone` colours the class badge; `border` and `text` are utility classes for the stripe at the
 * left and for the icon.
 */
interface Look {
  tone: Tone;
  icon: LucideIcon;
  border: string;
  text: string;
}

/**
 * Keyed by every class, so a new one doesn't compile until it has a look here.
 */
export const KLASS_LOOK: Readonly<Record<NotificationKlass, Look>> = {
  sistem: { tone: 'system', icon: ShieldAlertIcon, border: 'border-l-ink', text: 'text-ink' },
  kritik: { tone: 'danger', icon: OctagonAlertIcon, border: 'border-l-danger', text: 'text-danger' },
  uyari: { tone: 'warning', icon: TriangleAlertIcon, border: 'border-l-warning', text: 'text-warning' },
  bilgi: { tone: 'info', icon: InfoIcon, border: 'border-l-info', text: 'text-info' },
};

/**
 * What can be done with a notification. The callbacks take the whole item, so a caller can pick
 * what it needs, such as the link, or the id with its version.
 */
export interface NotificationActions {
  onAction(item: NotificationItem): void;
  onRead(item: NotificationItem): void;
  onClose(item: NotificationItem): void;
}

/**
 * A suggestion is checked first, so it shows neither date nor the pinned text even when it is
 * pinned too. Otherwise the date leads, and a pinned item adds after it that it goes away by
 * itself.
 */
function timeLine({ suggestion, pinned, createdAt }: NotificationItem): string {
  if (suggestion) return 'Öneri: ilgili ayar yapılınca kendiliğinden kalkar.';
  return `${formatDateTime(createdAt)}${pinned ? ' · Hata giderilince kendiliğinden kalkar.' : ''}`;
}

export function NotificationRow({
  item,
  onAction,
  onRead,
  onClose,
}: NotificationActions & { item: NotificationItem }) {
  const { klass, status, suggestion, pinned, closable, categoryLabel, title, body, actionLabel } = item;
  // The hook returns a lookup function, which is called here with the item's company. An empty
  // result is filtered out below together with its separator, so the line then reads just the
  // category.
  const company = useCompanyName()(item.companyId);
  // A suggestion doesn't count as unread even with the status `acik`: it gets no dot and no
  // "Okundu" button. It isn't faded either; fading is left to items that are read, not pinned and
  // no suggestion.
  const unread = status === 'acik' && !suggestion;
  const look = KLASS_LOOK[klass];
  // A suggestion changes the icon alone; its colour and border still come from its class.
  const Icon = suggestion ? LightbulbIcon : look.icon;
  return (
    <li
      data-klass={klass}
      className={classes(
        'flex gap-3 border-l-2 px-4 py-3',
        look.border,
        !unread && !pinned && !suggestion && 'opacity-65',
      )}
    >
      <Icon aria-hidden className={classes('mt-0.5 size-4 shrink-0', look.text)} />
      <div className="grid min-w-0 flex-1 gap-1">
        <div className="flex flex-wrap items-center gap-x-2 gap-y-1 text-muted text-xs">
          <StatusBadge
            label={NOTIFICATION_KLASS_LABELS[klass]}
            tone={look.tone}
            hideSymbol
            className="h-5 px-2"
          />
          <span>{[company, categoryLabel].filter(Boolean).join(' · ')}</span>
          {pinned && <PinIcon aria-label="Sabit" className="size-3" />}
          {unread && (
            <span className="text-accent">
              <span aria-hidden>● </span>Okunmadı
            </span>
          )}
        </div>
        <p className="break-words font-medium">{title}</p>
        {body && <p className="break-words text-muted text-sm">{body}</p>}
        <p className="text-muted text-xs">{timeLine(item)}</p>
        <div className="flex flex-wrap justify-end gap-x-3 empty:hidden">
          {actionLabel && (
            <Button variant="link" size="sm" onClick={() => onAction(item)}>
              {actionLabel}
            </Button>
          )}
          {unread && item.markable && (
            <Button variant="ghost" size="sm" onClick={() => onRead(item)}>
              Okundu
            </Button>
          )}
          {closable && (
            <Button variant="ghost" size="sm" onClick={() => onClose(item)}>
              Kapat
            </Button>
          )}
        </div>
      </div>
    </li>
  );
}
