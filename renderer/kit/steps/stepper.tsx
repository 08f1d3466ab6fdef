/*
 * Draws the steps of a wizard as one ordered row of badges and titles joined by lines. Each render
 * derives a step's state from the current index and the skipped ones, and that state picks the
 * badge, the spoken words and the data attribute. No position is stored here: after `onSelect` the
 * caller has to pass a new `current`, or the row stays as it was.
 */
import { CheckIcon, MinusIcon } from 'lucide-react';
import { classes } from '../classes.ts';

interface Props {
  steps: readonly string[];
  /**
   * Counted from 0, as are `skipped` and the index given to `onSelect`; the badge shows one more.
   * A value of `steps.length` leaves no step active and marks all that weren't skipped as done.
   */
  current: number;
  skipped?: readonly number[];
  /** For many steps in little room: only the step at hand shows its title. */
  compact?: boolean;
  /**
   * Matched to `steps` by index, and read only in compact mode for steps that aren't active.
   */
  shortLabels?: readonly string[];
  label?: string;
  /** Makes every step a button that leads to it. */
  onSelect?(index: number): void;
  className?: string;
}

type StepState = 'active' | 'skipped' | 'done' | 'ahead';

const BADGE: Readonly<Record<StepState, string>> = {
  active: 'border-accent bg-accent text-on-accent',
  done: 'border-accent text-accent',
  skipped: 'border-dashed text-muted',
  ahead: 'text-muted',
};
/**
 * Follows the title out of sight, hence the leading space. The active step needs no words because
 * `aria-current` tells of it.
 */
const SPOKEN: Readonly<Record<StepState, string>> = {
  active: '',
  done: ' (tamamlandı)',
  skipped: ' (atlandı)',
  ahead: '',
};

/** Of a step that can be chosen. */
const SPOKEN_CHOICE: Readonly<Record<StepState, string>> = {
  active: 'şimdiki adım',
  done: 'tamamlandı',
  skipped: 'atlandı',
  ahead: 'sıradaki adım',
};

/**
 * Written to `data-durum` on the list item; kept apart from the spoken words, so that rewording
 * those leaves the attribute as it is.
 */
const DURUM: Readonly<Record<StepState, string>> = {
  active: 'simdi',
  done: 'tamam',
  skipped: 'atlandi',
  ahead: 'bekliyor',
};

/**
 * The order of the tests matters: the current step is active even if it is listed as skipped, and
 * a skipped one never counts as done. With `current` 2 and `skipped` [1], the indexes 0 to 3 give
 * done, skipped, active and ahead.
 */
function stateOf(index: number, current: number, skipped: readonly number[]): StepState {
  if (index === current) return 'active';
  if (skipped.includes(index)) return 'skipped';
  return index < current ? 'done' : 'ahead';
}

export function StepBadge({ state, number, title }: { state: StepState; number: number; title?: string }) {
  return (
    <span
      title={title}
      className={classes(
        'grid size-6 shrink-0 place-content-center rounded-full border font-medium text-xs tabular-nums',
        BADGE[state],
      )}
    >
      {state === 'done' && <CheckIcon className="size-3.5" aria-hidden />}
      {state === 'skipped' && <MinusIcon className="size-3.5" aria-hidden />}
      {(state === 'active' || state === 'ahead') && number}
    </span>
  );
}

/** The one row of steps of a screen. */
export function Stepper({
  steps,
  current,
  skipped = [],
  compact = false,
  shortLabels,
  label = 'Kurulum adımları',
  onSelect,
  className,
}: Props) {
  return (
    <ol
      aria-label={label}
      className={classes('flex min-w-0 items-center gap-2', onSelect && 'flex-wrap', className)}
    >
      {steps.map((title, index) => {
        const state = stateOf(index, current, skipped);
        // Out of sight only: `sr-only` keeps the title for screen readers. With a short label it
        // stays hidden at every width, as the short one is drawn instead; without one the title
        // comes back from 1600px.
        const hidden = compact && state !== 'active';
        const short = hidden ? shortLabels?.[index] : undefined;
        // Used with and without a button. In a button the `aria-label` takes the place of this
        // text for screen readers, which is why the state is worded again there.
        const content = (
          <>
            <StepBadge state={state} number={index + 1} title={title} />
            <span
              className={classes(
                state === 'active' ? 'font-semibold' : 'text-muted',
                hidden && (short ? 'sr-only' : 'sr-only min-[1600px]:not-sr-only'),
              )}
            >
              {title}
              <span className="sr-only">{SPOKEN[state]}</span>
            </span>
          </>
        );
        // The title is the key, so two steps of one row must not share a title.
        return (
          <li
            key={title}
            data-durum={DURUM[state]}
            aria-current={state === 'active' ? 'step' : undefined}
            className={classes(
              'flex items-center gap-2',
              hidden ? 'min-w-0 flex-1 last:flex-none' : 'shrink-0',
            )}
          >
            {onSelect ? (
              <button
                type="button"
                aria-label={`${index + 1}. adım: ${title} (${SPOKEN_CHOICE[state]})`}
                onClick={() => onSelect(index)}
                className="flex items-center gap-2 rounded-md p-1 text-left hover:bg-hover"
              >
                {content}
              </button>
            ) : (
              content
            )}
            {short && (
              <span aria-hidden title={title} className="truncate text-muted text-xs">
                {short}
              </span>
            )}
            {index < steps.length - 1 && (
              <span
                aria-hidden
                className={classes('h-px min-w-4 flex-1 bg-border', short && 'max-[1279px]:hidden')}
              />
            )}
          </li>
        );
      })}
    </ol>
  );
}
