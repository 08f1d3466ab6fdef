/*
 * Draws the button that opens the actions of one row and runs the chosen one. An ordinary action
 * runs at once; one with movesFocus waits in a ref until the menu closes, so that the menu can't
 * take the focus back from it. The way back for the focus is noted on opening, for actions that
 * remove the row.
 */
import { EllipsisVerticalIcon } from 'lucide-react';
import { Fragment, type SyntheticEvent, useRef } from 'react';
import { Button } from '../primitives/button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '../primitives/dropdown-menu.tsx';
import { wayBackTo } from '../primitives/return-focus.ts';

export interface RowAction<Row> {
  label: string;
  onSelect(row: Row): void;
  disabled?: boolean;
  disabledReason?: string | null;
  destructive?: boolean;
  separatorBefore?: boolean;
  /** The action leads to a field of the screen: it runs once the menu is gone, which doesn't take the focus back. */
  movesFocus?: boolean;
}

interface Props<Row> {
  row: Row;
  actions: readonly RowAction<Row>[];
}

/**
 * React events bubble along the component tree, even out of a portal, so without this a click or
 * Enter in the menu would reach the row as well.
 */
const keepFromRow = (event: SyntheticEvent) => event.stopPropagation();

export function RowActionsMenu<Row>({ row, actions }: Props<Row>) {
  const waiting = useRef<RowAction<Row> | null>(null);
  const trigger = useRef<HTMLButtonElement>(null);
  const goBack = useRef<() => void>(undefined);
  const choose = (action: RowAction<Row>) => {
    if (action.movesFocus) waiting.current = action;
    else action.onSelect(row);
  };
  const afterClose = (event: Event) => {
    if (!waiting.current) {
      // The action may have taken the row away together with the button.
      if (!trigger.current) goBack.current?.();
      return;
    }
    // Stops the menu from returning the focus to its button, which would pull it away from the
    // field the action leads to.
    event.preventDefault();
    waiting.current.onSelect(row);
    waiting.current = null;
  };
  // Stands after the hooks, which must run in the same number on each render.
  if (!actions.length) return null;
  return (
    <DropdownMenu
      onOpenChange={(open) => {
        // Has to be taken while the button is still in the table; after the action both may be
        // gone.
        if (open) goBack.current = wayBackTo(trigger.current);
      }}
    >
      <DropdownMenuTrigger asChild>
        <Button
          ref={trigger}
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
      <DropdownMenuContent
        align="end"
        onCloseAutoFocus={afterClose}
        onClick={keepFromRow}
        onKeyDown={keepFromRow}
      >
        {actions.map((action) => (
          <Fragment key={action.label}>
            {action.separatorBefore && <DropdownMenuSeparator />}
            <DropdownMenuItem
              variant={action.destructive ? 'destructive' : 'default'}
              disabled={action.disabled || Boolean(action.disabledReason)}
              title={action.disabledReason ?? undefined}
              onSelect={() => choose(action)}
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
