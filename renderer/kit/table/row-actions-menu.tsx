import { EllipsisVerticalIcon } from 'lucide-react';
import { Fragment, type SyntheticEvent } from 'react';
import { Button } from '../primitives/button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '../primitives/dropdown-menu.tsx';

export interface RowAction<Row> {
  label: string;
  onSelect(row: Row): void;
  disabled?: boolean;
  disabledReason?: string | null;
  destructive?: boolean;
  separatorBefore?: boolean;
}

interface Props<Row> {
  row: Row;
  actions: readonly RowAction<Row>[];
}

const keepFromRow = (event: SyntheticEvent) => event.stopPropagation();

export function RowActionsMenu<Row>({ row, actions }: Props<Row>) {
  if (!actions.length) return null;
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <Button
          variant="ghost"
          size="icon-xs"
          aria-label="Satır eylemleri"
          className="text-muted"
          onClick={keepFromRow}
          onKeyDown={keepFromRow}
        >
          <EllipsisVerticalIcon />
        </Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" onClick={keepFromRow} onKeyDown={keepFromRow}>
        {actions.map((action) => (
          <Fragment key={action.label}>
            {action.separatorBefore && <DropdownMenuSeparator />}
            <DropdownMenuItem
              variant={action.destructive ? 'destructive' : 'default'}
              disabled={action.disabled || Boolean(action.disabledReason)}
              title={action.disabledReason ?? undefined}
              onSelect={() => action.onSelect(row)}
            >
              <span className="grid max-w-64">
                {action.label}
                {action.disabledReason && <span className="text-muted text-xs">{action.disabledReason}</span>}
              </span>
            </DropdownMenuItem>
          </Fragment>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
