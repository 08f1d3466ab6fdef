/*
 * Turns the computed direct cash flow into the DTO for the client. Figures go through toFigureDto
 * and the lines' inflow and outflow through decimalText, while fields that need no conversion are
 * copied by spreading.
 */
import type {
  DirectCashflow,
  DirectCashflowLine,
} from '#shared/analiz/tablolar/direct-cash-flow/direct-cash-flow.ts';
import type { DirectCashflowDto } from '#shared/contracts/analiz/analiz-nakit.ts';
import { decimalText } from '#shared/money/decimal.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';

/**
 * These values come from the caller. They are spread first, so a field of the same name in the
 * table would win.
 */
type Origin = Pick<DirectCashflowDto, 'runId' | 'companyId' | 'statementCount' | 'overriddenCount'>;

/**
 * Parts that need work are taken out by name, and the rest travels on in table as it is. A new
 * field that holds figures must therefore be taken out and converted too. Of classes only the line
 * count of DIGER goes out, 0 if that class is absent, and the accounts in coverage lose their
 * opening and closing.
 */
export const directCashflowToDto = (
  { classes, coverage, activities, cash, lines, bridge, warnings, comments, ...table }: DirectCashflow,
  origin: Origin,
): DirectCashflowDto => ({
  ...origin,
  ...table,
  coverage: {
    ...coverage,
    ratio: toFigureDto(coverage.ratio),
    accounts: coverage.accounts.map(({ opening: _, closing: __, ...account }) => account),
  },
  lines: lines.map(lineDto),
  activities: {
    isletme: toFigureDto(activities.isletme),
    yatirim: toFigureDto(activities.yatirim),
    finansman: toFigureDto(activities.finansman),
    netDegisim: toFigureDto(activities.netDegisim),
  },
  cash: {
    statementOpening: toFigureDto(cash.statementOpening),
    statementClosing: toFigureDto(cash.statementClosing),
    ledgerOpening: toFigureDto(cash.ledgerOpening),
    ledgerClosing: toFigureDto(cash.ledgerClosing),
    outsideOpening: toFigureDto(cash.outsideOpening),
    outsideClosing: toFigureDto(cash.outsideClosing),
  },
  bridge: {
    ...bridge,
    rows: bridge.rows.map(({ indirect, direct, difference, ...row }) => ({
      ...row,
      indirect: toFigureDto(indirect),
      direct: toFigureDto(direct),
      difference: toFigureDto(difference),
    })),
    reasons: bridge.reasons.map(({ amount, ...reason }) => ({ ...reason, amount: toFigureDto(amount) })),
  },
  unclassifiedCount: classes.find(({ code }) => code === 'DIGER')?.lineCount ?? 0,
  warnings: [...warnings],
  comments: [...comments],
});

/**
 * Optional fields become null, so each line carries the same keys. A lineCount of 0 stays 0.
 */
const lineDto = ({ key, label, kind, figure, ...line }: DirectCashflowLine) => ({
  key,
  label,
  kind,
  figure: toFigureDto(figure),
  flowClass: line.flowClass ?? null,
  inflow: decimalText(line.inflow ?? null),
  outflow: decimalText(line.outflow ?? null),
  lineCount: line.lineCount ?? null,
  note: line.note ?? null,
});
