/*
 * Draws one group of the menu in the sidebar, in one of three forms. A narrow sidebar gets a
 * single icon, a top-level group becomes a plain link, and any other group is a heading that
 * unfolds its items and sections. Whether it is unfolded is decided by the parent, which passes
 * `open` and is told of clicks through `onToggle`.
 */
import { Link } from '@tanstack/react-router';
import { ChevronDownIcon } from 'lucide-react';
import { classes } from '#kit/classes.ts';
import { Tooltip, TooltipContent, TooltipTrigger } from '#kit/primitives/popover.tsx';
import { looseItems, type NavGroup } from '../../menu/nav-groups.ts';
import { activeLook, ItemLink, SoonBadge } from './item-link.tsx';
import { SectionBlock } from './section-block.tsx';

/**
 * `activePath` is null when no entry is the open one; `sade` is just handed on to the sections.
 */
interface Props {
  group: NavGroup;
  activePath: string | null;
  open: boolean;
  onToggle(): void;
  collapsed: boolean;
  sade: boolean;
}

/**
 * The narrow sidebar is checked before the top level, so there even a top-level group is drawn as
 * an icon, and `open` has no effect.
 */
export function GroupSection({ group, activePath, open, onToggle, collapsed, sade }: Props) {
  // Colours the heading, so that a folded group still shows that the open screen is inside it.
  const holdsActive = group.items.some(({ path }) => path === activePath);
  if (collapsed) return <GroupIcon group={group} active={holdsActive} />;
  const Icon = group.icon;
  if (group.topLevel) {
    // A top-level group is represented by its first item, under the group's own icon. Without
    // items it draws nothing.
    const [first] = group.items;
    return first ? <ItemLink item={first} active={first.path === activePath} icon={Icon} /> : null;
  }
  return (
    <div>
      <button
        type="button"
        aria-expanded={open}
        onClick={onToggle}
        className={classes(
          'flex h-8 w-full min-w-0 items-center gap-2 rounded-md px-2 font-medium hover:bg-hover',
          holdsActive ? 'text-accent' : 'text-ink',
        )}
      >
        <Icon aria-hidden className={classes('size-4 shrink-0', !holdsActive && 'text-muted')} />
        <span className="flex-1 truncate text-left">{group.title}</span>
        {group.items.every(({ soon }) => soon) && <SoonBadge />}
        <ChevronDownIcon
          aria-hidden
          className={classes('size-3.5 shrink-0 text-muted transition-transform', !open && '-rotate-90')}
        />
      </button>
      {open && (
        <div className="my-1 ml-4 grid gap-px border-l pl-2">
          {looseItems(group).map((item) => (
            <ItemLink key={item.path} item={item} active={item.path === activePath} />
          ))}
          {group.sections?.map((section) => (
            <SectionBlock key={section.id} section={section} activePath={activePath} sade={sade} />
          ))}
        </div>
      )}
    </div>
  );
}

/**
 * Shared by both forms of the icon, so that a group keeps its size whether or not it can be
 * opened.
 */
const narrow = 'grid size-9 place-content-center rounded-md';

/** All that a narrow sidebar shows of a group; it leads to the first screen that can be opened. */
function GroupIcon({ group: { title, icon: Icon, items }, active }: { group: NavGroup; active: boolean }) {
  // With an announced item, a locked one and a usable one in this order, the icon leads to the
  // third. That need not be the open screen: `active` marks the whole group.
  const target = items.find(({ soon, lockedReason }) => !soon && !lockedReason);
  const icon = <Icon aria-hidden className="size-4.5" />;
  if (!target)
    return (
      <Tooltip>
        <TooltipTrigger
          aria-disabled
          aria-label={`${title} (yakında)`}
          className={classes(narrow, 'cursor-default opacity-40')}
        >
          {icon}
        </TooltipTrigger>
        <TooltipContent side="right">{title} · Yakında</TooltipContent>
      </Tooltip>
    );
  // The icon has no visible text, so the title is given both as the accessible name and as the
  // tooltip.
  return (
    <Tooltip>
      <TooltipTrigger asChild>
        <Link
          to={target.path}
          aria-label={title}
          data-active={active || undefined}
          className={classes(narrow, active ? activeLook : 'text-muted hover:bg-hover hover:text-ink')}
        >
          {icon}
        </Link>
      </TooltipTrigger>
      <TooltipContent side="right">{title}</TooltipContent>
    </Tooltip>
  );
}
