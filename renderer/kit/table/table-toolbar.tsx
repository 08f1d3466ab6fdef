import { Columns3Icon } from 'lucide-react';
import type { ReactNode } from 'react';
import { REPORT_FORMAT_LABELS } from '#shared/rapor/formats.ts';
import { ActionButton } from '../page/action-button.tsx';
import { Button } from '../primitives/button.tsx';
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuLabel,
  DropdownMenuTrigger,
} from '../primitives/dropdown-menu.tsx';
import type { DataColumn } from './columns.ts';
import { TABLE_EXPORT_FORMATS, type TableExportFormat } from './table-export.ts';

interface Props<Row> {
  caption?: string;
  toolbar?: ReactNode;
  columns: readonly DataColumn<Row>[];
  hiddenColumnIds: readonly string[];
  onToggleColumn(id: string): void;
  onExport?(format: TableExportFormat): void;
  exportDisabledReason?: string | null;
}

export function TableToolbar<Row>({
  caption,
  toolbar,
  columns,
  hiddenColumnIds,
  onToggleColumn,
  onExport,
  exportDisabledReason,
}: Props<Row>) {
  const choices = columns.filter(({ meta }) => !meta?.alwaysShown);
  const lastVisible = choices.length - hiddenColumnIds.length === 1;
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-2 *:data-[slot=filter-bar]:contents">
      {caption && <h2 className="min-w-0 font-semibold">{caption}</h2>}
      {toolbar}
      <div className="ml-auto flex items-center gap-1">
        {onExport &&
          TABLE_EXPORT_FORMATS.map((format) => (
            <ActionButton
              key={format}
              variant="ghost"
              size="sm"
              permission="export"
              module="rapor"
              aria-haspopup="dialog"
              disabledReason={exportDisabledReason}
              aria-label={`${REPORT_FORMAT_LABELS[format]} olarak dışa aktar`}
              className="px-2 text-muted"
              onClick={() => onExport(format)}
            >
              {REPORT_FORMAT_LABELS[format]}
            </ActionButton>
          ))}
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
      </div>
    </div>
  );
}
