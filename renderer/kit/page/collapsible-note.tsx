/*
 * Shows a summary cut to one line, with a button that unfolds the detail below it. The open state
 * comes from the caller's `open` if that is given and otherwise from the component itself; a click
 * goes through `toggle`, which serves both cases.
 */
import { InfoIcon, type LucideIcon } from 'lucide-react';
import { type ReactNode, useId, useState } from 'react';
import { classes } from '../classes.ts';
import { Button } from '../primitives/button.tsx';

interface Props {
  summary: ReactNode;
  /** The detail. */
  children?: ReactNode;
  /** Shown over the summary while it is cut to one line. */
  title?: string;
  icon?: LucideIcon;
  iconClassName?: string;
  defaultOpen?: boolean;
  open?: boolean;
  onOpenChange?(open: boolean): void;
  testId?: string;
  className?: string;
}

/** A note of one line that unfolds. */
export function CollapsibleNote({
  summary,
  children,
  title,
  icon: Icon = InfoIcon,
  iconClassName,
  defaultOpen = false,
  open,
  onOpenChange,
  testId,
  className,
}: Props) {
  const [ownOpen, setOwnOpen] = useState(defaultOpen);
  const detailId = useId();
  // Only a missing `open` falls back to the own state; an `open` of false keeps the note closed
  // whatever was clicked.
  const isOpen = open ?? ownOpen;
  // Lists the values that React draws as nothing, so an empty text from a caller gives no button.
  // The number 0 still counts as a detail.
  const hasDetail = children !== undefined && children !== null && children !== false && children !== '';
  const toggle = () => {
    // Both values derive from what is shown now, so the own state also follows clicks while the
    // caller is in control.
    setOwnOpen(!isOpen);
    onOpenChange?.(!isOpen);
  };
  return (
    <div
      role="note"
      data-testid={testId}
      data-not-durumu={isOpen ? 'acik' : 'kapali'}
      className={classes('min-w-0 rounded-md border bg-surface px-3 py-2 text-sm', className)}
    >
      <div className="flex items-start gap-2">
        <Icon aria-hidden className={classes('mt-0.5 size-4 shrink-0 text-info', iconClassName)} />
        <div title={isOpen ? undefined : title} className={classes('min-w-0 flex-1', !isOpen && 'truncate')}>
          {summary}
        </div>
        {hasDetail && (
          <Button
            variant="link"
            aria-expanded={isOpen}
            aria-controls={detailId}
            className="text-[1em] leading-[inherit]"
            onClick={toggle}
          >
            {isOpen ? 'Ayrıntıyı gizle' : 'Ayrıntı'}
          </Button>
        )}
      </div>
      {hasDetail && isOpen && (
        <div id={detailId} className="mt-1.5 pl-6 text-muted">
          {children}
        </div>
      )}
    </div>
  );
}
