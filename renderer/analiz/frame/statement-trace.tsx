import { createContext, type ReactNode, useContext, useMemo } from 'react';
import type { FigureSource } from '#kit/figures/format-figure.ts';
import { SourcePartsContext } from '#kit/figures/provenance-popover.tsx';
import type { StatementsView } from '#shared/contracts/analiz/analiz-gorunum.ts';
import { readDecimal } from '#shared/text/display.ts';

type PartsOf = (source: FigureSource) => readonly FigureSource[];

/** The amount must agree, too: an average also names the same line of another period. */
function partsIn(view: StatementsView | undefined, column: 'current' | 'previous'): PartsOf {
  const lines = view ? [...view.balanceSheet.lines, ...view.incomeStatement.lines] : [];
  return ({ kind, id, amount }) => {
    const wanted = kind === 'tablo' && readDecimal(amount)?.abs();
    if (!wanted) return [];
    const line = lines.find(
      (one) => one.itemCode === id && readDecimal(one[column]?.value)?.abs().equals(wanted),
    );
    return line?.[column]?.sources ?? [];
  };
}

const ComparedParts = createContext<PartsOf>(() => []);

/** Lets the figures within be followed through the lines of the run's statements down to the accounts. */
export function StatementTrace({
  view,
  children,
}: {
  view: StatementsView | undefined;
  children: ReactNode;
}) {
  const [current, previous] = useMemo(() => [partsIn(view, 'current'), partsIn(view, 'previous')], [view]);
  return (
    <SourcePartsContext value={current}>
      <ComparedParts value={previous}>{children}</ComparedParts>
    </SourcePartsContext>
  );
}

/** A figure of the comparison column leads to the accounts of that run. */
export function OfComparedRun({ children }: { children: ReactNode }) {
  return <SourcePartsContext value={useContext(ComparedParts)}>{children}</SourcePartsContext>;
}
