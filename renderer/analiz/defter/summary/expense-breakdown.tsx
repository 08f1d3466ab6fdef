import { Card } from '#kit/fields/card.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import type { BookSummaryDto } from '#shared/contracts/analiz/defter-ozeti.ts';
import { EMPTY_VALUE, formatPercent } from '#shared/text/display.ts';

const NARROWEST_BAR = 2;

/** In percent; a share too small to see still draws a line. */
export const barWidth = (share: string): number =>
  Math.min(100, Math.max(NARROWEST_BAR, Number(share) * 100));

export function ExpenseBreakdown({ slices }: { slices: BookSummaryDto['expenseBreakdown'] }) {
  return (
    <Card
      title="Gider dağılımı"
      description="Gider türüne göre (GVK md. 40 ve 68 kapsamındaki gider türleri)."
    >
      {!slices.length && <p className="text-muted text-sm">Gider dağılımı için gider kaydı gerekir.</p>}
      {slices.length > 0 && (
        <ul className="grid gap-3">
          {slices.map(({ category, label, amount, share }) => (
            <li key={category} className="grid gap-1 text-sm">
              <div className="flex items-baseline gap-3">
                <span className="min-w-0 flex-1">{label}</span>
                <Figure value={amount} />
                <span className="w-14 text-right text-muted tabular-nums">
                  {share.value === null ? EMPTY_VALUE : formatPercent(share.value)}
                </span>
              </div>
              <div className="h-1.5 rounded-full bg-sunken">
                {share.value !== null && (
                  <div
                    className="h-full rounded-full bg-accent"
                    style={{ width: `${barWidth(share.value)}%` }}
                  />
                )}
              </div>
            </li>
          ))}
        </ul>
      )}
    </Card>
  );
}
