/*
 * Draws one menu group with its switch and, indented below it, a line for each of its sections.
 * Whether something is open is worked out from the overrides on each render, and nothing is stored
 * here: a switch reports the wanted state through onGroup or onSection, and the row changes when
 * new overrides arrive. Groups and sections share the Line component, while the notes about closed
 * modules or a formerly open group are passed to it as children.
 */
import { LockIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { classes } from '#kit/classes.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Switch } from '#kit/primitives/choice.tsx';
import type { MenuPlace } from '#renderer/app/menu/nav-groups.ts';
import { useOwnModules } from '#renderer/app/menu/own-modules.ts';
import { navGroup } from '#renderer/app/menu/places.ts';
import {
  isMenuGroupEnabled,
  isMenuSectionEnabled,
  LOCKED_MENU_GROUPS,
  LOCKED_MENU_SECTIONS,
  type MenuOverrides,
  menuSectionKey,
  showsWasOpenBadge,
} from '#shared/yonetim/interface/menu.ts';
import type { SectionPlace } from './use-menu-change.ts';

interface Props {
  place: MenuPlace;
  overrides: MenuOverrides;
  /**
   * Matters only for the badge that marks a group as open before; the switches don't depend on it.
   */
  upgraded: boolean;
  disabled: boolean;
  onGroup(enabled: boolean): void;
  /**
   * Gets the ids of the group and the section along with the title, so the caller can name the
   * section without looking it up.
   */
  onSection(section: SectionPlace, enabled: boolean): void;
}

export function GroupRow({ place, overrides, upgraded, disabled, onGroup, onSection }: Props) {
  const { id, title, screenCount, screens, sections, missingModules } = place;
  const ownModules = useOwnModules();
  // May be empty. The badge with its hint is then shown without a button beside it.
  const offer = ownModules.offer(missingModules);
  // Used beyond the group's own switch: it colours the icon, lets the note on missing modules
  // appear, and unlocks the sections.
  const open = isMenuGroupEnabled(overrides, id);
  const wasOpen = showsWasOpenBadge(overrides, id, upgraded);
  const Icon = navGroup(id).icon;
  // Two separate notes can stand in the line. "Geri aç" does the same as turning the switch on.
  // The note on missing modules appears only in an open group, and its button waits for the module
  // change (ownModules.busy) rather than for the menu's disabled flag. Section switches are also
  // disabled while their group is closed, so the group has to be opened first.
  return (
    <li className="grid grid-cols-1 gap-1 px-4 py-3">
      <Line
        title={title}
        icon={
          <Icon aria-hidden className={classes('size-4 shrink-0', open ? 'text-accent' : 'text-muted')} />
        }
        count={screenCount}
        screens={screens}
        open={open}
        locked={LOCKED_MENU_GROUPS.includes(id)}
        disabled={disabled}
        onChange={onGroup}
      >
        {wasOpen && (
          <>
            <StatusBadge tone="warning" label="Önceden açıktı" />
            <Button variant="outline" size="sm" disabled={disabled} onClick={() => onGroup(true)}>
              Geri aç
            </Button>
          </>
        )}
        {open && missingModules.length > 0 && (
          <>
            <StatusBadge
              tone="warning"
              label="Sizde kapalı"
              description={ownModules.hintFor(missingModules)}
            />
            {offer && (
              <Button variant="outline" size="sm" disabled={ownModules.busy} onClick={offer.run}>
                {offer.label}
              </Button>
            )}
          </>
        )}
      </Line>
      {sections.length > 0 && (
        <ul className="ml-2 grid grid-cols-1 border-l pl-4">
          {sections.map((section) => (
            <li key={section.id}>
              <Line
                title={section.title}
                count={section.screenCount}
                screens={section.screens}
                open={isMenuSectionEnabled(overrides, id, section.id)}
                locked={LOCKED_MENU_SECTIONS.includes(menuSectionKey(id, section.id))}
                disabled={disabled || !open}
                onChange={(enabled) =>
                  onSection({ groupId: id, sectionId: section.id, title: section.title }, enabled)
                }
              />
            </li>
          ))}
        </ul>
      )}
    </li>
  );
}

/**
 * What a line needs, be it for a group or a section; only a group passes an icon and children.
 */
interface LineProps {
  title: string;
  icon?: ReactNode;
  count: number;
  screens: readonly string[];
  open: boolean;
  /** The program can't be run without it. */
  locked: boolean;
  /**
   * Has no effect on a locked line, which shows a note in place of the switch.
   */
  disabled: boolean;
  /**
   * Gets the wanted new state. The switch is controlled by the open prop and doesn't move until
   * the caller passes a new value.
   */
  onChange(enabled: boolean): void;
  children?: ReactNode;
}

/**
 * An icon also makes the title bold, which is how groups stand out from sections. A count of 0
 * gives "henüz ekran yok" instead of a number, 4 gives "4 ekran".
 */
function Line({ title, icon, count, screens, open, locked, disabled, onChange, children }: LineProps) {
  // Used twice: as the visible text, which is cut off when space runs out, and as the tooltip that
  // still gives the full list.
  const names = screens.join(', ');
  return (
    <div className="flex min-h-8 items-center gap-2">
      {icon}
      <span className={classes('shrink-0', icon && 'font-semibold', !open && 'text-muted')}>{title}</span>
      <span className="shrink-0 text-muted text-sm">{count ? `${count} ekran` : 'henüz ekran yok'}</span>
      <span className="min-w-0 flex-1 truncate text-muted text-sm" title={names}>
        {names}
      </span>
      {children}
      {locked ? (
        <span className="flex shrink-0 items-center gap-1 text-muted text-sm">
          <LockIcon aria-hidden className="size-3.5" />
          Hep açık
        </span>
      ) : (
        <Switch
          aria-label={title}
          checked={open}
          disabled={disabled}
          onCheckedChange={onChange}
          className="shrink-0"
        />
      )}
    </div>
  );
}
