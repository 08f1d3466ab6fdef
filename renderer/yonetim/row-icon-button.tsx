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

/** An action of one table row, in the row itself. One that can't be taken still takes the focus, to say why. */
export function RowIconButton({ label, icon: Icon, onClick, disabledReason }: Props) {
  return (
    <Tooltip>
      <TooltipTrigger asChild>
        <Button
          variant="ghost"
          size="icon-xs"
          aria-label={disabledReason ? `${label}: ${disabledReason}` : label}
          aria-disabled={Boolean(disabledReason)}
          onClick={disabledReason ? undefined : onClick}
        >
          <Icon />
        </Button>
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
