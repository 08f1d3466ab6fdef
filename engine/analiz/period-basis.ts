import { lacksBalanceSheet } from '#shared/analiz/tablolar/lines/income-alone.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { isInterimPeriod, periodMonthsOf } from '#shared/sirket/periods/period-length.ts';

type Lines = readonly ParsedMizanLine[];

/** The other periods of an analysis, as its caller knows them. */
export interface RelatedPeriods {
  interimMonths?: number | null;
  /** The balance sheet of the previous year's end. */
  openingLines?: Lines | null;
  openingPeriodLabel?: string | null;
  comparativeLines?: Lines | null;
  comparativePeriodLabel?: string | null;
  comparativeMonths?: number | null;
  /** One previous period for both, from callers that don't tell them apart. */
  previousLines?: Lines | null;
  previousPeriodLabel?: string | null;
}

export interface PeriodBasis {
  openingLines: Lines | null;
  openingLabel: string | null;
  comparativeLines: Lines | null;
  comparativeLabel: string | null;
  comparativeMonths: number | null;
}

export function resolvePeriodBasis(input: RelatedPeriods): PeriodBasis {
  const { opening: before, comparative } = relatedLines(input);
  // A return's column for the year before may be that of an income statement alone.
  const opening = before && lacksBalanceSheet(before.lines) ? null : before;
  return {
    openingLines: opening?.lines ?? null,
    openingLabel: opening?.label ?? null,
    comparativeLines: comparative?.lines ?? null,
    comparativeLabel: comparative?.label ?? null,
    comparativeMonths: comparative && periodMonthsOf(input.comparativeMonths ?? input.interimMonths),
  };
}

interface LabelledLines {
  lines: Lines;
  label: string;
}

const labelled = (
  lines: Lines | null | undefined,
  label: string | null | undefined,
  fallback: string,
): LabelledLines | null => (lines?.length ? { lines, label: label || fallback } : null);

function relatedLines(input: RelatedPeriods): Record<'opening' | 'comparative', LabelledLines | null> {
  if (input.openingLines !== undefined || input.comparativeLines !== undefined)
    return {
      opening: labelled(input.openingLines, input.openingPeriodLabel, 'Açılış bilançosu'),
      comparative: labelled(input.comparativeLines, input.comparativePeriodLabel, 'Karşılaştırma dönemi'),
    };
  const previous = labelled(input.previousLines, input.previousPeriodLabel, 'Önceki dönem');
  // An interim period opens with the end of last year, which the previous interim period doesn't show.
  return { opening: isInterimPeriod(input.interimMonths) ? null : previous, comparative: previous };
}
