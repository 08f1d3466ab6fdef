import type { ReactNode } from 'react';
import { SOURCE_KIND_LABELS } from '#shared/money/source-ref.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatNumber } from '#shared/text/display.ts';
import { Popover, PopoverContent, PopoverTrigger } from '../primitives/popover.tsx';
import type { FigureSource } from './format-figure.ts';

interface Props {
  sources: readonly FigureSource[];
  note?: string;
  /** Names of the inputs that are not there yet. */
  missing?: readonly string[];
  title?: string;
  onOpenSource?(source: FigureSource): void;
  onOpenChange?(open: boolean): void;
  /** The element that opens the list. */
  children: ReactNode;
}

/** Shows where a figure comes from and what it lacks. */
export function ProvenancePopover({
  sources,
  note,
  missing = [],
  title = 'Bu değer nereden geliyor?',
  onOpenSource,
  onOpenChange,
  children,
}: Props) {
  return (
    <Popover onOpenChange={onOpenChange}>
      <PopoverTrigger asChild>{children}</PopoverTrigger>
      <PopoverContent className="grid w-80 gap-3 text-left font-normal not-italic">
        <p className="font-semibold">{title}</p>
        {note && <p className="text-muted text-sm">{note}</p>}
        {missing.length > 0 && (
          <div className="text-sm">
            <p className="font-medium">Eksik bilgiler</p>
            <ul className="list-disc pl-5 text-muted">
              {missing.map((name) => (
                <li key={name}>{name}</li>
              ))}
            </ul>
          </div>
        )}
        {sources.length > 0 && (
          <ul className="-mx-2 max-h-64 overflow-y-auto text-sm">
            {sources.map((source) => (
              <li key={`${source.kind}:${source.id}:${source.label}`}>
                <SourceRow source={source} onOpen={onOpenSource} />
              </li>
            ))}
          </ul>
        )}
      </PopoverContent>
    </Popover>
  );
}

function SourceRow({ source, onOpen }: { source: FigureSource; onOpen?(source: FigureSource): void }) {
  const kind = SOURCE_KIND_LABELS[source.kind] ?? source.kind;
  const content = (
    <>
      <span className="min-w-0 flex-1">
        <span className="block break-words">{source.label}</span>
        <span className="block text-muted text-xs">
          {kind}
          {source.date && ` · ${formatDate(source.date)}`}
        </span>
      </span>
      {source.amount !== undefined && (
        <span className="whitespace-nowrap tabular-nums">{formatNumber(source.amount)}</span>
      )}
    </>
  );
  const row = 'flex w-full items-start gap-3 rounded-sm px-2 py-1.5 text-left';
  if (!onOpen) return <div className={row}>{content}</div>;
  return (
    <button type="button" className={`${row} hover:bg-hover`} onClick={() => onOpen(source)}>
      {content}
    </button>
  );
}
