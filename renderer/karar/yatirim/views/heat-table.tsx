/*
 * Draws a grid of decimal texts as a table whose cells take the success colour from zero up and
 * the danger colour below it. One pass over all cells finds the largest magnitude and every tint
 * is measured against it, so shades can be compared within one table but not between two. Labels,
 * cells and the base cell are matched by row and column position alone.
 */
import { classes } from '#kit/classes.ts';
import type { ResultMatrix } from '#shared/karar/yatirim/document/tables.ts';
import { EMPTY_VALUE, formatMoney } from '#shared/text/display.ts';
import { CardSection } from '../../form/fields.tsx';

/**
 * Percent of colour mixed in at zero; the range on top makes 8 + 32 = 40 the deepest tint.
 */
const LEAST_TINT = 8;
const TINT_RANGE = 32;

/**
 * With a scale of 200, -50 gives 8 + 32 × 0.25 = 16% of the danger colour. The scale must be above
 * zero and no smaller than the value's magnitude, or the share leaves the range.
 */
function tintOf(value: number, scale: number): string {
  const share = Math.round(LEAST_TINT + TINT_RANGE * (Math.abs(value) / scale));
  return `color-mix(in srgb, var(${value < 0 ? '--zv-danger' : '--zv-success'}) ${share}%, transparent)`;
}

/** Values over two assumptions, the deeper in colour the further from zero. */
export function HeatTable({ matrix, currency }: { matrix: ResultMatrix; currency: string }) {
  const { caption, corner, rowLabels, columnLabels, cells, baseCell } = matrix;
  // The floor of 1 keeps tintOf from dividing by zero when every cell is zero. It also keeps small
  // tables pale: a largest value of 0.5 gets 24%.
  const scale = Math.max(1, ...cells.flat().map((cell) => Math.abs(Number(cell))));
  return (
    <CardSection title={caption} className="grid-cols-1">
      <div className="overflow-x-auto">
        <table className="w-full whitespace-nowrap text-right text-sm tabular-nums [&_td]:p-2 [&_th]:p-2 [&_th]:font-medium">
          <caption className="sr-only">{caption}</caption>
          <thead className="text-muted text-xs">
            <tr>
              <th scope="col" className="whitespace-normal text-left">
                {corner}
              </th>
              {columnLabels.map((label) => (
                <th key={label} scope="col">
                  {label}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {rowLabels.map((rowLabel, row) => (
              <tr key={rowLabel}>
                <th scope="row" className="text-left">
                  {rowLabel}
                </th>
                {columnLabels.map((label, column) => {
                  // A missing row or cell ends as the empty-value text without a tint. The text
                  // "0" is truthy, so a zero is still shown and coloured.
                  const cell = cells[row]?.[column];
                  const isBase = baseCell?.row === row && baseCell.column === column;
                  return (
                    <td
                      key={label}
                      title={isBase ? 'Girilen varsayımlar' : undefined}
                      className={classes(isBase && 'font-semibold ring-2 ring-accent ring-inset')}
                      style={cell ? { background: tintOf(Number(cell), scale) } : undefined}
                    >
                      {cell ? formatMoney(cell, currency) : EMPTY_VALUE}
                    </td>
                  );
                })}
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </CardSection>
  );
}
