/*
 * Draws the bell button, its badge and the panel of notifications, all from the one `items` array.
 * `notificationBadge` condenses the items into the numbers that the badge shows and the button's
 * label speaks. Whether the panel is open is the sole state kept here; the other callbacks pass
 * through to the rows, with `onAction` wrapped so that the panel closes first.
 */
import { BellIcon } from 'lucide-react';
import { useState } from 'react';
import { classes } from '#kit/classes.ts';
import { Button } from '#kit/primitives/button.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#kit/primitives/popover.tsx';
import { type NotificationKlass, notificationBadge } from '#shared/bildirim/badge.ts';
import type { NotificationItem } from '#shared/contracts/bildirim/bildirim.ts';
import { bellLabel } from './bell-label.ts';
import { type NotificationActions, NotificationRow } from './notification-row.tsx';

/**
 * The `Record` type makes a class without colours a compile error. Whole utility names are spelled
 * out because Tailwind generates just those it finds written in the source.
 */
const BADGE: Readonly<Record<NotificationKlass, string>> = {
  sistem: 'bg-ink text-surface',
  kritik: 'bg-danger text-on-danger',
  uyari: 'bg-warning text-surface',
  bilgi: 'bg-info text-surface',
};

/** More than this doesn't fit the badge. */
const MOST_SHOWN = 99;

/** The top bar's bell with its panel. */
export function NotificationBell({
  items,
  onOpen,
  ...actions
}: NotificationActions & { items: readonly NotificationItem[]; onOpen(): void }) {
  // Held here instead of inside `Popover`, so that `follow` can close the panel as well.
  const [open, setOpen] = useState(false);
  // `klass` decides whether there is a badge, `count` what stands in it: 99 shows as "99", 100 as
  // "99+", while the label still gets the full 100.
  const { count, klass, pinnedSystem } = notificationBadge(items);
  // `Popover` reports opening and closing alike through this; closing must not call `onOpen`.
  const toggle = (wanted: boolean) => {
    setOpen(wanted);
    // Causes that have gone since take their notifications along without a word.
    if (wanted) onOpen();
  };
  // Passed to the rows after `{...actions}`, so it takes the place of the `onAction` in there.
  const follow = (item: NotificationItem) => {
    setOpen(false);
    actions.onAction(item);
  };
  return (
    <Popover open={open} onOpenChange={toggle}>
      <PopoverTrigger asChild>
        <Button
          variant="ghost"
          size="icon-sm"
          aria-label={bellLabel(count, klass, pinnedSystem)}
          title="Bildirimler"
          className="relative text-muted"
        >
          <BellIcon className="size-4.5" />
          {klass && (
            <span
              aria-hidden
              className={classes(
                'absolute top-0 right-0 grid h-4 min-w-4 place-content-center rounded-full px-1 font-semibold text-[0.625rem] tabular-nums',
                BADGE[klass],
              )}
            >
              {count > MOST_SHOWN ? `${MOST_SHOWN}+` : count}
            </span>
          )}
        </Button>
      </PopoverTrigger>
      <PopoverContent align="end" aria-label="Bildirimler" className="w-104 p-0">
        <h2 className="border-b px-4 py-2.5 font-semibold">Bildirimler</h2>
        {items.length ? (
          <ul className="max-h-[min(36rem,70vh)] divide-y overflow-y-auto">
            {items.map((item) => (
              <NotificationRow key={item.id} item={item} {...actions} onAction={follow} />
            ))}
          </ul>
        ) : (
          <p className="px-4 py-10 text-center text-muted">Bildirim yok.</p>
        )}
      </PopoverContent>
    </Popover>
  );
}
