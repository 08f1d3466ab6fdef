import { Link } from '@tanstack/react-router';
import { classes } from '#kit/classes.ts';
import { Tooltip, TooltipContent, TooltipTrigger } from '#kit/primitives/popover.tsx';
import type { NavItem } from '../../menu/nav-groups.ts';

export const SOON_TEXT = 'Bu ekran henüz hazır değil; sonraki sürümlerde eklenecek.';

/** The entry of the open screen. */
export const activeLook =
  'bg-accent-soft font-semibold text-accent shadow-[inset_2px_0_0_var(--zv-palette-mark)]';

const line = 'flex h-7 min-w-0 items-center gap-2 rounded-md px-2 text-sm';

export function SoonBadge() {
  return <span className="ml-auto shrink-0 rounded-sm bg-hover px-1.5 text-muted text-xs">Yakında</span>;
}

export function ItemLink({ item, active }: { item: NavItem; active: boolean }) {
  const reason = item.soon ? SOON_TEXT : item.lockedReason;
  if (reason)
    return (
      <Tooltip>
        <TooltipTrigger aria-disabled className={classes(line, 'cursor-not-allowed text-muted')}>
          <span className="truncate">{item.title}</span>
          {item.soon && <SoonBadge />}
        </TooltipTrigger>
        <TooltipContent side="right">{reason}</TooltipContent>
      </Tooltip>
    );
  return (
    <Link
      to={item.path}
      title={item.title}
      data-active={active || undefined}
      aria-current={active ? 'page' : undefined}
      className={classes(line, active ? activeLook : 'text-ink hover:bg-hover')}
    >
      <span className="truncate">{item.title}</span>
    </Link>
  );
}
