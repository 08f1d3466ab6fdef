import type { LucideIcon } from 'lucide-react';
import type { ReactNode, SyntheticEvent } from 'react';
import { Button } from '#kit/primitives/button.tsx';
import { Tooltip, TooltipContent, TooltipTrigger } from '#kit/primitives/popover.tsx';

interface Props {
  label: string;
  icon: LucideIcon;
  onClick(): void;
  disabledReason?: string | null;
}

/** An action of one table row, in the row itself. When it can't be taken its reason still takes the focus. */
export function RowIconButton({ label, icon: Icon, onClick, disabledReason }: Props) {
  const button = (
    <Button variant="ghost" size="icon-xs" aria-label={label} disabled={Boolean(disabledReason)} onClick={onClick}>
      <Icon />
    </Button>
  );
  return (
    <Tooltip>
      <TooltipTrigger asChild>
        {disabledReason ? (
          // biome-ignore lint/a11y/noNoninteractiveTabindex: a disabled button takes no focus, its reason must
          <span tabIndex={0} role="note" aria-label={`${label}: ${disabledReason}`} className="inline-flex rounded-sm">
            {button}
          </span>
        ) : (
          button
        )}
      </TooltipTrigger>
      <TooltipContent>{disabledReason ?? label}</TooltipContent>
    </Tooltip>
  );
}

const keepFromRow = (event: SyntheticEvent) => event.stopPropagation();

/** Holds a row's buttons; what happens inside never reaches the row. */
export function RowButtons({ children }: { children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it takes no input of its own
    <div className="flex gap-1" onClick={keepFromRow} onDoubleClick={keepFromRow} onKeyDown={keepFromRow}>
      {children}
    </div>
  );
}
