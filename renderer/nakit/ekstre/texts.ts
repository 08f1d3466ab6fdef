/*
 * Holds the Turkish wording shared by the statement screens: the archive reason, a period, a
 * one-line summary of a statement line and the label of a cash flow class.
 */
import { CASH_FLOW_CLASS_LABELS } from '#shared/analiz/tablolar/cash-flow-classes.ts';
import type { StatementLine } from '#shared/contracts/nakit/statement-lines.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';

export const ARCHIVED_REASON = 'Arşivdeki ekstrede işlem yapılamaz.';

/**
 * Either end may be null and goes to `formatDate` as it is.
 */
export const periodText = ({
  periodStart,
  periodEnd,
}: Record<'periodStart' | 'periodEnd', string | null>): string =>
  `${formatDate(periodStart)} – ${formatDate(periodEnd)}`;

export const lineText = ({ txDate, description, amountMinor }: StatementLine, currency: string): string =>
  `${formatDate(txDate)} · ${description} · ${formatMoneyMinor(amountMinor, currency)}`;

/**
 * A code without a label is shown as the code itself, so an unknown class still leaves something
 * readable.
 */
export const className = (code: string): string => CASH_FLOW_CLASS_LABELS[code] ?? code;
