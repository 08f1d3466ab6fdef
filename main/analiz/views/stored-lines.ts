import { SYNTHETIC_NOTE } from '#shared/analiz/tablolar/formal/reasons.ts';
import type { StoredStatementLine } from '#shared/analiz/tablolar/formal/row.ts';
import { NET_PROFIT_ITEM_CODE } from '#shared/analiz/tablolar/item-codes.ts';
import { mergeFigures } from '#shared/analiz/tablolar/lines/account-slices.ts';
import type { ComparedLine } from '#shared/contracts/analiz/analiz-gorunum.ts';
import { decimalText } from '#shared/money/decimal.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import { type FigureDto, fromFigureDto, toFigureDto } from '#shared/wire/figure-dto.ts';
import { storedJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import {
  listStatementLines,
  listStatements,
  type StatementLineRow,
  type StatementRow,
} from '../../db/stores/analiz/run-results.ts';

export type StoredLine = Omit<StoredStatementLine, 'figure'> & { figure: FigureDto };

/** Lines of earlier versions have an amount without its sources. */
const amountOnly = (minor: number | null): FigureDto =>
  minor === null
    ? { value: null, status: 'eksik', sources: [], unit: 'para' }
    : { value: decimalText(minorToDecimal(minor)), status: 'kesin', sources: [], unit: 'para' };

const lineOf = ({ figureJson, amountMinor, ...line }: StatementLineRow): StoredLine => ({
  itemCode: line.itemCode,
  label: line.label,
  level: line.level,
  isTotal: line.isTotal,
  isSynthetic: line.isSynthetic,
  sourceGroup: line.sourceGroup,
  figure: storedJson<FigureDto>(figureJson) ?? amountOnly(amountMinor),
});

/** The lines of a run's statement; none when the run has no such statement. */
export function storedLines(db: Db, runId: string, type: StatementRow['type']): StoredLine[] | null {
  const statements = listStatements(db, runId);
  const statement = statements.find((stored) => stored.type === type);
  if (!statement) return null;
  const lines = listStatementLines(db, [statement.id]).map(lineOf);
  return statements.some(({ hasSyntheticPnl }) => hasSyntheticPnl) ? lines.map(withDerivedResult) : lines;
}

/** A result that the balance sheet derives from open accounts is the same estimate in the income statement. */
const withDerivedResult = (line: StoredLine): StoredLine =>
  line.itemCode === NET_PROFIT_ITEM_CODE && line.figure.status === 'kesin'
    ? { ...line, figure: { ...line.figure, status: 'tahmini', note: SYNTHETIC_NOTE } }
    : line;

/**
 * Sets each line beside what the other run has for the same item. A result booked in 59 and one derived into it share
 * an item: where a run shows both, each has its own counterpart.
 */
export function withPrevious(
  current: readonly StoredLine[],
  previous: readonly StoredLine[] | null,
): ComparedLine[] {
  const linesOf = Map.groupBy(current, ({ itemCode }) => itemCode);
  const earlier = Map.groupBy(previous ?? [], ({ itemCode }) => itemCode);
  return current.map(({ sourceGroup: _, figure, ...line }) => {
    const isShared = (linesOf.get(line.itemCode)?.length ?? 0) > 1;
    const counterparts = (earlier.get(line.itemCode) ?? []).filter(
      ({ isSynthetic }) => !isShared || isSynthetic === line.isSynthetic,
    );
    return { ...line, current: figure, previous: wholeOf(counterparts) };
  });
}

function wholeOf([first, ...others]: readonly StoredLine[]): FigureDto | null {
  if (!first || !others.length) return first?.figure ?? null;
  const whole = mergeFigures([first, ...others].map(({ figure }) => fromFigureDto(figure)));
  return whole ? toFigureDto(whole) : null;
}

/** The lines as the builders of formal tables take them; an absent statement has none. */
export const formalLines = (lines: readonly StoredLine[] | null): StoredStatementLine[] =>
  (lines ?? []).map((line) => ({ ...line, figure: fromFigureDto(line.figure) }));
