/*
 * Puts a searchable list into a popover. The caller owns the open state and the selection; the
 * list keeps only the typed query and the active option. Each render filters the options by the
 * query, sorts them into their groups and takes from those the ones the arrow keys can stop at.
 * Focus can stay in the search field, because the active option is told through
 * aria-activedescendant. A choice by Enter or click runs the caller's onPick and then asks for the
 * popover to close.
 */
import { CheckIcon, SearchIcon } from 'lucide-react';
import { Fragment, type KeyboardEvent, type ReactNode, useEffect, useId, useState } from 'react';
import { normalizeForSearch } from '#shared/text/folding.ts';
import { classes } from '../classes.ts';
import { listItem } from '../primitives/floating.ts';
import { Popover, PopoverContent, PopoverTrigger } from '../primitives/popover.tsx';

export interface SearchableOption {
  /**
   * Must be unique in the whole list, not just in its group: it serves as React key, as part of
   * the DOM id and as the mark of the active option.
   */
  value: string;
  label: string;
  /** The value of its group. */
  group: string;
  /**
   * Shown as the option's tooltip; with a reason the option stays in sight, but keys and mouse
   * can't choose it.
   */
  disabledReason?: string;
}

interface Props {
  open: boolean;
  onOpenChange(open: boolean): void;
  label: string;
  options: readonly SearchableOption[];
  groups: readonly { value: string; label: string }[];
  selected: readonly string[];
  onPick(value: string): void;
  searchPlaceholder: string;
  testId?: string;
  /** The button that opens the list. */
  trigger: ReactNode;
}

/** A long list of choices that is searched by typing; it closes once a choice is made. */
export function AranabilirSecici({ open, onOpenChange, trigger, testId, onPick, ...list }: Props) {
  const pick = (value: string) => {
    onPick(value);
    onOpenChange(false);
  };
  return (
    // Modal, so that the list can be scrolled over a dialog as well.
    <Popover open={open} onOpenChange={onOpenChange} modal>
      <PopoverTrigger asChild>{trigger}</PopoverTrigger>
      <PopoverContent align="start" aria-label={list.label} data-secici={testId} className="w-80 p-0">
        <SearchableList {...list} onPick={pick} />
      </PopoverContent>
    </Popover>
  );
}

type ListProps = Pick<Props, 'label' | 'options' | 'groups' | 'selected' | 'onPick' | 'searchPlaceholder'>;

function SearchableList({ label, options, groups, selected, onPick, searchPlaceholder }: ListProps) {
  const id = useId();
  const [query, setQuery] = useState('');
  // A value and not a position, so that it still means the same option when the query changes the
  // list.
  const [active, setActive] = useState<string | null>(null);
  // Takes the text as an argument, because onChange below needs the matches of the new text before
  // the query state has it.
  const matching = (text: string) =>
    options.filter((option) => normalizeForSearch(option.label).includes(normalizeForSearch(text.trim())));
  const shown = matching(query);
  const sections = groups
    .map((group) => ({ ...group, options: shown.filter((option) => option.group === group.value) }))
    .filter((section) => section.options.length);
  // Taken from the sections and not from the options, so that the arrow keys follow the order on
  // screen.
  const enabled = sections.flatMap((section) => section.options).filter((option) => !option.disabledReason);
  const optionId = (value: string) => `${id}-${value}`;

  useEffect(() => {
    if (active !== null) document.getElementById(`${id}-${active}`)?.scrollIntoView({ block: 'nearest' });
  }, [id, active]);

  // With no active option either arrow goes to the first one. With three enabled, a step of 1 from
  // index 2 gives min(3, 2) = 2, so it stays; with none enabled the result is null.
  const move = (step: number) => {
    const from = enabled.findIndex((option) => option.value === active);
    const to = from < 0 ? 0 : Math.min(Math.max(from + step, 0), enabled.length - 1);
    setActive(enabled[to]?.value ?? null);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const steps: Readonly<Record<string, () => void>> = {
      ArrowDown: () => move(1),
      ArrowUp: () => move(-1),
      Enter: () => {
        // The options may have changed since this one became active, so it must still be there and
        // allowed.
        if (enabled.some((option) => option.value === active) && active !== null) onPick(active);
      },
    };
    const step = steps[event.key];
    if (!step) return;
    // Otherwise the arrows would move the caret and Enter could submit a form around the field.
    event.preventDefault();
    step();
  };

  return (
    <>
      <div className="flex h-10 items-center gap-2 border-b px-3">
        <SearchIcon aria-hidden className="size-4 shrink-0 text-muted" />
        <input
          role="combobox"
          aria-label={label}
          aria-expanded
          aria-controls={`${id}-liste`}
          aria-activedescendant={active === null ? undefined : optionId(active)}
          placeholder={searchPlaceholder}
          value={query}
          onChange={(event) => {
            const text = event.target.value;
            setQuery(text);
            // Enter right after typing takes the first allowed match; a blank query leaves nothing
            // active, so Enter chooses nothing.
            setActive(
              (text.trim() && matching(text).find((option) => !option.disabledReason)?.value) || null,
            );
          }}
          onKeyDown={onKeyDown}
          className="h-full min-w-0 flex-1 bg-transparent outline-none placeholder:text-muted"
        />
      </div>
      <div id={`${id}-liste`} role="listbox" aria-label={label} className="max-h-72 overflow-y-auto p-1">
        {sections.map((section) => (
          <Fragment key={section.value}>
            <div role="presentation" className="px-2 pt-2 pb-1 font-medium text-muted text-xs">
              {section.label}
            </div>
            {section.options.map(({ value, label: text, disabledReason }) => (
              // biome-ignore lint/a11y/useKeyWithClickEvents: the search field takes the keys for the whole list
              <div
                key={value}
                id={optionId(value)}
                role="option"
                tabIndex={-1}
                aria-selected={selected.includes(value)}
                aria-disabled={disabledReason !== undefined}
                data-secenek={value}
                data-highlighted={value === active || undefined}
                title={disabledReason}
                onMouseMove={() => !disabledReason && setActive(value)}
                onClick={() => !disabledReason && onPick(value)}
                className={classes(listItem, disabledReason && 'cursor-not-allowed text-muted')}
              >
                <span className="truncate">{text}</span>
                {selected.includes(value) && <CheckIcon aria-hidden className="ml-auto text-accent" />}
              </div>
            ))}
          </Fragment>
        ))}
        {!sections.length && <p className="px-2 py-6 text-center text-muted">“{query}” için sonuç yok.</p>}
      </div>
    </>
  );
}
