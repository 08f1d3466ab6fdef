import { ChevronRightIcon } from 'lucide-react';
import { createContext, type ReactNode, useContext, useState } from 'react';
import { SOURCE_KIND_LABELS } from '#shared/money/source-ref.ts';
import { formatDate, withReadableDays } from '#shared/text/dates.ts';
import { formatInteger, formatNumber } from '#shared/text/display.ts';
import { classes } from '../classes.ts';
import { Button } from '../primitives/button.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '../primitives/popover.tsx';
import type { FigureSource } from './format-figure.ts';

/** What stands behind a source that is a sum itself; a screen that knows lets its figures be followed further. */
export const SourcePartsContext = createContext<(source: FigureSource) => readonly FigureSource[]>(() => []);

/** Thousands of customers may stand behind one amount. */
const SOURCES_AT_ONCE = 100;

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
      <PopoverContent className="grid w-104 gap-3 text-left font-normal not-italic">
        <p className="font-semibold">{title}</p>
        {note && <p className="text-muted text-sm">{note}</p>}
        {missing.length > 0 && (
          <div className="text-sm">
            <p className="font-medium">Eksik bilgiler</p>
            <ul className="list-disc pl-5 text-muted">
              {[...new Set(missing)].map((name) => (
                <li key={name}>{name}</li>
              ))}
            </ul>
          </div>
        )}
        {sources.length > 0 && (
          <div className="-mx-2 max-h-64 overflow-y-auto text-sm">
            <SourceList sources={sources} onOpen={onOpenSource} />
          </div>
        )}
      </PopoverContent>
    </Popover>
  );
}

function SourceList({
  sources,
  onOpen,
}: {
  sources: readonly FigureSource[];
  onOpen?(source: FigureSource): void;
}) {
  const [shown, setShown] = useState(SOURCES_AT_ONCE);
  return (
    <ul>
      {sources.slice(0, shown).map((source, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a source may stand twice, and the list never changes
        <li key={index}>
          <SourceRow source={source} onOpen={onOpen} />
        </li>
      ))}
      {sources.length > shown && (
        <li className="px-2 py-1.5">
          <Button variant="link" onClick={() => setShown(shown + SOURCES_AT_ONCE)}>
            Devamını göster ({formatInteger(sources.length - shown)} kaynak daha)
          </Button>
        </li>
      )}
    </ul>
  );
}

function SourceRow({ source, onOpen }: { source: FigureSource; onOpen?(source: FigureSource): void }) {
  const parts = useContext(SourcePartsContext)(source);
  const [unfolded, setUnfolded] = useState(false);
  const kind = SOURCE_KIND_LABELS[source.kind] ?? source.kind;
  const content = (
    <>
      <span className="min-w-0 flex-1">
        <span className="block break-words">{withReadableDays(source.label)}</span>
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
  if (parts.length)
    return (
      <>
        <button
          type="button"
          aria-expanded={unfolded}
          className={`${row} -outline-offset-2 hover:bg-hover`}
          onClick={() => setUnfolded(!unfolded)}
        >
          <ChevronRightIcon
            aria-hidden
            className={classes('-mr-2 mt-0.5 size-4 shrink-0 text-accent', unfolded && 'rotate-90')}
          />
          {content}
        </button>
        {unfolded && (
          <div className="ml-4 border-l">
            <SourceList sources={parts} onOpen={onOpen} />
          </div>
        )}
      </>
    );
  if (!onOpen) return <div className={row}>{content}</div>;
  return (
    <button type="button" className={`${row} hover:bg-hover`} onClick={() => onOpen(source)}>
      {content}
    </button>
  );
}
