/*
 * Draws a single menu entry, either as a link or, when its screen can't be opened, as greyed text
 * whose tooltip says why. The looks and the badge are exported for the group headings around it.
 */
import { Link } from '@tanstack/react-router';
import type { LucideIcon } from 'lucide-react';
import { classes } from '#kit/classes.ts';
import { Tooltip, TooltipContent, TooltipTrigger } from '#kit/primitives/popover.tsx';
import type { NavItem } from '../../menu/nav-groups.ts';

export const SOON_TEXT = 'Bu ekran henüz hazır değil; sonraki sürümlerde eklenecek.';

/** The entry of the open screen. */
export const activeLook =
  'bg-accent-soft font-semibold text-accent shadow-[inset_2px_0_0_var(--zv-palette-mark)]';

/**
 * Common to each entry; one of the two below adds height and type size.
 */
const line = 'flex min-w-0 items-center gap-2 rounded-md px-2';
const inList = 'h-7 text-sm';
/**
 * For an entry with an icon, which stands beside group headings and matches their height.
 */
const alone = 'h-8 font-medium';

export function SoonBadge() {
  return <span className="ml-auto shrink-0 rounded-sm bg-hover px-1.5 text-muted text-xs">Yakında</span>;
}

interface Props {
  item: NavItem;
  active: boolean;
  /** Of an item that stands for its whole group. */
  icon?: LucideIcon;
}

export function ItemLink({ item, active, icon: Icon }: Props) {
  // An announced screen gives the general text even if it also has a reason for being locked.
  // Without either, this is empty and the link below is drawn.
  const reason = item.soon ? SOON_TEXT : item.lockedReason;
  if (reason)
    return (
      <Tooltip>
        <TooltipTrigger aria-disabled className={classes(line, inList, 'cursor-not-allowed text-muted')}>
          <span className="truncate">{item.title}</span>
          {item.soon && <SoonBadge />}
        </TooltipTrigger>
        <TooltipContent side="right">{reason}</TooltipContent>
      </Tooltip>
    );
  // `undefined` leaves `data-active` out altogether; false would be written as "false", and a
  // selector for the bare attribute would still match.
  return (
    <Link
      to={item.path}
      title={item.title}
      data-active={active || undefined}
      aria-current={active ? 'page' : undefined}
      className={classes(line, Icon ? alone : inList, active ? activeLook : 'text-ink hover:bg-hover')}
    >
      {Icon && <Icon aria-hidden className={classes('size-4 shrink-0', !active && 'text-muted')} />}
      <span className="truncate">{item.title}</span>
    </Link>
  );
}
