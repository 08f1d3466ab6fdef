/*
 * Draws the strip above a table: its caption, the caller's filters and actions, and the controls
 * for folded columns, export and column choice. It holds no state of its own; each control reports
 * through a callback, and the new props change what is shown. The column menu works from
 * `hiddenColumnIds`, which is separate from the columns counted in `foldedCount`.
 */
import { Columns3Icon, DownloadIcon } from 'lucide-react';
import { type ReactNode, useContext } from 'react';
import { classes } from '../classes.ts';
import { ActionButton } from '../page/action-button.tsx';
import { HeadingContext, ScreenTrailContext } from '../page/screen-trail.ts';
import { Button } from '../primitives/button.tsx';
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuLabel,
  DropdownMenuTrigger,
} from '../primitives/dropdown-menu.tsx';
import type { DataColumn } from './columns.ts';
import type { TableExportFormat } from './table-export.ts';

interface Props<Row> {
  caption?: string;
  toolbar?: ReactNode;
  actions?: ReactNode;
  columns: readonly DataColumn<Row>[];
  /**
   * Matched against the given columns by id, so an id that no column has makes no difference.
   */
  hiddenColumnIds: readonly string[];
  onToggleColumn(id: string): void;
  /** How many columns have given way for want of room. */
  foldedCount: number;
  unfolded: boolean;
  onUnfold(unfolded: boolean): void;
  /**
   * Without it the export button isn't drawn at all; `exportDisabledReason` is for a button that
   * is shown.
   */
  onExport?(format: TableExportFormat): void;
  exportDisabledReason?: string | null;
}

export function TableToolbar<Row>({
  caption,
  toolbar,
  actions,
  columns,
  hiddenColumnIds,
  onToggleColumn,
  foldedCount,
  unfolded,
  onUnfold,
  onExport,
  exportDisabledReason,
}: Props<Row>) {
  const screenTitle = useContext(ScreenTrailContext).at(-1);
  const heading = useContext(HeadingContext);
  // A caption that repeats the screen title or heading stays for screen readers but is hidden from
  // view. With no caption this may be true as well, which doesn't matter since no heading is drawn
  // then.
  const repeatsTitle = caption === screenTitle || caption === heading;
  // Columns that are always shown can't be put away, so the menu doesn't offer them.
  const choices = columns.filter(({ meta }) => !meta?.alwaysShown);
  // Keeps the user from hiding the last optional column: with A, B and C on offer and B and C
  // hidden, the box of A is disabled. Columns that are always shown don't count here.
  const lastVisible = choices.filter(({ id }) => !hiddenColumnIds.includes(id)).length === 1;
  // The fold button must also appear while `unfolded` is true, because nothing may be folded then
  // and there would be no way back.
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-2 *:data-[slot=filter-bar]:contents">
      {caption && <h2 className={classes('min-w-0 font-semibold', repeatsTitle && 'sr-only')}>{caption}</h2>}
      {toolbar}
      <div className="ml-auto flex flex-wrap items-center justify-end gap-1">
        {(foldedCount > 0 || unfolded) && (
          <Button variant="ghost" size="sm" className="px-2 text-muted" onClick={() => onUnfold(!unfolded)}>
            {unfolded ? 'Sütunları sığdır' : `${foldedCount} sütun daha`}
          </Button>
        )}
        {/* The report window that it opens offers the other formats. */}
        {onExport && (
          <ActionButton
            variant="ghost"
            size="sm"
            permission="export"
            module="rapor"
            aria-haspopup="dialog"
            disabledReason={exportDisabledReason}
            aria-label="PDF olarak dışa aktar"
            className="px-2 text-muted"
            onClick={() => onExport('pdf')}
          >
            <DownloadIcon />
            Dışa aktar
          </ActionButton>
        )}
        <DropdownMenu>
          <DropdownMenuTrigger asChild>
            <Button
              variant="ghost"
              size="icon-sm"
              aria-label="Sütunlar"
              title="Sütunlar"
              className="text-muted"
            >
              <Columns3Icon />
            </Button>
          </DropdownMenuTrigger>
          <DropdownMenuContent align="end">
            <DropdownMenuLabel>Gösterilen sütunlar</DropdownMenuLabel>
            {choices.map(({ id, header }) => {
              const visible = !hiddenColumnIds.includes(id);
              // Preventing the default of the select event keeps the menu open, so several columns
              // can be switched in one go. The label falls back to the id when a column has an
              // empty header.
              return (
                <DropdownMenuCheckboxItem
                  key={id}
                  checked={visible}
                  disabled={visible && lastVisible}
                  onCheckedChange={() => onToggleColumn(id)}
                  onSelect={(event) => event.preventDefault()}
                >
                  {header || id}
                </DropdownMenuCheckboxItem>
              );
            })}
          </DropdownMenuContent>
        </DropdownMenu>
        {actions}
      </div>
    </div>
  );
}
