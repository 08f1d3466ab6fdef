/*
 * Lays out the inputs of the Beneish score, one table row per variable, with its formula, state,
 * value and weights. The state picks both the badge and the small line under the name.
 */
import { Figure } from '#kit/figures/figure.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { BeneishDto } from '#shared/contracts/oran/analiz-beneish.ts';
import { BENEISH_STATE_LABELS } from '#shared/oran/beneish-zones.ts';
import { number } from '#shared/oran/health/score-texts.ts';

const STATE_LABELS = {
  hesaplandi: { label: BENEISH_STATE_LABELS.hesaplandi, tone: 'neutral' },
  notr: { label: BENEISH_STATE_LABELS.notr, tone: 'warning' },
  eksik: { label: BENEISH_STATE_LABELS.eksik, tone: 'danger' },
} as const;

/**
 * Cells must keep the order of `headers`, since the class right-aligns everything from the third
 * column on by position alone. A computed variable shows its current and previous amounts; in the
 * other states `reason` takes their place. `weights` gathers the fields not named in the
 * destructuring, and three of them are printed as plain numbers, while `value` goes through Figure
 * with its red overridden, because a negative value isn't bad in itself. `code` is the row key, so
 * it must be unique.
 */
export function BeneishVariables({ variables }: Pick<BeneishDto, 'variables'>) {
  return (
    <PlainTable
      caption="Beneish değişkenleri"
      headers={['Değişken', 'Durum', 'Değer', 'Katsayı', 'Katkı', 'Nötrden fark']}
      className="tabular-nums [&_tr>:nth-child(n+3)]:whitespace-nowrap [&_tr>:nth-child(n+3)]:text-right"
    >
      {variables.map(
        ({ code, name, formula, state, value, currentText, previousText, reason, ...weights }) => (
          <tr key={code}>
            <th scope="row">
              <span className="font-medium">{name}</span>{' '}
              <span className="text-muted text-xs">
                {code} = {formula}
              </span>
              <p className="text-muted text-xs">
                {state === 'hesaplandi' ? `Cari: ${currentText} · Önceki: ${previousText}` : reason}
              </p>
            </th>
            <td>
              <StatusBadge {...STATE_LABELS[state]} className="max-w-none" />
            </td>
            <td>
              <Figure value={value} format="number" decimals={3} className="[&_.text-danger]:text-ink" />
            </td>
            <td>{number(weights.coefficient)}</td>
            <td>{number(weights.contribution)}</td>
            <td>{number(weights.deviation)}</td>
          </tr>
        ),
      )}
    </PlainTable>
  );
}
