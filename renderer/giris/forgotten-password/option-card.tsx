/*
 * Draws one choice as a card around an icon, a title and a description. Whether onSelect is given
 * decides between a plain box and a button; the content is built once and put into either.
 */
import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { classes } from '#kit/classes.ts';
import { Button } from '#kit/primitives/button.tsx';

interface Props {
  icon: LucideIcon;
  title: string;
  description: ReactNode;
  /**
   * A non-empty text is shown under the description and also disables the button; null, undefined
   * or '' leaves the button usable.
   */
  disabledReason?: string | null;
  /** Without it the card only tells something. */
  onSelect?(): void;
  /** The mark by which the way is found. */
  marker: string;
  autoFocus?: boolean;
}

const FRAME = 'flex items-start justify-start gap-3 rounded-md border p-3 text-left';

/** One way to a new password. */
export function OptionCard({
  icon: Icon,
  title,
  description,
  disabledReason,
  onSelect,
  marker,
  autoFocus,
}: Props) {
  const content = (
    <>
      <Icon aria-hidden className="mt-0.5 size-5 shrink-0 text-accent" />
      <span className="grid min-w-0 gap-0.5">
        <span className="font-semibold">{title}</span>
        <span className="text-muted text-sm">{description}</span>
        {disabledReason && <span className="text-sm text-warning">{disabledReason}</span>}
      </span>
    </>
  );
  // Without a handler there is nothing to press, so the card is no button and takes no focus;
  // autoFocus and the disabled state have no effect here, though disabledReason is still shown.
  if (!onSelect)
    return (
      <div data-kurtarma-yol={marker} className={classes(FRAME, 'bg-sunken')}>
        {content}
      </div>
    );
  return (
    <Button
      variant="outline"
      data-kurtarma-yol={marker}
      disabled={Boolean(disabledReason)}
      autoFocus={autoFocus}
      onClick={onSelect}
      className={classes(
        FRAME,
        'h-auto whitespace-normal font-normal disabled:border-border disabled:bg-sunken disabled:opacity-100',
      )}
    >
      {content}
    </Button>
  );
}
