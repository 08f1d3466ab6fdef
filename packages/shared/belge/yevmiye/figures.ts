/*
 * Turns amounts in kuruş and counts into figures that name the same journal import as their
 * source, so that callers need not repeat it. Plain text amounts go without a source.
 */
import { type Figure, figure } from '../../money/figure.ts';
import { minorToDecimal } from '../../money/minor.ts';
import type { SourceRef } from '../../money/source-ref.ts';

/** Figures of one journal import, from amounts in kuruş and from counts. */
export function journalFigures(importId: string) {
  const sources: readonly SourceRef[] = [
    { kind: 'kayit', id: importId, label: 'Aktarılan yevmiye', table: 'journal_imports' },
  ];
  return {
    sources,
    amount: (minor: number): Figure => figure(minorToDecimal(minor), sources, { unit: 'para' }),
    count: (count: number): Figure => figure(count, sources, { unit: 'adet' }),
  };
}

export const moneyText = (minor: number): string => minorToDecimal(minor).toString();
